#include "presentation/level_success/TriggerBoardProp.h"

#include "board/model/components/Props.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/LogicApi.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "framework/core/EventIds.h"
#include "framework/core/HConst.h"
#include "framework/events/EventService.h"
#include "presentation/level_success/Flight.h"
#include "presentation/level_success/LSAgent.h"
#include "presentation/rewards/CoinView.h"

#include <algorithm>

using BT::NodeState;
using ZelFramework::EliminateEvent;
using ZelFramework::Value;

namespace Tolvar::LevelSuccess {

using namespace Eliminate;

namespace {

constexpr float CHECK_TIME = 0.5f;
const int CoinGoal = LogicApi::TransformCellType2CellId(CellType::Coin, ColorType::None, 1);

}  // namespace

struct TriggerBoardProp::Coin {
    CoinView View;
    float Delay;  // below 0 once it flies
    RewardItemView::Flight Way;
    bool HasArrived = false;
};

TriggerBoardProp::TriggerBoardProp(LSAgent& pAgent) : mAgent(pAgent), mConfig(pAgent.Config.TriggerBoardProp) {}
TriggerBoardProp::~TriggerBoardProp() = default;

void TriggerBoardProp::OnInitialize(BT::IContext&, BT::IAgent&) {
    auto& events = mAgent.Game.BoardEvents;
    events.Subscribe<&TriggerBoardProp::OnAutoTriggerProp>(EliminateEvent::Eli_AutoTriggerProp, *this);
    events.Subscribe<&TriggerBoardProp::OnEliminateCoin>(EliminateEvent::Eli_EliminateCoin, *this);
    TriggerAllProp();
    mCollectTime = mCheckTime = 0;
}

void TriggerBoardProp::TriggerAllProp() {
    EcsEnv& env = mAgent.Env();
    const auto frames = [&](float pSeconds) { return env.Clock.Time2Frame(HMath::HInt(pSeconds * 1000)).RawInt(); };
    env.Context.Replace<AutoTriggerPropCtrl>({.Enable = true, .DelayTime = frames(mConfig.DelayTriggerTime)});

    std::vector<std::pair<int, Entity*>> cells;
    for (GridPosition place : env.LogicApi->GetGridsInCurBoard(LogicApi::Pieces::Props)) {
        Entity* cell = env.LogicApi->GetGrid(place)->CellIn<Mid>();
        const int priority = mConfig.Priority(cell->Get<Cell>().CellType) * 10'000 + place.Row * 100 - place.Column;
        cells.emplace_back(priority, cell);
    }
    std::ranges::stable_sort(cells, std::greater(), &std::pair<int, Entity*>::first);
    float time = 0;
    for (const auto& [priority, cell] : cells) {
        cell->Replace<DelayTriggerProp>({.TargetFrame = frames(time)});
        time += mConfig.IntervalTime;
        env.FallDownApi->State.IsBoardStable = false;
    }
}

// ---- Coins

void TriggerBoardProp::OnAutoTriggerProp(int, const Value& pProp, const Value& pPlace) {
    const int count = mConfig.RewardCoinCount(pProp.As<CellType>());
    mAgent.PropToCoinCount += count;
    for (int i = 0; i < count; ++i) {
        LaunchCoin(pPlace.As<GridPosition>(), static_cast<float>(i) * mConfig.CoinGenerateIntervalTime);
    }
}

void TriggerBoardProp::OnEliminateCoin(int, const Value&, const Value&) {
    ++mAgent.BoardCoinCount;
    mAgent.AddCoin();
}

void TriggerBoardProp::LaunchCoin(GridPosition pFrom, float pDelay) {
    const float scale = mAgent.PieceScaleInUI();
    const float reach = mConfig.CoinGeneratePosRandomRadius * scale;
    const glm::vec3 scatter = {Engine::Random::Range(-reach, reach), Engine::Random::Range(-reach, reach), 0};
    const glm::vec3 begin = mAgent.BoardToUI(mAgent.PlaceOf(pFrom)) + scatter;
    const Engine::SceneObject* girl = mAgent.Node("Tra_Success/coinend2");

    auto& coin =
        mCoins.emplace_back(new Coin{.View = CoinView(mConfig.CoinTemplateName, mConfig.CoinSpriteNames,
                                                      mConfig.CoinFrameAnimTime, scale, mConfig.CoinTrailTemplateName),
                                     .Delay = pDelay,
                                     .Way = MakeFlight(mConfig.CoinFly, begin, girl ? girl->Position() : begin)});
    coin->View.SetLayer(ZelFramework::HConst::SortingLayer::UI);
    coin->View.SetOrderInLayer(LSAgent::CoinSortOrder);
}

void TriggerBoardProp::OnCoinArrived() {
    mAgent.AddCoin();
    mAgent.Env().AudioApi->PlaySound(Engine::Random::Range(2120, 2123));
    mAgent.Env().ViewApi->RefreshGoal(CoinGoal, -1);
    if (mCollectTime <= 0) {
        PlayGirlAnim(mAgent.GirlAnim().Collecting, true);
    }
    mCollectTime = mConfig.CoinCollectAnimTime;
}

void TriggerBoardProp::PlayGirlAnim(const std::string& pClip, bool pLoop) const {
    if (mAgent.Girl) {
        for (auto* skeleton : mAgent.Girl->GetAllInChildren<Engine::Skeleton>()) {
            skeleton->Play(pClip, pLoop);
        }
    }
}

NodeState TriggerBoardProp::OnUpdate(BT::IContext&, BT::IAgent&) {
    if (mAgent.IsSkipped()) {
        return NodeState::Success;
    }
    const float delta = Engine::Clock::DeltaTime();
    for (const auto& coin : mCoins) {
        if (coin->Delay >= 0 && (coin->Delay -= delta) < 0) {
            coin->View.OnSpawn();
            coin->View.PlayFlyAnim(coin->Way, [this, &coin = *coin] {
                coin.HasArrived = true;
                OnCoinArrived();
            });
            mAgent.Env().AudioApi->PlaySound(Engine::Random::Range(2109, 2112));
        } else {
            coin->View.OnEngineUpdate(delta);
        }
    }
    std::erase_if(mCoins, [](const auto& pCoin) { return pCoin->HasArrived; });
    if (mCollectTime > 0 && (mCollectTime -= delta) <= 0) {
        PlayGirlAnim(mAgent.GirlAnim().Idle, true);
    }

    const bool rests = mCoins.empty() && mAgent.Env().FallDownApi->State.IsBoardStable;
    if (rests && mCheckTime >= CHECK_TIME) {
        mAgent.GetSelfState().Set(BT::EState::TriggerBoardPropCompleted, true);
        return NodeState::Success;
    }
    mCheckTime = rests ? mCheckTime + delta : 0;
    return NodeState::Running;
}

void TriggerBoardProp::OnTerminate(BT::IContext&, BT::IAgent&) {
    mAgent.Game.BoardEvents.UnsubscribeByTarget(this);
    mCoins.clear();
    mAgent.GetSelfState().Set(BT::EState::LevelSuccessCoinStackFlyCompleted, true);
    mAgent.Env().LogicApi->CleanupPunchStrengthTesterSettlementState();
    mAgent.Game.Board.AllowLogicFrameLoop = false;
    mAgent.AdjustRewardCoin();
}

}  // namespace Tolvar::LevelSuccess
