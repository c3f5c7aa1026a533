#pragma once

#include "engine/scene/SceneObject.h"

namespace Tolvar {

/// The buttons below the log console, for what developers do most on a phone. They are made when the console is first
/// seen.
class GMButtons : public Engine::Component {
public:
    void OnUpdate() override;

private:
    void Make();
    Engine::Handle<Engine::SceneObject> mPanel;
};

/// A window with a button for each vibration; its buttons are called as the clips that they play.
class GMVibrationTestWin : public Engine::Component {
public:
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Handle<Engine::SceneObject> mWindow;
};

}  // namespace Tolvar
