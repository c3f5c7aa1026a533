/*
 * Takes effect objects from the resource service, sets their layer and drawing order and starts
 * their particles. Play() adds a position and sees to the return: after a time, or through a list
 * that CleanLevelRes() empties. Objects from Spawn() alone are not tracked here.
 */
#include "presentation/ui_effects/UIEffectPool.h"

#include "board/view/ParticleComps.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

using Engine::SceneObject;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::Eliminate {
namespace {

/// The templates in the order of UIEffect.
constexpr const char* Templates[] = {
    "template_effectui_sparkle",
    "template_effectui_goalcomplete",
    "template_effectui_coinbomb",
    "template_effecteli_chargepop",
    "template_effecteli_assetscollect_golden",
    "template_effecteli_assetscollect_red",
    "template_effecteli_assetscollect_green",
    "template_effecteli_assetscollect_universal",
    "template_effecteli_assetscollect_universal2",
    "template_effecteli_itemreward",
    "template_effectui_redcrystalhit",
    "template_effectui_bulecrystalhit",
    "template_effectui_purplecrystalhit",
    "template_effectui_yellowcrystalhit",
};

}  // namespace

std::vector<Engine::Handle<SceneObject>> UIEffectPool::sStaying;

SceneObject* UIEffectPool::Spawn(const std::string& pTemplate, SceneObject* pParent, const Place& pPlace) {
    SceneObject* effect = ZelDriver::GlobalResSvc->Instantiate(pTemplate, {.Parent = pParent});
    if (!effect) {
        return nullptr;
    }
    effect->SetLayerOfTree(pPlace.BottomLayer);
    if (auto* particles = effect->Get<ParticleComp>()) {
        particles->Init();
        // An order of 0 counts as not given, and AddOrder applies instead. The reset comes first
        // so that the amount is added to the template's order, not to what an earlier use left: 3
        // plus 10 stays 13 each time.
        if (pPlace.Order != 0) {
            particles->SetSortingOrder(pPlace.Order);
        } else {
            particles->ResetSortingOrder();
            particles->AddSortingOrder(pPlace.AddOrder);
        }
        particles->Play();
    }
    return effect;
}

SceneObject* UIEffectPool::Play(UIEffect pEffect, const Place& pPlace) {
    // The enum value is the index, so a new effect needs its template at the same place in both
    // lists.
    SceneObject* effect = Spawn(Templates[static_cast<size_t>(pEffect)], nullptr, pPlace);
    if (!effect) {
        return nullptr;
    }
    effect->SetPosition(pPlace.Position);
    if (pPlace.Seconds > 0) {
        ZelDriver::GlobalResSvc->ReleaseInstance(effect, pPlace.Seconds);
    } else {
        sStaying.push_back(effect);
    }
    return effect;
}

void UIEffectPool::CleanLevelRes() {
    // The list is swapped for an empty one first, so no effect is given back twice.
    for (SceneObject* effect : std::exchange(sStaying, {})) {
        ZelDriver::GlobalResSvc->ReleaseInstance(effect);
    }
}

}  // namespace Tolvar::Eliminate
