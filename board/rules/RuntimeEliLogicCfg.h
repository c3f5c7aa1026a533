#pragma once

#include "board/model/LevelData.h"
#include "board/model/LogicClock.h"
#include "board/rules/Settings.h"
#include "framework/HVector3.h"

namespace Tolvar::Eliminate {

/// Fixed sizes and layers of every board.
struct EliminateConst {
    static constexpr int MAX_ROW = LevelData::BoardRows;
    static constexpr int MAX_COL = LevelData::BoardColumns;
    static constexpr int DEV_MAX_ROW = 11;  ///< what fits the screen at full size
    static constexpr int DEV_MAX_COL = 9;

    static constexpr int GridScreenLayer = -110;
    static constexpr int BirdExitScreenLayer = 100;
    static constexpr int MaxCellScreenLayer = 499;
    static constexpr int MinPropEffectLayer = 500;
    static constexpr int MinGoalCollectionLayer = 3000;
    static constexpr int MinCellDestroyEffectLayer = 3500;
    static constexpr int MinPropFlyingLayer = 3700;

    static constexpr int BUNNY_CHECK_FRAME = 90;

    /// A grid's side, in units of the board before scaling.
    static constexpr float GridSize = 1.28f;
    /// How many grids below a piece can matter for its fall.
    static constexpr int GridsBelow = 11;

    /// The layers of a grid.
    enum LogicLayer { BottomCollection, Bottom, Mid, Top, Widget };
};

/// What follows from the settings and from the size of a level's boards. Every board of the level shares it, copies on
/// other threads too. It knows nothing of the screen: the board is measured as on one of 1080 by 1920, so that a level
/// plays alike everywhere.
class RuntimeEliLogicCfg {
public:
    RuntimeEliLogicCfg(const BoardSettings& pSettings, int pBoardRows, int pBoardColumns,
                       const LogicClock& pClock = {});

    // ---- Sizes, in units of the board

    HMath::HInt EliScale;
    HMath::HInt EliSize_Raw;  ///< of a grid before scaling
    HMath::HInt EliSize;
    HMath::HInt EliBevelSize_Raw;  ///< its diagonal
    HMath::HInt EliBevelSize;

    // ---- Falling

    HMath::HInt BeginVelocity, MaxVelocity, Acceleration;
    HMath::HInt GeneratingNewPointHeight, GeneratingSlideExitHeight;
    HMath::HInt FallingLeftThreshold, FallingCompletedThreshold, FallingBevelSpeedRatio;
    HMath::HInt ThroughSlideFallDownVelocityAttenuationRatio;  ///< what is left of the speed
    /// The fall of a new piece, from above the board to its grid.
    HMath::HInt GeneratingNewPointTime, GeneratingNewPointEndVelocity;

    /// The speed after so many falling steps, where the settings give a list of speeds.
    HMath::HInt GetFallingVelocity(int pStep) const;

    // ---- Skills

    /// When a sequence reaches a grid, in ticks: by its distance in rows and columns for circles, else with a row of 1
    /// and its distance; the centre is at 1. Throws for what the sequence never reaches.
    int GetSkillTriggerFrame(const SkillSequence& pSequence, int pRow, int pColumn) const;

    struct Travel {
        HMath::HInt Time;  ///< milliseconds
        HMath::HInt EndVelocity;
    };
    /// Falling-sized steps from a speed, faster with each, until the distance is covered; at least one.
    Travel CalculateTriggerTime(HMath::HInt pBegin, HMath::HInt pMax, HMath::HInt pAcceleration,
                                HMath::HInt pDistance) const;
    Travel CalculateFallingTime(HMath::HInt pDistance) const;

private:
    using Ticks = std::vector<std::vector<int>>;
    Ticks FillTriggerFrameData(const SkillSequence& pSequence) const;

    HMath::HInt mStep;  // seconds
    LogicClock mClock;
    std::vector<HMath::HInt> mFallingVelocityList;
    std::vector<Ticks> mSkillTicks;  // by sequence id
};

}  // namespace Tolvar::Eliminate
