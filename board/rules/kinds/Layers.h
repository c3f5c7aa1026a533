#pragma once

#include "board/rules/LogicApi.h"
#include "board/rules/kinds/KindRules.h"

#include <optional>

/// How much is left to do for a goal, counted in layers: what kinds share.
namespace Tolvar::Eliminate {

struct GoalLeft {
    int Id;
    int Count;
    CellType Type = KindOf(Id);
    ColorType Color = ColorOf(Id);
};

/// The usual way: all hit points of the kind on the board.
int CountLayers(EcsEnv& pEnv, const GoalLeft& pGoal, int pLayerScore);

struct Layers {
    int Sum = 0;
    int Missing = 0;  ///< that nothing brings, although the goal asks for them
};
/// The layers of pieces, only as many as are asked for. What is not there yet comes with the refill.
Layers CountPieces(EcsEnv& pEnv, const GoalLeft& pGoal, const std::function<int(int pHp)>& pWeigh);

struct BigCells {
    int Count = 0;
    int Hp = 0;
};
BigCells SumBigCells(EcsEnv& pEnv, CellType pType, std::optional<ColorType> pColor = {});

template <class Layer>
int SumHp(EcsEnv& pEnv, CellType pType, std::optional<ColorType> pColor = {}) {
    int sum = 0;
    pEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        const Entity* cell = pGrid.CellIn<Layer>();
        if (cell && cell->Has<Cell>() && cell->Get<Cell>().CellType == pType &&
            (!pColor || cell->Get<CellColor>().Value == *pColor)) {
            sum += cell->Get<Hp>().Value;
        }
    });
    return sum;
}

inline const GoalLayerCalculateConfig& LayerScores(const EcsEnv& pEnv) {
    return pEnv.Settings->Logic.GoalLayerCalculateCfg;
}

}  // namespace Tolvar::Eliminate
