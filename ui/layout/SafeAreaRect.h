#pragma once

#include "engine/core/Device.h"
#include "engine/scene/Component.h"

namespace Tolvar {

/// Makes its rectangle cover the part of the screen that notches, round corners and system bars leave free. For a child
/// of an object that fills the screen.
class SafeAreaRect : public Engine::Component {
public:
    void OnWake() override { Update(); }
    void OnUpdate() override { Update(); }

private:
    void Update();

    struct Screen {
        int X = 0, Y = 0, Width = 0, Height = 0;  // of the safe area
        int ScreenWidth = 0, ScreenHeight = 0;
        bool operator==(const Screen&) const = default;
    } mLast;
};

}  // namespace Tolvar
