#pragma once

#include "board/model/components/All.h"
#include "board/rules/LogicApi.h"

namespace Tolvar::Eliminate {

/// All that the rules go by: what lies where, what is left to collect, how many draws were taken.
inline std::string StateOf(EcsEnv& pBoard) {
    std::string text = "draws " + std::to_string(pBoard.EliminateRand.Rand.LastIndex) + ", moves " +
                       std::to_string(pBoard.LogicApi->GetRemainStep());
    for (const auto& [goal, left] : pBoard.Context.Get<GoalMgr>().Data) {
        text += ", " + std::to_string(goal) + ": " + std::to_string(left);
    }
    pBoard.LogicApi->EachGrid([&](const Entity& pGrid) {
        text += "\n" + pGrid.Get<GridPos>().Value.ToString() + " " + std::to_string(int(pGrid.Get<GState>().Value));
        for (const Entity* cell : LogicApi::CellsOf(pGrid)) {
            text += cell ? " " + std::to_string(cell->Get<CellCfg>().Id) : " -";
        }
    });
    return text;
}

}  // namespace Tolvar::Eliminate
