#pragma once

#include "framework/scene/ComponentSingleton.h"
#include "world/sea/StaticWaterEffect.h"

/// Chooses how the sea of the home world is drawn, and what it shows. It listens only in the hall.
class FocusFieldController : public ZelFramework::Utility::ComponentSingleton<FocusFieldController> {
public:
    using Water = Engine::Handle<Tolvar::StaticWaterEffect>;
    Water WaterEffectFast, WaterEffectRealistic, WaterEffect2D;

    /// 1 the drawn ground, 2 the fast sea, 3 the realistic one, 4 that for drawn lands.
    void SetWater(int pId);
    /// Switches the glow of the seas that lands bring along.
    void EnableBloomEffect(bool pEnable, int pLevel);
    void EnableCausticsEffect(bool pEnable);
    void EnableCubeMapReflection(bool pEnable);
    void EnableEnableFoamEffect(bool pEnable);
    void EnableEnableSparklesEffect(bool pEnable);

    OVERRIDE_FIELDS(WaterEffectFast, WaterEffectRealistic, WaterEffect2D)
    void OnWake() override { SetInstance(*this); }

private:
    using Feature = void (Tolvar::StaticWaterEffect::*)(bool);
    void Enable(Feature pFeature, bool pEnable, std::initializer_list<Water> pWaters) const;
};
