#pragma once

#include "engine/ui/Canvas.h"

#include <vector>

namespace Engine {

/// A finger or the mouse over the interface. Places are pixels of the screen.
struct PointerEvent {
    int Finger = 0;
    glm::vec2 Position = glm::vec2(0);
    glm::vec2 PressPosition = glm::vec2(0);
    glm::vec2 Delta = glm::vec2(0);
    Engine::Camera* Camera = nullptr;  ///< that sees what was pressed
    Handle<SceneObject> Target;        ///< what lies under it, or was pressed
    bool Dragging = false;
    float Wheel = 0;

    /// Where the pointer is in an object's own space.
    glm::vec2 In(const SceneObject& pObject) const;
    /// The same before its last movement. What is dragged counts from there: a quick flick is over in one or two.
    PointerEvent BeforeMoving() const;
};

/// A component that answers to pointers. An event goes from the object that was touched upwards, to all components of
/// each, until somebody takes it by returning true. Who took the press gets Up and, when the pointer is still over it
/// and nobody else has begun to drag, Click; who took BeginDrag gets Drag and EndDrag.
class PointerHandler {
public:
    virtual bool OnPointerDown(PointerEvent&) { return false; }
    virtual void OnPointerUp(PointerEvent&) {}
    virtual void OnPointerClick(PointerEvent&) {}
    virtual bool OnBeginDrag(PointerEvent&) { return false; }
    virtual void OnDrag(PointerEvent&) {}
    virtual void OnEndDrag(PointerEvent&) {}
    virtual bool OnDrop(PointerEvent&) { return false; }
    virtual bool OnScroll(PointerEvent&) { return false; }
    /// The mouse, or a finger that is down, comes over it: told to every object on the way up.
    virtual void OnPointerEnter(PointerEvent&) {}
    virtual void OnPointerExit(PointerEvent&) {}
    /// The object that keys go to: told in every frame, and of Enter, Escape and the arrows.
    virtual void OnSelect() {}
    virtual void OnDeselect() {}
    virtual void OnUpdateSelected() {}
    virtual void OnSubmit() {}
    virtual void OnCancel() {}
    virtual void OnMove(const glm::vec2& /*pWay*/) {}

protected:
    ~PointerHandler() = default;
};

/// A component that lets some touches through its object and what is below.
class RaycastFilter {
public:
    virtual bool Accepts(const glm::vec2& pScreenPoint, const Camera& pCamera) const = 0;

protected:
    ~RaycastFilter() = default;
};

/// Brings touches to the interface. A scene needs one.
class EventSystem : public Component {
public:
    struct Hit {
        Engine::Graphic* Graphic;
        Engine::Canvas* Canvas;
        Engine::Camera* Camera;
    };
    /// Everything that takes touches at a place of the screen, the topmost first.
    static std::vector<Hit> Raycast(const glm::vec2& pScreenPoint);
    static bool IsOverUi(const glm::vec2& pScreenPoint) { return !Raycast(pScreenPoint).empty(); }

    static SceneObject* Selected();
    static void Select(SceneObject* pObject);

    void OnUpdate() override;
    void OnDisable() override;

private:
    struct Press {
        PointerEvent Event;
        Handle<SceneObject> Pressed;
        Handle<SceneObject> Dragged;
        std::vector<Handle<SceneObject>> Entered;
        bool Clickable = true;
    };

    static void TellKeys();
    void Down(Press& pPress);
    void Move(Press& pPress);
    void Up(Press& pPress, bool pCanceled);
    static void Enter(Press& pPress, SceneObject* pTarget);

    std::vector<Press> mPresses;
    Press mMouse;
};

}  // namespace Engine
