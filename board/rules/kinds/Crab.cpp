#include "board/rules/LogicApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/Layers.h"
#include "board/rules/kinds/SetUp.h"
#include "config/tables/Board.h"

/// Crabs that are hit flee to a free place beside them. One that cannot, on a place that is used up, is caught; with
/// the last one all places go.
namespace Tolvar::Eliminate {
namespace {

bool HitCrab(Hit& pHit) {
    if (pHit.Cell.Get<Hp>().Value <= 0 || !pHit.Accept()) {
        return false;
    }
    Entity* all = pHit.Env.Context.EntityOf<CrabCtrl>();  // where crabs are a goal
    if (all && pHit.Cell.Is<IsHasCrab>()) {
        --pHit.Cell.Get<Hp>().Value;
        all->Get<CrabCtrl>().NeedMove = true;
        pHit.Cell.Set<IsNeedMove>(true);
        pHit.AddToFootclothFilter();
        return false;
    }
    if (!pHit.Damage()) {
        return false;
    }
    if (all) {
        std::erase(all->Get<CrabCtrl>().Children, pHit.Place());
    }
    return pHit.Leave(pHit.DestroyTicks());
}

// ---- Only places with a crab count

void PrepareCrabs(EcsEnv& pEnv, const LevelData& pLevel) {
    if (const auto count = CountOf(pLevel, GoalOf(pEnv, CellType::Crab, 1))) {
        pEnv.Context.Replace<CrabCtrl>({.CrabCount = *count});
    }
}

void InhabitCrab(EcsEnv& pEnv, Entity& pCell) {
    const bool isInhabited = ParamsOf(pCell).Dir == 1;
    const auto& row = *pCell.Get<CellCfg>().Cfg;
    pCell.Set<IsHasCrab>(isInhabited);
    pCell.Get<Score>().Value = isInhabited ? row.GoalScore : row.Score;
    if (auto* all = pEnv.Context.TryGet<CrabCtrl>()) {
        all->Children.push_back(pCell.Get<GridPos>().Value);
    }
}

void AppraiseCrab(EcsEnv& pEnv, Entity& pCell) {
    if (pCell.Is<IsHasCrab>()) {
        pEnv.LogicApi->UpdateCellScore(pCell, -1);
    } else {
        pCell.Replace<Score>({pCell.Get<CellCfg>().Cfg->Score});
    }
}

bool CountsCrab(const Entity& pCell) {
    return pCell.Is<IsHasCrab>();
}
int AreaScoreOfCrab(const Entity& pCell) {
    return pCell.Is<IsHasCrab>() ? pCell.Get<CellCfg>().Cfg->GoalScoreArea : pCell.Get<Score>().Value;
}
int CountLayersOfCrabs(EcsEnv& pEnv, const GoalLeft&) {
    int layers = 0;
    const auto* all = pEnv.Context.TryGet<CrabCtrl>();
    for (const GridPosition place : all ? all->Children : std::vector<GridPosition>()) {
        const Entity* grid = pEnv.LogicApi->GetGrid(place);
        if (grid && LogicApi::MidType(*grid) == CellType::Crab) {
            layers += grid->CellIn<Mid>()->Get<Hp>().Value * LayerScores(pEnv).CrabScore;
        }
    }
    return layers;
}

// ---- What they do in each tick

struct Crab {
    GridPosition Pos;
    bool IsResting = false;   ///< it has just moved
    bool IsOnLastHp = false;  ///< and can move
    std::vector<GridPosition> Paths = {};
    std::optional<GridPosition> Target = {};
};

int DistanceBetween(GridPosition a, GridPosition b) {
    return std::abs(a.Row - b.Row) + std::abs(a.Column - b.Column);
}

Entity* CrabCellAt(EcsEnv& pEnv, GridPosition pPlace) {
    const Entity* grid = pEnv.LogicApi->GetGrid(pPlace);
    return grid && grid->Is<IsShowing>() && LogicApi::MidType(*grid) == CellType::Crab ? grid->CellIn<Mid>() : nullptr;
}

/// Who flees where. Those with one way out go first, so that no other takes it; where there is a choice, chance
/// decides. Of each, those on their last hit point come first, and the latest place before the others. When exactly who
/// gets their turn decides who finds a way, and which draws are made: records rely on it.
class Exodus {
public:
    Exodus(EliminateRand& pRand, std::vector<Crab>& pCrabs) : mRand(pRand), mCrabs(pCrabs) {
        for (Crab& crab : pCrabs) {
            if (!crab.IsResting) {
                (crab.IsOnLastHp ? mLastHp : mOthers).push_back(&crab);
            }
        }
    }

    void ChooseTargets() {
        ForceLastHp();
        ForceOthers();
        LetChoose(mLastHp, [this](const Crab& pTouched) {
            if (!pTouched.IsOnLastHp) {
                return ForceOthers();
            }
            ForceLastHp();
            return true;
        });
        ForceOthers();
        LetChoose(mOthers, [this](const Crab&) {
            ForceOthers();
            return true;
        });
    }

private:
    using Crabs = std::vector<Crab*>;

    /// The crab leaves the list for one of its places. Returns those that have one way left at most since they wanted
    /// it, too.
    Crabs Claim(Crabs& pList, size_t pAt, size_t pWay) {
        Crab& mover = *pList[pAt];
        pList.erase(pList.begin() + static_cast<std::ptrdiff_t>(pAt));
        mover.Target = mover.Paths[pWay];
        Crabs touched;
        for (Crab& crab : mCrabs) {
            if (&crab != &mover && std::erase(crab.Paths, *mover.Target) > 0 && crab.Paths.size() <= 1) {
                touched.push_back(&crab);
            }
        }
        return touched;
    }
    static bool HasLastHp(const Crabs& pCrabs) { return std::ranges::any_of(pCrabs, &Crab::IsOnLastHp); }

    /// Calls pMove(place in the list) for those without a choice, the last one first, until it returns true.
    template <class Move>
    static bool EachForced(Crabs& pList, Move&& pMove) {
        for (size_t i = pList.size(); i-- > 0;) {
            if (pList[i]->Paths.empty()) {
                pList.erase(pList.begin() + static_cast<std::ptrdiff_t>(i));
            } else if (pList[i]->Paths.size() == 1 && pMove(i)) {
                return true;
            }
        }
        return false;
    }

    void ForceLastHp() {
        for (bool isAgain = true; isAgain;) {
            isAgain = false;
            EachForced(mLastHp, [&](size_t pAt) {
                isAgain |= HasLastHp(Claim(mLastHp, pAt, 0));
                return false;
            });
        }
    }

    /// True when those on their last hit point had to move in between.
    bool ForceOthers() {
        bool hasForcedLastHp = false;
        for (bool isAgain = true; isAgain;) {
            isAgain = false;
            EachForced(mOthers, [&](size_t pAt) {
                const Crabs touched = Claim(mOthers, pAt, 0);
                isAgain |= !touched.empty();
                if (!HasLastHp(touched)) {
                    return false;
                }
                ForceLastHp();
                return hasForcedLastHp = true;
            });
        }
        return hasForcedLastHp;
    }

    /// pForce(crab) serves one that has lost its choice, and returns true when the walk has to begin anew.
    template <class Force>
    void LetChoose(Crabs& pList, Force&& pForce) {
        for (bool hasMoved = true; hasMoved;) {
            hasMoved = false;
            for (size_t i = pList.size(); i-- > 0;) {
                const size_t ways = pList[i]->Paths.size();
                if (ways < 2) {
                    continue;
                }
                hasMoved = true;
                const auto way = static_cast<size_t>(mRand.Rand.GetInt(0, static_cast<int>(ways)));
                if (std::ranges::any_of(Claim(pList, i, way), [&](const Crab* pCrab) { return pForce(*pCrab); })) {
                    break;
                }
            }
        }
    }

    EliminateRand& mRand;
    std::vector<Crab>& mCrabs;
    Crabs mLastHp;
    Crabs mOthers;
};

/// Its goal and its worth go with it.
void Move(EcsEnv& pEnv, Entity& pFrom, Entity& pTo) {
    pFrom.Set<IsHasCrab>(false);
    pFrom.Set<IsGoalLevel1>(false);
    pFrom.Replace<Score>({pFrom.Get<CellCfg>().Cfg->Score});
    pTo.Set<IsHasCrab>(true);
    pTo.Set<IsGoalLevel1>(pEnv.LogicApi->CheckIsValidGoal(pTo.Get<CellCfg>().Cfg->GoalId));
    pTo.Replace<Score>({pTo.Get<CellCfg>().Cfg->GoalScore});
    pEnv.ViewApi->Tell(pFrom, {ViewCmdType::CrabMove});
    pEnv.ViewApi->Tell(
        pTo,
        {.Cmd = ViewCmdType::CrabMove, .TargetPos = pFrom.Get<Position>().Value.ConvertViewVector3(), .BoolArg = true});
    if (pFrom.Has<BeFlySelectedData>()) {
        pEnv.PropApi->ChangeFlyTarget(pFrom);
    }
    const int rest = pEnv.Clock.Ticks(pEnv.Settings->Cells.CrabCfg.MoveCoolTime);
    if (rest > 0) {
        pTo.Replace<MoveCoolTime>({.TargetFrame = rest});
    }
}

void Remove(EcsEnv& pEnv, Entity& pCell) {
    const GridPosition place = pCell.Get<GridPos>().Value;
    const EliLogicCfg& cfg = pEnv.Settings->Logic;
    pEnv.LogicApi->OnCellHpZero(pCell);
    pCell.Replace<DestroyCell>({.TargetFrame = pEnv.Clock.Ticks(cfg.DestroyCellTime)});
    std::erase(pEnv.Context.Get<CrabCtrl>().Children, place);
    pEnv.LogicApi->GetGrid(place)->Replace<Mid>();
    pEnv.ViewApi->Tell(pCell,
                       {.Cmd = ViewCmdType::CellDestroy, .Duration = pEnv.Settings->View.CellNormalDestroyAnimTime});
}

/// What is left of a place once its crab has moved, or could not. True when it is gone.
bool Settle(EcsEnv& pEnv, Entity& pCell) {
    const int hp = pCell.Get<Hp>().Value;
    if (hp == 0) {
        Remove(pEnv, pCell);
        return true;
    }
    pEnv.LogicApi->SetHp(pCell, hp);
    return false;
}

void MoveAll(EcsEnv& pEnv, CrabCtrl& pCtrl) {
    const auto cellAt = [&](GridPosition pPlace) { return pEnv.LogicApi->GetGrid(pPlace)->CellIn<Mid>(); };
    std::vector<Crab> crabs;
    std::vector<GridPosition> free;
    for (const GridPosition place : pCtrl.Children) {
        const Entity& grid = *pEnv.LogicApi->GetGrid(place);
        Entity& cell = *grid.CellIn<Mid>();
        if (!cell.Is<IsHasCrab>()) {
            if (grid.Is<IsShowing>() && !grid.CellIn<Top>()) {
                free.push_back(place);
            }
        } else if (cell.Is<IsNeedMove>()) {
            cell.Set<IsNeedMove>(false);
            const bool isResting = cell.Has<MoveCoolTime>();
            crabs.push_back({place, isResting, !isResting && cell.Get<Hp>().Value == 0});
        }
    }
    for (Crab& crab : crabs) {
        for (const GridPosition step : GridPosition::FourNeighbours) {
            if (Contains(free, crab.Pos + step)) {
                crab.Paths.push_back(crab.Pos + step);
            }
        }
    }
    Exodus(pEnv.EliminateRand, crabs).ChooseTargets();
    for (const Crab& crab : crabs) {
        Entity& cell = *cellAt(crab.Pos);
        if (crab.Target) {
            Move(pEnv, cell, *cellAt(*crab.Target));
            Settle(pEnv, cell);
        } else if (Settle(pEnv, cell) && --pCtrl.CrabCount == 0) {
            pCtrl.LastCrabGPos = crab.Pos;
        }
    }
}

/// One after the other, from where the last crab was caught.
void RemoveAll(EcsEnv& pEnv, const CrabCtrl& pCtrl) {
    std::vector<GridPosition> places;
    for (const GridPosition place : pCtrl.Children) {
        if (Entity* cell = CrabCellAt(pEnv, place)) {
            places.push_back(place);
            cell->Set<IsSelectedByFly>(false);
            if (cell->Has<BeFlySelectedData>()) {
                pEnv.PropApi->UnlockBeAttackByFly(*cell);
                pEnv.PropApi->ChangeFlyTarget(*cell);
            }
        }
    }
    std::ranges::stable_sort(places, {}, std::bind_front(DistanceBetween, pCtrl.LastCrabGPos));
    int wait = 0;
    for (const GridPosition place : places) {
        wait += pEnv.Clock.Ticks(pEnv.Settings->Cells.CrabCfg.EliminatingTime_Interval);
        pEnv.Context.CreateEntity().Add<DelayEliminateCrab>({.RemainFrame = wait, .CrabGPos = place});
    }
}

}  // namespace

void CrabSystem(EcsEnv& pEnv) {
    auto* all = pEnv.Context.TryGet<CrabCtrl>();
    if (!all) {
        return;
    }
    for (Entity& removal : pEnv.Context.Each<DelayEliminateCrab>()) {
        auto& data = removal.Get<DelayEliminateCrab>();
        if (--data.RemainFrame > 0) {
            continue;
        }
        if (Entity* cell = CrabCellAt(pEnv, data.CrabGPos)) {
            Remove(pEnv, *cell);
            pEnv.PropApi->UnlockBeAttackByFly(*cell);
        }
        removal.Destroy();
    }
    if (all->CrabCount == 0 && !all->HasDestroyAll) {
        all->HasDestroyAll = true;
        RemoveAll(pEnv, *all);
        return;
    }
    RemoveDue<MoveCoolTime>(pEnv);
    if (std::exchange(all->NeedMove, false)) {
        MoveAll(pEnv, *all);
    }
}

constinit const KindRules CrabRules = {.Hit = HitCrab,
                                       .KnowsConversion = false,
                                       .Prepare = PrepareCrabs,
                                       .Inhabit = InhabitCrab,
                                       .Counts = CountsCrab,
                                       .Appraise = AppraiseCrab,
                                       .AreaScore = AreaScoreOfCrab,
                                       .CountLayers = CountLayersOfCrabs,
                                       .IsActing = HasAny<DelayEliminateCrab>};

}  // namespace Tolvar::Eliminate
