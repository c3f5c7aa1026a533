/*
 * Moves a content object behind a window and keeps its speed, its bars and its listeners in step.
 * Pointer events and bars place the content; OnLateUpdate then lets it glide or spring back,
 * measures the speed of a drag, and tells bars and listeners if anything differs from what was
 * last told. GetBounds puts window and content into one space, from which offsets and normalized
 * positions are reckoned. Bars call SetNormalizedPosition, while UpdateBars answers with Show,
 * which raises no signal, so the two do not chase each other.
 */
#include "engine/ui/ScrollArea.h"

#include "engine/core/Clock.h"
#include "engine/scene/Templates.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include <cmath>

namespace Engine {
namespace {

constexpr float Near = 1e-5f;

bool IsSame(const glm::vec2& pOne, const glm::vec2& pOther) {
    return glm::distance(pOne, pOther) < Near;
}

}  // namespace

// ---- Places

ScrollArea::Bounds ScrollArea::GetBounds() const {
    const Rectangle& view = Window().Rect()->Rect();
    if (!Content || !Content->Rect()) {
        return {view, {}};
    }
    // Starts inside out, so that the first corner sets both ends. The result is the box around the
    // content in the window's space, even if it is turned.
    glm::vec2 min(std::numeric_limits<float>::max());
    glm::vec2 max = -min;
    for (const glm::vec3& corner : Content->Rect()->WorldCorners()) {
        const glm::vec2 place(Window().ToLocal(corner));
        min = glm::min(min, place);
        max = glm::max(max, place);
    }
    Rectangle content{min, max - min};
    // Content smaller than the window counts as if it filled it, from where its pivot is.
    const glm::vec2 excess = glm::max(view.Size - content.Size, glm::vec2(0));
    // In a window from 0 to 100, content from 60 to 100 with pivot 1 takes the excess of 60 below
    // it and counts as 0 to 100.
    content.Min -= excess * Content->Rect()->Pivot();
    content.Size += excess;
    return {view, content};
}

// Reckons as if pMove were done, but moves nothing. With a window from 0 to 100 and content then
// from 10 to 310, low is -10, which is the offset that closes the gap. An axis that is switched
// off gives 0.
glm::vec2 ScrollArea::CalculateOffset(const glm::vec2& pMove) const {
    glm::vec2 offset(0);
    if (Movement == MovementType::Unrestricted) {
        return offset;
    }
    constexpr float Tolerance = 0.001f;
    const auto [view, content] = GetBounds();
    for (const int axis : {0, 1}) {
        const float low = view.Min[axis] - (content.Min[axis] + pMove[axis]);
        const float high = view.Max()[axis] - (content.Max()[axis] + pMove[axis]);
        if (axis ? Vertical : Horizontal) {
            // What does not fit lies at its start: left, or top.
            const bool lowFirst = axis == 0;
            offset[axis] = lowFirst && low < -Tolerance ? low : high > Tolerance ? high : low < -Tolerance ? low : 0;
        }
    }
    return offset;
}

// An axis that is switched off keeps its place, so callers may pass both. Needs content.
void ScrollArea::SetContentAnchoredPosition(glm::vec2 pPosition) {
    const glm::vec2 now = Place();
    pPosition = {Horizontal ? pPosition.x : now.x, Vertical ? pPosition.y : now.y};
    if (!IsSame(pPosition, now)) {
        Content->Rect()->SetAnchoredPosition(pPosition);
    }
}

// With a window from 0 to 100 and content from -50 to 250, 200 are hidden, 50 of them before the
// window: 0.25. Content pulled past an end gives values outside 0 to 1.
float ScrollArea::NormalizedPosition(int pAxis) const {
    const auto [view, content] = GetBounds();
    const float hidden = content.Size[pAxis] - view.Size[pAxis];
    if (hidden <= 1e-6f * std::max(content.Size[pAxis], view.Size[pAxis])) {
        return view.Min[pAxis] > content.Min[pAxis] ? 1 : 0;
    }
    return (view.Min[pAxis] - content.Min[pAxis]) / hidden;
}

void ScrollArea::SetNormalizedPosition(int pAxis, float pPosition) {
    if (!Content) {
        return;
    }
    const auto [view, content] = GetBounds();
    const float hidden = content.Size[pAxis] - view.Size[pAxis];
    // In the same example 0.5 wants the content to begin at -100, so it goes by -50. This also
    // moves an axis that is switched off.
    const float way = view.Min[pAxis] - pPosition * hidden - content.Min[pAxis];
    if (std::abs(way) > 0.01f) {
        glm::vec2 place = Place();
        place[pAxis] += way;
        Content->Rect()->SetAnchoredPosition(place);
        Velocity[pAxis] = 0;
    }
}

void ScrollArea::SetNormalizedPosition(const glm::vec2& pPosition) {
    SetNormalizedPosition(0, pPosition.x);
    SetNormalizedPosition(1, pPosition.y);
}

// ---- The finger

bool ScrollArea::OnPointerDown(PointerEvent&) {
    StopMovement();
    return false;
}

bool ScrollArea::OnBeginDrag(PointerEvent& pPointer) {
    // The longer way decides, and a tie counts as vertical: 12 across and 5 up needs Horizontal.
    const glm::vec2 way = glm::abs(pPointer.Position - pPointer.PressPosition);
    if (!IsActive() || !(way.x > way.y ? Horizontal : Vertical)) {
        return false;  // for whoever is above
    }
    mDragging = true;
    mPointerStart = pPointer.BeforeMoving().In(Window());
    mContentStart = Place();
    return true;
}

void ScrollArea::OnDrag(PointerEvent& pPointer) {
    if (!IsActive() || !mDragging) {
        return;
    }
    // Counted from the start of the drag, so that the corrections below do not add up from event
    // to event.
    glm::vec2 place = mContentStart + pPointer.In(Window()) - mPointerStart;
    const glm::vec2 offset = CalculateOffset(place - Place());
    place += offset;
    if (Movement == MovementType::Elastic) {
        const glm::vec2 view = Window().Rect()->Rect().Size;
        // Pulled 50 past the end of a window of 100, the content gets about 21.6 of the offset
        // back and stands that far out.
        place -= glm::vec2(RubberBand(offset.x, view.x), RubberBand(offset.y, view.y));
    }
    SetContentAnchoredPosition(place);
}

bool ScrollArea::OnScroll(PointerEvent& pPointer) {
    if (!IsActive() || !(Horizontal || Vertical)) {
        return false;
    }
    constexpr float Line = 60;
    const float way = -pPointer.Wheel * Line * ScrollSensitivity;
    glm::vec2 place = Place() + (Vertical ? glm::vec2(0, way) : glm::vec2(way, 0));
    // Elastic content may go too far here; MoveFreely brings it back.
    if (Movement == MovementType::Clamped) {
        place += CalculateOffset(place - Place());
    }
    SetContentAnchoredPosition(place);
    mWheeled = true;
    return true;
}

// ---- By itself

void ScrollArea::MoveFreely(const glm::vec2& pOffset, float pSeconds) {
    glm::vec2 place = Place();
    for (const int axis : {0, 1}) {
        if (Movement == MovementType::Elastic && pOffset[axis] != 0) {
            double speed = Velocity[axis];
            // The way back takes its time after the wheel.
            const float time = mWheeled ? Elasticity * 3 : Elasticity;
            place[axis] =
                static_cast<float>(SmoothDamp(place[axis], place[axis] + pOffset[axis], speed, time, pSeconds));
            Velocity[axis] = std::abs(speed) < 1 ? 0 : static_cast<float>(speed);
        } else if (Inertia) {
            // A power of the time, so the speed does not depend on the frame rate: at 0.135, 1000
            // becomes 135 after a second, in one step or in many.
            Velocity[axis] *= std::pow(DecelerationRate, pSeconds);
            Velocity[axis] = std::abs(Velocity[axis]) < mStopSpeed ? 0 : Velocity[axis];
            place[axis] += Velocity[axis] * pSeconds;
        } else {
            Velocity[axis] = 0;
        }
    }
    if (Movement == MovementType::Clamped) {
        place += CalculateOffset(place - Place());
    }
    SetContentAnchoredPosition(place);
}

void ScrollArea::OnLateUpdate() {
    const float seconds = Clock::UnscaledDeltaTime();
    if (!Content || !Content->Rect()) {
        return;
    }
    const glm::vec2 offset = CalculateOffset(glm::vec2(0));
    // MovesByItself comes first so that it is asked in every frame that has content, even during a
    // drag or at rest.
    if (!MovesByItself(offset) && !mDragging && seconds > 0 && (offset != glm::vec2(0) || Velocity != glm::vec2(0))) {
        MoveFreely(offset, seconds);
    }
    if (mDragging && Inertia && seconds > 0) {
        // Needs the old mBefore, so it comes before the update below. A frame of 0.02 seconds
        // counts for a fifth, one of 0.1 or more replaces the speed. While the finger rests, the
        // speed fades.
        Velocity = glm::mix(Velocity, (Place() - mBefore) / seconds, std::min(seconds * 10, 1.0f));
    }
    const Bounds bounds = GetBounds();
    const bool isSame = IsSame(mBefore, Place()) && IsSame(bounds.View.Min, mBoundsBefore.View.Min) &&
                        IsSame(bounds.View.Size, mBoundsBefore.View.Size) &&
                        IsSame(bounds.Content.Min, mBoundsBefore.Content.Min) &&
                        IsSame(bounds.Content.Size, mBoundsBefore.Content.Size);
    if (!isSame) {
        // Stored before anyone is told, so that a move made by a listener is found as a change in
        // the next frame.
        mBefore = Place();
        mBoundsBefore = bounds;
        mWheeled = false;
        UpdateBars(offset);
        OnValueChanged(NormalizedPosition());
        OnMoved();
    }
}

void ScrollArea::OnEnable() {
    ListenToBars(true);
    // Has the next OnLateUpdate find a change, which brings the bars up to date.
    mBoundsBefore = {};
}

void ScrollArea::OnDisable() {
    ListenToBars(false);
    mDragging = mWheeled = false;
    StopMovement();
}

void ScrollArea::Describe(Fields& pFields) {
    pFields("content", Content);
    pFields("horizontal", Horizontal);
    pFields("vertical", Vertical);
    pFields("inertia", Inertia);
    DescribeScrolling(pFields, "movement");
}

void ScrollArea::DescribeScrolling(Fields& pFields, std::string_view pMovementName) {
    pFields("viewport", Viewport);
    pFields(pMovementName, Movement);
    pFields("elasticity", Elasticity);
    pFields("decelerationRate", DecelerationRate);
    pFields("scrollSensitivity", ScrollSensitivity);
    pFields("horizontalScrollbar", HorizontalBar);
    pFields("verticalScrollbar", VerticalBar);
    pFields.MayBeEmpty(Viewport);
}

void ScrollArea::Bar::Describe(Fields& pFields) {
    pFields("scrollbar", Scrollbar);
    pFields("visibility", Visibility);
    pFields("spacing", Spacing);
}

// ---- Bars

void ScrollArea::ListenToBars(bool pListens) {
    for (const int axis : {0, 1}) {
        if (Scrollbar* bar = (axis ? VerticalBar : HorizontalBar).Scrollbar.Get()) {
            // Removed before adding, so that repeated calls leave one listener on a bar. The
            // listener holds this object, which is why OnDisable takes it off.
            bar->Changed.Remove(std::exchange(mBarListeners[axis], 0));
            if (pListens) {
                mBarListeners[axis] =
                    bar->Changed.Add([this, axis](float pPosition) { SetNormalizedPosition(axis, pPosition); });
            }
        }
    }
}

void ScrollArea::SetScrollbar(Bar ScrollArea::*pBar, Scrollbar* pScrollbar) {
    // The old bar is reached through its handle, so its listener must go before the handle
    // changes.
    ListenToBars(false);
    (this->*pBar).Scrollbar = pScrollbar;
    ListenToBars(Live());
    mBoundsBefore = {};  // it shows the place at once
}

bool ScrollArea::IsScrollingNeeded(int pAxis) const {
    const auto [view, content] = GetBounds();
    return content.Size[pAxis] > view.Size[pAxis] + 0.01f;
}

void ScrollArea::UpdateBars(const glm::vec2& pOffset) {
    const auto [view, content] = GetBounds();
    for (const int axis : {0, 1}) {
        const Bar& bar = axis ? VerticalBar : HorizontalBar;
        if (bar.Scrollbar) {
            const float length = content.Size[axis];
            // With 100 of 400 in view the knob takes 0.25 of the bar; pulled 20 past the end, it
            // shrinks to 0.2.
            bar.Scrollbar->Show(NormalizedPosition(axis),
                                length > 0 ? (view.Size[axis] - std::abs(pOffset[axis])) / length : 1);
            const bool isPermanent = bar.Visibility == ScrollbarVisibility::Permanent;
            bar.Scrollbar->Owner().SetActive(isPermanent ? (axis ? Vertical : Horizontal) : IsScrollingNeeded(axis));
        }
    }
}

}  // namespace Engine
