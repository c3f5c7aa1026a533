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
    mEnv.Context.Replace<StepMgr>({.MaxStep = pLevel.TotalStep, .CurStep = pLevel.TotalStep});
}
void LogicApi::CreateHintMgr() {
    mEnv.Context.Replace<HintMgr>({.TargetFrame = Ticks(Cfg().Logic.ShuffleBoardDelayTime)});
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
    GoalMgr goals{.IsNecessary = true, .GoalCnt = static_cast<int>(pLevel.GoalDatas.size())};
    uint32_t total = 0;  // open-ended goals make the sum wrap
    for (size_t i = 0; i < std::min(MostGoals, pLevel.GoalDatas.size()); ++i) {
        auto [id, count] = pLevel.GoalDatas[i];
        if (count == 0 && !CheckIsConvertGoal(id)) {
            count = Forever;
            goals.IsNecessary = false;
        }
        goals.Data.Set(id, count);
        total += static_cast<uint32_t>(count);
    }
    goals.InitialGoalCount = static_cast<int>(total);
    // Albums want a stamp for each of their places; the stamps have to know it when they are made.
    for (const BoardData& board : pLevel.BoardDatas) {
        for (const auto& [place, grid] : board.GridDatas) {
            if (grid.IsValid && !grid.IsHideGrid &&
                TransformCellId2CellType(grid.Top).Type == CellType::StampAlbum) {
                int& stamps = goals.Data[StampGoal];
                stamps += stamps != Forever;
            }
        }
    }
    mEnv.Context.Replace<GoalMgr>(std::move(goals));
}

void LogicApi::CreateMultiBoardMgr() {
    Entity& manager = mEnv.Context.Replace<MultiBoardMgr>({.Enable = CheckIsMultiBoard(),
                                                           .MinBoardRow = mEnv.MinBoardRow,
                                                           .MinBoardCol = mEnv.MinBoardCol,
                                                           .CurFocusPos = {HInt(17) / 2, HInt(13) / 2, 0}});
    if (!manager.Has<CameraMovingTask>()) {
        manager.Add<CameraMovingTask>();
    }
}

void LogicApi::CreateChargeMgr() {
    const EliChargeCfg& charge = Cfg().All.Charge;
    Entity& manager =
        mEnv.Context.Replace<ChargeMgr>({.Enable = true,
                                         .TargetScore = charge.MaxScore,
                                         .TargetFrame = Ticks(charge.ChargeIntervalTime + charge.ChargePrepareTime)});
    manager.Replace<ChargeScore>();
    manager.Replace<ReadyChargeTimer>({.MaxFrame = Ticks(charge.ChargeReadyMaxTime)});
    if (manager.Has<ApplyChargeEffect>()) {
        manager.Remove<ApplyChargeEffect>();
    }
    mEnv.ViewApi->UpdateChargeProgress(0);
}

void LogicApi::CreateCollectorMgr() {
    if (mEnv.Context.Has<CollectorMgr>()) {
        for (const auto& [id, holder] : mEnv.Context.Get<CollectorMgr>().Data) {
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
    if (manager.Has<DelayCompleteRewardGive>()) {
        manager.Remove<DelayCompleteRewardGive>();
    }
    manager.Replace<WinStreakReward>({.Stage = pWinStreakStage, .TargetFrame = CheckInterval});
}

void LogicApi::InitGoalsLayersRecorder() {
    mEnv.Context.Replace<GoalsLayersRecorder>({GetRemainGoalsLayers()});
}
void LogicApi::InitEliminateDataRecorder() {
    mEnv.Context.Replace<EliminateDataRecorder>();
}
void LogicApi::InitOpEffectRecorderCtrl() {
    mEnv.Context.Replace<OpEffectRecorderCtrl>(
        {.CheckCompleteFrameCount = Cfg().Logic.CheckOpEffectCompleteFrameCount});
}

// ---- Managers of obstacles

void LogicApi::CreateObstacleMgrs(const LevelData& pLevel) {
    const CellConfigs& cells = Cfg().Cells;
    // Each belongs to the goal of a certain cell; without that goal in the level there is none.
    const auto goalOf = [&](CellType pType, int pHp) {
        return mEnv.Config->GetCell(TransformCellType2CellId(pType, ColorType::None, pHp)).GoalId;
    };
    const auto thrown = [](const ThrowRules& pRules, int pHp) {
        return TransformCellType2CellId(pRules.ThrowCellType, pRules.ThrowCellColor, pHp);
    };
    const auto countOf = [&](int pGoalId) -> std::optional<int> {
        const auto goal = std::ranges::find(pLevel.GoalDatas, pGoalId, &GoalItem::CellId);
        return goal == pLevel.GoalDatas.end() ? std::nullopt : std::optional(goal->Count);
    };

    if (const auto count = countOf(thrown(cells.SuitcaseCfg, cells.SuitcaseCfg.ThrowCellHp))) {
        mEnv.Context.Replace<SuitcaseMgr>({*count, {}});
    }
    if (const auto count = countOf(thrown(cells.PopcornMachineCfg, 1))) {
        mEnv.Context.Replace<PopcornMachineMgr>({*count});
    }
    if (const auto count = countOf(mEnv.Config->GetCell(thrown(cells.MoleCfg, cells.MoleCfg.ThrowCellHp)).GoalId)) {
        mEnv.Context.Replace<MoleMgr>({*count, {}});
    }
    if (const auto count = countOf(goalOf(CellType::Crab, 1))) {
        mEnv.Context.Replace<CrabCtrl>({.CrabCount = *count});
    }
    if (const auto count = countOf(goalOf(CellType::DivingHelmet, 0))) {
        mEnv.Context.Replace<DivingHelmetCtrl>({.RemainCount = *count});
    }
    if (countOf(goalOf(CellType::Tortoise, 1))) {
        mEnv.Context.Replace<TortoiseCtrl>();
    }
    if (countOf(goalOf(CellType::MagicDove, 1))) {
        mEnv.Context.Replace<MagicDoveCtrl>();
    }
    if (countOf(goalOf(CellType::Bunny, 0))) {
        mEnv.Context.Replace<BunnyCtrl>();
    }
    if (countOf(goalOf(CellType::JellyFish, 6))) {
        mEnv.Context.Replace<JellyFishCtrl>();
    }
    if (countOf(goalOf(CellType::Cloud, 1))) {
        mEnv.Context.Replace<CloudsCtrl>({.BeginVelocity = cells.CloudCfg.BeginVelocity,
                                          .Acceleration = cells.CloudCfg.Acceleration,
                                          .MinVelocity = cells.CloudCfg.VelocityRange[0],
                                          .MaxVelocity = cells.CloudCfg.VelocityRange[1]});
    }
}

// ---- Groups

/// The controller of a group, or one that stands for all of the kind with index 0.
template <class Ctrl>
Entity& LogicApi::FindOrCreateCtrl([[maybe_unused]] int pIndex) {
    for (Entity& entity : mEnv.Context.Each<Ctrl>()) {
        if constexpr (requires { entity.template Get<Ctrl>().Index; }) {
            if (entity.template Get<Ctrl>().Index != pIndex) {
                continue;
            }
        }
        return entity;
    }
    Entity& entity = mEnv.Context.CreateEntity();
    auto& ctrl = entity.template Add<Ctrl>();
    if constexpr (requires { ctrl.Index; }) {
        ctrl.Index = pIndex;
    }
    return entity;
}

Entity& LogicApi::TryAdd2PufferCtrl(int pIndex, GridPosition pPosition) {
    Entity& entity = FindOrCreateCtrl<PufferCtrl>(pIndex);
    entity.Get<PufferCtrl>().Children.push_back(pPosition);
    return entity;
}

Entity& LogicApi::TryAdd2SushiCtrl(int pIndex, GridPosition pPosition) {
    Entity& entity = FindOrCreateCtrl<SushiCtrl>(pIndex);
    entity.Get<SushiCtrl>().Children.push_back(pPosition);
    ++entity.Get<SushiCtrl>().RemainCount;
    return entity;
}

Entity& LogicApi::TryAdd2StampAlbumCtrl(int pIndex, int pPriority, GridPosition pPosition) {
    Entity& entity = FindOrCreateCtrl<StampAlbumCtrl>(pIndex);
    auto& album = entity.Get<StampAlbumCtrl>();
    if (album.Children.empty()) {
        album.Priority = pPriority;
    }
    album.Children.push_back(pPosition);
    album.RemainEmptyList.push_back(pPosition);
    return entity;
}

Entity& LogicApi::TryAdd2JellyCtrl(bool pHasOctopus, GridPosition pPosition) {
    Entity& entity = FindOrCreateCtrl<JellyCtrl>(0);
    entity.Get<JellyCtrl>().Children.push_back(pPosition);
    entity.Get<JellyCtrl>().OctopusCount += pHasOctopus && !CheckIsMultiBoard();
    return entity;
}

Entity& LogicApi::TryAdd2IceCtrl(bool pHasMermaid, GridPosition pPosition) {
    Entity& entity = FindOrCreateCtrl<IceCtrl>(0);
    entity.Get<IceCtrl>().Children.push_back(pPosition);
    entity.Get<IceCtrl>().MermaidCount += pHasMermaid && !CheckIsMultiBoard();
    return entity;
}

void LogicApi::SetJellyOctopusCount(int pCount) {
    for (Entity& entity : mEnv.Context.Each<JellyCtrl>()) {
        entity.Get<JellyCtrl>().OctopusCount = pCount;
        return;
    }
}

void LogicApi::SetMermaidCount(int pCount) {
    for (Entity& entity : mEnv.Context.Each<IceCtrl>()) {
        entity.Get<IceCtrl>().MermaidCount = pCount;
        return;
    }
}

Entity& LogicApi::TryAdd2NewCloudCtrl(GridPosition pPosition) {
    Entity& entity = FindOrCreateCtrl<NewCloudCtrl>(0);
    entity.Get<NewCloudCtrl>().Children.push_back(pPosition);
    return entity;
}

TileCtrl& LogicApi::GetTileCtrl() {
    if (!mEnv.Context.Has<TileCtrl>()) {
        mEnv.Context.Add<TileCtrl>();
    }
    return mEnv.Context.Get<TileCtrl>();
}

Entity& LogicApi::TryAdd2TileCtrl(GridPosition pPosition) {
    ++GetTileCtrl().TileCount;
    GetTileCtrl().Children.Add(pPosition);
    return *mEnv.Context.EntityOf<TileCtrl>();
}

void LogicApi::InitPurpleGrassCtrl() {
    if (!mEnv.Context.Has<PurpleGrassCtrl>()) {
        mEnv.Context.Add<PurpleGrassCtrl>();
    }
}

void LogicApi::TryAdd2PurpleGrassCtrl() {
    InitPurpleGrassCtrl();
    ++mEnv.Context.Get<PurpleGrassCtrl>().ParterreCount;
}

PurpleGrassCtrl& LogicApi::GetPurpleGrassCtrl() {
    if (!mEnv.Context.Has<PurpleGrassCtrl>()) {
        TryAdd2PurpleGrassCtrl();
    }
    return mEnv.Context.Get<PurpleGrassCtrl>();
}

Entity* LogicApi::TryAdd2DivingHelmetCtrl(Entity& pCell) {
    Entity* entity = mEnv.Context.EntityOf<DivingHelmetCtrl>();
    if (!entity) {
        HLog::Error("TryAdd2DivingHelmetCtrl error! divingHelmetCtrlEntity is null.");
        return nullptr;
    }
    entity->Get<DivingHelmetCtrl>().Children.push_back(pCell);
    return entity;
}

Entity& LogicApi::TryAdd2CloudCtrl(int pIndex, Entity& pCell, bool pIsCenter) {
    Entity& entity = FindOrCreateCtrl<CloudCtrl>(pIndex);
    auto& cloud = entity.Get<CloudCtrl>();
    const GridPosition place = pCell.Get<GridPos>().Value;
    if (pIsCenter) {
        // Those that came before it counted from elsewhere.
        for (GridPosition& other : cloud.StableClouds) {
            other = other + cloud.CenterPos - place;
        }
        cloud.CenterPos = place;
    }
    cloud.Children.push_back(pCell);
    cloud.StableClouds.push_back(place - cloud.CenterPos);
    return entity;
}

void LogicApi::InitCloudCtrls() {
    for (Entity& entity : mEnv.Context.Each<CloudCtrl>()) {
        auto& cloud = entity.Get<CloudCtrl>();
        cloud.LayersData.clear();
        for (const auto& layer : Cfg().Cells.CloudCfg.Layers) {
            std::vector<GridPosition>& free = cloud.LayersData.emplace_back();
            for (const auto& [row, column] : layer) {
                const Entity* grid = GetGrid(cloud.CenterPos + GridPosition{row, column});
                if (grid && grid->Is<IsShowing>()) {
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
