/*
 * Makes boards, puts levels on them, copies them and drives them without a screen. A board from
 * MakeBoard has settings, services and systems but no level; BuildAsDesigned or InitLogicData adds
 * that, and then RunLogicFrameTo and WaitUntilBoardStable move it on by calls of LogicUpdate.
 * CopyBoard starts from a board in play instead and equips the copy with the same systems.
 * CountMissingGoals works on a built level, as it reads the current level data, the goals and the
 * cells on the grids.
 */
#include "board/pipeline/Boards.h"

#include "board/model/LevelData.h"
#include "board/model/components/Cells.h"
#include "board/model/components/Grids.h"
#include "board/model/components/Managers.h"
#include "board/model/components/Obstacles.h"
#include "board/model/components/Props.h"
#include "board/pipeline/ColorMap.h"
#include "board/pipeline/LogicDataCreator.h"
#include "board/rules/DDAApi.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/FallDownApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/HintApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/rules/Services.h"
#include "board/rules/kinds/KindRules.h"
#include "config/tables/Board.h"
#include "framework/logging/HLog.h"

#include <set>

namespace Tolvar::Eliminate {

namespace {

// Shared by new boards and copies, so that both run the same systems; pSource is null for a new
// board.
void Equip(EcsEnv& pEnv, const EcsEnv* pSource) {
    AddServices(pEnv, pSource);
    pEnv.LogicSystems = AllLogicSystems();
    pEnv.FallingMove = FallingMoveSystem;
}

/// So that the first levels need not make room.
void PreCreateEntities(LogicContext& pContext) {
    constexpr size_t OfAFullBoard = 256;
    pContext.Reserve<Cell, LogicView, GridPos, Position, Score, CellGeneratingData, DelayEliminateGrid, LockingGrid,
                     FallingCell, SwappingCell, SwapGridData, SwapDir, EliminatingCell, NormalEliminateData,
                     DestroyCell, LockCellEliminate, ValidEliminateData_Bomb, DelayConvertToOtherCell,
                     LockAndDelayEliminate, DelayProcessDirSkill, DelayProcessNonDirSkill, DelaySkillTrigger,
                     LogicEffect, DestroyEffect, FlyCfgData, FlyFlyingData, BeFlySelectedData, RainbowCfgData,
                     RainbowSelectTargetData, FindMaxColor, CheckCount, CheckSameColorByRainbow, BeRainbowSelected>(
        OfAFullBoard);
}

// The board's own mark is not enough: a shuffle may still be going on, and with several boards the
// switch between them must be idle and the camera still. With MultiBoardMgr off, neither of these
// two is looked at.
bool IsAtRest(LogicContext& pContext) {
    const Entity& board = *pContext.EntityOf<Board>();
    const MultiBoardMgr& boards = pContext.Get<MultiBoardMgr>();
    return board.Is<IsStable>() && !board.Has<ShufflingBoard>() &&
           (!boards.Enable ||
            (boards.State == MultiBoardState::Idle && pContext.Get<LevelStateMgr>().State != LevelState::CameraMoving));
}

}  // namespace

std::unique_ptr<EcsEnv> MakeBoard(std::shared_ptr<const BoardSettings> pSettings,
                                  std::shared_ptr<const EliminateConfigs> pConfig, LiveGame* pGame) {
    auto env = std::make_unique<EcsEnv>(pGame);
    PreCreateEntities(env->Context);
    // Settings and config are in place before Equip, so that a service which reads them while it
    // is being added finds them.
    env->Settings = std::move(pSettings);
    env->Config = std::move(pConfig);
    Equip(*env, nullptr);
    return env;
}

std::unique_ptr<EcsEnv> CopyBoard(const EcsEnv& pSource) {
    // This only warns; the copy is made all the same.
    if (!pSource.FallDownApi->State.IsBoardStable) {
        ZelFramework::HLog::Warning("需要在棋盘稳定时进行EcsEnv拷贝");
    }
    auto env = std::make_unique<EcsEnv>(pSource);
    Equip(*env, &pSource);
    return env;
}

void BuildAsDesigned(EcsEnv& pEnv, const LevelData& pLevel) {
    // Goes first because it reseeds the random numbers and chooses the colours; the steps below
    // work with CurLevelData, not with pLevel's undecided pieces.
    PrepareLevelData(pEnv, pLevel);
    pEnv.RuntimeEliLogicCfg = std::make_shared<const RuntimeEliLogicCfg>(*pEnv.Settings, pLevel.SingleBoardHeight,
                                                                         pLevel.SingleBoardWidth, pEnv.Clock);
    pEnv.DDAApi->InitDDAMgr();
    pEnv.GenerateApi->InitCreateDatas(*pEnv.CurLevelData);
    LogicDataCreator::Create(pEnv);
    pEnv.GenerateApi->InitCreateFocusGoalsData();
}

void InitLogicData(EcsEnv& pEnv, const LevelData& pLevel) {
    BuildAsDesigned(pEnv, pLevel);
    pEnv.HintApi->AdjustBoardOnLevelBefore();
}

// Starts from what is left of each goal, raises it by what collectors still want, and lowers it by
// what the board holds or will throw. With 20 left, a collector wanting 5, a throw of 3 and four
// cells worth 1 each, the result is 20 + 5 - 3 - 4 = 18. Goals that are covered stay in the map
// with 0 or less.
std::map<int, int> CountMissingGoals(EcsEnv& pEnv) {
    std::set<int> entering;
    const auto enter = [&](const std::vector<CreateCellDataItem>& pTable) {
        for (const CreateCellDataItem& item : pTable) {
            entering.insert(pEnv.Config->GetCell(item.CellId).GoalId);
        }
    };
    enter(pEnv.CurLevelData->CreateCellDatas);
    for (const BoardData& board : pEnv.CurLevelData->BoardDatas) {
        for (const SpecialCreateCellData& own : board.SpecialCreateCellDatas) {
            enter(own.CreateCellDatas);
        }
    }
    std::map<int, int> missing;
    for (const auto& [goal, left] : pEnv.Context.Get<GoalMgr>().Data) {
        const CellType kind = KindOf(goal);
        if (left > 0 && left < LogicApi::Forever && !entering.contains(goal) && !KindRules::Of(kind).IsEndless) {
            missing[goal] = left;
        }
    }
    const auto add = [&](int pGoal, int pCount) {
        // Goals filtered out above are not in the map and must not be added by a count.
        if (const auto goal = missing.find(pGoal); goal != missing.end()) {
            goal->second -= pCount;
        }
    };

    for (const Entity& blind : pEnv.Context.Each<CollectorData>()) {  // takes its share before the goal does
        const auto& wanted = blind.Get<CollectorData>();
        add(pEnv.Config->GetCell(wanted.CellId).GoalId, -wanted.RemainCount);
    }

    std::set<const Entity*> counted;
    for (const Entity& grid : pEnv.Context.Each<ThrowCellData>()) {
        const auto& thrown = grid.Get<ThrowCellData>();  // once there is room
        add(pEnv.Config->GetCell(CellIdOf(thrown.Cell, thrown.Color, thrown.Hp)).GoalId, thrown.Count);
        // The source of a throw under way is noted, so that the walk over the grids does not count
        // it a second time as a cell.
        counted.insert(pEnv.Context.Find(thrown.SrcCell));
    }
    std::set<CellType> throwers;
    pEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        for (const Entity* cell : LogicApi::CellsOf(pGrid)) {
            // A big cell is met once on each grid it covers; going to the whole lets the sets
            // below count it once.
            const Entity* whole = cell && cell->Has<BigCellRef>() ? LogicApi::WholeOf(*cell) : cell;
            if (!whole || !LogicApi::CheckCellIsFlyAttackTarget(cell)) {
                continue;
            }
            const CellType kind = cell->Get<Cell>().CellType;
            if (const auto toThrow = KindRules::Of(kind).LeftToThrow) {
                // Such a kind keeps one count for the whole board, so only the first cell of the
                // kind adds it.
                const int* left = toThrow(pEnv);
                if (left && throwers.insert(kind).second) {
                    add(whole->Get<CellCfg>().Cfg->GoalId, *left);
                }
            } else if (counted.insert(whole).second) {
                add(whole->Get<CellCfg>().Cfg->GoalId, whole->Get<CellCfg>().Cfg->ProvideGoalCount);
            }
        }
    });
    return missing;
}

void RunLogicFrameTo(EcsEnv& pEnv, int pTick) {
    pEnv.IsRunLogicFrame = true;
    // A tick that is already reached runs nothing, and the loop relies on LogicUpdate to raise
    // Tick.
    while (pEnv.Context.Get<Tick>().Value < pTick) {
        pEnv.LogicUpdate();
    }
    pEnv.IsRunLogicFrame = false;
}

void WaitUntilBoardStable(EcsEnv& pEnv) {
    // One tick runs before the first look, so even a board at rest moves on by one.
    pEnv.LogicUpdate();
    for (int i = 0; !IsAtRest(pEnv.Context); ++i) {
        // By now 3601 updates have run, the one above and 3600 in this loop; the board is left as
        // it is, still moving.
        if (i == 3600) {
            ZelFramework::HLog::Warning("WaitUntilBoardStable error! Timeout...");
            return;
        }
        pEnv.LogicUpdate();
    }
}

}  // namespace Tolvar::Eliminate
