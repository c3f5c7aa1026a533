/*
 * Makes the components of the sea known under their names and opens the water to Lua scripts.
 * RegisterSea() registers three components directly, but only hands BindWater() to LuaMgr as a
 * function that takes the script to bind to. StaticWaterEffect becomes a class with methods and
 * properties, FocusFieldController a table of functions.
 */
#include "world/Bindings.h"

#include "lua/LuaMgr.h"
#include "world/sea/FocusFieldController.h"
#include "world/sea/StaticWaterEffect.h"

using namespace Engine;

namespace Tolvar {
namespace {

void BindWater(Script& pScript) {
    using Water = StaticWaterEffect;
    // Scripts find the members by these strings, so the doubled EnableEnable is part of the
    // interface. Setting IsEnableBloomEffect calls EnableBloomEffect() with the current
    // BloomEffectLevel, so a script can flip the switch without naming a level.
    pScript.Class<Water, Component>("StaticWaterEffect")
        .Method("SetCamera", &Water::SetCamera)
        .Method("EnableBloomEffect", &Water::EnableBloomEffect)
        .Method("EnableCausticsEffect", &Water::EnableCausticsEffect)
        .Method("EnableCubeMapReflection", &Water::EnableCubeMapReflection)
        .Method("EnableEnableFoamEffect", &Water::EnableEnableFoamEffect)
        .Method("EnableEnableSparklesEffect", &Water::EnableEnableSparklesEffect)
        .Method("EnableStarsEffect", &Water::EnableStarsEffect)
        .Property("Mat", &Water::Mat)
        .Property("MinZoom", &Water::MinZoom)
        .Property("MaxZoom", &Water::MaxZoom)
        .Property(
            "IsEnableBloomEffect", [](const Water& pWater) { return pWater.IsEnableBloomEffect; },
            [](Water& pWater, bool pEnable) { pWater.EnableBloomEffect(pEnable, pWater.BloomEffectLevel); })
        .Fields();
    using Field = FocusFieldController;
    pScript.Table("FocusFieldController")
        .Function("SetWater", &Field::SetWater)
        .Function("EnableBloomEffect", &Field::EnableBloomEffect)
        .Function("EnableCausticsEffect", &Field::EnableCausticsEffect)
        .Function("EnableCubeMapReflection", &Field::EnableCubeMapReflection)
        .Function("EnableEnableFoamEffect", &Field::EnableEnableFoamEffect)
        .Function("EnableEnableSparklesEffect", &Field::EnableEnableSparklesEffect);
}

}  // namespace

void RegisterSea() {
    RegisterComponent<Bloom>("Bloom");
    RegisterComponent<FocusFieldController>("FocusFieldController");
    RegisterComponent<StaticWaterEffect>("StaticWaterEffect");
    LuaMgr::Offer(&BindWater);
}

}  // namespace Tolvar
