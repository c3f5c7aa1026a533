#pragma once

#include "board/model/LevelData.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/LogicApi.h"
#include "board/rules/kinds/KindRules.h"
#include "config/tables/Board.h"

/// What kinds share when a level begins.
namespace Tolvar::Eliminate {

inline CellParts ParamsOf(const Entity& pCell) {
    return UnpackageParams(pCell.Get<CellParams>().Value);
}

/// The goal that the table names for a kind.
inline int GoalOf(const EcsEnv& pEnv, CellType pType, int pHp) {
    return pEnv.Config->GetCell(CellIdOf(pType, ColorType::None, pHp)).GoalId;
}
/// How many the level asks for; none without such a goal.
inline std::optional<int> CountOf(const LevelData& pLevel, int pGoalId) {
    const auto goal = std::ranges::find(pLevel.GoalDatas, pGoalId, &GoalItem::CellId);
    return goal == pLevel.GoalDatas.end() ? std::nullopt : std::optional(goal->Count);
}

/// Calls pVisit(cell) for every cell of a kind.
template <class Visit>
void EachOf(EcsEnv& pEnv, CellType pType, const Visit& pVisit) {
    for (Entity& cell : pEnv.Context.Each<Cell>()) {
        if (cell.Get<Cell>().CellType == pType) {
            pVisit(cell);
        }
    }
}

/// Makes a kind's manager where it is a goal, as KindRules::Prepare. The goal is that of a cell with so many hit
/// points.
template <class Ctrl, CellType Kind, int GoalHp>
void PrepareForGoal(EcsEnv& pEnv, const LevelData& pLevel) {
    if (CountOf(pLevel, GoalOf(pEnv, Kind, GoalHp))) {
        pEnv.Context.Replace<Ctrl>();
    }
}

/// The form of a big cell whose parts are hit as its settings say, as KindRules::Form.
template <auto Settings>
BigForm FormFrom(const CellConfigs& pCells, const Entity&) {
    return {&(pCells.*Settings)};
}

/// What a kind throws, by its settings, as KindRules::Throws.
template <auto Settings>
const ThrowRules* ThrowsFrom(const CellConfigs& pCells) {
    return &(pCells.*Settings);
}

/// Enters a new cell into its group, which is made for the first one. A kind without indices has one group.
template <class Ctrl>
Ctrl& JoinGroup(EcsEnv& pEnv, Entity& pCell, [[maybe_unused]] int pIndex = 0) {
    Entity* group = nullptr;
    for (Entity& entity : pEnv.Context.Each<Ctrl>()) {
        if constexpr (requires { entity.template Get<Ctrl>().Index; }) {
            if (entity.template Get<Ctrl>().Index != pIndex) {
                continue;
            }
        }
        group = &entity;
        break;
    }
    if (!group) {
        group = &pEnv.Context.CreateEntity();
        auto& ctrl = group->template Add<Ctrl>();
        if constexpr (requires { ctrl.Index; }) {
            ctrl.Index = pIndex;
        }
    }
    pCell.Add<CombineCell>({*group});
    auto& ctrl = group->template Get<Ctrl>();
    if constexpr (requires { ctrl.Children.push_back(GridPosition()); }) {
        ctrl.Children.push_back(pCell.Get<GridPos>().Value);
    }
    return ctrl;
}

}  // namespace Tolvar::Eliminate
