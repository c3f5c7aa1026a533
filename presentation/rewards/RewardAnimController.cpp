/*
 * Runs reward flights and lets the number on a label rise as their pieces land.
 * PlayRewardCollectAnim creates a flight, enters its pieces in the label's count through
 * ExpectMore, attaches the listeners and then starts it. Flights to the same label share one
 * count, keyed by the label's instance id, so each arrival adds an equal step whichever flight it
 * belongs to. OnEngineUpdate advances the running animations, and Destroy takes them out of the
 * list.
 */
#include "presentation/rewards/RewardAnimController.h"

#include "engine/ui/Graphics.h"
#include "presentation/ui_effects/UIEffectPool.h"
#include "ui/widgets/CustomScaleAnimComp.h"

#include <glm/gtx/norm.hpp>

#include <algorithm>
#include <cmath>

namespace Tolvar::Eliminate {
namespace {

// Rounds to the nearest whole number, halves to the even one by default: steps of 12.5 show 12,
// 25, 38, 50.
void Show(const Engine::Handle<Engine::Label>& pText, double pCount) {
    pText->SetText(std::to_string(std::llrint(pCount)));
}

}  // namespace

void RewardAnimController::OnEngineUpdate() {
    // Animations destroyed since the last update are released only here, so one that is destroyed
    // from within its own callbacks stays alive until they have returned.
    mDestroyed.clear();
    for (size_t i = mCache.size(); i-- > 0;) {
        // If five are listed and the update at index 4 removes three, indices 3 and 2 are skipped
        // and the loop goes on at 1.
        if (i < mCache.size()) {  // several may have gone in one step
            const std::shared_ptr<IRewardAnim> anim = mCache[i];
            anim->OnEngineUpdate();
        }
    }
}

bool RewardAnimController::Destroy(IRewardAnim& pAnim) {
    const auto found = std::ranges::find(mCache, &pAnim, &std::shared_ptr<IRewardAnim>::get);
    const bool isListed = found != mCache.end();
    if (isListed) {
        // Ownership moves to mDestroyed before the erase, which keeps pAnim valid for Dispose. By
        // then it is off the list, so a nested Destroy of it finds nothing to erase.
        mDestroyed.push_back(std::move(*found));
        mCache.erase(found);
    }
    pAnim.Dispose();
    return isListed;
}

void RewardAnimController::DestroyAll() {
    // The end is looked up anew each time because Dispose may itself change the list.
    while (!mCache.empty()) {
        Destroy(*mCache.back());
    }
}

// ---- Counting

bool RewardAnimController::TxtCountCache::IsRunning() const {
    return std::ranges::any_of(Flights, [](const auto& pFlight) {
        const std::shared_ptr<RewardFlyAnim> flight = pFlight.lock();
        return flight && flight->IsPlaying;
    });
}

void RewardAnimController::TxtCountCache::Expect(int pCount, double pRest) {
    // Pieces still in the air are counted with the new ones, and the rest is spread over them all.
    // With 6 pieces left, 6 more expected and 120 to go, each arrival adds 10.
    viewCount += pCount;
    interval = viewCount > 0 ? pRest / viewCount : 0;
}

RewardAnimController::TxtCountCache* RewardAnimController::Find(const Engine::Handle<Engine::Label>& pText) {
    const auto found = pText ? txtCountCache.find(pText->InstanceId()) : txtCountCache.end();
    return found == txtCountCache.end() ? nullptr : &found->second;
}

void RewardAnimController::ExpectMore(const RewardCollectAnimParams& pParams,
                                      const std::shared_ptr<RewardFlyAnim>& pFlight) {
    TxtCountCache& cache = txtCountCache[pParams.Txt->InstanceId()];
    if (cache.IsRunning()) {
        // A flight that joins a running count can raise the goal but not lower it, and its
        // RewardCountFrom is ignored so that the number does not jump back.
        cache.endCount = std::max(cache.endCount, pParams.RewardCountTo);
        const auto rest = static_cast<int>(std::lrint(cache.endCount - cache.curCount));
        cache.Expect(pFlight->ModifyCount(rest), rest);
    } else {
        // No flight is running for this label, so whatever an earlier count left behind is
        // replaced entirely.
        cache = {.curCount = static_cast<double>(pParams.RewardCountFrom), .endCount = pParams.RewardCountTo};
        const int count = pParams.RewardCountTo - pParams.RewardCountFrom;
        cache.Expect(pFlight->ModifyCount(count), count);
    }
    cache.Flights.push_back(pFlight);
    Show(pParams.Txt, std::floor(cache.curCount));
}

std::shared_ptr<RewardFlyAnim> RewardAnimController::PlayRewardCollectAnim(const RewardCollectAnimParams& pParams,
                                                                           const RewardCollectListeners& pListeners,
                                                                           int pBottomLayer) {
    // The flag defers the clearing to the next play, where it has to happen before ExpectMore adds
    // its entry.
    if (std::exchange(clearTxtCountCache, false)) {
        txtCountCache.clear();
    }
    const std::shared_ptr<RewardFlyAnim> flight = CreateRewardFlyAnim(pParams.AnimType);
    if (!flight) {
        return nullptr;
    }
    flight->BottomLayer = pBottomLayer;
    flight->GetEndCountFunc = pListeners.GetEndCount;
    flight->EndCallBack = pListeners.End;
    flight->IsPlaying = true;  // it counts from now on, though it may begin later
    ExpectMore(pParams, flight);

    const auto listen = [](RewardFlyAnimBase::Event& pEvent, const std::function<void(const glm::vec3&)>& pListener) {
        if (pListener) {
            pEvent.Add(pListener);
        }
    };
    // pParams is captured by value because pieces land after this call may have returned.
    flight->OnRewardItemArrivedEvent.Add([this, pParams, pBottomLayer](const glm::vec3& pPosition) {
        AddArriveEffect(pPosition, pParams.AnimType, pBottomLayer);
        // Once the label or its count is gone, a landing piece still gets its effect but changes
        // no number.
        if (TxtCountCache* cache = Find(pParams.Txt)) {
            if (pParams.EndTrans) {
                CustomScaleAnimComp::DoScaleAnim(*pParams.EndTrans);
            }
            cache->curCount += cache->interval;
            --cache->viewCount;
            Show(pParams.Txt, cache->curCount);
        }
    });
    listen(flight->OnRewardItemBeginEvent, pListeners.ItemBegin);
    listen(flight->OnFirstRewardItemArrivedEvent, pListeners.FirstItemArrived);
    listen(flight->OnRewardItemArrivedEvent, pListeners.ItemArrived);

    // The flight is given this callback, so a shared pointer to it in here could keep it alive
    // through itself.
    const auto completed = [this, text = pParams.Txt, flight = std::weak_ptr(flight)] {
        const std::shared_ptr<RewardFlyAnim> self = flight.lock();
        if (const TxtCountCache* cache = Find(text)) {
            // Copied first, because the erase below destroys the entry that cache points to. The
            // entry stays while pieces are still expected.
            const int endCount = cache->endCount;
            if (cache->viewCount < 1) {
                txtCountCache.erase(text->InstanceId());
            }
            // Both functions are taken out before they are called, so neither can run twice.
            // GetEndCountFunc, where set, overrides the computed total.
            const auto count = std::exchange(self->GetEndCountFunc, nullptr);
            Show(text, count ? count() : endCount);
        }
        if (const auto end = std::exchange(self->EndCallBack, nullptr)) {
            end();
        }
    };
    flight->SetAutoDestroy();
    // Comes last, so that listeners and the count are in place even if the flight begins at once.
    flight->ProcessAnim({.Count = pParams.RewardCountTo - pParams.RewardCountFrom,
                         .BeginPos = pParams.BeginPos,
                         .Target = pParams.EndTrans,
                         .TargetPos = pParams.EndPos,
                         .Completed = completed,
                         .Started = pListeners.Begin});
    return flight;
}

void RewardAnimController::AddArriveEffect(const glm::vec3& pPosition, RewardFlyAnimType pType, int pBottomLayer) {
    using enum RewardFlyAnimType;
    const auto kind = [&] {
        switch (pType) {
            case LevelSuccess_CollectCoin:
            case HeartFlyReward: return UIEffect::HeartCollect;
            case LevelRewardKeyInHall:
            case LevelRewardCashInHall:
            case LevelRewardCashInLevel: return UIEffect::CashCollect;
            case AvatarFlyReward: return UIEffect::LevelBtnCollect;
            case CardSplinter: return UIEffect::ActivityCollect;
            // Types without a case of their own get the gold effect.
            default: return UIEffect::GoldCollect;
        }
    };
    UIEffectPool::Play(kind(), {.Position = pPosition, .Order = 4900, .BottomLayer = pBottomLayer});
}

}  // namespace Tolvar::Eliminate
