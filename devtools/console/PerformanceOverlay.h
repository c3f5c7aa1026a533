#pragma once

#include "engine/ui/DebugGui.h"

namespace Tolvar {

/// A line at the top of the screen in development builds: the frame rate that is aimed at and the one that is reached,
/// the memory, and how many visitors the home world has.
class PerformanceOverlay : public Engine::DebugGui {
public:
    void OnUpdate() override;

    /// Green near the rate that is aimed at, over yellow to red at half of it, as "RRGGBB".
    static std::string ColorOf(int pRate, int pTarget);

private:
    bool IsSeen() const override;
    void OnGui() override;
    static void DrawDebugAreas();

    int _currentFPS = 0;
    // Counts of this second of game time
    float _fpsAccumulator = 0;
    int _fpsFrameCount = 0;
    float _fpsTimeLeft = 1;
};

}  // namespace Tolvar
