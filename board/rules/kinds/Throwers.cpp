#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"

namespace Tolvar::Eliminate {
namespace {

/// Those that close again, as long as the level wants what they throw.
struct Thrower {
    const ThrowRules& Rules;
    ThrowingTargetSelector Selector;
    bool (LogicApi::*CanThrow)(int pCount);
    bool (LogicApi::*OnThrown)(int pCount);
};

Thrower ThrowerOf(const Hit& pHit) {
    const CellConfigs& cells = pHit.Cfg.Cells;
    if (pHit.Type() == CellType::Suitcase) {
        return {cells.SuitcaseCfg, ThrowingTargetSelector::Suitcase, &LogicApi::CheckSuitcaseCanThrow,
                &LogicApi::DecreaseSuitcaseThrowRemainCount};
    }
    if (pHit.Type() == CellType::Mole) {
        return {cells.MoleCfg, ThrowingTargetSelector::MoleSand, &LogicApi::CheckMoleCanThrow,
                &LogicApi::DecreaseMoleThrowRemainCount};
    }
    return {cells.PopcornMachineCfg, ThrowingTargetSelector::PopcornMachine, &LogicApi::CheckPopcornMachineCanThrow,
            &LogicApi::ReducePopcornMachineThrowRemainCount};
}

bool HitThrower(Hit& pHit) {
    constexpr int ClosedHp = 3;
    const Thrower kind = ThrowerOf(pHit);
    if (pHit.IsRefusedBomb(pHit.Cell, 1) || pHit.Grid().Has<ThrowCellData>() ||
        !(pHit.Logic.*kind.CanThrow)(kind.Rules.ThrowCnt)) {
        return false;
    }
    pHit.Count(pHit.Type() != CellType::PopcornMachine);
    if (pHit.Damage()) {
        pHit.SetHp(ClosedHp);
        pHit.Env.PropApi->StartThrowing(pHit.Throw(pHit.Cell, kind.Rules, kind.Selector));
        (pHit.Logic.*kind.OnThrown)(kind.Rules.ThrowCnt);
    }
    return false;
}

}  // namespace

constinit const KindRules kSuitcaseRules = {.Hit = HitThrower, .KnowsConversion = false, .CanLeave = false};
constinit const KindRules kMoleRules = {.Hit = HitThrower, .KnowsConversion = false, .CanLeave = false};
constinit const KindRules kPopcornMachineRules = {.Hit = HitThrower, .KnowsConversion = false, .CanLeave = false};

}  // namespace Tolvar::Eliminate
