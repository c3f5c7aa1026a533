#pragma once

#include "presentation/level_success/LSAgent.h"

namespace Tolvar {

/// The way into the show after a won level, for the game and for scripts:
///
///     LevelSuccessMgr success({board, view, level, rewards, tables});  // as long as the board
///     success.InitAgent();                                             // when a level is entered
///     success.OnEngineUpdate();                                        // last in every frame
///
/// Scripts call LevelSuccessMgr.Process(initialCoins, totalCoins, steps, cash, completed) and SkipProcess().
class LevelSuccessMgr {
public:
    explicit LevelSuccessMgr(LevelSuccess::LevelSuccessGame pGame);
    ~LevelSuccessMgr();
    static LevelSuccessMgr* Instance() { return sInstance; }

    void InitAgent();
    /// Ends a show that the player has not seen to its end, when its level is left. False when there is none.
    bool Abort() { return mAgent && mAgent->Abort(); }
    void OnEngineUpdate();
    /// pCompleted is called in any case, at once where no level runs. pForm is a ShowForm, usually the first;
    /// pLevelStepEarn is added to what a remaining move is worth.
    void Process(int pInitialCoinCount, int pTotalCoinCount, int pRemainStep, int pTotalCashCount,
                 std::function<void()> pCompleted, std::optional<int> pForm = {},
                 std::optional<int> pLevelStepEarn = {});
    void SkipProcess();
    /// The coins that the special pieces will bring; asked once before Process().
    int CalculateTriggerPropCoinRewardCountInBonusTime();
    int GetTriggerPropCoinRewardCountInBonusTime();
    /// What the level brings with so many coins: how many of each item, as the player is shown.
    std::map<int, int> GetLevelRewards(int pCoins);
    /// What so many remaining moves are worth in the forms that count them.
    int GetMoveCoins(int pSteps, std::optional<int> pLevelStepEarn) {
        return LevelSuccess::StepWorth::Read(mTables, pLevelStepEarn.value_or(0)).OfAll(pSteps);
    }

private:
    bool IsInLevel() const;

    static inline LevelSuccessMgr* sInstance = nullptr;

    const std::unique_ptr<LevelSuccess::LevelSuccessConfig> mCfg;
    const std::function<Eliminate::LevelRewards(int)> mGetRewards;
    const ZelFramework::Core::SchemeMgr& mTables;
    std::unique_ptr<LevelSuccess::LSAgent> mAgent;  // none without settings
};

}  // namespace Tolvar
