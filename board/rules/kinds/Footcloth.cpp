#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

void SetUpFootcloth(EcsEnv&, Entity& pCell) {
    pCell.Add<FootclothGenerateType>({pCell.Get<CellParams>().Value});
}

/// The last one was laid: the rest of the board is covered, too.
void CoverAll(EcsEnv& pEnv, int pGoalId) {
    constexpr int InPlace = 3;
    if (pGoalId != LogicApi::FootclothGoal) {
        return;
    }
    pEnv.LogicApi->EachShowingGrid([&](Entity& pGrid) {
        if (!pGrid.CellIn<Bottom>()) {
            pEnv.LogicApi->CreateFootcloth(pGrid, InPlace, false);
        }
    });
}

}  // namespace

constinit const KindRules kFootclothRules = {.SetUp = SetUpFootcloth, .OnGoalDone = CoverAll};

}  // namespace Tolvar::Eliminate
