/*
 * Switches the home world between a drawn ground and three sea effects, and passes feature
 * switches on to those effects. SetWater makes one of the four active and gives the last two
 * effects their camera. The feature methods hand a member function and a list of seas to Enable,
 * which calls it on each one that is set; the bloom switch instead finds its seas by object name.
 * Outside the hall these calls do nothing and keep no record, so a setting sent from elsewhere has
 * to be sent again.
 */
#include "world/sea/FocusFieldController.h"

#include "board/model/RunningLevel.h"
#include "engine/scene/Scene.h"
#include "world/camera/BuildCameraView.h"

using Engine::SceneObject;
using Tolvar::StaticWaterEffect;

static bool IsInHall() {
    return Tolvar::RunningLevel::Get().GetGameState() == Tolvar::GameState::Hall;
}

void FocusFieldController::SetWater(int pId) {
    SceneObject* scene = IsInHall() ? Engine::Scene::Find("[BuildSceneRoot]") : nullptr;
    if (!scene) {
        return;
    }
    const std::array<Water, 3> waters = {WaterEffectFast, WaterEffectRealistic, WaterEffect2D};
    if (pId < 1 || pId > 4) {
        return;
    }
    SceneObject* ground = scene->Find("BgRoot");
    for (const char* drawn : {"BgBottom", "BgEffect"}) {
        ground->Find(drawn)->SetActive(pId == 1);
    }
    // The effect at index i answers to number i + 2: for 3 the one at index 1 is switched on and
    // the other two off. An empty handle is passed over.
    for (size_t i = 0; i < waters.size(); ++i) {
        if (waters[i]) {
            waters[i]->Owner().SetActive(static_cast<int>(i) + 2 == pId);
        }
    }
    const Water& chosen = pId > 1 ? waters[static_cast<size_t>(pId - 2)] : Water();
    if (chosen) {
        chosen->Owner().SetParent(ground, true);
        // SetCamera also applies the stored bloom settings, so the fast sea, which gets no camera
        // here, gets no glow from this call either.
        if (pId > 2) {
            const auto& view = *scene->Find<Tolvar::Build::BuildCameraView>("3DCameraRoot");
            chosen->SetCamera(view.Camera(), view.GetConfig().MinZoom, view.GetConfig().MaxZoom);
        }
    }
}

void FocusFieldController::EnableBloomEffect(bool pEnable, int pLevel) {
    for (int land = 0; IsInHall() && land < 5; ++land) {
        SceneObject* object =
            Engine::Scene::Find("template_effectbuild_water_quarn" + std::to_string(land) + "(Clone)");
        if (auto* water = object ? object->Get<StaticWaterEffect>() : nullptr) {
            water->EnableBloomEffect(pEnable, pLevel);
        }
    }
}

void FocusFieldController::Enable(Feature pFeature, bool pEnable, std::initializer_list<Water> pWaters) const {
    for (const Water& water : pWaters) {
        if (water && IsInHall()) {
            (water.Get()->*pFeature)(pEnable);
        }
    }
}

void FocusFieldController::EnableCausticsEffect(bool pEnable) {
    Enable(&StaticWaterEffect::EnableCausticsEffect, pEnable, {WaterEffectFast, WaterEffectRealistic, WaterEffect2D});
}
void FocusFieldController::EnableCubeMapReflection(bool pEnable) {
    Enable(&StaticWaterEffect::EnableCubeMapReflection, pEnable,
           {WaterEffectFast, WaterEffectRealistic, WaterEffect2D});
}
// The fast sea is missing from this list and from the one for sparkles, so neither call touches
// its material.
void FocusFieldController::EnableEnableFoamEffect(bool pEnable) {
    Enable(&StaticWaterEffect::EnableEnableFoamEffect, pEnable, {WaterEffectRealistic, WaterEffect2D});
}
void FocusFieldController::EnableEnableSparklesEffect(bool pEnable) {
    Enable(&StaticWaterEffect::EnableEnableSparklesEffect, pEnable, {WaterEffectRealistic, WaterEffect2D});
}
