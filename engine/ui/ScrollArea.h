#pragma once

#include "engine/ui/Scrolling.h"

namespace Engine {

enum class MovementType { Unrestricted, Elastic, Clamped };
enum class ScrollbarVisibility { Permanent, AutoHide, AutoHideAndExpandViewport };

/// Content that a finger moves behind a window, with scroll bars: it goes on with its speed, and it keeps covering the
/// window as its movement says.
class ScrollArea : public Component, public PointerHandler {
public:
    struct Bar {
        Handle<Engine::Scrollbar> Scrollbar;
        ScrollbarVisibility Visibility = ScrollbarVisibility::Permanent;
        float Spacing = 0;  ///< to the window that makes room for it
        void Describe(Fields& pFields);
    };

    Handle<SceneObject> Viewport;  ///< the object itself when null
    Handle<SceneObject> Content;
    bool Horizontal = false;
    bool Vertical = false;
    MovementType Movement = MovementType::Elastic;
    float Elasticity = 0.1f;  ///< seconds that it takes to spring back
    bool Inertia = true;
    float DecelerationRate = 0.135f;  ///< part of the speed left after a second
    float ScrollSensitivity = 1;
    Bar HorizontalBar, VerticalBar;
    glm::vec2 Velocity = glm::vec2(0);
    /// Told the position whenever the window, the content or its place has changed.
    Signal<glm::vec2> OnValueChanged;

    void SetScrollbar(Bar ScrollArea::*pBar, Scrollbar* pScrollbar);

    void StopMovement() { Velocity = glm::vec2(0); }
    bool IsActive() const { return Live() && Content; }
    bool IsDragging() const { return mDragging; }

    /// 0 to 1 from the left and from the bottom.
    glm::vec2 NormalizedPosition() const { return {NormalizedPosition(0), NormalizedPosition(1)}; }
    float NormalizedPosition(int pAxis) const;
    void SetNormalizedPosition(const glm::vec2& pPosition);
    void SetNormalizedPosition(int pAxis, float pPosition);

    bool OnPointerDown(PointerEvent&) override;
    bool OnBeginDrag(PointerEvent& pPointer) override;
    void OnDrag(PointerEvent& pPointer) override;
    void OnEndDrag(PointerEvent&) override { mDragging = false; }
    bool OnScroll(PointerEvent& pPointer) override;
    void OnEnable() override;
    void OnLateUpdate() override;
    void OnDisable() override;
    void Describe(Fields& pFields) override;

protected:
    /// The window and the content, the latter at least as large, both in the window's space.
    struct Bounds {
        Rectangle View, Content;
        bool operator==(const Bounds&) const = default;
    };
    Bounds GetBounds() const;
    SceneObject& Window() const { return Viewport ? *Viewport : Owner(); }
    glm::vec2 Place() const { return Content->Rect()->AnchoredPosition(); }
    void SetContentAnchoredPosition(glm::vec2 pPosition);
    /// How far the content would have to go to cover the window again, after a move.
    glm::vec2 CalculateOffset(const glm::vec2& pMove) const;
    bool IsScrollingNeeded(int pAxis) const;

    /// Whether a derived class moves the content in this frame, in place of inertia and springs.
    virtual bool MovesByItself(const glm::vec2& /*pOffset*/) { return false; }
    /// Something has changed since the last frame.
    virtual void OnMoved() {}
    /// All but the content, the axes and the inertia, which derived classes name in their own ways.
    void DescribeScrolling(Fields& pFields, std::string_view pMovementName);

    float mStopSpeed = 1;

private:
    void MoveFreely(const glm::vec2& pOffset, float pSeconds);
    void UpdateBars(const glm::vec2& pOffset);
    void ListenToBars(bool pListens);

    bool mDragging = false;
    bool mWheeled = false;  // since the last change was told
    glm::vec2 mPointerStart = glm::vec2(0);
    glm::vec2 mContentStart = glm::vec2(0);
    glm::vec2 mBefore = glm::vec2(0);
    Bounds mBoundsBefore;
    int mBarListeners[2] = {};
};

}  // namespace Engine
