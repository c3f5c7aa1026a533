/*
 * Stores one callback per kind of event and decides which calls reach it. Touches for Click,
 * PointerDown and PointerUp pass Deliver(), which needs an open gate whose rest is over; Execute()
 * tells these kinds while the gate is closed, so just one of the two paths works at a time. The
 * guide handler relies on this: it closes the Click gate and calls Execute() itself while it works
 * off its queue.
 */
#include "ui/events/UIEventOwner.h"

#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "ui/Feedback.h"

#include <utility>

using Engine::Clock;
using Engine::PointerEvent;

namespace Tolvar {
namespace {

constexpr double DoubleClickDelay = 0.3;

}  // namespace

bool UIEventOwner::Tell(Kind pKind, PointerEvent& pPointer) {
    const Callback callback = mCallbacks[pKind];  // it may set another, or destroy the object
    Engine::Call(callback, Owner(), pPointer);
    return callback != nullptr;
}

void UIEventOwner::TellKey(Kind pKind) {
    PointerEvent event;
    Tell(pKind, event);
}

void UIEventOwner::OnMove(const glm::vec2& pWay) {
    PointerEvent event;
    event.Delta = pWay;
    Tell(Move, event);
}

void UIEventOwner::OnCancel() {
    PointerEvent event;
    // The slot is emptied before the call, so a callback set from inside it stays for the next
    // cancel.
    if (const Callback callback = std::exchange(mCallbacks[Cancel], nullptr)) {  // told once
        callback(Owner(), event);
    }
}

void UIEventOwner::Execute(Kind pKind, PointerEvent& pPointer) {
    if (!GateOf(pKind).isAutoExecuteEvent) {
        Tell(pKind, pPointer);
    }
}

void UIEventOwner::Deliver(Kind pKind, PointerEvent& pPointer) {
    const Gate& gate = GateOf(pKind);
    if (!mCallbacks[pKind] || !gate.isAutoExecuteEvent || Clock::UnscaledTime() < gate.CoolUntil) {
        return;
    }
    const Engine::Handle<UIEventOwner> self = this;
    Tell(pKind, pPointer);
    if (!self) {
        return;
    }
    // Told at 10.0 with 0.15 s to rest, the kind can be told again from 10.15 on. An object that
    // its callback has hidden gets no rest, which would undo the reset in OnDisable().
    if (Owner().Active()) {
        GateOf(pKind).CoolUntil = Clock::UnscaledTime() + static_cast<double>(gate.coolDownTime);
    }
    if (gate.playVibrate) {
        Feedback::Get().PlayVibrate(VibrateType::VibrateLightShort);
    }
}

bool UIEventOwner::OnPointerDown(PointerEvent& pPointer) {
    // Asked before Deliver(), whose callback may change the callbacks or destroy the object.
    const bool wanted =
        OnClickLink || mCallbacks[PointerDown] || mCallbacks[PointerUp] || mCallbacks[Click] || mCallbacks[DoubleClick];
    Deliver(PointerDown, pPointer);
    return wanted;
}

void UIEventOwner::OnPointerClick(PointerEvent& pPointer) {
    const Engine::Handle<UIEventOwner> self = this;
    Deliver(Click, pPointer);
    if (self && mCallbacks[DoubleClick]) {
        // Clicks at 5.0 and 5.2 make a double click, 0.2 being below 0.3; one at 5.4 makes
        // another, since each click becomes the new start. Clicks that Deliver() dropped count as
        // well.
        const double last = std::exchange(mLastClickTime, Clock::Time());
        if (Clock::Time() - last < DoubleClickDelay) {
            Tell(DoubleClick, pPointer);
        }
        Feedback::Get().PlayVibrate(VibrateType::VibrateLightShort);
    }
    auto* text = self && OnClickLink ? Owner().GetInChildren<Engine::Label>() : nullptr;
    const std::string link = text ? text->Layout().LinkAt(pPointer.In(text->Owner())) : "";
    if (!link.empty()) {
        const auto callback = OnClickLink;
        callback(Owner(), link);
    }
}

bool UIEventOwner::OnBeginDrag(PointerEvent& pPointer) {
    return Tell(BeginDrag, pPointer) || mCallbacks[EndDrag];
}

void UIEventOwner::OnDisable() {
    for (Gate& gate : mGates) {
        gate.CoolUntil = 0;
    }
}

void UIEventOwner::Dispose() {
    mCallbacks = {};
    OnClickLink = nullptr;
}

void UIEventOwner::Describe(Engine::Fields& pFields) {
    pFields("click", GateOf(Click));
    pFields("pointerDown", GateOf(PointerDown));
    pFields("pointerUp", GateOf(PointerUp));
}

void GuideSystemPointerClickHandler::SwitchOwner(bool pIsAutoExecute) const {
    if (auto* owner = Owner().Get<UIEventOwner>()) {
        owner->GateOf(UIEventOwner::Click).isAutoExecuteEvent = pIsAutoExecute;
    }
}

void GuideSystemPointerClickHandler::OnPointerClick(PointerEvent& pPointer) {
    if (Clock::UnscaledTime() < mCoolUntil) {
        return;
    }
    mCoolUntil = Clock::UnscaledTime() + static_cast<double>(UIEventOwner::Gate().coolDownTime);
    const Engine::Handle<GuideSystemPointerClickHandler> self = this;
    // One click empties the whole queue and tells the owner before each entry: with two waiting it
    // goes click, first, click, second. An entry added meanwhile runs in the same click.
    while (self && !mCallFuncQueue.empty()) {
        if (auto* owner = Owner().Get<UIEventOwner>()) {
            owner->Execute(UIEventOwner::Click, pPointer);
        }
        if (self && !mCallFuncQueue.empty()) {
            const auto callback = std::move(mCallFuncQueue.front());
            mCallFuncQueue.pop_front();
            callback();
        }
    }
}

void UIEventInputFieldOwner::OnWake() {
    UIEventValueOwner::OnWake();
    if (auto* control = Owner().Get<Engine::InputField>()) {
        control->Ended.Add([self = Engine::Handle<UIEventInputFieldOwner>(this)](const std::string& pValue) {
            // The control may outlive this component, so the listener holds a handle and does
            // nothing once it is gone.
            if (const auto callback = self ? self->OnEndEdit : nullptr) {
                callback(self->Owner(), pValue);
            }
        });
    }
}

}  // namespace Tolvar
