#pragma once

#include "widgets/effects/Helpers.h"
#include "widgets/images/ImageEffects.h"

namespace Tolvar {

/// Switches what a button answers a finger with, by adding and removing it.
class ClickEffectMgr : public Engine::Component {
public:
    bool needScale = false;
    bool needSound = false;

    void SetNeedScale(bool pFlag) { Switch<ClickScale>(needScale = pFlag); }
    void SetNeedSound(bool pFlag) { Switch<Eliminate::ClickSound>(needSound = pFlag); }
    OVERRIDE_FIELDS(needScale, needSound)

private:
    template <class Effect>
    void Switch(bool pOn) {
        auto* effect = Owner().Get<Effect>();
        if (pOn) {
            Owner().GetOrAdd<Effect>();
        } else if (effect) {
            Owner().Remove(*effect);
        }
    }
};

/// Tells in each frame in which the gleam beside it is at its end.
class UIGlintExtraComponent : public Engine::Component {
public:
    Engine::Signal<> everyProcessOverCall;
    void OnUpdate() override {
        const auto* gleam = Owner().Get<UIEffectGleam>();
        if (gleam && gleam->Live() && std::abs(gleam->effectFactor - 1) <= 0.05f) {
            everyProcessOverCall();
        }
    }
};

}  // namespace Tolvar
