#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/Scrolling.h"

#include <array>
#include <deque>

namespace Tolvar {

/// Calls back for what happens to its object in the interface: one function for each kind of event, which scripts set
/// by the kind's name.
///
///     owner.On(UIEventOwner::Click) = [](SceneObject& pObject, const PointerEvent&) { … };
class UIEventOwner : public Engine::Component, public Engine::PointerHandler {
public:
    // clang-format off
    enum Kind : int {
        BeginDrag, EndDrag, Drop, Scroll, PointerEnter, PointerExit, Move, Select, Deselect, Submit, UpdateSelected,
        Cancel, DoubleClick, Click, PointerDown, PointerUp, KindCount
    };
    // clang-format on
    using Callback = std::function<void(Engine::SceneObject& pObject, Engine::PointerEvent& pPointer)>;
    Callback& On(Kind pKind) { return mCallbacks[pKind]; }
    /// Called for a click on a link in a text below it, with the link's name.
    std::function<void(Engine::SceneObject& pObject, const std::string& pLink)> OnClickLink;

    /// Presses, releases and clicks each rest for a while after one that was told.
    struct Gate {
        bool isAutoExecuteEvent = true;  ///< else only Execute() tells
        float coolDownTime = 0.15f;      ///< seconds that no time scale touches
        bool playVibrate = true;
        double CoolUntil = 0;
        FIELDS(isAutoExecuteEvent, coolDownTime, playVibrate)
    };
    /// The gate of PointerDown, PointerUp or Click.
    Gate& GateOf(Kind pKind) { return mGates[pKind - Click]; }
    /// Tells it now, where touches do not: without a rest and without being felt.
    void Execute(Kind pKind, Engine::PointerEvent& pPointer);
    /// Hands on a touch: it can be felt, and counts for nothing while the last one still rests.
    void Deliver(Kind pKind, Engine::PointerEvent& pPointer);

    /// Forgets all callbacks.
    void Dispose();

    bool OnPointerDown(Engine::PointerEvent& pPointer) override;
    void OnPointerUp(Engine::PointerEvent& pPointer) override { Deliver(PointerUp, pPointer); }
    void OnPointerClick(Engine::PointerEvent& pPointer) override;
    bool OnBeginDrag(Engine::PointerEvent& pPointer) override;
    void OnEndDrag(Engine::PointerEvent& pPointer) override { Tell(EndDrag, pPointer); }
    bool OnDrop(Engine::PointerEvent& pPointer) override { return Tell(Drop, pPointer); }
    bool OnScroll(Engine::PointerEvent& pPointer) override { return Tell(Scroll, pPointer); }
    void OnPointerEnter(Engine::PointerEvent& pPointer) override { Tell(PointerEnter, pPointer); }
    void OnPointerExit(Engine::PointerEvent& pPointer) override { Tell(PointerExit, pPointer); }
    void OnSelect() override { TellKey(Select); }
    void OnDeselect() override { TellKey(Deselect); }
    void OnUpdateSelected() override { TellKey(UpdateSelected); }
    void OnSubmit() override { TellKey(Submit); }
    void OnCancel() override;
    void OnMove(const glm::vec2& pWay) override;

    void Describe(Engine::Fields& pFields) override;
    void OnDisable() override;

private:
    /// False when nobody wants to know.
    bool Tell(Kind pKind, Engine::PointerEvent& pPointer);
    void TellKey(Kind pKind);

    std::array<Callback, KindCount> mCallbacks;
    std::array<Gate, 3> mGates;
    double mLastClickTime = 0;
};

/// Lets a guide take over the clicks on its object: each runs what waits in a queue, after the object's own answer.
class GuideSystemPointerClickHandler : public Engine::Component, public Engine::PointerHandler {
public:
    void AddClickCallBack2Queue(std::function<void()> pCallback) { mCallFuncQueue.push_back(std::move(pCallback)); }
    void ClearCallFuncQueue() { mCallFuncQueue.clear(); }

    bool OnPointerDown(Engine::PointerEvent&) override { return true; }
    void OnPointerClick(Engine::PointerEvent& pPointer) override;
    void OnEnable() override { SwitchOwner(false); }
    void OnDisable() override { mCoolUntil = 0; }
    void OnDestroy() override { SwitchOwner(true); }

private:
    void SwitchOwner(bool pIsAutoExecute) const;

    std::deque<std::function<void()>> mCallFuncQueue;
    double mCoolUntil = 0;
};

/// Forwards the changes of a control beside it.
template <class Control, class Value>
class UIEventValueOwner : public UIEventOwner {
public:
    std::function<void(Engine::SceneObject& pObject, Value pValue)> OnValueChanged;

    void OnWake() override {
        if (auto* control = Owner().template Get<Control>()) {
            control->Changed.Add([self = Engine::Handle<UIEventValueOwner>(this)](const Value& pValue) {
                if (const auto callback = self ? self->OnValueChanged : nullptr) {
                    callback(self->Owner(), pValue);
                }
            });
        }
    }
};
using UIEventSliderOwner = UIEventValueOwner<Engine::Slider, float>;
using UIEventToggleOwner = UIEventValueOwner<Engine::Toggle, bool>;
using UIEventScrollbarOwner = UIEventValueOwner<Engine::Scrollbar, float>;

class UIEventInputFieldOwner : public UIEventValueOwner<Engine::InputField, std::string> {
public:
    std::function<void(Engine::SceneObject& pObject, std::string pValue)> OnEndEdit;
    void OnWake() override;
};

}  // namespace Tolvar
