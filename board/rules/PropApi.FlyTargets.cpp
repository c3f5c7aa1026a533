/*
 * Chooses where flies and rockets go. A TargetSearch walks the board, gathers the cells that a fly
 * can reach and may still take, and falls back to whole grids when there are none, so a result can
 * be a cell or a grid. A plain fly draws among the cells with the highest score, while a fly that
 * turns into another skill compares places by what that skill's area would cover. Rockets use the
 * same lists but get positions, taken rank by rank. Gathering cells may change scores first, so
 * scores have to be read after FillTargets.
 */
#include "board/model/components/Obstacles.h"
#include "board/rules/LogicApi.h"
#include "board/rules/PropApi.h"
#include "config/tables/Board.h"
#include "framework/logging/HLog.h"

#include <algorithm>

using ZelFramework::HLog;

namespace Tolvar::Eliminate {

namespace {

using Targets = std::vector<Entity*>;

/// One look at the board for what is worth a fly. Lists are in the board's order, which decides ties and draws.
struct TargetSearch {
    EcsEnv& Env;
    // Env must stay declared above Logic, because members are initialised in that order and this
    // one reads through Env. Both are references, so a search must not outlive the environment.
    LogicApi& Logic = *Env.LogicApi;

    // ---- What flies can reach

    static bool IsLocked(const Entity& pGrid, std::initializer_list<GridLockReason> pReasons) {
        const auto* lock = pGrid.TryGet<LockingGrid>();
        return lock && std::ranges::find(pReasons, lock->LockReason) != pReasons.end();
    }
    // A widget stops flies unless it carries IsSelectedByFly; then the layers of its grid stay in
    // play.
    static bool IsBlockedByWidget(const Entity& pGrid) {
        const Entity* widget = pGrid.CellIn<Widget>();
        return widget && !widget->Is<IsSelectedByFly>();
    }
    static bool IsOpen(const Entity& pGrid) {
        return LogicApi::IsInCurBoard(pGrid) && !IsBlockedByWidget(pGrid) &&
               !IsLocked(pGrid, {GridLockReason::RainbowSelected, GridLockReason::Charge, GridLockReason::GenThrowing});
    }
    /// Its cells that a fly gets to, from the top down.
    static std::array<Entity*, 3> Reachable(const Entity& pGrid) {
        // A layer that is absent or out of reach gives a null entry, so callers have to test for
        // it. IsValidTarget does so before anything else.
        return {pGrid.CellIn<Top>(), LogicApi::CheckFlyCanReachMidLayer(pGrid) ? pGrid.CellIn<Mid>() : nullptr,
                LogicApi::CheckFlyCanReachBottomLayer(pGrid) ? pGrid.CellIn<Bottom>() : nullptr};
    }

    static int CountFlies(const Entity& pCell) {
        const auto* flies = pCell.TryGet<BeFlySelectedData>();
        return flies ? flies->Count : 0;
    }
    /// No more flies than it has hit points.
    bool HasRoomForFly(const Entity& pCell) const {
        // The parts of a big cell share the hit points of the whole, so the flies on its parts are
        // added up. With 3 hit points, parts holding 2 and 1 flies leave no room, while 1 and 1
        // leave room for one more. A whole that is not found counts as 0 hit points and is
        // refused.
        if (const auto* part = pCell.TryGet<BigCellRef>()) {
            const Entity* whole = Env.Context.Find(part->BigCell);
            const int hp = whole ? whole->Get<Hp>().Value : 0;
            int flies = 0;
            for (const EntityRef other : whole ? whole->Get<BigCell>().CellLst : std::vector<EntityRef>()) {
                const Entity* cell = Env.Context.Find(other);
                flies += cell ? CountFlies(*cell) : 0;
            }
            return hp != 0 && flies < hp;
        }
        const int hp = pCell.Get<Hp>().Value;
        // With 2 hit points, one fly leaves room and two do not. The last test lets an infinite
        // cell whose value is 0 or less take flies without limit; an infinite cell with a positive
        // value is still held to that number.
        return pCell.Has<LogicView>() && (pCell.Is<IsInfiniteHp>() || hp != 0) &&
               (!pCell.Has<BeFlySelectedData>() || CountFlies(pCell) < hp || hp <= 0);
    }
    /// For an area the sum counts, not the cell's own score.
    bool IsValidTarget(const Entity* pCell, bool pIsForArea) const {
        // The null test has to stay first, since the rest dereferences the cell. A rainbow's mark
        // takes a cell out of the search, and so does LockCellEliminate, which a super rainbow
        // puts on its bombs between two waves.
        return pCell && pCell->Is<IsSelectedByFly>() && LogicApi::CheckCellIsFlyAttackTarget(pCell) &&
               (pIsForArea || pCell->Get<Score>().Value >= 1) && !pCell->Has<BeRainbowSelected>() &&
               !pCell->Has<LockCellEliminate>() && !LogicApi::CheckIsGoalLevel2(pCell->Get<Cell>().CellType) &&
               HasRoomForFly(*pCell);
    }

    // ---- Candidates

    /// What lies below birds and bunnies is worth more while they are asked for.
    void UpdateScoreByGoalLv2(bool pIsForArea) const {
        constexpr int PropScore = 51;
        const auto isLeft = [&](int pGoal) {
            const int* left = Env.Context.Get<GoalMgr>().Data.Find(pGoal);
            return left && *left > 0;
        };
        // A goal that is not in the data counts as done, like one that has reached 0. With neither
        // goal left, scores stay untouched.
        if (!isLeft(1'130'000) && !isLeft(1'460'000)) {
            return;
        }
        int raised = 0;
        std::vector<EntityRef> props;
        Logic.EachShowingGrid([&](const Entity& pGrid) {
            // The code relies on this type test to mean that there is a middle cell, and
            // dereferences it unchecked. The call's result decides below whether the cells in
            // props need a fixed score.
            if (LogicApi::CheckIsGoalLevel2(LogicApi::MidType(pGrid))) {
                raised += Logic.UpdateScoreByGoalLv2(*pGrid.CellIn<Mid>(), pIsForArea, props);
            }
        });
        // The fixed score is for the case where nothing was raised and exactly one goal type
        // remains.
        if (raised > 0 || Logic.GetRemainGoalTypeCount() != 1) {
            return;
        }
        for (const EntityRef ref : props) {
            Entity& prop = *Env.Context.Find(ref);
            // A cell may still have the component from an earlier search, so it is added just when
            // absent. The score is set either way.
            if (!prop.Has<ScoreUpdateByGoalLevel2>()) {
                prop.Add<ScoreUpdateByGoalLevel2>({.IsUpdated = true, .SrcScore = PropScore});
            }
            Logic.UpdateCellScore(prop, PropScore);
        }
    }

    Targets FillTargets(bool pIsForArea) const {
        UpdateScoreByGoalLv2(pIsForArea);
        Targets targets;
        targets.reserve(128);
        // One grid can give several candidates, top layer first. The draws pick by index, so
        // another order of pushing would change which cell the same random number selects.
        Logic.EachGrid([&](const Entity& pGrid) {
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

    /// For when no cell is worth it: grids with something on them before empty ones before blocked ones.
    Targets FillGrid() const {
        // These lists hold grids, not cells, unlike those of FillTargets. If all three stay empty,
        // the result is empty and Draw turns it into null.
        Targets taken, empty, blocked;
        Logic.EachShowingGrid([&](Entity& pGrid) {
            // GenThrowing is not among the reasons here, although IsOpen refuses it, so a grid
            // locked for that can still be returned as a last resort.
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

    /// Where footcloth can still be laid, first where no fly is going.
    Targets FillNoFootclothGrids() const {
        Targets free, selected;
        // A grid qualifies when it has no bottom cell and its middle piece will not produce
        // footcloth by itself later. Grids that already have flies are used if no other grid
        // qualifies.
        Logic.EachShowingGrid([&](Entity& pGrid) {
            if (!IsLocked(pGrid, {GridLockReason::Charge}) && !pGrid.CellIn<Bottom>() &&
                !LogicApi::CheckIsGenerateFootclothAfter(LogicApi::MidType(pGrid))) {
                (pGrid.Has<BeFlySelectedData>() ? selected : free).push_back(&pGrid);
            }
        });
        return free.empty() ? selected : free;
    }

    // The random number is used directly as an index, so its upper bound has to be exclusive. An
    // empty list gives null and takes no number from the random stream.
    Entity* Draw(const Targets& pTargets) const {
        return pTargets.empty() ? nullptr
                                : pTargets[static_cast<size_t>(
                                      Env.EliminateRand.Rand.GetInt(0, static_cast<int>(pTargets.size())))];
    }

    // ---- One hit: the highest score

    Entity* FindTarget_FlyStrategy() const {
        Targets targets = FillTargets(false);
        // Footcloth is tried just when no cell is worth a hit. If it cannot be laid anywhere
        // either, the search goes on to FillGrid.
        if (targets.empty() && Logic.CheckIsFootclothLevel()) {
            targets = FillNoFootclothGrids();
            if (!targets.empty()) {
                return Draw(targets);
            }
        }
        if (targets.empty()) {
            return Draw(FillGrid());
        }
        const auto score = [](const Entity* pCell) { return pCell->Get<Score>().Value; };
        // The list is not empty here, so dereferencing the maximum is allowed. Scores of 3, 7, 7
        // and 5 leave the two sevens for the draw.
        const int best = score(*std::ranges::max_element(targets, {}, score));
        std::erase_if(targets, [&](const Entity* pCell) { return score(pCell) != best; });
        return Draw(targets);
    }

    // ---- An area: the highest sum

    int CalculateScoreInArea(const Entity& pGrid) const {
        // The explicit return type keeps this a reference to the table row; plain auto would copy
        // the row on each call.
        const auto row = [](const Entity& pCell) -> const auto& { return *pCell.Get<CellCfg>().Cfg; };
        // The uppermost layer decides alone, and what it covers adds nothing. Jelly without an
        // octopus and with fewer than 3 hit points uses its current score, so at 2 it does and at
        // 3 it takes the table's value.
        if (const Entity* top = pGrid.CellIn<Top>()) {
            const CellType type = top->Get<Cell>().CellType;
            const bool isPoorJelly =
                type == CellType::Jelly && !top->Is<IsHasOctopus>() && top->Get<Hp>().Value < 3;
            return isPoorJelly ? top->Get<Score>().Value : type == CellType::Persiennes ? 0 : row(*top).GoalScoreArea;
        }
        const Entity* bottom = pGrid.CellIn<Bottom>();
        const Entity* mid = pGrid.CellIn<Mid>();
        if (!mid) {
            return bottom ? row(*bottom).GoalScoreArea : 0;
        }
        const CellType type = mid->Get<Cell>().CellType;
        const auto* lock = mid->TryGet<LockCellEliminate>();
        const bool isThrower = type == CellType::Camera || type == CellType::Suitcase ||
                               type == CellType::PopcornMachine || type == CellType::Mole || type == CellType::MagicDove;
        // In these states the cell's current score is used instead of its table row, because the
        // table knows nothing of a raised score, a closing thrower or a crab's shell without its
        // crab.
        if (mid->Has<ScoreUpdateByGoalLevel2>() || mid->Is<ScoreUpdateByCollector>() || LogicApi::CheckIsProp(type) ||
            (isThrower && lock && lock->LockReason == CellLockReason::ToClose) ||
            (type == CellType::Crab && !mid->Is<IsHasCrab>())) {
            return mid->Get<Score>().Value;
        }
        if (type == CellType::Crab) {
            return row(*mid).GoalScoreArea;
        }
        const int own = type == CellType::Sushi && mid->Has<ScoreAreaInGroup>() ? mid->Get<ScoreAreaInGroup>().Value
                        : mid->Is<IsGoalLevel1>()                               ? row(*mid).GoalScoreArea
                                                                                : row(*mid).Score;
        if (!bottom) {
            return own;
        }
        const Entity* hidden = pGrid.CellIn<BottomCollection>();
        const bool isOverMermaid = LogicApi::CheckIsPiece(type) && hidden &&
                                   bottom->Get<Cell>().CellType == CellType::Ice &&
                                   hidden->Get<Cell>().CellType == CellType::Mermaid;
        // The larger value counts, not the sum: 2 for the piece and 5 for the floor make 5.
        return std::max(own, row(isOverMermaid ? *hidden : *bottom).GoalScoreArea);
    }

    static bool IsObstacle(const Entity& pCell) {
        const CellType type = pCell.Get<Cell>().CellType;
        // An infinite cell has no meaningful hit points to test, so it counts just when it is a
        // level-one goal.
        return !LogicApi::CheckIsPiece(type) && type != CellType::Footcloth &&
               (pCell.Is<IsInfiniteHp>() ? pCell.Is<IsGoalLevel1>() : pCell.Get<Hp>().Value > 0);
    }

    Entity* FindTarget_FlyAreaStrategy(const Entity& pFly) const {
        Targets candidates = FillTargets(true);
        std::vector<GridPosition> obstacles;
        for (const Entity* cell : candidates) {
            if (IsObstacle(*cell)) {
                obstacles.push_back(cell->Get<GridPos>().Value);
            }
        }
        if (Logic.CheckIsFootclothLevel()) {
            // Any grid will do, and one where it can be laid is worth as much as an obstacle.
            candidates.clear();
            // These candidates are grids, whereas FillTargets gave cells. Both have a GridPos, and
            // from here on nothing but that position is used to compare them. Obstacles found
            // among the cells are kept.
            Logic.EachShowingGrid([&](Entity& pGrid) {
                candidates.push_back(&pGrid);
                if (IsOpen(pGrid) && LogicApi::CheckIsCanGenerateNewFootclothAfterEliminate(&pGrid)) {
                    obstacles.push_back(pGrid.Get<GridPos>().Value);
                }
            });
        }
        if (candidates.empty()) {
            return Draw(FillGrid());
        }
        // The comparison below keeps the first of equal candidates, so shuffling is what makes
        // ties random.
        Env.EliminateRand.Rand.Shuffle(candidates);

        const SkillCfg& skill = Env.Settings->Skill(pFly.Get<FlyCfgData>().Cfg->DirData.EffectLst.front().ConvertSkill);
        const auto& area = skill.SkillSeqLst.front().NonDirData;
        const bool isRow = area.AreaSelector == SkillAreaSelector::Row;
        const bool isColumn = area.AreaSelector == SkillAreaSelector::Col;
        const auto touchesObstacle = [&](GridPosition pCenter) {
            return std::ranges::any_of(obstacles, [&](GridPosition pPlace) {
                return isRow      ? pPlace.Row == pCenter.Row
                       : isColumn ? pPlace.Column == pCenter.Column
                                  : LogicApi::CalculateIntervalRing(pPlace, pCenter) < area.AreaRange;
            });
        };

        const Board& board = Logic.GetBoard();
        LogicApi::Scores scores(board.Grids.size());
        for (const Entity* target : candidates) {
            const GridPosition place = target->Get<GridPos>().Value;
            // Several candidates may share a place. They write the same value, as it depends on
            // the grid alone.
            scores[board.IndexOf(place)] = CalculateScoreInArea(*Logic.GetGrid(place));
        }
        struct {
            bool TouchesObstacle = false;
            int Score = -9999;
            Entity* Target = nullptr;
        } best;
        for (Entity* target : candidates) {
            const GridPosition place = target->Get<GridPos>().Value;
            const int score = Logic.CalculateAreaScore(*Logic.GetGrid(place), area.AreaSelector, area.AreaRange, scores,
                                                       pFly.Has<FootclothTempTag>());
            // Once the best touches an obstacle, a score that is no higher cannot win, so the
            // obstacle test is skipped.
            if (best.TouchesObstacle && score <= best.Score) {
                continue;
            }
            const bool touches = touchesObstacle(place);
            // Touching an obstacle outranks any score: 4 with an obstacle beats 9 without. The
            // score decides between two that are alike in this.
            if (touches != best.TouchesObstacle ? touches : score > best.Score) {
                best = {touches, score, target};
            }
        }
        // The search settled on a place. If a goal cell lies there, it becomes the target instead
        // of the candidate that won.
        const LogicApi::GoalCell goal = Logic.TryGetTopGoalCell(best.Target->Get<GridPos>().Value);
        return goal.IsGoal ? goal.Cell : best.Target;
    }
};

}  // namespace

Entity* PropApi::FindTarget(const Entity& pFly) {
    const TargetSearch search{mEnv};
    const SkillEffect& effect = pFly.Get<FlyCfgData>().Cfg->DirData.EffectLst.front();
    return effect.Effect == SkillEffectType::ConvertToOtherSkillEffect ? search.FindTarget_FlyAreaStrategy(pFly)
                                                                       : search.FindTarget_FlyStrategy();
}

std::vector<GridPosition> PropApi::FindRocketTargets(int pCount) {
    const TargetSearch search{mEnv};
    std::vector<GridPosition> places;
    // The difference is unsigned, so places must never grow beyond pCount, or it would wrap to a
    // huge number.
    const auto missing = [&] { return static_cast<size_t>(pCount) - places.size(); };
    const auto take = [&](const Entity* pTarget) { places.push_back(pTarget->Get<GridPos>().Value); };
    // The list is taken by value because drawn entries are erased from it, which keeps one entry
    // from being drawn twice. It stops early when the list runs out, so fewer than pCount places
    // can come back.
    const auto drawMissing = [&](Targets pFrom) {
        while (missing() > 0 && !pFrom.empty()) {
            const auto drawn = mEnv.EliminateRand.Rand.GetInt(0, static_cast<int>(pFrom.size()));
            take(pFrom[static_cast<size_t>(drawn)]);
            pFrom.erase(pFrom.begin() + drawn);
        }
    };

    Targets targets = search.FillTargets(false);
    if (targets.size() < missing()) {
        std::ranges::for_each(targets, take);
        drawMissing(search.FillGrid());
        return places;
    }
    // Whole ranks of equal score as long as they fit, and some of the next. Other rockets come last.
    Targets rank, rockets;
    // For three rockets and scores 9, 7, 7, 7, the 9 is taken whole and two of the sevens are
    // drawn. Cells that are rockets are set aside whatever their score, and fill what is still
    // missing at the end.
    while (!targets.empty()) {
        rank.clear();
        const auto score = [](const Entity* pCell) { return pCell->Get<Score>().Value; };
        const int best = score(*std::ranges::max_element(targets, {}, score));
        // Walking backwards keeps the remaining indices valid while entries are erased.
        for (size_t i = targets.size(); i-- > 0;) {
            if (score(targets[i]) == best) {
                const bool isRocket = targets[i]->Get<Cell>().CellType == CellType::Rocket;
                (isRocket ? rockets : rank).push_back(targets[i]);
                targets.erase(targets.begin() + static_cast<std::ptrdiff_t>(i));
            }
        }
        if (rank.size() > missing()) {
            drawMissing(rank);
            return places;
        }
        std::ranges::for_each(rank, take);
    }
    drawMissing(rockets);
    return places;
}

}  // namespace Tolvar::Eliminate
