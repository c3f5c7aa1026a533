#pragma once

#include "engine/ui/Graphics.h"
#include "engine/ui/Pointer.h"

namespace Engine {

/// Anchors an object along one axis between two parts of what is around it.
void Stretch(SceneObject& pObject, int pAxis, float pFrom, float pTo);

/// What can be pressed. It shows that by the colour of a graphic and by its size.
class Selectable : public Component, public PointerHandler {
public:
    bool Interactable = true;
    Handle<Engine::Graphic> Target;  ///< that is coloured; the object's own when null
    glm::vec4 PressedColor = {0.85f, 0.85f, 0.85f, 1};
    glm::vec4 DisabledColor = {0.6f, 0.6f, 0.6f, 0.8f};
    float PressedScale = 1;

    /// True when the control itself and all groups above allow it.
    bool IsInteractable() const;

    bool OnPointerDown(PointerEvent& pPointer) override;
    void OnPointerUp(PointerEvent& pPointer) override;
    void OnWake() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    void Describe(Fields& pFields) override;

private:
    enum class Look { Normal, Pressed, Disabled };
    void Show(Look pLook);

    bool mPressed = false;
    Look mLook = Look::Normal;
    glm::vec3 mScale = glm::vec3(1);  // before the press
};

class Button : public Selectable {
public:
    Signal<> Clicked;
    void OnPointerClick(PointerEvent& pPointer) override;
};

class Toggle;

/// A group of toggles of which at most one is on.
class ToggleGroup : public Component {
public:
    bool AllowOff = false;
    Toggle* On() const;
    void Describe(Fields& pFields) override { pFields("allowOff", AllowOff); }
};

class Toggle : public Selectable {
public:
    Handle<SceneObject> Mark;  ///< shown while it is on
    Handle<ToggleGroup> Group;
    /// Told the new state; of a group the one that goes off first.
    Signal<bool> Changed;

    bool IsOn() const { return mOn; }
    void Set(bool pOn, bool pTell = true);

    void OnPointerClick(PointerEvent& pPointer) override;
    void OnEnable() override { Set(mOn, false); }
    void Describe(Fields& pFields) override;

private:
    bool mOn = false;
};

/// A value between two others, moved by its handle. The fill and the handle follow by their anchors.
class Slider : public Selectable {
public:
    float Min = 0;
    float Max = 1;
    bool WholeNumbers = false;
    bool Vertical = false;
    Handle<SceneObject> Fill;
    Handle<SceneObject> Knob;
    Signal<float> Changed;

    float Value() const { return mValue; }
    float Share() const { return Max > Min ? (mValue - Min) / (Max - Min) : 0; }
    void Set(float pValue, bool pTell = true);

    bool OnPointerDown(PointerEvent& pPointer) override;
    bool OnBeginDrag(PointerEvent&) override { return IsInteractable(); }
    void OnDrag(PointerEvent& pPointer) override { Follow(pPointer); }
    void OnEnable() override { Set(mValue, false); }
    void Describe(Fields& pFields) override;

private:
    void Follow(const PointerEvent& pPointer);
    float mValue = 0;
};

/// A line of text to type.
class InputField : public Selectable {
public:
    Handle<Label> Text;
    Handle<SceneObject> Placeholder;  ///< shown while there is no text
    int MaxLength = 0;                ///< characters; 0 for any
    bool Password = false;
    Signal<const std::string&> Changed;
    Signal<const std::string&> Ended;  ///< it no longer takes keys

    const std::string& Value() const { return mValue; }
    void Set(std::string pValue, bool pTell = true);

    void OnPointerClick(PointerEvent& pPointer) override;
    void OnDeselect() override;
    void OnUpdate() override;
    void OnEnable() override { Show(); }
    void Describe(Fields& pFields) override;

private:
    void Show();
    std::string mValue;
    bool mTyping = false;
};

}  // namespace Engine
