/*
 * Flies the things that make up a reward from where it is given to where it is counted, with text
 * and vibration. The base class owns the views, advances them in each frame and turns arrivals
 * into events; the single and the doubled flight each add a coroutine that launches one more
 * coroutine for each thing. A run goes through Begin(), which sets the counts, then the launches
 * and arrivals, and at last End(). Dispose() may come at any point between, also from a listener,
 * so the coroutines look at IsPlaying before they go on with a view.
 */
#include "presentation/rewards/RewardFlyAnim.h"

#include "engine/async/Wait.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "presentation/rewards/Parts.h"
#include "presentation/rewards/RewardAnimController.h"
#include "ui/Feedback.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtx/norm.hpp>

#include <algorithm>

using Engine::Random;
using Engine::Task;

namespace Tolvar::Eliminate {

// ---- What they have in common

RewardFlyAnimBase::RewardFlyAnimBase(RewardFlyAnimConfig& pConfig, const std::string& pCustomSprite)
    : AnimType(pConfig.AnimType), mCfg(pConfig) {
    if (!pCustomSprite.empty()) {
        mCfg.SpriteAddress = pCustomSprite;
    }
}

void RewardFlyAnimBase::OnEngineUpdate() {
    // Views that left the list since the last update are freed only now, because the code that
    // flew them may still have been using them when they arrived.
    mPrepare2Remove.clear();
    for (size_t i = 0; i < mUsing.size(); ++i) {  // one that arrives leaves the list
        mUsing[i]->OnEngineUpdate(Engine::Clock::DeltaTime());
    }
}

void RewardFlyAnimBase::Dispose() {
    IsPlaying = false;
    mRoutines.StopAll();
    mUsing.clear();
}

// The lower left corner of the box around both points, with z dropped: (1, 5) and (4, 2) give (1,
// 2).
glm::vec3 RewardFlyAnimBase::CornerOf(const glm::vec3& pA, const glm::vec3& pB) {
    return {glm::min(glm::vec2(pA), glm::vec2(pB)), 0};
}

// Pos counts in world lengths, not in parts of the way. From (0, 0) to (4, 0) a Pos of (1, 2)
// gives the base (1, 2). With a reach of (4, 2) and a Ratio of (0.5, 0.25) the result then lies up
// to 2 to either side of it and up to 0.5 above or below.
glm::vec3 RewardFlyAnimBase::GetRandomCtrlPoint(const RewardCtrlPoint& pConfig, const glm::vec3& pCtrl,
                                                const glm::vec3& pBegin, const glm::vec3& pTarget,
                                                const glm::vec2& pReach) {
    glm::vec2 base = pCtrl;
    if (!pConfig.AutoRandom) {
        const glm::vec2 way = pTarget - pBegin;
        // A way without length can't be normalized; the base is then the beginning itself.
        const glm::vec2 along = glm::length(way) > 1e-5f ? glm::normalize(way) : glm::vec2(0);
        // The side is chosen by the direction, so that a positive Pos.y bends flights to the left
        // and to the right both upwards: (1, 0) and (-1, 0) each give (0, 1).
        const glm::vec2 across = along.x < 0 ? glm::vec2(along.y, -along.x) : glm::vec2(-along.y, along.x);  // upwards
        base = glm::vec2(pBegin) + along * pConfig.Pos.x + across * pConfig.Pos.y;
    }
    // The reach is negative for a flight to the left or down, and the ranges below need their
    // lower bound first.
    const glm::vec2 reach = glm::abs(pReach);
    const float x = Random::Range(-reach.x, reach.x);
    const float y = Random::Range(-reach.y, reach.y);
    return {base + glm::vec2(x, y) * pConfig.Ratio, 0};
}

// The view belongs to mUsing, and the returned pointer is only borrowed. It outlasts growth of the
// list, but not Dispose(). Null when no view could be made, which callers have to check.
RewardItemViewBase* RewardFlyAnimBase::SpawnRewardItemView(const std::string& pSprite, const glm::vec3& pPosition,
                                                           int pOrder) {
    auto view = CreateRewardItemView(mCfg, pSprite,
                                     {.Parent = mRewardItemParent,
                                      .UseParentPositionSpace = mRewardItemParent != nullptr,
                                      .BottomLayer = BottomLayer});
    if (!view) {
        return nullptr;
    }
    view->OnSpawn();
    if (mCfg.ItemType == RewardItemType::FlyNode) {
        // Listeners get the view before its order, position and rotation are set, so what they
        // change of these is overwritten below.
        OnRewardItemGenerateEvent(*view);
    }
    view->SetOrderInLayer(pOrder);
    view->SetPos(pPosition);
    view->SetRotation({0, 0, Random::Range(mCfg.RandomGenerateRotationRange.x, mCfg.RandomGenerateRotationRange.y)});
    view->TransToUIIfNeed();
    view->PlayFrameAnim(mCfg.FrameAnimTime, true, true);
    return mUsing.emplace_back(std::move(view)).get();
}

RewardItemViewBase* RewardFlyAnimBase::SpawnItem(const glm::vec3& pPosition, int pOrder) {
    RewardItemViewBase* view = SpawnRewardItemView(mCfg.SpriteAddress, pPosition, pOrder);
    if (view && !mCfg.GenerateItemEffectAddress.empty()) {
        view->GenerateItemEffect(mCfg.GenerateItemEffectAddress);
    }
    return view;
}

// A view that isn't in the list is left alone.
void RewardFlyAnimBase::DespawnRewardItemView(RewardItemViewBase& pView) {
    const auto found = std::ranges::find(mUsing, &pView, &std::unique_ptr<RewardItemViewBase>::get);
    if (found != mUsing.end()) {
        pView.Reset();
        // Ownership moves out before the erase, which would otherwise destroy the view at once.
        // Like this pView stays valid until the next update.
        mPrepare2Remove.push_back(std::move(*found));
        mUsing.erase(found);
    }
}

// pOrigin is the common starting point and pBegin the scattered one of this thing. Corner and
// reach are measured from the origin, so all things of a flight draw their control points from
// ranges of the same size. From (0, 0) to (4, 6) with a Ratio of 0.5 that is up to 3 vertically
// and 2 horizontally.
RewardItemViewBase::Flight RewardFlyAnimBase::FlightOf(const glm::vec3& pOrigin, const glm::vec3& pBegin,
                                                       const glm::vec3& pTarget) const {
    return {.Duration = mCfg.FlyTime,
            .Begin = pBegin,
            .End = pTarget,
            .Ctrl = GetRandomCtrlPoint(mCfg.CtrlPoint, CornerOf(pOrigin, pTarget), pBegin, pTarget, pTarget - pOrigin),
            .Move = mCfg.FlyAnimMoveCurve,
            .Scale = mCfg.FlyAnimScaleCurve,
            .UISacleEffectFactor = mCfg.UISacleEffectFactor};
}

Task<> RewardFlyAnimBase::Fly(RewardItemViewBase& pView, RewardItemViewBase::Flight pFlight) const {
    if (!mCfg.CirculationItemTrailingEffectAddress.empty()) {
        pView.ItemTrailingEffect(mCfg.CirculationItemTrailingEffectAddress);
    }
    co_await pView.PlayFlyAnimAsync(std::move(pFlight));
}

// The first is told by its index, the last by the number that have landed, so things may land in
// any order. Of three, the third to land raises the finish event, whichever index it has.
void RewardFlyAnimBase::Arrive(RewardItemViewBase& pView, int pIndex, const glm::vec3& pTarget) {
    DespawnRewardItemView(pView);
    ++mArrivedCount;
    if (pIndex == 0) {
        OnFirstRewardItemArrivedEvent(pTarget);
    }
    if (mCfg.playVibrateTimeType == RewardFlyAnimPlayVibrateType::EveryTime ||
        (mCfg.playVibrateTimeType == RewardFlyAnimPlayVibrateType::OnlyOnFirstArrived && pIndex == 0)) {
        Vibrate();
    }
    OnRewardItemArrivedEvent(pTarget);
    if (mArrivedCount == mGenerateCount) {
        OnRewardItemAnimFinishEvent(pTarget);
    }
}

void RewardFlyAnimBase::Vibrate() const {
    Feedback::Get().PlayVibrate(mCfg.playVibrateType);
}

void RewardFlyAnimBase::Begin(int pGenerateCount) {
    IsPlaying = true;
    mGenerateCount = pGenerateCount;
    mArrivedCount = 0;
}

void RewardFlyAnimBase::End(const std::function<void()>& pCompleted) {
    // Despawning takes the view out of mUsing, which is what ends this loop.
    while (!mUsing.empty()) {
        DespawnRewardItemView(*mUsing.back());
    }
    // The listener is called before Destroy(), so that it comes ahead of the callbacks that
    // Dispose() makes.
    Engine::Call(pCompleted);
    if (mIsAutoDestroy) {
        RewardAnimController::Instance().Destroy(*this);
    }
}

// The text destroys itself when it has risen; the returned pointer matters for a delayed one,
// which stands still until PlayRewardTextAnim() is called on it.
std::shared_ptr<RewardFloatingTextAnim> RewardFlyAnimBase::ShowText(RewardFloatingTextAnimType pType,
                                                                    const std::string& pText,
                                                                    const glm::vec3& pPosition, bool pIsDelay) const {
    auto text = RewardAnimController::Instance().CreateRewardFloatingTextAnim(pType);
    text->BottomLayer = BottomLayer;
    text->TextMat = mCfg.TextMatAddress;
    text->FontSize = mCfg.TextFontSize;
    text->UseUIText = mCfg.useUIText;
    text->Parent = mRewardItemParent;
    text->SetAutoDestroy();
    const glm::vec3& shift = mCfg.TextStartPosModify;
    // The depth comes from the shift alone, not from the position. As for the order, 100 for the
    // things and 5 for the text give 106.
    text->ProcessAnim(pText, {pPosition.x + shift.x, pPosition.y + shift.y, shift.z},
                      mCfg.OrderInLayer + mCfg.TextAnimOrderInLayer + 1, {}, pIsDelay);
    return text;
}

// ---- The single flight

void RewardFlyAnim::ProcessAnim(Run pRun) {
    mRoutines.Start(RewardItemsFlyAsync(std::move(pRun)));
}

// Only a run that has a target waits for DelayTime. If the target is gone after the wait, the
// flight ends without Started or Completed being called. A run that never had one flies to
// TargetPos as given.
Task<> RewardFlyAnim::RewardItemsFlyAsync(Run pRun) {
    if (pRun.Target && mCfg.DelayTime > ShortestWait) {
        co_await Engine::Seconds(mCfg.DelayTime);
        if (!pRun.Target) {
            End({});
            co_return;
        }
    }
    // A TargetPos within 0.00001 of the origin counts as not given. The target's place is read
    // once here, so things don't follow it when it moves later.
    if (pRun.Target && glm::length2(pRun.TargetPos) < 1e-10f) {
        pRun.TargetPos = pRun.Target->Position();
    }
    // The counts are set before Started is called. Of a reward of 50 that is modified to 8, eight
    // things fly while the text says "+ 50".
    Begin(ModifyCount(pRun.Count));
    LogicCount = pRun.Count;
    Engine::Call(pRun.Started);
    if (mCfg.TextAnimPlayPosType == 0 && !mCfg.SyncTextWithItemAppear) {
        ShowTextAt(pRun.BeginPos);
    }
    std::vector<Task<>> items;
    for (int i = 0; i < mGenerateCount; ++i) {
        // The task is kept for WhenAll() below, so the launches overlap instead of waiting for
        // each other. Five things with an interval of 0.1 set off at 0, 0.1, 0.2, 0.3 and 0.4
        // seconds.
        items.push_back(RewardItemFlyAsync(i, pRun.BeginPos, pRun.TargetPos));
        // A listener of the begin event may have disposed the flight during the launch.
        if (!IsPlaying) {
            co_return;
        }
        co_await Engine::Seconds(mCfg.GenerateIntervalTime);
    }
    co_await Engine::WhenAll(std::move(items));
    if (IsPlaying) {
        if (mCfg.TextAnimPlayPosType == 1) {
            ShowTextAt(pRun.TargetPos);
        }
        End(pRun.Completed);
    }
}

void RewardFlyAnim::ShowTextAt(const glm::vec3& pPosition) const {
    if (mCfg.UseTextAnim) {
        ShowText(mCfg.TextAnimType, "+ " + std::to_string(LogicCount), pPosition, false);
    }
}

// With a radius of 2, 20 percent at first and 30 more after every 3 things, indices 0 to 2 get
// 0.4, 3 to 5 get 1, 6 to 8 get 1.6, and from 9 on the full 2 is the limit. An interval of zero or
// less means the full radius from the start, and keeps the division below from being by zero.
float RewardFlyAnim::ScatterRadius(int pIndex) const {
    const float radius = mCfg.RandomGenerateRadius;
    if (mCfg.RadiusExpandInterval <= 0) {
        return radius;
    }
    const auto steps = static_cast<float>(pIndex / mCfg.RadiusExpandInterval);
    return std::min(radius, radius * (mCfg.RadiusInitialPercent + mCfg.RadiusExpandPercent * steps) / 100);
}

Task<> RewardFlyAnim::RewardItemFlyAsync(int pIndex, glm::vec3 pBegin, glm::vec3 pTarget) {
    // Listeners get the common starting point, not the scattered one, and may end the flight;
    // hence the look at IsPlaying before anything is spawned.
    OnRewardItemBeginEvent(pBegin);
    const glm::vec3 begin = GetRandomPos(pBegin, ScatterRadius(pIndex));
    RewardItemViewBase* view = IsPlaying ? SpawnItem(begin, mCfg.OrderInLayer - pIndex) : nullptr;
    if (!view) {
        co_return;
    }
    if (pIndex == 0 && mCfg.SyncTextWithItemAppear && mCfg.TextAnimPlayPosType == 0) {
        ShowTextAt(pBegin);
    }
    // Both animations are started before either is awaited, so they run side by side and the
    // longer one decides when the thing may go on. A task that was never started counts as done.
    Task<bool> fade, scale;
    if (mCfg.IsOpenFadeInAnim && mCfg.FadeInAnimTime > ShortestWait) {
        fade = view->PlayFadeInAnimAsync(mCfg.FadeInAnimTime, mCfg.FadeInAnimCurve);
    }
    if (mCfg.IsOpenGenerateScaleAnim) {
        scale = view->PlayScaleAnimAsync(mCfg.GenerateScaleAnimTime, mCfg.GenerateAnimScaleCurve);
    }
    if (!fade.Done()) {
        co_await fade;
    }
    if (!scale.Done()) {
        co_await scale;
    }
    if (mCfg.DelayFlyTime > ShortestWait) {
        co_await Engine::Seconds(mCfg.DelayFlyTime);
    }
    // After a Dispose() during the waits the view is gone, so it must not be touched.
    if (!IsPlaying) {
        co_return;
    }
    RewardItemViewBase::Flight flight = FlightOf(pBegin, begin, pTarget);
    if (mCfg.UseSecondCtrlPoint) {
        flight.Ctrl2 = begin + glm::vec3(mCfg.SecondCtrlPointOffset, 0);
    }
    co_await Fly(*view, std::move(flight));
    if (IsPlaying) {
        Arrive(*view, pIndex, pTarget);
    }
}

// The views are gone before the callbacks run. Each callback is taken out of its member before it
// is called, so a second Dispose(), even from within the callback, doesn't call it again. The end
// count is asked for before the end is told.
void RewardFlyAnim::Dispose() {
    RewardFlyAnimBase::Dispose();
    if (const auto count = std::exchange(GetEndCountFunc, nullptr)) {
        count();
    }
    if (const auto end = std::exchange(EndCallBack, nullptr)) {
        end();
    }
}

// ---- The doubled flight

void RewardDoubleFlyAnim::SetDoubleTexts(const std::string& pBefore, const std::string& pAfter) {
    mBeforeDoubleText = pBefore;
    mAfterDoubleText = pAfter;
}

void RewardDoubleFlyAnim::ProcessAnim(Run pRun) {
    mRoutines.Start(RewardItemsFlyAsync(std::move(pRun)));
}

Task<> RewardDoubleFlyAnim::RewardItemsFlyAsync(Run pRun) {
    if (mCfg.DelayTime > ShortestWait) {
        co_await Engine::Seconds(mCfg.DelayTime);
    }
    // All three places are needed here, and any may vanish during the delay. The flight then ends
    // without calling Started or Completed.
    if (!pRun.Target || !pRun.BeginPos || !pRun.DoubleBeginPos) {
        End({});
        co_return;
    }
    LogicCount = 2 * pRun.Count;
    // A reward of 3 sends 6 things, but only 3 when they carry their own text, in both cases
    // before the modifiers apply.
    Begin(ModifyCount(mCfg.ItemType == RewardItemType::SpriteWithText ? pRun.Count : LogicCount));
    mOrderInLayer = mCfg.OrderInLayer;
    Engine::Call(pRun.Started);
    if (mCfg.UseTextAnim && pRun.BeginPos) {
        // The text shows the single amount and stands still. OnDoubled() rewrites it and lets it
        // rise: "+10" becomes "+ 20".
        mFloatingText = ShowText(RewardFloatingTextAnimType::DoubleItemFlyReward, "+" + std::to_string(pRun.Count),
                                 pRun.BeginPos->Position(), true);
    }
    // Setting a text for before the doubling makes the doubling depend on mIsDouble; without such
    // a text it takes place regardless.
    const bool isDoubled = mBeforeDoubleText.empty() || mIsDouble;
    Task<> doubling;
    if (isDoubled) {
        doubling = RewardDoubleItemFlyAsync(pRun);
    }
    // Doubled things set off at twice the interval, 0.2 seconds apart instead of 0.1.
    const float interval = (isDoubled ? 2 : 1) * mCfg.GenerateIntervalTime;
    std::vector<Task<>> items;
    for (int i = 0; i < mGenerateCount; ++i) {
        items.push_back(RewardItemFlyAsync(i, pRun, isDoubled));
        if (!IsPlaying) {
            co_return;
        }
        co_await Engine::Seconds(interval);
    }
    if (!doubling.Done()) {
        co_await doubling;
    }
    co_await Engine::WhenAll(std::move(items));
    if (IsPlaying) {
        // This removes a text that is still standing because nothing was doubled. One that
        // OnDoubled() released is no longer held here and rises to its end.
        DestroyText();
        End(pRun.Completed);
    }
}

/// A listener may end the flight, and with that the run that pRun is a copy of.
Task<> RewardDoubleFlyAnim::RewardDoubleItemFlyAsync(Run pRun) {
    OnRewardItemBeginEvent(pRun.DoubleBeginPos->Position());
    constexpr const char* UsualSprite = "sprite_ui_fanbei_right_icon";
    // What doubles the reward starts 1.5 to the left or right of its place, and its order puts it
    // above the things: 100 with 5 things gives 106.
    const glm::vec3 begin = pRun.DoubleBeginPos->Position() + glm::vec3(mCfg.IsLeft ? -1.5f : 1.5f, 0, 0);
    RewardItemViewBase* view =
        SpawnRewardItemView(mCfg.DoubleSpriteAddress.empty() ? UsualSprite : mCfg.DoubleSpriteAddress, begin,
                            mOrderInLayer + mGenerateCount + 1);
    if (view && mCfg.DoubleItemDelayFlyTime > ShortestWait) {
        co_await Engine::Seconds(mCfg.DoubleItemDelayFlyTime);
    }
    if (view && IsPlaying && pRun.BeginPos) {
        // The text was shifted by the same amount, so the flight ends where the text begins.
        const glm::vec3 end = pRun.BeginPos->Position() + (mCfg.UseTextAnim ? mCfg.TextStartPosModify : glm::vec3(0));
        const Engine::Curve& move = mCfg.DoubleItemFlyAnimMoveCurve;
        RewardItemViewBase::Flight flight = {
            .Duration = mCfg.FlyTime,
            .Begin = begin,
            .End = end,
            .Ctrl = GetRandomCtrlPoint(mCfg.DoubleCtrlPoint, CornerOf(begin, end), begin, end, CornerOf(begin, end)),
            .Move = move.Empty() ? mCfg.FlyAnimMoveCurve : move,
            .Scale = mCfg.DoubleItemFlyAnimScaleCurve,
            .UISacleEffectFactor = mCfg.UISacleEffectFactor};
        co_await view->PlayFlyAnimAsync(std::move(flight));
        if (IsPlaying) {
            if (mCfg.playVibrateTimeType == RewardFlyAnimPlayVibrateType::EveryTime) {
                Vibrate();
            }
            OnFirstRewardDoubleItemArrivedEvent(end);
        }
    }
    // Reached also when no view could be made or the starting place has vanished, so the amount
    // shown is doubled even without the flight. After Dispose() both texts are null and nothing
    // changes.
    OnDoubled(2 * pRun.Count);
}

void RewardDoubleFlyAnim::OnDoubled(int pCount) {
    if (mFloatingText) {
        mFloatingText->SetText("+ " + std::to_string(pCount));
        mFloatingText->SetTextMaterial(mCfg.TextDoubleMatAddress);
        // Letting go of the pointer keeps DestroyText() from cutting the text short while it
        // rises; it destroys itself afterwards.
        std::exchange(mFloatingText, nullptr)->PlayRewardTextAnim({});
    }
    if (mDoubleTextItem) {
        mDoubleTextItem->SetDoubleText(mAfterDoubleText);
    }
}

Task<> RewardDoubleFlyAnim::RewardItemFlyAsync(int pIndex, const Run& pRun, bool pIsDoubled) {
    RewardItemViewBase* view = nullptr;
    if (IsPlaying && pRun.BeginPos) {
        // The order falls by one with each thing that is launched, so earlier ones lie on top.
        view = SpawnItem(GetRandomPos(pRun.BeginPos->Position(), mCfg.RandomGenerateRadius), mOrderInLayer--);
    }
    if (!view) {
        co_return;
    }
    auto* textItem = dynamic_cast<RewardItemView_SpriteText*>(view);
    // Only the first thing carries the text that OnDoubled() changes later.
    if (pIndex == 0 && textItem) {
        mDoubleTextItem = textItem;
        textItem->SetText(mBeforeDoubleText);
    }
    if (mCfg.IsOpenGenerateScaleAnim) {
        co_await view->PlayScaleAnimAsync(mCfg.GenerateScaleAnimTime, mCfg.GenerateAnimScaleCurve);
    }
    if (pIsDoubled && mCfg.DelayFlyTime > ShortestWait) {
        // The wait covers the flight of what doubles the reward, plus half a second. A delay of
        // 0.2 and a flight of 0.6 make 1.3 seconds.
        co_await Engine::Seconds(mCfg.DelayFlyTime + mCfg.FlyTime + 0.5f);
    }
    if (!IsPlaying || !pRun.Target) {
        co_return;
    }
    const glm::vec3 begin = view->GetPos();
    // The target is read when the thing sets off, so each flies to where the target is at that
    // moment.
    const glm::vec3 target = pRun.Target->Position();
    const glm::vec3 origin = pRun.BeginPos ? pRun.BeginPos->Position() : begin;
    RewardItemViewBase::Flight flight = FlightOf(origin, begin, target);
    co_await Fly(*view, std::move(flight));
    if (!IsPlaying) {
        co_return;
    }
    // The pointer has to go before Arrive() gives up the view, or OnDoubled() could later write to
    // one that has been freed.
    if (view == mDoubleTextItem) {
        mDoubleTextItem = nullptr;
    }
    Arrive(*view, pIndex, target);
    if (mCfg.ItemDestroyDelayTime > ShortestWait) {
        // The view has already left; this wait only holds back the end of the whole flight.
        co_await Engine::Seconds(mCfg.ItemDestroyDelayTime);
    }
}

void RewardDoubleFlyAnim::DestroyText() {
    if (const auto text = std::exchange(mFloatingText, nullptr)) {
        RewardAnimController::Instance().Destroy(*text);
    }
}

void RewardDoubleFlyAnim::Dispose() {
    // Has to be read first, since the base class clears IsPlaying.
    const bool isUnfinished = IsPlaying && !IsLastItemArrived();
    RewardFlyAnimBase::Dispose();
    mDoubleTextItem = nullptr;
    DestroyText();
    if (isUnfinished) {
        // Whoever waits for the finish event still gets it when the flight is cut short. The zero
        // is no real place of arrival.
        OnRewardItemAnimFinishEvent(glm::vec3(0));
    }
}

}  // namespace Tolvar::Eliminate
