#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

/// The steps of a logic tick, in their order, on which the rules rely. Each is a function, defined beside the rules
/// that it runs; this list declares it. What it remembers lies in components or in a service's State.
#define LOGIC_SYSTEMS(SYSTEM)               \
    SYSTEM(TickSystem)                      \
    SYSTEM(DDASetSystem)                    \
    SYSTEM(LogicInputSystem)                \
    SYSTEM(RewardSystem)                    \
    SYSTEM(WinStreakRewardSystem)           \
    SYSTEM(MagicSystem)                     \
    SYSTEM(RainbowSelectTargetSystem)       \
    SYSTEM(FlyFlyingSystem)                 \
    SYSTEM(LockingGridSystem)               \
    SYSTEM(CheckIsThrowingBottomCellSystem) \
    SYSTEM(LockingCellEliminateSystem)      \
    SYSTEM(ChangeFallingStateSystem)        \
    SYSTEM(FindMaxColorSystem)              \
    SYSTEM(CheckSameColorByRainbowSystem)   \
    SYSTEM(RainbowTimerSystem)              \
    SYSTEM(FallDownSystem)                  \
    SYSTEM(SwappingSystem)                  \
    SYSTEM(DelayProcessNonDirSkillSystem)   \
    SYSTEM(DelayProcessDirSkillSystem)      \
    SYSTEM(BombWaveSystem)                  \
    SYSTEM(DelaySkillTriggerSystem)         \
    SYSTEM(DelayRainbowTriggerSystem)       \
    SYSTEM(RainbowSpecialPropSystem)        \
    SYSTEM(DelayConvertToOtherCellSystem)   \
    SYSTEM(LockAndDelayEliminateSystem)     \
    SYSTEM(DelayEliminateCellSystem)        \
    SYSTEM(DelayEliminateGridSystem)        \
    SYSTEM(MatchSystem)                     \
    SYSTEM(GeneratingCellSystem)            \
    SYSTEM(DelayTriggerPropSystem)          \
    SYSTEM(InitViewSystem)                  \
    SYSTEM(DirectEliminateSystem)           \
    SYSTEM(EliminateSystem)                 \
    SYSTEM(EliminatingSystem)               \
    SYSTEM(CrabSystem)                      \
    SYSTEM(TortoiseSystem)                  \
    SYSTEM(CloudSystem)                     \
    SYSTEM(CloudMovingSystem)               \
    SYSTEM(FootclothSystem)                 \
    SYSTEM(RocketFlySystem)                 \
    SYSTEM(BunnySystem)                     \
    SYSTEM(JellyFishSystem)                 \
    SYSTEM(MagicDoveSystem)                 \
    SYSTEM(ThrowCellSystem)                 \
    SYSTEM(FallingDirDataUpdateSystem)      \
    SYSTEM(OpEffectRecorderSystem)          \
    SYSTEM(DestroyEffectSystem)             \
    SYSTEM(DestroyCellSystem)               \
    SYSTEM(DelayDestroySystem)              \
    SYSTEM(DestroySystem)                   \
    SYSTEM(CheckSwapGridDataValidSystem)    \
    SYSTEM(CheckValidEliminateData_Bomb)    \
    SYSTEM(EliDataRecordSystem)             \
    SYSTEM(ChargeScoreSyncSystem)           \
    SYSTEM(ChargeSystem)                    \
    SYSTEM(ApplyChargeEffectSystem)         \
    SYSTEM(CheckBoardStableSystem)          \
    SYSTEM(CheckLevelStateSystem)           \
    SYSTEM(LevelStateChangeSystem)          \
    SYSTEM(BoardEnterSystem)                \
    SYSTEM(HintSystem)                      \
    SYSTEM(RandomHintSystem)                \
    SYSTEM(ShufflingBoardSystem)            \
    SYSTEM(CheckMultiBoardStateSystem)      \
    SYSTEM(CameraMovingSystem)              \
    SYSTEM(EndLogicSystem)                  \
    SYSTEM(DataStateRecordSystem)

#define DECLARE_SYSTEM(NAME) void NAME(EcsEnv& pEnv);
LOGIC_SYSTEMS(DECLARE_SYSTEM)
#undef DECLARE_SYSTEM

/// Runs between the ticks: moves what falls by one step, from the bottom row upwards, so that a piece that goes on into
/// the grid below moves again only in the next step. A fall is a row of segments, from one grid to the next; a grid with
/// FallingCell is the end of one, and its piece is on the way there.
void FallingMoveSystem(EcsEnv& pEnv);

/// The systems of a tick in their order, for EcsEnv::LogicSystems.
std::span<const LogicSystem> AllLogicSystems();

/// Counts a tick of each, and takes away those whose time has come.
template <class Counter>
void RemoveDue(EcsEnv& pEnv) {
    for (Entity& entity : pEnv.Context.Each<Counter>()) {
        if (IsDue(entity.Get<Counter>())) {
            entity.Remove<Counter>();
        }
    }
}

}  // namespace Tolvar::Eliminate
