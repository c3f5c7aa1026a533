#pragma once

#include "engine/ui/DebugGui.h"
#include "minigames/pinball/PinBallConfig.h"

namespace PinBall {

/// Tunes the marble game while it is played. Ten quick clicks on a place that the scripts choose open it; what is saved
/// there counts from the next start of the game on.
class PinBallDebugPanel : public Engine::Component {
public:
    static inline Engine::Handle<PinBallDebugPanel> Instance;

    void OnTitleClick();
    void ToggleVisibility();
    bool IsVisible() const { return mIsVisible; }

    // Numbers and switches of the configuration, by their names.
    void LoadSavedConfig();
    void SaveCurrentConfig();
    /// Forgets what was saved. The running game stays as it is.
    void ResetToDefaults();

    void OnWake() override { Instance = this; }
    void OnStart() override { LoadSavedConfig(); }
    void OnUpdate() override;

private:
    bool mIsVisible = false;
    int mClicks = 0;
    double mLastClick = 0;
    Engine::Handle<Engine::DebugGui> mWindow;
};

}  // namespace PinBall
