/*
 * Ties the difficulty's parts to one board and passes events between them. When the level is
 * built, the strategy settles its state first and its index is published after that. When the
 * recorder has completed a move, the same record goes to the strategy and then to the coin
 * adjuster. Either may be absent. The strategy goes first in both cases, so where both set a ratio
 * the coin adjuster's is the later one.
 */
#include "difficulty/DDASystems.h"

#include "difficulty/DDAEvent.h"
#include "ids/GlobalEvent.h"

using ZelFramework::DDAEvent;
using ZelFramework::GlobalEvent;
using ZelFramework::Value;

namespace Tolvar::DynamicDifficultyAdjustment {

// Board keeps references to mEvents and Controller, which the class declares before it; Recorder,
// Strategy and CoinLevels are built from Board and must stay behind it.
DDASystems::DDASystems(Eliminate::EcsEnv& pEnv, ZelFramework::Core::EventService& pBoardEvents,
                       ZelFramework::Core::EventService& pGlobalEvents, ZelFramework::Core::TimerService& pTimers,
                       const DDAConfig& pConfig, DDAGame& pGame, uint32_t pSeed)
    : Controller(pEnv, pBoardEvents, pGame),
      Board{pEnv, pBoardEvents, pGlobalEvents, mEvents, pTimers, pConfig, pGame, Controller},
      Recorder(Board, pSeed),
      Strategy(MakeStrategy(Board)),
      CoinLevels(pConfig.IsAdjustCoinLevel ? std::make_unique<AdjustCoinLevel>(Board) : nullptr) {
    mEvents.Init(ZelFramework::HEnum::ContextType::DDA);
    mEvents.Subscribe<&DDASystems::OnStepRecorded>(DDAEvent::DDA_StepDataRecordCompleted, *this);
    pGlobalEvents.Subscribe<&DDASystems::OnLevelInitCompleted>(GlobalEvent::Global_OnLevelInitCompleted, *this);
    Recorder.IsEnable = pConfig.IsSaveData;
    // Reads the strategy at the time of the call, so a record gets the state of that moment.
    Recorder.GetAdjustment = [this] {
        return Strategy ? Emotion::DDAData{Strategy->EnableCurrentLevelAdjust, Strategy->DDAVersion, Strategy->DDAIndex,
                                           Strategy->ExpectedStepCount}
                        : Emotion::DDAData();
    };
}

DDASystems::~DDASystems() {
    // The global service is not owned here and would otherwise keep handlers to a destroyed
    // object.
    Board.GlobalEvents.UnsubscribeByTarget(this);
}

void DDASystems::OnLevelInitCompleted(int, const Value&, const Value&) {
    if (Strategy) {
        Strategy->AdjustLevel();
    }
    // Has to follow AdjustLevel, which may change the index. Without a strategy listeners get
    // None, -9.
    Board.GlobalEvents.PublishImmediately(GlobalEvent::Global_SetDDAIndex,
                                          Strategy ? Strategy->DDAIndex : DDAExpectedStepCountData::None);
    if (CoinLevels) {
        CoinLevels->OnLevelInitCompleted();
    }
}

void DDASystems::OnStepRecorded(int, const Value& pData, const Value&) {
    // Null when the event carries no record; the AdjustAfterStep methods check for that.
    Emotion::LevelPlayData* data = pData.Or(std::shared_ptr<Emotion::LevelPlayData>()).get();
    if (Strategy) {
        Strategy->AdjustAfterStep(data);
    }
    if (CoinLevels) {
        CoinLevels->AdjustAfterStep(data);
    }
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
