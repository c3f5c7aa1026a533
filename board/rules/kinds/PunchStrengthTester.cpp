#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitPunchStrengthTester(Hit& pHit) {
    constexpr int OpenHp = 3;
    Entity& whole = pHit.Whole();
    const PunchStrengthTesterConfig& cfg = pHit.Cfg.Cells.PunchStrengthTesterCfg;
    if (!pHit.Accept(whole, cfg)) {
        return false;
    }
    const int hp = pHit.Damage(whole);
    if (hp > 0) {
        pHit.Logic.OnPunchStrengthTesterDamaged(whole, hp);
        pHit.Logic.SyncPunchStrengthTesterAfterHpChange(whole, hp, hp + 1);
        pHit.Vibrate(hp == OpenHp ? EVibrationType::VibrateHeavyShort : EVibrationType::VibrateMediumShort);
    }
    if (hp != 0) {
        return false;
    }
    pHit.Logic.TryUnregisterPunchStrengthTesterBigCell(whole);
    if (whole.Has<PunchStrengthTesterCheckData>()) {
        whole.Remove<PunchStrengthTesterCheckData>();
    }
    whole.Replace<DestroyCell>({.TargetFrame = pHit.Ticks(cfg.WaitToTwinkleTime) + pHit.Ticks(cfg.TwinkleTime)});
    pHit.Logic.LockPunchStrengthTesterFootprintGrids(whole);
    pHit.Logic.TryCollectGoal(pHit.Cell);
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Env.ViewApi->OnHpChanged(whole, 0, 1);
    pHit.Env.ViewApi->PunchStrengthTesterPlayDeathTwinkle(whole);
    return true;
}

BigForm FormOfTester(const CellConfigs& pCells, const Entity& pWhole) {
    const PunchStrengthTesterConfig& cfg = pCells.PunchStrengthTesterCfg;
    return {&cfg, pWhole.Get<Hp>().Value < 4 ? cfg.EliReasonSet : cfg.EliReasonSet_Cover};
}
void TieTester(EcsEnv& pEnv, Entity& pWhole) {
    pEnv.LogicApi->TryRegisterPunchStrengthTesterBigCell(pWhole);
    pEnv.LogicApi->InitPunchStrengthTesterPropFromLevelDir(pWhole);
}
void BeginTurn(EcsEnv& pEnv) {
    pEnv.LogicApi->PunchStrengthTester_OnUseStepResetRoundFlags();
}
void EndTurn(EcsEnv& pEnv) {
    pEnv.LogicApi->PunchStrengthTester_OnTurnCompletedRecover();
}

}  // namespace

constinit const KindRules kPunchStrengthTesterRules = {.Hit = HitPunchStrengthTester,
                                                       .KnowsConversion = false,
                                                       .Form = FormOfTester,
                                                       .Tie = TieTester,
                                                       .OnMoveUsed = BeginTurn,
                                                       .OnTurnEnd = EndTurn};

}  // namespace Tolvar::Eliminate
