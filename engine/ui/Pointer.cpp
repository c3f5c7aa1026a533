/*
 * Turns touches, keys and the wheel into calls to the PointerHandler components of scene objects.
 * Raycast lists the graphics under a point, the foremost first; from there an event is either
 * offered upwards until an object takes it, or told to one object that is already known. A touch
 * lives in a Press, which Down fills, Move carries on and Up ends, while Enter keeps track of the
 * objects it is over. Keys go to the one selected object, which a press changes. Handlers may
 * destroy or disable things, so objects are held by handles and tested again between calls.
 */
#include "engine/ui/Pointer.h"

#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"

#include <glm/geometric.hpp>

#include <algorithm>

namespace Engine {
namespace {

Handle<SceneObject> sSelected;

using Taker = bool (PointerHandler::*)(PointerEvent&);

/// Calls all live handlers of an object, whatever becomes of it meanwhile. What one throws is logged.
template <class Call>
void ForEachHandler(Handle<SceneObject> pObject, Call pCall) {
    // Counted by index, with object and size tested in each round, since a handler may add or
    // remove components or destroy the object, which would break an iterator. Live is asked just
    // before each call, so one that an earlier handler has switched off is passed over.
    for (size_t i = 0; pObject && i < pObject->Components().size(); ++i) {
        Component* component = pObject->Components()[i].get();
        if (auto* handler = component->Live() ? dynamic_cast<PointerHandler*>(component) : nullptr) {
            try {
                pCall(*handler);
            } catch (...) {
                Log::CurrentException("A touch of " + component->Owner().Name, component->Owner().InstanceId());
            }
        }
    }
}

/// The object whose handler takes it, from one upwards.
SceneObject* Offer(SceneObject* pObject, Taker pEvent, PointerEvent& pPointer) {
    for (Handle<SceneObject> object = pObject; object;) {
        bool taken = false;
        // The call stands before "|| taken", so all handlers of the object hear of it, even after
        // one has taken it. Only then is it decided whether the parent is asked.
        ForEachHandler(object, [&](PointerHandler& pHandler) { taken = (pHandler.*pEvent)(pPointer) || taken; });
        if (taken) {
            return object;
        }
        object = object ? object->Parent() : nullptr;
    }
    return nullptr;
}

template <class... Args, class... Given>
void Tell(Handle<SceneObject> pObject, void (PointerHandler::*pEvent)(Args...), Given&... pGiven) {
    // The handle is a copy, so the rest of an object's handlers are still told when one of them
    // changes the selection or the press it came from.
    ForEachHandler(pObject, [&](PointerHandler& pHandler) { (pHandler.*pEvent)(pGiven...); });
}

bool IsOnOrBelow(const SceneObject* pObject, const SceneObject& pAbove) {
    return pObject && (pObject == &pAbove || pObject->IsBelow(pAbove));
}

bool PassesFilters(const SceneObject& pObject, const glm::vec2& pPoint, const Camera& pCamera) {
    // A filter also holds for what is below it: one refusal on the way up is enough.
    for (const SceneObject* object = &pObject; object; object = object->Parent()) {
        const auto* filter = object->Get<RaycastFilter>();
        if (filter && !filter->Accepts(pPoint, pCamera)) {
            return false;
        }
    }
    return true;
}

}  // namespace

glm::vec2 PointerEvent::In(const SceneObject& pObject) const {
    // Without a camera, as for a press that hit nothing, there is no way into the scene, and the
    // result is 0.
    return Camera ? glm::vec2(pObject.ToLocal(Camera->ScreenToWorld(glm::vec3(Position, 0)))) : glm::vec2(0);
}

PointerEvent PointerEvent::BeforeMoving() const {
    PointerEvent before = *this;
    before.Position -= Delta;
    return before;
}

std::vector<EventSystem::Hit> EventSystem::Raycast(const glm::vec2& pScreenPoint) {
    struct Seen {
        Engine::Canvas* Canvas;
        Engine::Camera* Camera;
    };
    std::vector<Seen> canvases;
    for (Renderer* renderer : Renderer::All()) {
        if (auto* canvas = dynamic_cast<Engine::Canvas*>(renderer); canvas && canvas->IsRoot()) {
            if (Engine::Camera* camera = canvas->SeenBy()) {
                canvases.push_back({canvas, camera});
            }
        }
    }
    // Sorted from back to front, first by the camera's depth, then by the canvas's order; equal
    // ones keep their order. After the reversal below, a hit seen by a camera of depth 1 comes
    // before those of depth 0.
    std::stable_sort(canvases.begin(), canvases.end(), [](const Seen& a, const Seen& b) {
        return a.Camera->Depth != b.Camera->Depth ? a.Camera->Depth < b.Camera->Depth
                                                  : a.Canvas->Order < b.Canvas->Order;
    });

    std::vector<Hit> hits;
    for (const Seen& seen : canvases) {
        const glm::vec3 point = seen.Camera->ScreenToWorld(glm::vec3(pScreenPoint, 0));
        // The clip is compared with the point in the world, the padded rectangle with the point in
        // the object's own coordinates, so turned or scaled objects are hit where they are seen.
        seen.Canvas->Visit([&](Graphic& pGraphic, const UiState& pState) {
            const SceneObject& object = pGraphic.Owner();
            if (pGraphic.RaycastTarget && pState.BlocksRaycasts &&
                (!pState.Clip || pState.Clip->Contains(glm::vec2(point))) &&
                Inside(object.Rect()->Rect(), pGraphic.RaycastPadding).Contains(glm::vec2(object.ToLocal(point))) &&
                PassesFilters(object, pScreenPoint, *seen.Camera)) {
                hits.push_back({&pGraphic, seen.Canvas, seen.Camera});
            }
        });
    }
    std::reverse(hits.begin(), hits.end());
    return hits;
}

SceneObject* EventSystem::Selected() {
    return sSelected;
}

void EventSystem::Select(SceneObject* pObject) {
    if (sSelected == pObject) {
        return;
    }
    // Changed before anyone is told, so a handler that asks for the selection in OnDeselect
    // already gets the new one.
    const Handle<SceneObject> before = std::exchange(sSelected, pObject);
    Tell(before, &PointerHandler::OnDeselect);
    Tell(sSelected, &PointerHandler::OnSelect);
}

void EventSystem::TellKeys() {
    // The selection is read anew for each call: if OnUpdateSelected moves it, a key pressed in the
    // same frame goes to the new object.
    Tell(sSelected, &PointerHandler::OnUpdateSelected);
    if (Input::KeyDown(Key::Enter)) {
        Tell(sSelected, &PointerHandler::OnSubmit);
    }
    if (Input::KeyDown(Key::Escape)) {
        Tell(sSelected, &PointerHandler::OnCancel);
    }
    const auto pressed = [](Key pKey) { return Input::KeyDown(pKey) ? 1.0f : 0.0f; };
    // Opposite keys cancel each other out, and two neighbouring ones give a diagonal such as (1,
    // 1).
    const glm::vec2 way(pressed(Key::Right) - pressed(Key::Left), pressed(Key::Up) - pressed(Key::Down));
    if (way != glm::vec2(0)) {
        Tell(sSelected, &PointerHandler::OnMove, way);
    }
}

void EventSystem::OnUpdate() {
    for (const Touch& touch : Input::Touches()) {
        const auto known = std::find_if(mPresses.begin(), mPresses.end(),
                                        [&](const Press& pPress) { return pPress.Event.Finger == touch.Finger; });
        // Not in the list while its handlers are told: one of them may switch this off, which ends all in the list.
        Press press;
        if (known != mPresses.end()) {
            press = std::move(*known);
            mPresses.erase(known);
            // Has to come before the position is overwritten. Move also runs for a touch that has
            // just ended, so its last step still reaches the dragged object before Up.
            press.Event.Delta = touch.Position - press.Event.Position;
            press.Event.Position = touch.Position;
            Move(press);
        } else if (touch.Phase == TouchPhase::Began) {
            press.Event.Finger = touch.Finger;
            press.Event.Position = press.Event.PressPosition = touch.Position;
            // A swipe still presses and drags, but does not click.
            press.Clickable = !touch.IsSwipe;
            Down(press);
        } else {
            // A finger without a press that did not begin now is passed over, such as one still
            // down after OnDisable has ended its press.
            continue;
        }
        // A handler has switched this off. OnDisable has ended the presses in the list, but not
        // this one, which was taken out of it, so it is cancelled here.
        if (!Live()) {
            return Up(press, true);
        }
        if (touch.Phase == TouchPhase::Ended || touch.Phase == TouchPhase::Canceled) {
            Up(press, touch.Phase == TouchPhase::Canceled);
        } else {
            mPresses.push_back(std::move(press));
        }
    }

    TellKeys();
    mMouse.Event.Position = Input::Pointer();
    mMouse.Event.Wheel = Input::Wheel();
    if (mMouse.Event.Wheel != 0) {
        const std::vector<Hit> hits = Raycast(mMouse.Event.Position);
        if (!hits.empty()) {
            mMouse.Event.Camera = hits.front().Camera;
            Offer(&hits.front().Graphic->Owner(), &PointerHandler::OnScroll, mMouse.Event);
        }
    }
}

void EventSystem::Down(Press& pPress) {
    const std::vector<Hit> hits = Raycast(pPress.Event.Position);
    if (hits.empty()) {
        // Touching nothing clears the selection. The press goes on without a target, and so cannot
        // start a drag.
        return Select(nullptr);
    }
    pPress.Event.Camera = hits.front().Camera;
    pPress.Event.Target = &hits.front().Graphic->Owner();
    // Decided when the touch begins. What is not interactable still hears of the press, but gets
    // no click.
    pPress.Clickable &= UiState::Of(*pPress.Event.Target).Interactable;
    Enter(pPress, pPress.Event.Target);
    pPress.Pressed = Offer(pPress.Event.Target, &PointerHandler::OnPointerDown, pPress.Event);
    // The selection goes to the object that took the press, which may be a parent of the one that
    // was hit; if none did, it is cleared.
    Select(pPress.Pressed);
}

void EventSystem::Move(Press& pPress) {
    PointerEvent& event = pPress.Event;
    // The distance must exceed the reach: if that is 10, going from (100, 100) to (106, 108) is
    // exactly 10 and still a tap. Dragging is set even if nobody takes the drag, so it is offered
    // just once.
    if (!event.Dragging && event.Target && glm::distance(event.Position, event.PressPosition) > Input::TapReach()) {
        event.Dragging = true;
        pPress.Dragged = Offer(event.Target, &PointerHandler::OnBeginDrag, event);
        // A list that begins to move takes the touch away from the button under it.
        if (pPress.Dragged && pPress.Dragged != pPress.Pressed && pPress.Pressed) {
            pPress.Clickable = false;
            // With Pressed now empty, Up sends neither a second OnPointerUp nor a click. An object
            // that took both the press and the drag keeps its press, and can still be clicked.
            Tell(std::exchange(pPress.Pressed, nullptr), &PointerHandler::OnPointerUp, event);
        }
    }
    if (pPress.Dragged && event.Delta != glm::vec2(0)) {
        Tell(pPress.Dragged, &PointerHandler::OnDrag, event);
    }
    if (event.Delta != glm::vec2(0)) {
        const std::vector<Hit> hits = Raycast(event.Position);
        Enter(pPress, hits.empty() ? nullptr : &hits.front().Graphic->Owner());
    }
}

void EventSystem::Up(Press& pPress, bool pCanceled) {
    const std::vector<Hit> hits = Raycast(pPress.Event.Position);
    const Handle<SceneObject> over = hits.empty() ? nullptr : &hits.front().Graphic->Owner();
    if (const Handle<SceneObject> pressed = pPress.Pressed) {
        Tell(pressed, &PointerHandler::OnPointerUp, pPress.Event);
        // Tested again, because OnPointerUp may have destroyed it. The finger may be over a child,
        // such as the text on a button, but no longer beside the pressed object.
        if (pPress.Clickable && !pCanceled && pressed && IsOnOrBelow(over, *pressed)) {
            Tell(pressed, &PointerHandler::OnPointerClick, pPress.Event);
        }
    }
    if (pPress.Dragged) {
        if (!pCanceled) {
            // The drop comes before OnEndDrag, so the receiver is told while the drag is still
            // going on. A cancelled drag gets no drop, but does get its end.
            Offer(over, &PointerHandler::OnDrop, pPress.Event);
        }
        Tell(pPress.Dragged, &PointerHandler::OnEndDrag, pPress.Event);
    }
    Enter(pPress, nullptr);
}

void EventSystem::Enter(Press& pPress, SceneObject* pTarget) {
    std::vector<Handle<SceneObject>> entered;
    for (SceneObject* object = pTarget; object; object = object->Parent()) {
        entered.push_back(object);
    }
    // Both lists hold the whole chain up to the root, and only the differences are told. Going
    // from one child to another under the same parent, the first is left and the second entered,
    // while the parent hears nothing. All exits come before the first entry.
    const std::vector<Handle<SceneObject>> before = std::exchange(pPress.Entered, entered);
    const auto has = [](const std::vector<Handle<SceneObject>>& pList, const SceneObject* pObject) {
        return std::any_of(pList.begin(), pList.end(), [&](SceneObject* pOther) { return pOther == pObject; });
    };
    for (const Handle<SceneObject>& object : before) {
        if (object && !has(entered, object)) {
            Tell(object, &PointerHandler::OnPointerExit, pPress.Event);
        }
    }
    for (const Handle<SceneObject>& object : entered) {
        if (object && !has(before, object)) {
            Tell(object, &PointerHandler::OnPointerEnter, pPress.Event);
        }
    }
}

void EventSystem::OnDisable() {
    // The list is emptied before anyone is told, so handlers that cause changes to it do not
    // disturb this loop. Each press ends as cancelled, without a click or a drop.
    for (Press& press : std::exchange(mPresses, {})) {
        Up(press, true);
    }
}

}  // namespace Engine
