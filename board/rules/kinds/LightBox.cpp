/*
 * Puts out the lights of a box one by one and sets off a bomb when the box is finished.
 * TieLightBox gives each box the full set of colours, and HitLightBox removes one from
 * RemainColors along with each damage.
 */
#include "board/rules/PropApi.h"
#include "board/rules/kinds/Hit.h"
#include "board/rules/kinds/SetUp.h"

namespace Tolvar::Eliminate {
namespace {

bool HitLightBox(Hit& pHit) {
    Entity& whole = pHit.Whole();
    const BigCellRules& rules = pHit.Cfg.Cells.LightBoxCfg;
    if (!pHit.Accept(whole, rules)) {
        return false;
    }
    std::vector<ColorType>& lights = whole.Get<LightBoxData>().RemainColors;
    // With lights 1, 2 and 3, a ColorRound hit of colour 2 takes that one, while a hit for another
    // reason takes the first. The check for the end below covers both a colour already out and an
    // empty list.
    const auto light =
        pHit.Data.Reason == EliminateReason::ColorRound ? std::ranges::find(lights, pHit.Data.Color) : lights.begin();
    if (light == lights.end()) {
        return false;
    }
    // Copied before the erase, which invalidates the iterator; the view is told the colour later.
    const ColorType color = *light;
    lights.erase(light);
    const int hp = pHit.Damage(whole);
    if (hp > 0) {
        pHit.ShowStage(whole, hp);
        pHit.Env.ViewApi->Tell(whole, {.Cmd = ViewCmdType::DestroyColor, .TargetColor = color});
        pHit.Vibrate();
        return false;
    }
    pHit.Logic.OnCellDestroy(whole, true);
    pHit.Remove(whole, pHit.Ticks(rules.DestroyCellTime));
    pHit.Vibrate(EVibrationType::VibrateHeavyShort);
    pHit.Env.PropApi->Process_Prop(whole, pHit.Env.Settings->Skill(SkillName::LightBoxBomb));
    return true;
}

void TieLightBox(EcsEnv&, Entity& pWhole) {
    const auto& all = LightBoxData::LIGHT_COLORS;
    pWhole.Replace<LightBoxData>({{all.begin(), all.end()}});
}

}  // namespace

constinit const KindRules LightBoxRules = {.Hit = HitLightBox,
                                           .KnowsConversion = false,
                                           .Form = FormFrom<&CellConfigs::LightBoxCfg>,
                                           .Tie = TieLightBox,
                                           .LayerScore = &GoalLayerCalculateConfig::LightBoxScore,
                                           .CountsInView = true};

}  // namespace Tolvar::Eliminate
