#pragma once

#include "engine/core/Signal.h"
#include "engine/ui/Pointer.h"

namespace Tolvar::Guide {

/// Darkens its whole rectangle but some places, and takes the touches beside them.
class BoardHollowedMask : public Engine::Graphic, public Engine::PointerHandler, public Engine::RaycastFilter {
public:
    /// In its object's own space.
    std::vector<Engine::Rectangle> Holes;
    bool IsOpen = true;  ///< touches go through them
    Engine::Signal<> Pressed;

    void Draw(Engine::DrawList& pList, const Engine::UiState& pState) override;
    bool Accepts(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const override;
    bool OnPointerDown(Engine::PointerEvent&) override;
};

}  // namespace Tolvar::Guide
