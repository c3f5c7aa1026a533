#pragma once

#include "engine/scene/Component.h"

#include <glm/vec2.hpp>

#include <utility>

namespace Tolvar {

/// Makes its rectangle cover the part of the screen that notches, round corners and system bars leave free. For a child
/// of an object that fills the screen.
class SafeAreaRect : public Engine::Component {
public:
    /// The lower left and the upper right corner of that part, from 0 to 1 of the screen.
    using Corners = std::pair<glm::vec2, glm::vec2>;
    static Corners Now();

    void OnWake() override { Update(); }
    void OnUpdate() override { Update(); }

private:
    void Update();

    Corners mLast = {};
};

}  // namespace Tolvar
