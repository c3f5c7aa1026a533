/*
 * Holds the spring and rubber band formulas for scrolling, and a bar whose knob shows and sets a
 * position. Show only displays, while a finger goes through OnDrag and Set, which also raises
 * Changed when the clamped value differs.
 */
#include "engine/ui/Scrolling.h"

#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

#include <algorithm>
#include <cmath>

namespace Engine {

double RubberBand(double pBeyond, double pWindow) {
    return pWindow > 0 ? std::copysign((1 - 1 / (std::abs(pBeyond) * 0.55 / pWindow + 1)) * pWindow, pBeyond) : 0;
}

double SmoothDamp(double pValue, double pTarget, double& pSpeed, double pTime, double pSeconds) {
    const double omega = 2 / std::max(0.0001, pTime);
    const double x = omega * pSeconds;
    // Approximates exp(-x) and stays between 0 and 1, so a long frame cannot make the spring
    // explode.
    const double decay = 1 / (1 + x + 0.48 * x * x + 0.235 * x * x * x);
    const double way = pValue - pTarget;
    const double step = (pSpeed + omega * way) * pSeconds;
    pSpeed = (pSpeed - omega * step) * decay;
    const double next = pTarget + (way + step) * decay;
    if (way * (next - pTarget) <= 0) {  // gone past it
        pSpeed = 0;
        return pTarget;
    }
    return next;
}

void Scrollbar::Show(float pValue, float pSize) {
    mValue = std::clamp(pValue, 0.0f, 1.0f);
    mSize = std::clamp(pSize, 0.0f, 1.0f);
    if (Knob) {
        const float low = mValue * (1 - mSize);
        Stretch(*Knob, Vertical, low, low + mSize);
    }
}

float Scrollbar::At(const PointerEvent& pPointer) const {
    const Rectangle& rect = Owner().Rect()->Rect();
    return rect.Size[Vertical] > 0 ? (pPointer.In(Owner())[Vertical] - rect.Min[Vertical]) / rect.Size[Vertical] : 0;
}

void Scrollbar::Set(float pValue) {
    const float before = mValue;
    Show(pValue, mSize);
    if (mValue != before) {
        Changed(mValue);
    }
}

// With value 0.5 and size 0.2 the knob begins at 0.4. A press at 0.8 misses it, so the grip
// becomes 0.1 and the value (0.8 - 0.1) / 0.8 = 0.875, which centres the knob under the finger.
bool Scrollbar::OnPointerDown(PointerEvent& pPointer) {
    const float low = mValue * (1 - mSize);
    mGrip = At(pPointer) - low;
    if (mGrip < 0 || mGrip > mSize) {  // beside the knob: it comes
        mGrip = mSize / 2;
        OnDrag(pPointer);
    }
    return Selectable::OnPointerDown(pPointer);
}

void Scrollbar::OnDrag(PointerEvent& pPointer) {
    // A knob that fills the bar has no way to go, and the division needs some.
    if (IsInteractable() && mSize < 1) {
        Set((At(pPointer) - mGrip) / (1 - mSize));
    }
}

void Scrollbar::Describe(Fields& pFields) {
    Selectable::Describe(pFields);
    pFields("vertical", Vertical);
    pFields("knob", Knob);
}

}  // namespace Engine
