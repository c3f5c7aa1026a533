#pragma once

#include "engine/animation/Animator.h"
#include "engine/scene/Templates.h"
#include "engine/ui/Controls.h"
#include "ui/widgets/LifeComponents.h"

/// What follows a toggle, or makes several things one choice.
namespace Tolvar::Eliminate {

/// Something beside a toggle that follows whether it is on.
class ToggleFollower : public Engine::Component {
public:
    void OnWake() override { Listen(); }
    void OnDestroy() override { StopListening(); }

protected:
    virtual void OnValueChanged(bool pIsOn) = 0;
    void Listen();
    void StopListening();
    Engine::Handle<Engine::Toggle> mToggle;

private:
    int mListener = 0;
};

/// Shows some objects while the toggle is on, and others while it is off.
class UIToggleActive : public ToggleFollower {
public:
    Engine::Handle<Engine::SceneObject> onSceneObject, offSceneObject;
    std::vector<Engine::Handle<Engine::SceneObject>> otherOnSceneObjects, otherOffSceneObjects;

    void ForbidListener() { StopListening(); }
    void RecoverListener() { Listen(); }

    void OnEnable() override;
    OVERRIDE_FIELDS(onSceneObject, offSceneObject, otherOnSceneObjects, otherOffSceneObjects)

protected:
    void OnValueChanged(bool pIsOn) override;
};

/// Has an animator play one state when the toggle goes on and another when it goes off.
class UIToggleAnimation : public ToggleFollower {
public:
    Engine::Handle<Engine::Animator> animator;
    std::string OpenStateName = "Open", CloseStateName = "Close";

    void OnStart() override;
    OVERRIDE_FIELDS(animator, OpenStateName, CloseStateName)

protected:
    void OnValueChanged(bool pIsOn) override { Play(pIsOn, false); }

private:
    void Play(bool pIsOn, bool pAtItsEnd);
};

/// A toggle that is on can only be switched off by others.
class UIToggleExtension : public ToggleFollower {
public:
    bool forbidSwitch2off = false;

    void OnStart() override;
    OVERRIDE_FIELDS(forbidSwitch2off)

protected:
    void OnValueChanged(bool pIsOn) override;
};

/// A panel of toggles of which one is on; it tells which.
class UITogglePanel : public Engine::Component {
public:
    std::function<void(int)> OnChange;
    std::vector<Engine::Handle<Engine::Toggle>> toggles;
    int startSelectedIndex = 0;  ///< for scripts

    int SelectedIndex() const { return mSelectedIndex; }
    void SetSelectedIndex(int pIndex);

    void OnWake() override;
    void OnDestroy() override;
    OVERRIDE_FIELDS(toggles, startSelectedIndex)

private:
    void OnValueChanged(bool pIsOn);
    int mSelectedIndex = -1;
    std::vector<int> mListeners;
};

/// Several objects of which one is seen: showing another hides it.
class QsToggleUI : public Engine::Component {
public:
    std::function<void(int)> OnChange;
    std::vector<Engine::Handle<Engine::SceneObject>> uiList;

    int SelectedIndex() const { return mSelectedIndex; }
    void OnWake() override;
    void OnStart() override;
    OVERRIDE_FIELDS(uiList)

private:
    void OnShown(size_t pIndex);
    int mSelectedIndex = -1;
};

}  // namespace Tolvar::Eliminate
