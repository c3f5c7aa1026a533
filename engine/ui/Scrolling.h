#pragma once

#include "engine/ui/Controls.h"

namespace Engine {

/// How far content follows a finger that pulls it pBeyond its end: ever less, and never by the whole window.
double RubberBand(double pBeyond, double pWindow);

/// Brings a value to its target like a spring that does not swing, in about pTime seconds. Returns where it is after
/// pSeconds and keeps its speed.
double SmoothDamp(double pValue, double pTarget, double& pSpeed, double pTime, double pSeconds);

/// Shows how much of something long is seen and where that part lies; its knob can be dragged there.
class Scrollbar : public Selectable {
public:
    bool Vertical = true;
    Handle<SceneObject> Knob;  ///< follows by its anchors
    Signal<float> Changed;     ///< by the finger

    float Value() const { return mValue; }  ///< 0 at the left or at the bottom, 1 at the other end
    float Size() const { return mSize; }    ///< of the knob, as a part of the bar
    void Show(float pValue, float pSize);

    bool OnPointerDown(PointerEvent& pPointer) override;
    bool OnBeginDrag(PointerEvent&) override { return IsInteractable(); }
    void OnDrag(PointerEvent& pPointer) override;
    void OnEnable() override { Show(mValue, mSize); }
    void Describe(Fields& pFields) override;

private:
    float At(const PointerEvent& pPointer) const;
    void Set(float pValue);

    float mValue = 0;
    float mSize = 1;
    float mGrip = 0;  // from the knob's lower end to the finger, as a part of the bar
};

}  // namespace Engine
