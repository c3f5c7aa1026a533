/*
 * Keeps a list of testers on the context and runs each through its turns with two components: one
 * holds the piece it shows, the other says that it is being watched and whether it was hit this
 * turn. A hit raises that mark, the reset for a used move lowers it, and the end of the turn
 * recovers a watched tester whose mark is still down. Destruction takes the shown piece off,
 * clears the footprint and throws the rewards. The settlement cleanup calls back throws that are
 * still pending and lifts footprint locks.
 */
#include "board/rules/EliminateConfigs.h"
#include "board/rules/LogicApi.h"
#include "board/rules/RewardApi.h"

#include <algorithm>

using HMath::HInt;
using HMath::HVector3;

/// A big cell under a cover that shows a special piece once the cover is gone. It must then be hit in every turn, or it
/// recovers and shows the next one. When it breaks it throws what it shows.
namespace Tolvar::Eliminate {

// At 3 hit points or fewer the cover is gone. Recovery returns a tester to this value, so the
// cover does not come back.
static constexpr int UncoveredHp = 3;

static bool IsTester(const Entity& pCell) {
    return pCell.Has<BigCell>() && pCell.Get<BigCell>().CellType == CellType::PunchStrengthTester;
}

void LogicApi::TryRegisterPunchStrengthTesterBigCell(Entity& pTester) {
    if (!IsTester(pTester)) {
        return;
    }
    if (!mEnv.Context.Has<PunchStrengthTesterCtrl>()) {
        mEnv.Context.Add<PunchStrengthTesterCtrl>();
    }
    auto& testers = mEnv.Context.Get<PunchStrengthTesterCtrl>().Children;
    // Registering the same tester again leaves a single entry.
    if (std::ranges::find(testers, EntityRef(pTester)) == testers.end()) {
        testers.push_back(pTester);
    }
}

void LogicApi::TryUnregisterPunchStrengthTesterBigCell(Entity& pTester) {
    if (mEnv.Context.Has<PunchStrengthTesterCtrl>()) {
        std::erase(mEnv.Context.Get<PunchStrengthTesterCtrl>().Children, EntityRef(pTester));
    }
}

/// The list as it is now: what is done to them may change it.
static std::vector<EntityRef> TestersOf(LogicContext& pContext) {
    return pContext.Has<PunchStrengthTesterCtrl>() ? pContext.Get<PunchStrengthTesterCtrl>().Children
                                                   : std::vector<EntityRef>();
}

// ---- What it shows. The first entry of the sequence is never used.

void LogicApi::InitPunchStrengthTesterPropFromLevelDir(Entity& pTester) {
    constexpr int MostDrawn = 4;
    const PunchStrengthTesterConfig& cfg = Cfg().Cells.PunchStrengthTesterCfg;
    // Bomb in slot 1 is what remains when the sequence has no entry after the first. A negative
    // reward number becomes 0, which throws nothing.
    PunchStrengthTesterPropData data{CellType::Bomb, std::max(cfg.GiveRewardNum, 0), 1};
    const int last = static_cast<int>(cfg.CellTypeLst.size()) - 1;
    if (last >= 1) {
        const int wanted = pTester.Get<BigCellSize>().Value2;
        // A level value of 0 means a random slot, and other values are clamped. With six entries
        // last is 5: the draw gives 1 to 4, as the upper bound is exclusive, a wanted 9 becomes 5
        // and a wanted -2 becomes 1.
        data.SequenceSlot = wanted == 0 ? mEnv.EliminateRand.Rand.GetInt(1, std::min(last, MostDrawn) + 1)
                                        : std::clamp(wanted, 1, last);
        data.PropType = cfg.CellTypeLst[static_cast<size_t>(data.SequenceSlot)];
    }
    pTester.Replace<PunchStrengthTesterPropData>(PunchStrengthTesterPropData(data));
}

void LogicApi::OnPunchStrengthTesterDamaged(Entity& pTester, int pRemainHp) {
    // Watching starts with the hit that brings the tester to 3 or below, and that hit already
    // counts for the turn. Going from 6 to 5 starts nothing. At 0 there is nothing left to
    // recover.
    if (pRemainHp > 0 && IsTester(pTester) &&
        (pRemainHp <= UncoveredHp || pTester.Has<PunchStrengthTesterCheckData>())) {
        pTester.Replace<PunchStrengthTesterCheckData>({true});
    }
}

void LogicApi::SyncPunchStrengthTesterAfterHpChange(Entity& pTester, int pHp, int pOldHp) {
    const PunchStrengthTesterConfig& cfg = Cfg().Cells.PunchStrengthTesterCfg;
    // This comes before the loop, because the parts take their score and table row from the
    // tester's CellCfg.
    UpdateBigCell(pTester, CellType::PunchStrengthTester, ColorType::None, pHp, pTester.Get<GridPos>().Value);
    for (EntityRef ref : pTester.Get<BigCell>().CellLst) {
        Entity* part = mEnv.Context.Find(ref);
        if (!part) {
            continue;
        }
        part->Replace<Score>({pTester.Get<CellCfg>().Cfg->GoalScore});
        part->Replace<CellCfg>(CellCfg(pTester.Get<CellCfg>()));
        // At 4 hit points a part reacts to the reasons for the cover, at 3 to those for the open
        // tester.
        part->Replace<EliminateReasonCfg>({pHp <= UncoveredHp ? cfg.EliReasonSet : cfg.EliReasonSet_Cover});
        // The part lets go of its collector, so that its worth is the GoalScore set above.
        if (part->Has<CollectorRef>()) {
            part->Remove<CollectorRef>();
        }
        part->Set<ScoreUpdateByCollector>(false);
    }
    mEnv.ViewApi->OnHpChanged(pTester, pHp, pOldHp);
}

// ---- From turn to turn

void LogicApi::PunchStrengthTester_OnUseStepResetRoundFlags() {
    for (EntityRef ref : TestersOf(mEnv.Context)) {
        Entity* tester = mEnv.Context.Find(ref);
        if (tester && tester->Has<PunchStrengthTesterCheckData>()) {
            // Only the mark is lowered. The component stays, since its presence is what tells
            // OnTurnCompletedRecover to look at this tester.
            tester->Get<PunchStrengthTesterCheckData>().roundHadBeenEliminated = false;
        }
    }
}

void LogicApi::PunchStrengthTester_OnTurnCompletedRecover() {
    const PunchStrengthTesterConfig& cfg = Cfg().Cells.PunchStrengthTesterCfg;
    for (EntityRef ref : TestersOf(mEnv.Context)) {
        Entity* tester = mEnv.Context.Find(ref);
        const auto* check = tester ? tester->TryGet<PunchStrengthTesterCheckData>() : nullptr;
        if (!check || check->roundHadBeenEliminated) {
            continue;
        }
        // The watch ends here, and check must not be used after this line. A recovered tester is
        // left alone in later turns until another hit starts the watch again.
        tester->Remove<PunchStrengthTesterCheckData>();
        const int hp = tester->Get<Hp>().Value;
        if (hp > UncoveredHp) {
            continue;
        }
        if (auto* shown = tester->TryGet<PunchStrengthTesterPropData>(); shown && cfg.CellTypeLst.size() > 1) {
            const int last = static_cast<int>(cfg.CellTypeLst.size()) - 1;
            // Steps to the next slot and wraps to 1, skipping the unused slot 0. With last at 4,
            // slot 2 goes to 3 and slot 4 to 1. Slot 0 counts as 1 and goes to 2, which the min
            // below holds within a sequence of two.
            const int next = shown->SequenceSlot < last ? std::max(shown->SequenceSlot, 1) + 1 : 1;
            *shown = {cfg.CellTypeLst[static_cast<size_t>(std::min(next, last))], std::max(cfg.GiveRewardNum, 0),
                      std::min(next, last)};
        }
        // The old value is kept in hp for the view. The new piece is already in place when the
        // view hears of the change.
        tester->Get<Hp>().Value = UncoveredHp;
        SyncPunchStrengthTesterAfterHpChange(*tester, UncoveredHp, hp);
        mEnv.ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
    }
}

// ---- Its end

static bool IsLockedFor(const Entity& pGrid, GridLockReason pReason) {
    const auto* lock = pGrid.TryGet<LockingGrid>();
    return lock && lock->LockReason == pReason;
}

void LogicApi::LockPunchStrengthTesterFootprintGrids(Entity& pTester) {
    for (GridPosition place : pTester.Get<BigCell>().GPosLst) {
        // The lock is forced, so it replaces one that is there, and it has no end of its own:
        // UnlockPunchStrengthTesterFootprintGrids has to lift it. Each place of the footprint must
        // have a grid.
        LockGrid(*GetGrid(place), GridLockReason::PunchStrengthTesterFootprintLock, Forever, true);
    }
}

void LogicApi::UnlockPunchStrengthTesterFootprintGrids(Entity& pTester) {
    for (GridPosition place : pTester.Get<BigCell>().GPosLst) {
        Entity* grid = GetGrid(place);
        // A lock held for another reason stays, so this can be called again after the footprint
        // has been freed.
        if (grid && IsLockedFor(*grid, GridLockReason::PunchStrengthTesterFootprintLock)) {
            grid->Remove<LockingGrid>();
        }
    }
}

HVector3 LogicApi::GetBigCellFootprintLogicCenter(const Entity& pBigCell) {
    HVector3 sum;
    int count = 0;
    for (GridPosition place : pBigCell.Get<BigCell>().GPosLst) {
        if (const Entity* grid = GetGrid(place)) {
            sum = sum + grid->Get<Position>().Value;
            ++count;
        }
    }
    // The mean of the grids found: a 2x2 footprint with x at 0, 0, 2 and 2 gives 1. With no grid
    // found the cell's own position serves, which also avoids dividing by 0.
    return count > 0 ? sum / count : pBigCell.Get<Position>().Value;
}

void LogicApi::OnPunchStrengthTesterDestroyCellCompleted(Entity& pTester) {
    UnlockPunchStrengthTesterFootprintGrids(pTester);
    // The shown piece doubles as the ticket for the payout. It is copied and removed before
    // anything is thrown, so a second call stops here.
    if (!pTester.Has<PunchStrengthTesterPropData>()) {
        return;
    }
    const PunchStrengthTesterPropData shown = pTester.Get<PunchStrengthTesterPropData>();
    pTester.Remove<PunchStrengthTesterPropData>();
    const HVector3 start = GetBigCellFootprintLogicCenter(pTester);
    mEnv.ViewApi->Tell(pTester, {ViewCmdType::CellDestroy});
    mEnv.ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);

    const int ticks = Ticks(Cfg().Cells.PunchStrengthTesterCfg.EliminatingTime);
    // A copy, so that the loop does not depend on the big cell's list while its parts are being
    // taken apart.
    const std::vector<EntityRef> parts = pTester.Get<BigCell>().CellLst;
    for (EntityRef ref : parts) {
        Entity* part = mEnv.Context.Find(ref);
        if (!part) {
            continue;
        }
        OnCellHpZero(*part);
        part->Replace<DestroyCell>();
        Entity& grid = *GetGrid(part->Get<GridPos>().Value);
        // Empties the middle layer. The grid then stays in Eliminating for the configured time.
        grid.Replace<Mid>();
        SetGridState(grid, GridState::Eliminating);
        grid.Replace<EliminatingCell>({.TargetFrame = ticks});
    }
    mEnv.ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
    // Thrown last, so the search for targets meets a footprint that is already emptied and busy.
    SpawnPunchStrengthTesterDeathRewards(start, shown.PropType, shown.RewardCount);
}

void LogicApi::SpawnPunchStrengthTesterDeathRewards(const HVector3& pStart, CellType pProp, int pCount) {
    if (pCount < 1) {
        return;
    }
    const PunchStrengthTesterConfig& cfg = Cfg().Cells.PunchStrengthTesterCfg;
    std::vector<GridPosition> targets;
    if (!mEnv.RewardApi->TryFindValidPos(pCount, targets)) {
        // The fallback takes uncovered grids of the current board that are empty or hold a normal
        // piece.
        targets = GetGridsInCurBoard(Pieces::NormalOrNone);
    }
    auto& rand = mEnv.EliminateRand.Rand;
    rand.Shuffle(targets);
    // Cutting after the shuffle makes the choice random. With fewer targets than pCount, fewer
    // rewards are thrown.
    targets.resize(std::min(targets.size(), static_cast<size_t>(pCount)));

    for (size_t i = 0; i < targets.size(); ++i) {
        Entity& grid = *GetGrid(targets[i]);
        CellType prop = pProp;
        if (pProp == CellType::Row || pProp == CellType::Col) {
            // Each line piece draws its direction anew, 1 for Row and 2 for Col, so one tester can
            // throw both.
            prop = rand.GetInt(1, 3) == 1 ? CellType::Row : CellType::Col;
        }
        // Throws are staggered, in milliseconds: with an interval of 100 and a delay of 50, the
        // third starts after 250.
        const HInt delay = cfg.Throw.GenIntervalInOneTime * static_cast<int>(i) + cfg.Throw.GenCellDelayTime;
        const HInt way = HVector3::Distance(grid.Get<Position>().Value, pStart);
        // A distance of 6 at velocity 12 takes 500 ms. Short ways are raised to the configured
        // minimum.
        const HInt fly = std::max(way * 1000 / cfg.Throw.GenCellFlyVelocity, HInt(cfg.Throw.GenCellFlyMinTime));
        const int arrive = Ticks(fly + delay);

        // The flight ends a little after the piece is there, so that none is seen missing.
        constexpr int Overlap = 3;
        const float delaySeconds = delay.RawFloat() / 1000;
        float flySeconds = mEnv.Clock.Frame2Time(arrive + Overlap) - delaySeconds;
        if (flySeconds < 0.01f) {
            flySeconds = static_cast<float>(cfg.Throw.GenCellFlyMinTime) / 1000;
        }
        // Remembered so that CleanupPunchStrengthTesterSettlementState can find the throws that
        // have not landed.
        State.PunchDeathRewardLockPos.push_back(targets[i]);
        // The lock lasts at least until the piece arrives: with a configured 600 ms and an arrival
        // at 750, it holds for 750.
        LockGrid(grid, GridLockReason::GenThrowing, Ticks(std::max(HInt(cfg.GenTargetGridLockTime), fly + delay)), true);
        mEnv.ViewApi->GenRewardPropPunchStrengthTesterDeathFly(targets[i], prop, pStart, delaySeconds, flySeconds,
                                                               false);
        mEnv.RewardApi->ReleasePropCell(targets[i], prop, {.IsShown = false, .DelayFrame = arrive});
    }
}

void LogicApi::CleanupPunchStrengthTesterSettlementState() {
    // The list is emptied as it is read, so a place is handled by one cleanup only.
    const std::vector<GridPosition> places = std::exchange(State.PunchDeathRewardLockPos, {});
    if (!places.empty()) {
        for (Entity& conversion : mEnv.Context.Each<DelayConvertToOtherCell>()) {
            const GridPosition place = conversion.Get<DelayConvertToOtherCell>().GPos;
            if (std::ranges::find(places, place) == places.end()) {
                continue;
            }
            conversion.Remove<DelayConvertToOtherCell>();
            conversion.Set<IsDestroy>(true);
            // Only the lock of the throw is lifted. What else may hold the grid stays.
            if (Entity* grid = GetGrid(place); grid && IsLockedFor(*grid, GridLockReason::GenThrowing)) {
                grid->Remove<LockingGrid>();
            }
        }
    }
    for (EntityRef ref : TestersOf(mEnv.Context)) {
        if (Entity* tester = mEnv.Context.Find(ref)) {
            UnlockPunchStrengthTesterFootprintGrids(*tester);
        }
    }
}

}  // namespace Tolvar::Eliminate
