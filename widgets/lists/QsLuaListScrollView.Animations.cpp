/*
 * Animates rows that are inserted, resized, removed or brought in together. Each animation is a
 * coroutine that looks up its row by item in steps, because holders are recycled while it waits.
 * Insertions share the single mInsertAnimation, and a new one finishes the one before. The
 * counters mCancels and mResets tell running coroutines that the user has cancelled or the items
 * were replaced. Removal is a size change to zero whose completion callback takes the item out of
 * the data.
 */
#include "widgets/lists/QsLuaListScrollView.h"
#include "engine/core/AtEnd.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Canvas.h"
#include "framework/logging/QsDebug.h"
#include "widgets/lists/QsLuaListScrollViewLogic.h"

#include <cmath>

using Engine::Call;
using Engine::Clock;
using Engine::Handle;
using Engine::Task;
using Logic = Orvale::UI::QsLuaListScrollViewLogic;

namespace Orvale::UI {
namespace {

// Added to the list's layout as the lower end of the opening: halfway to a target of 100 the row
// asks for 50.05.
constexpr float InsertedSize = 0.1f;  // of a row that begins to open

float Progress(float pElapsed, float pDuration) {
    // A duration of zero or less counts as finished, which also avoids dividing by zero.
    return pDuration > 0 ? std::clamp(pElapsed / pDuration, 0.0f, 1.0f) : 1;
}

}  // namespace

void QsListAnimSettings::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(enterAnimType, enterAnimMode, enterAnimNumMaxLimit, enterAnimInterval, enterAnimDuration,
                enterAnimMoveCurve, enterAnimStartScale, enterAnimEndScale, enterAnimScaleDuration, enterAnimScaleCurve,
                insertAnimDuration, insertUseCurve, insertAnimCurve, removeAnimDuration, removeUseCurve,
                removeAnimCurve, posChangeAnimUpEffectDuration, posChangeAnimUpEffectCurve,
                posChangeAnimFirstScrollDuration, posChangeAnimSecondScrollSpeed, posChangeAnimSecondScrollMinDuration,
                posChangeAnimSecondScrollMaxDuration, posChangeAnimSecondScrollCurve, posChangeAnimDownEffectDuration,
                posChangeAnimDownEffectCurve);
}

/// How long a row wants to be, along the list.
float QsLuaListScrollView::GetTargetItemSize(ItemViewsHolder& pHolder) {
    if (!Params.considerItemDynamicSize) {
        return Params.DefaultItemSize;
    }
    // The row is marked for rebuilding only while it is measured. If the measured size is not
    // positive, the default size is used.
    pHolder.MarkForRebuild();
    const auto size = static_cast<float>(Measure(pHolder));
    pHolder.UnmarkForRebuild();
    return size > 0 ? size : Params.DefaultItemSize;
}

// ---- Items that come

void QsLuaListScrollView::AnimatedAddItem(int pItemData, int pItemIndex, float pDuration, Callback pOnComplete) {
    InsertWithAnimation(pItemData, pItemIndex, QsListInsertAnimType::Scale,
                        pDuration > 0 ? pDuration : Animations.insertAnimDuration, std::move(pOnComplete));
}

void QsLuaListScrollView::AnimatedAddItemToEnd(int pItemData, float pDuration, Callback pOnComplete) {
    // The count itself is a valid index for inserting and means behind the last item.
    AnimatedAddItem(pItemData, Data->Count(), pDuration, std::move(pOnComplete));
}

void QsLuaListScrollView::AddItemAnimType(int pItemData, int pItemIndex, QsListInsertAnimType pType, float pDuration,
                                          Callback pOnComplete) {
    const bool slides = pType == QsListInsertAnimType::FromRight || pType == QsListInsertAnimType::FromLeft;
    if (slides && !Axis()) {
        ZelFramework::QsDebug::LogWarning(
            "QsLuaListScrollView: 水平列表暂不支持 FromRight/FromLeft 滑入插入，回退为缩放插入", "Log");
    }
    if (!slides || !Axis()) {
        return AnimatedAddItem(pItemData, pItemIndex, pDuration, std::move(pOnComplete));
    }
    // Sliding takes its default duration from the enter animation, while scaling takes it from the
    // insert settings.
    InsertWithAnimation(pItemData, pItemIndex, pType, pDuration > 0 ? pDuration : Animations.enterAnimDuration,
                        std::move(pOnComplete));
}

void QsLuaListScrollView::InsertWithAnimation(int pItemData, int pItemIndex, QsListInsertAnimType pType,
                                              float pDuration, Callback pOnComplete) {
    const auto fits = [&] { return pItemIndex >= 0 && pItemIndex <= Data->Count(); };
    // An index out of range must not cut short an insertion that is still running, so it is tested
    // before that one is finished, and once more after.
    if (fits()) {
        ForceFinishInsertAnimation();
    }
    if (!fits()) {  // or no longer: rows that this lays out may have changed the list
        return;
    }
    const auto state = std::make_shared<InsertDeleteAnimationState>(std::make_shared<ItemLuaModel>(pItemData), pType);
    if (IsInitialized()) {
        mInsertAnimation = state;
    }
    Data->InsertItems(pItemIndex, {state->Item}, pItemIndex == Data->Count());
    const Holder view = ViewOf(state->Item);
    // Sliding needs a visible row now, to work out where it starts. Scaling can go on without one,
    // because OpenRow looks for the row again two frames later.
    if (!IsInitialized() || !Owner().Active() || (!view && pType != QsListInsertAnimType::Scale)) {
        ForceFinishInsertAnimation();
        return Call(pOnComplete);
    }
    if (view && pType == QsListInsertAnimType::Scale) {
        view->ScaleTo(0);
    } else if (view) {
        const auto side =
            pType == QsListInsertAnimType::FromLeft ? QsListEnterAnimType::FromLeft : QsListEnterAnimType::FromRight;
        const auto [start, length] = Logic::GetItemEnterAnimStartPosition(*this, *view, side);
        state->SlideLength = length;
        // Kept before the row is moved aside, so that ForceFinishInsertAnimation can put it back.
        state->LayoutX = view->root->LocalPosition().x;
        view->root->SetLocalPosition(start);
    }
    StartRoutine(OpenRow(state, pDuration, std::move(pOnComplete)));
}

Task<> QsLuaListScrollView::OpenRow(std::shared_ptr<InsertDeleteAnimationState> pState, float pDuration,
                                    Callback pOnComplete) {
    const bool slides = pState->Type != QsListInsertAnimType::Scale;
    const Handle<QsLuaListScrollView> self = this;
    // Both counters only grow, so the sum is unchanged exactly when neither has moved.
    const int cancels = mCancels + mResets;
    // Runs however the coroutine ends, including the early returns, and holds a handle because the
    // list may be gone by then. The row is finished only if this insertion is still the current
    // one. A sliding insertion reports completion in any case, a scaling one only if there was no
    // cancel or reset meanwhile.
    const Engine::AtEnd end([=] {
        if (self && self->mInsertAnimation == pState) {
            self->ForceFinishInsertAnimation();
        }
        if (self && (slides || self->mCancels + self->mResets == cancels)) {
            Call(pOnComplete);
        }
    });
    co_await Engine::Frames(2);
    const Holder view = ViewOf(pState->Item);
    if (!view || mInsertAnimation != pState) {
        co_return;
    }
    const bool isLast = view->ItemIndex == GetItemsCount() - 1;
    const float target = GetTargetItemSize(*view);
    const auto side =
        pState->Type == QsListInsertAnimType::FromLeft ? QsListEnterAnimType::FromLeft : QsListEnterAnimType::FromRight;
    const auto step = [&](float pShare) {
        // Gives up when another insertion has taken over, the items were reset or the holder now
        // shows a different item.
        if (mInsertAnimation != pState || ViewOf(pState->Item) != view) {
            return false;
        }
        const bool curved = !slides && Animations.insertUseCurve;
        // A curve that overshoots is cut to 0 to 1, so the row never grows past its target.
        // Sliding passes on the plain share, as its own curve is handed to the position function.
        const float progress = curved ? std::clamp(Animations.insertAnimCurve.Evaluate(pShare), 0.0f, 1.0f) : pShare;
        if (slides) {
            view->root->SetLocalPosition(Logic::GetItemEnterAnimFramePosition(
                *this, *view, progress, pState->SlideLength, Animations.enterAnimMoveCurve, side));
        } else {
            view->ScaleTo(progress);
        }
        // Last, as the view may leave by that and be another item's.
        RequestChangeItemSizeAndUpdateLayout(view->ItemIndex, std::lerp(InsertedSize, target, progress), isLast, true);
        return true;
    };
    co_await Engine::Over(pDuration, step);
}

/// The new row stands there at once, open and in its place.
void QsLuaListScrollView::ForceFinishInsertAnimation() {
    // Cleared first, so that a nested call finds nothing to finish and the step in OpenRow sees
    // that it is no longer current.
    const auto state = std::exchange(mInsertAnimation, nullptr);
    if (!state) {
        return;
    }
    const Holder view = ViewOf(state->Item);
    if (view) {
        view->EndScaling();
        if (state->Type != QsListInsertAnimType::Scale) {
            glm::vec3 place = view->root->LocalPosition();
            // Only x is put back; y is the row's place along the list and belongs to the layout.
            place.x = state->LayoutX;
            view->root->SetLocalPosition(place);
        }
    }
    const int index = IndexOf(state->Item);
    RequestChangeItemSizeAndUpdateLayout(index, view ? GetTargetItemSize(*view) : Params.DefaultItemSize,
                                         index == GetItemsCount() - 1);
}

// ---- Items that change their length or go

void QsLuaListScrollView::ChangeItemSizeAnim(int pItemIndex, float pTargetSize, float pDuration, Callback pOnComplete,
                                             bool pUseUnscaledTime, bool pUseCurve, const Engine::Curve& pCurve,
                                             bool pItemEndEdgeStationary) {
    const Holder view = VisibleAt(pItemIndex);
    // When the change can't be animated, completion is called at once and the size stays as it is.
    // AnimatedRemoveItem relies on this: its callback does the removal, so items out of sight are
    // removed too.
    if (pDuration <= 0 || !IsInitialized() || !Owner().Active() || !view || !view->root || !Data->Has(pItemIndex)) {
        return Call(pOnComplete);
    }
    // Without a usable curve the size changes linearly.
    const auto curve = pUseCurve && !pCurve.Empty() ? std::optional(pCurve) : std::nullopt;
    StartRoutine(ChangeSize((*Data)[pItemIndex], view, pTargetSize, pDuration, std::move(pOnComplete), pUseUnscaledTime,
                            curve, pItemEndEdgeStationary));
}

Task<> QsLuaListScrollView::ChangeSize(Model pItem, Holder pHolder, float pTargetSize, float pDuration,
                                       Callback pOnComplete, bool pUseUnscaledTime, std::optional<Engine::Curve> pCurve,
                                       bool pItemEndEdgeStationary) {
    const Handle<QsLuaListScrollView> self = this;
    const int resets = mResets;
    const int cancels = mCancels;
    // A new set of items has nothing to do with what was planned for the old ones.
    const Engine::AtEnd end([=] {
        // Only a reset silences the callback. After CancelUserAnimations it still runs, so a
        // removal that was under way is carried out.
        if (self && self->mResets == resets) {
            Call(pOnComplete);
        }
    });
    co_await Engine::Frames(2);
    if (ViewOf(pItem) != pHolder) {
        co_return;
    }
    // Stays false unless the row has shrunk to nothing. In that case its scale is left alone, as
    // restoring it would show the row at full size again just before it is removed. The guard
    // below is declared after the one that calls pOnComplete and so runs before it.
    bool isGone = false;
    const Engine::AtEnd restored([&] {
        if (!isGone) {
            pHolder->EndScaling();
        }
    });
    const float start = pHolder->root->Rect()->Rect().Size[Axis()];
    for (float elapsed = 0; elapsed < pDuration;) {
        // Cancelling stops nothing by itself; it only raises a counter, which this loop compares
        // in each frame.
        if (mCancels != cancels || mResets != resets || ViewOf(pItem) != pHolder) {
            co_return;
        }
        elapsed += pUseUnscaledTime ? Clock::UnscaledDeltaTime() : Clock::DeltaTime();
        float share = Progress(elapsed, pDuration);
        if (pCurve) {
            share = std::clamp(pCurve->Evaluate(share), 0.0f, 1.0f);
        }
        // A row shrinking from 100 to 0 has, at a share of 0.25, a scale of 0.75 and a size of 75.
        pHolder->ScaleTo(pTargetSize < start ? 1 - share : share);
        RequestChangeItemSizeAndUpdateLayout(pHolder->ItemIndex, start + (pTargetSize - start) * share,
                                             pItemEndEdgeStationary, true);
        co_await Engine::NextFrame();
    }
    if (ViewOf(pItem) == pHolder) {
        // Sets the exact target, since a curve need not end at 1.
        RequestChangeItemSizeAndUpdateLayout(pHolder->ItemIndex, pTargetSize, pItemEndEdgeStationary, true);
        isGone = pTargetSize <= 0;
    }
}

void QsLuaListScrollView::AnimatedRemoveItem(int pItemIndex, float pDuration, bool pItemEndEdgeStationary,
                                             const std::function<void(int)>& pOnBeforeRemove) {
    // The item is remembered rather than its index, which may shift while the row is closing. For
    // an index out of range pOnBeforeRemove is still called, but nothing is removed.
    const Model item = Data->Has(pItemIndex) ? (*Data)[pItemIndex] : nullptr;
    const auto remove = [this, item, pItemIndex, pOnBeforeRemove] {
        Call(pOnBeforeRemove, pItemIndex);
        if (item) {
            RemoveItem(item);
        }
    };
    if (!IsInitialized()) {
        return remove();
    }
    ChangeItemSizeAnim(pItemIndex, 0, pDuration > 0 ? pDuration : Animations.removeAnimDuration, remove, false,
                       Animations.removeUseCurve, Animations.removeAnimCurve, pItemEndEdgeStationary);
}

void QsLuaListScrollView::AnimatedRemoveItemsWithSceneObject(Object pTarget, float pDuration,
                                                             const std::function<void(int)>& pOnBeforeRemove) {
    if (const Holder holder = FindByObject(pTarget)) {
        AnimatedRemoveItem(holder->ItemIndex, pDuration, true, pOnBeforeRemove);
    }
}

void QsLuaListScrollView::CancelUserAnimations() {
    ForceFinishInsertAnimation();
    // Size changes notice this at their next step, and a scaling insertion no longer calls its
    // completion.
    ++mCancels;
}

void QsLuaListScrollView::ChangeItemsCount(CountChange pChange, int pCount, int pIndex, bool pEndEdgeStationary,
                                           bool pKeepVelocity) {
    if (pChange == CountChange::Reset) {
        // The insertion is dropped, not finished, as its row belongs to the old set of items.
        // Raising mResets also ends the running size changes without their callbacks.
        mInsertAnimation = nullptr;
        ++mResets;
        for (const HolderPtr& holder : VisibleHolders()) {
            holder->OnBeforeRecycleOrDisable();  // it may stay where it is, for another item
        }
    }
    ListAdapter::ChangeItemsCount(pChange, pCount, pIndex, pEndEdgeStationary, pKeepVelocity);
}

// ---- All rows come in

void QsLuaListScrollView::PlayEnterAnim() {
    StopEnterAnim();
    if (IsInitialized() && Owner().Active()) {
        mEnterAnim = StartRoutine(EnterRows());
    }
}

void QsLuaListScrollView::StopEnterAnim() {
    // mEnterAnim returns to 0 once the last row has been started, while rows may still be moving,
    // so the list of row routines is tested as well.
    if (mEnterAnim == 0 && mEnterAnimItems.empty()) {
        return;
    }
    StopRoutine(std::exchange(mEnterAnim, 0));
    for (const int row : std::exchange(mEnterAnimItems, {})) {
        StopRoutine(row);
    }
    for (const HolderPtr& holder : VisibleHolders()) {
        if (holder->root) {
            glm::vec3 place = holder->root->LocalPosition();
            // Only the coordinate across the list is restored; the one along it is the layout's.
            place[!Axis()] = CrossPosition(*holder);
            holder->root->SetLocalPosition(place);
            static_cast<QsLuaListItemViewsHolder&>(*holder).EndScaling();
        }
    }
}

Task<> QsLuaListScrollView::EnterRows() {
    struct Entering {
        Holder View;
        Model Item;
        float Length;
    };
    std::vector<Entering> entering;
    {
        const Handle<Engine::CanvasGroup> group = &Params.Content->GetOrAdd<Engine::CanvasGroup>();
        // An alpha of 0 is replaced by 1, so that the rows are visible once this block is left.
        const float alpha = group->Alpha > 0 ? group->Alpha : 1;
        const Engine::AtEnd seen([=] {
            if (group) {
                group->Alpha = alpha;
            }
        });
        // The content stays hidden until the rows stand at their starting places, or they would
        // flash up at their final ones. The guard above brings the alpha back even if the routine
        // is stopped while waiting.
        group->Alpha = 0;
        co_await Engine::Frames(2);
        for (const HolderPtr& holder : VisibleHolders()) {
            if (static_cast<int>(entering.size()) >= Animations.enterAnimNumMaxLimit || !Data->Has(holder->ItemIndex)) {
                break;
            }
            const auto view = std::static_pointer_cast<QsLuaListItemViewsHolder>(holder);
            const auto [start, length] = Logic::GetItemEnterAnimStartPosition(*this, *view, Animations.enterAnimType);
            if (Animations.enterAnimMode != QsListEnterAnimMode::ScaleOnly) {
                view->root->SetLocalPosition(start);
            }
            if (Animations.enterAnimMode != QsListEnterAnimMode::PositionOnly) {
                view->ScaleTo(Animations.enterAnimStartScale);
            }
            entering.push_back({view, (*Data)[view->ItemIndex], length});
        }
    }
    // With no row to enter there is no last EnterRow to start the follow-up, so it is started
    // here.
    if (entering.empty()) {
        Logic::PlayPosChangeAnim(*this);
    }
    for (size_t i = 0; i < entering.size(); ++i) {
        const auto& [view, item, length] = entering[i];
        if (ViewOf(item) == view) {
            OnItemEnterAnimStart(view->root.Get(), item->ItemData, view->ItemIndex);
        }
        // Started even if the row has gone since, because the last EnterRow has to trigger the
        // follow-up. With three rows and an interval of 0.1 they start at about 0, 0.1 and 0.2
        // seconds.
        mEnterAnimItems.push_back(StartRoutine(EnterRow(view, length, i + 1 == entering.size())));
        co_await Engine::Seconds(Animations.enterAnimInterval);
    }
    mEnterAnim = 0;
}

Task<> QsLuaListScrollView::EnterRow(Holder pHolder, float pLength, bool pIsLast) {
    const QsListAnimSettings& settings = Animations;
    const int index = pHolder->ItemIndex;
    // One run covers both movements, each with its own duration. If moving takes 0.3 and scaling
    // 0.5 seconds, a share of 0.8 is 0.4 seconds in: the move is complete and the scaling is at
    // 0.8.
    const float duration = std::max(settings.enterAnimDuration, settings.enterAnimScaleDuration);
    const auto step = [&](float pShare) {
        // It may be gone, out of sight, or show another item by now.
        if (!pHolder->root || !pHolder->root->ActiveSelf() || pHolder->ItemIndex != index) {
            pHolder->EndScaling();
            return false;
        }
        const float time = pShare * duration;
        if (settings.enterAnimMode != QsListEnterAnimMode::ScaleOnly) {
            pHolder->root->SetLocalPosition(
                Logic::GetItemEnterAnimFramePosition(*this, *pHolder, Progress(time, settings.enterAnimDuration),
                                                     pLength, settings.enterAnimMoveCurve, settings.enterAnimType));
        }
        if (settings.enterAnimMode != QsListEnterAnimMode::PositionOnly) {
            const float share = settings.enterAnimScaleCurve.Evaluate(Progress(time, settings.enterAnimScaleDuration));
            pHolder->ScaleTo(
                std::lerp(settings.enterAnimStartScale, settings.enterAnimEndScale, std::clamp(share, 0.0f, 1.0f)));
        }
        return true;
    };
    co_await Engine::Over(duration, step);
    pHolder->EndScaling(settings.enterAnimEndScale);
    if (pIsLast) {
        Logic::PlayPosChangeAnim(*this);
    }
}

}  // namespace Orvale::UI
