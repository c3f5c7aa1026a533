/*
 * Turns pointer events and typed text into the state of buttons, toggles, sliders and text fields,
 * and shows that state through colours, scale, anchors and labels. Selectable holds what they
 * share: pointer events only record whether it is pressed, and OnLateUpdate picks the look from
 * that. Toggle, Slider and InputField change their value through Set, which stores it, refreshes
 * what is seen and sends Changed if the value is new and the caller wants it told. OnEnable of
 * Toggle and Slider calls Set silently with the stored value, which brings the visuals in line.
 */
#include "engine/ui/Controls.h"

#include "engine/core/Clock.h"
#include "engine/core/Utf8.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/ScrollArea.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <cmath>

namespace Engine {

void Stretch(SceneObject& pObject, int pAxis, float pFrom, float pTo) {
    if (RectTransform* rect = pObject.Rect()) {
        glm::vec2 min = rect->AnchorMin();
        glm::vec2 max = rect->AnchorMax();
        min[pAxis] = pFrom;
        max[pAxis] = pTo;
        rect->SetAnchors(min, max);
    }
}

// ---- Selectable

bool Selectable::IsInteractable() const {
    return Interactable && UiState::Of(Owner()).Interactable;
}

void Selectable::OnWake() {
    if (!Target) {
        Target = Owner().Get<Graphic>();
    }
}

bool Selectable::OnPointerDown(PointerEvent&) {
    mPressed = IsInteractable();
    return true;
}

void Selectable::OnPointerUp(PointerEvent&) {
    mPressed = false;
}

void Selectable::OnLateUpdate() {
    // Not by the groups above: what lies in a window that closes keeps its colours.
    Show(!Interactable ? Look::Disabled : mPressed ? Look::Pressed : Look::Normal);
}

void Selectable::OnDisable() {
    mPressed = false;
    Show(Look::Normal);
}

void Selectable::Show(Look pLook) {
    // Without this the second frame of a press would save the already scaled size in mScale and
    // scale it again: at 0.9 that is 0.9, then 0.81.
    if (pLook == mLook) {
        return;
    }
    if (Target) {
        Target->Tint = pLook == Look::Pressed ? PressedColor : pLook == Look::Disabled ? DisabledColor : glm::vec4(1);
    }
    const glm::vec3 scale = Owner().LocalScale();
    if (pLook == Look::Pressed) {
        mScale = scale;
        Owner().SetLocalScale(scale * PressedScale);
    } else if (mLook == Look::Pressed && scale == mScale * PressedScale) {  // else the click has given it another size
        Owner().SetLocalScale(mScale);
    }
    mLook = pLook;
}

void Selectable::Describe(Fields& pFields) {
    pFields("interactable", Interactable);
    pFields("target", Target);
    pFields("pressedColor", PressedColor);
    pFields("disabledColor", DisabledColor);
    pFields("pressedScale", PressedScale);
    pFields.MayBeEmpty(Target);
}

void Button::OnPointerClick(PointerEvent& pPointer) {
    // A list would have taken a finger that slides further than in a tap; where there is none, twice as far is still a
    // click. A longer swipe may be meant for the board that lay there before.
    const bool isSwipe = glm::distance(pPointer.Position, pPointer.PressPosition) > 2 * Input::TapReach();
    if (IsInteractable() && !isSwipe) {
        Clicked();
    }
}

// ---- Toggle

Toggle* ToggleGroup::On() const {
    for (Toggle* toggle : Scene::FindAll<Toggle>(true)) {
        if (toggle->Group == this && toggle->IsOn()) {
            return toggle;
        }
    }
    return nullptr;
}

void Toggle::Set(bool pOn, bool pTell) {
    // Looked up before mOn changes, or On() could return this very toggle.
    Toggle* other = pOn && !mOn && Group ? Group->On() : nullptr;
    if (other) {
        other->mOn = false;
        // Only hides the mark: with mOn already false and pOn false it neither searches the group
        // nor tells anyone. Listeners of the other one then run while this one isn't on yet.
        other->Set(false, false);
        if (pTell) {
            other->Changed(false);
        }
    }
    const bool changed = std::exchange(mOn, pOn) != pOn;
    if (Mark) {
        Mark->SetActive(mOn);
    }
    if (changed && pTell) {
        Changed(mOn);
    }
}

void Toggle::OnPointerClick(PointerEvent&) {
    // In a group without AllowOff a click on the toggle that is on does nothing; Set(false) from
    // code still turns it off.
    if (IsInteractable() && !(mOn && Group && !Group->AllowOff)) {
        Set(!mOn);
    }
}

void Toggle::Describe(Fields& pFields) {
    Selectable::Describe(pFields);
    pFields("mark", Mark);
    pFields("group", Group);
    pFields("on", mOn);
    pFields.MayBeEmpty(Group);
}

// ---- Slider

void Slider::Set(float pValue, bool pTell) {
    // Rounds before it clamps, so the result stays in range: with 0 to 5, 7.4 becomes 7 and then
    // 5.
    const float value = glm::clamp(WholeNumbers ? std::round(pValue) : pValue, Min, Max);
    const bool changed = std::exchange(mValue, value) != value;
    if (Fill) {
        Stretch(*Fill, Vertical, 0, Share());
    }
    if (Knob) {
        // Both anchors meet at one point, so the knob moves without being stretched; for 15
        // between 10 and 20 that is 0.5.
        Stretch(*Knob, Vertical, Share(), Share());
    }
    if (changed && pTell) {
        Changed(mValue);
    }
}

void Slider::Follow(const PointerEvent& pPointer) {
    const Rectangle& rect = Owner().Rect()->Rect();
    const int axis = Vertical;
    if (IsInteractable() && rect.Size[axis] > 0) {
        // A pointer beyond the end gives a value outside the range, which Set clamps. With 0 to
        // 10, a pointer 150 along a size of 200 gives 0.75 and so 7.5.
        Set(glm::mix(Min, Max, (pPointer.In(Owner())[axis] - rect.Min[axis]) / rect.Size[axis]));
    }
}

bool Slider::OnPointerDown(PointerEvent& pPointer) {
    Follow(pPointer);
    return Selectable::OnPointerDown(pPointer);
}

void Slider::Describe(Fields& pFields) {
    Selectable::Describe(pFields);
    pFields("min", Min);
    pFields("max", Max);
    pFields("wholeNumbers", WholeNumbers);
    pFields("vertical", Vertical);
    pFields("fill", Fill);
    pFields("knob", Knob);
    pFields.MayBeEmpty(Knob);
    pFields("value", mValue);
}

// ---- InputField

namespace {

// UTF-8 may use several bytes for a character. The loop drops the trailing ones and the last step
// the first, so a three-byte character goes as a whole.
void RemoveLastCharacter(std::string& pText) {
    while (!pText.empty() && Utf8::IsInside(pText.back())) {
        pText.pop_back();
    }
    if (!pText.empty()) {
        pText.pop_back();
    }
}

}  // namespace

void InputField::Set(std::string pValue, bool pTell) {
    if (MaxLength > 0) {
        pValue.resize(Utf8::SizeOf(pValue, static_cast<size_t>(MaxLength)));
    }
    const bool changed = pValue != mValue;
    mValue = std::move(pValue);
    Show();
    if (changed && pTell) {
        Changed(mValue);
    }
}

void InputField::Show() {
    if (Text) {
        Text->SetText((Password ? std::string(Utf8::Count(mValue), '*') : mValue) + (mTyping ? "|" : ""));
    }
    if (Placeholder) {
        Placeholder->SetActive(mValue.empty() && !mTyping);
    }
}

void InputField::OnPointerClick(PointerEvent&) {
    mTyping = IsInteractable();
    Show();
}

void InputField::OnDeselect() {
    // The exchange lets Ended go out once per typing, although Enter may get here twice: through
    // Select and by the direct call in OnUpdate.
    if (std::exchange(mTyping, false)) {
        Show();
        Ended(mValue);
    }
}

void InputField::OnUpdate() {
    if (!mTyping) {
        return;
    }
    // Typed text comes before Backspace, so a letter of the same frame is what gets removed. At
    // MaxLength, Set cuts the addition off again and no Changed follows.
    std::string value = mValue + Input::Text();
    if (Input::KeyDown(Key::Backspace)) {
        RemoveLastCharacter(value);
    }
    if (value != mValue) {
        Set(std::move(value));
    }
    if (Input::KeyDown(Key::Enter)) {
        EventSystem::Select(nullptr);
        OnDeselect();
    }
}

void InputField::Describe(Fields& pFields) {
    Selectable::Describe(pFields);
    pFields("text", Text);
    pFields("placeholder", Placeholder);
    pFields("maxLength", MaxLength);
    pFields("password", Password);
    pFields.MayBeEmpty(Placeholder);
    pFields("value", mValue);
}

void RegisterUi() {
    RegisterComponent<Canvas>("Canvas");
    RegisterComponent<CanvasGroup>("CanvasGroup");
    RegisterComponent<RectMask>("RectMask");
    RegisterComponent<Picture>("Picture");
    RegisterComponent<RawPicture>("RawPicture");
    RegisterComponent<Label>("Label");
    RegisterComponent<TouchArea>("TouchArea");
    RegisterComponent<LayoutElement>("LayoutElement");
    RegisterComponent<LayoutGroup>("LayoutGroup");
    RegisterComponent<SizeFitter>("SizeFitter");
    RegisterComponent<EventSystem>("EventSystem");
    RegisterComponent<Button>("Button");
    RegisterComponent<Toggle>("Toggle");
    RegisterComponent<ToggleGroup>("ToggleGroup");
    RegisterComponent<Slider>("Slider");
    RegisterComponent<InputField>("InputField");
    RegisterComponent<ScrollArea>("ScrollArea");
    RegisterComponent<Scrollbar>("Scrollbar");
}

}  // namespace Engine
