#include "world/Bindings.h"

#include "lua/LuaMgr.h"
#include "world/sea/FocusFieldController.h"
#include "world/sea/StaticWaterEffect.h"

using namespace Engine;

namespace Tolvar {
namespace {

void BindWater(Script& pScript) {
    using Water = StaticWaterEffect;
    pScript.Class<Water, Component>("StaticWaterEffect")
        .Method("SetCamera", &Water::SetCamera)
        .Method("EnableBloomEffect", &Water::EnableBloomEffect)
        .Method("EnableCausticsEffect", &Water::EnableCausticsEffect)
        .Method("EnableCubeMapReflection", &Water::EnableCubeMapReflection)
        .Method("EnableEnableFoamEffect", &Water::EnableEnableFoamEffect)
        .Method("EnableEnableSparklesEffect", &Water::EnableEnableSparklesEffect)
        .Property("Mat", &Water::Mat)
        .Property("MinZoom", &Water::MinZoom)
        .Property("MaxZoom", &Water::MaxZoom)
        .Property(
            "IsEnableBloomEffect", [](const Water& pWater) { return pWater.IsEnableBloomEffect; },
            [](Water& pWater, bool pEnable) { pWater.EnableBloomEffect(pEnable, pWater.BloomEffectLevel); })
        .Fields();
    using Field = FocusFieldController;
    pScript.Function("FocusFieldController.SetWater", [](int pId) { Field::Instance().SetWater(pId); });
    pScript.Function("FocusFieldController.EnableBloomEffect",
                     [](bool pEnable, int pLevel) { Field::Instance().EnableBloomEffect(pEnable, pLevel); });
    for (const auto& [name, method] : {std::pair("EnableCausticsEffect", &Field::EnableCausticsEffect),
                                       {"EnableCubeMapReflection", &Field::EnableCubeMapReflection},
                                       {"EnableEnableFoamEffect", &Field::EnableEnableFoamEffect},
                                       {"EnableEnableSparklesEffect", &Field::EnableEnableSparklesEffect}}) {
        pScript.Function(std::string("FocusFieldController.") + name,
                         [method = method](bool pEnable) { (Field::Instance().*method)(pEnable); });
    }
}

}  // namespace

void RegisterSea() {
    RegisterComponent<Bloom>("Bloom");
    RegisterComponent<FocusFieldController>("FocusFieldController");
    RegisterComponent<StaticWaterEffect>("StaticWaterEffect");
    LuaMgr::Offer(&BindWater);
}

}  // namespace Tolvar
