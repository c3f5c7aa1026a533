/*
 * Picks the cell or grid a fly heads for. FindTarget_FlyStrategy draws among the reachable cells
 * with the highest score; the area strategies put values per grid into GridSums and let Choose
 * compare what the fly's area covers around each candidate. FillTargets has to run before scores
 * are read, since it also updates them on the cells. GridValues are indexed like Board::Grids, so
 * a cell and its grid share a slot. Where no candidate is left, FillGrid supplies a grid, and the
 * result is null if that finds nothing either.
 */
#include "board/rules/FlyTargets.h"

#include "board/model/components/Props.h"
#include "board/rules/GridSums.h"
#include "board/rules/LogicApi.h"
#include "board/rules/kinds/KindRules.h"
#include "config/tables/Board.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using ZelFramework::HLog;
using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

namespace {

// ---- What flies can reach

bool IsLocked(const Entity& pGrid, std::initializer_list<GridLockReason> pReasons) {
    const auto* lock = pGrid.TryGet<LockingGrid>();
    return lock && Contains(pReasons, lock->LockReason);
}
bool LetsPass(const Entity* pCell) {
    return !pCell || pCell->Is<IsSelectedByFly>();
}
bool IsBlockedByWidget(const Entity& pGrid) {
    return !LetsPass(pGrid.CellIn<Widget>());
}
bool IsOpen(const Entity& pGrid) {
    return LogicApi::IsInCurBoard(pGrid) && !IsBlockedByWidget(pGrid) &&
           !IsLocked(pGrid, {GridLockReason::RainbowSelected, GridLockReason::Charge, GridLockReason::GenThrowing});
}
/// The cells of a grid that a fly gets to past the widget, from the top down.
std::array<Entity*, 3> Reachable(const Entity& pGrid) {
    // A cell that does not let flies pass is still listed itself, but the slots below it are null,
    // like those of empty layers. IsValidTarget turns null away, so its callers need no test of
    // their own.
    Entity* top = pGrid.CellIn<Top>();
    Entity* mid = LetsPass(top) ? pGrid.CellIn<Mid>() : nullptr;
    return {top, mid, LetsPass(top) && LetsPass(mid) ? pGrid.CellIn<Bottom>() : nullptr};
}

int CountFlies(const Entity& pCell) {
    const auto* flies = pCell.TryGet<BeFlySelectedData>();
    return flies ? flies->Count : 0;
}

bool IsObstacle(const Entity& pCell) {
    const CellType type = pCell.Get<Cell>().CellType;
    return !LogicApi::CheckIsPiece(type) && KindRules::Of(type).IsInTheWay &&
           (pCell.Is<IsInfiniteHp>() ? pCell.Is<IsGoalLevel1>() : pCell.Get<Hp>().Value > 0);
}

// ---- What lies in an area

int SumInArea(const GridSums& pValues, GridPosition pCenter, SkillAreaSelector pArea, int pRange) {
    constexpr int Widest = 1000, MostRings = 9;
    if (pArea == SkillAreaSelector::Row) {
        return pValues.Sum({pCenter.Row, 0}, {pCenter.Row, Widest});
    }
    if (pArea == SkillAreaSelector::Col) {
        return pValues.Sum({0, pCenter.Column}, {Widest, pCenter.Column});
    }
    const bool isCircle = pArea == SkillAreaSelector::Circle;
    if (isCircle && pRange == 1) {
        return 0;  // a circle begins with the four neighbours
    }
    // A circle range below 1 means nine rings; other ranges are held between 1 and 9. One ring is
    // the centre alone, as the reach is rings - 1.
    const int rings = isCircle && pRange < 1 ? MostRings : std::clamp(pRange, 1, MostRings);
    const auto square = [&](int pReach) {
        return pValues.Sum(pCenter - GridPosition{pReach, pReach}, pCenter + GridPosition{pReach, pReach});
    };
    int sum = square(rings - 1);
    // Range 2 sums 9 grids and takes off 4 corners, leaving the centre and its four neighbours;
    // range 3 leaves 25 - 4 = 21. When the range was replaced by nine rings or cut down to them,
    // the corners stay in.
    if (isCircle && rings == pRange) {
        for (const GridPosition corner :
             {GridPosition::UpLeft, GridPosition::UpRight, GridPosition::DownLeft, GridPosition::DownRight}) {
            const GridPosition place = pCenter + corner * (rings - 1);
            sum -= pValues.Sum(place, place);
        }
    }
    return sum;
}
int SumInArea(const GridSums& pValues, GridPosition pCenter, const SkillSequence_NonDir& pArea) {
    return SumInArea(pValues, pCenter, pArea.AreaSelector, pArea.AreaRange);
}
/// Circles reach as far as squares here.
int CountInReach(const GridSums& pGrids, GridPosition pCenter, const SkillSequence_NonDir& pArea) {
    const bool isLine = pArea.AreaSelector == SkillAreaSelector::Row || pArea.AreaSelector == SkillAreaSelector::Col;
    return SumInArea(pGrids, pCenter, isLine ? pArea.AreaSelector : SkillAreaSelector::Rectangle, pArea.AreaRange);
}

/// What a fly does where it lands.
const SkillSequence_NonDir& AreaOf(const EcsEnv& pEnv, const Entity& pFly) {
    using enum SkillAreaSelector;
    // The first effect and its first sequence are taken, so both lists must hold an entry. A
    // selector outside the four is logged and still returned; SumInArea then treats it as a
    // rectangle.
    const SkillEffect& effect = pFly.Get<FlyCfgData>().Cfg->DirData.EffectLst.front();
    const SkillSequence_NonDir& area = pEnv.Settings->Skill(effect.ConvertSkill).SkillSeqLst.front().NonDirData;
    if (area.AreaSelector != Row && area.AreaSelector != Col && area.AreaSelector != Rectangle &&
        area.AreaSelector != Circle) {
        HLog::Error("GetMostValuableTargetCell error! 尚未处理的 SkillAreaSelector : {0}", area.AreaSelector);
    }
    return area;
}

}  // namespace

size_t FlyTargets::IndexOf(const Entity& pTarget) const {
    const GridPosition place = pTarget.Get<GridPos>().Value;
    return mEnv.LogicApi->GetBoard().IndexOf(place);
}

/// No more flies than it has hit points.
bool FlyTargets::HasRoomForFly(const Entity& pCell) const {
    // Flies bound for different parts draw on the same hit points: with Hp 3, two on one part and
    // one on another fill it up. A part whose whole cannot be found takes none.
    if (pCell.Has<BigCellRef>()) {
        const Entity* whole = LogicApi::WholeOf(pCell);
        int flies = 0;
        if (whole) {
            LogicApi::EachPart(*whole, [&](const Entity& pPart) { flies += CountFlies(pPart); });
        }
        return whole && whole->Get<Hp>().Value != 0 && flies < whole->Get<Hp>().Value;
    }
    // With hp 2 a second fly still fits and a third does not. A negative hp sets no limit, nor
    // does 0 on a cell with infinite hit points; 0 on other cells means no room.
    const int hp = pCell.Get<Hp>().Value;
    return pCell.Has<LogicView>() && (pCell.Is<IsInfiniteHp>() || hp != 0) &&
           (!pCell.Has<BeFlySelectedData>() || CountFlies(pCell) < hp || hp <= 0);
}

// A score below 1 rules a cell out for a single hit but not for an area, where the neighbours can
// make it worthwhile.
bool FlyTargets::IsValidTarget(const Entity* pCell, bool pIsForArea) const {
    return pCell && pCell->Is<IsSelectedByFly>() && LogicApi::CheckCellIsFlyAttackTarget(pCell) &&
           (pIsForArea || pCell->Get<Score>().Value >= 1) && !pCell->Has<BeRainbowSelected>() &&
           !pCell->Has<LockCellEliminate>() && !LogicApi::CheckIsGoalLevel2(pCell->Get<Cell>().CellType) &&
           HasRoomForFly(*pCell);
}

// ---- Candidates

/// What lies below birds and bunnies is worth more while they are asked for.
void FlyTargets::UpdateScoreByGoalLv2(bool pIsForArea) const {
    constexpr int PropScore = 51;
    LogicApi& logic = *mEnv.LogicApi;
    const auto areWanted = [&](CellType pKind) { return logic.CheckIsValidGoal(CellIdOf(pKind, ColorType::None, 0)); };
    if (!areWanted(CellType::Bird) && !areWanted(CellType::Bunny)) {
        return;
    }
    int raised = 0;
    std::vector<EntityRef> props;
    logic.EachShowingGrid([&](const Entity& pGrid) {
        if (LogicApi::CheckIsGoalLevel2(LogicApi::MidType(pGrid))) {
            raised += logic.UpdateScoreByGoalLv2(*pGrid.CellIn<Mid>(), pIsForArea, props);
        }
    });
    // The fixed score is a fallback, given when nothing was raised and exactly one goal type
    // remains. The refs collected above are dereferenced without a test, so these cells must still
    // exist at this point.
    if (raised > 0 || logic.GetRemainGoalTypeCount() != 1) {
        return;
    }
    for (const EntityRef ref : props) {
        Entity& prop = *mEnv.Context.Find(ref);
        prop.GetOrAdd<ScoreUpdateByGoalLevel2>({.IsUpdated = true, .SrcScore = PropScore});
        logic.UpdateCellScore(prop, PropScore);
    }
}

FlyTargets::Targets FlyTargets::FillTargets(bool pIsForArea) const {
    UpdateScoreByGoalLv2(pIsForArea);
    Targets targets;
    targets.reserve(128);
    mEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        if (IsOpen(pGrid)) {
            for (Entity* cell : Reachable(pGrid)) {
                if (IsValidTarget(cell, pIsForArea)) {
                    targets.push_back(cell);
                }
            }
        }
    });
    return targets;
}

// Yields grids, not cells, from the first group that is not empty. After an empty FillTargets the
// first group can still hold grids locked for GenThrowing, which IsOpen rejects and this search
// does not. The list is empty when every showing grid is locked for Charge or RainbowSelected.
FlyTargets::Targets FlyTargets::FillGrid() const {
    Targets taken, empty, blocked;
    mEnv.LogicApi->EachShowingGrid([&](Entity& pGrid) {
        if (IsLocked(pGrid, {GridLockReason::Charge, GridLockReason::RainbowSelected})) {
            return;
        }
        const auto isValid = [&](const Entity* pCell) { return IsValidTarget(pCell, false); };
        const bool isFree = !LogicApi::CheckGridHasLockCellEliminate(&pGrid) && !IsBlockedByWidget(pGrid) &&
                            std::ranges::any_of(Reachable(pGrid), isValid);
        (LogicApi::CheckGridIsEmpty(pGrid) ? empty : isFree ? taken : blocked).push_back(&pGrid);
    });
    return !taken.empty() ? taken : !empty.empty() ? empty : blocked;
}

// Grids with BeFlySelectedData are used when no others are left, which spreads the flies. A grid
// with a bottom cell other than footcloth is neither in this list nor in that of
// FillFootclothGrids.
FlyTargets::Targets FlyTargets::FillNoFootclothGrids() const {
    Targets free, selected;
    mEnv.LogicApi->EachShowingGrid([&](Entity& pGrid) {
        if (!IsLocked(pGrid, {GridLockReason::Charge}) && !pGrid.CellIn<Bottom>() &&
            !LogicApi::CheckIsGenerateFootclothAfter(LogicApi::MidType(pGrid))) {
            (pGrid.Has<BeFlySelectedData>() ? selected : free).push_back(&pGrid);
        }
    });
    return free.empty() ? selected : free;
}

FlyTargets::Targets FlyTargets::FillFootclothGrids() const {
    Targets grids;
    mEnv.LogicApi->EachShowingGrid([&](Entity& pGrid) {
        const Entity* bottom = pGrid.CellIn<Bottom>();
        if (!IsLocked(pGrid, {GridLockReason::Charge}) && bottom &&
            bottom->Get<Cell>().CellType == CellType::Footcloth) {
            grids.push_back(&pGrid);
        }
    });
    return grids;
}

Entity* FlyTargets::Draw(const Targets& pTargets) const {
    if (pTargets.empty()) {
        return nullptr;
    }
    const int drawn = mEnv.EliminateRand.Rand.GetInt(0, static_cast<int>(pTargets.size()));
    return pTargets[static_cast<size_t>(drawn)];
}

// ---- One hit: the highest score

Entity* FlyTargets::FindTarget_FlyStrategy() const {
    Targets targets = FillTargets(false);
    if (targets.empty() && mEnv.LogicApi->CheckIsFootclothLevel()) {
        targets = FillNoFootclothGrids();
        if (!targets.empty()) {
            return Draw(targets);
        }
    }
    if (targets.empty()) {
        return Draw(FillGrid());
    }
    const auto score = [](const Entity* pCell) { return pCell->Get<Score>().Value; };
    // The best score is copied as a number before erase_if shifts the elements. Scores 5, 9 and 9
    // leave two cells to draw from.
    const int best = score(*std::ranges::max_element(targets, {}, score));
    std::erase_if(targets, [&](const Entity* pCell) { return score(pCell) != best; });
    return Draw(targets);
}

// ---- An area: the highest sum

int FlyTargets::CalculateScoreInArea(const Entity& pGrid) const {
    const auto row = [](const Entity& pCell) -> const auto& {
        return *pCell.Get<CellCfg>().Cfg;
    };
    if (const Entity* top = pGrid.CellIn<Top>()) {
        const auto own = KindRules::Of(top->Get<Cell>().CellType).AreaScore;
        return own ? own(*top) : row(*top).GoalScoreArea;
    }
    const Entity* bottom = pGrid.CellIn<Bottom>();
    const Entity* mid = pGrid.CellIn<Mid>();
    if (!mid) {
        return bottom ? row(*bottom).GoalScoreArea : 0;
    }
    const CellType type = mid->Get<Cell>().CellType;
    const auto* lock = mid->TryGet<LockCellEliminate>();
    // For these the current Score goes ahead of the configured values, so what
    // UpdateScoreByGoalLv2 changed shows up in area sums too. The bottom cell is then left out.
    if (mid->Has<ScoreUpdateByGoalLevel2>() || mid->Is<ScoreUpdateByCollector>() || LogicApi::CheckIsProp(type) ||
        (lock && lock->LockReason == CellLockReason::ToClose)) {
        return mid->Get<Score>().Value;
    }
    if (const auto areaScore = KindRules::Of(type).AreaScore) {
        return areaScore(*mid);
    }
    const int own = mid->Has<ScoreAreaInGroup>() ? mid->Get<ScoreAreaInGroup>().Value
                    : mid->Is<IsGoalLevel1>()    ? row(*mid).GoalScoreArea
                                                 : row(*mid).Score;
    if (!bottom) {
        return own;
    }
    const Entity* hidden = pGrid.CellIn<BottomCollection>();
    // A hidden collection stands in for the bottom cell when a piece lies above and the bottom
    // kind hides others. The larger value wins, not the sum: own 3 over a bottom of 8 gives 8.
    const bool isHidden =
        LogicApi::CheckIsPiece(type) && hidden && KindRules::Of(bottom->Get<Cell>().CellType).HidesOthers;
    return std::max(own, row(isHidden ? *hidden : *bottom).GoalScoreArea);
}

/// Whether an area spreads the footcloth that lies in its middle. A circle cannot from below an obstacle.
bool FlyTargets::FindsFootcloth(const Entity& pGrid, const SkillSequence_NonDir& pArea) const {
    const CellType mid = LogicApi::MidType(pGrid);
    const bool isOpen = !pGrid.CellIn<Top>() && (mid == CellType::None || mid == CellType::Normal);
    return mEnv.LogicApi->CheckHasFootcloth(pGrid) && (isOpen || pArea.AreaSelector != SkillAreaSelector::Circle);
}

FlyTargets::GridValues FlyTargets::FindWhereToLay() const {
    // Off footcloth levels nothing is marked, but the list keeps the board's size, so
    // FindObstacles and GridSums can use it alike.
    GridValues toLay(mEnv.LogicApi->GetBoard().Grids.size());
    if (mEnv.LogicApi->CheckIsFootclothLevel()) {
        mEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
            toLay[IndexOf(pGrid)] = LogicApi::CheckIsCanGenerateNewFootclothAfterEliminate(&pGrid);
        });
    }
    return toLay;
}

FlyTargets::GridValues FlyTargets::FindObstacles(const Targets& pCells, const GridValues& pToLay) const {
    GridValues obstacles(pToLay.size());
    for (const Entity* cell : pCells) {
        // Several cells can share a grid, so the flags are joined by or; they stay 0 or 1, and
        // Choose looks for exactly 1.
        obstacles[IndexOf(*cell)] |= IsObstacle(*cell);
    }
    if (mEnv.LogicApi->CheckIsFootclothLevel()) {
        mEnv.LogicApi->EachGrid(
            [&](const Entity& pGrid) { obstacles[IndexOf(pGrid)] |= pToLay[IndexOf(pGrid)] && IsOpen(pGrid); });
    }
    return obstacles;
}

/// The one around which the most is worth it, of those that reach an obstacle if any does. Among equals the first wins.
template <class Worth>
Entity* FlyTargets::Choose(const Targets& pCandidates, const GridValues& pObstacles, const SkillSequence_NonDir& pArea,
                           Worth&& pWorth) const {
    const GridSums obstacles(mEnv.MaxCol, pObstacles);
    const bool hasObstacles = Contains(pObstacles, 1);
    std::pair best(false, -9999);
    Entity* found = nullptr;
    for (Entity* target : pCandidates) {
        const GridPosition place = target->Get<GridPos>().Value;
        const int score = pWorth(place);
        // A pair compares the obstacle flag first: with (true, 5) as best, (false, 9) loses and
        // (true, 6) wins. Testing with an assumed true skips the obstacle count for scores that
        // could not win anyway.
        if (std::pair(true, score) > best) {
            const std::pair worth(!hasObstacles || CountInReach(obstacles, place, pArea) > 0, score);
            if (worth > best) {
                best = worth;
                found = target;
            }
        }
    }
    return found;
}

Entity* FlyTargets::FindTarget_FlyAreaStrategy(const Entity& pFly) const {
    LogicApi& logic = *mEnv.LogicApi;
    const SkillSequence_NonDir& area = AreaOf(mEnv, pFly);
    // These cells are candidates and the source of the obstacles, so FindObstacles runs before
    // footcloth levels replace the list by grids. The call also brings scores up to date for
    // CalculateScoreInArea.
    Targets candidates = FillTargets(true);
    const GridValues toLay = FindWhereToLay();
    const GridValues obstacles = FindObstacles(candidates, toLay);
    if (logic.CheckIsFootclothLevel()) {  // any grid will do
        candidates.clear();
        logic.EachShowingGrid([&](Entity& pGrid) { candidates.push_back(&pGrid); });
    }
    if (candidates.empty()) {
        return Draw(FillGrid());
    }
    // Grids without a candidate stay at 0 and add nothing to an area's sum. Two cells in one grid
    // write the same slot, so the grid is counted once.
    GridValues values(logic.GetBoard().Grids.size());
    for (const Entity* target : candidates) {
        values[IndexOf(*target)] = CalculateScoreInArea(*logic.GridOf(*target));
    }
    // Choose keeps the first of equals, so the shuffle is what makes ties random.
    mEnv.EliminateRand.Rand.Shuffle(candidates);

    const GridSums scores(mEnv.MaxCol, values), laid(mEnv.MaxCol, toLay);
    Entity* found = Choose(candidates, obstacles, area, [&](GridPosition pPlace) {
        // Where the fly spreads footcloth, each grid to lay adds the factor: a score sum of 12
        // with 4 such grids and a factor of 3 gives 24.
        const bool spreads = logic.CheckIsFootclothLevel() &&
                             (pFly.Has<FootclothTempTag>() || FindsFootcloth(*logic.GetGrid(pPlace), area));
        return SumInArea(scores, pPlace, area) +
               (spreads ? SumInArea(laid, pPlace, area) * mEnv.Settings->Logic.FlyHitFootclothScore : 0);
    });
    // No null test is needed for a list that is not empty as long as a score lies above -9999,
    // where Choose starts. A goal cell at the chosen place goes ahead of the find, so a grid can
    // turn into a cell here.
    const LogicApi::GoalCell goal = logic.TryGetTopGoalCell(found->Get<GridPos>().Value);
    return goal.IsGoal ? goal.Cell : found;
}

Entity* FlyTargets::FindTarget_FlyAreaStrategy1(const Entity& pFly) const {
    if (!mEnv.LogicApi->CheckIsFootclothLevel()) {
        return FindTarget_FlyAreaStrategy(pFly);
    }
    const GridValues toLay = FindWhereToLay();
    const GridValues obstacles = FindObstacles(FillTargets(true), toLay);
    // Cell scores play no part in this choice; after reaching an obstacle, what counts is how many
    // grids the area would lay. A fly with FootclothTempTag aims at grids without a bottom cell,
    // others at footcloth already there.
    Targets candidates = pFly.Has<FootclothTempTag>() ? FillNoFootclothGrids() : FillFootclothGrids();
    if (candidates.empty()) {
        return Draw(FillGrid());
    }
    mEnv.EliminateRand.Rand.Shuffle(candidates);
    const SkillSequence_NonDir& area = AreaOf(mEnv, pFly);
    const GridSums laid(mEnv.MaxCol, toLay);
    return Choose(candidates, obstacles, area, [&](GridPosition pPlace) { return SumInArea(laid, pPlace, area); });
}

// ---- Obstacles that the level asks for

bool FlyTargets::IsObstacleCellForFlyArea(const Entity& pCell) const {
    const CellType type = pCell.Get<Cell>().CellType;
    return pCell.Is<IsGoalLevel1>() && mEnv.LogicApi->CheckIsValidGoal(pCell.Get<CellCfg>().Id) &&
           !LogicApi::CheckIsPiece(type) && KindRules::Of(type).IsInTheWay && !LogicApi::CheckIsGoalLevel2(type);
}

FlyTargets::Targets FlyTargets::GoalObstaclesOf(const Entity& pGrid) const {
    Targets obstacles;
    for (Entity* cell : IsOpen(pGrid) ? Reachable(pGrid) : std::array<Entity*, 3>()) {
        if (IsValidTarget(cell, true) && IsObstacleCellForFlyArea(*cell)) {
            obstacles.push_back(cell);
        }
    }
    return obstacles;
}

bool FlyTargets::CheckGridAllGoalObstaclesOneHitClearable(const Entity& pGrid) const {
    const Targets obstacles = GoalObstaclesOf(pGrid);
    // all_of is true for an empty list, hence the separate test for a grid without obstacles.
    return !obstacles.empty() && std::ranges::all_of(obstacles, [](const Entity* pCell) {
        return !pCell->Is<IsInfiniteHp>() && pCell->Get<Hp>().Value == 1;
    });
}

bool FlyTargets::CheckOnlyObstaclesClearableInOneRangeHit(const Targets& pCandidates,
                                                          const SkillSequence_NonDir& pArea) const {
    GridValues obstacles(mEnv.LogicApi->GetBoard().Grids.size());
    int count = 0;
    bool areClearable = true;
    mEnv.LogicApi->EachGrid([&](const Entity& pGrid) {
        if (!GoalObstaclesOf(pGrid).empty()) {
            obstacles[IndexOf(pGrid)] = 1;
            ++count;
            areClearable &= CheckGridAllGoalObstaclesOneHitClearable(pGrid);
        }
    });
    const GridSums sums(mEnv.MaxCol, obstacles);
    // Grids are counted, not cells: with 3 obstacle grids, one candidate must reach all 3 at once,
    // and a reach of 2 fails. Without count > 0 a board with no obstacles could pass, as 0 equals
    // 0.
    return count > 0 && areClearable && std::ranges::any_of(pCandidates, [&](const Entity* pTarget) {
               return CountInReach(sums, pTarget->Get<GridPos>().Value, pArea) == count;
           });
}

}  // namespace Tolvar::Eliminate
