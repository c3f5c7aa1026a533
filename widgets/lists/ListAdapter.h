#pragma once

#include "engine/core/Call.h"
#include "engine/core/Curve.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointer.h"
#include "widgets/lists/RowPlaces.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>

namespace Orvale::UI {

class ListAdapter;

/// The view of one item for as long as a list shows it, and then that of another.
class ItemViewsHolder : public std::enable_shared_from_this<ItemViewsHolder> {
public:
    virtual ~ItemViewsHolder() = default;

    Engine::Handle<Engine::SceneObject> root;  ///< a rectangle
    int ItemIndex = -1;

    /// The root is there: finds what it needs in it.
    virtual void CollectViews() {}
    /// A marked one is measured before the next picture, and its item gets that size.
    virtual void MarkForRebuild() { mMarked = true; }
    virtual void UnmarkForRebuild() { mMarked = false; }
    virtual void OnBeforeRecycleOrDisable() {}

private:
    friend class ListAdapter;
    int64_t mRow = 0;  // the item's index; beyond the items on further rounds of a list that repeats itself
    bool mStale = true;
    bool mMarked = false;
};

/// How a list is set up, in its template.
struct ListParams {
    enum class OrientationEnum { VERTICAL, HORIZONTAL };
    struct PaddingRect {
        int left = 0, right = 0, top = 0, bottom = 0;
        void Describe(Engine::Fields& pFields);
    };
    enum class Easing {
        SLOW_OUT,
        FAST_IN_SLOW_OUT,
        SLOW_IN_OUT,
        LINEAR,
        THREE_PART_PASS,
        OUT_BACK,
        IN_BACK,
        IN_OUT_BACK,
        CURVE
    };
    /// How a smooth scroll goes on its way.
    struct ScrollEase {
        Easing Type = Easing::SLOW_OUT;
        Engine::Curve Curve = Engine::Curve::EaseInOut(0, 0, 1, 1);
        float PeakTime = 0.7f;  ///< of those that go too far first: when they are farthest, and how far
        float Overshoot = 1.1f;
        float At(float pTime) const;
        void Describe(Engine::Fields& pFields);
    };
    /// Brings an item to a point of the viewport when scrolling gets slow.
    struct SnapRule {
        bool Enabled = false;
        float ViewportPoint = 0.5f, ItemPoint = 0.5f;  ///< from the start, as parts of their lengths
        float VelocityThreshold = 100;
        float Duration = 0.3f;
        void Describe(Engine::Fields& pFields);
    };
    /// What ends the animations of rows that the list's user plays.
    struct CancelRule {
        bool OnCountChanges = true;
        bool OnViewportSizeChanges = true;
        void Describe(Engine::Fields& pFields);
    };

    Engine::Handle<Engine::SceneObject> Viewport;  ///< the list's own object when null
    Engine::Handle<Engine::SceneObject> Content;   ///< parent of the rows, made to cover the viewport
    OrientationEnum Orientation = OrientationEnum::VERTICAL;
    /// Across the list, a row lies at the side whose padding is 0 or more, or in the middle between both.
    PaddingRect ContentPadding;
    float ContentSpacing = 0;
    float DefaultItemSize = 100;
    bool LoopItems = false;  ///< after the last comes the first, as long as there are enough to fill the viewport
    bool Elastic = true;
    float DecelerationRate = 0.135f;  ///< part of the speed left after a second
    float WheelStep = 60;
    ScrollEase SmoothScroll;
    SnapRule Snapper;
    CancelRule CancelUserAnimations;

    void Describe(Engine::Fields& pFields);
};

/// A list of any number of items that has views only for those in its viewport: a view that leaves is filled for the
/// item that comes. Items may differ in length, change it, come and go while a finger moves the list.
///
/// Who derives makes the views (CreateViewsHolder) and fills them (UpdateViewsHolder); both may change the list again.
/// The list's position counts from 1 at its start to 0 at its end.
class ListAdapter : public Engine::Component, public Engine::PointerHandler {
public:
    explicit ListAdapter(ListParams& pParams) : mParams(pParams) {}

    /// Starts the list; to be called once the object stands where it belongs, as everything else waits for that.
    void Init();
    bool IsInitialized() const { return mInitialized; }

    // ---- The items. The content's end stays where it is when it is to be stationary, else its start.

    enum class CountChange { Reset, Insert, Remove };
    /// pCount is the new number of items, or how many come or go at pIndex.
    virtual void ChangeItemsCount(CountChange pChange, int pCount, int pIndex = 0, bool pEndEdgeStationary = false,
                                  bool pKeepVelocity = false);
    int GetItemsCount() const { return mPlaces.Count(); }
    /// Fills the views again.
    virtual void Refresh(bool pEndEdgeStationary = false, bool pKeepVelocity = false);

    /// Gives an item another length. Its end stays in place when it is to be stationary, else its start; what is out of
    /// sight never moves what is seen.
    void RequestChangeItemSizeAndUpdateLayout(int pIndex, double pSize, bool pItemEndEdgeStationary = false,
                                              bool pKeepVelocity = false);
    double GetItemSize(int pIndex) const { return mPlaces.Size(pIndex); }
    /// How often the length of an item has changed.
    int TotalSizeChanges() const { return mSizeChanges; }

    /// Marked views are measured before the next picture, and what comes into view by that is filled.
    void ScheduleComputeVisibilityTwinPass(bool pPreferEndEdgeStationary);
    bool IsTwinPassScheduled() const { return mTwinPass; }
    bool IsChangingItemSizes() const { return mMeasuring; }

    // ---- Views

    using HolderPtr = std::shared_ptr<ItemViewsHolder>;
    const std::vector<HolderPtr>& VisibleHolders() const { return mVisible; }
    /// Null when the item is out of sight.
    HolderPtr GetItemViewsHolderIfVisible(int pIndex) const;
    /// The way from a view to the viewport's start or end, negative when it sticks out there.
    double GetInsetFromViewportStart(const ItemViewsHolder& pHolder) const;
    double GetInsetFromViewportEnd(const ItemViewsHolder& pHolder) const;

    // ---- Scrolling. An item's point comes to a point of the viewport, both from the start as parts of their lengths.

    void ScrollTo(int pIndex, double pViewportPoint = 0, double pItemPoint = 0);
    /// pOnDone is told once, however it ends: there, by a finger, or by another scroll. False when it is refused: there
    /// is no such item, or another smooth scroll runs and is not to be replaced.
    bool SmoothScrollTo(int pIndex, double pSeconds, double pViewportPoint = 0, double pItemPoint = 0,
                        std::function<void()> pOnDone = {}, bool pReplaceRunning = false);
    void StopMovement();

    double GetNormalizedPosition() const;
    void SetNormalizedPosition(double pPosition);
    double ViewportSize() const;
    /// How much longer the content is than the viewport.
    double ScrollableArea() const;
    /// The way from the viewport's start to that of the content.
    double ContentVirtualInset() const { return -mOffset; }
    double Velocity() const { return mVelocity; }  ///< units a second, towards the end
    bool IsDragging() const { return mDragging; }
    /// The view that the snapper would bring to its place; null without a snapper.
    HolderPtr GetMiddleHolder() const;

    bool OnPointerDown(Engine::PointerEvent&) override;
    bool OnBeginDrag(Engine::PointerEvent& pPointer) override;
    void OnDrag(Engine::PointerEvent& pPointer) override;
    void OnEndDrag(Engine::PointerEvent&) override;
    bool OnScroll(Engine::PointerEvent& pPointer) override;
    void OnLateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

protected:
    virtual void OnInitialized() {}
    virtual void OnItemsRefreshed() {}
    /// New items have the default length; here they may get their own.
    virtual void CollectItemsSizes(CountChange, int /*pCount*/, int /*pIndex*/, RowPlaces&) {}
    virtual HolderPtr CreateViewsHolder(int pItemIndex) = 0;
    virtual void UpdateViewsHolder(ItemViewsHolder& pHolder) = 0;
    /// Also when a view ends with the list; then its root ends by itself.
    virtual void OnBeforeDestroyViewsHolder(ItemViewsHolder&, bool /*pIsActive*/) {}
    virtual void DestroyRecyclableItemRoot(ItemViewsHolder& pHolder);
    virtual void CancelUserAnimations() {}
    virtual void RebuildLayoutDueToScrollViewSizeChange();
    /// A marked view is about to be measured.
    virtual void OnItemHeightChangedPreTwinPass(ItemViewsHolder&) {}
    virtual void OnScrollPositionChanged(double /*pNormalizedPosition*/) {}

    int Axis() const { return mParams.Orientation == ListParams::OrientationEnum::VERTICAL; }
    Engine::SceneObject& Viewport() const { return mParams.Viewport ? *mParams.Viewport : Owner(); }
    /// The root's place across the list, where the layout puts it.
    float CrossPosition(const ItemViewsHolder& pHolder) const;
    /// What the view's own layout wants, along the list.
    double Measure(ItemViewsHolder& pHolder);
    /// Whether a drag that begins goes along the list; across it, it is for whoever is above.
    bool IsAlong(const Engine::PointerEvent& pPointer) const;
    /// Destroys all views; those in sight are made anew when they are shown again. The roots may end by themselves.
    void DestroyViews(bool pWithRoots = true);
    /// Forgets items and views, as before Init().
    void Clear();

private:
    friend class ContentDecorator;

    double PaddingStart() const;
    double PaddingEnd() const;
    double Decorations(bool pAtEnd) const;
    bool IsLooping() const;
    double RoundLength() const { return mPlaces.Start(mPlaces.Count()); }
    double RowStart(int64_t pRow) const;
    int IndexOf(int64_t pRow) const;
    std::pair<int64_t, int64_t> RowsInView() const;
    double Beyond(double pOffset) const;
    double Target(int pIndex, double pViewportPoint, double pItemPoint) const;

    /// Moves the list while everything that remembers a place stays in step.
    void Shift(double pDistance);
    /// A change of the content leaves the list no farther beyond an end than it was.
    void Settle(double pBeyondBefore);
    void FirstRound();
    void Recycle(size_t pVisible);
    HolderPtr Take(int64_t pRow);
    void Show();
    void PlaceAlong(Engine::SceneObject& pObject, double pInset) const;
    void Place(ItemViewsHolder& pHolder) const;
    void PlaceDecorators() const;
    void MeasureMarked();
    void Advance(double pSeconds);
    void EndTravel();
    void TellPosition();

    /// A smooth scroll on its way.
    struct Travel {
        int Index = 0;
        double From = 0, ViewportPoint = 0, ItemPoint = 0;
        double Seconds = 0, Elapsed = 0;
        ListParams::ScrollEase Ease;
        std::function<void()> OnDone;
    };

    ListParams& mParams;
    RowPlaces mPlaces;
    std::vector<HolderPtr> mVisible;  // by their rows
    std::vector<HolderPtr> mRecyclable;
    std::vector<class ContentDecorator*> mDecorators;

    double mOffset = 0;  // from the content's start to the viewport's
    double mBefore = 0;  // the same a frame ago
    double mVelocity = 0;
    double mToldPosition = -1;
    double mViewportSize = 0;
    std::optional<Travel> mTravel;
    double mDragOffset = 0;  // where the list would be if the finger were still where it began
    double mDragFrom = 0;    // the finger's place then
    int mSizeChanges = 0;
    bool mInitialized = false;
    bool mDragging = false;
    bool mSnapDue = false;
    bool mShowing = false;
    bool mShowAgain = false;
    bool mTwinPass = false;
    bool mPreferEnd = false;
    bool mMeasuring = false;
};

/// Something before the first item or behind the last that scrolls with them; a child of the list's content.
class ContentDecorator : public Engine::Component {
public:
    bool AtEnd = false;
    Engine::Handle<ListAdapter> List;  ///< the one above when null

    void OnEnable() override;
    void OnDisable() override;
    void Describe(Engine::Fields& pFields) override;
};

/// The items of a list, kept together with it: what changes here changes there.
template <class Model>
class DataList {
public:
    explicit DataList(ListAdapter& pList) : mList(pList) {}

    bool KeepVelocityOnCountChange = false;

    const std::vector<Model>& Items() const { return mItems; }
    int Count() const { return static_cast<int>(mItems.size()); }
    bool Has(int pIndex) const { return pIndex >= 0 && pIndex < Count(); }
    const Model& operator[](int pIndex) const { return mItems[static_cast<size_t>(pIndex)]; }

    void ResetItems(std::vector<Model> pItems, bool pFreezeEndEdge = false) {
        mItems = std::move(pItems);
        mList.ChangeItemsCount(ListAdapter::CountChange::Reset, Count(), 0, pFreezeEndEdge, KeepVelocityOnCountChange);
    }
    void InsertItems(int pIndex, const std::vector<Model>& pItems, bool pFreezeEndEdge = false) {
        pIndex = std::clamp(pIndex, 0, Count());
        mItems.insert(mItems.begin() + pIndex, pItems.begin(), pItems.end());
        mList.ChangeItemsCount(ListAdapter::CountChange::Insert, static_cast<int>(pItems.size()), pIndex,
                               pFreezeEndEdge, KeepVelocityOnCountChange);
    }
    /// pBeforeViews is called when the items are gone and their views still there.
    void RemoveItems(int pIndex, int pCount, bool pFreezeEndEdge = false,
                     const std::function<void()>& pBeforeViews = {}) {
        pCount = std::min(pCount, Count() - pIndex);
        if (Has(pIndex) && pCount > 0) {
            mItems.erase(mItems.begin() + pIndex, mItems.begin() + pIndex + pCount);
            Engine::Call(pBeforeViews);
            mList.ChangeItemsCount(ListAdapter::CountChange::Remove, pCount, pIndex, pFreezeEndEdge,
                                   KeepVelocityOnCountChange);
        }
    }

private:
    ListAdapter& mList;
    std::vector<Model> mItems;
};

}  // namespace Orvale::UI
