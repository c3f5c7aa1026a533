/*
 * Runs a covered big cell that shows a prize, changes it when left alone, and throws it onto the
 * board when broken. PunchStrengthTesterCtrl lists the living testers and the places where prizes
 * will land. Tying draws the first prize; hits lower the hp and mark the tester as hit; the start
 * of a turn clears that mark and its end restores testers still without it. The last hit locks the
 * footprint and starts the twinkle, and Break later removes the parts and throws the prizes.
 */
#include "board/rules/RewardApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

#include <algorithm>

using HMath::HInt;
using HMath::HVector3;

namespace Tolvar::Eliminate {
namespace {

// Up to this hp the cover is off. Recovery returns to this value, so the cover does not come back.
constexpr int UncoveredHp = 3;

/// The list as it is now: what is done to them may change it.
std::vector<EntityRef> TestersOf(LogicContext& pContext) {
    const auto* all = pContext.TryGet<PunchStrengthTesterCtrl>();
    return all ? all->Children : std::vector<EntityRef>();
}

// ---- What it shows. The first entry of the sequence is never used.

void ChoosePrize(EcsEnv& pEnv, Entity& pTester) {
    constexpr int MostDrawn = 4;
    const PunchStrengthTesterConfig& cfg = pEnv.Settings->Cells.PunchStrengthTesterCfg;
    PunchStrengthTesterPropData data{CellType::Bomb, std::max(cfg.GiveRewardNum, 0), 1};
    const int last = static_cast<int>(cfg.CellTypeLst.size()) - 1;
    // Needs at least two entries, as the first is skipped. With a shorter list the tester shows a
    // bomb in slot 1.
    if (last >= 1) {
        const int wanted = pTester.Get<BigCellSize>().Value2;
        // Zero asks for a random slot, drawn from the first four usable ones at most; the upper
        // bound is passed as one past the last slot. Other values are forced into the list: 9 with
        // a last slot of 6 gives 6.
        data.SequenceSlot = wanted == 0 ? pEnv.EliminateRand.Rand.GetInt(1, std::min(last, MostDrawn) + 1)
                                        : std::clamp(wanted, 1, last);
        data.PropType = cfg.CellTypeLst[static_cast<size_t>(data.SequenceSlot)];
    }
    pTester.Replace<PunchStrengthTesterPropData>(data);
}

// Covered and uncovered testers react to different reasons. ChangeHp writes the matching set to
// the parts, so the step from 4 to 3 hp switches what can hit them.
const EliminateReasonSet& ReasonsOf(const PunchStrengthTesterConfig& pCfg, int pHp) {
    return pHp <= UncoveredHp ? pCfg.EliReasonSet : pCfg.EliReasonSet_Cover;
}

// The one way by which hits and recovery change the hp of a living tester, so that the parts,
// their reasons and the view stay in step.
void ChangeHp(EcsEnv& pEnv, Entity& pTester, int pHp, int pOldHp) {
    pEnv.LogicApi->UpdateBigCell(pTester, CellType::PunchStrengthTester, ColorType::None, pHp,
                                 pTester.Get<GridPos>().Value);
    LogicApi::EachPart(pTester, [&](Entity& pPart) {
        pPart.Replace<EliminateReasonCfg>({ReasonsOf(pEnv.Settings->Cells.PunchStrengthTesterCfg, pHp)});
        pPart.TryRemove<CollectorRef>();
        pPart.Set<ScoreUpdateByCollector>(false);
    });
    pEnv.ViewApi->OnHpChanged(pTester, pHp, pOldHp);
}

// ---- Its grids

void Lock(EcsEnv& pEnv, const Entity& pTester) {
    for (const GridPosition place : pTester.Get<BigCell>().GPosLst) {
        // The lock has no end of its own and stays until Unlock lifts it.
        pEnv.LogicApi->LockGrid(*pEnv.LogicApi->GetGrid(place), GridLockReason::PunchStrengthTesterFootprintLock,
                                LogicApi::Forever, true);
    }
}
void Unlock(EcsEnv& pEnv, const Entity& pTester) {
    for (const GridPosition place : pTester.Get<BigCell>().GPosLst) {
        if (Entity* grid = pEnv.LogicApi->GetGrid(place)) {
            LogicApi::Unlock(*grid, GridLockReason::PunchStrengthTesterFootprintLock);
        }
    }
}

/// A big cell under a cover that shows a special piece once the cover is gone. It must then be hit in every turn, or it
/// recovers and shows the next one. When it breaks it throws what it shows.
bool HitPunchStrengthTester(Hit& pHit) {
    Entity& whole = pHit.Whole();
    const PunchStrengthTesterConfig& cfg = pHit.Cfg.Cells.PunchStrengthTesterCfg;
    if (!pHit.Accept(whole, cfg)) {
        return false;
    }
    // A positive result means it still stands and zero starts its end. A negative one does neither
    // and returns false.
    const int hp = pHit.Damage(whole);
    if (hp > 0) {
        // Marks the tester as hit in this turn. The mark first appears when the cover goes, so
        // covered testers take no part in the recovery.
        if (hp <= UncoveredHp || whole.Has<PunchStrengthTesterCheckData>()) {
            whole.Replace<PunchStrengthTesterCheckData>({true});
        }
        // One hit takes one hp, so the old value is one more than the new.
        ChangeHp(pHit.Env, whole, hp, hp + 1);
        pHit.Vibrate(hp == UncoveredHp ? EVibrationType::VibrateHeavyShort : EVibrationType::VibrateMediumShort);
    }
    if (hp != 0) {
        return false;
    }
    // Off the list at once, so that neither BeginTurn nor EndTurn touches a tester that is already
    // breaking.
    std::erase(pHit.Env.Context.Get<PunchStrengthTesterCtrl>().Children, EntityRef(whole));
    whole.TryRemove<PunchStrengthTesterCheckData>();
    // The wait and the twinkle are turned into ticks one by one and then added. The prize data
    // stays on the whole, because Break needs it at the end.
    whole.Replace<DestroyCell>({.TargetFrame = pHit.Ticks(cfg.WaitToTwinkleTime) + pHit.Ticks(cfg.TwinkleTime)});
    Lock(pHit.Env, whole);
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.Logic.OnCellDestroy(whole, true);
    // ChangeHp is not called for zero, so the view has to be told here.
    pHit.Env.ViewApi->OnHpChanged(whole, 0, 1);
    pHit.Env.ViewApi->Tell(whole, {.Cmd = ViewCmdType::PunchStrengthTesterDeathTwinkle,
                                   .Delay = static_cast<float>(cfg.WaitToTwinkleTime) / 1000});
    return true;
}

BigForm FormOfTester(const CellConfigs& pCells, const Entity& pWhole) {
    const PunchStrengthTesterConfig& cfg = pCells.PunchStrengthTesterCfg;
    // Takes the reasons from the current hp, so a tester placed with 3 hp or less starts with the
    // uncovered set.
    return {&cfg, ReasonsOf(cfg, pWhole.Get<Hp>().Value)};
}

void TieTester(EcsEnv& pEnv, Entity& pWhole) {
    auto& testers = pEnv.Context.GetOrAdd<PunchStrengthTesterCtrl>().Children;
    // Tying the same tester again leaves a single entry, though its prize is chosen anew.
    if (!Contains(testers, EntityRef(pWhole))) {
        testers.push_back(pWhole);
    }
    ChoosePrize(pEnv, pWhole);
}

// ---- From turn to turn

void BeginTurn(EcsEnv& pEnv) {
    for (const EntityRef ref : TestersOf(pEnv.Context)) {
        Entity* tester = pEnv.Context.Find(ref);
        // Testers without the mark are still covered or have recovered without a hit since, so
        // there is nothing to clear.
        if (auto* check = tester ? tester->TryGet<PunchStrengthTesterCheckData>() : nullptr) {
            check->roundHadBeenEliminated = false;
        }
    }
}

/// Those that were not hit recover.
void EndTurn(EcsEnv& pEnv) {
    const PunchStrengthTesterConfig& cfg = pEnv.Settings->Cells.PunchStrengthTesterCfg;
    for (const EntityRef ref : TestersOf(pEnv.Context)) {
        Entity* tester = pEnv.Context.Find(ref);
        const auto* check = tester ? tester->TryGet<PunchStrengthTesterCheckData>() : nullptr;
        // Having no mark means there is nothing to recover from; a mark that is still true means
        // it was hit in this turn.
        if (!check || check->roundHadBeenEliminated) {
            continue;
        }
        // The mark goes with the recovery, so the prize does not change again until another hit
        // has brought the mark back.
        tester->Remove<PunchStrengthTesterCheckData>();
        const int hp = tester->Get<Hp>().Value;
        if (hp > UncoveredHp) {
            continue;
        }
        // A list of one entry or none leaves the prize as it is.
        if (auto* shown = tester->TryGet<PunchStrengthTesterPropData>(); shown && cfg.CellTypeLst.size() > 1) {
            const int last = static_cast<int>(cfg.CellTypeLst.size()) - 1;
            // Moves on by one slot and wraps to 1, as slot 0 is not shown. With 4 as the last
            // slot, 2 becomes 3 and 4 becomes 1.
            const int next = shown->SequenceSlot < last ? std::max(shown->SequenceSlot, 1) + 1 : 1;
            *shown = {cfg.CellTypeLst[static_cast<size_t>(std::min(next, last))], std::max(cfg.GiveRewardNum, 0),
                      std::min(next, last)};
        }
        tester->Get<Hp>().Value = UncoveredHp;
        // The old hp goes along for the view. A tester left alone at 3 hp passes 3 twice: it gains
        // no hp but still moves on to the next prize.
        ChangeHp(pEnv, *tester, UncoveredHp, hp);
        pEnv.ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
    }
}

// ---- Its end

HVector3 CenterOf(EcsEnv& pEnv, const Entity& pTester) {
    HVector3 sum;
    int count = 0;
    for (const GridPosition place : pTester.Get<BigCell>().GPosLst) {
        if (const Entity* grid = pEnv.LogicApi->GetGrid(place)) {
            sum = sum + grid->Get<Position>().Value;
            ++count;
        }
    }
    // Averages the grids that exist. If there is none, the tester's own position is used, which
    // avoids a division by zero.
    return count > 0 ? sum / count : pTester.Get<Position>().Value;
}

void ThrowPrizes(EcsEnv& pEnv, const HVector3& pStart, CellType pProp, int pCount) {
    if (pCount < 1) {
        return;
    }
    const PunchStrengthTesterConfig& cfg = pEnv.Settings->Cells.PunchStrengthTesterCfg;
    std::vector<GridPosition> targets;
    // If RewardApi cannot find places for the prizes, grids of the current board with a normal
    // piece or none are used instead.
    if (!pEnv.RewardApi->TryFindValidPos(pCount, targets)) {
        targets = pEnv.LogicApi->GetGridsInCurBoard(LogicApi::Pieces::NormalOrNone);
    }
    auto& rand = pEnv.EliminateRand.Rand;
    rand.Shuffle(targets);
    // Shuffling first makes the cut a random choice without repeating an entry. With fewer places
    // than prizes, the surplus is dropped.
    targets.resize(std::min(targets.size(), static_cast<size_t>(pCount)));

    for (size_t i = 0; i < targets.size(); ++i) {
        Entity& grid = *pEnv.LogicApi->GetGrid(targets[i]);
        CellType prop = pProp;
        // A line prize draws its direction for each piece, so a tester showing a row may throw
        // columns as well.
        if (pProp == CellType::Row || pProp == CellType::Col) {
            prop = rand.GetInt(1, 3) == 1 ? CellType::Row : CellType::Col;
        }
        // Prizes start one after the other: with an interval of 100 and a first delay of 200, the
        // third starts at 400 milliseconds.
        const HInt delay = cfg.Throw.GenIntervalInOneTime * static_cast<int>(i) + cfg.Throw.GenCellDelayTime;
        const HInt way = HVector3::Distance(grid.Get<Position>().Value, pStart);
        // Velocity is distance per second, and the factor 1000 gives milliseconds: distance 6 at
        // velocity 5 takes 1200. Short ways are raised to the minimum time.
        const HInt fly = std::max(way * 1000 / cfg.Throw.GenCellFlyVelocity, HInt(cfg.Throw.GenCellFlyMinTime));
        const int arrive = pEnv.Clock.Ticks(fly + delay);

        // The flight ends a little after the piece is there, so that none is seen missing.
        constexpr int Overlap = 3;
        const float delaySeconds = delay.RawFloat() / 1000;
        // Counts back from the arrival tick plus three, so the flight shown follows the rounded
        // ticks of the board and not the raw milliseconds. A result close to zero falls back to
        // the minimum time.
        float flySeconds = pEnv.Clock.Frame2Time(arrive + Overlap) - delaySeconds;
        if (flySeconds < 0.01f) {
            flySeconds = static_cast<float>(cfg.Throw.GenCellFlyMinTime) / 1000;
        }
        // Remembered so that CallOffPrizes can tell these conversions from others.
        pEnv.Context.Get<PunchStrengthTesterCtrl>().Landings.push_back(targets[i]);
        // The grid stays locked at least until the prize has arrived, even if the configured lock
        // time is shorter.
        pEnv.LogicApi->LockGrid(grid, GridLockReason::GenThrowing,
                                pEnv.Clock.Ticks(std::max(HInt(cfg.GenTargetGridLockTime), fly + delay)), true);
        pEnv.ViewApi->GenRewardPropPunchStrengthTesterDeathFly(targets[i], prop, pStart, delaySeconds, flySeconds,
                                                               false);
        // The piece is released hidden and with the arrival tick as its delay, while the flight is
        // what the player sees.
        pEnv.RewardApi->ReleasePropCell(targets[i], prop, {.IsShown = false, .DelayFrame = arrive});
    }
}

void Break(EcsEnv& pEnv, Entity& pTester) {
    // The prize data doubles as a guard: it is removed below, so a second call neither removes
    // parts nor throws again.
    if (!pTester.Has<PunchStrengthTesterPropData>()) {
        return;
    }
    Unlock(pEnv, pTester);
    // A copy, because the component is removed in the next step while type and count are needed at
    // the end.
    const PunchStrengthTesterPropData shown = pTester.Get<PunchStrengthTesterPropData>();
    pTester.Remove<PunchStrengthTesterPropData>();
    // The centre is worked out before the parts are removed and serves as the start of the
    // flights.
    const HVector3 start = CenterOf(pEnv, pTester);
    pEnv.ViewApi->Tell(pTester, {ViewCmdType::CellDestroy});
    pEnv.ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);

    const int ticks = pEnv.Clock.Ticks(pEnv.Settings->Cells.PunchStrengthTesterCfg.EliminatingTime);
    LogicApi::EachPart(pTester, [&](Entity& pPart) { pEnv.LogicApi->RemovePart(pPart, 0, ticks); });
    pEnv.ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
    ThrowPrizes(pEnv, start, shown.PropType, shown.RewardCount);
}

/// Prizes that have not landed never do.
void CallOffPrizes(EcsEnv& pEnv) {
    auto* all = pEnv.Context.TryGet<PunchStrengthTesterCtrl>();
    if (!all) {
        return;
    }
    // Takes the list and leaves it empty, so a second call finds no places to call off.
    const std::vector<GridPosition> places = std::exchange(all->Landings, {});
    for (Entity& conversion : pEnv.Context.Each<DelayConvertToOtherCell>()) {
        const GridPosition place = conversion.Get<DelayConvertToOtherCell>().GPos;
        // Conversions are matched by place; those started elsewhere on the board go on.
        if (!Contains(places, place)) {
            continue;
        }
        conversion.Remove<DelayConvertToOtherCell>();
        // With the component gone the prize is not created, and the flag marks its carrier for
        // removal. The grid's throwing lock is lifted too, since no prize will arrive there.
        conversion.Set<IsDestroy>(true);
        if (Entity* grid = pEnv.LogicApi->GetGrid(place)) {
            LogicApi::Unlock(*grid, GridLockReason::GenThrowing);
        }
    }
    for (const EntityRef ref : TestersOf(pEnv.Context)) {
        if (const Entity* tester = pEnv.Context.Find(ref)) {
            Unlock(pEnv, *tester);
        }
    }
}

}  // namespace

constinit const KindRules PunchStrengthTesterRules = {.Hit = HitPunchStrengthTester,
                                                      .KnowsConversion = false,
                                                      .Form = FormOfTester,
                                                      .Tie = TieTester,
                                                      .IsCollected = false,
                                                      .OnMoveUsed = BeginTurn,
                                                      .OnTurnEnd = EndTurn,
                                                      .OnDestroyed = Break,
                                                      .CallOff = CallOffPrizes};

}  // namespace Tolvar::Eliminate
