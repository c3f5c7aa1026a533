#pragma once

#include "board/model/EcsEnv.h"
#include "difficulty/adjust/IStrategy.h"
#include "difficulty/adjust/SubStrategy.h"

namespace Tolvar::DynamicDifficultyAdjustment {

/// Adjusts levels by a list of rules. After each move the first rule that wants to sets the ratios; when none does, new
/// pieces come as the level says.
class NewSimpleStrategy : public IStrategy {
public:
    explicit NewSimpleStrategy(const DDABoard& pBoard);
    ~NewSimpleStrategy() override;

    void AdjustLevel() override;
    void OnTestIdChanged(int pTestId) override;

    /// A rule wants these for the next pieces.
    void SetDDARatio(const ISubStrategy& pFrom, const Vector4Int& pRatio);

    /// The player's levels are as easy as can be from now on, for developers.
    void SetWL() { mWL.push_back(mBoard.Game.GetUid()); }
    bool IsWL() const;

    // ---- What rules go by
    const DDABoard& Board() const { return mBoard; }
    bool CheckIsSuperRainbow() const { return mBoard.Game.GetIsSuperRainbowActive(); }
    DDAExpectedStepCountData ExpectedStepCountData;  ///< the moves that are to win the level
    int BoosterRewardPropCount = 0, WinStreakRewardPropCount = 0;
    bool IsGiveRewardCompleted = false;  ///< those of boosters or of a win streak lie on the board

private:
    void Adjust(Emotion::LevelPlayData& pData) override;
    /// A record has what was set then, and sets it again.
    bool IsAsked() const override { return EnableCurrentLevelAdjust && !mBoard.Env.FollowsRecord(); }
    void OnGiveRewardCompleted(int, const ZelFramework::Value&, const ZelFramework::Value&) {
        IsGiveRewardCompleted = true;
    }

    std::vector<std::unique_ptr<ISubStrategy>> mSubStrategies;  // in the order in which they are asked
    std::vector<std::string> mWL;
    int mTestId = 0;
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
