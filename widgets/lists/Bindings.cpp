/*
 * Gives scripts the list and grid scroll views, with the item models, view holders, settings and
 * enums that go with them. BindLists is the way in; it registers the list with its parts and then
 * the grid, and the list's methods are added in groups to one class binder that is passed along.
 * Most entries point straight at a C++ member; a lambda stands where arguments may be left out, an
 * overload has to be chosen or a value needs adapting. Events are offered both by themselves and
 * as pairs of methods that add and clear listeners.
 */
#include "widgets/Bindings.h"

#include "engine/core/Curve.h"
#include "lua/LuaEnum.h"
#include "lua/LuaValues.h"
#include "widgets/lists/ListExtraEffects.h"
#include "widgets/lists/QsLuaGridScrollView.h"
#include "widgets/lists/QsLuaListScrollView.h"

using namespace Engine;
using namespace Orvale::UI;

namespace Orvale::UI {

/// The fields of a list that scripts may set.
struct ListBinding {
    using List = QsLuaListScrollView;

    // Makes fields that lie inside the list's parts look like properties of the list itself. A
    // script that reads _initOldDataIndex gets mMoving.From, and one that sets
    // _posChangeAnimUpEffectCurve writes into Animations. The script names are fixed strings, so a
    // C++ field can be renamed here without touching the scripts, but a changed string breaks
    // them.
    static void Bind(ScriptClassBinder<List>& pClass) {
        Bind(pClass, "_initOldDataIndex", &List::mMoving, &List::Moving::From);
        Bind(pClass, "_initNewDataIndex", &List::mMoving, &List::Moving::To);
        Bind(pClass, "_curPosChangeAnimItemIndex", &List::mMoving, &List::Moving::Current);
        // This one belongs to the pinned item, not to the move that the three above describe.
        Bind(pClass, "_cacheOutHangItemIndex", &List::mPinned, &List::Pinned::Next);
        using Settings = QsListAnimSettings;
        Bind(pClass, "_posChangeAnimFirstScrollDuration", &List::Animations,
             &Settings::posChangeAnimFirstScrollDuration);
        Bind(pClass, "_posChangeAnimSecondScrollSpeed", &List::Animations, &Settings::posChangeAnimSecondScrollSpeed);
        Bind(pClass, "_posChangeAnimSecondScrollMinDuration", &List::Animations,
             &Settings::posChangeAnimSecondScrollMinDuration);
        Bind(pClass, "_posChangeAnimSecondScrollMaxDuration", &List::Animations,
             &Settings::posChangeAnimSecondScrollMaxDuration);
        Bind(pClass, "_posChangeAnimSecondScrollCurve", &List::Animations, &Settings::posChangeAnimSecondScrollCurve);
        Bind(pClass, "_posChangeAnimUpEffectDuration", &List::Animations, &Settings::posChangeAnimUpEffectDuration);
        Bind(pClass, "_posChangeAnimUpEffectCurve", &List::Animations, &Settings::posChangeAnimUpEffectCurve);
        Bind(pClass, "_posChangeAnimDownEffectDuration", &List::Animations, &Settings::posChangeAnimDownEffectDuration);
        Bind(pClass, "_posChangeAnimDownEffectCurve", &List::Animations, &Settings::posChangeAnimDownEffectCurve);
    }

private:
    // Takes two member pointers, one from the list to the part and one from the part to the field,
    // and follows them in turn. Part and Value are deduced, so a field that is not in the given
    // part does not compile.
    template <class Part, class Value>
    static void Bind(ScriptClassBinder<List>& pClass, const char* pName, Part List::*pPart, Value Part::*pField) {
        // The lambdas copy the member pointers, since they are called long after this function has
        // returned. The getter returns a copy: a script that changes a curve it has read must
        // assign it back for the list to see it. The setter writes the field and does nothing
        // more, so no refresh follows from it.
        pClass.Property(
            pName, [=](List& pList) { return pList.*pPart.*pField; },
            [=](List& pList, Value pValue) { pList.*pPart.*pField = std::move(pValue); });
    }
};

}  // namespace Orvale::UI

namespace Tolvar {
namespace {

/// The function is called with the instance first, and then with what the event tells.
template <class List, class... Args>
void Listen(List& pList, Signal<Args...> List::*pEvent, const ScriptRef& pCallBack, const ScriptRef& pInstance) {
    (pList.*pEvent).Add([pCallBack, pInstance](Args... pArgs) { pCallBack.Send(pInstance, pArgs...); });
}

/// The event by itself, and list:AddScrollEndListener(function, instance) with list:ClearScrollEndListener().
template <class List, class... Args>
void BindListener(ScriptClassBinder<List>& pClass, const char* pName, const std::string& pKind,
                  Signal<Args...> List::*pEvent) {
    // pName and pKind are given apart because they need not match: the event BeforeItemDestroy
    // goes with AddItemBeforeDestroyListener and ClearItemBeforeDestroyListener.
    pClass.Event(pName, pEvent);
    pClass.Method(("Add" + pKind + "Listener").c_str(),
                  [pEvent](List& pList, const ScriptRef& pCallBack, const ScriptRef& pInstance) {
                      Listen(pList, pEvent, pCallBack, pInstance);
                  });
    // Empties the whole signal. It does not look at who added a handler, so those that were added
    // through the event itself, or by another script, go too.
    pClass.Method(("Clear" + pKind + "Listener").c_str(), [pEvent](List& pList) { (pList.*pEvent).RemoveAll(); });
}

using List = QsLuaListScrollView;
using ListClass = ScriptClassBinder<List>;
using Numbers = std::vector<int>;

/// Gives scripts the classes that lists are made of.
void BindListParts(Script& pScript) {
    // New hands out a shared pointer, so a model that a script has made can be held by the script
    // and by C++ code together.
    pScript.Class<ItemLuaModel>("ItemLuaModel")
        .Function("New", [](int pData) { return std::make_shared<ItemLuaModel>(pData); })
        .Function("TransferToLuaModel", &ItemLuaModel::TransferToLuaModel)
        .Field("ItemData", &ItemLuaModel::ItemData)
        .Field("HasPendingVisualSizeChange", &ItemLuaModel::HasPendingVisualSizeChange);
    // Get checks the index first and returns null for one that the data does not have, so a script
    // can probe an index without reading past the items.
    pScript.Class<List::Models>("ListData")
        .Property("Count", &List::Models::Count)
        .Method("Get", [](List::Models& pData, int pIndex) { return pData.Has(pIndex) ? pData[pIndex] : nullptr; });
    // The index is read-only here because it tells which item the holder stands for; isOutHangItem
    // can be written. cachedSceneObject is unwrapped from its handle, so that scripts receive the
    // object and not the handle.
    pScript.Class<QsLuaListItemViewsHolder>("QsLuaListItemViewsHolder")
        .Method("InitWithObjectPool", &QsLuaListItemViewsHolder::InitWithObjectPool)
        .Method("CollectViews", &QsLuaListItemViewsHolder::CollectViews)
        .Method("GetGo", &QsLuaListItemViewsHolder::GetGo)
        .Method("MarkForRebuild", &QsLuaListItemViewsHolder::MarkForRebuild)
        .Method("UnmarkForRebuild", &QsLuaListItemViewsHolder::UnmarkForRebuild)
        .Property("cachedSceneObject", [](QsLuaListItemViewsHolder& pView) { return pView.cachedSceneObject.Get(); })
        .ReadOnly("ItemIndex", &QsLuaListItemViewsHolder::ItemIndex)
        .Field("isOutHangItem", &QsLuaListItemViewsHolder::isOutHangItem);
    BindEnum<QsListInsertAnimType>(pScript, "QsListInsertAnimType");
    BindEnum<PosChangeEffectStateType>(pScript, "PosChangeEffectStateType");
}

void BindItems(ListClass& pClass) {
    // For edits that share one signature: the items, and a freeze flag that counts as false when
    // the script leaves it out. pEdit is copied into the inner lambda, as the parameter itself is
    // gone when the script calls.
    const auto edit = [&](const char* pName, void (List::*pEdit)(const Numbers&, bool)) {
        pClass.Method(pName, [pEdit](List& pList, const Numbers& pItems, std::optional<bool> pFreeze) {
            (pList.*pEdit)(pItems, pFreeze.value_or(false));
        });
    };
    edit("InsertItemsAtStart", &List::InsertItemsAtStart);
    edit("InsertItemsAtEnd", &List::InsertItemsAtEnd);
    edit("RefreshItemsByReplacingListInstance", &List::RefreshItemsByReplacingListInstance);
    pClass
        .Method("SetItems",
                [](List& pList, Numbers pItems, std::optional<bool> pFreeze) {
                    // Not made with edit, because SetItems has another signature: the numbers are
                    // taken by value and moved on, which spares a second copy of a long list.
                    pList.SetItems(std::move(pItems), pFreeze.value_or(false));
                })
        .Method("SetItemsWithInsertAndRemove", [](List&, const Numbers&, std::optional<bool>) {})
        .Method("AddItemsAt", &List::AddItemsAt)
        .Method("RemoveItemsFrom", &List::RemoveItemsFrom)
        .Method("AddItemToEnd", &List::AddItemToEnd)
        .Method("RemoveItemByDataIndex", &List::RemoveItemByDataIndex)
        .Method("RemoveItemsWithSceneObject", &List::RemoveItemsWithSceneObject)
        .Method("GetItemViewsHolderBySceneObject", &List::GetItemViewsHolderBySceneObject)
        .Method("ChangeItemsCount", &List::ChangeItemsCount)
        .Method("SetDefaultItemSize", &List::SetDefaultItemSize)
        .Method("SetEstimatedItemSizes", &List::SetEstimatedItemSizes)
        .Method("ClearEstimatedItemSizes", &List::ClearEstimatedItemSizes)
        .Method("Refresh",
                [](List& pList, std::optional<bool> pEndStationary, std::optional<bool> pKeepVelocity) {
                    // Refresh() without arguments is Refresh(false, false). The flags are filled
                    // from the left, so a script that wants to keep the velocity has to give the
                    // first one as well.
                    pList.Refresh(pEndStationary.value_or(false), pKeepVelocity.value_or(false));
                })
        .Method("SetContentDecoratorVisible", [](List&, SceneObject* pDecorator, bool pVisible) {
            // The function is static, so the list is not used; it is taken so that scripts can
            // call this like any other method of a list.
            List::SetContentDecoratorVisible(pDecorator, pVisible);
        });
}

// Binds the members directly, with no defaults filled in here. The names are what scripts call,
// GeMiddleItemValue and GeMiddleItemIndex included, so their spelling has to stay. The drag and
// scroll handlers are bound too, which lets a script pass on pointer events that another object
// received.
void BindScrolling(ListClass& pClass) {
    pClass.Property("LastScrollNormPos", &List::LastScrollNormPos)
        .Property("LastInteractTime", &List::LastInteractTime)
        .Method("ScrollToTop", &List::ScrollToTop)
        .Method("ScrollToBottom", &List::ScrollToBottom)
        .Method("ScrollToEnd", &List::ScrollToEnd)
        .Method("ScrollToStartAfterSizeStable", &List::ScrollToStartAfterSizeStable)
        .Method("IsScrollable", &List::IsScrollable)
        .Method("GetLastVisibleItemIndex", &List::GetLastVisibleItemIndex)
        .Method("GetLastFullyVisibleItemIndex", &List::GetLastFullyVisibleItemIndex)
        .Method("GeMiddleItemValue", &List::GeMiddleItemValue)
        .Method("GeMiddleItemIndex", &List::GeMiddleItemIndex)
        .Method("SetItemRight", &List::SetItemRight)
        .Method("OnBeginDrag", &List::OnBeginDrag)
        .Method("OnDrag", &List::OnDrag)
        .Method("OnEndDrag", &List::OnEndDrag)
        .Method("OnScroll", &List::OnScroll);
}

// AnimatedRemoveItem is bound twice under one name: once as the member itself, and once in a short
// form that takes the callback in third place. A change to the parameters of either must keep the
// two distinguishable by their arguments.
void BindListAnimations(ListClass& pClass) {
    pClass.Method("AnimatedAddItem", &List::AnimatedAddItem)
        .Method("AnimatedAddItemToEnd", &List::AnimatedAddItemToEnd)
        .Method("AddItemAnimType", &List::AddItemAnimType)
        .Method("CancelInsertAnim", &List::CancelInsertAnim)
        .Method("AnimatedRemoveItem", &List::AnimatedRemoveItem)
        .Method("AnimatedRemoveItem",
                [](List& pList, int pIndex, float pDuration, const std::function<void(int)>& pOnBeforeRemove) {
                    // The short form fills in true for the parameter that it leaves out.
                    pList.AnimatedRemoveItem(pIndex, pDuration, true, pOnBeforeRemove);
                })
        .Method("AnimatedRemoveItemsWithSceneObject", &List::AnimatedRemoveItemsWithSceneObject)
        .Method("ChangeItemSizeAnim",
                [](List& pList, int pIndex, float pSize, float pDuration, const List::Callback& pOnComplete,
                   std::optional<bool> pUnscaled, std::optional<bool> pUseCurve, std::optional<Curve> pCurve,
                   std::optional<bool> pEndStationary) {
                    // Everything after pOnComplete may be left out: the flags then count as false
                    // and the curve is an empty one. A script that gives a curve must therefore
                    // also give true for pUseCurve, which stands before it.
                    pList.ChangeItemSizeAnim(pIndex, pSize, pDuration, pOnComplete, pUnscaled.value_or(false),
                                             pUseCurve.value_or(false), pCurve.value_or(Curve()),
                                             pEndStationary.value_or(false));
                })
        .Method("PlayEnterAnim", &List::PlayEnterAnim)
        .Method("ChangePosAnimState", &List::ChangePosAnimState)
        .Method("IsTargetPosChangeAnimItem", &List::IsTargetPosChangeAnimItem)
        .Method("SetOutHangItemDataIndex", &List::SetOutHangItemDataIndex)
        .Method("TrySetOutHangItemDataIndexByCache", &List::TrySetOutHangItemDataIndexByCache)
        .Method("TriggerOutHangItemRefresh", &List::TriggerOutHangItemRefresh)
        .Method("CreateAItemViewsHolderOnViewPort", &List::CreateAItemViewsHolderOnViewPort)
        .Method("AddExtraEffect", &List::AddExtraEffect)
        .Method("RemoveExtraEffect", &List::RemoveExtraEffect);
    // Adds the animation fields as properties to the same class.
    ListBinding::Bind(pClass);
}

void BindListEvents(ListClass& pClass) {
    pClass.Event("OnItemUIRefresh", &List::OnItemUIRefresh);
    pClass.Event("OnItemUIRefreshWithCallBack", &List::OnItemUIRefreshWithCallBack);
    pClass
        .Method("AddItemUIRefreshListener",
                [](List& pList, const ScriptRef& pCallBack, const ScriptRef& pInstance) {
                    // The event is chosen when the listener is added and not looked at again.
                    // Params.considerItemDynamicSize therefore has to have its final value first;
                    // a listener added while it is false stays on OnItemUIRefresh even if the flag
                    // is set later.
                    if (pList.Params.considerItemDynamicSize) {
                        Listen(pList, &List::OnItemUIRefreshWithCallBack, pCallBack, pInstance);
                    } else {
                        Listen(pList, &List::OnItemUIRefresh, pCallBack, pInstance);
                    }
                })
        .Method("ClearItemUIRefreshListener", [](List& pList) {
            // Both are emptied, since nothing records which of the two a listener went to.
            pList.OnItemUIRefresh.RemoveAll();
            pList.OnItemUIRefreshWithCallBack.RemoveAll();
        });
    BindListener(pClass, "OnItemEnterAnimStart", "ItemEnterAnimStart", &List::OnItemEnterAnimStart);
    BindListener(pClass, "OnOutHangItemRefresh", "OutHangItemRefresh", &List::OnOutHangItemRefresh);
    BindListener(pClass, "BeforeItemDestroy", "ItemBeforeDestroy", &List::BeforeItemDestroy);
    // The method names come from the third argument, so this event gets
    // AddEstimatedItemSizeCollectListener and its Clear counterpart.
    BindListener(pClass, "OnCollectEstimatedItemSizesEvent", "EstimatedItemSizeCollect",
                 &List::OnCollectEstimatedItemSizesEvent);
    BindListener(pClass, "OnBeginDragEvent", "BeginDrag", &List::OnBeginDragEvent);
    BindListener(pClass, "OnEndDragEvent", "EndDrag", &List::OnEndDragEvent);
    BindListener(pClass, "OnScrollPositionChangeEvent", "ScrollPositionChange", &List::OnScrollPositionChangeEvent);
    BindListener(pClass, "OnScrollEndEvent", "ScrollEnd", &List::OnScrollEndEvent);
    BindListener(pClass, "OnInitializedEvent", "Initialized", &List::OnInitializedEvent);
    // Bound by hand because here the instance is optional, whereas Listen passes it on in every
    // call.
    pClass.Event("OnScrollPositionChangeWithParamEvent", &List::OnScrollPositionChangeWithParamEvent);
    pClass
        .Method("AddScrollPositionChangeWithParamListener",
                [](List& pList, const ScriptRef& pCallBack, const ScriptRef& pInstance) {
                    pList.OnScrollPositionChangeWithParamEvent.Add([pCallBack, pInstance](double pPosition) {
                        // With an instance, a position of 0.5 arrives as (instance, 0.5); without
                        // one it arrives as (0.5), so a plain function needs no unused first
                        // parameter.
                        pInstance ? pCallBack.Send(pInstance, pPosition) : pCallBack.Send(pPosition);
                    });
                })
        .Method("ClearScrollPositionChangeWithParamListener",
                [](List& pList) { pList.OnScrollPositionChangeWithParamEvent.RemoveAll(); });
}

// Registers the parts and settings first and then the list, as a class derived from Component. The
// binder named list is handed by reference to the four groups below, so all of them extend the
// same script class.
void BindListScrollView(Script& pScript) {
    BindListParts(pScript);
    pScript.Class<QsLuaListScrollParams>("QsLuaListScrollParams").Fields();
    pScript.Class<QsListAnimSettings>("QsListAnimSettings").Fields();
    auto list = pScript.Class<List, Component>("QsLuaListScrollView");
    // InitScrollView has three forms under one name. The first argument tells an address from a
    // template object; after the items, two integers select the form with an old and a new index,
    // while a boolean or nothing selects the plain one.
    list.Method("InitScrollView",
                [](List& pList, const std::string& pAddress, Numbers pItems, std::optional<bool> pFreeze) {
                    pList.InitScrollView(pAddress, std::move(pItems), pFreeze.value_or(false));
                })
        .Method("InitScrollView",
                [](List& pList, const std::string& pAddress, Numbers pItems, int pOldIndex, int pNewIndex,
                   std::optional<bool> pFreeze) {
                    // The indices have no defaults: a script gives both or uses the form above.
                    pList.InitScrollView(pAddress, std::move(pItems), pOldIndex, pNewIndex, pFreeze.value_or(false));
                })
        .Method("InitScrollView",
                [](List& pList, SceneObject* pTemplate, Numbers pItems, std::optional<bool> pFreeze) {
                    pList.InitScrollView(pTemplate, std::move(pItems), pFreeze.value_or(false));
                })
        .Method("ViewDispose", &List::ViewDispose)
        .Method("GetTemplateAddress", &List::GetTemplateAddress)
        .Property("Data", [](List& pList) { return pList.Data; });
    BindItems(list);
    BindScrolling(list);
    BindListAnimations(list);
    BindListEvents(list);
    list.Fields();
}

// The grid is bound in one function and shares BindListener with the list, so its listeners are
// called in the same way, with the instance first.
void BindGridScrollView(Script& pScript) {
    using Grid = QsLuaGridScrollView;
    pScript.Class<QsLuaGridParams>("QsLuaGridParams").Fields();
    auto grid = pScript.Class<Grid, Component>("QsLuaGridScrollView");
    grid.Method("InitScrollView",
                [](Grid& pGrid, const std::string& pAddress, std::optional<Numbers> pItems) {
                    // The optional is passed on as it is, not replaced by an empty vector, so the
                    // grid can tell items that were left out from a list with none in it. The form
                    // with a template object requires the items.
                    pGrid.InitScrollView(pAddress, std::move(pItems));
                })
        .Method("InitScrollView", [](Grid& pGrid, SceneObject* pTemplate,
                                     Numbers pItems) { pGrid.InitScrollView(pTemplate, std::move(pItems)); })
        .Method("ViewDispose", &Grid::ViewDispose)
        .Method("GetCellTemplateAddress", &Grid::GetCellTemplateAddress)
        .Method("UpdateData",
                [](Grid& pGrid, Numbers pItems, std::optional<bool> pEndStationary, std::optional<bool> pKeepVelocity) {
                    // Takes the same two flags as Refresh, in the same order and with the same
                    // default of false, but replaces the items as well.
                    pGrid.UpdateData(std::move(pItems), pEndStationary.value_or(false), pKeepVelocity.value_or(false));
                })
        .Method("Refresh",
                [](Grid& pGrid, std::optional<bool> pEndStationary, std::optional<bool> pKeepVelocity) {
                    pGrid.Refresh(pEndStationary.value_or(false), pKeepVelocity.value_or(false));
                })
        .Method("UpdateDefaultItemSize", &Grid::UpdateDefaultItemSize)
        .Method("SetGridItemSpace", &Grid::SetGridItemSpace)
        .Method("SetIgnoreLayoutForEmptyCells", &Grid::SetIgnoreLayoutForEmptyCells)
        .Method("SetSmoothScrollAnimationType", &Grid::SetSmoothScrollAnimationType)
        .Method("GetSmoothScrollAnimationType", &Grid::GetSmoothScrollAnimationType)
        .Method("SmoothOutBackScrollTo", &Grid::SmoothOutBackScrollTo);
    // Here the event with the callback serves AddItemUIRefreshListener in every case, whereas the
    // list chooses between two events by its parameters. The script call is the same for both
    // views.
    BindListener(grid, "OnItemUIRefreshWithCallBack", "ItemUIRefresh", &Grid::OnItemUIRefreshWithCallBack);
    BindListener(grid, "BeforeItemDestroy", "ItemBeforeDestroy", &Grid::BeforeItemDestroy);
    BindListener(grid, "OnInitializedEvent", "Initialized", &Grid::OnInitializedEvent);
    grid.Fields();
}

}  // namespace

// Has to run before a script uses any of these classes; it keeps nothing itself, and all that it
// registers goes into pScript.
void BindLists(Script& pScript) {
    BindListScrollView(pScript);
    BindGridScrollView(pScript);
}

}  // namespace Tolvar
