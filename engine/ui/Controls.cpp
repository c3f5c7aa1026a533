#include "engine/ui/Controls.h"

#include "engine/core/Clock.h"
#include "engine/core/Utf8.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"
#include "engine/ui/Scrolling.h"

#include <glm/common.hpp>

#include <cmath>

namespace Engine {

// ---- Selectable

bool Selectable::IsInteractable() const { return Interactable && UiState::Of(Owner()).Interactable; }

void Selectable::OnWake() {
    if (!Target) {
        Target = Owner().Get<Graphic>();
    }
}

bool Selectable::OnPointerDown(PointerEvent&) {
    mPressed = IsInteractable();
    return true;
}

void Selectable::OnPointerUp(PointerEvent&) { mPressed = false; }

void Selectable::OnLateUpdate() {
    // Not by the groups above: what lies in a window that closes keeps its colours.
    Show(!Interactable ? Look::Disabled : mPressed ? Look::Pressed : Look::Normal);
}

void Selectable::OnDisable() {
    mPressed = false;
    Show(Look::Normal);
}

void Selectable::Show(Look pLook) {
    if (pLook == mLook) {
        return;
    }
    if (Target) {
        Target->Tint = pLook == Look::Pressed    ? PressedColor
                       : pLook == Look::Disabled ? DisabledColor
                                                 : glm::vec4(1);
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
}

void Button::OnPointerClick(PointerEvent&) {
    if (IsInteractable()) {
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
    Toggle* other = pOn && !mOn && Group ? Group->On() : nullptr;
    if (other) {
        other->mOn = false;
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
    if (IsInteractable() && !(mOn && Group && !Group->AllowOff)) {
        Set(!mOn);
    }
}

void Toggle::Describe(Fields& pFields) {
    Selectable::Describe(pFields);
    pFields("mark", Mark);
    pFields("group", Group);
    pFields("on", mOn);
}

// ---- Slider

void Slider::Set(float pValue, bool pTell) {
    const float value = glm::clamp(WholeNumbers ? std::round(pValue) : pValue, Min, Max);
    const bool changed = std::exchange(mValue, value) != value;
    const int axis = Vertical;
    if (Fill && Fill->Rect()) {
        glm::vec2 end = Fill->Rect()->AnchorMax();
        end[axis] = Share();
        Fill->Rect()->SetAnchors(Fill->Rect()->AnchorMin(), end);
    }
    if (Knob && Knob->Rect()) {
        glm::vec2 min = Knob->Rect()->AnchorMin();
        glm::vec2 max = Knob->Rect()->AnchorMax();
        min[axis] = max[axis] = Share();
        Knob->Rect()->SetAnchors(min, max);
    }
    if (changed && pTell) {
        Changed(mValue);
    }
}

void Slider::Follow(const PointerEvent& pPointer) {
    const Rectangle& rect = Owner().Rect()->Rect();
    const int axis = Vertical;
    if (IsInteractable() && rect.Size[axis] > 0) {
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
    pFields("value", mValue);
}

// ---- InputField

namespace {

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
    if (std::exchange(mTyping, false)) {
        Show();
        Ended(mValue);
    }
}

void InputField::OnUpdate() {
    if (!mTyping) {
        return;
    }
    std::string value = mValue + Input::Text();
    if (Input::KeyDown(Key::Backspace)) {
        RemoveLastCharacter(value);
    }
    if (value != mValue) {
        Set(std::move(value));
    }
    if (Input::KeyDown(Key::Enter)) {
        const Handle<InputField> self = this;
        Submitted(mValue);
        if (self) {
            EventSystem::Select(nullptr);
            OnDeselect();
        }
    }
}

void InputField::Describe(Fields& pFields) {
    Selectable::Describe(pFields);
    pFields("text", Text);
    pFields("placeholder", Placeholder);
    pFields("maxLength", MaxLength);
    pFields("password", Password);
    pFields("value", mValue);
}

// ---- ScrollView

glm::vec2 ScrollView::Overshoot() const {
    const Rectangle& window = Owner().Rect()->Rect();
    const Rectangle& content = Content->Rect()->Rect();
    const glm::vec2 min = glm::vec2(Content->LocalPosition()) + content.Min * glm::vec2(Content->LocalScale());
    const glm::vec2 max = min + content.Size * glm::vec2(Content->LocalScale());
    glm::vec2 overshoot(0);
    for (int axis : {0, 1}) {
        // What is smaller than the window lies at its start: left, or top.
        const float gapBefore = min[axis] - window.Min[axis];
        const float gapAfter = window.Max()[axis] - max[axis];
        if (max[axis] - min[axis] <= window.Size[axis]) {
            overshoot[axis] = axis == 0 ? -gapBefore : gapAfter;
        } else {
            overshoot[axis] = gapBefore > 0 ? -gapBefore : gapAfter > 0 ? gapAfter : 0;
        }
    }
    return overshoot * glm::vec2(Horizontal, Vertical);
}

void ScrollView::Move(const glm::vec2& pOffset) {
    const glm::vec2 offset = pOffset * glm::vec2(Horizontal, Vertical);
    if (offset != glm::vec2(0)) {
        Content->SetLocalPosition(Content->LocalPosition() + glm::vec3(offset, 0));
    }
}

glm::vec2 ScrollView::Position() const {
    const Rectangle& window = Owner().Rect()->Rect();
    const Rectangle& content = Content->Rect()->Rect();
    const glm::vec2 hidden = window.Min - (glm::vec2(Content->LocalPosition()) + content.Min);
    const glm::vec2 range = content.Size - window.Size;
    return {range.x > 0 ? hidden.x / range.x : 0, range.y > 0 ? hidden.y / range.y : 1};
}

void ScrollView::SetPosition(const glm::vec2& pPosition) {
    const glm::vec2 range = glm::max(Content->Rect()->Rect().Size - Owner().Rect()->Rect().Size, glm::vec2(0));
    Velocity = glm::vec2(0);
    Move((Position() - pPosition) * range);
}

bool ScrollView::OnPointerDown(PointerEvent&) {
    Velocity = glm::vec2(0);
    return false;
}

bool ScrollView::OnBeginDrag(PointerEvent& pPointer) {
    const glm::vec2 way = glm::abs(pPointer.Position - pPointer.PressPosition);
    // Across its own way it leaves the touch to whoever is above.
    if (!Content || !(way.x > way.y ? Horizontal : Vertical)) {
        return false;
    }
    mDragging = true;
    mLast = pPointer.In(Owner());
    return true;
}

void ScrollView::OnDrag(PointerEvent& pPointer) {
    const glm::vec2 now = pPointer.In(Owner());
    const glm::vec2 beyond = glm::abs(Overshoot());
    const glm::vec2 size = glm::max(Owner().Rect()->Rect().Size, glm::vec2(1));
    // The farther beyond the end, the harder it goes.
    Move((now - mLast) * (Elastic ? glm::max(1.0f - beyond / size * 2.0f, glm::vec2(0.1f)) : glm::vec2(1)));
    mLast = now;
    if (!Elastic) {
        Move(Overshoot());
    }
}

bool ScrollView::OnScroll(PointerEvent& pPointer) {
    if (!Content) {
        return false;
    }
    Move(glm::vec2(Vertical ? 0 : pPointer.Wheel, Vertical ? -pPointer.Wheel : 0) * WheelStep);
    Move(Overshoot());
    return true;
}

void ScrollView::OnLateUpdate() {
    const float seconds = Clock::UnscaledDeltaTime();
    if (!Content || !Content->Rect() || seconds <= 0) {
        return;
    }
    const glm::vec2 place(Content->LocalPosition());
    if (mDragging) {
        Velocity = glm::mix(Velocity, (place - mBefore) / seconds, std::min(1.0f, seconds * 20));
    } else {
        const glm::vec2 overshoot = Overshoot();
        Velocity *= std::pow(Deceleration, seconds);
        for (int axis : {0, 1}) {
            if (overshoot[axis] != 0 || std::abs(Velocity[axis]) < 1) {
                Velocity[axis] = 0;
            }
        }
        const float back = Elastic ? 1 - std::exp(-12 * seconds) : 1;
        Move(Velocity * seconds + overshoot * back);
    }
    if (const glm::vec2 now(Content->LocalPosition()); now != mBefore) {
        mBefore = now;
        Scrolled(Position());
    }
}

void ScrollView::Describe(Fields& pFields) {
    pFields("content", Content);
    pFields("horizontal", Horizontal);
    pFields("vertical", Vertical);
    pFields("elastic", Elastic);
    pFields("deceleration", Deceleration);
    pFields("wheelStep", WheelStep);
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
    RegisterComponent<ScrollView>("ScrollView");
    RegisterComponent<Scrollbar>("Scrollbar");
}

}  // namespace Engine
