#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/RunningLevel.h"
#include "engine/scene/SceneObject.h"
#include "presentation/behaviour_tree/BehaviorTree.h"
#include "presentation/level_success/LevelSuccessConfig.h"
#include "presentation/rewards/LevelRewards.h"

namespace Engine {
class Label;
class Picture;
}  // namespace Engine

namespace Tolvar::Eliminate {
class BoardView;
class EcsController;
class LevelRewardView;
}  // namespace Tolvar::Eliminate

namespace Tolvar::LevelSuccess {

/// What the show needs of the level around it.
struct LevelSuccessGame {
    Eliminate::EcsController& Board;
    Eliminate::BoardView& View;
    RunningLevel& Level;
    /// What the level brings, with so many coins.
    std::function<Eliminate::LevelRewards(int pCoins)> GetRewards;
    const ZelFramework::Core::SchemeMgr& Tables;
};

/// What becomes of the remaining moves: pieces on the board, coins on a stack, or a number that is counted down.
enum class ShowForm { Pieces, CoinStack, Counters };

/// Runs the show after a won level: it has the nodes of the level's window, counts the coins, and ticks the tree of
/// LSBT.cpp, whose steps find here what they share. One for the whole game.
class LSAgent final : public BT::IAgent, public BT::IContext {
public:
    LSAgent(const LevelSuccessConfig& pConfig, LevelSuccessGame pGame);
    ~LSAgent() override;

    /// A level begins, and with it whatever the last one still shows ends.
    void Init();
    /// The level is left in the middle of the show, which ends there. False when there is none.
    bool Abort();
    /// One show at a time. pCompleted is called when the player goes on, before the last fading.
    void Process(int pInitialCoinCount, int pTotalCoinCount, int pRemainStep, int pTotalCashCount,
                 std::function<void()> pCompleted, ShowForm pForm = ShowForm::Pieces, int pLevelStepEarn = 0);
    void OnEngineUpdate();
    void SkipProcess() { mState.Set(BT::EState::LevelSuccessSkip, true); }

    /// Draws the pieces that the remaining moves will become, and counts what all special pieces will bring.
    int CalculateTriggerPropCoinRewardCountInBonusTime();
    int GetTriggerPropCoinRewardCountInBonusTime() const { return mPredictedBonus; }

    // ---- For the steps of the tree

    const LevelSuccessConfig& Config;
    const LevelSuccessGame Game;
    Eliminate::EcsEnv& Env() const;
    int GetID() const override { return 0; }
    BT::WorldState& GetSelfState() override { return mState; }
    BT::WorldState& GetWorldState() override { return mWorldState; }
    bool IsSkipped() const { return mState.Get(BT::EState::LevelSuccessSkip); }

    /// A part of the level's window by its path, or null.
    Engine::SceneObject* Node(std::string_view pPath) const { return mLevelView ? mLevelView->Find(pPath) : nullptr; }
    template <class T>
    T* Part(std::string_view pPath) const {
        return mLevelView ? mLevelView->Find<T>(pPath) : nullptr;
    }
    Engine::Picture* ImgMask() const;
    Engine::Label* TextGirlCoin() const;
    void SetStepCountText(int pCount) const;

    glm::vec3 PlaceOf(Eliminate::GridPosition pPosition) const;
    /// The place where the interface's camera shows the same point of the screen as the board's.
    glm::vec3 BoardToUI(const glm::vec3& pPosition) const;
    /// How large the board's pieces are there.
    float PieceScaleInUI() const;

    // Coins: of the level before, counted up as they arrive, and as they were told to the player.
    int InitialCoinCount = 0;
    int TotalCoinCount_Really = 0;
    int TotalCoinCount_Predict = 0;
    int PropToCoinCount = 0;  ///< that special pieces have brought so far
    int BoardCoinCount = 0;   ///< that lay on the board
    int TotalCashCount = 0;
    int RemainStep = 0;
    StepWorth Steps = {};
    ShowForm Form = ShowForm::Pieces;
    int GoalCoin = 0;  ///< that the goals are worth, where those are counted
    std::vector<CellType> RandomPropList;
    void AddCoin();
    /// Tells the scripts when there were more than predicted.
    void AdjustRewardCoin();
    int GirlCoinCountEnd() const { return TotalCoinCount_Predict; }
    int CalculateGirlCoinLevel(int pCoins) const;
    const GirlAnimConfigItem& GirlAnim() const {
        return Config.GirlAnims[static_cast<size_t>(CalculateGirlCoinLevel(TotalCoinCount_Really) - 1)];
    }

    // What steps have made for later ones.
    Engine::Handle<Engine::SceneObject> Logo, Girl;
    Engine::Handle<Eliminate::LevelRewardView> RewardView;
    /// Ends with the show.
    Engine::Routines Routines;

    static constexpr int CoinSortOrder = 5225;

private:
    Engine::Task<> Run(std::function<void()> pCompleted);
    void Prepare();
    void Reset();
    Engine::Task<> HideMask();
    void OnClickSkip();

    // The bonus board
    void HandleColorCount();
    void HandleDDA();
    void CreateBoard();
    int CalculatePropToCoinCount(const std::vector<CellType>& pProps) const;

    BT::WorldState mState;
    BT::WorldState mWorldState;
    std::unique_ptr<BT::BehaviorTree> mBT;
    bool mIsProcessing = false;
    bool mIsUnderWay = false;  // from Process() until the player goes on
    Engine::Routines mRun;
    int mPredictedBonus = 0;

    Engine::Handle<Engine::SceneObject> mLevelView;
    std::vector<std::function<void()>> mRestore;  // puts the window back as it was before the show
};

}  // namespace Tolvar::LevelSuccess
