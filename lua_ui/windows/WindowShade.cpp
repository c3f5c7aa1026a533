/*
 * Keeps stacked shades from adding up: each one gives only the darkness that those above it lack.
 */
#include "lua_ui/windows/WindowShade.h"

#include <algorithm>

using Engine::UiState;

namespace Tolvar {

float WindowShade::Darkness() const {
    const auto* picture = Owner().Get<Engine::Graphic>();
    return picture ? picture->Color.a * UiState::Of(*Owner().Parent()).Alpha : 0;
}

bool WindowShade::IsBehind(const WindowShade& pOther) const {
    const auto order = [](const WindowShade& pShade) {
        const auto* canvas = pShade.Owner().GetInParents<Engine::Canvas>();
        return canvas ? canvas->Order : 0;
    };
    return order(*this) < order(pOther);
}

void WindowShade::Modify(UiState& pState) const {
    float above = 0;
    for (const WindowShade* other : sShown) {
        above = IsBehind(*other) ? std::max(above, other->Darkness()) : above;
    }
    if (above > 0) {
        const float own = Darkness();
        // With 0.8 here and 0.5 above, 0.3 / 0.5 = 0.6 is needed, so alpha is multiplied by 0.75;
        // together they darken by 1 - 0.4 * 0.5 = 0.8.
        pState.Alpha *= own > above ? (own - above) / (1 - above) / own : 0;
    }
}

}  // namespace Tolvar
