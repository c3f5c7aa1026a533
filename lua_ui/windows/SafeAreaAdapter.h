#pragma once

#include "ui/layout/SafeAreaRect.h"

namespace ZelFramework::Core {

/// Keeps a window's rectangle within the part of the screen that no notch covers.
class SafeAreaAdapter : public Engine::Component {
public:
    /// Beyond the safe area, on notched screens only.
    glm::vec2 OffsetMin = glm::vec2(0);
    glm::vec2 OffsetMax = glm::vec2(0);

    /// Follows the safe area while it is shown; otherwise it only begins there.
    bool CalUpdate = false;

    /// The safe area's corners as parts of the screen become the anchors.
    void Adapt();
    void OnEnable() override { Adapt(); }
    void OnUpdate() override;
    void Describe(Engine::Fields& pFields) override;

    static bool IsNotched();
    /// The size of the screen in pixels.
    static glm::vec2 ScreenSize();
    static glm::vec2 SafeSize();

private:
    Tolvar::SafeAreaRect::Corners mAdaptedTo = {};
};

}  // namespace ZelFramework::Core
