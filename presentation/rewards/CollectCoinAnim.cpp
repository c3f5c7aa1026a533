/*
 * Sends out coins at a fixed interval and finishes once all of them have landed. ProcessAnim runs
 * ProcessAnimAsync as a routine of this object, which makes one CoinFlyAsync task per coin. A coin
 * turns at its place, flies after its delay, and then reports through OnCoinArrived.
 */
#include "presentation/rewards/CollectCoinAnim.h"

#include "engine/async/Wait.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "presentation/rewards/Parts.h"
#include "presentation/rewards/UICoinView.h"

using Engine::Task;

namespace Tolvar {

void CollectCoinAnim::ProcessAnim(std::function<void()> pCompleted) {
    // The lambda captures nothing: the coroutine outlives it, so what it needs comes as
    // parameters, which the coroutine keeps itself.
    const auto run = [](CollectCoinAnim& pSelf, std::function<void()> pDone) -> Task<> {
        co_await pSelf.ProcessAnimAsync();
        Engine::Call(pDone);
    };
    mRoutines.Start(run(*this, std::move(pCompleted)));
}

Task<> CollectCoinAnim::ProcessAnimAsync() {
    std::vector<Task<>> coins;
    for (int i = 0; i < mParam.GenerateCoinCount; ++i) {
        coins.push_back(CoinFlyAsync());
        co_await Engine::Seconds(mParam.GenerateIntervalTime);
    }
    co_await Engine::WhenAll(std::move(coins));
}

Task<> CollectCoinAnim::CoinFlyAsync() {
    const CollectCoinAnimParam param = mParam;  // the next coins may have others
    const RewardItemViewBase::Flight flight = {.Duration = param.CoinFlyTime,
                                               .Begin = GetRandomPos(param.BeginPos, param.RandomGenerateRadius),
                                               .End = param.TargetPos,
                                               .Ctrl = param.CtrlPos,
                                               .Move = param.FlyAnimMoveCurve,
                                               .Scale = param.FlyAnimScaleCurve};
    UICoinView coin;
    coin.SetOrderInLayer(param.OrderInLayer);
    coin.OnSpawn();
    coin.SetPos(flight.Begin);
    coin.Play_RotateAnim(param.CoinRotateAnimTime);
    bool isFlying = false;
    bool hasArrived = false;
    // The coin turns during the wait as well as in flight. isFlying lets the flight start just
    // once, as wait stays below 0 afterwards.
    for (float wait = param.DelayFlyTime; !hasArrived;) {
        co_await Engine::NextFrame();
        wait -= Engine::Clock::DeltaTime();
        coin.OnEngineUpdate(Engine::Clock::DeltaTime());
        if (!isFlying && wait <= 0) {
            isFlying = true;
            coin.PlayFlyAnim(flight, [&] { hasArrived = true; });
        }
    }
    // Read on arrival, so a Reset during the flight silences this coin too.
    Engine::Call(OnCoinArrived);
}

}  // namespace Tolvar
