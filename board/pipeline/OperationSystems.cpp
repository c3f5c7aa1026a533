/*
 * Carries operations into the rules of the board and follows them up tick by tick.
 * LogicInputSystem takes the player's waiting input and then the items of a record that are due,
 * and Replay maps each item to the call that repeats it. SwappingSystem ends swaps whose time is
 * up and sets off the eliminations they left on the grid. MatchSystem searches the board when
 * IsNeedMatchAll asks for it. The systems talk to each other through components on the board and
 * its grids, such as LockMatch and SwappingCell.
 */
#include "board/model/BoardEvents.h"
#include "board/model/Boosters.h"
#include "board/model/components/Props.h"
#include "board/pipeline/LevelStages.h"
#include "board/rules/DDAApi.h"
#include "board/rules/EliminateApi.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/EventApi.h"
#include "board/rules/GenerateApi.h"
#include "board/rules/InputApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/MatchApi.h"
#include "board/rules/RewardApi.h"
#include "board/rules/SwapApi.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"

using ZelFramework::AutoTestEvent;
using ZelFramework::GlobalEvent;

/// These systems turn the player's operations, or those of a record, into swaps and matches.
namespace Tolvar::Eliminate {

// ---- Records

static void AddSteps(EcsEnv& pEnv, int pCount) {
    // The count may be negative, to take steps away. The level is set to Running in either case.
    pEnv.LogicApi->AddStep(pCount, false);
    pEnv.LogicApi->SetLevelState(LevelState::Running);
}

/// The booster of a record works as the player's did: the board waits for its end, too.
static void UseMagic(EcsEnv& pEnv, int pIndex, GridPosition pPosition) {
    pEnv.LogicApi->SelectMagic(pIndex);
    pEnv.LogicApi->UseMagic(pPosition);
    pEnv.LogicApi->CancleUseMagic();  // dice are recorded even when they find no arrangement
}

using Record = std::deque<RecordableOperationDataItem>;

static void ReplayDDA(EcsEnv& pEnv, const RecordableOperationDataItem& pFirst, Record& pNext) {
    // The row of the first position serves as the switch: above 0 means on.
    const bool isOn = pFirst.Pos1.Row > 0;
    // Gets the rest of the record too, since one item alone does not hold the whole ratio. Without
    // a result nothing is changed.
    const std::optional<Vector4Int> ratio = JoinDifficulty(pFirst, pNext);
    if (!ratio) {
        return;
    }
    pEnv.DDAApi->SetDDADirectly(isOn, *ratio);
    pEnv.Game.SetDDAGUI(isOn, *ratio);
}

/// pNext is what the record goes on with.
static void Replay(EcsEnv& pEnv, const RecordableOperationDataItem& pItem, Record& pNext) {
    using enum RecordableOperationDataType;
    // The order of both lists must match that of the record types, because from() turns a type
    // into an index. CreatePropFly, two after CreatePropRow, gives Props[2].
    constexpr CellType Props[] = {CellType::Row, CellType::Col, CellType::Fly, CellType::Bomb, CellType::Rainbow};
    // Has no Fly, as the types BoosterPropFly and AddStepPropFly are handled in cases of their
    // own.
    constexpr CellType Boosters[] = {CellType::Row, CellType::Col, CellType::Bomb, CellType::Rainbow};
    const GridPosition place = pItem.Pos1;
    const auto from = [&](RecordableOperationDataType pFirst) {
        return static_cast<size_t>(pItem.DataType) - static_cast<size_t>(pFirst);
    };
    const auto create = [&](const NewCell& pNew) { pEnv.GenerateApi->CreateByTest(pNew, place); };
    switch (pItem.DataType) {
        case Swap: pEnv.SwapApi->Swap(place, pItem.Pos2); break;
        case DoubleClick:
            pEnv.InputApi->DoubleClick(place);
            pEnv.EventApi->PublishGlobal(GlobalEvent::Global_Eli_SingleClick, place);
            break;
        case CreatePropRow:
        case CreatePropCol:
        case CreatePropFly:
        case CreatePropBomb:
        case CreatePropRainbow: create({.Type = Props[from(CreatePropRow)]}); break;
        case CreateNormal1:
        case CreateNormal2:
        case CreateNormal3:
        case CreateNormal4:
        case CreateNormal5:
        // Colours count from 1, so CreateNormal1 with its distance of 0 becomes colour 1.
        case CreateNormal6: create({CellType::Normal, static_cast<ColorType>(from(CreateNormal1) + 1)}); break;
        case CreateNormalRand: {
            const int color = pEnv.EliminateRand.GetRandomColor(pEnv.CurLevelData->ColorCount);
            create({CellType::Normal, static_cast<ColorType>(color)});
            break;
        }
        case CreateNormal8: create({CellType::Normal, ColorType::Colorful}); break;
        case AddStep:
            // Pos1.Row holds the steps added. If it is 0 and Pos2.Row is 5, 5 steps are taken
            // away; if it is -3 and Pos2.Row is 1, 3 are added. With 0 in both nothing happens.
            if (place.Row >= 1) {
                AddSteps(pEnv, place.Row);
            } else if (pItem.Pos2.Row >= 1) {  // how many were taken away, or 1 beside what was added
                AddSteps(pEnv, place.Row < 0 ? -place.Row : -pItem.Pos2.Row);
                pEnv.Game.Publish(AutoTestEvent::OnCheatingOperation);
            }
            break;
        case BoosterPropRow:
        case BoosterPropCol:
        case BoosterPropBomb:
        case BoosterPropRainbow: pEnv.RewardApi->GiveBoosterProp(place, Boosters[from(BoosterPropRow)]); break;
        case BoosterPropFly: pEnv.RewardApi->GiveBoosterProp(place, CellType::Fly); break;
        case AddStepPropRow:
        case AddStepPropCol:
        case AddStepPropBomb:
        case AddStepPropRainbow: pEnv.RewardApi->GiveAddStepProp(place, Boosters[from(AddStepPropRow)]); break;
        case AddStepPropFly: pEnv.RewardApi->GiveAddStepProp(place, CellType::Fly); break;
        case WinStreakPropRow:
        case WinStreakPropCol:
        case WinStreakPropFly:
        case WinStreakPropBomb:
        case WinStreakPropRainbow: pEnv.RewardApi->GiveWinStreakProp(place, Props[from(WinStreakPropRow)]); break;
        case UsePropEffectHammer:
        case UsePropEffectRandomPropBox:
        case UsePropEffectShuffleDice:
        case UsePropEffectMagicRow:
        case UsePropEffectMagicCol: UseMagic(pEnv, BoosterNumber(pItem.DataType, &Booster::Record), place); break;
        case SetDDA: ReplayDDA(pEnv, pItem, pNext); break;
        case BoardStable:
            // Completes a guide's stage only if the item marks the end of one and the manager is
            // waiting for it.
            if (LevelStages::IsGuideEnd(pItem) && pEnv.Context.Get<GuideMgr>().IsWaited) {
                LevelStages::OnGuideStageCompleted(pEnv);
            }
            break;
        // Nothing is repeated for these two.
        case SingleClick:
        case ReleaseCharge: break;
    }
}

/// Whatever players do or are given is recorded anew when it is done again, also when nothing comes of it.
static bool IsRecordedAnew(const RecordableOperationDataItem& pItem) {
    using enum RecordableOperationDataType;
    // An AddStep with 0 in both rows does nothing in Replay, so no new entry is expected. The
    // range below relies on the numeric order of the types, from AddStep up to but without SetDDA.
    const bool isNothing = pItem.DataType == AddStep && pItem.Pos1.Row == 0 && pItem.Pos2.Row == 0;
    return pItem.DataType == Swap || pItem.DataType == DoubleClick ||
           (pItem.DataType >= AddStep && pItem.DataType < SetDDA && !isNothing);
}

void LogicInputSystem(EcsEnv& pEnv) {
    Entity& board = *pEnv.Context.EntityOf<Board>();
    if (board.Has<ToLogicInput>()) {
        // Copied, because the component is removed before the input is carried out. That way one
        // input acts once.
        const ToLogicInput input = board.Get<ToLogicInput>();
        board.Remove<ToLogicInput>();
        switch (input.InputType) {
            case LogicInputType::Swap: pEnv.SwapApi->Swap(input.Pos1, input.Pos2); break;
            case LogicInputType::DoubleClick: pEnv.InputApi->DoubleClick(input.Pos1); break;
            case LogicInputType::UseMagic: pEnv.LogicApi->UseMagic(input.Pos1); break;
        }
    }
    // In the first case the environment replays its own datas, otherwise those of the game, which
    // may be null.
    Record* record = pEnv.IsRunLogicFrame ? &pEnv.RecordableDatas : pEnv.Game.GetReshowDatas();
    if (!record || record->empty()) {
        return;
    }
    // Only the front is looked at, so the record must be in the order of its frames. Several items
    // of one tick are done in a row.
    while (!record->empty() && record->front().Frame == pEnv.LogicApi->GetCurTick()) {
        // A copy, as pop_front destroys the original. Replay needs the item gone, so that the
        // queue holds only what follows it.
        const RecordableOperationDataItem item = record->front();
        record->pop_front();
        const size_t recorded = pEnv.RecordableDatas.size();
        Replay(pEnv, item, *record);
        // An operation that is carried out adds an entry to RecordableDatas; if the size is
        // unchanged, the board refused it. With IsRunLogicFrame that queue is the very record
        // being read, so the test is left out.
        if (!pEnv.IsRunLogicFrame && pEnv.RecordableDatas.size() == recorded && IsRecordedAnew(item)) {
            ZelFramework::HLog::Error("The board refuses what its record did in tick {0}: {1} at {2}, {3}", item.Frame,
                                      item.DataType, item.Pos1.ToString(), item.Pos2.ToString());
            pEnv.Game.Publish(AutoTestEvent::OnReshowRefused);
        }
    }
    // Reached just in the tick that takes the last item, since an empty record has returned above.
    if (record->empty()) {
        pEnv.Game.Publish(AutoTestEvent::OnReshowLevelFinished);
    }
}

// ---- Swaps

void SwappingSystem(EcsEnv& pEnv) {
    LogicApi& logic = *pEnv.LogicApi;
    // Each elimination gets an index of its own, so two on the same grid are told apart.
    const auto eliminate = [&](Entity& pGrid, EliminateReason pReason, ColorType pColor, EntityRef pSource) {
        pEnv.EliminateApi->EliminateGrid(pGrid, {.Reason = pReason,
                                                 .Color = pColor,
                                                 .EliType = EliType::Input,
                                                 .SrcEntity = pSource,
                                                 .EliIndex = pEnv.EliminateApi->NextEliminateIndex()});
    };
    for (Entity& grid : pEnv.Context.Each<SwappingCell>()) {
        if (!IsDue(grid.Get<SwappingCell>())) {
            continue;
        }
        // The grid is idle again before the matching starts, so the swapped cells can take part in
        // this very tick.
        grid.Remove<SwappingCell>();
        LogicApi::SetGridState(grid, GridState::Idle);
        pEnv.MatchApi->TryMatchInCurFrame();
        Entity* cell = grid.CellIn<Mid>();
        if (grid.Has<IsNeedEliminateAfterSwap>()) {
            const auto hit = grid.Get<IsNeedEliminateAfterSwap>();
            eliminate(grid, hit.EliminateReason, hit.Color, hit.SrcCell);
            grid.Remove<IsNeedEliminateAfterSwap>();
        }
        // The combination is stored with the grid during the swap. The cell must carry it before
        // the grid is eliminated, hence the copy first and the removal last.
        if (grid.Has<PropCombineProp>()) {
            cell->Replace<PropCombineProp>(grid.Get<PropCombineProp>());
            eliminate(grid, EliminateReason::PropWithProp, ColorType::None, {});
            grid.Remove<PropCombineProp>();
        }
        // A cell that arrived at an exit leaves its grid vacant for the collecting time, converted
        // to ticks.
        if (grid.Has<BirdExitComp>() && logic.OnCellArrivedExit(cell)) {
            LogicApi::Vacate(grid, pEnv.Clock.Ticks(pEnv.Settings->Cells.BirdCfg.CollectTime));
        }
    }
}

void CheckSwapGridDataValidSystem(EcsEnv& pEnv) {
    // The whole entity goes, not just the component, as it exists only to remember a swap.
    for (Entity& record : pEnv.Context.Each<SwapGridData>()) {
        if (IsDue(record.Get<SwapGridData>())) {
            record.Destroy();
        }
    }
}

// ---- Matches

void MatchSystem(EcsEnv& pEnv) {
    Entity& board = *pEnv.Context.EntityOf<Board>();
    if (board.Has<LockMatch>()) {
        // While the lock lasts, requests are dropped and the delays below stand still. Its end
        // asks for a search of the whole board, which makes up for them.
        if (!IsDue(board.Get<LockMatch>())) {
            board.Set<IsNeedMatchAll>(false);
            return;
        }
        board.Remove<LockMatch>();
        board.Set<IsNeedMatchAll>(true);
    }
    // A delay of 2 becomes 1 in this tick and 0 in the next, when it is erased and the search
    // runs. Several that end together cause one search.
    auto& delayed = board.Get<IsNeedDelayMatchAll>().DelayFrameLst;
    for (int& ticks : delayed) {
        --ticks;
    }
    if (std::erase_if(delayed, [](int pTicks) { return pTicks < 1; }) > 0) {
        board.Set<IsNeedMatchAll>(true);
    }
    if (!board.Is<IsNeedMatchAll>()) {
        return;
    }
    // Cleared before the search, so that a request made while matches are applied lasts until the
    // next tick.
    board.Set<IsNeedMatchAll>(false);
    std::vector<MatchResult> results = pEnv.MatchApi->FindMatch();
    // The data of the swaps is set before the combine points are changed; matches of the type
    // Normal keep theirs.
    pEnv.MatchApi->SetSwapData(results);
    for (MatchResult& result : results) {
        if (result.MatchType != MatchType::Normal) {
            pEnv.MatchApi->ChangeCombinePoint(result);
        }
    }
    pEnv.MatchApi->ApplyMatch(results);
}

}  // namespace Tolvar::Eliminate
