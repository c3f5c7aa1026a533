/*
 * Lays floor pieces in the bottom layer of grids and collects them for the goal a little later. A
 * request on a grid asks for a piece; the system uses it up, makes the cell and, if it counts,
 * gives it a short delay. Two hooks for the goal work beside this: one counts anew what the
 * visible board can take, the other fills the bare grids when the goal is done.
 */
#include "board/rules/LogicSystems.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"
#include "framework/logging/HLog.h"

namespace Tolvar::Eliminate {
namespace {

void SetUpFootcloth(EcsEnv&, Entity& pCell) {
    pCell.Add<FootclothGenerateType>({pCell.Get<CellParams>().Value});
}

/// The last one was laid: the rest of the board is covered, too.
void CoverAll(EcsEnv& pEnv, int pGoalId) {
    if (pGoalId != LogicApi::FootclothGoal) {
        return;
    }
    pEnv.LogicApi->EachShowingGrid([&](Entity& pGrid) {
        if (!pGrid.CellIn<Bottom>()) {
            pEnv.LogicApi->CreateFootcloth(pGrid, FootclothSide::InPlace, false);
        }
    });
}

/// The goal becomes as many as can still be laid.
void CountInView(EcsEnv& pEnv, ZelFramework::OrderedMap<int, int>& pGoals) {
    if (int* count = pGoals.Find(LogicApi::FootclothGoal)) {
        *count = 0;
        // Each grid adds 1 or 0, so the count has to start from zero and not from the goal of the
        // level.
        pEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
            *count += pGrid.Is<IsShowing>() && !pGrid.CellIn<Bottom>() &&
                      !LogicApi::CheckIsGenerateFootclothAfter(LogicApi::MidType(pGrid));
        });
        ZelFramework::HLog::Info("[地毯] 需要生成地毯数量：{0}", *count);
    }
}

}  // namespace

/// Lays it, and collects it when it has been seen.
void FootclothSystem(EcsEnv& pEnv) {
    // This runs before new pieces are laid, so a fresh delay of 1 is untouched in its first call.
    // The next brings it to 0, the one after to -1, and only then is the piece collected.
    for (Entity& cloth : pEnv.Context.Each<DelayCollectFootcloth>()) {
        if (--cloth.Get<DelayCollectFootcloth>().DelayFrame < 0) {
            cloth.Remove<DelayCollectFootcloth>();
            pEnv.LogicApi->TryCollectGoal(cloth);
        }
    }
    for (Entity& grid : pEnv.Context.Each<NeedGenerateFootcloth>()) {
        const auto request = grid.Get<NeedGenerateFootcloth>();
        // The request goes before the check below, so one for a covered grid is dropped and does
        // not wait for the floor to come free.
        grid.Remove<NeedGenerateFootcloth>();
        if (grid.CellIn<Bottom>()) {
            continue;  // it would bury another floor
        }
        Entity& cloth = pEnv.LogicApi->CreateCell(CellType::Footcloth, ColorType::None, 0, grid.Get<GridPos>().Value,
                                                  static_cast<int>(request.GenerateType));
        grid.Replace<Bottom>({cloth});
        if (request.IsCollectGoal) {
            cloth.Add<DelayCollectFootcloth>({.DelayFrame = 1});
        }
    }
    for (Entity& carrier : pEnv.Context.Each<FootclothTempTag>()) {
        // A count of 2 lasts through 1 and 0; the third call makes it -1 and takes the tag off.
        if (--carrier.Get<FootclothTempTag>().ValidFrameCount < 0) {
            carrier.Remove<FootclothTempTag>();
        }
    }
}

constinit const KindRules FootclothRules = {.SetUp = SetUpFootcloth,
                                            .IsEndless = true,
                                            .GoalScore = &GoalLayerCalculateConfig::FootclothScore,
                                            .OnPartInView = CountInView,
                                            .OnGoalDone = CoverAll,
                                            .IsActing = HasAny<NeedGenerateFootcloth, DelayCollectFootcloth>,
                                            .IsInTheWay = false};

}  // namespace Tolvar::Eliminate
