#include "presentation/rewards/CollectCoinAnim.h"

#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "framework/core/HConst.h"
#include "presentation/rewards/CoinView.h"

using Engine::Task;

namespace Tolvar {

glm::vec3 CollectCoinAnim::GetRandomPos(const glm::vec3& pCenter, float pRadius) {
    const auto [x, y] = Engine::Random::InsideUnitCircle();
    return pCenter + glm::vec3(x, y, 0) * pRadius;
}

void CollectCoinAnim::ProcessAnim(std::function<void()> pCompleted) {
    const auto run = [](CollectCoinAnim& pSelf, std::function<void()> pDone) -> Task<> {
        co_await pSelf.ProcessAnimAsync();
        if (pDone) {
            pDone();
        }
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
    CoinView coin("template_effectui_coin", {}, param.CoinRotateAnimTime);
    const glm::vec3 begin = GetRandomPos(param.BeginPos, param.RandomGenerateRadius);
    coin.SetLayer(ZelFramework::HConst::SortingLayer::UI);
    coin.SetOrderInLayer(param.OrderInLayer);
    coin.OnSpawn();
    coin.SetPos(begin);
    co_await Engine::Seconds(param.DelayFlyTime);
    RewardItemView::Flight flight = {.Duration = param.CoinFlyTime,
                                     .Begin = begin,
                                     .End = param.TargetPos,
                                     .Ctrl = param.CtrlPos,
                                     .Move = param.FlyAnimMoveCurve,
                                     .Scale = param.FlyAnimScaleCurve};
    bool arrived = false;
    coin.PlayFlyAnim(std::move(flight), [&] { arrived = true; });
    while (!arrived) {
        co_await Engine::NextFrame();
        coin.OnEngineUpdate(Engine::Clock::DeltaTime());
    }
    if (OnCoinArrived) {
        OnCoinArrived();
    }
}

}  // namespace Tolvar
