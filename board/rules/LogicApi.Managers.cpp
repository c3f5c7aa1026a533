/*
 * Sets a level's singletons on the context to their starting values and looks after the shared
 * controls of obstacle groups. The Create methods put a fresh component in place of the old one,
 * so calling them again starts that part over. Companion components on the same entity are reset
 * or removed by hand. The group controls are fetched with GetOrAdd instead and keep what they have
 * counted. InitCloudCtrls reads the grids as they are now, so the boards must already be built and
 * shown.
 */
#include "board/rules/LogicApi.h"
#include "board/model/LevelData.h"
#include "board/rules/EliminateConfigs.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using HMath::HInt;
using ZelFramework::HLog;

namespace Tolvar::Eliminate {

// ---- Managers of every level

void LogicApi::CreateLevelStateMgr() {
    mEnv.Context.Replace<LevelStateMgr>().Set<AutoTriggerProp>(false);
}
void LogicApi::CreateGuideMgr() {
    mEnv.Context.Replace<GuideMgr>();
}
void LogicApi::CreateAutoTriggerPropCtrl() {
    mEnv.Context.Replace<AutoTriggerPropCtrl>();
}
void LogicApi::CreateMagicMgr() {
    mEnv.Context.Replace<MagicMgr>({.IsEnable = true});
}
void LogicApi::CreateStepMgr(const LevelData& pLevel) {
    // CurStep starts full and is counted down by UseStep, while MaxStep keeps the level's total:
    // after three of 25 moves, CurStep is 22 and MaxStep still 25.
    mEnv.Context.Replace<StepMgr>({.MaxStep = pLevel.TotalStep, .CurStep = pLevel.TotalStep});
}
void LogicApi::CreateHintMgr() {
    mEnv.Context.Replace<HintMgr>({.TargetFrame = Ticks(mEnv.Settings->Logic.ShuffleBoardDelayTime)});
}

void LogicApi::CreateNewPointMgr(const LevelData& pLevel) {
    NewPointMgr points;
    for (const BoardData& board : pLevel.BoardDatas) {
        for (GridPosition point : board.NewPoints) {
            points.Data.Add(mEnv.TransformGridPos(point, board.Row));
        }
    }
    mEnv.Context.Replace<NewPointMgr>(std::move(points));
}

void LogicApi::CreateGoalMgr(const LevelData& pLevel) {
    constexpr size_t MostGoals = 4;
    // IsNecessary holds only until the loop meets an open-ended goal.
    GoalMgr goals{.IsNecessary = true, .GoalCnt = static_cast<int>(pLevel.GoalDatas.size())};
    uint32_t total = 0;  // open-ended goals make the sum wrap
    for (size_t i = 0; i < std::min(MostGoals, pLevel.GoalDatas.size()); ++i) {
        // The pair is copied, because count may be changed below while the level data is const.
        auto [id, count] = pLevel.GoalDatas[i];
        // A count of 0 means collecting without end, except for a convert goal, which keeps its 0.
        if (count == 0 && !CheckIsConvertGoal(id)) {
            count = Forever;
            goals.IsNecessary = false;
        }
        goals.Data.Set(id, count);
        // Added unsigned because a signed overflow would be undefined: Forever + 10 is 2147483657,
        // which InitialGoalCount then holds as -2147483639.
        total += static_cast<uint32_t>(count);
    }
    goals.InitialGoalCount = static_cast<int>(total);
    mEnv.Context.Replace<GoalMgr>(std::move(goals));
}

void LogicApi::CreateMultiBoardMgr() {
    Entity& manager = mEnv.Context.Replace<MultiBoardMgr>(
        {.Enable = CheckIsMultiBoard(),
         .MinBoardRow = mEnv.MinBoardRow,
         .MinBoardCol = mEnv.MinBoardCol,
         .CurFocusPos = {HInt(LevelData::BoardRows) / 2, HInt(LevelData::BoardColumns) / 2, 0}});
    manager.GetOrAdd<CameraMovingTask>();
}

void LogicApi::CreateChargeMgr() {
    const EliChargeCfg& charge = mEnv.Settings->Charge;
    // Both times are added as milliseconds and converted once, so TargetFrame covers the pause and
    // the preparation together.
    Entity& manager =
        mEnv.Context.Replace<ChargeMgr>({.Enable = true,
                                         .TargetScore = charge.MaxScore,
                                         .TargetFrame = Ticks(charge.ChargeIntervalTime + charge.ChargePrepareTime)});
    manager.Replace<ChargeScore>();
    manager.Replace<ReadyChargeTimer>({.MaxFrame = Ticks(charge.ChargeReadyMaxTime)});
    manager.TryRemove<ApplyChargeEffect>();
    mEnv.ViewApi->UpdateChargeProgress(0);
}

void LogicApi::CreateCollectorMgr() {
    // The holders have to go before the Replace below, since the old Data is what leads to them.
    // Find gives null for a holder that is already gone.
    if (const auto* all = mEnv.Context.TryGet<CollectorMgr>()) {
        for (const auto& [id, holder] : all->Data) {
            if (Entity* entity = mEnv.Context.Find(holder)) {
                entity->Destroy();
            }
        }
    }
    mEnv.Context.Replace<CollectorMgr>();
}

void LogicApi::CreateRewardMgr(const std::vector<int>& pBoosters, int pWinStreakStage) {
    constexpr int CheckInterval = 6;
    Entity& manager = mEnv.Context.Replace<RewardMgr>({.TargetFrame = CheckInterval, .BoosterReward = pBoosters});
    manager.TryRemove<DelayCompleteRewardGive>();
    manager.Replace<WinStreakReward>({.Stage = pWinStreakStage, .TargetFrame = CheckInterval});
}

void LogicApi::InitGoalsLayersRecorder() {
    // The reading is taken at the moment of this call, and GetInitialGoalsLayers returns it from
    // then on.
    mEnv.Context.Replace<GoalsLayersRecorder>({GetRemainGoalsLayers()});
}
void LogicApi::InitEliminateDataRecorder() {
    mEnv.Context.Replace<EliminateDataRecorder>();
}
void LogicApi::InitOpEffectRecorderCtrl() {
    mEnv.Context.Replace<OpEffectRecorderCtrl>(
        {.CheckCompleteFrameCount = mEnv.Settings->Logic.CheckOpEffectCompleteFrameCount});
}

// ---- Groups

TileCtrl& LogicApi::GetTileCtrl() {
    return mEnv.Context.GetOrAdd<TileCtrl>();
}

void LogicApi::InitPurpleGrassCtrl() {
    mEnv.Context.GetOrAdd<PurpleGrassCtrl>();
}

void LogicApi::TryAdd2PurpleGrassCtrl() {
    ++mEnv.Context.GetOrAdd<PurpleGrassCtrl>().ParterreCount;
}

PurpleGrassCtrl& LogicApi::GetPurpleGrassCtrl() {
    // A control that is missing is made through TryAdd2PurpleGrassCtrl, so it comes with one
    // parterre counted. One that exists is returned with its count unchanged.
    if (!mEnv.Context.Has<PurpleGrassCtrl>()) {
        TryAdd2PurpleGrassCtrl();
    }
    return mEnv.Context.Get<PurpleGrassCtrl>();
}

void LogicApi::InitCloudCtrls() {
    for (Entity& entity : mEnv.Context.Each<CloudCtrl>()) {
        auto& cloud = entity.Get<CloudCtrl>();
        cloud.LayersData.clear();
        for (const auto& layer : mEnv.Settings->Cells.CloudCfg.Layers) {
            // Every configured layer gets a list, even an empty one, so indexes in LayersData
            // match those in the settings.
            std::vector<GridPosition>& free = cloud.LayersData.emplace_back();
            for (const auto& [row, column] : layer) {
                const Entity* grid = GetGrid(cloud.CenterPos + GridPosition{row, column});
                const Entity* cover = grid ? grid->CellIn<Top>() : nullptr;
                const auto* other = cover ? cover->TryGet<CloudCellData>() : nullptr;
                // The cloud's own cells don't block it: a cover with the same Index counts as
                // free. A missing grid passes here too and is refused below.
                const bool isFree = !cover || (other && other->Index == cloud.Index);
                if (grid && grid->Is<IsShowing>() && isFree) {
                    // Offsets are stored, not places: with the centre at (4, 4), the offset {0, 1}
                    // tests grid (4, 5) and is kept as {0, 1}.
                    free.push_back({row, column});
                }
            }
        }
    }
    if (mEnv.Context.Count<CloudCtrl>() > 0) {
        HLog::Debug("InitCloudCtrls");
    }
}

}  // namespace Tolvar::Eliminate
