/*
 * Sets the list up, keeps its items, and creates, fills and takes back the views that show them.
 * InitScrollView chooses the template and Begin initializes the adapter and hands over the items;
 * while the owner is inactive they wait in mWaiting until OnEnable or OnStart. SetItems may first
 * ask listeners for estimated sizes, and then ApplyItems replaces the contents of Data. Views come
 * from CreateViewsHolder and are filled by Fill, which leaves the contents to listeners. mMoving
 * describes an item shown on its way from an old index to a new one, and affects both which data a
 * row shows and whether it is hidden. ViewDispose undoes the set-up so that the list can begin
 * again.
 */
#include "widgets/lists/QsLuaListScrollView.h"

#include "engine/core/AtEnd.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/Canvas.h"
#include "framework/logging/QsDebug.h"
#include "resources/ObjectPool.h"
#include "widgets/lists/ListExtraEffects.h"
#include "widgets/lists/QsLuaListScrollViewLogic.h"

#include <cmath>

using Engine::Handle;
using Engine::SceneObject;
using ZelFramework::QsDebug;
using Logic = Orvale::UI::QsLuaListScrollViewLogic;

namespace Orvale::UI {

// Makes a separate model for each number, in the same order. Equal numbers get different models,
// which is why items can be told apart by pointer but not by number.
std::vector<ItemLuaModel::Ptr> ItemLuaModel::TransferToLuaModel(const std::vector<int>& pDataList) {
    std::vector<Ptr> models;
    models.reserve(pDataList.size());
    for (const int data : pDataList) {
        models.push_back(std::make_shared<ItemLuaModel>(data));
    }
    return models;
}

void QsLuaListScrollParams::Describe(Engine::Fields& pFields) {
    ListParams::Describe(pFields);
    LIST_FIELDS(autoPlayEnterAnimOnStart, isNeedScrollToTop, considerItemDynamicSize, itemSizeAlwaysChanged,
                enablePosChangeAnimEffect, isNeedUp, isNeedDown, autoAddScrollEvent, scrollEventDuration,
                outHangItemStartPosModifyValue, outHangItemEndPosModifyValue, startClipDeltaOnHangEffect,
                endClipDeltaOnHangEffect, startCheckOutHangVisibleModifyValue, endCheckOutHangVisibleModifyValue,
                hideAllItemsOnDisable, enableForbidDragUICheck, syncItemCrossAxisSizeToContent, useContentSpaceAdapter,
                standardScreenSize, cntSpaceAdapterFactor, outHangEffectType, itemCrossAxisAlign);
}

// ---- Views

void QsLuaListItemViewsHolder::InitWithObjectPool(SceneObject* pTemplate, const std::string& pTemplateAddress,
                                                  SceneObject* pParent, int pItemIndex, bool pActivateRootSceneObject,
                                                  bool pCallCollectViews, bool pWorldPositionStays) {
    // An address takes precedence; the template object is used only when the address is empty.
    SceneObject* object = pTemplateAddress.empty() ? ObjectPool::Get(pTemplate, pParent, pWorldPositionStays)
                                                   : ObjectPool::Get(pTemplateAddress, pParent, pWorldPositionStays);
    // An object without a Rect cannot serve as a row. The root then stays null and the steps below
    // are skipped, since CollectViews reads root without a check.
    root = object && object->Rect() ? object : nullptr;
    ItemIndex = pItemIndex;
    if (root && pActivateRootSceneObject) {
        root->SetActive(true);
    }
    if (root && pCallCollectViews) {
        CollectViews();
    }
}

// Needs a root. The size fitter is used only for rows whose size depends on their content, so a
// pinned out-hang view goes without one.
void QsLuaListItemViewsHolder::CollectViews() {
    if (!mBaseView || !mBaseView->Params.considerItemDynamicSize || isOutHangItem) {
        return;
    }
    mContentSizeFitter = root->Get<Engine::SizeFitter>();
    if (!mContentSizeFitter) {
        Engine::Log::Warning("为了效率考虑，请在预制件：" + mBaseView->GetTemplateAddress());
        mContentSizeFitter = &root->Add<Engine::SizeFitter>();
        const bool isVertical = mBaseView->Params.Orientation == ListParams::OrientationEnum::VERTICAL;
        // An added fitter works only along the list; the size across it belongs to the layout.
        mContentSizeFitter->Vertical = isVertical;
        mContentSizeFitter->Horizontal = !isVertical;
    }
    // Stays off until MarkForRebuild, so that it does not resize the row outside a measuring pass.
    mContentSizeFitter->SetEnabled(false);
}

// The fitter is on only between this call and UnmarkForRebuild, the time in which the row's own
// size is wanted.
void QsLuaListItemViewsHolder::MarkForRebuild() {
    ItemViewsHolder::MarkForRebuild();
    if (mContentSizeFitter) {
        mContentSizeFitter->SetEnabled(true);
    }
}

void QsLuaListItemViewsHolder::UnmarkForRebuild() {
    ItemViewsHolder::UnmarkForRebuild();
    if (mContentSizeFitter) {
        mContentSizeFitter->SetEnabled(false);
    }
}

// An effect may have left the row shrunk, even to 0. The scale is put back to 1 and the remembered
// one dropped, so that the next user of this view starts afresh.
void QsLuaListItemViewsHolder::OnBeforeRecycleOrDisable() {
    mOwnScale.reset();
    if (root) {
        root->SetLocalScale(1);
    }
}

// Shares refer to the scale the row had at the first call, not to the current one. From an own
// scale of 2, ScaleTo(0.5) gives 1 and ScaleTo(0.25) then gives 0.5. This is also what lets a row
// return from 0.
void QsLuaListItemViewsHolder::ScaleTo(float pShare) {
    if (root) {
        mOwnScale = mOwnScale.value_or(root->LocalScale());
        root->SetLocalScale(*mOwnScale * pShare);
    }
}

// Does nothing unless a scaling is under way, so it may be called for rows that were never
// touched.
void QsLuaListItemViewsHolder::EndScaling(float pShare) {
    if (mOwnScale) {
        ScaleTo(pShare);
        mOwnScale.reset();
    }
}

QsLuaListScrollView::Holder QsLuaListScrollView::MakeHolder(Object pParent, int pItemIndex, bool pIsOutHangItem) {
    auto holder = std::make_shared<QsLuaListItemViewsHolder>(*this);
    // Must be set before CollectViews, which reads it to decide about the fitter.
    holder->isOutHangItem = pIsOutHangItem;
    holder->ItemIndex = pItemIndex;
    holder->root = mTemplate.Take(pParent);
    if (holder->root) {
        holder->CollectViews();
    }
    return holder;
}

ListAdapter::HolderPtr QsLuaListScrollView::CreateViewsHolder(int pItemIndex) {
    const Holder holder = MakeHolder(Params.Content.Get(), pItemIndex, false);
    TrySyncItemCrossAxisSizeToContent(*holder);
    return holder;
}

// Gives the root back to the template and forgets it, so that the holder no longer refers to an
// object that may be handed out again. ViewDispose uses it for the pinned view and the moving copy
// as well.
void QsLuaListScrollView::DestroyRecyclableItemRoot(ItemViewsHolder& pHolder) {
    mTemplate.Put(pHolder.root.Get());
    pHolder.root = nullptr;
}

void QsLuaListScrollView::OnBeforeDestroyViewsHolder(ItemViewsHolder& pHolder, bool) {
    BeforeItemDestroy(pHolder.root.Get(), pHolder.ItemIndex);
}

// ---- Set-up

QsLuaListScrollView::QsLuaListScrollView() : ListAdapter(Params), Data(std::make_shared<Models>(*this)) {
    Data->KeepVelocityOnCountChange = true;
}

void QsLuaListScrollView::InitScrollView(const std::string& pTemplateAddress, std::vector<int> pDataList,
                                         bool pFreezeEndEdge) {
    // Set tells whether the existing views have to go: they were made from the previous template.
    if (mTemplate.Set(pTemplateAddress)) {
        DestroyViews();
    }
    Begin(std::move(pDataList), pFreezeEndEdge, false);
}

void QsLuaListScrollView::InitScrollView(Object pTemplate, std::vector<int> pDataList, bool pFreezeEndEdge) {
    if (mTemplate.Set(pTemplate)) {
        DestroyViews();
    }
    Begin(std::move(pDataList), pFreezeEndEdge, false);
}

void QsLuaListScrollView::InitScrollView(const std::string& pTemplateAddress, std::vector<int> pDataList,
                                         int pOldDataIndex, int pNewDataIndex, bool pFreezeEndEdge) {
    // Moving from index 2 to 5 is down and needs isNeedDown; from 5 to 2 is up and needs isNeedUp.
    // Equal indexes pass over the direction test, so that they get a message of their own.
    const bool isDown = pNewDataIndex > pOldDataIndex;
    const char* refusal = !Params.enablePosChangeAnimEffect
                              ? "QsLuaListScrollView: 初始化滑动列表，用于初始位置变化的，但是位置变化动画效果未开启"
                          : pOldDataIndex != pNewDataIndex && !(isDown ? Params.isNeedDown : Params.isNeedUp)
                              ? "QsLuaListScrollView: 该方向的位置变化动画效果未开启"
                          : pOldDataIndex == pNewDataIndex
                              ? "QsLuaListScrollView: 旧数据索引等于新数据索引，没有位置变化动画效果"
                              : nullptr;
    if (refusal) {
        QsDebug::LogWarning(refusal, "Log");
        // A refused move still shows the items, only without the effect.
        return InitScrollView(pTemplateAddress, std::move(pDataList), pFreezeEndEdge);
    }
    if (!IsInitialized()) {
        mTemplate.Set(pTemplateAddress);
        // Stored before Begin, which may have to wait: BeginWithWaiting reads From and To to know
        // that a move was asked for.
        mMoving.From = pOldDataIndex;
        mMoving.To = pNewDataIndex;
        Begin(std::move(pDataList), pFreezeEndEdge, true);
    }
}

/// pMoves shows the item at the old index on its way to the new one.
void QsLuaListScrollView::Begin(std::vector<int> pItems, bool pFreezeEndEdge, bool pMoves) {
    // An inactive list only remembers the items. A further call before it appears replaces them.
    if (!Owner().Active()) {
        mWaiting = Waiting{std::move(pItems), pFreezeEndEdge};
        return;
    }
    // A list that already runs just gets new items; spacing, alignment and the opening animations
    // belong to the first beginning.
    if (IsInitialized()) {
        return SetItems(std::move(pItems), pFreezeEndEdge);
    }
    // Both change Params, so they come before Init and the first layout already has the final
    // spacing and padding.
    ApplyContentSpacingAdapter();
    ApplyCrossAlign();
    Init();
    if (pMoves) {
        ChangePosAnimState(PosChangeEffectStateType::Start);
    }
    SetItems(std::move(pItems), pFreezeEndEdge);
    const bool enters = Params.autoPlayEnterAnimOnStart;
    // Brings the middle of the item to the middle of the viewport. For a move that is the old
    // place, where the item is to be seen setting out.
    if (pMoves || (enters && Params.isNeedScrollToTop && !mTemplate.Address().empty())) {
        ScrollTo(pMoves ? mMoving.From : 0, 0.5, 0.5);
    }
    // The enter animation takes precedence: when both are wanted, the move is not started from
    // here.
    if (enters) {
        PlayEnterAnim();
    } else if (pMoves) {
        Logic::PlayPosChangeAnim(*this);
    }
    // The out-hang item was asked for before there was a list to take it from. The mark is cleared
    // as it is read, so this happens once.
    if (std::exchange(mPinned.WaitsForList, false)) {
        Logic::RefreshOutHangItem(*this);
    }
}

/// Begins with what has waited for the list to appear.
void QsLuaListScrollView::BeginWithWaiting() {
    // Needs mWaiting to be set. It is emptied before anything begins, because Begin may have to
    // store a new one.
    const auto [items, freeze] = *std::exchange(mWaiting, std::nullopt);
    // A move is taken up again only with a template given by address, as that overload of
    // InitScrollView asks for one.
    if (!mTemplate.Address().empty() && mMoving.From != -1 && mMoving.To != -1) {
        InitScrollView(mTemplate.Address(), items, mMoving.From, mMoving.To, freeze);
    } else if (mTemplate) {
        mMoving.From = mMoving.To = -1;
        Begin(items, freeze, false);
    }
}

void QsLuaListScrollView::OnInitialized() {
    OnInitializedEvent();
    OnItemsRefreshed();
    mLastInteractTime = static_cast<float>(Engine::Clock::Time());
    Params.CancelUserAnimations.OnCountChanges = false;  // rows come and go while others still move
}

void QsLuaListScrollView::ViewDispose() {
    // Dropped before the movement is stopped, so that a scroll to an edge cut short here does not
    // call back into a list being taken down.
    mEdgeScrollOnDone = nullptr;
    StopMovement();
    StopEnterAnim();
    StopRoutine(std::exchange(mScrollEndCheck, 0));
    // Happens before Data is emptied, so the listeners removed here hear nothing of the rows that
    // go.
    ForgetListeners();
    ClearEstimatedItemSizes();
    DropMeasuringObject();
    ChangePosAnimState(PosChangeEffectStateType::None);
    if (IsInitialized()) {
        // The drag and scroll handlers look at this flag while the rows disappear. AtEnd takes it
        // back when the block is left, by an exception too.
        mIsDisposing = true;
        const Engine::AtEnd disposed([this] { mIsDisposing = false; });
        Data->ResetItems({});
    }
    Logic::HideOutHangItem(*this);
    // These two views are not rows of the list, so emptying Data does not give them back.
    // Exchanging them with empty values also resets the state of the move and of the pinned item.
    for (const Holder& beside : {std::exchange(mPinned, {}).View, std::exchange(mMoving, {}).Copy}) {
        if (beside) {
            DestroyRecyclableItemRoot(*beside);
        }
    }
    Clear();
    mWaiting.reset();
}

/// All but those who wait for the list to begin: it may be set up again.
void QsLuaListScrollView::ForgetListeners() {
    OnItemUIRefresh.RemoveAll();
    OnItemUIRefreshWithCallBack.RemoveAll();
    OnItemEnterAnimStart.RemoveAll();
    OnOutHangItemRefresh.RemoveAll();
    BeforeItemDestroy.RemoveAll();
    OnCollectEstimatedItemSizesEvent.RemoveAll();
    OnBeginDragEvent.RemoveAll();
    OnEndDragEvent.RemoveAll();
    OnScrollPositionChangeEvent.RemoveAll();
    OnScrollPositionChangeWithParamEvent.RemoveAll();
    OnScrollEndEvent.RemoveAll();
}

// Goes further than ViewDispose, which keeps the listeners of OnInitializedEvent for the next
// set-up.
void QsLuaListScrollView::ResetState() {
    ViewDispose();
    OnInitializedEvent.RemoveAll();
}

void QsLuaListScrollView::OnWake() {
    mExtraEffects.clear();
    for (const auto& component : Owner().Components()) {
        if (auto* effect = dynamic_cast<QsListExtraEffectComponent*>(component.get())) {
            mExtraEffects.emplace_back(effect);
        }
    }
    // Keeps the mask's padding at the two ends along the list: w and y for a vertical one, x and z
    // for a horizontal one. It is read only when an out-hang effect is chosen.
    const auto* mask = Params.Content ? Params.Content->Get<Engine::RectMask>() : nullptr;
    if (mask && Params.outHangEffectType != QsScrollViewOutHangType::None) {
        mMaskPadding =
            Axis() ? glm::vec2(mask->Padding.w, mask->Padding.y) : glm::vec2(mask->Padding.x, mask->Padding.z);
    }
    // Rows come from a side of the list, not along it.
    const bool isAcross = (Animations.enterAnimType <= QsListEnterAnimType::FromLeft) == (Axis() == 1);
    // The test above depends on the order of the enum: types up to FromLeft count as sideways. A
    // vertical list with a later type is given FromRight, and a horizontal one with a sideways
    // type FromBottom.
    if (!isAcross) {
        Animations.enterAnimType = Axis() ? QsListEnterAnimType::FromRight : QsListEnterAnimType::FromBottom;
    }
}

void QsLuaListScrollView::OnEnable() {
    OnItemsRefreshed();
    mPinned.NeedsRefresh = true;
    // One of three ways to fill the list, in this order: items that waited for it to appear, rows
    // hidden by OnDisable, or a Refresh that was asked for while it was inactive.
    if (mWaiting) {
        BeginWithWaiting();
    } else if (Params.hideAllItemsOnDisable) {
        Refresh(true);
    } else if (mNeedEnableRefresh) {
        Refresh();
    }
}

// Catches items that came before the list was initialized although it was already active, since
// SetItems stores those without beginning.
void QsLuaListScrollView::OnStart() {
    if (!IsInitialized() && mWaiting) {
        BeginWithWaiting();
    }
}

void QsLuaListScrollView::OnDisable() {
    // Its routines have just been cut off: everything goes to where it would have ended.
    ListAdapter::OnDisable();
    StopEnterAnim();
    Logic::EndPosChange(*this);
    // The counterpart is in OnEnable, where the same parameter leads to a Refresh that shows the
    // rows again.
    if (Params.hideAllItemsOnDisable) {
        Logic::HideAllItems(*this);
    }
}

void QsLuaListScrollView::OnDestroy() {
    StopRoutines();
    ListAdapter::OnDestroy();
    ForgetListeners();
    DropMeasuringObject();
    // Comes last, because DestroyRecyclableItemRoot gives roots back to the template.
    mTemplate.Unload();
}

void QsLuaListScrollView::Describe(Engine::Fields& pFields) {
    pFields("params", Params);
    pFields("animations", Animations);
    pFields("useObjectPoolForItems", mTemplate.Pooled);
}

// ---- Items

void QsLuaListScrollView::SetItems(std::vector<int> pItems, bool pFreezeEndEdge) {
    if (!IsInitialized()) {
        mWaiting = Waiting{std::move(pItems), pFreezeEndEdge};
    } else if (!IsChangingItemSizes() && mResetOver && !CollectEstimatedSizes(pItems, pFreezeEndEdge)) {
        ApplyItems(pItems, pFreezeEndEdge);
    }
}

void QsLuaListScrollView::ApplyItems(const std::vector<int>& pItems, bool pFreezeEndEdge) {
    // Marks the reset as running for SetItems; AtEnd lifts the mark even if filling a row throws.
    mResetOver = false;
    const Engine::AtEnd over([this] { mResetOver = true; });
    Data->ResetItems(ItemLuaModel::TransferToLuaModel(pItems), pFreezeEndEdge);
}

/// Asks the scripts how long the items will be; false when nobody wants to say, and nothing has happened.
bool QsLuaListScrollView::CollectEstimatedSizes(const std::vector<int>& pItems, bool pFreezeEndEdge) {
    const SceneObject* original = nullptr;
    // With no listener, no items or no template there is nothing to ask, and false tells SetItems
    // to apply the items itself. On true they have been dealt with here.
    if (OnCollectEstimatedItemSizesEvent.Empty() || pItems.empty() || !(original = mTemplate.Get())) {
        return false;
    }
    // One inactive copy of the template serves all measurements until DropMeasuringObject removes
    // it.
    if (!mEstimatedSizeMeasureGo) {
        mEstimatedSizeMeasureGo = Engine::Templates::Copy(*original, &Viewport());
        mEstimatedSizeMeasureGo->Name = original->Name + "_EstimatedSizeMeasure";
        mEstimatedSizeMeasureGo->SetActive(false);
    }
    // An answer counts only while this number is current. If it is 4, the first answer raises it
    // to 5; a second answer with 4 is ignored, and so is the fallback below.
    const int version = ++mEstimatedSizeCollectVersion;
    const auto apply = [this, version, pItems, pFreezeEndEdge](std::vector<float> pSizes) {
        ++mEstimatedSizeCollectVersion;
        // Sizes go by index, so a list that is too short is dropped whole: 3 sizes for 5 items
        // count as none.
        mEstimatedItemSizes = pSizes.size() >= pItems.size() ? std::move(pSizes) : std::vector<float>();
        ApplyItems(pItems, pFreezeEndEdge);
    };
    OnCollectEstimatedItemSizesEvent(
        mEstimatedSizeMeasureGo.Get(), pItems,
        [self = Handle<QsLuaListScrollView>(this), version, apply](std::vector<float> pSizes) {
            if (self && version == self->mEstimatedSizeCollectVersion) {
                apply(std::move(pSizes));
            }
        });
    // Answers have to come during the event. Otherwise the items are applied at once without
    // estimates, and a late answer finds a newer number.
    if (version == mEstimatedSizeCollectVersion) {  // no answer
        apply({});
    }
    return true;
}

void QsLuaListScrollView::DropMeasuringObject() {
    // Makes any answer still to come out of date, so that it cannot put items into a list that was
    // taken down.
    ++mEstimatedSizeCollectVersion;
    if (mEstimatedSizeMeasureGo) {
        mEstimatedSizeMeasureGo->Destroy();
        mEstimatedSizeMeasureGo = nullptr;
    }
}

void QsLuaListScrollView::CollectItemsSizes(CountChange pChange, int pCount, int pIndex, RowPlaces& pPlaces) {
    if (pChange == CountChange::Remove) {
        return;
    }
    // Estimates may cover only part of the range. For 5 items from index 8 and 10 estimates, 8 and
    // 9 are set and 10 to 12 are left alone.
    const int end = std::min(pIndex + pCount, static_cast<int>(mEstimatedItemSizes.size()));
    for (int i = pIndex; i < end; ++i) {
        const float size = mEstimatedItemSizes[static_cast<size_t>(i)];
        // A size that is zero, negative or not finite is replaced by the default.
        pPlaces.SetSize(i, size > 0 && std::isfinite(size) ? size : Params.DefaultItemSize);
    }
    constexpr double InsertAnimMinSize = 0.1;
    // An item whose insertion is animated starts almost without length and grows from there. This
    // comes after the estimates, so that it overrides them, and it compares the model itself
    // because another item may have the same number.
    if (mInsertAnimation && pCount == 1 && (*Data)[pIndex] == mInsertAnimation->Item) {
        pPlaces.SetSize(pIndex, InsertAnimMinSize);
    }
}

void QsLuaListScrollView::OnItemsRefreshed() {
    // A copy again, as an effect may add or remove effects while it is called.
    for (const Handle<QsListExtraEffectComponent>& effect : std::vector(mExtraEffects)) {
        if (effect && effect->Live()) {
            effect->OnScrollViewInit();
        }
    }
}

void QsLuaListScrollView::InsertItemsAtStart(const std::vector<int>& pItems, bool pFreezeEndEdge) {
    if (IsInitialized()) {
        Data->InsertItems(0, ItemLuaModel::TransferToLuaModel(pItems), pFreezeEndEdge);
    } else {
        mWaiting = Waiting{pItems};
    }
}

void QsLuaListScrollView::InsertItemsAtEnd(const std::vector<int>& pItems, bool pFreezeEndEdge) {
    if (IsInitialized()) {
        Data->InsertItems(Data->Count(), ItemLuaModel::TransferToLuaModel(pItems), pFreezeEndEdge);
    } else {
        mWaiting = Waiting{pItems};
    }
}

// Goes straight to Data: unlike SetItems it asks for no estimated sizes and is not held back while
// a reset is running.
void QsLuaListScrollView::RefreshItemsByReplacingListInstance(const std::vector<int>& pItems, bool pFreezeEndEdge) {
    if (IsInitialized()) {
        Data->ResetItems(ItemLuaModel::TransferToLuaModel(pItems), pFreezeEndEdge);
    } else {
        mWaiting = Waiting{pItems};
    }
}

void QsLuaListScrollView::AddItemsAt(int pIndex, const std::vector<Model>& pItems) {
    Data->InsertItems(pIndex, pItems);
}

void QsLuaListScrollView::RemoveItemsFrom(int pIndex, int pCount) {
    // A count below 1 stands for the whole number of items: with 10 of them, (0, 0) is passed on
    // as (0, 10).
    Data->RemoveItems(pIndex, pCount < 1 ? Data->Count() : pCount);
}

void QsLuaListScrollView::AddItemToEnd(int pItemData) {
    if (IsInitialized()) {
        Data->InsertItems(Data->Count(), ItemLuaModel::TransferToLuaModel({pItemData}));
    } else {
        // Joins the items already waiting instead of replacing them: 8 added to 3, 5 gives 3, 5,
        // 8.
        mWaiting = mWaiting.value_or(Waiting{});
        mWaiting->Items.push_back(pItemData);
    }
}

// Takes the item's number, not its position, and removes the first match. Before the list has
// begun, the items still waiting are searched instead.
void QsLuaListScrollView::RemoveItemByDataIndex(int pData) {
    if (IsInitialized()) {
        Data->RemoveItems(IndexOfItemData(pData), 1);
    } else if (mWaiting) {
        const auto found = std::ranges::find(mWaiting->Items, pData);
        if (found != mWaiting->Items.end()) {
            mWaiting->Items.erase(found);
        }
    }
}

// Finds the first item with this number, or -1; with 4, 7, 7 the answer for 7 is 1.
int QsLuaListScrollView::IndexOfItemData(int pItemData) const {
    const auto& items = Data->Items();
    const auto found = std::ranges::find_if(items, [&](const Model& pItem) { return pItem->ItemData == pItemData; });
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

// Compares pointers, so it tells items with equal numbers apart, but does not find a model that
// was made anew for the same number.
int QsLuaListScrollView::IndexOf(const Model& pItem) const {
    const auto& items = Data->Items();
    const auto found = std::ranges::find(items, pItem);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

/// Exactly this one, or else the first with its number.
void QsLuaListScrollView::RemoveItem(const Model& pItem) {
    const int index = IndexOf(pItem);
    // A model kept from before a reset is no longer in Data, though its number may be; only then,
    // and only for numbers from 0 up, is the number searched.
    Data->RemoveItems(index < 0 && pItem->ItemData >= 0 ? IndexOfItemData(pItem->ItemData) : index, 1);
}

void QsLuaListScrollView::RemoveItemsWithSceneObject(Object pTarget, bool, bool pEndEdgeStationary,
                                                     const std::function<void(std::shared_ptr<Models>)>& pOnRemoved) {
    // The target must be the root of a visible row; a child of it is not enough. Otherwise nothing
    // is removed and pOnRemoved is not called.
    if (const Holder holder = FindByObject(pTarget)) {
        Data->RemoveItems(holder->ItemIndex, 1, pEndEdgeStationary, [&] { Engine::Call(pOnRemoved, Data); });
    }
}

QsLuaListScrollView::Holder QsLuaListScrollView::VisibleAt(int pIndex) const {
    // The cast holds because CreateViewsHolder makes only this kind of holder; null stays null.
    return std::static_pointer_cast<QsLuaListItemViewsHolder>(GetItemViewsHolderIfVisible(pIndex));
}

// Looks for the model rather than an index, which may have shifted since. An item without a
// visible row gives null.
QsLuaListScrollView::Holder QsLuaListScrollView::ViewOf(const Model& pItem) const {
    for (const HolderPtr& holder : VisibleHolders()) {
        if (holder->root && Data->Has(holder->ItemIndex) && (*Data)[holder->ItemIndex] == pItem) {
            return std::static_pointer_cast<QsLuaListItemViewsHolder>(holder);
        }
    }
    return nullptr;
}

QsLuaListScrollView::Holder QsLuaListScrollView::GetItemViewsHolderBySceneObject(Object pObject) const {
    // Climbs from the object to its parents until one is the root of a visible row, so a button
    // deep inside a row leads to that row.
    for (const SceneObject* object = pObject; object; object = object->Parent()) {
        for (const HolderPtr& holder : VisibleHolders()) {
            if (holder->root == object) {
                return std::static_pointer_cast<QsLuaListItemViewsHolder>(holder);
            }
        }
    }
    return nullptr;
}

/// The view whose root this is, or none, with a line in the log.
QsLuaListScrollView::Holder QsLuaListScrollView::FindByObject(Object pTarget) const {
    const Holder holder = GetItemViewsHolderBySceneObject(pTarget);
    if (holder && holder->root == pTarget) {
        return holder;
    }
    Engine::Log::Warning("未找到与游戏对象 " + (pTarget ? pTarget->Name : std::string()) + " 关联的列表项");
    return nullptr;
}

void QsLuaListScrollView::Refresh(bool pEndEdgeStationary, bool pKeepVelocity) {
    if (!IsInitialized()) {
        return;
    }
    // An inactive list only notes the wish, and OnEnable makes up for it with the default
    // arguments. A refresh while active clears the note.
    mNeedEnableRefresh = !Owner().Active();
    if (!mNeedEnableRefresh) {
        ListAdapter::Refresh(pEndEdgeStationary, pKeepVelocity);
    }
}

void QsLuaListScrollView::SetContentDecoratorVisible(Object pDecorator, bool pVisible) {
    if (pDecorator) {
        pDecorator->SetActive(pVisible);  // a ContentDecorator makes or gives up its room by itself
    }
}

// ---- Filling views

QsLuaListScrollView::Shown QsLuaListScrollView::ShownAt(int pIndex) const {
    const int from = mMoving.From;
    const int to = mMoving.To;
    // Without a move to show, each index stands for itself in both values.
    if (!Params.enablePosChangeAnimEffect || from == -1 || to == -1 || from == to) {
        return {pIndex, pIndex};
    }
    // Those between the two places are one off, up or down.
    const int step = pIndex >= to && pIndex < from ? 1 : pIndex > from && pIndex <= to ? -1 : 0;
    if (mMoving.State != PosChangeEffectStateType::Running) {
        // Before the move runs, with from 5 and to 2, index 5 is paired with 2, and 2, 3, 4 with
        // 3, 4, 5. No item appears twice and none is lost.
        return {pIndex == from ? to : pIndex + step, pIndex};
    }
    return {pIndex, pIndex == to ? pIndex : pIndex - step};
}

void QsLuaListScrollView::UpdateViewsHolder(ItemViewsHolder& pHolder) {
    auto& holder = static_cast<QsLuaListItemViewsHolder&>(pHolder);
    Fill(holder, ShownAt(holder.ItemIndex), holder.ItemIndex == mMoving.To);
    holder.cachedSceneObject = holder.root;
}

void QsLuaListScrollView::UpdateViewsHolder(int pDataIndex, QsLuaListItemViewsHolder& pHolder, int pCustomShowIndex) {
    Shown shown = ShownAt(pDataIndex);
    if (pCustomShowIndex != -1) {
        shown.ShowIndex = pCustomShowIndex;
    }
    pHolder.ItemIndex = shown.ShowIndex;
    // The moving copy itself must stay visible, since it is what is seen while the row at the
    // destination is hidden.
    Fill(pHolder, shown, pDataIndex == mMoving.To && &pHolder != mMoving.Copy.get());
}

void QsLuaListScrollView::Fill(QsLuaListItemViewsHolder& pHolder, const Shown& pShown, bool pIsHidden) {
    if (!Data->Has(pShown.DataIndex) || !pHolder.root) {
        return;
    }
    // The moving copy stands in for the item until it has arrived.
    const auto hide = [&] {
        if (pIsHidden && mMoving.State == PosChangeEffectStateType::Running) {
            pHolder.ScaleTo(0);
        }
    };
    // Held by value, because a listener may change Data while the row is being filled.
    const Model item = (*Data)[pShown.DataIndex];
    hide();
    if (Params.considerItemDynamicSize) {
        const auto holder = std::static_pointer_cast<QsLuaListItemViewsHolder>(pHolder.shared_from_this());
        // The callback may come late, so it holds the item and the view it was meant for and
        // checks that the list still exists.
        const auto filled = [self = Handle<QsLuaListScrollView>(this), item, holder] {
            if (self) {
                self->ItemIsFilled(item, holder);
            }
        };
        OnItemUIRefreshWithCallBack(pHolder.root.Get(), item->ItemData, filled, pShown.ShowIndex);
    } else {
        OnItemUIRefresh(pHolder.root.Get(), item->ItemData, pShown.ShowIndex);
    }
    // Hidden once more, as the listener may have set the scale itself.
    hide();
}

void QsLuaListScrollView::ItemIsFilled(const Model& pItem, const Holder& pHolder) {
    // The view may have been given to another item by the time the callback comes, so it must
    // still show this one. A row is measured only if its size is pending or itemSizeAlwaysChanged
    // asks for it on each refresh.
    if (Params.considerItemDynamicSize && (pItem->HasPendingVisualSizeChange || Params.itemSizeAlwaysChanged) &&
        ViewOf(pItem) == pHolder) {
        pHolder->MarkForRebuild();
        ScheduleComputeVisibilityTwinPass(true);
    }
}

// The new size has been taken over, so later refreshes of this item need no further measuring.
void QsLuaListScrollView::OnItemHeightChangedPreTwinPass(ItemViewsHolder& pHolder) {
    if (Data->Has(pHolder.ItemIndex)) {
        (*Data)[pHolder.ItemIndex]->HasPendingVisualSizeChange = false;
    }
}

void QsLuaListScrollView::RebuildLayoutDueToScrollViewSizeChange() {
    // Each item has to be measured again. The marks are set before the base class rebuilds,
    // because ItemIsFilled looks at them when rows are refilled.
    for (const Model& item : Data->Items()) {
        item->HasPendingVisualSizeChange = true;
    }
    ListAdapter::RebuildLayoutDueToScrollViewSizeChange();
}

// ---- Effects beside the list

void QsLuaListScrollView::AddExtraEffect(QsListExtraEffectComponent* pEffect) {
    // An effect added later missed the OnScrollViewInit of the last OnItemsRefreshed, so it is
    // called here. Null and effects already known are ignored.
    if (pEffect && std::ranges::none_of(mExtraEffects, [&](const auto& pOther) { return pOther == pEffect; })) {
        mExtraEffects.emplace_back(pEffect);
        pEffect->OnScrollViewInit();
    }
}

void QsLuaListScrollView::RemoveExtraEffect(QsListExtraEffectComponent* pEffect) {
    std::erase_if(mExtraEffects, [&](const auto& pOther) { return pOther == pEffect; });
}

}  // namespace Orvale::UI
