#pragma once

#include "engine/scene/Poolable.h"
#include "ui/widgets/LifeComponents.h"
#include "widgets/lists/ItemTemplate.h"
#include "widgets/lists/ListAdapter.h"

namespace Engine {
class SizeFitter;
}

namespace Orvale::UI {

class QsListExtraEffectComponent;
class QsLuaListScrollView;

/// The edges at which an item stays in sight when the list has moved it out.
enum class QsScrollViewOutHangType { None, OnlyEnd, OnlyStart, BothEdge };
enum class QsListCrossAxisAlign { Manual, Start, Center, End };
enum class QsListInsertAnimType { Scale, FromRight, FromLeft };
enum class QsListEnterAnimType { FromRight, FromLeft, FromTop, FromBottom };
enum class QsListEnterAnimMode { PositionOnly, ScaleOnly, PositionAndScale };
/// An item on its way from its old place to its new one.
enum class PosChangeEffectStateType { None, Start, Running, End };

/// An item of a list as scripts know it: a number.
struct ItemLuaModel {
    int ItemData = 0;
    bool HasPendingVisualSizeChange = true;  ///< to be measured when it is shown next

    using Ptr = std::shared_ptr<ItemLuaModel>;
    static std::vector<Ptr> TransferToLuaModel(const std::vector<int>& pDataList);
};

struct QsLuaListScrollParams : ListParams {
    bool autoPlayEnterAnimOnStart = false;
    bool isNeedScrollToTop = false;
    bool considerItemDynamicSize = false;  ///< items are as long as their content
    bool itemSizeAlwaysChanged = false;
    bool enablePosChangeAnimEffect = false;
    bool isNeedUp = true;
    bool isNeedDown = true;
    QsScrollViewOutHangType outHangEffectType = QsScrollViewOutHangType::None;
    bool autoAddScrollEvent = false;
    float scrollEventDuration = 0.7f;
    glm::vec2 outHangItemStartPosModifyValue = glm::vec2(0);
    glm::vec2 outHangItemEndPosModifyValue = glm::vec2(0);
    float startClipDeltaOnHangEffect = 0;
    float endClipDeltaOnHangEffect = 0;
    float startCheckOutHangVisibleModifyValue = 0;
    float endCheckOutHangVisibleModifyValue = 0;
    bool hideAllItemsOnDisable = false;
    bool enableForbidDragUICheck = false;
    bool syncItemCrossAxisSizeToContent = false;
    QsListCrossAxisAlign itemCrossAxisAlign = QsListCrossAxisAlign::Manual;
    bool useContentSpaceAdapter = false;
    glm::vec2 standardScreenSize = {2400, 1080};
    float cntSpaceAdapterFactor = 1;

    bool ShowStartClipDeltaOnHangEffect() const {
        return outHangEffectType == QsScrollViewOutHangType::OnlyStart ||
               outHangEffectType == QsScrollViewOutHangType::BothEdge;
    }
    bool ShowEndClipDeltaOnHangEffect() const {
        return outHangEffectType == QsScrollViewOutHangType::OnlyEnd ||
               outHangEffectType == QsScrollViewOutHangType::BothEdge;
    }
    void Describe(Engine::Fields& pFields);
};

/// How the rows of a list move; all times in seconds.
struct QsListAnimSettings {
    QsListEnterAnimType enterAnimType = QsListEnterAnimType::FromRight;
    int enterAnimNumMaxLimit = 5;
    float enterAnimInterval = 0.05f;
    float enterAnimDuration = 0.5f;
    Engine::Curve enterAnimMoveCurve = Engine::Curve::EaseInOut(0, 1, 1, 0);  ///< the part of the way that is left
    QsListEnterAnimMode enterAnimMode = QsListEnterAnimMode::PositionOnly;
    float enterAnimStartScale = 0.5f;
    float enterAnimEndScale = 1;
    float enterAnimScaleDuration = 0.5f;
    Engine::Curve enterAnimScaleCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
    float insertAnimDuration = 0.25f;
    bool insertUseCurve = false;
    Engine::Curve insertAnimCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
    float removeAnimDuration = 0.25f;
    bool removeUseCurve = false;
    Engine::Curve removeAnimCurve = Engine::Curve::EaseInOut(0, 0, 1, 1);
    // An item that changes its place: it lifts out, the list scrolls there, it goes on to its row, and it settles.
    float posChangeAnimUpEffectDuration = 0.3f;
    Engine::Curve posChangeAnimUpEffectCurve = Engine::Curve::EaseInOut(0, 1, 1, 1.09f);
    float posChangeAnimFirstScrollDuration = 0.08f;  ///< for each row on the way
    float posChangeAnimSecondScrollSpeed = 1000;
    float posChangeAnimSecondScrollMinDuration = 0.05f;
    float posChangeAnimSecondScrollMaxDuration = 0.5f;
    Engine::Curve posChangeAnimSecondScrollCurve = Engine::Curve::EaseInOut(0, 0.3f, 1, 1);
    float posChangeAnimDownEffectDuration = 0.1f;
    Engine::Curve posChangeAnimDownEffectCurve = Engine::Curve::EaseInOut(0, 1.09f, 1, 1);

    void Describe(Engine::Fields& pFields);
};

class QsLuaListItemViewsHolder : public ItemViewsHolder {
public:
    explicit QsLuaListItemViewsHolder(QsLuaListScrollView& pBaseView) : mBaseView(&pBaseView) {}

    Engine::Handle<Engine::SceneObject> cachedSceneObject;  ///< the root, since the item was filled
    bool isOutHangItem = false;                             ///< a view beside the rows, on the viewport

    void InitWithObjectPool(Engine::SceneObject* pTemplate, const std::string& pTemplateAddress,
                            Engine::SceneObject* pParent, int pItemIndex, bool pActivateRootSceneObject,
                            bool pCallCollectViews, bool pWorldPositionStays);
    Engine::SceneObject* GetGo() const { return root.Get(); }

    /// An animation shows it at a part of its own size; the last one gives that back. Several may run at once.
    void ScaleTo(float pShare);
    void EndScaling(float pShare = 1);

    void CollectViews() override;
    void MarkForRebuild() override;
    void UnmarkForRebuild() override;
    void OnBeforeRecycleOrDisable() override;

private:
    Engine::Handle<QsLuaListScrollView> mBaseView;
    Engine::Handle<Engine::SizeFitter> mContentSizeFitter;  // on for as long as the view is measured
    std::optional<glm::vec3> mOwnScale;                     // while it is animated
};

/// The list whose rows scripts fill. Each item is a number; the script that registered with AddItemUIRefreshListener
/// gets a row's object and that number:
///
///     list:AddItemUIRefreshListener(function(self, row, item, index) … end, self)
///     list:InitScrollView("template_ui_friendrow", {3, 1, 2}, false)
///
/// It may be set up while its object is switched off; it begins when that appears. Items come, go and change their
/// length with animations, one item can be pinned to an edge, and one can be shown on its way to a new place.
class QsLuaListScrollView : public ListAdapter, public Engine::Poolable, public Tolvar::IEnterAnim {
public:
    using Model = ItemLuaModel::Ptr;
    using Models = DataList<Model>;
    using Holder = std::shared_ptr<QsLuaListItemViewsHolder>;
    using Callback = std::function<void()>;
    using Object = Engine::SceneObject*;

    QsLuaListScrollView();

    QsLuaListScrollParams Params;
    QsListAnimSettings Animations;
    const std::shared_ptr<Models> Data;

    // ---- What scripts hear
    Engine::Signal<Object, int, int> OnItemUIRefresh;  ///< a row, its item, its index
    /// Fills items that are as long as their content. The script calls back when the row is filled.
    Engine::Signal<Object, int, Callback, int> OnItemUIRefreshWithCallBack;
    Engine::Signal<Object, int, int> OnItemEnterAnimStart;
    Engine::Signal<Object, int, int> OnOutHangItemRefresh;
    Engine::Signal<Object, int> BeforeItemDestroy;
    using SizesReply = std::function<void(std::vector<float>)>;
    /// Asks how long the items will be, roughly: with a row to try it on, and to be answered within the call.
    Engine::Signal<Object, std::vector<int>, SizesReply> OnCollectEstimatedItemSizesEvent;
    Engine::Signal<> OnBeginDragEvent, OnEndDragEvent, OnScrollPositionChangeEvent, OnScrollEndEvent,
        OnInitializedEvent;
    Engine::Signal<double> OnScrollPositionChangeWithParamEvent;

    // ---- Life
    void InitScrollView(const std::string& pTemplateAddress, std::vector<int> pDataList, bool pFreezeEndEdge = false);
    void InitScrollView(Object pTemplate, std::vector<int> pDataList, bool pFreezeEndEdge = false);
    /// Shows the items as they were before the one at the new index came there, and then how it does.
    void InitScrollView(const std::string& pTemplateAddress, std::vector<int> pDataList, int pOldDataIndex,
                        int pNewDataIndex, bool pFreezeEndEdge = false);
    /// Gives everything back; it can be set up again.
    void ViewDispose();
    const std::string& GetTemplateAddress() const { return mTemplate.Address(); }

    // ---- Items
    void SetItems(std::vector<int> pItems, bool pFreezeEndEdge = false);
    void InsertItemsAtStart(const std::vector<int>& pItems, bool pFreezeEndEdge = false);
    void InsertItemsAtEnd(const std::vector<int>& pItems, bool pFreezeEndEdge = false);
    void RefreshItemsByReplacingListInstance(const std::vector<int>& pItems, bool pFreezeEndEdge = false);
    void AddItemsAt(int pIndex, const std::vector<Model>& pItems);
    /// A count below 1 removes all from there on.
    void RemoveItemsFrom(int pIndex, int pCount);
    void AddItemToEnd(int pItemData);
    void RemoveItemByDataIndex(int pData);
    int IndexOfItemData(int pItemData) const;
    void RemoveItemsWithSceneObject(Object pTarget, bool pStealViewsHolder, bool pEndEdgeStationary,
                                    const std::function<void(std::shared_ptr<Models>)>& pOnRemoved = {});
    Holder GetItemViewsHolderBySceneObject(Object pObject) const;
    void SetDefaultItemSize(float pSize) { Params.DefaultItemSize = pSize; }
    void SetEstimatedItemSizes(std::vector<float> pSizes) { mEstimatedItemSizes = std::move(pSizes); }
    void ClearEstimatedItemSizes() { mEstimatedItemSizes.clear(); }
    void Refresh(bool pEndEdgeStationary = false, bool pKeepVelocity = false) override;
    static void SetContentDecoratorVisible(Object pDecorator, bool pVisible);
    /// Fills a view with an item; it tells the scripts the custom index unless that is -1.
    void UpdateViewsHolder(int pDataIndex, QsLuaListItemViewsHolder& pHolder, int pCustomShowIndex);

    // ---- Scrolling
    double LastScrollNormPos() const { return mLastScrollNormPos; }
    float LastInteractTime() const { return mLastInteractTime; }
    /// pOnDone is told once: there, at once when there is nothing to scroll, or when the next one begins.
    void ScrollToEdge(bool pToEnd, float pDuration, Callback pOnDone);
    void ScrollToTop(float pDuration, Callback pOnDone) { ScrollToEdge(false, pDuration, std::move(pOnDone)); }
    void ScrollToBottom(float pDuration, Callback pOnDone) { ScrollToEdge(true, pDuration, std::move(pOnDone)); }
    void ScrollToEnd();
    void ScrollToStartAfterSizeStable();
    bool IsScrollable() const { return IsInitialized() && ScrollableArea() > 1; }
    int GetLastVisibleItemIndex() const;
    int GetLastFullyVisibleItemIndex() const;
    int GeMiddleItemValue() const;
    int GeMiddleItemIndex() const;
    void SetItemRight();

    // ---- Animations. A duration of 0 or less is the usual one.
    void AnimatedAddItem(int pItemData, int pItemIndex, float pDuration, Callback pOnComplete);
    void AnimatedAddItemToEnd(int pItemData, float pDuration, Callback pOnComplete);
    void AddItemAnimType(int pItemData, int pItemIndex, QsListInsertAnimType pType, float pDuration,
                         Callback pOnComplete);
    void CancelInsertAnim() { ForceFinishInsertAnimation(); }
    void AnimatedRemoveItem(int pItemIndex, float pDuration, bool pItemEndEdgeStationary,
                            const std::function<void(int)>& pOnBeforeRemove);
    void AnimatedRemoveItemsWithSceneObject(Object pTarget, float pDuration,
                                            const std::function<void(int)>& pOnBeforeRemove);
    void ChangeItemSizeAnim(int pItemIndex, float pTargetSize, float pDuration, Callback pOnComplete,
                            bool pUseUnscaledTime = false, bool pUseCurve = false, const Engine::Curve& pCurve = {},
                            bool pItemEndEdgeStationary = false);
    void PlayEnterAnim() override;
    void ChangePosAnimState(PosChangeEffectStateType pState);
    bool IsTargetPosChangeAnimItem(PosChangeEffectStateType pState) const { return mMoving.State == pState; }

    // ---- The pinned item
    void SetOutHangItemDataIndex(int64_t pDataIndex);
    void TrySetOutHangItemDataIndexByCache();
    void TriggerOutHangItemRefresh();
    /// A view of an item beside the rows.
    Holder CreateAItemViewsHolderOnViewPort();

    // ---- Effects beside the list
    void AddExtraEffect(QsListExtraEffectComponent* pEffect);
    void RemoveExtraEffect(QsListExtraEffectComponent* pEffect);

    void ChangeItemsCount(CountChange pChange, int pCount, int pIndex = 0, bool pEndEdgeStationary = false,
                          bool pKeepVelocity = false) override;
    bool OnBeginDrag(Engine::PointerEvent& pPointer) override;
    void OnDrag(Engine::PointerEvent& pPointer) override;
    void OnEndDrag(Engine::PointerEvent& pPointer) override;
    void OnWake() override;
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
    void OnDestroy() override;
    void ResetState() override;
    void Describe(Engine::Fields& pFields) override;

protected:
    void OnInitialized() override;
    void OnItemsRefreshed() override;
    void CollectItemsSizes(CountChange pChange, int pCount, int pIndex, RowPlaces& pPlaces) override;
    HolderPtr CreateViewsHolder(int pItemIndex) override;
    void UpdateViewsHolder(ItemViewsHolder& pHolder) override;
    void OnBeforeDestroyViewsHolder(ItemViewsHolder& pHolder, bool pIsActive) override;
    void DestroyRecyclableItemRoot(ItemViewsHolder& pHolder) override;
    void CancelUserAnimations() override;
    void RebuildLayoutDueToScrollViewSizeChange() override;
    void OnItemHeightChangedPreTwinPass(ItemViewsHolder& pHolder) override;
    void OnScrollPositionChanged(double pNormalizedPosition) override;

private:
    friend struct QsLuaListScrollViewLogic;
    friend class QsLuaListItemViewsHolder;
    friend struct ListBinding;

    /// What an item's view is filled with while an item is on its way to a new place.
    struct Shown {
        int DataIndex;
        int ShowIndex;
    };
    /// A new item that opens its row.
    struct InsertDeleteAnimationState {
        Model Item;
        QsListInsertAnimType Type = QsListInsertAnimType::Scale;
        float LayoutX = 0;
        float SlideLength = 0;
    };

    /// The item that goes from one index to another, in the shape of a copy.
    struct Moving {
        PosChangeEffectStateType State = PosChangeEffectStateType::None;
        int From = -1;
        int To = -1;
        int Current = -1;  // what the copy stands for
        Holder Copy;
    };
    /// The item that stays in sight at an edge, in the shape of a view of its own.
    struct Pinned {
        int64_t Item = -1;
        int64_t Next = -1;  // once nothing moves
        bool WaitsForList = false;
        bool NeedsRefresh = false;
        Holder View;
    };

    /// The items until the list can begin.
    struct Waiting {
        std::vector<int> Items;
        bool FreezeEndEdge = false;
    };

    // Set-up
    void Begin(std::vector<int> pItems, bool pFreezeEndEdge, bool pMoves);
    void BeginWithWaiting();
    void ForgetListeners();
    Holder MakeHolder(Object pParent, int pItemIndex, bool pIsOutHangItem);
    bool CollectEstimatedSizes(const std::vector<int>& pItems, bool pFreezeEndEdge);
    void ApplyItems(const std::vector<int>& pItems, bool pFreezeEndEdge);
    void DropMeasuringObject();

    // Items
    Shown ShownAt(int pIndex) const;
    void Fill(QsLuaListItemViewsHolder& pHolder, const Shown& pShown, bool pIsHidden);
    void ItemIsFilled(const Model& pItem, const Holder& pHolder);
    Holder VisibleAt(int pIndex) const;
    Holder ViewOf(const Model& pItem) const;
    int IndexOf(const Model& pItem) const;
    Holder FindByObject(Object pTarget) const;

    // Layout
    void ApplyContentSpacingAdapter();
    void ApplyCrossAlign();
    void TrySyncItemCrossAxisSizeToContent(ItemViewsHolder& pHolder);
    bool CheckPointerOverForbidDragUI(const Engine::PointerEvent& pPointer) const;
    void EdgeScrollDone(int pToken);
    Engine::Task<> TellScrollEnd();
    Engine::Task<> ScrollToStableStart();

    // Animations
    void InsertWithAnimation(int pItemData, int pItemIndex, QsListInsertAnimType pType, float pDuration,
                             Callback pOnComplete);
    Engine::Task<> OpenRow(std::shared_ptr<InsertDeleteAnimationState> pState, float pDuration, Callback pOnComplete);
    Engine::Task<> ChangeSize(Model pItem, Holder pHolder, float pTargetSize, float pDuration, Callback pOnComplete,
                              bool pUseUnscaledTime, std::optional<Engine::Curve> pCurve, bool pItemEndEdgeStationary);
    void ForceFinishInsertAnimation();
    void RemoveItem(const Model& pItem);
    float GetTargetItemSize(ItemViewsHolder& pHolder);
    void StopEnterAnim();
    Engine::Task<> EnterRows();
    Engine::Task<> EnterRow(Holder pHolder, float pLength, bool pIsLast);

    ItemTemplate mTemplate;
    bool mIsDisposing = false;
    bool mNeedEnableRefresh = false;
    std::optional<Waiting> mWaiting;
    bool mResetOver = true;
    Engine::Handle<Engine::SceneObject> mEstimatedSizeMeasureGo;
    int mEstimatedSizeCollectVersion = 0;
    std::vector<float> mEstimatedItemSizes;

    float mOriginalContentSpacing = -1;
    int mScrollEndCheck = 0;
    int mScrollToStart = 0;
    int mEdgeScrollToken = 0;
    Callback mEdgeScrollOnDone;
    double mLastScrollNormPos = 0;
    float mLastInteractTime = 0;

    std::shared_ptr<InsertDeleteAnimationState> mInsertAnimation;
    int mResets = 0;  // animations of rows end when one comes
    int mCancels = 0;
    int mEnterAnim = 0;
    std::vector<int> mEnterAnimItems;

    Moving mMoving;
    Pinned mPinned;
    glm::vec2 mMaskPadding = glm::vec2(0);  // its own, at the list's start and end
    int mViewPortItemCount = 0;

    std::vector<Engine::Handle<QsListExtraEffectComponent>> mExtraEffects;
};

}  // namespace Orvale::UI
