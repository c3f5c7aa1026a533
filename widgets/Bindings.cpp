#include "widgets/Bindings.h"

#include "lua/LuaMgr.h"
#include "widgets/lists/InfiniteList.h"
#include "widgets/lists/ListExtraEffects.h"
#include "widgets/lists/QsLuaGridScrollView.h"
#include "widgets/lists/QsLuaListScrollSubView.h"
#include "widgets/lists/QsScrollTable.h"
#include "widgets/lists/ZLoopScrollView.h"

namespace Tolvar {

void RegisterWidgets() {
    using namespace Orvale::UI;
    Engine::RegisterComponent<ContentDecorator>("ContentDecorator");
    Engine::RegisterComponent<QsLuaListScrollView>("QsLuaListScrollView");
    Engine::RegisterComponent<QsLuaListScrollSubView>("QsLuaListScrollSubView");
    Engine::RegisterComponent<QsLuaGridScrollView>("QsLuaGridScrollView");
    Engine::RegisterComponent<ScrollEdgeButtonEffectComponent>("ScrollEdgeButtonEffectComponent");
    Engine::RegisterComponent<QsScrollTable>("QsScrollTable");
    Engine::RegisterComponent<UIChildNodeViewPosMgr>("UIChildNodeViewPosMgr");
    Engine::RegisterComponent<UI::ZLoopScrollView>("ZLoopScrollView");
    using namespace ZelFW::UIComponent::InfiniteList;
    Engine::RegisterComponent<InfiniteList_Horizontal>("InfiniteList_Horizontal");
    Engine::RegisterComponent<InfiniteList_Vertical>("InfiniteList_Vertical");
    LuaMgr::Offer(&BindLists);
    LuaMgr::Offer(&BindTables);
}

}  // namespace Tolvar
