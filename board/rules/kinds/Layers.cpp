/*
 * Estimates how much work a goal still needs by adding up hit points and weighting them.
 * CountLayers picks the way of counting from the layer in the goal's table row. Floor and cover
 * layers and big cells are summed in full, while ordinary pieces go through CountPieces, which
 * stops at the number asked for and adds those still to come.
 */
#include "board/rules/kinds/Layers.h"

#include "board/rules/EliminateConfigs.h"
#include "board/rules/GenerateApi.h"
#include "config/tables/Board.h"

namespace Tolvar::Eliminate {

int CountLayers(EcsEnv& pEnv, const GoalLeft& pGoal, int pLayerScore) {
    const auto& row = pEnv.Config->GetCell(pGoal.Id);
    switch (row.LogicLayer) {
        case EliminateConst::BottomCollection:
            return SumHp<BottomCollection>(pEnv, pGoal.Type, pGoal.Color) * pLayerScore;
        case EliminateConst::Bottom: return SumHp<Bottom>(pEnv, pGoal.Type, pGoal.Color) * pLayerScore;
        case EliminateConst::Top: return SumHp<Top>(pEnv, pGoal.Type, pGoal.Color) * pLayerScore;
        case EliminateConst::Mid:
            return row.IsBigCell ? SumBigCells(pEnv, pGoal.Type, pGoal.Color).Hp * pLayerScore
                                 : CountPieces(pEnv, pGoal, [&](int pHp) { return pHp * pLayerScore; }).Sum;
        default: return 0;
    }
}

Layers CountPieces(EcsEnv& pEnv, const GoalLeft& pGoal, const std::function<int(int pHp)>& pWeigh) {
    Layers layers;
    int provided = 0;
    pEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        const Entity* cell = pGrid.CellIn<Mid>();
        if (!cell || cell->Get<Cell>().CellType != pGoal.Type || cell->Get<CellColor>().Value != pGoal.Color) {
            return false;
        }
        // A piece may provide more than one towards the goal, so progress is measured by what is
        // provided, not by pieces seen.
        provided += cell->Get<CellCfg>().Cfg->ProvideGoalCount;
        layers.Sum += pWeigh(cell->Get<Hp>().Value);
        return provided >= pGoal.Count;
    });
    if (provided < pGoal.Count && pEnv.Config->GetCell(pGoal.Id).IsMovable) {
        // With 10 asked for, 6 provided and new pieces weighing 5, Sum grows by 4 * 5 = 20. If new
        // pieces would have 0 hit points, Missing grows by 4 instead.
        const int hp = pEnv.GenerateApi->GetNewCellHp(pGoal.Type, pGoal.Color);
        (hp != 0 ? layers.Sum : layers.Missing) += (hp != 0 ? pWeigh(hp) : 1) * (pGoal.Count - provided);
    }
    return layers;
}

BigCells SumBigCells(EcsEnv& pEnv, CellType pType, std::optional<ColorType> pColor) {
    BigCells sum;
    for (const Entity& cell : pEnv.Context.Each<BigCell>()) {
        // Hit points are read from the whole, so a big cell counts once whatever its size. Without
        // pColor any colour matches.
        if (cell.Get<BigCell>().CellType == pType && (!pColor || cell.Get<CellColor>().Value == *pColor)) {
            ++sum.Count;
            sum.Hp += cell.Get<Hp>().Value;
        }
    }
    return sum;
}

}  // namespace Tolvar::Eliminate
