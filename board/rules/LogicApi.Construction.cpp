#include "board/model/LevelData.h"
#include "board/model/components/Props.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/LogicApi.h"
#include "board/rules/PropApi.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using HMath::HInt;
using HMath::HVector3;
using ZelFramework::HLog;
using ZelFramework::Scheme::CellItem;

namespace Tolvar::Eliminate {

// ---- Places

HVector3 LogicApi::TransformGPos2HVec3(HInt pRow, HInt pColumn) const {
    const HInt size = Cfg().EliSize;
    return {size / 2 + (pColumn - 1) * size, size / 2 + (pRow - 1) * size, 0};
}

GridPosition LogicApi::TransformHVec32GPos(const HVector3& pPoint) const {
    const HInt size = Cfg().EliSize;
    if (pPoint.x <= -size || pPoint.x >= size * (mEnv.MaxCol - 1) || pPoint.y <= -size ||
        pPoint.y >= size * (mEnv.MaxRow - 1)) {
        return GridPosition::None;
    }
    return {((pPoint.y + size) / size).RawInt(), ((pPoint.x + size) / size).RawInt()};
}

HVector3 LogicApi::CalculateCameraPos(const HVector3& pFocus) const {
    const HInt size = Cfg().EliSize;
    return {(pFocus.y - 1) * size, (pFocus.x - 1) * size + size / 4, -10};
}

// ---- Grids

void LogicApi::CreateBoardData(const LevelData& pLevel) {
    if (!mEnv.Context.Has<Board>()) {
        mEnv.Context.Add<Board>().Add<IsNeedDelayMatchAll>();
    }
    Entity& board = BoardEntity();
    board.Get<IsNeedDelayMatchAll>().DelayFrameLst.clear();
    auto& data = board.Get<Board>();
    data.TurnNum = data.EndedTurnNum = 0;
    if (data.Rows != mEnv.MaxRow || data.Columns != mEnv.MaxCol) {
        for (EntityRef grid : data.Grids) {
            DestroyGrid(mEnv.Context.Find(grid));
        }
        data.Rows = mEnv.MaxRow;
        data.Columns = mEnv.MaxCol;
        data.Grids.assign(static_cast<size_t>(data.Rows * data.Columns), EntityRef());
    }
    board.Set<IsStable>(true);

    for (const BoardData& part : pLevel.BoardDatas) {
        for (const auto& [place, item] : part.GridDatas) {
            const GridPosition position = mEnv.TransformGridPos(place, part.Row);
            EntityRef& slot = data.Grids[static_cast<size_t>(position.Row * data.Columns + position.Column)];
            Entity* grid = mEnv.Context.Find(slot);
            if (!item.IsValid) {
                DestroyGrid(grid);
                slot = {};
                continue;
            }
            if (grid) {
                grid->Replace<ResourceInfo>();  // its view comes anew
                grid->Replace<Position>({TransformGPos2HVec3(position)});
            } else {
                grid = &CreateGrid(position);
                slot = *grid;
            }
            grid->Set<IsHideGrid>(item.IsHideGrid);
        }
    }
}

Entity& LogicApi::CreateGrid(GridPosition pPosition) {
    Entity& grid = mEnv.Context.CreateEntity();
    grid.Set<IsGrid>(true);
    grid.Set<IsShowing>(true);
    grid.Add<Widget>();
    grid.Add<Top>();
    grid.Add<Mid>();
    grid.Add<Bottom>();
    grid.Add<BottomCollection>();
    grid.Add<GridPos>({pPosition});
    grid.Add<GState>({GridState::Idle});
    grid.Add<Position>({TransformGPos2HVec3(pPosition)});
    grid.Add<EliminateCellData>();
    grid.Add<DelayEliminateGrid>();
    grid.Add<FallingData>({.CurVelocity = Cfg().BeginVelocity});
    grid.Add<FallingCompletedData>();
    grid.Add<FallingState>({FallingStateType::FallDown});
    grid.Add<DynamicLockFrame>();
    grid.Add<CellGeneratingData>();
    grid.Add<BombWaveDatas>();
    grid.Add<LastFallingDirData>({.MaxValidFrame = Ticks(Cfg().Logic.FallingDirDataValidTime),
                                  .FallDir = GridPosition::None,
                                  .FallingGPos = GridPosition::None});
    grid.Add<ResourceInfo>();
    return grid;
}

void LogicApi::DestroyGrid(Entity* pGrid) {
    if (!pGrid) {
        return;
    }
    DespawnStaticView(*pGrid);
    for (Entity* cell : {pGrid->CellIn<BottomCollection>(), pGrid->CellIn<Bottom>(), pGrid->CellIn<Mid>(),
                         pGrid->CellIn<Top>(), pGrid->CellIn<Widget>()}) {
        if (cell) {
            OnCellHpZero(*cell);
            cell->Replace<DestroyCell>();
        }
    }
    pGrid->Destroy();
}

// ---- Cells

void LogicApi::ApplyTableRow(Entity& pCell, const CellItem& pRow) {
    pCell.Replace<LogicLayer>({pRow.LogicLayer});
    pCell.Replace<ScreenLayer>({pRow.ScreenLayer});
    pCell.Set<IsSwappable>(pRow.IsSwappable);
    pCell.Set<IsMovable>(pRow.IsMovable);
    pCell.Set<IsJoinMatch>(pRow.IsJoinMatch);
    pCell.Set<IsSelectedByFly>(pRow.IsSelectedByFly);
    pCell.Set<IsSelectedByRainbow>(pRow.IsSelectedByRainbow);
    pCell.Set<IsShiftable>(pRow.IsShiftable);
}

Entity& LogicApi::CreateCell(CellType pType, ColorType pColor, int pHp, GridPosition pPosition, int pParams) {
    const int id = TransformCellType2CellId(pType, pColor, pHp);
    const CellItem& row = mEnv.Config->GetCell(id);
    const EliminateReasonSet* reasons = mEnv.Config->GetEliminateReasonCfg(id);
    const auto [low, high] = UnpackageParams(pParams);

    Entity& cell = mEnv.Context.CreateEntity();
    cell.Add<Cell>({pType});
    cell.Add<CellCfg>({id, &row});
    cell.Set<IsBigCell>(row.IsBigCell);
    if (row.LockBombEliFrame > 0) {
        cell.Add<ValidEliminateData_Bomb>({.TargetFrame = row.LockBombEliFrame});
    }
    cell.Add<EliminateReasonCfg>({reasons ? *reasons : EliminateReasonSet()});
    cell.Add<CellColor>({pColor});
    AddColorCell(cell, pColor);
    cell.Add<Hp>({pHp});
    cell.Set<IsInfiniteHp>(pHp == 0);
    cell.Add<GridPos>({pPosition});
    const bool isGoal = CheckIsValidGoal(row.GoalId);
    cell.Add<Score>({isGoal ? row.GoalScore : row.Score});
    ApplyTableRow(cell, row);
    cell.Set<IsLockGridMovable>(row.IsLockGridMovable);
    cell.Add<CellParams>({pParams});

    bool countsForGoal = isGoal;
    if (pType == CellType::Jelly || pType == CellType::Crab) {
        // Only those with something in them count.
        const bool isInhabited = low == 1;
        countsForGoal = isGoal && isInhabited;
        if (pType == CellType::Jelly) {
            cell.Set<IsHasOctopus>(isInhabited);
            cell.Get<Score>().Value = isInhabited || pHp > 2 ? row.GoalScore : row.Score;
        } else {
            cell.Set<IsHasCrab>(isInhabited);
            cell.Get<Score>().Value = isInhabited ? row.GoalScore : row.Score;
            if (mEnv.Context.Has<CrabCtrl>()) {
                mEnv.Context.Get<CrabCtrl>().Children.push_back(pPosition);
            }
        }
    } else if (pType == CellType::Bunny) {
        const int skin = high == 0 ? mEnv.EliminateRand.Rand.GetInt(1, 3) : high;
        cell.Add<BunnyCellDataComp>({cell, skin});
    }
    cell.Set<IsGoalLevel1>(countsForGoal && !CheckIsGoalLevel2(pType));
    cell.Set<IsGoalLevel2>(countsForGoal && CheckIsGoalLevel2(pType));
    if (countsForGoal) {
        cell.Get<Score>().Value += Cfg().Logic.AddScore_Goal;
    }

    SetUpKind(cell, pType, pHp, pPosition, pParams);
    if (Entity* collector = TryGetValidCollector(id)) {
        cell.Replace<CollectorRef>({*collector});
        AimAtCollector(cell, *collector);
    }
    if (pType == CellType::DivingHelmet) {
        TryAdd2DivingHelmetCtrl(cell);
    }
    if (CheckIsProp(pType) && CheckAutoTriggerPropState()) {
        cell.Add<DelayTriggerProp>({.TargetFrame = mEnv.Context.Get<AutoTriggerPropCtrl>().DelayTime});
    }
    if (!row.IsBigCell) {
        if (row.LogicLayer == EliminateConst::Mid) {
            AddCellToBoard(id);
        }
        cell.Add<ResourceInfo>();
    }
    cell.Add<Position>({TransformGPos2HVec3(pPosition)});
    return cell;
}

void LogicApi::SetUpKind(Entity& pCell, CellType pType, int pHp, GridPosition pPosition, int pParams) {
    const auto [low, high] = UnpackageParams(pParams);
    Entity* ctrl = nullptr;
    switch (pType) {
        case CellType::Row:
        case CellType::Col:
        case CellType::Fly:
        case CellType::Bomb:
            pCell.Add<IsSuperProp>({false});
            break;
        case CellType::Rainbow:
            pCell.Add<IsSuperProp>({mEnv.IsSuperRainbowActive});
            break;
        case CellType::Ice:
            pCell.Add<IceCellData>();
            ctrl = &TryAdd2IceCtrl(false, pPosition);
            break;
        case CellType::Jelly:
            ctrl = &TryAdd2JellyCtrl(pCell.Is<IsHasOctopus>(), pPosition);
            break;
        case CellType::Puffer:
            ctrl = &TryAdd2PufferCtrl(low, pPosition);
            break;
        case CellType::Cloud: {
            const bool isCenter = low == 2;
            pCell.Add<CloudCellData>({high, isCenter});
            ctrl = &TryAdd2CloudCtrl(high, pCell, isCenter);
            if (isCenter) {
                pCell.Replace<EliminateReasonCfg>({Cfg().Cells.CloudCfg.CenterEliReasonSet});
                pCell.Replace<Score>({0});
                pCell.Set<IsSelectedByFly>(false);
            }
            break;
        }
        case CellType::Footcloth:
            pCell.Add<FootclothGenerateType>({pParams});
            break;
        case CellType::NewCloud:
            ctrl = &TryAdd2NewCloudCtrl(pPosition);
            break;
        case CellType::Sushi:
            ctrl = &TryAdd2SushiCtrl(low, pPosition);
            break;
        case CellType::Tile:
            ctrl = &TryAdd2TileCtrl(pPosition);
            break;
        case CellType::StampAlbum:
            ctrl = &TryAdd2StampAlbumCtrl(low, high, pPosition);
            break;
        case CellType::Mole:
            InitPurpleGrassCtrl();
            break;
        case CellType::Chain:
            pCell.Add<ChainData>({pHp >= 3});
            break;
        case CellType::Suitcase:
        case CellType::PopcornMachine: {
            // What they throw may be wanted by a collector instead of a goal.
            const int goal = pCell.Get<CellCfg>().Cfg->GoalId;
            Entity* collector = CheckIsValidGoal(goal) ? nullptr : TryGetValidCollector(goal);
            if (collector) {
                AimAtCollector(pCell, *collector);
            }
            break;
        }
        default:
            break;
    }
    if (ctrl) {
        pCell.Add<CombineCell>({*ctrl});
    }
}

void LogicApi::AimAtCollector(Entity& pCell, const Entity& pCollector) {
    pCell.Set<ScoreUpdateByCollector>(true);
    UpdateCellScore(pCell, pCollector.Get<CellCfg>().Cfg->Score);
}

void LogicApi::UpdateCell(Entity& pCell, CellType pType, ColorType pColor, int pHp, GridPosition pPosition) {
    const int id = TransformCellType2CellId(pType, pColor, pHp);
    const CellItem& row = mEnv.Config->GetCell(id);
    const EliminateReasonSet* reasons = mEnv.Config->GetEliminateReasonCfg(id);

    pCell.Replace<Cell>({pType});
    if (row.LogicLayer == EliminateConst::Mid && !row.IsBigCell && pCell.Has<CellCfg>()) {
        RemoveCellFromBoard(pCell.Get<CellCfg>().Id);
        AddCellToBoard(id);
    }
    pCell.Replace<CellCfg>({id, &row});
    pCell.Replace<EliminateReasonCfg>({reasons ? *reasons : EliminateReasonSet()});
    RemoveColorCell(pCell, pCell.Get<CellColor>().Value);
    pCell.Replace<CellColor>({pColor});
    AddColorCell(pCell, pColor);
    pCell.Replace<Hp>({pHp});
    pCell.Replace<GridPos>({pPosition});

    const bool isGoal = CheckIsValidGoal(row.GoalId);
    Entity* grid = GetGrid(pPosition);
    const Entity* mermaid = grid ? grid->CellIn<BottomCollection>() : nullptr;
    if (pType == CellType::Ice && pCell.Get<IceCellData>().BottomHasMermaid && mermaid && mermaid->Has<BigCellRef>()) {
        const Entity* whole = mEnv.Context.Find(mermaid->Get<BigCellRef>().BigCell);
        UpdateCellScore(pCell, whole ? whole->Get<CellCfg>().Cfg->GoalScore : -1);
    } else if (pType == CellType::Suitcase || pType == CellType::PopcornMachine) {
        Entity* collector = isGoal ? nullptr : TryGetValidCollector(row.GoalId);
        if (collector) {
            AimAtCollector(pCell, *collector);
        } else {
            UpdateCellScore(pCell, isGoal ? row.GoalScore : row.Score);
        }
    } else if (pType == CellType::Cloud) {
        if (isGoal && !pCell.Get<CloudCellData>().IsCenter) {
            UpdateCellScore(pCell, row.GoalScore);
        }
    } else {
        UpdateCellScore(pCell, -1);
    }

    ApplyTableRow(pCell, row);
    pCell.Set<IsLockGridMovable>(row.IsLockGridMovable);

    bool countsForGoal = isGoal;
    if (pType == CellType::Crab && !pCell.Is<IsHasCrab>()) {
        countsForGoal = false;
        pCell.Replace<Score>({row.Score});
    } else if (pType == CellType::Jelly && !pCell.Is<IsHasOctopus>()) {
        countsForGoal = false;
        pCell.Replace<Score>({pHp < 3 ? row.Score : row.GoalScore});
    }
    pCell.Set<IsGoalLevel1>(countsForGoal && !CheckIsGoalLevel2(pType));
    if (countsForGoal) {
        if (CheckIsGoalLevel2(pType)) {
            pCell.Set<IsGoalLevel2>(true);
        }
        pCell.Replace<Score>({pCell.Get<Score>().Value + Cfg().Logic.AddScore_Goal});
    }
}

void LogicApi::UpdateCellScore(Entity& pCell, int pScore) {
    if (!pCell.Has<Score>()) {
        return;
    }
    if (pScore < 0) {
        const CellItem& row = *pCell.Get<CellCfg>().Cfg;
        pScore = CheckIsValidGoal(row.GoalId) ? row.GoalScore : row.Score;
    }
    pCell.Replace<Score>({pScore});
}

void LogicApi::OnCellHpZero(Entity& pCell) {
    if (pCell.Has<BeRainbowSelected>()) {
        mEnv.PropApi->UnlockBeSelectedByRainbow(pCell);
    }
    if (!TryCollectCellForCollector(pCell)) {
        // Big cells are counted by their own rules.
        const bool isWorthIt = !pCell.Is<IsBigCell>();
        if (pCell.Is<IsGoalLevel1>()) {
            pCell.Set<IsGoalLevel1>(false);
            if (isWorthIt) {
                TryCollectGoal(pCell);
            }
        }
        if (pCell.Is<IsGoalLevel2>()) {
            pCell.Set<IsGoalLevel2>(false);
            if (isWorthIt) {
                TryCollectGoal(pCell);
            }
        }
    }
    RemoveColorCell(pCell, pCell.Get<CellColor>().Value);
    if (pCell.Has<DirectEliminateCell>()) {
        pCell.Remove<DirectEliminateCell>();
    }
    mEnv.PropApi->ChangeFlyTarget(pCell, nullptr);
    if (pCell.Get<LogicLayer>().Value == EliminateConst::Mid && !pCell.Is<IsBigCell>()) {
        RemoveCellFromBoard(pCell.Get<CellCfg>().Id);
    }
}

// ---- Big cells

Entity& LogicApi::CreateBigCell(CellType pType, ColorType pColor, int pHp, GridPosition pPosition, int pSize,
                                const TopBigCellParam* pParam) {
    const int id = TransformCellType2CellId(pType, pColor, pHp);
    const CellItem& row = mEnv.Config->GetCell(id);
    auto [value2, value1] = UnpackageParams(pSize, pType == CellType::Rocket ? 100'000 : 100);
    if (pType == CellType::Nest && (value2 == 0 || value2 >= 5)) {
        if (value2 == 0) {
            HLog::Warning("冰屋参数不能为0, 已被设置为1");
        } else {
            HLog::Error("冰屋参数不能大于4, dir : {0}, 已被设置为1", value2);
        }
        value2 = 1;
    }

    Entity& cell = mEnv.Context.CreateEntity();
    cell.Add<BigCell>({.CellType = pType});
    cell.Add<CellCfg>({id, &row});
    cell.Add<CellColor>({pColor});
    cell.Add<BigCellSize>({value1, value2});
    cell.Add<Hp>({pType == CellType::Sunflower ? value1 % 10 : pHp});
    cell.Add<GridPos>({pPosition});
    cell.Add<Score>({CheckIsValidGoal(row.GoalId) ? row.GoalScore : row.Score});
    ApplyTableRow(cell, row);

    if (pType == CellType::Persiennes && pParam) {
        const CollectorData data{pParam->IntArg1, pParam->IntArg2, pParam->IntArg2, pParam->IntArg3};
        cell.Replace<Hp>({data.Count});
        cell.Add<CollectorData>(data);
        auto& queues = mEnv.Context.Get<CollectorMgr>().Data;
        Entity* holder = queues.Contains(data.CellId) ? mEnv.Context.Find(queues.At(data.CellId)) : nullptr;
        if (holder) {
            auto& waiting = holder->Get<CollectorQue>().Lst;
            const auto later = std::ranges::find_if(waiting, [&](EntityRef pOther) {
                return mEnv.Context.Find(pOther)->Get<CollectorData>().Priority > data.Priority;
            });
            waiting.insert(later, cell);
        } else {
            queues.Set(data.CellId, CreateCollectorQue(cell));
        }
    }
    cell.Add<Position>({TransformGPos2HVec3(pPosition)});
    return cell;
}

Entity& LogicApi::CreateCollectorQue(Entity& pCollector) {
    Entity& holder = mEnv.Context.CreateEntity();
    holder.Add<CollectorQue>({{pCollector}});
    return holder;
}

void LogicApi::InitBigCell(Entity& pBigCell) {
    const CellConfigs& cells = Cfg().Cells;
    const CellType type = pBigCell.Get<BigCell>().CellType;
    const auto [value1, value2] = pBigCell.Get<BigCellSize>();
    const GridPosition anchor = pBigCell.Get<GridPos>().Value;
    const int hp = pBigCell.Get<Hp>().Value;

    // Most are blocks in the middle layer, from the anchor upwards and to the right.
    int rows = 2;
    int columns = 2;
    EntityRef (*partOf)(const Entity&) = [](const Entity& pGrid) { return pGrid.Get<Mid>().Cell; };
    const BigCellRules* rules = nullptr;
    EliminateReasonSet reasons;
    bool hasRecord = true;
    std::vector<GridPosition> places;

    switch (type) {
        case CellType::Cabinet:
            rules = &cells.CabinetCfg;
            reasons = hp == 9 ? cells.CabinetCfg.EliReasonSet_9 : rules->EliReasonSet;
            hasRecord = false;
            break;
        case CellType::Sunflower: {
            rules = &cells.SunflowerCfg;
            const GridPosition steps[] = {GridPosition::Up, GridPosition::Right, GridPosition::Down, GridPosition::Left};
            const GridPosition step = steps[std::clamp(value2, 0, 3)];
            for (int i = 0; i < value1 % 10 + 2; ++i) {
                places.push_back(anchor + step * i);
            }
            break;
        }
        case CellType::Mermaid:
            reasons = cells.MermaidCfg.EliReasonSet;
            rows = value2 != 0 ? value1 : 2 * value1;
            columns = value2 != 0 ? 2 * value1 : value1;
            partOf = [](const Entity& pGrid) { return pGrid.Get<BottomCollection>().Cell; };
            hasRecord = false;
            break;
        case CellType::Nest:
            rules = &cells.NestCfg;
            break;
        case CellType::Persiennes:
            reasons = cells.PersiennesCfg.EliReasonSet;
            rows = value1;
            columns = value2;
            partOf = [](const Entity& pGrid) { return pGrid.Get<Top>().Cell; };
            hasRecord = false;
            break;
        case CellType::LightBox:
            rules = &cells.LightBoxCfg;
            pBigCell.Replace<LightBoxData>({{ColorType::Color1, ColorType::Color3, ColorType::Color4, ColorType::Color2,
                                             ColorType::Color1, ColorType::Color3, ColorType::Color4, ColorType::Color2}});
            break;
        case CellType::Dolphin:
            rules = &cells.DolphinCfg;
            rows = value2 != 0 ? 1 : 2;
            columns = value2 != 0 ? 2 : 1;
            pBigCell.Replace<BigCellSizeReal>({columns, rows});
            break;
        case CellType::Rocket:
            rules = &cells.RocketCfg;
            reasons = hp > 4 ? cells.Rocket1Cfg.EliReasonSet : rules->EliReasonSet;
            places = {anchor + GridPosition::Up, anchor + GridPosition::UpRight, anchor, anchor + GridPosition::Right};
            break;
        case CellType::Parterre:
            rules = &cells.ParterreCfg;
            break;
        case CellType::SharkCage:
            rules = &cells.SharkCageCfg;
            pBigCell.Replace<BigCellSizeReal>({2, 2});
            break;
        case CellType::JellyFish:
            rules = &cells.JellyFishCfg;
            rows = columns = 3;
            break;
        case CellType::PunchStrengthTester:
            rules = &cells.PunchStrengthTesterCfg;
            reasons = hp < 4 ? rules->EliReasonSet : cells.PunchStrengthTesterCfg.EliReasonSet_Cover;
            columns = 3;
            break;
        default:
            HLog::Error("InitBigCell error! 尚未处理的大型棋子类型：{0}, LevelId : {1}", ZelFramework::NameOf(type),
                        mEnv.CurLevelData ? mEnv.CurLevelData->Level : 0);
            return;
    }
    if (rules && reasons.Empty()) {
        reasons = rules->EliReasonSet;
    }
    if (places.empty()) {
        for (int row = 0; row < rows; ++row) {
            for (int column = 0; column < columns; ++column) {
                places.push_back(anchor + GridPosition{row, column});
            }
        }
    }

    int colors = value1;
    bool hasCountedMermaid = false;
    for (GridPosition place : places) {
        Entity* grid = GetGrid(place);
        Entity* part = grid ? mEnv.Context.Find(partOf(*grid)) : nullptr;
        if (!part) {
            HLog::Error("A big cell lacks a part: {0} at {1}", ZelFramework::NameOf(type), place.ToString());
            continue;
        }
        auto& big = pBigCell.Get<BigCell>();
        big.CellLst.push_back(*part);
        big.GPosLst.push_back(part->Get<GridPos>().Value);
        part->Replace<BigCellRef>({pBigCell});
        if (type == CellType::Persiennes) {
            UpdateCellScore(*part, 0);
        } else if (type == CellType::Sunflower) {
            part->Replace<Score>({pBigCell.Get<CellCfg>().Cfg->GoalScore});
            part->Replace<CellCfg>(CellCfg(pBigCell.Get<CellCfg>()));
        } else if (type == CellType::Rocket) {
            part->Replace<RocketData>({static_cast<ColorType>(colors % 10)});
            colors /= 10;
        }
        part->Replace<EliminateReasonCfg>({reasons});
        part->Set<IsBigCellAnchor>(place == anchor);

        // The ice over a mermaid hides it, and counts as much.
        Entity* ice = type == CellType::Mermaid ? grid->CellIn<Bottom>() : nullptr;
        if (ice && ice->Get<Cell>().CellType == CellType::Ice) {
            UpdateCellScore(*ice, pBigCell.Get<CellCfg>().Cfg->GoalScore);
            ice->Replace<IceCellData>({true});
            Entity* ctrl = ice->Has<CombineCell>() ? mEnv.Context.Find(ice->Get<CombineCell>().Ctrl) : nullptr;
            if (ctrl && !std::exchange(hasCountedMermaid, true)) {
                ++ctrl->Get<IceCtrl>().MermaidCount;
            }
        }
    }

    if (rules) {
        pBigCell.Replace<ValidEliminateData_Bomb>({.TargetFrame = Ticks(rules->BombEliminateTimeLimit)});
    }
    if (hasRecord) {
        pBigCell.Replace<EliDataRecord>({.TargetFrame = Ticks(Cfg().Logic.EliDataRecordValidTime)});
    }
    if (type == CellType::Parterre) {
        TryAdd2PurpleGrassCtrl();
    } else if (type == CellType::JellyFish) {
        JellyFishData data{.Color = static_cast<ColorType>(value2)};
        for (int digits = value1; digits > 0; digits /= 10) {
            if (digits % 10 != 0) {
                data.ContainColors.push_back(static_cast<ColorType>(digits % 10));
            }
        }
        std::ranges::sort(data.ContainColors);
        pBigCell.Replace<JellyFishData>(std::move(data));
    } else if (type == CellType::PunchStrengthTester) {
        TryRegisterPunchStrengthTesterBigCell(pBigCell);
        InitPunchStrengthTesterPropFromLevelDir(pBigCell);
    }

    const HVector3 begin = pBigCell.Get<Position>().Value;
    const HVector3 center = type == CellType::Sunflower
                                ? begin
                                : (begin + TransformGPos2HVec3(anchor + GridPosition{rows - 1, columns - 1})) / 2;
    pBigCell.Replace<ResourceInfo>();
    pBigCell.Replace<BigCellAnchorData>({center - begin});
    pBigCell.Replace<Position>({center});
}

void LogicApi::UpdateBigCell(Entity& pBigCell, CellType pType, ColorType pColor, int pHp, GridPosition pPosition) {
    const int id = TransformCellType2CellId(pType, pColor, pHp);
    const CellItem& row = mEnv.Config->GetCell(id);
    pBigCell.Replace<CellCfg>({id, &row});
    pBigCell.Replace<CellColor>({pColor});
    pBigCell.Replace<GridPos>({pPosition});
    UpdateCellScore(pBigCell, -1);
    ApplyTableRow(pBigCell, row);
    pBigCell.Replace<Position>({TransformGPos2HVec3(pPosition)});
}

// ---- Exits and slides

void LogicApi::CreateBirdExit(GridPosition pPosition) {
    Entity& exit = mEnv.Context.CreateEntity();
    exit.Set<IsBirdExit>(true);
    exit.Add<GridPos>({pPosition});
    exit.Add<Position>({TransformGPos2HVec3(pPosition) + HVector3(0, HInt(-0.35f) * Cfg().EliSize, 0)});
    exit.Add<ResourceInfo>();
    GetGrid(pPosition)->Replace<BirdExitComp>({exit});
}

void LogicApi::CreateSlideEnter(int pIndex, GridPosition pEnter, GridPosition pExit) {
    Entity& end = mEnv.Context.CreateEntity();
    end.Set<IsSlideEnter>(true);
    end.Add<SlideIndex>({pIndex});
    end.Add<GridPos>({pEnter});
    end.Add<Position>({TransformGPos2HVec3(pEnter) + HVector3(0, HInt(-0.64f) * Cfg().EliSize, 0)});
    end.Add<ResourceInfo>();
    GetGrid(pEnter)->Replace<SlideEnterComp>({end, pExit});
}

void LogicApi::CreateSlideExit(int pIndex, GridPosition pEnter, GridPosition pExit) {
    Entity& end = mEnv.Context.CreateEntity();
    end.Set<IsSlideExit>(true);
    end.Add<SlideIndex>({pIndex});
    end.Add<GridPos>({pExit});
    end.Add<Position>({TransformGPos2HVec3(pExit) + HVector3(0, HInt(0.64f) * Cfg().EliSize, 0)});
    end.Add<ResourceInfo>();
    GetGrid(pExit)->Replace<SlideExitComp>({end, pEnter});
}

}  // namespace Tolvar::Eliminate
