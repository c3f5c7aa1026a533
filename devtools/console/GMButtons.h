#pragma once

#include "engine/scene/SceneObject.h"

namespace Tolvar {

/// The buttons below the log console, for what developers do most on a phone. They are made when the console is first
/// seen.
class GMButtons : public Engine::Component {
public:
    /// Buttons that put a line into the console.
    static constexpr std::pair<const char*, const char*> Lines[] = {
        {"OnClickHeartBtn", "AddItem 4 1000"},   {"OnClickGoldBtn", "AddItem 5 1000"},
        {"OnClickMoneyBtn", "AddItem 6 1000"},   {"OnClickLevelBeforeBtn", "AddItem 1001 1"},
        {"OnClickLevelInBtn", "AddItem 3001 1"}, {"OnClickLimitPropInBtn", "AddItem 10010 60"}};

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
