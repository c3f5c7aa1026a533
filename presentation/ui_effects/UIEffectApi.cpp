#include "presentation/ui_effects/UIEffectApi.h"

#include "board/view/ParticleComps.h"
#include "engine/core/Clock.h"
#include "framework/core/HConst.h"
#include "lua/LuaValues.h"
#include "resources/PoolExtends.h"

using Engine::Clock;
using Engine::SceneObject;

namespace Tolvar::Eliminate::UIEffectApi {

SceneObject* Spawn(const std::string& pTemplate, SceneObject* pParent, int pAddOrder) {
    SceneObject* effect = PoolExtends::Spawn(pTemplate, {.Parent = pParent});
    if (effect) {
        effect->SetLayerOfTree(ZelFramework::HConst::SortingLayer::UI);
        if (auto* particles = effect->Get<ParticleComp>()) {
            particles->Init();
            particles->ResetSortingOrder();
            particles->AddSortingOrder(pAddOrder);
            particles->Play();
        }
    }
    return effect;
}

void Bind(Engine::Script& pScript) {
    struct Effect {
        const char* Name;
        const char* Template;
        float Time;
        float CoolTime;  ///< pieces arrive in swarms; one effect is enough for those that come together
    };
    for (const Effect& effect : {Effect{"PlayUISparkle", "template_effectui_sparkle", 1, 0.1f},
                                 Effect{"PlayUIGoalComplete", "template_effectui_goalcomplete", 1.5f, 0},
                                 Effect{"PlayUIChargePop", "template_effecteli_chargepop", 1, 0.1f}}) {
        const auto play = [effect, readyAt = 0.0](const SceneObject& pParent, int pAddOrderInLayer) mutable {
            if (Clock::Time() < readyAt) {
                return;
            }
            readyAt = Clock::Time() + effect.CoolTime;
            if (SceneObject* object = Spawn(effect.Template, nullptr, pAddOrderInLayer)) {
                object->SetPosition(pParent.Position());
                PoolExtends::Recycle(object, effect.Time);
            }
        };
        pScript.Function(std::string("LuaHelper.") + effect.Name, play);
    }
}

}  // namespace Tolvar::Eliminate::UIEffectApi
