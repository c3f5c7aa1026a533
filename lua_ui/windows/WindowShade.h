#pragma once

#include "engine/ui/Canvas.h"

namespace Tolvar {

/// Belongs on a picture that darkens everything behind a window. Where several windows lie above each other, their
/// shades together are no darker than the darkest of them.
class WindowShade : public Engine::Component, public Engine::UiModifier {
public:
    void Modify(Engine::UiState& pState) const override;
    void OnEnable() override { sShown.push_back(this); }
    void OnDisable() override { std::erase(sShown, this); }

private:
    /// How dark this shade is by itself, 0 to 1. It changes while its window fades in or out.
    float Darkness() const;
    bool IsBehind(const WindowShade& pOther) const;

    static inline std::vector<const WindowShade*> sShown;
};

}  // namespace Tolvar
