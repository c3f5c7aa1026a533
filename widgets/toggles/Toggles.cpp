/*
 * Lets objects, animations and panels follow toggles, or the active state of objects. The
 * followers listen to the toggle beside them and also take over its state once when enabled or
 * started, since no change tells them what it begins with. The two panels keep the index of the
 * one choice among several and tell it through OnChange: UITogglePanel by a toggle group,
 * QsToggleUI by hiding the other objects.
 */
#include "widgets/toggles/Toggles.h"

#include "engine/core/Call.h"
#include "engine/core/Log.h"

namespace Tolvar::Eliminate {

void ToggleFollower::Listen() {
    // A second call would otherwise leave the first listener in place, and each change would be
    // told twice.
    StopListening();
    mToggle = Owner().Get<Engine::Toggle>();
    if (mToggle) {
        mListener = mToggle->Changed.Add([this](bool pIsOn) { OnValueChanged(pIsOn); });
    }
}

void ToggleFollower::StopListening() {
    if (mToggle) {
        mToggle->Changed.Remove(mListener);
    }
}

// ---- UIToggleActive

void UIToggleActive::OnEnable() {
    if (mToggle) {
        OnValueChanged(mToggle->IsOn());
    }
}

void UIToggleActive::OnValueChanged(bool pIsOn) {
    const auto show = [](const auto& pObjects, bool pIsShown) {
        for (Engine::SceneObject* object : pObjects) {
            if (object) {
                object->SetActive(pIsShown);
            }
        }
    };
    show(std::vector{onSceneObject}, pIsOn);
    show(otherOnSceneObjects, pIsOn);
    // Comes after the objects for "on", so one that is in both lists follows this rule.
    show(std::vector{offSceneObject}, !pIsOn);
    show(otherOffSceneObjects, !pIsOn);
}

// ---- UIToggleAnimation

void UIToggleAnimation::OnStart() {
    if (mToggle) {
        Play(mToggle->IsOn(), true);
    }
}

void UIToggleAnimation::Play(bool pIsOn, bool pAtItsEnd) {
    if (!animator) {
        return Engine::Log::Warning("UIToggleAnimation's animator is null!", Owner().InstanceId());
    }
    // At 1 the state starts at its end, so OnStart shows the result without the movement.
    animator->Play(pIsOn ? OpenStateName : CloseStateName, pAtItsEnd ? 1.0f : 0.0f);
}

// ---- UIToggleExtension

void UIToggleExtension::OnStart() {
    if (mToggle) {
        OnValueChanged(mToggle->IsOn());
    }
}

void UIToggleExtension::OnValueChanged(bool pIsOn) {
    if (forbidSwitch2off) {
        // A toggle that is on cannot be clicked off; once something else turns it off, it can be
        // used again.
        mToggle->Interactable = !pIsOn;
    }
}

// ---- UITogglePanel

void UITogglePanel::OnWake() {
    auto& group = Owner().GetOrAdd<Engine::ToggleGroup>();
    for (Engine::Toggle* toggle : toggles) {
        if (toggle) {
            toggle->Group = &group;
        }
        // Empty places get a 0, so that both lists keep the same indices for OnDestroy.
        mListeners.push_back(toggle ? toggle->Changed.Add([this](bool pIsOn) { OnValueChanged(pIsOn); }) : 0);
    }
}

void UITogglePanel::OnDestroy() {
    // Cleared first, so that nothing set off by the release of the toggles is told any more.
    OnChange = nullptr;
    for (size_t i = 0; i < mListeners.size(); ++i) {
        if (Engine::Toggle* toggle = i < toggles.size() ? toggles[i].Get() : nullptr) {
            toggle->Group = nullptr;
            toggle->Changed.Remove(mListeners[i]);
        }
    }
}

void UITogglePanel::OnValueChanged(bool pIsOn) {
    // A change of choice is told by two toggles, the one going off and the one going on; only the
    // latter counts.
    if (!pIsOn) {
        return;
    }
    for (size_t i = 0; i < toggles.size(); ++i) {
        if (toggles[i] && toggles[i]->IsOn()) {
            mSelectedIndex = static_cast<int>(i);
        }
    }
    Engine::Call(OnChange, mSelectedIndex);
}

void UITogglePanel::SetSelectedIndex(int pIndex) {
    if (toggles.empty() || pIndex == mSelectedIndex) {
        return;
    }
    if (pIndex < 0 || pIndex >= static_cast<int>(toggles.size())) {
        return Engine::Log::Warning("SelectedIndex 设置错误！");
    }
    // OnChange is not called here but by OnValueChanged, when the toggle tells its change. For an
    // empty place only the index changes.
    mSelectedIndex = pIndex;
    if (Engine::Toggle* toggle = toggles[static_cast<size_t>(pIndex)].Get()) {
        toggle->Set(true);
    }
}

// ---- QsToggleUI

void QsToggleUI::OnWake() {
    for (size_t i = 0; i < uiList.size(); ++i) {
        if (uiList[i]) {
            // The listener belongs to another object and is not removed here, so it holds a handle
            // and checks whether this component still exists.
            uiList[i]->GetOrAdd<UIStateListener>().onActiveStateChanged.Add(
                [self = Engine::Handle<QsToggleUI>(this), i](bool pIsShown) {
                    if (self && pIsShown) {
                        self->OnShown(i);
                    }
                });
        }
    }
}

void QsToggleUI::OnShown(size_t pIndex) {
    for (size_t i = 0; i < uiList.size(); ++i) {
        if (uiList[i] && i != pIndex) {
            // Hiding tells the listeners of the others too, but they ignore it, so this does not
            // run in a circle.
            uiList[i]->SetActive(false);
        }
    }
    mSelectedIndex = static_cast<int>(pIndex);
    Engine::Call(OnChange, mSelectedIndex);
}

/// The first one that is seen is the choice; when there is none, the first of all.
void QsToggleUI::OnStart() {
    mSelectedIndex = -1;
    for (size_t i = 0; i < uiList.size(); ++i) {
        if (uiList[i] && uiList[i]->Active()) {
            if (mSelectedIndex < 0) {
                mSelectedIndex = static_cast<int>(i);
            } else {
                uiList[i]->SetActive(false);
            }
        }
    }
    if (mSelectedIndex < 0 && !uiList.empty()) {
        mSelectedIndex = 0;
        // If the first place is empty, index 0 is still the choice, though nothing is shown.
        if (uiList.front()) {
            uiList.front()->SetActive(true);
        }
    }
}

}  // namespace Tolvar::Eliminate
