/*
 * Takes a rainbow from choosing its colour to triggering the pieces it has linked. After a delay
 * the selector is called; CheckSameColorByRainbowSystem then builds a Linking for each due check,
 * which tries to link a piece, waits for more, or ends the round. A Linking lives for one check,
 * so what lasts is in the rainbow's components: NormalSelectFinish tells the round, CheckCount the
 * tries, RainbowTimer the time so far. Props that wait at a position for their own delay are set
 * off by a separate system.
 */
#include "board/rules/EliminateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/LogicSystems.h"
#include "board/rules/PropApi.h"
#include "engine/core/NamedEnum.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <cmath>

using HMath::HInt;
using ZelFramework::HLog;

/// Rainbows: they choose a colour, link its pieces one by one, and set them all off.
namespace Tolvar::Eliminate {

void RainbowSelectTargetSystem(EcsEnv& pEnv) {
    for (Entity& rainbow : pEnv.Context.Each<IsRainbowSelectTarget>()) {
        auto& wait = rainbow.Get<IsRainbowSelectTarget>();
        // With a target of 2 and a count from 0, two ticks only count and the third selects.
        if (wait.CurDelayFrame < wait.TargetDelayFrame) {
            ++wait.CurDelayFrame;
            continue;
        }
        pEnv.PropApi->Target_Selector_RainbowStrategy(rainbow);
        rainbow.Remove<IsRainbowSelectTarget>();
    }
}

void FindMaxColorSystem(EcsEnv& pEnv) {
    for (Entity& rainbow : pEnv.Context.Each<FindMaxColor>()) {
        if (IsDue(rainbow.Get<FindMaxColor>())) {
            // Removed before the selector runs, so that a mark which the selector might add again
            // would be kept.
            rainbow.Remove<FindMaxColor>();
            pEnv.PropApi->Target_Selector_RainbowStrategy(rainbow);
        }
    }
}

void RainbowTimerSystem(EcsEnv& pEnv) {
    for (Entity& rainbow : pEnv.Context.Each<RainbowTimer>()) {
        // The age in ticks that Linking compares with the least animation times.
        ++rainbow.Get<RainbowTimer>().Frame;
    }
}

void DelayRainbowTriggerSystem(EcsEnv& pEnv) {
    for (Entity& rainbow : pEnv.Context.Each<DelayRainbowTrigger>()) {
        if (IsDue(rainbow.Get<DelayRainbowTrigger>())) {
            pEnv.PropApi->TriggerCellBeSelectedByRainbow(rainbow);
            rainbow.Remove<DelayRainbowTrigger>();
        }
    }
}

void RainbowSpecialPropSystem(EcsEnv& pEnv) {
    for (Entity& entity : pEnv.Context.Each<RainbowSpecialPropData>()) {
        auto& data = entity.Get<RainbowSpecialPropData>();
        // Looked up by position at each tick, so it is the piece that lies there now. If it or the
        // rainbow is gone, the waiting entity is destroyed.
        const Entity* grid = pEnv.LogicApi->GetGrid(data.GPos);
        Entity* cell = grid ? grid->CellIn<Mid>() : nullptr;
        const Entity* rainbow = pEnv.Context.Find(data.Rainbow);
        if (!cell || !rainbow) {
            HLog::Error("RainbowSpecialPropSystem Execute error!! cell is null, gPos: {0}", data.GPos.ToString());
            entity.Destroy();
            continue;
        }
        const bool isBomb = cell->Get<Cell>().CellType == CellType::Bomb;
        const bool isSuperBomb = isBomb && rainbow->Get<IsSuperProp>().Value;
        // Done before the delay is tested, so a bomb is marked and, for a super rainbow, locked
        // from the first tick of the wait and not just at its end.
        if (isBomb) {
            cell->Set<IsTriggerByRainbow>(true);
        }
        if (isSuperBomb) {
            cell->Replace<LockCellEliminate>(
                {.TargetFrame = LogicApi::Forever, .LockReason = CellLockReason::SuperRainbowBombBetweenWaves});
        }
        if (data.DelayCreateDelaySkillTriggerFrame > 0) {
            --data.DelayCreateDelaySkillTriggerFrame;
            continue;
        }
        pEnv.PropApi->CreateDelaySkillTrigger(rainbow->Get<RainbowSelectTargetData>().rainbowConvertPropTriggerDelay,
                                              *rainbow, pEnv.EliminateApi->NextEliminateIndex(), *cell,
                                              *rainbow->Get<RainbowCfgData>().Cfg,
                                              isSuperBomb ? PropApi::RainbowBombSecondWaveTriggerArg : -1);
        entity.Destroy();
    }
}

namespace {

/// One check for a piece to link, in the first round or, for super rainbows, in the second one.
struct Linking {
    EcsEnv& Env;
    Entity& Rainbow;
    bool IsSecond;

    // Initialised from Env and Rainbow, so these members must stay below them. As references they
    // let const methods change the components, and Tries keeps its value from one check to the
    // next.
    CheckSameColorByRainbow& Check = Rainbow.Get<CheckSameColorByRainbow>();
    int& Tries = Rainbow.Get<CheckCount>().Value;
    const RainbowSelectTargetData& Data = Rainbow.Get<RainbowSelectTargetData>();
    const bool IsSuper = Rainbow.Get<IsSuperProp>().Value;
    const EliLogicCfg& Cfg = Env.Settings->Logic;
    LogicApi& Logic = *Env.LogicApi;
    PropApi& Props = *Env.PropApi;

    static constexpr int LongestWait = 3000;

    int Ticks(HInt pMilliseconds) const { return Env.Clock.Ticks(pMilliseconds); }
    int Of(int pPlain, int pSuper1, int pSuper2) const { return !IsSuper ? pPlain : IsSecond ? pSuper2 : pSuper1; }
    // Rounds up, and takes an interval below 1 as 1 to avoid dividing by zero. If 3000 ms are 90
    // ticks, an interval of 4 gives 22.5, so 23 checks.
    int ChecksWithin(int pInterval) const {
        return static_cast<int>(
            std::ceil(static_cast<float>(Ticks(LongestWait)) / static_cast<float>(std::max(1, pInterval))));
    }
    void WaitAnInterval() const { Check.CurFrame = 0; }

    // ---- Candidates

    static bool IsUnlocked(const Entity& pGrid) {
        // A lock for RainbowTrigger does not prevent linking; a lock for another reason does.
        const auto* lock = pGrid.TryGet<LockingGrid>();
        return !lock || lock->LockReason == GridLockReason::RainbowTrigger;
    }
    static bool IsAtRest(const Entity& pGrid) {
        return pGrid.Get<GState>().Value == GridState::Idle && !pGrid.Has<FallingCell>() &&
               pGrid.Get<FallingState>().Value == FallingStateType::FallDown && IsUnlocked(pGrid) &&
               !LogicApi::CheckHasBeFlySelected(pGrid);
    }
    std::vector<Entity*> FindCandidates() const {
        std::vector<Entity*> cells;
        for (const EntityRef ref : Logic.GetColorCellLst(IsSecond ? Data.SuperSelectedColor : Data.SelectedColor)) {
            Entity* cell = Env.Context.Find(ref);
            if (!cell || !cell->Has<GridPos>()) {
                continue;
            }
            const GridPosition place = cell->Get<GridPos>().Value;
            const CellType type = cell->Get<Cell>().CellType;
            if (type != CellType::Normal) {
                if (Tries == 0 && Data.SelectedCellLst.Size() == 0) {  // once, not at every check
                    HLog::Warning("FilterCandidateCells cell: {0}, gPos: {1}", Engine::NameOf(type), place.ToString());
                }
                continue;
            }
            // Places are compared, not pieces, so another piece on a place already chosen is left
            // out too. The test of GetGrid is what lets TryLink dereference the grid.
            if (!Data.SelectedGPosSet.Contains(place) && place != Rainbow.Get<GridPos>().Value &&
                Logic.GetGrid(place) && !Logic.IsGridPosSelectedByOtherRainbow(place, &Rainbow) &&
                Logic.CheckCanBeRainbowSelected(*cell)) {
                cells.push_back(cell);
            }
        }
        return cells;
    }
    /// How far it may still fall.
    int GetEmptyGridCountInBottom(GridPosition pPosition) const {
        int count = 0;
        // Walks down to the first grid that is missing or not showing. An empty grid, a filled one
        // and an eliminating one below the piece give 2. A lock above BombTrigger leaves its grid
        // out of the count but does not end the walk.
        for (GridPosition place = pPosition + GridPosition::Down;; place = place + GridPosition::Down) {
            const Entity* grid = Logic.GetGrid(place);
            if (!grid || !grid->Is<IsShowing>()) {
                return count;
            }
            const auto* lock = grid->TryGet<LockingGrid>();
            if (!lock || lock->LockReason <= GridLockReason::BombTrigger) {
                count += !grid->CellIn<Mid>() || grid->Get<GState>().Value == GridState::Eliminating ? 1 : 0;
            }
        }
    }

    void Link(Entity& pCell) const {
        Props.SetCellBeSelectedByRainbow(pCell, Rainbow, IsSecond);
        // A link restarts both the interval and the tries, so the limits on waiting count from the
        // last link.
        WaitAnInterval();
        Tries = 0;
    }

    enum class Outcome { Linked, Waits, Nothing, GivesUp };
    // Prefers a random piece at rest, then the first moving one that is near enough and unlocked.
    // Nothing means that there was no candidate; Waits and GivesUp mean that there were some, but
    // none that could be linked yet.
    Outcome TryLink() const {
        std::vector<Entity*> cells = FindCandidates();
        std::vector<Entity*> resting;
        std::ranges::copy_if(cells, std::back_inserter(resting),
                             [&](const Entity* pCell) { return IsAtRest(*Logic.GridOf(*pCell)); });
        if (!resting.empty()) {
            const int drawn = Env.EliminateRand.Rand.GetInt(0, static_cast<int>(resting.size()));
            Link(*resting[static_cast<size_t>(drawn)]);
            return Outcome::Linked;
        }

        // Those that still move: the lowest first, since they stay nearest to where they are.
        std::string blocked;
        // Stable, so pieces of one row keep the order of the colour list.
        std::ranges::stable_sort(cells, {}, [](const Entity* pCell) { return pCell->Get<GridPos>().Value.Row; });
        for (Entity* cell : cells) {
            const GridPosition place = cell->Get<GridPos>().Value;
            const Entity& grid = *Logic.GetGrid(place);
            const int gaps = GetEmptyGridCountInBottom(place);
            const bool isNear = gaps <= Cfg.RainbowSelectCellMaxEmptyGridCountInBottom;
            if (isNear && IsUnlocked(grid)) {
                Link(*cell);
                return Outcome::Linked;
            }
            if (blocked.empty()) {
                // A near piece gets here only with a lock on its grid, so LockingGrid exists when
                // it is read.
                blocked = "gPos=" + place.ToString() + ", " +
                          (isNear ? "lockReason=" + Engine::NameOf(grid.Get<LockingGrid>().LockReason)
                                  : "emptyCount=" + std::to_string(gaps));
            }
        }
        if (blocked.empty()) {
            return Outcome::Nothing;
        }
        // With 90 ticks in LongestWait and a TargetFrame of 5, 90 / 6 = 15 tries wait and the 16th
        // gives up.
        if (++Tries <= ChecksWithin(Check.TargetFrame + 1)) {
            WaitAnInterval();
            return Outcome::Waits;
        }
        HLog::Warning("[RainbowCandidateTimeout] 彩球候选持续不可连线超过 {0}ms，round={1}, {2}，强制结束当前轮选择",
                      LongestWait, IsSecond ? 2 : 1, blocked);
        return Outcome::GivesUp;
    }

    /// True when something may still come.
    bool WaitForMore(bool pGivesUp) const {
        const int interval =
            Ticks(Of(Cfg.RainbowFindCellCheckMinIntervalTime, Cfg.SuperRainbowFindCellCheckMinIntervalTime1,
                     Cfg.SuperRainbowFindCellCheckMinIntervalTime2));
        // While reserved pieces are pending, the round does not end. After too many tries they are
        // cancelled and the count starts again, so that they do not hold up the rainbow.
        if (Props.ProcessPendingCellBeSelectedByRainbow(Rainbow, IsSecond)) {
            if (++Tries <= ChecksWithin(interval)) {
                // Starts the counter part of the way: with a target of 10 and an interval of 3 it
                // stands at 7.
                Check.CurFrame = Check.TargetFrame - interval;
                return true;
            }
            const int cancelled = Props.CancelPendingCellBeSelectedByRainbow(Rainbow, IsSecond);
            HLog::Warning("[RainbowPendingTimeout] 彩球预约目标等待超过 {0}ms，已取消 {1} 个目标并继续结束流程",
                          LongestWait, cancelled);
            Tries = 0;
        }
        ++Tries;
        // New pieces are waited for only below the limit: with a limit of 5, a count of 1 to 4
        // waits and 5 does not. A round that gave up skips this wait.
        if (!pGivesUp && Logic.CheckHasNewGenerating() &&
            Tries < Of(Cfg.RainbowFindCellCheckMaxCnt, Cfg.SuperRainbowFindCellCheckMaxCnt1,
                       Cfg.SuperRainbowFindCellCheckMaxCnt2)) {
            Check.CurFrame = Check.TargetFrame - interval;
            return true;
        }
        return false;
    }

    // ---- The end of a round

    bool HasTargets() const { return Data.SelectedCellLst.Size() > 0 || Data.CreateProp != CellType::None; }
    int TriggerDelay() const { return IsSuper ? Cfg.SuperRainbowTriggerDelayTime : Cfg.RainbowTriggerDelayTime; }
    bool IsTooEarly(int pLeastTime) const {
        // The trigger delay counts towards the least time: for 2000 and a delay of 500, the
        // rainbow is too early until it is 1500 ms old.
        return Rainbow.Get<RainbowTimer>().Frame < Ticks(pLeastTime - TriggerDelay());
    }
    float LinkTime() const { return Props.CalculateRainbowExplodeDelayTime(Rainbow, TriggerDelay()).RawFloat() / 1000; }
    void DestroyLinks(int pType, float pSeconds) const {
        Env.ViewApi->Tell(Rainbow, {.Cmd = ViewCmdType::DestroyRainbowLink,
                                    .Duration = pSeconds,
                                    .BoolArg = true,  // smoothly
                                    .IntArg = pType});
    }
    // Adds to the counter instead of setting it. After WaitAnInterval, with a target of 20 and a
    // select interval of 5 ticks, it stands at 0 + 20 - 5 = 15.
    void PaceSecondRound() const { Check.CurFrame += Check.TargetFrame - Ticks(Cfg.SuperRainbowSelectIntervalTime); }
    // Check refers to the component removed here, so this has to be the last step of a round.
    void Leave() const { Rainbow.Remove<CheckSameColorByRainbow>(); }

    /// The first colour is done. A super rainbow goes on with its second one.
    void EndFirstRound() const {
        const bool hasTargets = HasTargets();
        // When it is too early the round stays open, and the next check looks for more pieces. The
        // 0 is never picked, as IsSecond is false here.
        if (hasTargets && IsTooEarly(Of(Cfg.RainbowAnimMinTime, Cfg.SuperRainbowAnimMinTime1, 0))) {
            WaitAnInterval();
            Tries = 0;
            return;
        }
        Check.NormalSelectFinish = true;
        Tries = 0;
        if (!IsSuper) {
            Finish();
            return;
        }
        DestroyLinks(1, -1);
        PaceSecondRound();
    }

    void EndSecondRound() const {
        if (!HasTargets()) {
            Props.ExplodeWithoutTargets(Rainbow, Cfg.SuperRainbowAnimMinTime2);
        } else if (IsTooEarly(Cfg.SuperRainbowAnimMinTime2)) {
            Tries = 0;
            WaitAnInterval();
            PaceSecondRound();
            return;
        } else {
            DestroyLinks(2, LinkTime());
            Props.DelayTriggerCellBeSelectedByRainbow(Rainbow);
        }
        Leave();
    }

    void Finish() const {
        // The times of both rounds add up for a super rainbow, which comes here when it has no
        // second colour.
        const int least =
            IsSuper ? Cfg.SuperRainbowAnimMinTime1 + Cfg.SuperRainbowAnimMinTime2 : Cfg.RainbowAnimMinTime;
        if (!HasTargets()) {
            Props.ExplodeWithoutTargets(Rainbow, least);
        } else {
            DestroyLinks(0, IsSuper ? LinkTime() : -1);
            if (IsTooEarly(least)) {
                WaitAnInterval();
                Tries = 0;
                // For a super rainbow it stays true, so the next check comes straight back here
                // through Run.
                Check.NormalSelectFinish = IsSuper;  // a plain one looks again
                return;
            }
            Props.DelayTriggerCellBeSelectedByRainbow(Rainbow);
        }
        Leave();
    }

    void Run() const {
        if (IsSecond && Data.SuperSelectedColor == ColorType::None) {
            Finish();
            return;
        }
        const Outcome outcome = TryLink();
        // WaitForMore is called only when TryLink neither linked nor waits, since it raises Tries
        // itself.
        if (outcome == Outcome::Linked || outcome == Outcome::Waits || WaitForMore(outcome == Outcome::GivesUp)) {
            return;
        }
        if (IsSecond) {
            EndSecondRound();
        } else {
            EndFirstRound();
        }
    }
};

}  // namespace

void CheckSameColorByRainbowSystem(EcsEnv& pEnv) {
    for (Entity& rainbow : pEnv.Context.Each<CheckSameColorByRainbow>()) {
        auto& check = rainbow.Get<CheckSameColorByRainbow>();
        if (IsDue(check)) {
            // The round is copied into the Linking, so a change of NormalSelectFinish during Run
            // takes effect at the next check.
            Linking{pEnv, rainbow, check.NormalSelectFinish}.Run();
        }
    }
}

}  // namespace Tolvar::Eliminate
