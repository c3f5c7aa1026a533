/*
 * Plays three showings of the won coins as coroutines, and has a step that clears the board. One
 * sends a coin for each remaining move to a stack, which then flies to the girl; one empties two
 * counters into her count; one bursts her coins apart and sends them to the player's counter. Each
 * coroutine is run by a Flights, which owns the routines, flying coins and spawned objects, and
 * whose destructor sets the final numbers and states. A skipped showing therefore leaves the same
 * totals as one played to its end. The factories at the bottom wrap all this as nodes for the
 * behaviour tree.
 */
#include "presentation/level_success/OtherForms.h"

#include "board/pipeline/EcsController.h"
#include "board/rules/BezierCurveUtil.h"
#include "board/rules/HintApi.h"
#include "board/rules/MatchApi.h"
#include "board/rules/RewardApi.h"
#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/ui/Graphics.h"
#include "framework/core/ZelDriver.h"
#include "ids/SoundIds.h"
#include "lua/LuaMgr.h"
#include "presentation/level_success/LSAgent.h"
#include "presentation/level_success/LSBT.h"
#include "presentation/rewards/CollectCoinAnim.h"
#include "presentation/rewards/LevelRewardView.h"
#include "presentation/rewards/Parts.h"
#include "presentation/rewards/RewardAnimController.h"
#include "presentation/rewards/UICoinView.h"
#include "presentation/ui_effects/UIEffectApi.h"
#include "presentation/ui_effects/UIEffectPool.h"
#include "resources/IResService.h"
#include "ui/widgets/CustomScaleAnimComp.h"

#include <algorithm>
#include <cmath>

using BT::NodePtr;
using Engine::SceneObject;
using Engine::Task;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::LevelSuccess {
namespace {

// Labels are looked up by name and may be missing; a null one is skipped, so callers need no check
// of their own.
void Write(Engine::Label* pLabel, int pNumber) {
    if (pLabel) {
        pLabel->SetText(std::to_string(pNumber));
    }
}

/// A form's run, the coins that fly in it, and all that goes on with them until it ends, or the player skips.
struct Flights {
    // Starting the run hands out a reference to this object, which is why it can't be copied.
    Flights(LSAgent& pAgent, Task<> (*pRun)(Flights&)) : Agent(pAgent), mRun(Routines.Start(pRun(*this))) {}
    Flights(const Flights&) = delete;
    // Puts the end result in place however the step ended. The routines stop first, because they
    // still use the objects released after them. The real total is then set to the predicted one
    // and the girl's final count is written, since a skip can come in the middle of counting. Both
    // states are set even when nothing was flown, so whatever checks them isn't left waiting.
    ~Flights() {
        Routines.StopAll();
        for (SceneObject* object : Objects) {
            ZelDriver::GlobalResSvc->ReleaseInstance(object);
        }
        Agent.TotalCoinCount_Really = Agent.TotalCoinCount_Predict;
        Write(Agent.TextGirlCoin(), Agent.GirlCoinCountEnd());
        Agent.SetStepCountText(0);
        Agent.Game.Board.AllowLogicFrameLoop = false;
        Agent.GetSelfState().Set(BT::EState::TriggerBoardPropCompleted, true);
        Agent.GetSelfState().Set(BT::EState::LevelSuccessCoinStackFlyCompleted, true);
    }
    // Coins that are still flying don't hold the step open; only the main coroutine or a skip
    // decides.
    bool IsOver(float) const { return !Routines.IsRunning(mRun) || Agent.IsSkipped(); }

    LSAgent& Agent;
    std::vector<std::unique_ptr<CollectCoinAnim>> Coins;
    std::vector<Engine::Handle<SceneObject>> Objects;
    Engine::Routines Routines;  // end before what they use

    // Gives null, and records nothing, when the parent node is missing or the template gives no
    // object, so callers must allow for that. What it does give belongs to this Flights and is
    // released by the destructor.
    SceneObject* Spawn(const std::string& pTemplate, const glm::vec3& pPosition) {
        SceneObject* parent = Agent.Node("Tra_Success");
        SceneObject* object = parent ? ZelDriver::GlobalResSvc->Instantiate(pTemplate, {.Parent = parent}) : nullptr;
        if (object) {
            object->SetPosition(pPosition);
            Objects.push_back(object);
        }
        return object;
    }
    // A missing node counts as the origin, so a flight still has a place to begin.
    glm::vec3 PlaceOf(const std::string& pPath) const {
        const SceneObject* node = Agent.Node(pPath);
        return node ? node->Position() : glm::vec3(0);
    }
    // The control point is the middle of the way plus the offset: from (0, 0) to (4, 2) with an
    // offset of (1, 3) it is (3, 4). A single coin starts exactly at pBegin; only several are
    // scattered. The animation stays in Coins until this Flights ends, and pArrived may be empty.
    void Fly(int pCount, const glm::vec3& pBegin, const glm::vec3& pEnd, std::function<void()> pArrived) {
        const CoinFlightConfig& config = Agent.Config.CoinFlight;
        CollectCoinAnimParam param = {.GenerateCoinCount = pCount,
                                      .OrderInLayer = LSAgent::CoinSortOrder,
                                      .BeginPos = pBegin,
                                      .RandomGenerateRadius = pCount > 1 ? config.RandomRadius : 0,
                                      .CtrlPos = (pBegin + pEnd) * 0.5f + glm::vec3(config.CtrlPosOffset, 0),
                                      .TargetPos = pEnd,
                                      .GenerateIntervalTime = config.IntervalTime,
                                      .CoinFlyTime = config.FlyTime,
                                      .CoinRotateAnimTime = config.RotateAnimTime,
                                      .FlyAnimScaleCurve = config.ScaleCurve,
                                      .FlyAnimMoveCurve = config.MoveCurve};
        auto& coins = Coins.emplace_back(std::make_unique<CollectCoinAnim>(std::move(param)));
        coins->OnCoinArrived = std::move(pArrived);
        coins->ProcessAnim({});
    }
    // Rounds the share of the difference, not of the total: from 100 to 150 at half the time it
    // writes 125.
    Task<> CountGirlCoin(int pFrom, int pTo, float pSeconds) {
        const std::function<void(float)> step = [this, pFrom, pTo](float pShare) {
            Write(Agent.TextGirlCoin(), pFrom + static_cast<int>(std::lrint(static_cast<float>(pTo - pFrom) * pShare)));
        };
        co_await Engine::Over(pSeconds, step);
    }

private:
    // Declared last because its initializer needs Routines, and gives the run access to every
    // member above.
    int mRun;
};

// ---- The stack

/// Grows with each coin that lands on it.
struct CoinStack {
    const CoinStackConfig& Config;
    Engine::Handle<SceneObject> Node;
    Engine::Label* Text;
    const SceneObject* Picture;
    int Count = 0;
    int BeHitCount = 0;
    int Bump = 0;

    Task<> Show() {
        const std::function<void(float)> step = [this](float pShare) {
            Node->SetLocalScale(Config.ShowScaleCurve.Evaluate(pShare, pShare));
        };
        co_await Engine::Over(Config.ShowTime, step);
    }
    // Count takes the whole amount at once, and only the text runs after it. A hit that is cut
    // short by the next one therefore loses no coins: the next starts from the full former count.
    // Strength grows with the number of hits, not with their worth: with BeHitMaxCount 5 the third
    // hit has 0.6, and from the fifth on it stays 1.
    Task<> BeHit(int pAdd) {
        const int from = Count;
        Count += pAdd;
        ++BeHitCount;
        const float strength =
            std::min(static_cast<float>(BeHitCount) / static_cast<float>(std::max(Config.BeHitMaxCount, 1)), 1.0f);
        Eliminate::UIEffectApi::PlayCoinBomb(*Picture, LSAgent::CoinSortOrder);
        const std::function<void(float)> step = [this, from, pAdd, strength](float pShare) {
            Node->SetLocalScale(Config.HitScaleCurve.Evaluate(pShare, 1) * Config.HitScaleCurve2.Evaluate(strength, 1));
            const float lift = Config.HitMoveCurve.Evaluate(pShare) * Config.HitMoveDisYCurve.Evaluate(strength);
            Node->SetLocalPosition({0, lift, 0});
            Write(Text, from + static_cast<int>(std::lrint(static_cast<float>(pAdd) * pShare)));
        };
        co_await Engine::Over(Config.HitTime, step);
    }
    // Starts from the place and size the last hit left, so there is no jump. No hit may run
    // meanwhile, as it would set the same node's place and scale. Only x is read, since the scale
    // is the same on all axes here.
    Task<> Fly(glm::vec3 pTarget) {
        const glm::vec3 begin = Node->Position();
        const glm::vec3 ctrl = (begin + pTarget) * 0.5f + glm::vec3(Config.FlyCtrlOffset, 0);
        const float size = Node->LocalScale().x;
        const std::function<void(float)> step = [&](float pShare) {
            const float way = Config.FlyMoveCurve.Evaluate(pShare, pShare);
            Node->SetPosition(Eliminate::BezierCurveUtil::GetBezier2Pos(way, begin, ctrl, pTarget));
            Node->SetLocalScale(size * Config.FlyScaleCurve.Evaluate(pShare, 1));
        };
        co_await Engine::Over(Config.FlyTime, step);
        Node->SetActive(false);
    }
};

// With no remaining moves, or a template without "node", it ends at once, and the destructor of
// Flights still writes the final count.
Task<> RunMovesToCoinStack(Flights& pFlights) {
    LSAgent& agent = pFlights.Agent;
    const CoinStackConfig& config = agent.Config.CoinStack;
    const glm::vec3 place = pFlights.PlaceOf("Tra_Success") + glm::vec3(config.Position, 0);
    SceneObject* object = agent.RemainStep > 0 ? pFlights.Spawn(config.TemplatePath, place) : nullptr;
    SceneObject* node = object ? object->Find("node") : nullptr;
    if (!node) {
        co_return;
    }
    CoinStack stack = {config, node, node->Find<Engine::Label>("txt"), node->Find("img")};
    Write(stack.Text, 0);
    pFlights.Routines.Start(stack.Show());
    const glm::vec3 begin = pFlights.PlaceOf(agent.Config.StepToProp.GenerateBeginNodePath);
    for (int move = 1; move <= agent.RemainStep; ++move) {
        agent.SetStepCountText(agent.RemainStep - move);
        const int worth = agent.Steps.Of(move);
        // One number picks both sounds of a coin, so its landing matches its appearance.
        const int sound = Engine::Random::Range(0, 3);
        agent.Env().AudioApi->PlaySound(Sound::CoinAppear_01 + sound);
        auto text = Eliminate::RewardAnimController::Instance().CreateRewardFloatingTextAnim(
            Eliminate::RewardFloatingTextAnimType::Step2CashInLevelSuccess);
        text->SetAutoDestroy();
        text->ProcessAnim("+" + std::to_string(worth), begin, LSAgent::CoinSortOrder + 1);
        // worth and sound are captured by value because they belong to this turn of the loop,
        // which is over when the coin lands; the stack lives in the coroutine's frame. The former
        // bump is stopped so that two never move the node at once.
        pFlights.Fly(1, begin, place, [&, worth, sound] {
            agent.Env().AudioApi->PlaySound(Sound::CoinCollected_01 + sound);
            pFlights.Routines.Stop(stack.Bump);
            stack.Bump = pFlights.Routines.Start(stack.BeHit(worth));
        });
        // With IntervalTimeMaxRemainStep 20 the fifth move reads the curve at 0.25, and from the
        // twentieth on it is read at 1.
        const float share =
            static_cast<float>(move) / static_cast<float>(std::max(config.IntervalTimeMaxRemainStep, 1));
        co_await Engine::Seconds(config.IntervalTimeCurve.Evaluate(std::min(share, 1.0f)));
    }
    // Gives the last coin time to land before the stack's total is used.
    co_await Engine::Seconds(agent.Config.CoinFlight.FlyTime + 0.1f);
    // Without the girl's label the stack's own root is the target, so girl is never null below.
    const SceneObject* girl = agent.TextGirlCoin() ? &agent.TextGirlCoin()->Owner() : object;
    // The last bump may have stopped partway through its numbers, so the full count is written
    // before the stack leaves.
    pFlights.Routines.Stop(stack.Bump);
    Write(stack.Text, stack.Count);
    SceneObject* trail =
        Eliminate::UIEffectPool::Spawn(config.TrailTemplatePath, node, {.AddOrder = LSAgent::CoinSortOrder - 1});
    pFlights.Objects.insert(pFlights.Objects.begin(), trail);  // it goes back before what it is in
    co_await stack.Fly(girl->Position());
    // One burst for each move, but no more than eight, all in the same frame: 3 moves give 3, 20
    // give 8.
    for (int i = 0; i < std::min(agent.RemainStep, 8); ++i) {
        Eliminate::UIEffectApi::PlayCoinBomb(*girl, LSAgent::CoinSortOrder);
    }
    agent.Env().AudioApi->PlaySound(Sound::CoinBombHit);
    co_await pFlights.CountGirlCoin(agent.InitialCoinCount, agent.GirlCoinCountEnd(), config.GirlCoinChangeTime);
}

// ---- The counters

/// Counts down to nothing, and then is gone.
Task<> CountDown(SceneObject* pCounter, int pCount, float pSeconds) {
    const Engine::Handle<SceneObject> counter = pCounter;
    const std::function<void(float)> step = [&](float pShare) {
        if (counter) {
            Write(counter->Find<Engine::Label>("Txt_Count"),
                  static_cast<int>(std::lrint(static_cast<float>(pCount) * (1 - pShare))));
        }
    };
    co_await Engine::Over(pSeconds, step);
    if (counter) {
        counter->SetActive(false);
    }
}

// The predicted total is split into the goals' part and the rest, which is the moves' part. The
// coins have no arrival callback, so the girl's count goes by time: it starts one flight time
// after the launch.
Task<> RunCountersToCoins(Flights& pFlights) {
    LSAgent& agent = pFlights.Agent;
    const CoinCountersConfig& config = agent.Config.CoinCounters;
    const int goalCoin = agent.GoalCoin, moveCoin = agent.TotalCoinCount_Predict - goalCoin;
    const auto [moveViews, goalViews] = ShareCoinViews(moveCoin, goalCoin, config.MaxCoinViewCount);
    const glm::vec3 end = agent.TextGirlCoin() ? agent.TextGirlCoin()->Owner().Position() : glm::vec3(0);
    std::vector<Task<>> countDowns;
    for (const auto& [path, coins, views] :
         {std::tuple("Cav_top/Steps", moveCoin, moveViews), std::tuple("Cav_top/Goals", goalCoin, goalViews)}) {
        // A part that is worth nothing gets neither counter nor coins.
        if (coins > 0) {
            const glm::vec3 begin = pFlights.PlaceOf(path) + glm::vec3(config.Offset, 0);
            countDowns.push_back(CountDown(pFlights.Spawn(config.TemplatePath, begin), coins, config.CoinTxtAnimTime));
            pFlights.Fly(views, begin, end, {});
        }
    }
    agent.Env().AudioApi->PlaySound(Sound::CoinAppear);
    co_await Engine::Seconds(agent.Config.CoinFlight.FlyTime);
    co_await pFlights.CountGirlCoin(0, agent.GirlCoinCountEnd(), config.CoinTxtAnimTime);
    co_await Engine::WhenAll(std::move(countDowns));
}

/// Apart from the others first, then straight to the player's coins.
Task<> Burst(const CoinCountersConfig& pConfig, float pRotateAnimTime, glm::vec3 pBegin, glm::vec3 pEnd,
             std::function<void()> pArrived) {
    UICoinView coin;
    coin.SetOrderInLayer(LSAgent::CoinSortOrder);
    coin.OnSpawn();
    coin.Play_RotateAnim(pRotateAnimTime);
    const glm::vec3 apart = GetRandomPos(pBegin, pConfig.CoinBombRadius);
    bool hasArrived = false;
    coin.Play_LineAnim(pBegin, apart, pConfig.BombVelocityCurve,
                       [&] { coin.Play_LineAnim(apart, pEnd, pConfig.FlyVelocityCurve, [&] { hasArrived = true; }); });
    while (!hasArrived) {
        co_await Engine::NextFrame();
        coin.OnEngineUpdate(Engine::Clock::DeltaTime());
    }
    pArrived();
}

// Ends at once without the counter or without coins, which also keeps the division by views below
// from being one by zero.
Task<> RunCoinsToPlayer(Flights& pFlights) {
    LSAgent& agent = pFlights.Agent;
    SceneObject* counter = agent.Node("TopCoin");
    const int coins = agent.GirlCoinCountEnd();
    const int views = std::min(coins, agent.Config.CoinCounters.MaxCoinViewCount);
    if (!counter || views <= 0) {
        co_return;
    }
    // The player's gold is taken to include these coins already, so the counter starts lower by
    // that amount and climbs to it.
    const int final = LuaMgr::LuaDriverEnv.Get<int>("Player.gold").value_or(coins);
    counter->SetActive(true);
    // One below the coins, so that they fly over the counter.
    counter->Get<Engine::Canvas>()->Order = LSAgent::CoinSortOrder - 1;
    auto* text = counter->Find<Engine::Label>("Txt_Count");
    const Engine::Handle<SceneObject> icon = counter->Find("Img_Icon");
    Write(text, final - coins);
    int arrived = 0;
    const std::function<void()> onArrived = [&] {
        ++arrived;
        // Multiplying before dividing makes the last arrival land exactly on the final number.
        // With final 500, 40 coins and 8 views, it starts at 460, shows 475 after the third and
        // 500 after the eighth.
        Write(text, final - coins + coins * arrived / views);
        CustomScaleAnimComp::DoScaleAnim(*icon);
        agent.Env().AudioApi->PlaySound(Sound::CoinCollected);
    };
    const glm::vec3 begin =
        agent.RewardView ? agent.RewardView->GetGoldRewardPosition() : pFlights.PlaceOf("Tra_Success");
    for (int i = 0; i < views; ++i) {
        pFlights.Routines.Start(Burst(agent.Config.CoinCounters, agent.Config.CoinFlight.RotateAnimTime, begin,
                                      icon->Position(), onArrived));
    }
    // The bursts use this frame's locals through onArrived, so the coroutine has to stay until
    // each one has reported.
    Engine::Wait all = Engine::Until([&] { return arrived == views; });
    co_await all;
}

}  // namespace

// Up to pMost coins, each has its own view, which also returns before the division when there are
// none. Beyond that the views are shared by worth and add up to pMost: 30 and 10 with 20 views
// give 15 and 5. A move part above zero keeps at least one: 1 and 99 give 1 and 19, though its
// share of 0.2 rounds to 0.
std::pair<int, int> ShareCoinViews(int pMoveCoin, int pGoalCoin, int pMost) {
    const int all = pMoveCoin + pGoalCoin;
    if (all <= pMost) {
        return {pMoveCoin, pGoalCoin};
    }
    const auto share = static_cast<float>(pMoveCoin) / static_cast<float>(all) * static_cast<float>(pMost);
    const int moves = pMoveCoin < 1 ? 0 : std::max(1, static_cast<int>(std::lrint(share)));
    return {moves, pMost - moves};
}

NodePtr ClearBoard(LSAgent& pAgent) {
    return MakeStep({.Begin = [&pAgent] {
        const Eliminate::EcsEnv& env = pAgent.Env();
        env.RewardApi->ProcessSuccess(pAgent.Config.ClearBoard.LockTime, pAgent.Config.ClearBoard.AnimTime);
        // Asks for the longest lock an int can express, so it doesn't depend on the times given to
        // ProcessSuccess.
        env.MatchApi->LockMatch(std::numeric_limits<int>::max());
    }});
}

// The step's state is a Flights: making it starts the coroutine, IsOver() tells when the step is
// done, and destroying it settles the numbers. The two factories below work the same way.
NodePtr MovesToCoinStack(LSAgent& pAgent) {
    return MakeStep<Flights>(pAgent, &RunMovesToCoinStack);
}
NodePtr CountersToCoins(LSAgent& pAgent) {
    return MakeStep<Flights>(pAgent, &RunCountersToCoins);
}
NodePtr CoinsToPlayer(LSAgent& pAgent) {
    return MakeStep<Flights>(pAgent, &RunCoinsToPlayer);
}

}  // namespace Tolvar::LevelSuccess
