/*
 * Sets off the special pieces left on the board, turns each into flying coins and decides when
 * that is over. The constructor subscribes to the board's events and then marks the pieces with
 * staggered trigger times. When a piece goes off, its event launches coin views, and their arrival
 * adds to the coin count. IsOver has to be polled each frame, because it moves the coins, removes
 * the arrived ones and measures how long everything has been at rest. Both of its endings, skipped
 * or at rest, go through OnAllCompleted.
 */
#include "presentation/level_success/TriggerBoardProp.h"

#include "board/model/BoardEvents.h"
#include "board/model/components/Props.h"
#include "board/pipeline/EcsController.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/kinds/KindRules.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "framework/events/EventService.h"
#include "ids/SoundIds.h"
#include "presentation/level_success/FlyingView.h"
#include "presentation/level_success/LSAgent.h"

#include <algorithm>

using ZelFramework::EliminateEvent;
using ZelFramework::Value;

namespace Tolvar::LevelSuccess {

using namespace Eliminate;

namespace {

// Seconds for which the board and the coins must have been at rest without a break before IsOver
// reports the end.
constexpr float TRIGGER_CHECK_TIME = 0.5f;
constexpr int UnderTheScreensParts = 4990;
const int CoinGoal = CellIdOf(CellType::Coin);

}  // namespace

/// It waits for its turn, flies while it turns, and has reached the girl a little before its flight ends.
class TriggerBoardProp::CoinView : public FlyingView {
public:
    CoinView(const LSAgent& pAgent, const FrameLoop::Frames& pFrames, float pDelay)
        : FlyingView(pAgent.Config.TriggerBoardProp.CoinTemplateName, "skin1",
                     pAgent.Config.TriggerBoardProp.CoinTrailTemplateName,
                     pAgent.PieceScaleInUI() * pAgent.Config.TriggerBoardProp.CoinScale),
          mAgent(pAgent),
          mConfig(pAgent.Config.TriggerBoardProp),
          mDelayTime(pDelay) {
        EndScale = mConfig.CoinEndScale;
        // Without frames mFrames keeps its default, which also avoids a division by zero. One full
        // turn takes CoinFrameAnimTime however many sprites there are: 0.4 s with 8 sprites gives
        // 0.05 s for each.
        if (!pFrames.empty()) {
            mFrames = {.Sprites = pFrames,
                       .IntervalTime = mConfig.CoinFrameAnimTime / static_cast<float>(pFrames.size())};
        }
    }

    glm::vec3 Begin{0}, End{0};
    std::function<void()> OnArrivedGirl;

    // True only in the last NextCoinArrivedTimeThreshold seconds of the flight, and false again
    // once ArriveGirl has cleared the callback.
    bool IsNearGirl() const {
        return mHasBegun && OnArrivedGirl && mTime >= mTotal - mConfig.NextCoinArrivedTimeThreshold;
    }

    void OnEngineUpdate(float pDeltaTime) override {
        // The delay is counted down only until the start. A delay of 0.1 s with updates of 0.04 s
        // starts the flight on the third one. Begin and End are read at that moment, so they must
        // be set before.
        if (!mHasBegun && (mDelayTime -= pDeltaTime) <= 0) {
            mHasBegun = true;
            mTotal = Fly(mConfig.CoinFlyConfig, Begin, End);
            SetOrderInLayer(UnderTheScreensParts);
            mAgent.Env().AudioApi->PlaySound(Sound::CoinAppear_01 + Engine::Random::Range(0, 3));
        } else if (mHasBegun) {
            mTime += pDeltaTime;
            if (Skin()) {
                mFrames.OnEngineUpdate(pDeltaTime, Skin()->Get<Engine::SpriteRenderer>()->Sprite);
            }
            // The arrival is told at a share of the flight time: with a flight of 1 s and a ratio
            // of 0.9 it comes at 0.9 s, while the view flies on.
            if (mTime >= mTotal * mConfig.CoinFlyToGirlTimeRatio) {
                ArriveGirl();
            }
            FlyingView::OnEngineUpdate(pDeltaTime);
        }
    }

private:
    void ArriveGirl() {
        // The callback is emptied before it is called, so the two callers, OnEngineUpdate and
        // OnFlyArrived, together count a coin once.
        if (const auto arrived = std::exchange(OnArrivedGirl, nullptr)) {
            arrived();
        }
    }
    // The coin starts at the low sorting order and is raised once, when it has passed the
    // configured share of its way.
    void OnUpdateProgress(float pProgress) override {
        if (!mIsAboveScreen && pProgress > mConfig.CoinChangeSortingOrderFlyRatio) {
            mIsAboveScreen = true;
            SetOrderInLayer(LSAgent::CoinSortOrder);
        }
    }
    void OnFlyArrived() override {
        ArriveGirl();
        FlyingView::OnFlyArrived();
    }

    const LSAgent& mAgent;
    const TriggerBoardPropConfig& mConfig;
    FrameLoop mFrames;
    float mDelayTime;
    bool mHasBegun = false;
    bool mIsAboveScreen = false;
    float mTime = 0, mTotal = 0;
};

TriggerBoardProp::TriggerBoardProp(LSAgent& pAgent)
    : mAgent(pAgent), mConfig(pAgent.Config.TriggerBoardProp), mGirl(pAgent) {
    for (const std::vector<std::string>& names : mConfig.CoinSpriteNamesGroup) {
        mAtlas.push_back(FrameLoop::Load(names));
    }
    // The handlers must be subscribed before TriggerAllProp, or a piece that goes off would bring
    // no coins.
    auto& events = *mAgent.Game.Level.EventSvc;
    events.Subscribe<&TriggerBoardProp::OnAutoTriggerProp>(EliminateEvent::Eli_AutoTriggerProp, *this);
    events.Subscribe<&TriggerBoardProp::OnEliminateCoin>(EliminateEvent::Eli_EliminateCoin, *this);
    TriggerAllProp();
}

TriggerBoardProp::~TriggerBoardProp() {
    // The event service would otherwise keep handlers bound to a destroyed object.
    mAgent.Game.Level.EventSvc->UnsubscribeByTarget(this);
}

void TriggerBoardProp::TriggerAllProp() {
    EcsEnv& env = mAgent.Env();
    const auto frames = [&](float pSeconds) { return env.Clock.Ticks(HMath::HInt(pSeconds * 1000)); };
    env.Context.Replace<AutoTriggerPropCtrl>({.Enable = true, .DelayTime = frames(mConfig.DelayTriggerTime)});

    std::vector<std::pair<int, Entity*>> cells;
    for (GridPosition place : env.LogicApi->GetGridsInCurBoard(LogicApi::Pieces::Props)) {
        Entity* cell = env.LogicApi->GetGrid(place)->CellIn<Mid>();
        // Sorted from high to low, this puts the kind's priority first, then the higher row, then
        // the lower column. Priority 2 at row 3, column 4 gives 20000 + 300 - 4 = 20296, ahead of
        // column 5 with 20295. The three parts stay apart as long as rows and columns are below
        // 100.
        const int priority =
            mConfig.TriggerPriority(cell->Get<Cell>().CellType) * 10'000 + place.Row * 100 - place.Column;
        cells.emplace_back(priority, cell);
    }
    std::ranges::stable_sort(cells, std::greater(), &std::pair<int, Entity*>::first);
    float time = 0;
    for (const auto& [priority, cell] : cells) {
        cell->Replace<DelayTriggerProp>({.TargetFrame = frames(time)});
        time += mConfig.IntervalTime;
        // Keeps IsOver from counting rest before the pieces have gone off. With no pieces the flag
        // is left as it is.
        env.FallDownApi->State.IsBoardStable = false;
    }
}

// ---- Coins

void TriggerBoardProp::OnAutoTriggerProp(int, const Value& pProp, const Value& pPlace) {
    // The coins of one piece leave one after the other: three coins at an interval of 0.1 s get
    // delays of 0, 0.1 and 0.2 s.
    const int count = mConfig.RewardCoinCount(pProp.As<CellType>());
    mAgent.PropToCoinCount += count;
    for (int i = 0; i < count; ++i) {
        FlyCoin(pPlace.As<GridPosition>(), static_cast<float>(i) * mConfig.CoinGenerateIntervalTime);
    }
}

// Coins eliminated on the board are added at once, without a flying view.
void TriggerBoardProp::OnEliminateCoin(int, const Value&, const Value&) {
    ++mAgent.BoardCoinCount;
    mAgent.AddCoin();
}

void TriggerBoardProp::FlyCoin(GridPosition pFrom, float pDelay) {
    // An index outside the atlas, as when no sprite groups are configured, gives a coin without
    // turning frames.
    const auto turn = static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(mAtlas.size())));
    auto& coin = mCoinViews.emplace_back(
        std::make_unique<CoinView>(mAgent, turn < mAtlas.size() ? mAtlas[turn] : FrameLoop::Frames(), pDelay));
    // Start points are scattered over a square around the cell. A radius of 50 at a piece scale of
    // 0.5 shifts each axis by up to 25.
    const float reach = mConfig.CoinGeneratePosRandomRadius * mAgent.PieceScaleInUI();
    const float x = Engine::Random::Range(-reach, reach);
    const float y = Engine::Random::Range(-reach, reach);
    const Engine::SceneObject* girl = mAgent.Node("Tra_Success/coinend2");
    coin->Begin = mAgent.BoardToUI(mAgent.PlaceOf(pFrom)) + glm::vec3(x, y, 0);
    // Without the target node the coin ends where it began, so it still arrives and is counted.
    coin->End = girl ? girl->Position() : coin->Begin;
    coin->OnArrivedGirl = [this] { OnSingleCoinArrivedGirl(); };
}

void TriggerBoardProp::OnSingleCoinArrivedGirl() {
    mAgent.AddCoin();
    mAgent.Env().AudioApi->PlaySound(Sound::CoinCollected_01 + Engine::Random::Range(0, 3));
    mGirl.OnCoin();
    mAgent.Env().ViewApi->RefreshGoal(CoinGoal, -1);
}

bool TriggerBoardProp::IsOver(float) {
    // A skip ends at once, without waiting for coins in flight, and does not set
    // TriggerBoardPropCompleted.
    if (mAgent.IsSkipped()) {
        OnAllCompleted();
        return true;
    }
    const float delta = Engine::Clock::DeltaTime();
    for (const auto& coin : mCoinViews) {
        coin->OnEngineUpdate(delta);
    }
    // Arrived views are removed only after the loop, since erasing inside it would invalidate the
    // iteration.
    std::erase_if(mCoinViews, [](const auto& pCoin) { return pCoin->HasArrived; });
    mGirl.OnEngineUpdate(delta, std::ranges::any_of(mCoinViews, [](const auto& pCoin) { return pCoin->IsNearGirl(); }));

    const bool rests = mCoinViews.empty() && mAgent.Env().FallDownApi->State.IsBoardStable;
    // The time is compared before this frame is added. With frames of 0.2 s it grows to 0.2, 0.4
    // and 0.6, and the fourth call at rest ends it. A single frame of unrest sets it back to 0.
    if (rests && mCheckTime >= TRIGGER_CHECK_TIME) {
        mAgent.GetSelfState().Set(BT::EState::TriggerBoardPropCompleted, true);
        OnAllCompleted();
        return true;
    }
    mCheckTime = rests ? mCheckTime + delta : 0;
    return false;
}

void TriggerBoardProp::OnAllCompleted() {
    mAgent.GetSelfState().Set(BT::EState::LevelSuccessCoinStackFlyCompleted, true);
    KindRules::Each(&KindRules::CallOff, mAgent.Env());
    mAgent.Game.Board.AllowLogicFrameLoop = false;
    mAgent.AdjustRewardCoin();
}

}  // namespace Tolvar::LevelSuccess
