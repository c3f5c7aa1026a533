/*
 * Handles dragging, reacts to scroll position changes, moves the list to its start or end, answers
 * which item is visible, and adjusts spacing, padding and item placement. The drag handlers check
 * the list's state before they pass a gesture to ListAdapter. Every position change goes through
 * OnScrollPositionChanged, which informs effects and listeners and starts the wait for the end of
 * the scroll anew. Movements that take several frames keep a routine number or a token in a
 * member, so that a later request can replace an earlier one. mIsDisposing holds back most of this
 * while ViewDispose empties the list.
 */
#include "widgets/lists/QsLuaListScrollView.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/ui/Canvas.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "lua_ui/windows/SafeAreaAdapter.h"
#include "widgets/lists/ListExtraEffects.h"
#include "widgets/lists/QsLuaListScrollViewLogic.h"

#include <cmath>

using ZelFramework::Format;

namespace Orvale::UI {

// ---- The finger

bool QsLuaListScrollView::CheckPointerOverForbidDragUI(const Engine::PointerEvent& pPointer) const {
    return std::ranges::any_of(Engine::EventSystem::Raycast(pPointer.Position),
                               [](const auto& pHit) { return pHit.Graphic->Owner().Tag == "ForbidDragUI"; });
}

// The result says whose drag this is, not whether anything moves: false only when the pointer goes
// across the list. The time of the touch is noted even for a drag that is then held back.
bool QsLuaListScrollView::OnBeginDrag(Engine::PointerEvent& pPointer) {
    if (!IsAlong(pPointer)) {
        return false;
    }
    mLastInteractTime = static_cast<float>(Engine::Clock::Time());
    if (!IsInitialized() || mIsDisposing ||
        (Params.enableForbidDragUICheck && CheckPointerOverForbidDragUI(pPointer))) {
        return true;  // it is a drag of this list all the same, and moves nothing
    }
    OnBeginDragEvent();
    return ListAdapter::OnBeginDrag(pPointer);
}

void QsLuaListScrollView::OnDrag(Engine::PointerEvent& pPointer) {
    if (IsInitialized() && !mIsDisposing) {
        ListAdapter::OnDrag(pPointer);
    }
}

void QsLuaListScrollView::OnEndDrag(Engine::PointerEvent& pPointer) {
    if (IsInitialized() && !mIsDisposing) {
        ListAdapter::OnEndDrag(pPointer);
        OnEndDragEvent();
    }
}

// Listeners and effects hear of the change even while the owner is inactive; the wait for the
// scroll's end, the out-hang item and the position effect are left out in that case.
void QsLuaListScrollView::OnScrollPositionChanged(double pNormalizedPosition) {
    mLastScrollNormPos = pNormalizedPosition;
    mLastInteractTime = static_cast<float>(Engine::Clock::Time());
    // Walks a copy, because an effect may call AddExtraEffect or RemoveExtraEffect from its
    // handler and so change mExtraEffects during the loop.
    for (const auto& effect : std::vector(mExtraEffects)) {
        if (effect && effect->Live()) {
            effect->OnScrollChanged(pNormalizedPosition);
        }
    }
    OnScrollPositionChangeEvent();
    OnScrollPositionChangeWithParamEvent(pNormalizedPosition);
    if (!Owner().Active()) {
        return;
    }
    // Only the last of a run of changes may report an end, so the previous wait is stopped before
    // a new one starts.
    StopRoutine(mScrollEndCheck);
    mScrollEndCheck = StartRoutine(TellScrollEnd());
    if (Params.outHangEffectType != QsScrollViewOutHangType::None && !mIsDisposing) {
        QsLuaListScrollViewLogic::RefreshOutHangItem(*this);
    }
    QsLuaListScrollViewLogic::DealWithPosAnimEffectOnScrolling(*this);
}

Engine::Task<> QsLuaListScrollView::TellScrollEnd() {
    co_await Engine::NextFrame();
    co_await Engine::EndOfFrame();  // unless the list has moved on in this frame
    // Cleared before the event, so that a listener who scrolls again or disposes the list does not
    // stop this very routine while it is still running.
    mScrollEndCheck = 0;
    OnScrollEndEvent();
}

// ---- Ways to an edge

void QsLuaListScrollView::ScrollToEdge(bool pToEnd, float pDuration, Callback pOnDone) {
    // A scroll to an edge that is still under way counts as ended now: its callback runs here,
    // before the new one is stored.
    EdgeScrollDone(mEdgeScrollToken);
    const int last = GetItemsCount() - 1;
    const double size = ViewportSize();
    const auto& padding = Params.ContentPadding;
    const int start = Axis() ? padding.top : padding.left;
    const int end = Axis() ? padding.bottom : padding.right;
    const int item = pToEnd ? last : 0;
    const double itemPoint = pToEnd ? 1 : 0;
    // Keeps the edge padding in view. With a viewport of 500 and a padding of 20 at each end, the
    // last item's end goes to 1 - 20 / 500 = 0.96 and the first item's start to 20 / 500 = 0.04. A
    // viewport without size would mean a division by zero, so the plain edge is used.
    const double viewportPoint = size <= 0 ? itemPoint : pToEnd ? 1 - end / size : start / size;
    if (IsInitialized() && !mIsDisposing && last >= 0 && pDuration > 0) {
        mEdgeScrollOnDone = std::move(pOnDone);
        // The number ties the callback to this scroll. If it is 5, EdgeScrollDone(5) raises the
        // member to 6 and calls back; another call with 5 then finds no match and does nothing.
        const int token = ++mEdgeScrollToken;
        if (!SmoothScrollTo(
                item, pDuration, viewportPoint, itemPoint, [this, token] { EdgeScrollDone(token); }, true)) {
            // The scroll was refused, so the callback is run at once. Had it already run, the
            // token would no longer match and it would not run twice.
            EdgeScrollDone(token);
        }
        return;
    }
    if (IsInitialized() && !mIsDisposing) {
        ScrollTo(item, viewportPoint, itemPoint);
    }
    Engine::Call(pOnDone);
}

/// The scroll of this number has ended; a later one has nothing to do with it.
void QsLuaListScrollView::EdgeScrollDone(int pToken) {
    if (pToken == mEdgeScrollToken) {
        ++mEdgeScrollToken;
        if (const Callback done = std::exchange(mEdgeScrollOnDone, nullptr)) {
            done();
        }
    }
}

void QsLuaListScrollView::ScrollToEnd() {
    ScrollTo(GetItemsCount() - 1, 0, 1);
}

void QsLuaListScrollView::ScrollToStartAfterSizeStable() {
    StopRoutine(mScrollToStart);
    mScrollToStart = StartRoutine(ScrollToStableStart());
}

// Rows that are still being measured would push the start away again, so each attempt first waits
// for two quiet frames in a row, then jumps to item 0 and checks a frame later that it stayed
// there. With 5 attempts of at most 10 + 1 frames it gives up after 55 frames.
Engine::Task<> QsLuaListScrollView::ScrollToStableStart() {
    constexpr int MaxAttempts = 5, MaxFrames = 10, StableFrames = 2;
    for (int attempt = 0; attempt < MaxAttempts; ++attempt) {
        int stable = 0;
        int changes = TotalSizeChanges();
        for (int frame = 0; frame < MaxFrames && stable < StableFrames; ++frame) {
            co_await Engine::NextFrame();
            if (GetItemsCount() > 0) {
                const bool isStable = !IsTwinPassScheduled() && TotalSizeChanges() == changes;
                // If the change count goes 7, 8, 8, 8, the step to 8 sets stable to 0 and the next
                // two frames bring it to 2. Frames without items leave it as it is. When the 10
                // frames run out first, the jump is made all the same.
                stable = isStable ? stable + 1 : 0;
                changes = TotalSizeChanges();
            }
        }
        if (GetItemsCount() == 0) {
            break;
        }
        ScrollTo(0);
        co_await Engine::NextFrame();
        // Half a unit of inset counts as being at the start; anything more means the sizes moved
        // again, and the next attempt begins.
        if (std::abs(ContentVirtualInset()) <= 0.5) {
            break;
        }
    }
    mScrollToStart = 0;
}

// ---- What is seen

int QsLuaListScrollView::GetLastVisibleItemIndex() const {
    if (VisibleHolders().empty()) {
        return -1;
    }
    // Takes the last holder, so it depends on VisibleHolders being in list order.
    const int last = VisibleHolders().back()->ItemIndex;
    Engine::Log::Warning(Format("Last item ItemIndex: {0}", last));
    Engine::Log::Warning(Format("Data count: {0}", Data->Count()));
    return last;
}

int QsLuaListScrollView::GetLastFullyVisibleItemIndex() const {
    const auto& visible = VisibleHolders();
    // Goes from the last visible row backwards and stops at the first whose inset from the
    // viewport's end is not negative. With insets of -30 for the last row and 50 for the one
    // before, the latter is returned. Only the end is tested.
    for (auto holder = visible.rbegin(); holder != visible.rend(); ++holder) {
        const double inset = GetInsetFromViewportEnd(**holder);
        Engine::Log::Warning(Format("itemEndInset: {0}, viewportSize: {1}", -inset, ViewportSize()));
        if (inset >= 0) {
            return (*holder)->ItemIndex;
        }
    }
    return -1;
}

int QsLuaListScrollView::GeMiddleItemIndex() const {
    const HolderPtr middle = GetMiddleHolder();
    return middle ? middle->ItemIndex : -1;
}

int QsLuaListScrollView::GeMiddleItemValue() const {
    const int index = GeMiddleItemIndex();
    // Without a middle item the index is -1, which Data->Has must turn down before Data is read.
    return Data->Has(index) ? (*Data)[index]->ItemData : -1;
}

// ---- Layout

void QsLuaListScrollView::ApplyContentSpacingAdapter() {
    if (!Params.useContentSpaceAdapter) {
        return;
    }
    // The first spacing seen is kept as the base for each later call; starting from the already
    // adapted value would add the correction again and again. A negative value marks that none has
    // been kept yet.
    if (mOriginalContentSpacing < 0) {
        mOriginalContentSpacing = Params.ContentSpacing;
    }
    const glm::vec2 standard = Params.standardScreenSize;
    if (standard.x <= 0 || standard.y <= 0) {
        return ZelFramework::QsDebug::LogWarning("QsLuaListScrollView: 标准屏幕尺寸设置不正确，无法进行间距适配",
                                                 "Log");
    }
    const float height = ZelFramework::Core::SafeAreaAdapter::ScreenSize().y;
    const float spacing =
        mOriginalContentSpacing + (height / standard.x - standard.x / standard.y) * Params.cntSpaceAdapterFactor;
    Params.ContentSpacing = std::nearbyint(spacing);
    if (Params.LoopItems) {
        auto& padding = Params.ContentPadding;
        (Axis() ? padding.top : padding.left) = (Axis() ? padding.bottom : padding.right) =
            static_cast<int>(Params.ContentSpacing);
    }
}

// The side that items cling to gets 0 and the other -1: for Start in a vertical list, left is 0
// and right is -1. An alignment that is neither Start nor End gets -1 on both. Manual leaves the
// padding as it was set.
void QsLuaListScrollView::ApplyCrossAlign() {
    if (Params.itemCrossAxisAlign == QsListCrossAxisAlign::Manual || Params.syncItemCrossAxisSizeToContent) {
        return;
    }
    auto& padding = Params.ContentPadding;
    (Axis() ? padding.left : padding.top) = Params.itemCrossAxisAlign == QsListCrossAxisAlign::Start ? 0 : -1;
    (Axis() ? padding.right : padding.bottom) = Params.itemCrossAxisAlign == QsListCrossAxisAlign::End ? 0 : -1;
}

void QsLuaListScrollView::TrySyncItemCrossAxisSizeToContent(ItemViewsHolder& pHolder) {
    if (!Params.syncItemCrossAxisSizeToContent || !pHolder.root) {
        return;
    }
    // The index of the other axis: 0, the width, in a vertical list where Axis() is 1.
    const int across = !Axis();
    const float room = Params.Content->Rect()->Rect().Size[across];
    // A content without a usable size yet must not flatten the row, which then keeps its own size.
    if (room > 0 && std::isfinite(room)) {
        glm::vec2 size = pHolder.root->Rect()->Rect().Size;
        size[across] = room;
        pHolder.root->Rect()->SetSize(size);
    }
}

void QsLuaListScrollView::SetItemRight() {
    const float width = Params.Content ? Params.Content->Rect()->Rect().Size.x : 0;
    const auto& visible = VisibleHolders();
    for (size_t i = 0; i < visible.size() && static_cast<int>(i) < GetItemsCount() - 1; ++i) {
        Engine::SceneObject& row = *visible[i]->root;
        const Engine::Rectangle& rect = row.Rect()->Rect();
        const glm::vec3 place = row.LocalPosition();
        // Puts each row's left edge at half the content's width, whatever its pivot. With a
        // content 400 wide and a row 100 wide whose centre is at 0, x becomes 250 and the row
        // spans 200 to 300.
        row.SetLocalPosition({(width + rect.Size.x) / 2 - rect.Center().x, place.y, place.z});
    }
}

}  // namespace Orvale::UI
