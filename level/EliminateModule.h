#pragma once

#include "board/pipeline/LevelDataMgr.h"
#include "board/pipeline/LevelResConfigUtil.h"
#include "board/pipeline/LevelSceneMgr.h"
#include "board/rules/EliminateConfigs.h"
#include "framework/async/TaskScheduler.h"
#include "framework/core/ModuleBase.h"
#include "level/ActivitySettings.h"
#include "level/GameFacts.h"
#include "level/LevelEnterAnim.h"
#include "level/RecoverLevelMgr.h"
#include "presentation/rewards/RewardMultiplierConfig.h"
#include "replay/states/DataStateRecorderMgr.h"

namespace Tolvar::Eliminate {
class BoardView;
class InputSystem;
}  // namespace Tolvar::Eliminate

namespace Tolvar {

class EliminateActivityMgr;
class LevelSuccessMgr;
class OperationRecorderMgr;

/// Which level to play, and why; what events that start one carry.
struct EliLevelParams {
    int Level = 1;
    Eliminate::LevelProcessMode ProcessMode = Eliminate::LevelProcessMode::FirstIn;
    std::function<void()> OnCompleted = {};  ///< the level is there and can be played
};

/// The match-three board as a part of the game: its tables, the board that is played, and how levels are started and
/// left. Nothing of that happens at once: the wish is published, and the state of the game follows in one of the next
/// frames.
class EliminateModule : public ZelFramework::Core::ModuleBase, public RunningLevel {
public:
    EliminateModule();
    ~EliminateModule() override;
    /// There from the start of the modules to their end.
    static EliminateModule& Instance() { return *sInstance; }
    static bool Exists() { return sInstance; }

    ZelFramework::HEnum::ContextType ContextType() const override {
        return ZelFramework::HEnum::ContextType::Eliminate;
    }

    std::shared_ptr<ZelFramework::Core::AsyncService> AsyncSvc;
    /// Work that can wait until a frame has time.
    ZelFramework::Utils::TaskScheduler Tasks;

    /// Comes before there is a board.
    void InitGameConfig(const ZelFramework::Core::SchemeMgr& pTables);
    std::shared_ptr<const Eliminate::BoardSettings> Settings;
    std::shared_ptr<const Eliminate::EliminateConfigs> Config;
    std::optional<Eliminate::RewardMultiplierConfig> RewardMultipliers;
    int CoinCount = 1;  ///< coins that a coin piece is worth
    std::optional<Eliminate::LevelDataLoader> Loader;
    std::optional<Eliminate::LevelDataMgr> Levels;
    std::optional<Eliminate::LevelSceneMgr> Scenes;
    std::optional<Eliminate::LevelResConfigUtil> PoolLists;

    /// How levels open and close.
    struct {
        /// The board is cleared away while the reward window shows.
        bool EnablePreloadBeforeBackHall = true;
        int BgExtraHeight_Half = 0;  ///< how far backgrounds reach beyond the screen, above and below
        LevelEnterAnimConfig EnterAnim;
        RecoverLevelConfig Recover;
        FIELDS(EnablePreloadBeforeBackHall, BgExtraHeight_Half, EnterAnim, Recover)
    } FlowConfig;

    ActivitySettings ActivityConfig;

    /// The board that the player plays and sees, without a level yet.
    void CreateBoard();
    std::optional<Eliminate::EcsController> Board;
    std::unique_ptr<Eliminate::BoardView> View;
    std::unique_ptr<Eliminate::InputSystem> Input;
    std::unique_ptr<LevelSuccessMgr> Success;  ///< the show after a won level
    std::unique_ptr<OperationRecorderMgr> Recorder;
    DataStateRecorderMgr DataStates;
    std::unique_ptr<RecoverLevelMgr> Recover;
    EliminateActivityMgr& ActivityMgr() const;  ///< the Activities of RunningLevel
    /// Whether the player hears and feels the board.
    void EnableAudio(bool pEnable);
    /// What the views of a level need, in the next frames.
    void PrewarmPools(int pLevel);

    /// The frame of the board: its time, the player's finger, and what is seen of both.
    void UpdateLogic(float pDeltaTime);
    void UpdateInput();
    void UpdateView(float pDeltaTime);
    void UpdateSuccess();
    void ClearInputData();

    // ---- Starting and leaving levels. One that does not exist is told to the player, and nothing happens.

    void StartLevel(int pLevel, Eliminate::LevelProcessMode pMode, std::function<void()> pCompleted = {});
    /// Starts a level, the same one or another, in place of the one being played.
    void RestartLevel(int pLevel, std::function<void()> pCompleted = {});
    /// Goes to a level from wherever the player is.
    void ForceJumpLevel(int pLevel, std::function<void()> pCompleted = {});
    /// Starts a level, or restarts, without checking that it exists.
    void PublishStartOrRestart(int pLevel, Eliminate::LevelProcessMode pMode, std::function<void()> pCompleted);
    /// Leaves a level; does nothing elsewhere.
    void BackToGameHall();
    /// Shows how a level went; false, with the reason in the log, when that cannot be.
    bool ReshowLevel(const std::string& pKey);

    // ---- Where the player is. Scripts keep it and set it here.

    int CurLevel = 0;
    int Round = 0;  ///< in the mode of top levels
    void InitLevelNum(int pLevel) { CurLevel = Round = pLevel; }
    void SetLevel(int pLevel, bool pIsLevelRecover);
    void AddLevel();
    int GetLevel() const override;
    Eliminate::LevelState GetLevelState() const override;
    GameState GetGameState() const override { return GameFacts::Get().State; }
    Eliminate::ELevelMode GetLevelMode() const { return Levels->LevelMode; }
    void SetLevelMode(Eliminate::ELevelMode pMode, int pRound);
    /// The goals of a level, by cell id; it need not be the one that is played.
    std::map<int, int> GetLevelGoals(int pLevel);

    // ---- Speed

    void SetGameRatio(float pRatio);
    float GetGameSpeed() const { return GameSpeedArray[mGameSpeedIndex]; }
    /// The next of the speeds that developers go through.
    float ChangeGameSpeed();

private:
    static constexpr std::array GameSpeedArray = {0.2f, 0.8f, 1.0f, 1.5f, 2.0f, 8.0f};

    void InitServices() override;
    void Internal_Init() override;
    void Internal_Dispose() override;
    /// A touch under way is over, whatever the finger does.
    void OnDisableInput(int, const ZelFramework::Value&, const ZelFramework::Value&);
    /// The reports on how smoothly the game runs say what is played.
    void OnLevelState(int, const ZelFramework::Value& pState, const ZelFramework::Value&);
    void PublishStart(int pEventId, int pLevel, Eliminate::LevelProcessMode pMode, std::function<void()> pCompleted);

    static inline EliminateModule* sInstance = nullptr;

    const ZelFramework::Core::SchemeMgr* mTables = nullptr;
    std::unique_ptr<Eliminate::LiveGame> mGame;
    size_t mGameSpeedIndex = 2;
};

}  // namespace Tolvar
