/*
 * Offers the scroll areas, tables and lists to Lua scripts as classes, properties and methods.
 * Script calls go straight to C++ members where the signatures suit, and through small lambdas
 * where they do not: these fill in arguments left out, shift indices, turn handles into plain
 * object pointers and wrap callbacks. Several members go by more than one name, and the names then
 * reach the same data. BindTables is the entry point that registers it all.
 */
#include "lua/LuaEnum.h"
#include "lua/LuaValues.h"
#include "widgets/Bindings.h"
#include "widgets/lists/InfiniteList.h"
#include "widgets/lists/QsScrollTable.h"
#include "widgets/lists/ZLoopScrollView.h"

using namespace Engine;
using namespace Orvale::UI;

namespace Tolvar {
namespace {

void BindScrollArea(Script& pScript) {
    BindEnum<MovementType>(pScript, "MovementType");
    BindEnum<ScrollbarVisibility>(pScript, "ScrollbarVisibility");
    pScript.Class<Scrollbar, Component>("Scrollbar")
        .Property("value", &Scrollbar::Value)
        .Property("size", &Scrollbar::Size);
    auto area = pScript.Class<ScrollArea, Component>("ScrollArea");
    // Registers three properties for one bar: the name verticalScrollbar also makes
    // verticalScrollbarVisibility and verticalScrollbarSpacing. pBar points to a member, not to
    // the bar of one area, so the same lambdas serve every area, and they capture it by value
    // because they outlive this function. A new scrollbar goes through SetScrollbar, while rule
    // and spacing are written straight into the Bar.
    const auto bar = [&](const std::string& pName, ScrollArea::Bar ScrollArea::*pBar) {
        area.Property(
            pName.c_str(), [pBar](ScrollArea& pArea) { return (pArea.*pBar).Scrollbar.Get(); },
            [pBar](ScrollArea& pArea, Scrollbar* pScrollbar) { pArea.SetScrollbar(pBar, pScrollbar); });
        area.Property((pName + "Visibility").c_str(), [pBar](ScrollArea& pArea) { return (pArea.*pBar).Visibility; },
                      [pBar](ScrollArea& pArea, ScrollbarVisibility pRule) { (pArea.*pBar).Visibility = pRule; });
        area.Property((pName + "Spacing").c_str(), [pBar](ScrollArea& pArea) { return (pArea.*pBar).Spacing; },
                      [pBar](ScrollArea& pArea, float pSpacing) { (pArea.*pBar).Spacing = pSpacing; });
    };
    bar("horizontalScrollbar", &ScrollArea::HorizontalBar);
    bar("verticalScrollbar", &ScrollArea::VerticalBar);
    bar("horizontalScrollBar", &ScrollArea::HorizontalBar);  // as tables call them
    bar("verticalScrollBar", &ScrollArea::VerticalBar);
    // Axis 0 is x and 1 is y, as in the glm vectors. The lambdas hold the number by value, since
    // they are called after pAxis is gone.
    const auto position = [&](const char* pName, int pAxis) {
        area.Property(
            pName, [pAxis](ScrollArea& pArea) { return pArea.NormalizedPosition(pAxis); },
            [pAxis](ScrollArea& pArea, float pPosition) { pArea.SetNormalizedPosition(pAxis, pPosition); });
    };
    position("horizontalNormalizedPosition", 0);
    position("verticalNormalizedPosition", 1);
    area.Property(
            "normalizedPosition", [](ScrollArea& pArea) { return pArea.NormalizedPosition(); },
            [](ScrollArea& pArea, glm::vec2 pPosition) { pArea.SetNormalizedPosition(pPosition); })
        .Field("velocity", &ScrollArea::Velocity)
        .Method("StopMovement", &ScrollArea::StopMovement)
        .Method("IsActive", &ScrollArea::IsActive)
        .Method("OnBeginDrag", &ScrollArea::OnBeginDrag)
        .Method("OnDrag", &ScrollArea::OnDrag)
        .Method("OnEndDrag", &ScrollArea::OnEndDrag)
        .Method("OnScroll", &ScrollArea::OnScroll);
    area.Event("onValueChanged", &ScrollArea::OnValueChanged).Event("OnValueChanged", &ScrollArea::OnValueChanged);
    area.Fields();
}

void BindScrollTable(Script& pScript) {
    using Table = QsScrollTable;
    using Done = Table::Done;
    using Item = SceneObject*;
    BindEnum<AlignmentType>(pScript, "AlignmentType");
    BindEnum<ConstraintType>(pScript, "ConstraintType");
    BindEnum<ItemSizeConsiderType>(pScript, "ItemSizeConsiderType");
    pScript.Class<QsTaskViewAnimSettings>("QsTaskViewAnimSettings").Constructor<>().Fields();
    pScript.Class<QsScrollTableBaseCfg>("QsScrollTableBaseCfg")
        .Property("IsActioning", &QsScrollTableBaseCfg::IsActioning)
        .Method("LeaveAction", &QsScrollTableBaseCfg::LeaveAction)
        .Method("ReleaseAll", &QsScrollTableBaseCfg::ReleaseAll);
    // RemoveItem and RefreshItemsWithRemoveAndAdd accept a string as their last argument and do
    // nothing with it. The forms for a single item wrap it in a list of one and go the way of the
    // plural ones. itemRoot and ViewPort write the area's own Content and Viewport.
    pScript.Class<Table, ScrollArea>("QsScrollTable")
        .Method("RefreshItemPosition",
                [](Table& pTable, const Done& pEndCall, std::optional<bool> pUseAnim) {
                    // A call that leaves out the flag counts as false.
                    pTable.Reposition(pEndCall, pUseAnim.value_or(false));
                })
        .Method("RefreshSingleItemPosition",  // scripts count from 1
                [](Table& pTable, int pIndex, const Done& pEndCall, std::optional<bool> pUseAnim) {
                    // Item 3 of a script is index 2 of the table; C++ callers pass the index from
                    // 0 themselves.
                    pTable.RepositionItem(pIndex - 1, pEndCall, pUseAnim.value_or(false));
                })
        .Method("CalNewPositionList", &Table::CalNewPositionList)
        .Method("AddItem", [](Table& pTable, Item pItem, const Done& pEndCall) { pTable.AddItems({pItem}, pEndCall); })
        .Method("AddItems", &Table::AddItems)
        .Method("RemoveItem", [](Table& pTable, Item pItem, const Done& pEndCall,
                                 const std::optional<std::string>&) { pTable.RemoveItems({pItem}, pEndCall); })
        .Method("RemoveItems", &Table::RemoveItems)
        .Method(
            "RefreshItemsWithRemoveAndAdd",
            [](Table& pTable, const Table::Items& pRemoved, const Table::Items& pAdded, const Done& pEndCall,
               const std::optional<std::string>&) { pTable.RefreshItemsWithRemoveAndAdd(pRemoved, pAdded, pEndCall); })
        .Method("RefreshContentSize", &Table::RefreshContentSize)
        .Property("CloneItemAnimGroupCfg", [](Table& pTable) { return pTable.CloneItemAnimGroupCfg(); })
        .Property("ItemSize", &Table::ItemSize)
        .Property("Children", &Table::RichChildrenTransformList)
        .Property(
            "itemRoot", [](Table& pTable) { return pTable.Content.Get(); },
            [](Table& pTable, Item pRoot) { pTable.Content = pRoot; })
        .Property(
            "ViewPort", [](Table& pTable) { return pTable.Viewport.Get(); },
            [](Table& pTable, Item pViewport) { pTable.Viewport = pViewport; })
        .Field("curMovementType", &Table::Movement)  // areas have other names for these four
        .Field("isHorizontal", &Table::Horizontal)
        .Field("isVertical", &Table::Vertical)
        .Field("useInertia", &Table::Inertia)
        .Field("itemLayoutStartPos", &Table::itemLayoutStartPos)
        .Field("childAlignment", &Table::childAlignment)
        .Fields();
}

void BindLoopScrollView(Script& pScript) {
    using List = UI::ZLoopScrollView;
    using Item = List::ItemInfo;
    // Scripts can read the indices and the active flag but not set them: UpdatePosition works them
    // out, and picks the objects it can use again by virtualIndex.
    pScript.Class<Item>("ZLoopItemInfo")
        .Property("transform", [](Item& pItem) { return pItem.transform.Get(); })
        .ReadOnly("virtualIndex", &Item::virtualIndex)
        .ReadOnly("actualIndex", &Item::actualIndex)
        .ReadOnly("active", &Item::active);
    BindEnum<UI::MotionType>(pScript, "MotionType");
    pScript.Class<List::AttachSnap>("AttachSnap").Constructor<float, float>().Fields();
    pScript.Class<List::RectOffset>("RectOffset").Constructor<int, int, int, int>().Fields();
    // Count, loop, template and movement type go through setters, because a change has to reach
    // more than one member. itemSize is a plain field, and what a script writes there lasts until
    // SetTemplate next runs, which each rebuild does too. Both layout methods lead to
    // SetLayoutHorizontal, since it lays out both bars.
    pScript.Class<List, ScrollArea>("ZLoopScrollView")
        .Method("ScrollTo", &List::ScrollTo)
        .Method("BackTop", &List::BackTop)
        .Method("RefreshList", &List::RefreshList)
        .Method("ResetList", &List::ResetList)
        .Method("SetLayoutHorizontal", &List::SetLayoutHorizontal)
        .Method("SetLayoutVertical", &List::SetLayoutHorizontal)
        .Property("numItems", &List::NumItems, &List::SetNumItems)
        .Property("loop", &List::IsLoop, &List::SetLoop)
        .Property("template", &List::Template, &List::SetTemplate)
        .Property("movementType", &List::GetMovementType, &List::SetMovementType)
        .Property("m_VirtualItems", [](List& pList) { return pList.VirtualItems(); })
        .Property(
            "viewport", [](List& pList) { return pList.Viewport.Get(); },
            [](List& pList, SceneObject* pViewport) { pList.Viewport = pViewport; })
        .Property(
            "content", [](List& pList) { return pList.Content.Get(); },
            [](List& pList, SceneObject* pContent) { pList.Content = pContent; })
        .Field("itemSize", &List::itemSize)
        .Field("onItemRender", &List::onItemRender)
        .Field("OnRenderCallBack", &List::OnRenderCallBack)
        .Fields();
}

void BindInfiniteList(Script& pScript) {
    using namespace ZelFW::UIComponent::InfiniteList;
    using List = InfiniteList_Vertical;
    using Completed = std::function<void(List*)>;
    // Fits a script callback, which takes the list by its own type, to the one the base class
    // calls. An empty callback stays empty: calling an empty std::function throws, and a wrapper
    // around one would look callable to the list. The static_cast holds because the result is
    // handed only to objects bound as List.
    const auto tell = [](const Completed& pCompleted) -> InfiniteListBase::Completed {
        if (!pCompleted) {
            return nullptr;
        }
        return [pCompleted](InfiniteListBase& pList) { pCompleted(static_cast<List*>(&pList)); };
    };
    pScript.Class<ItemConfig>("ItemConfig").Fields();
    auto list = pScript.Class<List, Component>("InfiniteList_Vertical");
    // Registers one name twice, told apart by the argument: a function adds a listener and returns
    // what Add gives, a number removes a listener. A script that wants to stop listening has to
    // keep the result of the first call. The lambda holds tell by value because it outlives this
    // function.
    const auto event = [&](const char* pName, Signal<InfiniteListBase&> InfiniteListBase::*pEvent) {
        list.Method(pName, [pEvent](List& pList, int pListener) { (pList.*pEvent).Remove(pListener); });
        list.Method(pName, [pEvent, tell](List& pList, const Completed& pListener) {
            return (pList.*pEvent).Add(tell(pListener));
        });
    };
    event("MoveCompletedEvent", &InfiniteListBase::MoveCompletedEvent);
    event("SwapCompletedEvent", &InfiniteListBase::SwapCompletedEvent);
    // OnCount, OnChange and RegisterOnSwapEnd each assign a single value, so a second call
    // replaces what the first one set, while the two events above collect listeners.
    list.Property("VisualCount", &InfiniteListBase::VisualCount)
        .Method("Init", [](List& pList) { pList.Init(); })
        .Method("OnCount", [](List& pList, int pCount) { pList.mModelCount = pCount; })
        .Method("OnChange",
                [](List& pList, std::function<void(int, SceneObject*)> pOnChange) {
                    pList.mOnChange = std::move(pOnChange);
                })
        .Method("RegisterOnSwapEnd",
                [](List& pList, std::function<void()> pCallback) { pList.mOnSwapEndEvent = std::move(pCallback); })
        .Method("ResetSelf", [](List& pList) { pList.ResetSelf(); })
        .Method("ResetSelfPart", [](List& pList) { pList.ResetSelfPart(); })
        .Method("MoveTo", [tell](List& pList, int pIndex,
                                 const Completed& pCompleted) { pList.MoveTo(pIndex, tell(pCompleted)); })
        .Method("SwapTo", [tell](List& pList, int pFrom, int pTo, const Completed& pCompleted) {
            // Both indices pass unchanged, unlike that of RefreshSingleItemPosition, which is
            // shifted by one.
            pList.SwapTo(pFrom, pTo, tell(pCompleted));
        });
    list.Fields();
}

}  // namespace

void BindTables(Script& pScript) {
    // Goes first, because QsScrollTable and ZLoopScrollView name ScrollArea as their base class;
    // it also registers the MovementType enum that both of them use.
    BindScrollArea(pScript);
    BindScrollTable(pScript);
    BindLoopScrollView(pScript);
    BindInfiniteList(pScript);
}

}  // namespace Tolvar
