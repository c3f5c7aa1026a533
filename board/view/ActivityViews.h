#pragma once

#include "board/view/EffectView.h"

/// What events of the home world count in a level, shown over the board.
namespace Tolvar::Eliminate {

/// How a number rises and goes. Places are those of the world.
struct ActivityCollectItemConfig {
    float Duration = 1;
    glm::vec3 PosOffset = glm::vec3(0);  ///< of its beginning, from the grid
    float MoveDistance = 0;
    Curve MoveAnimCurve, ScaleAnimCurve, AlphaAnimCurve;
    FIELDS(Duration, PosOffset, MoveDistance, MoveAnimCurve, ScaleAnimCurve, AlphaAnimCurve)
};

/// A picture with "+5" that rises from a grid, and goes back by itself.
class ActivityItemView final : public EffectViewBase {
public:
    using EffectViewBase::EffectViewBase;
    /// Shows the picture that the table names for this kind of cell.
    void SetCellId(int pCellId);
    void Play(const ActivityCollectItemConfig& pConfig, int pCount, const glm::vec3& pGrid, float pDelay);
    void OnDespawn() override;
    void OnEngineUpdate(float pDeltaTime) override;

private:
    const ActivityCollectItemConfig* mConfig = nullptr;  // while it plays
    glm::vec3 mBegin{0};
    float mTime = 0;  // below 0 while it waits
    int mCellId = 0;
};

struct FivePersonCompetitionItemViewConfig {
    ActivityCollectItemConfig StepAnimCfg;  ///< of a move that was left
    float MaxCheckTime = 1;                 ///< the counter of a rainbow goes after so long without anything more
    float Rainbow2AnimTime = 1;             ///< in which it counts what two rainbows bring
    Curve Rainbow2AnimCurve;
    float RainbowEndAnimTime = 0.3f;
    float LeftAdjustX = 0, RightAdjustX = 0;  ///< grids towards the middle, at the edges of a wide board
    FIELDS(StepAnimCfg, MaxCheckTime, Rainbow2AnimTime, Rainbow2AnimCurve, RainbowEndAnimTime, LeftAdjustX,
           RightAdjustX)
};

/// Counts beside a rainbow what it brings, and goes back once nothing more comes.
class ActivityCounterView final : public EffectViewBase {
public:
    using EffectViewBase::EffectViewBase;
    void Begin(const FivePersonCompetitionItemViewConfig& pConfig, const glm::vec3& pPlace);
    /// Little by little, when it takes time.
    void Add(int pCount, float pSeconds = 0);
    /// False from the moment when it begins to go.
    bool IsCounting() const { return HasSpawn() && mConfig; }
    void OnDespawn() override;
    void OnEngineUpdate(float pDeltaTime) override;

private:
    struct Rise {
        int Count;
        ViewTimer Timer;
    };
    const FivePersonCompetitionItemViewConfig* mConfig = nullptr;
    int mCount = 0;
    std::vector<Rise> mRises;
    float mQuietTime = 0;
};

}  // namespace Tolvar::Eliminate
