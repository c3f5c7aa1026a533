#pragma once

#include "board/model/EcsEnv.h"

namespace Tolvar::Eliminate {

struct SkillSequence_NonDir;

/// One look at the board for what is worth a fly or a rocket: cells, or grids when no cell is. Lists are in the board's
/// order, which decides ties and draws.
class FlyTargets {
public:
    explicit FlyTargets(EcsEnv& pEnv) : mEnv(pEnv) {}

    using Targets = std::vector<Entity*>;

    // ---- One target; null when the board has none

    /// The target of a fly that hits once: one of those with the highest score.
    Entity* FindTarget_FlyStrategy() const;
    /// The target of one with a line or a bomb: where the most is hit, but first something that has to go at any rate.
    Entity* FindTarget_FlyAreaStrategy(const Entity& pFly) const;
    /// Likewise, but where footcloth spreads only what can be laid counts. No piece flies by it now.
    Entity* FindTarget_FlyAreaStrategy1(const Entity& pFly) const;

    // ---- Candidates

    /// Cells that take one more fly. For an area the sum counts, not the cell's own score.
    Targets FillTargets(bool pIsForArea) const;
    /// Grids for when no cell is worth it: those with something on them before empty ones before blocked ones.
    Targets FillGrid() const;
    /// Where footcloth can still be laid, first where no fly is going.
    Targets FillNoFootclothGrids() const;
    Targets FillFootclothGrids() const;

    // ---- Obstacles that the level asks for

    bool IsObstacleCellForFlyArea(const Entity& pCell) const;
    /// Whether one hit would clear all of them on a grid, and there are any.
    bool CheckGridAllGoalObstaclesOneHitClearable(const Entity& pGrid) const;
    /// Whether one hit around one of the candidates would clear all on the board.
    bool CheckOnlyObstaclesClearableInOneRangeHit(const Targets& pCandidates, const SkillSequence_NonDir& pArea) const;

private:
    bool IsValidTarget(const Entity* pCell, bool pIsForArea) const;
    bool HasRoomForFly(const Entity& pCell) const;
    void UpdateScoreByGoalLv2(bool pIsForArea) const;
    int CalculateScoreInArea(const Entity& pGrid) const;

    using GridValues = std::vector<int>;  ///< in the order of Board::Grids
    bool FindsFootcloth(const Entity& pGrid, const SkillSequence_NonDir& pArea) const;
    GridValues FindWhereToLay() const;
    /// Grids where something has to go, of the cells that flies can hit, or footcloth has to be laid.
    GridValues FindObstacles(const Targets& pCells, const GridValues& pToLay) const;
    template <class Worth>
    Entity* Choose(const Targets& pCandidates, const GridValues& pObstacles, const SkillSequence_NonDir& pArea,
                   Worth&& pWorth) const;
    Targets GoalObstaclesOf(const Entity& pGrid) const;
    Entity* Draw(const Targets& pTargets) const;
    size_t IndexOf(const Entity& pTarget) const;

    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
