#pragma once

#include "engine/ui/Canvas.h"

namespace Tolvar {

/// Stands on a picture that darkens what lies behind a window. Where windows lie above each other, each of them is seen
/// through the shades above it, but all together are no darker than one.
class WindowShade : public Engine::Component, public Engine::UiModifier {
public:
    void Modify(Engine::UiState& pState) const override;
    void OnEnable() override { sShown.push_back(this); }
    void OnDisable() override { std::erase(sShown, this); }

private:
    /// How much it takes by itself, while its window fades in or out.
    float Darkness() const;
    bool IsBehind(const WindowShade& pOther) const;

    static inline std::vector<const WindowShade*> sShown;
};

}  // namespace Tolvar
