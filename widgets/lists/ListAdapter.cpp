/*
 * Shows a list, which may go round endlessly, by placing reused views in a content that covers the
 * viewport. mOffset says how far the viewport's start lies inside the list, and mPlaces holds the
 * items' lengths. From both, Show finds the rows in view, takes or recycles holders and fills the
 * stale ones. Drags, the wheel and travels work on mOffset, and the views follow in OnLateUpdate.
 * Rows count on through the rounds of a looping list; an index is a row brought back into the
 * first round. Nothing is shown before Init.
 */
#include "widgets/lists/ListAdapter.h"

#include "engine/animation/Ease.h"
#include "engine/core/AtEnd.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Scrolling.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using Engine::PointerEvent;
using Engine::Rectangle;
using Engine::SceneObject;

namespace Orvale::UI {

// ---- Settings

void ListParams::PaddingRect::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(left, right, top, bottom);
}

void ListParams::SnapRule::Describe(Engine::Fields& pFields) {
    pFields("enabled", Enabled);
    pFields("viewportPoint", ViewportPoint);
    pFields("itemPoint", ItemPoint);
    pFields("velocityThreshold", VelocityThreshold);
    pFields("duration", Duration);
}

void ListParams::CancelRule::Describe(Engine::Fields& pFields) {
    pFields("onCountChanges", OnCountChanges);
    pFields("onViewportSizeChanges", OnViewportSizeChanges);
}

void ListParams::Describe(Engine::Fields& pFields) {
    pFields("viewport", Viewport);
    pFields("content", Content);
    pFields("orientation", Orientation);
    pFields("contentPadding", ContentPadding);
    pFields("contentSpacing", ContentSpacing);
    pFields("defaultItemSize", DefaultItemSize);
    pFields("loopItems", LoopItems);
    pFields("elastic", Elastic);
    pFields("decelerationRate", DecelerationRate);
    pFields("wheelStep", WheelStep);
    pFields("smoothScroll", SmoothScroll);
    pFields("snapper", Snapper);
    pFields("cancelUserAnimations", CancelUserAnimations);
    pFields.Check(DefaultItemSize > 0, "needs items with a length");
}

void ListParams::ScrollEase::Describe(Engine::Fields& pFields) {
    pFields("type", Type,
            {"slowOut", "fastInSlowOut", "slowInOut", "linear", "threePartPass", "outBack", "inBack", "inOutBack",
             "curve"});
    pFields("curve", Curve);
    pFields("peakTime", PeakTime);
    pFields("overshoot", Overshoot);
}

namespace {

/// Rises to the overshoot at the peak time and settles from there.
float OutBack(float pTime, float pPeakTime, float pOvershoot) {
    constexpr auto Pi = std::numbers::pi_v<float>;
    // The limits keep both divisions below away from zero.
    const float peak = std::clamp(pPeakTime, 0.01f, 0.99f);
    // With a peak time of 0.5 and an overshoot of 1.2, the value is 0 at the start, 1.2 at 0.5,
    // 1.1 at 0.75 and 1 at the end.
    return pTime < peak ? pOvershoot * std::sin(pTime / peak * Pi / 2)
                        : 1 + (pOvershoot - 1) * (1 + std::cos((pTime - peak) / (1 - peak) * Pi)) / 2;
}

/// Speeds up for a quarter of the time, goes on evenly, and slows down for the last quarter.
float ThreeParts(float pTime) {
    constexpr float Quarter = 0.25f;
    const float nearer = std::min(pTime, 1 - pTime);
    // This is the way covered at a speed that rises to 1 within the first quarter. Both branches
    // give 0.125 at 0.25, so there is no jump. The whole way is 0.75, hence the division: the
    // share is 1/6 at 0.25, 1/2 at 0.5 and, mirrored, 5/6 at 0.75.
    const float half = nearer < Quarter ? nearer * nearer / (2 * Quarter) : nearer - Quarter / 2;
    const float share = half / (1 - Quarter);
    return pTime < 0.5f ? share : 1 - share;
}

}  // namespace

float ListParams::ScrollEase::At(float pTime) const {
    switch (Type) {
        case Easing::SLOW_OUT: return Engine::Evaluate(Engine::Ease::OutCubic, pTime);
        case Easing::FAST_IN_SLOW_OUT: return Engine::Evaluate(Engine::Ease::OutExpo, pTime);
        case Easing::SLOW_IN_OUT: return Engine::Evaluate(Engine::Ease::InOutCubic, pTime);
        case Easing::LINEAR: return pTime;
        case Easing::THREE_PART_PASS: return ThreeParts(pTime);
        case Easing::OUT_BACK: return OutBack(pTime, PeakTime, Overshoot);
        // This is OutBack mirrored in time and value: with an overshoot above 1 it first swings
        // below 0 and then rises to 1.
        case Easing::IN_BACK: return 1 - OutBack(1 - pTime, PeakTime, Overshoot);
        case Easing::IN_OUT_BACK:
            // Each half is squeezed into half the time and half the way. They meet at 0.5, where
            // OutBack(0) is 0.
            return pTime < 0.5f ? (1 - OutBack(1 - 2 * pTime, PeakTime, Overshoot)) / 2
                                : (1 + OutBack(2 * pTime - 1, PeakTime, Overshoot)) / 2;
        case Easing::CURVE: return Curve.Evaluate(pTime, pTime);
    }
    return pTime;
}

// ---- The items

void ListAdapter::Init() {
    if (!mParams.Content) {
        mParams.Content = SceneObject::Create("Content", &Viewport());
    }
    Engine::RectTransform& content = mParams.Content->AddRect();
    content.SetPivot(glm::vec2(0.5f));
    // Stretched without offsets, the content is as large as its parent and stays put. Scrolling
    // moves the views inside it.
    content.SetAnchors(glm::vec2(0), glm::vec2(1));
    content.SetOffsets(glm::vec2(0), glm::vec2(0));
    mPlaces.SetSpacing(mParams.ContentSpacing);
    mViewportSize = ViewportSize();
    // This is set before the hook, so that OnInitialized can already fill the list and have it
    // shown.
    mInitialized = true;
    OnInitialized();
}

void ListAdapter::ChangeItemsCount(CountChange pChange, int pCount, int pIndex, bool pEndEdgeStationary,
                                   bool pKeepVelocity) {
    if (mParams.CancelUserAnimations.OnCountChanges) {
        CancelUserAnimations();
    }
    // From here on, the row of a visible holder equals its item's index, which the comparisons
    // with pIndex rely on.
    FirstRound();
    mPlaces.SetSpacing(mParams.ContentSpacing);
    const double length = mPlaces.Length();
    const double beyond = Beyond(mOffset);
    const bool removes = pChange == CountChange::Remove;
    const int moved = removes ? -pCount : pChange == CountChange::Insert ? pCount : 0;
    // This runs backwards because Recycle takes the holder out of mVisible. Removing 2 items at 3
    // recycles rows 3 and 4, and row 5 becomes row 3. It is stale, as its index has changed; rows
    // before pIndex keep their contents.
    for (size_t i = mVisible.size(); i-- > 0;) {
        const int64_t row = mVisible[i]->mRow;
        if (removes && row >= pIndex && row < pIndex + pCount) {
            Recycle(i);
        } else if (row >= pIndex) {
            mVisible[i]->mRow += moved;
            mVisible[i]->mStale = true;
        }
    }
    // A reset is a removal of everything followed by an insertion at 0. Holders still in mVisible
    // are used again for the rows that Show finds.
    if (pChange == CountChange::Reset) {
        mPlaces.Remove(0, mPlaces.Count());
        pIndex = 0;
    }
    if (removes) {
        mPlaces.Remove(pIndex, pCount);
    } else {
        mPlaces.Insert(pIndex, pCount, mParams.DefaultItemSize);
    }
    // The real lengths have to be in mPlaces before the shift and Settle below measure the list.
    CollectItemsSizes(pChange, pCount, pIndex, mPlaces);
    if (mTravel) {
        // A running travel stays with its item: with target 8, inserting 2 items at 3 makes it 10.
        // If the target itself is removed, the limits keep the index inside the list, or at 0 when
        // the list is empty.
        mTravel->Index =
            std::clamp(mTravel->Index + (mTravel->Index >= pIndex ? moved : 0), 0, std::max(0, mPlaces.Count() - 1));
    }
    // Moving the offset by the growth keeps the rows behind the change where they are on screen.
    if (pEndEdgeStationary) {
        Shift(mPlaces.Length() - length);
    }
    Settle(beyond);
    if (!pKeepVelocity) {
        mVelocity = 0;
    }
    Show();
    OnItemsRefreshed();
}

void ListAdapter::Refresh(bool pEndEdgeStationary, bool pKeepVelocity) {
    const double beyond = Beyond(mOffset);
    // The length is taken before the new spacing goes in, so that the difference is what the
    // spacing has added.
    const double length = mPlaces.Length();
    mPlaces.SetSpacing(mParams.ContentSpacing);
    if (pEndEdgeStationary) {
        Shift(mPlaces.Length() - length);
    }
    Settle(beyond);
    if (!pKeepVelocity) {
        mVelocity = 0;
    }
    for (const HolderPtr& holder : mVisible) {
        holder->mStale = true;
    }
    Show();
    OnItemsRefreshed();
}

void ListAdapter::RequestChangeItemSizeAndUpdateLayout(int pIndex, double pSize, bool pItemEndEdgeStationary,
                                                       bool pKeepVelocity) {
    if (!pKeepVelocity) {
        mVelocity = 0;
    }
    // An index outside of the list counts as no change. The velocity has already been cleared by
    // then, unless it was to be kept.
    const double change = pIndex >= 0 && pIndex < mPlaces.Count() ? pSize - mPlaces.Size(pIndex) : 0;
    if (change == 0) {
        return;
    }
    FirstRound();
    const double beyond = Beyond(mOffset);
    const double start = RowStart(pIndex) - mOffset;
    const bool isBefore = start + mPlaces.Size(pIndex) <= 0;
    const bool isBehind = start >= ViewportSize();
    mPlaces.SetSize(pIndex, pSize);
    ++mSizeChanges;
    // An item wholly before the viewport would push everything in view when it grows, so the
    // offset takes up the change: from 50 to 80, it moves on by 30. The same shift lets an item in
    // view grow towards the start when its end edge has to stay.
    if (isBefore || (pItemEndEdgeStationary && !isBehind)) {
        Shift(change);
    }
    Settle(beyond);
    // MeasureMarked changes many sizes in a row and calls Show once when it is through.
    if (!mMeasuring) {
        Show();
    }
}

void ListAdapter::ScheduleComputeVisibilityTwinPass(bool pPreferEndEdgeStationary) {
    // This only leaves a note; the measuring happens in the next OnLateUpdate, or in a further
    // turn of the one that is running.
    mTwinPass = true;
    mPreferEnd = pPreferEndEdgeStationary;
}

double ListAdapter::Measure(ItemViewsHolder& pHolder) {
    // The rectangle has its new length only after the layout has been rebuilt. The holder needs a
    // root here.
    Engine::LayoutController::Rebuild(*pHolder.root);
    return pHolder.root->Rect()->Rect().Size[Axis()];
}

void ListAdapter::MeasureMarked() {
    // The note is cleared first, so that views filled by the Show below can ask for another turn.
    mTwinPass = false;
    mMeasuring = true;
    // Only a list that has been scrolled, and stands within half a unit of its end, is kept at the
    // end.
    const bool staysAtEnd = mPreferEnd && mOffset > 0.5 && mOffset >= ScrollableArea() - 0.5;
    // The loop runs over a copy, because the hook may change mVisible.
    for (const HolderPtr& holder : std::vector(mVisible)) {
        if (holder->mMarked && holder->root) {
            OnItemHeightChangedPreTwinPass(*holder);
            const double size = Measure(*holder);
            holder->UnmarkForRebuild();
            // What comes in at the start grows out of sight.
            const int index = IndexOf(holder->mRow);
            RequestChangeItemSizeAndUpdateLayout(index, size, GetInsetFromViewportStart(*holder) < 0, true);
        }
    }
    if (staysAtEnd) {
        Shift(ScrollableArea() - mOffset);
    }
    mMeasuring = false;
    Show();
}

void ListAdapter::RebuildLayoutDueToScrollViewSizeChange() {
    if (mParams.CancelUserAnimations.OnViewportSizeChanges) {
        CancelUserAnimations();
    }
    // The start stays where it is and the speed is kept; Settle corrects the offset if the new
    // size puts it past an end.
    Refresh(false, true);
}

// ---- Places

double ListAdapter::ViewportSize() const {
    const Engine::RectTransform* rect = Viewport().Rect();
    // Without a rectangle the length is 0, and RowsInView then finds no rows.
    return rect ? rect->Rect().Size[Axis()] : 0;
}

double ListAdapter::Decorations(bool pAtEnd) const {
    double length = 0;
    for (const ContentDecorator* decorator : mDecorators) {
        // Decorators count as padding: items begin behind those at the start, and the list can be
        // scrolled far enough to show those at the end.
        length += decorator->AtEnd == pAtEnd ? decorator->Owner().AddRect().Rect().Size[Axis()] : 0;
    }
    return length;
}

double ListAdapter::PaddingStart() const {
    const ListParams::PaddingRect& padding = mParams.ContentPadding;
    return (Axis() ? padding.top : padding.left) + Decorations(false);
}

double ListAdapter::PaddingEnd() const {
    const ListParams::PaddingRect& padding = mParams.ContentPadding;
    return (Axis() ? padding.bottom : padding.right) + Decorations(true);
}

double ListAdapter::ScrollableArea() const {
    // With paddings of 10 and 10, items of 500 in all and a viewport of 300, this is 220. A list
    // that fits gives 0 and can't be scrolled.
    return std::max(0.0, PaddingStart() + mPlaces.Length() + PaddingEnd() - ViewportSize());
}

bool ListAdapter::IsLooping() const {
    // Items that don't fill the viewport would have to be seen twice at once, so such a list keeps
    // its ends even with LoopItems set.
    return mParams.LoopItems && mPlaces.Count() > 0 && RoundLength() > 0 && mPlaces.Length() >= ViewportSize();
}

int ListAdapter::IndexOf(int64_t pRow) const {
    const int64_t count = std::max(1, mPlaces.Count());
    // The remainder of a negative row is negative in C++, hence the second step: row -1 of 10
    // items is index 9. An empty list counts as 1, so there is no division by zero.
    return static_cast<int>((pRow % count + count) % count);
}

double ListAdapter::RowStart(int64_t pRow) const {
    const int index = IndexOf(pRow);
    // The division leaves no remainder: row 23 of 10 items is index 3 in round 2, and row -1 is
    // index 9 in round -1.
    const int64_t round = (pRow - index) / std::max(1, mPlaces.Count());
    return PaddingStart() + static_cast<double>(round) * RoundLength() + mPlaces.Start(index);
}

std::pair<int64_t, int64_t> ListAdapter::RowsInView() const {
    const double start = mOffset - PaddingStart();
    const double end = start + ViewportSize();
    if (mPlaces.Count() == 0 || end <= start) {
        // A range whose last row lies before its first stands for no rows, so the loop in Show
        // doesn't run.
        return {0, -1};
    }
    const auto rowAt = [&](double pPlace) -> int64_t {
        // Ten items of 100 without gaps make a round of 1000, so place 2350 lies in round 2 at
        // 350, which is row 20 + 3 = 23.
        const double round = IsLooping() ? std::floor(pPlace / RoundLength()) : 0;
        return static_cast<int64_t>(round) * mPlaces.Count() + mPlaces.At(pPlace - round * RoundLength());
    };
    int64_t first = rowAt(start);
    int64_t last = rowAt(end);
    if (RowStart(first) + mPlaces.Size(IndexOf(first)) <= mOffset) {
        ++first;  // the viewport begins in the gap behind it
    }
    // A row that begins just at the viewport's end isn't seen yet.
    if (RowStart(last) >= mOffset + ViewportSize()) {
        --last;
    }
    return {first, IsLooping() ? last : std::min<int64_t>(last, mPlaces.Count() - 1)};
}

double ListAdapter::Beyond(double pOffset) const {
    // The sign tells the side: with a scrollable area of 220, an offset of -30 gives -30, 250
    // gives 30, and 100 gives 0. A looping list has no ends to pass.
    return IsLooping() ? 0 : pOffset - std::clamp(pOffset, 0.0, ScrollableArea());
}

void ListAdapter::Shift(double pDistance) {
    // All remembered places move along with the offset. Otherwise a mere correction would count as
    // speed while dragging, the next drag step would undo it, and a travel would jump.
    mOffset += pDistance;
    mBefore += pDistance;
    mDragOffset += pDistance;
    if (mTravel) {
        mTravel->From += pDistance;
    }
}

void ListAdapter::Settle(double pBeyondBefore) {
    const double beyond = Beyond(mOffset);
    // As much as the list was past this end before may stay, so a change doesn't break off a
    // rubber band. If it was 30 beyond and is now 80, it goes back by 50; if it was inside, by the
    // full 80.
    const double allowed = beyond > 0 ? std::max(0.0, pBeyondBefore) : std::min(0.0, pBeyondBefore);
    if (std::abs(beyond) > std::abs(allowed)) {
        Shift(allowed - beyond);
    }
}

void ListAdapter::FirstRound() {
    if (!IsLooping()) {
        return;
    }
    // With a round of 1000 and 10 items, an offset of 2350 becomes 350 and row 23 becomes row 3.
    // Where the viewport spans the seam, rows of the next round end up outside and are recycled;
    // Show takes them anew.
    const double round = std::floor(mOffset / RoundLength());
    Shift(-round * RoundLength());
    for (size_t i = mVisible.size(); i-- > 0;) {
        mVisible[i]->mRow -= static_cast<int64_t>(round) * mPlaces.Count();
        if (mVisible[i]->mRow < 0 || mVisible[i]->mRow >= mPlaces.Count()) {
            Recycle(i);
        }
    }
}

// ---- Views

ListAdapter::HolderPtr ListAdapter::GetItemViewsHolderIfVisible(int pIndex) const {
    const auto found =
        std::ranges::find_if(mVisible, [&](const HolderPtr& pHolder) { return IndexOf(pHolder->mRow) == pIndex; });
    return found == mVisible.end() ? nullptr : *found;
}

double ListAdapter::GetInsetFromViewportStart(const ItemViewsHolder& pHolder) const {
    return RowStart(pHolder.mRow) - mOffset;
}

double ListAdapter::GetInsetFromViewportEnd(const ItemViewsHolder& pHolder) const {
    return ViewportSize() - GetInsetFromViewportStart(pHolder) - mPlaces.Size(IndexOf(pHolder.mRow));
}

void ListAdapter::Recycle(size_t pVisible) {
    // The copy keeps the holder alive when it leaves mVisible. Later positions move down by one,
    // so callers that recycle in a loop go backwards.
    const HolderPtr holder = mVisible[pVisible];
    mVisible.erase(mVisible.begin() + static_cast<std::ptrdiff_t>(pVisible));
    mRecyclable.push_back(holder);
    holder->UnmarkForRebuild();
    if (holder->root) {
        // The hook runs while the view is still switched on.
        holder->OnBeforeRecycleOrDisable();
        holder->root->SetActive(false);
    }
}

ListAdapter::HolderPtr ListAdapter::Take(int64_t pRow) {
    HolderPtr holder;
    // Any waiting holder will do for any item, as it is marked stale below and filled again. A new
    // one is made only when none with a view is left.
    while (!holder && !mRecyclable.empty()) {
        holder = std::move(mRecyclable.back());
        mRecyclable.pop_back();
        if (holder->root) {
            holder->root->SetActive(true);
        } else {
            holder = nullptr;  // somebody else has destroyed the view
        }
    }
    if (!holder) {
        holder = CreateViewsHolder(IndexOf(pRow));
    }
    holder->mRow = pRow;
    holder->mStale = true;
    return holder;
}

void ListAdapter::Show() {
    if (!mInitialized) {
        return;
    }
    if (mShowing) {  // called by what fills a view
        // The running call sees this flag, breaks off its turn and starts over with the new rows,
        // so calls don't nest.
        mShowAgain = true;
        return;
    }
    mShowing = true;
    const Engine::AtEnd shown([this] { mShowing = false; });

    constexpr int Enough = 100;  // somebody changes the list whenever it is shown
    for (int turn = 0; turn < Enough; ++turn) {
        mShowAgain = false;
        const auto [first, last] = RowsInView();
        // Rows out of sight go first, so that Take can use their holders for the rows that come
        // in.
        for (size_t i = mVisible.size(); i-- > 0;) {
            if (mVisible[i]->mRow < first || mVisible[i]->mRow > last || !mVisible[i]->root) {
                Recycle(i);
            }
        }
        for (int64_t row = first; row <= last && !mShowAgain; ++row) {
            const auto at = static_cast<size_t>(row - first);
            // mVisible is sorted by row without gaps, so a row belongs at its distance from the
            // first. If 3, 4 and 5 were shown and 2 to 4 are wanted, 5 has gone by now and 2 is
            // inserted before 3.
            if (at >= mVisible.size() || mVisible[at]->mRow != row) {
                const HolderPtr holder = Take(row);
                if (mShowAgain) {  // rows have moved meanwhile
                    mRecyclable.push_back(holder);
                    break;
                }
                mVisible.insert(mVisible.begin() + static_cast<std::ptrdiff_t>(std::min(at, mVisible.size())), holder);
            }
        }
        // Placing comes before filling, because Place looks at mStale, which the loop below
        // clears, and UpdateViewsHolder then finds the view at its size and place.
        for (const HolderPtr& holder : mVisible) {
            Place(*holder);
        }
        PlaceDecorators();
        for (size_t i = 0; i < mVisible.size() && !mShowAgain; ++i) {
            // The holder is kept by a copy and found by its number, as filling it may change
            // mVisible. Its mark is cleared before the call, so that a change made during it can
            // set it again.
            const HolderPtr holder = mVisible[i];
            if (std::exchange(holder->mStale, false) && holder->root) {
                holder->root->SetActive(true);
                holder->ItemIndex = IndexOf(holder->mRow);
                UpdateViewsHolder(*holder);
            }
        }
        if (!mShowAgain) {
            return;
        }
    }
}

float ListAdapter::CrossPosition(const ItemViewsHolder& pHolder) const {
    const int across = !Axis();
    const ListParams::PaddingRect& padding = mParams.ContentPadding;
    const auto low = static_cast<float>(across ? padding.bottom : padding.left);
    const auto high = static_cast<float>(across ? padding.top : padding.right);
    const Rectangle& content = mParams.Content->Rect()->Rect();
    const Engine::RectTransform& view = *pHolder.root->Rect();
    const float size = view.Rect().Size[across];
    const float min = content.Min[across];
    const float max = content.Max()[across];
    // A negative padding means that this side is not fixed. For a content from 0 to 300 and a view
    // of 100, low 20 with high -1 starts at 20, low -1 with high 20 starts at 180, and 20 on both
    // sides centres it at 100.
    const float start = low >= 0 && high < 0   ? min + low
                        : high >= 0 && low < 0 ? max - high - size
                                               : (min + max + std::max(low, 0.0f) - std::max(high, 0.0f) - size) / 2;
    // Positions belong to the pivot, so its distance from the view's low edge is added.
    return start + view.Pivot()[across] * size;
}

void ListAdapter::PlaceAlong(SceneObject& pObject, double pInset) const {
    const int axis = Axis();
    const Rectangle& content = mParams.Content->Rect()->Rect();
    const Rectangle& own = pObject.Rect()->Rect();
    const auto inset = static_cast<float>(pInset);
    glm::vec3 place = pObject.LocalPosition();
    // Insets count downwards while y grows upwards, and own edges are relative to the pivot. With
    // the content's top at 150, an inset of 40 and the view's top 50 above its pivot, y is 60 and
    // the top edge lies at 110.
    place[axis] = axis ? content.Max().y - inset - own.Max().y : content.Min.x + inset - own.Min.x;
    if (place != pObject.LocalPosition()) {
        pObject.SetLocalPosition(place);
    }
}

void ListAdapter::Place(ItemViewsHolder& pHolder) const {
    if (!pHolder.root) {
        return;
    }
    const int axis = Axis();
    Engine::RectTransform& view = pHolder.root->AddRect();
    const auto length = static_cast<float>(mPlaces.Size(IndexOf(pHolder.mRow)));
    // The length has to be right before PlaceAlong, which reads the view's edges.
    if (view.Rect().Size[axis] != length) {
        glm::vec2 size = view.Rect().Size;
        size[axis] = length;
        view.SetSize(size);
    }
    PlaceAlong(*pHolder.root, GetInsetFromViewportStart(pHolder));
    if (pHolder.mStale) {  // else an animation may have moved it aside
        glm::vec3 place = pHolder.root->LocalPosition();
        place[!axis] = CrossPosition(pHolder);
        pHolder.root->SetLocalPosition(place);
    }
}

void ListAdapter::PlaceDecorators() const {
    const ListParams::PaddingRect& padding = mParams.ContentPadding;
    // There are two running insets, picked by AtEnd: one begins after the start padding, the other
    // after the last item and the end padding. Each decorator moves its own on by its length, so
    // they stand in the order in which they were enabled.
    double inset[] = {(Axis() ? padding.top : padding.left) - mOffset,
                      PaddingStart() + mPlaces.Length() + (Axis() ? padding.bottom : padding.right) - mOffset};
    for (const ContentDecorator* decorator : mDecorators) {
        PlaceAlong(decorator->Owner(), inset[decorator->AtEnd]);
        inset[decorator->AtEnd] += decorator->Owner().Rect()->Rect().Size[Axis()];
    }
}

void ListAdapter::DestroyRecyclableItemRoot(ItemViewsHolder& pHolder) {
    if (pHolder.root) {
        pHolder.root->Destroy();
    }
}

void ListAdapter::DestroyViews(bool pWithRoots) {
    for (std::vector<HolderPtr>* views : {&mVisible, &mRecyclable}) {
        // The list is emptied before the hooks run, so they don't find holders that are about to
        // go. Their second argument tells whether the holder was in view.
        for (const HolderPtr& holder : std::exchange(*views, {})) {
            OnBeforeDestroyViewsHolder(*holder, views == &mVisible);
            if (pWithRoots) {
                DestroyRecyclableItemRoot(*holder);
            }
        }
    }
}

void ListAdapter::Clear() {
    DestroyViews();
    mPlaces.Remove(0, mPlaces.Count());
    // Init has to run again before anything is shown.
    mOffset = mBefore = mVelocity = 0;
    mToldPosition = -1;
    mTwinPass = mSnapDue = mDragging = mInitialized = false;
    // Unlike EndTravel, this drops the travel without calling its OnDone.
    mTravel.reset();
}

// ---- Scrolling

double ListAdapter::Target(int pIndex, double pViewportPoint, double pItemPoint) const {
    // This is the offset at which the item's point meets the viewport's point: an item at 1000
    // with a length of 100, centred in a viewport of 300, needs 1000 + 50 - 150 = 900.
    const double place = RowStart(pIndex) + mPlaces.Size(pIndex) * pItemPoint - ViewportSize() * pViewportPoint;
    if (IsLooping()) {  // the shorter way round
        // With a round of 2000 and an offset of 2600, the target 900 becomes 2900, which is 300
        // away instead of 1700.
        return place + std::round((mOffset - place) / RoundLength()) * RoundLength();
    }
    return std::clamp(place, 0.0, ScrollableArea());
}

void ListAdapter::ScrollTo(int pIndex, double pViewportPoint, double pItemPoint) {
    if (!mInitialized || pIndex < 0 || pIndex >= mPlaces.Count()) {
        return;
    }
    // A travel that is cut off here still has its OnDone called.
    StopMovement();
    mOffset = Target(pIndex, pViewportPoint, pItemPoint);
    Show();
    TellPosition();
}

bool ListAdapter::SmoothScrollTo(int pIndex, double pSeconds, double pViewportPoint, double pItemPoint,
                                 std::function<void()> pOnDone, bool pReplaceRunning) {
    // When this refuses, pOnDone is not called.
    if (!mInitialized || !Live() || pIndex < 0 || pIndex >= mPlaces.Count() || (mTravel && !pReplaceRunning)) {
        return false;
    }
    mVelocity = 0;
    mSnapDue = false;
    // The new travel is in place before the old one's OnDone runs, so that callback already finds
    // it.
    const std::optional<Travel> before = std::exchange(
        mTravel,
        Travel{pIndex, mOffset, pViewportPoint, pItemPoint, pSeconds, 0, mParams.SmoothScroll, std::move(pOnDone)});
    if (before && before->OnDone) {
        before->OnDone();
    }
    if (pSeconds <= 0) {
        Advance(0);
        Show();
        TellPosition();
    }
    return true;
}

void ListAdapter::EndTravel() {
    if (mTravel) {
        // The callback is taken out and the travel dropped before the call, so that it can start a
        // travel of its own.
        const std::function<void()> done = std::move(mTravel->OnDone);
        mTravel.reset();
        Engine::Call(done);
    }
}

void ListAdapter::StopMovement() {
    mVelocity = 0;
    mSnapDue = false;
    EndTravel();
}

double ListAdapter::GetNormalizedPosition() const {
    if (IsLooping()) {
        // Only the part of the current round counts, so the value falls from 1 towards 0 and
        // begins again at 1.
        return 1 - (mOffset / RoundLength() - std::floor(mOffset / RoundLength()));
    }
    const double area = ScrollableArea();
    // The start is 1 and the end is 0: an offset of 55 in an area of 220 gives 0.75. A list that
    // can't be scrolled is at 1.
    return area > 0 ? 1 - mOffset / area : 1;
}

void ListAdapter::SetNormalizedPosition(double pPosition) {
    StopMovement();
    mOffset = (1 - pPosition) * (IsLooping() ? RoundLength() : ScrollableArea());
    Show();
    TellPosition();
}

void ListAdapter::TellPosition() {
    const double position = GetNormalizedPosition();
    if (std::exchange(mToldPosition, position) != position) {
        OnScrollPositionChanged(position);
    }
}

ListAdapter::HolderPtr ListAdapter::GetMiddleHolder() const {
    HolderPtr nearest;
    double least = 0;
    for (const HolderPtr& holder : mVisible) {
        const double place =
            GetInsetFromViewportStart(*holder) + mPlaces.Size(IndexOf(holder->mRow)) * mParams.Snapper.ItemPoint;
        const double distance = std::abs(place - ViewportSize() * mParams.Snapper.ViewportPoint);
        // Without an enabled snapper the result is null, and Advance then doesn't snap.
        if (mParams.Snapper.Enabled && (!nearest || distance < least)) {
            nearest = holder;
            least = distance;
        }
    }
    return nearest;
}

namespace {

/// A finger's place along the list, growing towards the list's start.
double Along(const PointerEvent& pPointer, const SceneObject& pObject, int pAxis) {
    const double place = pPointer.In(pObject)[pAxis];
    return pAxis ? -place : place;
}

}  // namespace

bool ListAdapter::OnPointerDown(PointerEvent&) {
    // A press stops the coasting, but a travel goes on until a drag begins.
    mVelocity = 0;
    return false;
}

bool ListAdapter::IsAlong(const PointerEvent& pPointer) const {
    const glm::vec2 way = glm::abs(pPointer.Position - pPointer.PressPosition);
    // A drag that goes more across than along the list is not taken.
    return way[Axis()] >= way[!Axis()];
}

bool ListAdapter::OnBeginDrag(PointerEvent& pPointer) {
    if (!mInitialized || !IsAlong(pPointer)) {
        return false;
    }
    StopMovement();
    mDragging = true;
    // OnDrag counts from this pair instead of adding up steps, so the rubber band doesn't build on
    // its own result.
    mDragOffset = mOffset;
    mDragFrom = Along(pPointer.BeforeMoving(), Viewport(), Axis());
    return true;
}

void ListAdapter::OnDrag(PointerEvent& pPointer) {
    if (mDragging) {
        // With a vertical list at 100 and a finger going up from y 200 to 250, this is 100 - 200 +
        // 250 = 150.
        const double wanted = mDragOffset + mDragFrom - Along(pPointer, Viewport(), Axis());
        const double beyond = Beyond(wanted);
        // The part inside the ends is taken as it is; what lies beyond is softened, or cut off
        // when the list isn't elastic.
        mOffset = wanted - beyond + (mParams.Elastic ? Engine::RubberBand(beyond, ViewportSize()) : 0);
    }
}

void ListAdapter::OnEndDrag(PointerEvent&) {
    // Snapping becomes due only if this list really had the drag.
    mSnapDue = std::exchange(mDragging, false);
}

bool ListAdapter::OnScroll(PointerEvent& pPointer) {
    if (!mInitialized) {
        return false;
    }
    StopMovement();
    mOffset -= pPointer.Wheel * mParams.WheelStep;
    // The wheel stops at the ends without a rubber band.
    mOffset -= Beyond(mOffset);
    mSnapDue = true;
    return true;
}

void ListAdapter::Advance(double pSeconds) {
    if (mTravel) {
        mTravel->Elapsed += pSeconds;
        const double time = mTravel->Seconds > 0 ? std::min(1.0, mTravel->Elapsed / mTravel->Seconds) : 1;
        // The target is worked out anew each time, so the travel still arrives at its item when
        // sizes change on the way.
        const double target = Target(mTravel->Index, mTravel->ViewportPoint, mTravel->ItemPoint);
        // The last step uses exactly 1, even if the ease ends elsewhere.
        const double share = time < 1 ? mTravel->Ease.At(static_cast<float>(time)) : 1;
        mOffset = mTravel->From + (target - mTravel->From) * share;
        if (time >= 1) {
            EndTravel();
        }
        return;
    }
    if (pSeconds <= 0) {
        return;
    }
    if (mDragging) {
        // The speed follows the finger smoothly: 10 units in 0.02 seconds are 500 a second, of
        // which a fifth, 100, is taken over from rest. From 0.1 seconds on, it is taken over in
        // full.
        mVelocity += ((mOffset - mBefore) / pSeconds - mVelocity) * std::min(1.0, pSeconds * 10);
        return;
    }
    if (const double beyond = Beyond(mOffset); beyond != 0) {
        mOffset = mParams.Elastic ? Engine::SmoothDamp(mOffset, mOffset - beyond, mVelocity, 0.1, pSeconds)
                                  : mOffset - beyond;
        // The last tenth of a unit is skipped, so the spring comes to rest exactly at the end.
        if (std::abs(Beyond(mOffset)) < 0.1) {
            mOffset -= Beyond(mOffset);
            mVelocity = 0;
        }
    } else if (mVelocity != 0) {
        // The rate is the share of the speed that is left after one second, whatever the frame
        // rate: at 0.1, a speed of 1000 falls to 100.
        mVelocity *= std::pow(mParams.DecelerationRate, pSeconds);
        mOffset += mVelocity * pSeconds;
        if (std::abs(mVelocity) < 1) {
            mVelocity = 0;
        }
    }
    // The snap waits until the list has slowed down, and is started once for each drag or turn of
    // the wheel.
    if (mSnapDue && std::abs(mVelocity) < mParams.Snapper.VelocityThreshold) {
        mSnapDue = false;
        if (const HolderPtr middle = GetMiddleHolder()) {
            SmoothScrollTo(IndexOf(middle->mRow), mParams.Snapper.Duration, mParams.Snapper.ViewportPoint,
                           mParams.Snapper.ItemPoint);
        }
    }
}

void ListAdapter::OnLateUpdate() {
    if (!mInitialized) {
        return;
    }
    if (std::exchange(mViewportSize, ViewportSize()) != mViewportSize) {
        RebuildLayoutDueToScrollViewSizeChange();
    }
    // Advance measures the speed of a drag against mBefore, so mBefore may take the new offset
    // only afterwards.
    Advance(Engine::Clock::UnscaledDeltaTime());
    if (std::exchange(mBefore, mOffset) != mOffset) {
        Show();
    }
    constexpr int Enough = 10;  // smaller rows let others in, which are measured, too
    // If the turns run out, mTwinPass stays set and the measuring goes on in the next late update.
    for (int turn = 0; mTwinPass && turn < Enough; ++turn) {
        MeasureMarked();
    }
    TellPosition();
}

void ListAdapter::OnDisable() {
    mDragging = false;
    // Whoever waits for a running travel is told now, as no late update would finish it.
    StopMovement();
}

void ListAdapter::OnDestroy() {
    // The holders' hooks are called, but the roots are left alone. Show does nothing once
    // mInitialized is false, so a decorator that is disabled later does no harm.
    DestroyViews(false);
    mInitialized = false;
}

// ---- Decorators

void ContentDecorator::OnEnable() {
    // A list that has been set by hand wins over the one found among the parents.
    if (!List) {
        List = Owner().GetInParents<ListAdapter>();
    }
    if (List) {
        List->mDecorators.push_back(this);
        List->Show();
    }
}

void ContentDecorator::OnDisable() {
    if (List) {
        // Its length no longer counts as padding, so the items have to be placed again.
        std::erase(List->mDecorators, this);
        List->Show();
    }
}

void ContentDecorator::Describe(Engine::Fields& pFields) {
    pFields("atEnd", AtEnd);
    pFields("list", List);
}

}  // namespace Orvale::UI
