/*
 * Works out where rows, the pinned item's view and the copy of a moving item stand, frame by
 * frame. The pinned item lives in mPinned: each refresh decides from the rows in sight whether its
 * separate view shows, and at which edge. The moving item lives in mMoving and goes through Start,
 * Running and End back to None: a copy lifts out over its row, the list scrolls to the target, the
 * copy travels the rest and settles. Its steps hand over to one another through routines and a
 * scroll callback, and failures on the way also lead to EndPosChange. Pin requests made during a
 * move wait until that has run.
 */
#include "widgets/lists/QsLuaListScrollViewLogic.h"

#include "engine/ui/Canvas.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "ui/events/UIEventOwner.h"

#include <cmath>

using Engine::Rectangle;
using Engine::SceneObject;
using Engine::Task;

namespace Orvale::UI {
using State = PosChangeEffectStateType;

// ---- Rows that come in

/// Where the pivot of a row in its place is.
glm::vec3 QsLuaListScrollViewLogic::ZeroCenter(const List& pList, const ItemViewsHolder& pHolder) {
    glm::vec3 place = pHolder.root->LocalPosition();
    // Only the coordinate across the list is replaced. For a vertical list Axis() is 1, so index
    // 0, the x, gets the cross position and y stays where the layout has put it.
    place[!pList.Axis()] = pList.CrossPosition(pHolder);
    return place;
}

// Gives the place where a row starts to come in, and the length that GetItemEnterAnimFramePosition
// later scales down. The length carries a sign: it is negative for FromBottom and positive for the
// other three.
std::pair<glm::vec3, float> QsLuaListScrollViewLogic::GetItemEnterAnimStartPosition(const List& pList,
                                                                                    const ItemViewsHolder& pHolder,
                                                                                    QsListEnterAnimType pType) {
    const glm::vec3 zero = ZeroCenter(pList, pHolder);
    // Half of both sizes together is the distance between two centres at which the edges just
    // touch. Content 400 wide and a row 100 wide give 250, so a centred row moved that far is
    // fully outside.
    const glm::vec2 way = (pList.Params.Content->Rect()->Rect().Size + pHolder.root->Rect()->Rect().Size) / 2.0f;
    glm::vec3 place = pHolder.root->LocalPosition();
    switch (pType) {
        case QsListEnterAnimType::FromRight: place.x = way.x + zero.x; return {place, way.x};
        case QsListEnterAnimType::FromLeft: place.x = way.x - zero.x; return {place, way.x};
        case QsListEnterAnimType::FromTop: place.y = way.y + zero.y; return {place, way.y};
        case QsListEnterAnimType::FromBottom: place.y = -way.y - zero.y; return {place, -way.y};
    }
    return {place, 0};
}

// The curve gives the part of the way still left, so 1 is the start and 0 the row's own place.
// With a length of 250 and a curve value of 0.4, a row from the right stands 100 to the right of
// its place.
glm::vec3 QsLuaListScrollViewLogic::GetItemEnterAnimFramePosition(const List& pList, const ItemViewsHolder& pHolder,
                                                                  float pProgress, float pLength,
                                                                  const Engine::Curve& pCurve,
                                                                  QsListEnterAnimType pType) {
    const glm::vec3 zero = ZeroCenter(pList, pHolder);
    const float left = pCurve.Evaluate(pProgress) * pLength;
    glm::vec3 place = pHolder.root->LocalPosition();
    switch (pType) {
        case QsListEnterAnimType::FromRight: place.x = zero.x + left; break;
        case QsListEnterAnimType::FromLeft: place.x = zero.x - left; break;
        case QsListEnterAnimType::FromTop:
        // Top and bottom share one formula, because the length for FromBottom is already negative.
        // FromLeft has a positive length and subtracts it instead.
        case QsListEnterAnimType::FromBottom: place.y = zero.y + left; break;
    }
    return place;
}

void QsLuaListScrollViewLogic::HideAllItems(List& pList) {
    for (const auto& holder : pList.VisibleHolders()) {
        if (holder->root) {
            holder->root->SetActive(false);
        }
    }
}

// Switches pointer input for the whole viewport by way of its canvas group, which is added at the
// first call if there is none.
void QsLuaListScrollViewLogic::HandlerUserDragEnableState(List& pList, bool pIsEnable) {
    pList.Viewport().GetOrAdd<Engine::CanvasGroup>().BlocksRaycasts = pIsEnable;
}

// ---- The pinned item

void QsLuaListScrollViewLogic::SetContentMaskPaddingValue(List& pList, const glm::vec2& pStartAndEnd) {
    // The pair is the list's start and end, not x and y. A vertical list puts them into w and y of
    // the mask's padding, a horizontal one into x and z. Without a mask nothing happens.
    auto* mask = pList.Params.Content ? pList.Params.Content->Get<Engine::RectMask>() : nullptr;
    if (mask) {
        (pList.Axis() ? mask->Padding.w : mask->Padding.x) = pStartAndEnd.x;
        (pList.Axis() ? mask->Padding.y : mask->Padding.z) = pStartAndEnd.y;
    }
}

// Returns whether the pinned view shows and whether it sits at the start. Without a row for the
// item, its index is compared with the first and last visible ones: with rows 3 to 8 in sight,
// item 10 is out at the end. With no rows at all, an index from 0 up counts as out at the end.
QsLuaListScrollViewLogic::ShowState QsLuaListScrollViewLogic::GetOutHangItemShowState(const List& pList) {
    const auto item = static_cast<int>(pList.mPinned.Item);
    const auto& visible = pList.VisibleHolders();
    bool isOutAtStart = visible.empty() ? false : item < visible.front()->ItemIndex;
    bool isOutAtEnd = visible.empty() ? item > -1 : item > visible.back()->ItemIndex;
    // A row that exists may still be partly or wholly outside the window, so its insets overrule
    // the index comparison. With a limit of 0 it counts as out once its edge touches the window's
    // edge; a limit of 20 makes that happen 20 units earlier.
    if (const auto row = pList.VisibleAt(item)) {
        isOutAtStart = pList.GetInsetFromViewportStart(*row) <= pList.Params.startCheckOutHangVisibleModifyValue;
        isOutAtEnd = pList.GetInsetFromViewportEnd(*row) <= pList.Params.endCheckOutHangVisibleModifyValue;
    }
    // The end is asked first, so it wins when the item is out at both edges and both are enabled.
    if (isOutAtEnd && pList.Params.ShowEndClipDeltaOnHangEffect()) {
        return {true, false};
    }
    const bool isShown = isOutAtStart && pList.Params.ShowStartClipDeltaOnHangEffect();
    return {isShown, isShown};
}

void QsLuaListScrollViewLogic::RefreshOutHangItem(List& pList) {
    const int64_t item = pList.mPinned.Item;
    // An index below 0 or past the data hides the view, which is how a negative index takes the
    // pin away.
    if (!pList.IsInitialized() || item < 0 || item >= pList.Data->Count()) {
        return HideOutHangItem(pList);
    }
    const bool isNew = !pList.mPinned.View;
    if (isNew) {
        pList.mPinned.View = pList.CreateAItemViewsHolderOnViewPort();
    }
    const auto [isShown, isAtStart] = GetOutHangItemShowState(pList);
    if (!isShown || !pList.mPinned.View->root) {
        return HideOutHangItem(pList);
    }
    SceneObject& view = *pList.mPinned.View->root;
    // Scripts fill the view only when it is new, comes back into sight or was given another item.
    // Refreshes while it stays in sight only place it again.
    if (!view.ActiveSelf() || isNew || pList.mPinned.NeedsRefresh) {
        pList.mPinned.NeedsRefresh = false;
        pList.TriggerOutHangItemRefresh();
    }
    // The fitter runs for this one rebuild, after the view is filled, so that the size read below
    // fits the new content.
    if (auto* fitter = view.Get<Engine::SizeFitter>()) {
        fitter->SetEnabled(true);
        Engine::LayoutController::Rebuild(view);
        fitter->SetEnabled(false);
    }

    const Rectangle& window = pList.Viewport().Rect()->Rect();
    const Rectangle& own = view.Rect()->Rect();
    glm::vec2 place = window.Center() - own.Center();
    // A vertical list starts at the top and a horizontal one at the left. The view therefore goes
    // to the upper or right edge for a vertical start or a horizontal end, and to the lower or
    // left edge otherwise.
    const bool isUpOrRight = isAtStart == (pList.Axis() == 1);
    const int axis = pList.Axis();
    // Rects are measured from their pivots, so the difference of the edges is the pivot's place. A
    // window that reaches up to 300 and a view that reaches 50 above its pivot give 250.
    place[axis] = isUpOrRight ? window.Max()[axis] - own.Max()[axis] : window.Min[axis] - own.Min[axis];
    place += isAtStart ? pList.Params.outHangItemStartPosModifyValue : pList.Params.outHangItemEndPosModifyValue;
    view.SetLocalPosition({place, 0});

    // Begins with the list's own padding, so that the opposite side gets its normal value back
    // when the view changes edges.
    glm::vec2 padding = pList.mMaskPadding;
    (isAtStart ? padding.x : padding.y) =
        isAtStart ? pList.Params.startClipDeltaOnHangEffect : pList.Params.endClipDeltaOnHangEffect;
    SetContentMaskPaddingValue(pList, padding);
    AddScrollEventToOutHangItem(pList);
    view.SetActive(true);
}

void QsLuaListScrollViewLogic::HideOutHangItem(List& pList) {
    if (pList.mPinned.View && pList.mPinned.View->root) {
        pList.mPinned.View->root->SetActive(false);
        SetContentMaskPaddingValue(pList, pList.mMaskPadding);
    }
}

void QsLuaListScrollViewLogic::AddScrollEventToOutHangItem(List& pList) {
    if (!pList.Params.autoAddScrollEvent) {
        return;
    }
    auto& owner = pList.mPinned.View->root->GetOrAdd<Tolvar::UIEventOwner>();
    // The handler is assigned, so repeated refreshes replace it. It reads the pinned index at the
    // click, and the handle covers a list that is gone by then.
    owner.On(Tolvar::UIEventOwner::Click) = [list = Engine::Handle(&pList)](auto&, auto&) {
        if (list) {
            list->SmoothScrollTo(static_cast<int>(list->mPinned.Item), list->Params.scrollEventDuration, 0.5, 0.5);
        }
    };
}

void QsLuaListScrollView::SetOutHangItemDataIndex(int64_t pDataIndex) {
    if (Params.outHangEffectType == QsScrollViewOutHangType::None) {
        return;
    }
    // While an item moves, the request is only kept, a later one replacing an earlier one.
    // EndPosChange applies it.
    if (mMoving.State != State::None) {
        mPinned.Next = pDataIndex;
        return;
    }
    mPinned.Next = -1;
    mPinned.Item = pDataIndex;
    mPinned.NeedsRefresh = true;
    if (IsInitialized()) {
        QsLuaListScrollViewLogic::RefreshOutHangItem(*this);
    } else {
        mPinned.WaitsForList = true;
    }
}

void QsLuaListScrollView::TrySetOutHangItemDataIndexByCache() {
    if (mPinned.Next != -1) {
        SetOutHangItemDataIndex(mPinned.Next);
    }
}

void QsLuaListScrollView::TriggerOutHangItemRefresh() {
    if (Params.outHangEffectType == QsScrollViewOutHangType::None || !IsInitialized() || !mPinned.View) {
        return;
    }
    const auto index = static_cast<int>(mPinned.Item);
    if (Data->Has(index)) {
        OnOutHangItemRefresh(mPinned.View->root.Get(), (*Data)[index]->ItemData, index);
    } else {
        ZelFramework::QsDebug::LogError(
            ZelFramework::Format("[QsLuaListScrollView] Data数组访问越界! OutHangItemDataIndex={0}, Data.Count={1}",
                                 mPinned.Item, Data->Count()),
            "Log");
    }
}

QsLuaListScrollView::Holder QsLuaListScrollView::CreateAItemViewsHolderOnViewPort() {
    // The index handed on is the negated count, so starting from 0 the views get 0, -1, -2 and so
    // on.
    return MakeHolder(&Viewport(), -mViewPortItemCount++, true);
}

// ---- The item that changes its place

void QsLuaListScrollView::ChangePosAnimState(PosChangeEffectStateType pState) {
    // Pointer input to the viewport is blocked in each state but None.
    mMoving.State = pState;
    QsLuaListScrollViewLogic::HandlerUserDragEnableState(*this, pState == State::None);
}

void QsLuaListScrollViewLogic::PlayPosChangeAnim(List& pList) {
    // Only Start begins a move. Running is set before the routine starts, so a further call does
    // not begin a second one.
    if (pList.mMoving.State != State::Start) {
        return;
    }
    if (!CreatePosChangeAnimItem(pList, pList.mMoving.From)) {
        return EndPosChange(pList);
    }
    pList.ChangePosAnimState(State::Running);
    pList.StartRoutine(LiftOut(pList));
}

/// False when the item is not in sight.
bool QsLuaListScrollViewLogic::CreatePosChangeAnimItem(List& pList, int pDataIndex) {
    const auto row = pList.VisibleAt(pDataIndex);
    auto& copy = pList.mMoving.Copy;
    if (!row || copy) {
        // An existing copy is kept, and counts as success even if the row has since left the
        // sight.
        return copy != nullptr;
    }
    copy = pList.CreateAItemViewsHolderOnViewPort();
    if (!copy->root) {
        return false;
    }
    // The world position is used because the copy hangs under the viewport and not beside the row.
    copy->root->SetPosition(row->root->Position());
    pList.UpdateViewsHolder(pDataIndex, *copy, -1);
    return true;
}

/// Steps that follow a curve for as long as the view is there.
static auto Scale(const ItemViewsHolder& pHolder, const Engine::Curve& pCurve) {
    // The step holds references to the view and the curve, so both must outlive the animation. The
    // routines below keep a shared pointer to the copy for that reason. It returns false once the
    // view's object is gone.
    return [&](float pTime) {
        if (pHolder.root) {
            pHolder.root->SetLocalScale(pCurve.Evaluate(pTime));
        }
        return !!pHolder.root;
    };
}

Task<> QsLuaListScrollViewLogic::LiftOut(List& pList) {
    const int from = pList.mMoving.From;
    const int to = pList.mMoving.To;
    const auto copy = pList.mMoving.Copy;
    const QsListAnimSettings& settings = pList.Animations;
    pList.mMoving.Current = from;
    // The item is read at its new index, but scripts hear a place next to the old one: from 2 to 6
    // the copy shows item 6 with index 3, from 6 to 2 it shows item 2 with index 5.
    pList.UpdateViewsHolder(to, *copy, to > from ? from + 1 : from - 1);
    pList.Refresh();
    co_await Engine::Over(settings.posChangeAnimUpEffectDuration, Scale(*copy, settings.posChangeAnimUpEffectCurve));
    const auto rows = static_cast<float>(std::abs(to - from));
    // Four rows at 0.08 seconds take 0.32 seconds; a single row is raised to the least duration of
    // 0.1.
    const float duration = std::clamp(settings.posChangeAnimFirstScrollDuration * rows, 0.1f, 1000.0f);
    const auto arrived = [list = Engine::Handle(&pList)] {
        if (list && list->Live()) {
            PosChangeAnimFirstScrollOver(*list);
        }
    };
    // If the scroll is refused, the move must end here, or the viewport would stay blocked.
    if (!pList.SmoothScrollTo(to, duration, 0.5, 0.5, arrived, true)) {
        EndPosChange(pList);
    }
}

void QsLuaListScrollViewLogic::PosChangeAnimFirstScrollOver(List& pList) {
    const auto copy = pList.mMoving.Copy;
    const auto row = pList.VisibleAt(pList.mMoving.To);
    // The move may have ended, or the target row may not be in sight, by the time the scroll
    // arrives.
    if (pList.mMoving.State != State::Running || !row || !copy || !copy->root) {
        return EndPosChange(pList);
    }
    // The middle of the row, seen from where the copy stands.
    const glm::vec3 middle = row->root->ToWorld({row->root->Rect()->Rect().Center(), 0});
    // Taking off the copy's own centre turns the row's middle into a place for the copy's pivot. A
    // middle at -40 and a centre at -10 give -30.
    const float target = copy->root->Parent()->ToLocal(middle).y - copy->root->Rect()->Rect().Center().y;
    pList.StartRoutine(GoOnAndSettle(pList, target));
}

Task<> QsLuaListScrollViewLogic::GoOnAndSettle(List& pList, float pTargetY) {
    const auto copy = pList.mMoving.Copy;
    const QsListAnimSettings& settings = pList.Animations;
    const glm::vec3 from = copy->root->LocalPosition();
    const float way = std::abs(pTargetY - from.y);
    // A way of 1 unit or less is skipped and the copy settles at once.
    if (way > 1) {
        // At the default speed of 1000, 200 units take 0.2 seconds, 20 units are raised to 0.05
        // and 800 are cut to 0.5.
        const float duration =
            std::clamp(way / settings.posChangeAnimSecondScrollSpeed, settings.posChangeAnimSecondScrollMinDuration,
                       settings.posChangeAnimSecondScrollMaxDuration);
        const auto step = [&](float pTime) {
            if (!copy->root) {
                return false;
            }
            // Clamped so that a curve which overshoots cannot carry the copy past its target.
            const float share = std::clamp(settings.posChangeAnimSecondScrollCurve.Evaluate(pTime), 0.0f, 1.0f);
            copy->root->SetLocalPosition({from.x, std::lerp(from.y, pTargetY, share), 0});
            DealWithPosAnimEffectOnScrolling(pList);
            return true;
        };
        co_await Engine::Over(duration, step);
    }
    pList.ChangePosAnimState(State::End);
    co_await Engine::Over(settings.posChangeAnimDownEffectDuration,
                          Scale(*copy, settings.posChangeAnimDownEffectCurve));
    EndPosChange(pList);
}

// Ends a move from whichever step it has reached; when none is under way it does nothing, so it
// may be called more than once.
void QsLuaListScrollViewLogic::EndPosChange(List& pList) {
    if (pList.mMoving.State == State::None) {
        return;
    }
    // The record is emptied before the copy is destroyed, so a nested call finds the state None
    // and returns.
    if (const auto copy = std::exchange(pList.mMoving, {}).Copy) {
        pList.DestroyRecyclableItemRoot(*copy);
    }
    for (const auto& holder : pList.VisibleHolders()) {
        static_cast<QsLuaListItemViewsHolder&>(*holder).EndScaling();  // also where the item is by now
    }
    // The state is None already, but this call also gives pointer input back. It has to come
    // before the waiting pin is applied, which would otherwise be put off again.
    pList.ChangePosAnimState(State::None);
    pList.Refresh();
    pList.TrySetOutHangItemDataIndexByCache();
}

// Follows the copy past the rows. Each call hands over at most one: the copy gets its next index,
// and the passed row is filled again.
void QsLuaListScrollViewLogic::DealWithPosAnimEffectOnScrolling(List& pList) {
    const auto copy = pList.mMoving.Copy;
    if (pList.mMoving.State != State::Running || !copy || !copy->root) {
        return;
    }
    const int from = pList.mMoving.From;
    const int to = pList.mMoving.To;
    const bool isDown = to > from;
    const int step = isDown ? 1 : -1;
    int& current = pList.mMoving.Current;
    int neighbour = current - step;
    if (!pList.Data->Has(neighbour)) {
        // At either end of the data there is no row behind the copy yet. Going down from 0,
        // current becomes 1; going up from 9 in a list of 10, it becomes 8. The next call then
        // finds a neighbour.
        current = current < 1 ? 1 : std::min(current, pList.Data->Count() - 2);
        return;
    }
    // Rows out of sight have no view to compare with, so the search goes on in the direction of
    // travel and gives up at the end of the data.
    while (!pList.VisibleAt(neighbour)) {
        neighbour += step;
        if (!pList.Data->Has(neighbour)) {
            return;
        }
    }
    const auto row = pList.VisibleAt(neighbour);
    // World y grows upwards, so a copy on its way down has passed a row that stands higher than
    // itself.
    const bool isPassed = isDown ? row->root->Position().y > copy->root->Position().y
                                 : copy->root->Position().y > row->root->Position().y;
    if (!isPassed) {
        return;
    }
    // At the old place the index is moved on by one, as in LiftOut. Going from 2 to 6, the copy
    // shows 3 for current 2 and again for 3, then 4.
    pList.UpdateViewsHolder(to, *copy, current == from ? current + step : current);
    pList.UpdateViewsHolder(neighbour, *row, row->ItemIndex);
    current += step;
}

}  // namespace Orvale::UI
