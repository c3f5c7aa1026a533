#include "widgets/Bindings.h"

#include "lua/LuaMgr.h"
#include "widgets/lists/ListExtraEffects.h"
#include "widgets/lists/QsLuaGridScrollView.h"
#include "widgets/lists/QsLuaListScrollView.h"

namespace Tolvar {

void RegisterWidgets() {
    using namespace Orvale::UI;
    Engine::RegisterComponent<ContentDecorator>("ContentDecorator");
    Engine::RegisterComponent<QsLuaListScrollView>("QsLuaListScrollView");
    Engine::RegisterComponent<QsLuaGridScrollView>("QsLuaGridScrollView");
    Engine::RegisterComponent<ScrollEdgeButtonEffectComponent>("ScrollEdgeButtonEffectComponent");
    LuaMgr::Offer(&BindLists);
}

}  // namespace Tolvar
