#pragma once

#include "board/model/EliminateRand.h"
#include "board/model/GridPosition.h"
#include "board/model/LiveGame.h"
#include "board/model/LogicClock.h"
#include "board/model/LogicContext.h"
#include "board/model/RecordedOperation.h"
#include "board/model/ViewApi.h"

#include <deque>
#include <functional>
#include <span>

namespace Tolvar::Eliminate {

class ChargeApi;
class DDAApi;
class EliminateApi;
class EliminateConfigs;
class EventApi;
class FallDownApi;
class GenerateApi;
class HintApi;
class InputApi;
class LogicApi;
class MatchApi;
class MultiBoardApi;
class PropApi;
class RewardApi;
class RuntimeEliLogicCfg;
class SkillApi;
class SwapApi;
struct BoardSettings;
struct LevelData;

/// How a level was entered.
enum class LevelProcessMode { FirstIn, SecondIn, Replay, Reshow, AutoPlay, ForceJump, FirstLogin, Recover };
/// True when a record plays in place of the player: it is only shown, or a stopped level comes back to where it was.
constexpr bool FollowsRecord(LevelProcessMode pMode) {
    return pMode == LevelProcessMode::Reshow || pMode == LevelProcessMode::Recover;
}

/// Something that happened on the board, for statistics.
struct EliDataItem {
    EliDataItemType DataType{};
    CellType Cell = CellType::None;
    ColorType Color = ColorType::None;
    int Hp = 0;
    int Frame = 0;
};

/// What happens on a board from some tick on, as places in its EliDataItems.
struct EliDataItemRecorder {
    int Frame = 0;
    std::vector<size_t> Items;
    double LastBoardStableTime = -1;  ///< real time
};

/// What is known of a level besides its entities. A copied board takes it over.
struct LevelFacts {
    // Shared with all boards, and never changed.
    std::shared_ptr<const BoardSettings> Settings;
    std::shared_ptr<const EliminateConfigs> Config;
    /// Worked out for the level.
    std::shared_ptr<const Eliminate::RuntimeEliLogicCfg> RuntimeEliLogicCfg;

    LevelProcessMode ProcessMode = LevelProcessMode::FirstIn;
    bool FollowsRecord() const { return Eliminate::FollowsRecord(ProcessMode); }
    /// The level is a record that is shown to its end; nothing of it counts for the player.
    bool IsShownAgain() const { return ProcessMode == LevelProcessMode::Reshow; }
    std::shared_ptr<const LevelData> CurLevelData;
    Eliminate::EliminateRand EliminateRand;
    std::vector<int> BoosterData;    ///< chosen for the level, each once
    int UseRandCount_InitColor = 0;  ///< draws that the opening colours took
    bool HasSlide = false;
    bool IsSuperRainbowActive = false;
    int ChargeScoreMultiple = 10;  ///< tenths by which the level fills the charge bar faster
    bool AllowFalling = true;      ///< off keeps all pieces where they are
    bool AllowHint = false;        ///< who waits is shown a move, and a board without any is reshuffled

    // The boards of the level one above the other, and the bounds of what is no hole.
    int MaxRow = 0;
    int MaxCol = 0;
    int MinValidRow = 0;
    int MaxValidRow = 0;
    int MinValidCol = 0;
    int MaxValidCol = 0;
    int MinBoardRow = 0;  ///< the lowest of the boards' own places
    int MinBoardCol = 0;
};

class EcsEnv;

/// One step of every tick. It remembers nothing itself.
struct LogicSystem {
    const char* Name;
    void (*Execute)(EcsEnv& pEnv);
};

/// Counts one tick of anything with CurFrame and TargetFrame. True once the time has come; a target of 0 is due at once.
template <class Counter>
bool IsDue(Counter& pCounter) {
    if (pCounter.CurFrame < pCounter.TargetFrame) {
        ++pCounter.CurFrame;
        return false;
    }
    return true;
}

/// One complete board: its entities, its level, and the services that know the rules. Services and systems keep a
/// reference to it and reach the board and each other through it, so that any number of boards live side by side, on
/// any threads:
///
///     mEnv.LogicApi->GetGrid(position)            a service; its own header says what it can do
///     for (Entity& cell : mEnv.Context.Each<Cell, IsMovable>()) { … }
///
/// What a service remembers from one call to the next is a plain struct, its public member State: a copied board takes
/// it over. Everything else lies in components or here.
class EcsEnv : public LevelFacts {
public:
    /// The board that the player plays has the game around it; all others stand alone.
    explicit EcsEnv(LiveGame* pGame = nullptr);
    /// A board without services yet, to play on like its source, but alone and unseen.
    EcsEnv(const EcsEnv& pSource);
    EcsEnv& operator=(const EcsEnv&) = delete;

    LogicContext Context;
    LogicClock Clock;
    LiveGame& Game;
    const bool IsMain;

    // The services that know the rules; see AddServices.
    std::shared_ptr<void> Services;
    Eliminate::InputApi* InputApi = nullptr;
    Eliminate::LogicApi* LogicApi = nullptr;
    Eliminate::MultiBoardApi* MultiBoardApi = nullptr;
    Eliminate::SwapApi* SwapApi = nullptr;
    Eliminate::MatchApi* MatchApi = nullptr;
    Eliminate::EliminateApi* EliminateApi = nullptr;
    Eliminate::DDAApi* DDAApi = nullptr;
    Eliminate::GenerateApi* GenerateApi = nullptr;
    Eliminate::FallDownApi* FallDownApi = nullptr;
    Eliminate::PropApi* PropApi = nullptr;
    Eliminate::SkillApi* SkillApi = nullptr;
    Eliminate::HintApi* HintApi = nullptr;
    Eliminate::ChargeApi* ChargeApi = nullptr;
    Eliminate::RewardApi* RewardApi = nullptr;
    Eliminate::EventApi* EventApi = nullptr;

    // Where the rules tell what is to be seen and heard; never null.
    Eliminate::ViewApi* ViewApi;
    Eliminate::AudioApi* AudioApi;

    // ---- Switches

    /// Null shows, or plays, nothing.
    void EnableView(Eliminate::ViewApi* pView);
    void EnableAudio(Eliminate::AudioApi* pAudio);
    bool IsEnableView = false;
    bool IsEnableVibration = false;
    bool IsEnableEvent = false;
    bool IsEnableRecorder = false;       ///< the player's operations are told to the game
    bool IsEnableRecordEliData = false;  ///< EliDataItems are kept
    bool IsRunLogicFrame = false;        ///< fast-forward: recorded operations are played, none are queued
    bool AllowHintAnim = false;

    // ---- The level

    bool IsEnterFromOutside = false;  ///< the level was entered from the hall, not restarted

    void InitLevelData(std::shared_ptr<const LevelData> pLevel);
    /// Turns a place on one of the level's boards into the place on all of them.
    GridPosition TransformGridPos(GridPosition pPosition, int pBoardRow) const;

    void SetBooster(int pId);
    /// The level's boosters, chosen here: none for one that is shown again, the old ones for one that goes on.
    const std::vector<int>& GetBoosterData();
    void SetAddStepReward(int pId, int pCount);
    int GetWinStreakStage();

    /// Super rainbows made in this level, and how many of them the game was told.
    int CurLevelGenSdbCount = 0;
    void AddCurLevelGenSdbCount(int pCount);
    void FlushCurLevelGenSdbCountToTotal();

    // ---- Time

    std::span<const LogicSystem> LogicSystems;    ///< in the order of a tick
    void (*FallingMove)(EcsEnv& pEnv) = nullptr;  ///< one falling step

    /// One tick and the falling steps up to the next one.
    void LogicUpdate();

    // LogicUpdate piece by piece, for boards that are shown: each falling step comes after the tick that is due.
    bool IsTickDue() const { return mFallingPhase < Clock.EcsFrame; }
    void ExecuteTick();
    void ExecuteFallingStep();

    // ---- Records

    /// What the player did, in order.
    std::deque<RecordableOperationDataItem> RecordableDatas;
    /// Counts for the tick under way, or the next one.
    void RecordData(RecordableOperationDataType pType, GridPosition pPos1 = {}, GridPosition pPos2 = {});

    std::vector<EliDataItem> EliDataItems;
    /// Collects until it is destroyed or the level ends, and stays readable after that.
    std::shared_ptr<EliDataItemRecorder> CreateEliDataItemRecorder();
    void DestroyEliDataItemRecorder(const std::shared_ptr<EliDataItemRecorder>& pRecorder);
    std::function<void(const EliDataItem&)> OnEliDataItem;  ///< hears of each that no rainbow has caused
    void RecordEliDataItem(EliDataItemType pType, CellType pCell, ColorType pColor, int pHp, bool pIsByRainbow = false);
    void RecordBoardStableTime();

private:
    std::vector<std::shared_ptr<EliDataItemRecorder>> mEliDataItemRecorders;
    int mFlushedGenSdbCount = 0;
    bool mIsInTick = false;
    int mFallingPhase = 0;  // falling steps since the last tick, in units that need no fractions
};

}  // namespace Tolvar::Eliminate
