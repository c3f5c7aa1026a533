/*
 * Polls the pointer on each update and turns presses, releases and drags into events for the
 * panel. OnStart() can close the gates of the panel's UIEventOwner, so that its callbacks hear
 * from here and not from touches as well; OnDestroy() puts the gates back. A press or release runs
 * from OnUpdate() through Trigger(), Deliver() and Execute(), after either a test of areas and
 * rectangle or a raycast that can add objects below. Held movement goes to the drag listeners.
 */
#include "ui/events/NonModelClickCheckHandler.h"

#include "engine/async/Wait.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

#include <glm/geometric.hpp>

#include <algorithm>

using Engine::EventSystem;
using Engine::Input;
using Engine::PointerEvent;
using Engine::SceneObject;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {
namespace {

constexpr const char* CameraDragTag = "AllowCameraDragUI";
constexpr float DragPixels = 2;
constexpr UIEventOwner::Kind Gated[] = {UIEventOwner::PointerDown, UIEventOwner::Click, UIEventOwner::PointerUp};

PointerEvent EventAt(const glm::vec2& pPoint) {
    PointerEvent event;
    event.Position = event.PressPosition = pPoint;
    return event;
}

}  // namespace

std::vector<std::string> NonModelTypeConfig::GetTypeList() {
    // Loaded at the first call and kept from then on, a failed load included: the list then stays
    // empty and Check() logs an error for each type it is given.
    static const auto sConfig = ZelDriver::GlobalResSvc->LoadAsset<NonModelTypeConfig>("NonModelTypeConfig");
    return sConfig ? sConfig->Types : std::vector<std::string>();
}

void NonModelTypeConfig::Check(const std::string& pType) {
    const std::vector<std::string> types = GetTypeList();
    if (std::ranges::find(types, pType) == types.end()) {
        Engine::Log::Error("NonModelTypeConfig has no type " + pType);
    }
}

void NonModelClickResponseItem::OnWake() {
    std::ranges::for_each(Types, &NonModelTypeConfig::Check);
}

bool NonModelClickResponseItem::ContainsType(const std::string& pType) const {
    return std::ranges::find(Types, pType) != Types.end();
}

void NonModelClickCheckHandler::OnStart() {
    if (!CurNonModelType.empty()) {
        NonModelTypeConfig::Check(CurNonModelType);
    }
    if (allowDragCamera) {
        SetCameraDragTag(true);
    }
    if (auto* owner = Owner().Get<UIEventOwner>()) {
        for (const UIEventOwner::Kind kind : Gated) {
            // Saves the old setting before changing it, for OnDestroy(). With
            // onlyThisComponentTriggerEvent off, an open gate stays open: touches go on telling
            // the owner, and UIEventOwner::Execute() does nothing, so no event is told twice.
            bool& gate = owner->GateOf(kind).isAutoExecuteEvent;
            mAutoExecute[kind] = gate;
            gate = gate && !onlyThisComponentTriggerEvent;
        }
    }
    const auto* canvas = dynamicModifyOrderLimitOnRunning ? Owner().GetInParents<Engine::Canvas>() : nullptr;
    if (canvas) {
        // The limits can only fall: 0 and 50 under a canvas of order 10 become 0 and 10.
        orderLowLimit = std::min(orderLowLimit, canvas->Order);
        orderHighLimit = std::min(orderHighLimit, canvas->Order);
    }
}

void NonModelClickCheckHandler::OnUpdate() {
    if (dynamicUpdateCanBeDragTag) {
        UpdateCameraDragTag();
    }
    if (Input::ButtonDown()) {
        Trigger(EClickType::Down);
    } else if (Input::ButtonUp()) {
        mLastPosition.reset();
        // The exchange stands first so that a release ends the drag even where
        // dragNoTriggerClickUp is off.
        const bool isClick = !std::exchange(mIsDrag, false) || !dragNoTriggerClickUp;
        if (isClick && !Input::IsTouchCanceled()) {
            Trigger(EClickType::Up);
        }
    } else if (Input::ButtonHeld()) {
        if (mIsDrag) {
            TellDrag();
        } else {
            const glm::vec2 now = Input::Pointer();
            // Measured between two held updates, not from the press: going from x = 100 to 101 is
            // no drag, from 101 to 104 is one, as 3 exceeds 2. The first held update has no
            // earlier position and just stores its own.
            mIsDrag = mLastPosition && glm::distance(*mLastPosition, now) > DragPixels;
            mLastPosition = now;
        }
    }
}

void NonModelClickCheckHandler::Trigger(EClickType pType) {
    if (nonModelType == NonModelType::ConsiderRaycast2Execute) {
        TriggerByRaycast(pType);
    } else if (CheckScreenPointIsInEnableArea(Owner(), Input::Pointer())) {
        Deliver(Owner(), pType, false);
    }
}

void NonModelClickCheckHandler::TriggerByRaycast(EClickType pType) {
    const std::vector<EventSystem::Hit> hits = EventSystem::Raycast(Input::Pointer());
    if (hits.empty() || &hits.front().Graphic->Owner() != &Owner()) {
        return;
    }
    std::vector<Engine::Handle<SceneObject>> targets;  // what the first ones do may destroy the others
    for (const EventSystem::Hit& hit : hits) {
        SceneObject& object = hit.Graphic->Owner();
        // triggerLowOrderUINum is a switch here, not a count: 1 and 5 let the same objects
        // through, 0 leaves just the panel.
        if (&object == &Owner() || (triggerLowSortUIEvent && triggerLowOrderUINum >= 1 && Qualifies(hit))) {
            targets.emplace_back(&object);
        }
    }
    const Engine::Handle<NonModelClickCheckHandler> self = this;
    // Each handle is read when its turn comes, so a target destroyed by an earlier callback is
    // null by then. The panel itself may go the same way, and Deliver() needs its members.
    for (SceneObject* target : targets) {
        if (self && target) {
            Deliver(*target, pType, target != &Owner());
        }
    }
}

// Both limits are included: with 0 and 10, order 10 passes and 11 does not. An object without a
// canvas counts as order 0. Any text but "Order" selects the test by type.
bool NonModelClickCheckHandler::Qualifies(const EventSystem::Hit& pHit) const {
    if (triggerLowOrderUIType == "Order") {
        const auto* canvas = pHit.Graphic->Owner().GetInParents<Engine::Canvas>();
        const int order = canvas ? canvas->Order : 0;
        return order >= orderLowLimit && order <= orderHighLimit;
    }
    const auto* response = pHit.Graphic->Owner().Get<NonModelClickResponseItem>();
    return response && response->ContainsType(CurNonModelType);
}

void NonModelClickCheckHandler::Deliver(SceneObject& pTarget, EClickType pType, bool pMustHandler) {
    if (delayTriggerEventTime <= 0) {
        Execute(pTarget, pType, pMustHandler);
        return;
    }
    if (mergesDelayed) {
        StopRoutine(mDelayed);
    }
    mDelayed = StartRoutine(ExecuteLater(&pTarget, pType, pMustHandler));
}

// Takes a handle because the target may be destroyed during the wait. Execute() reads the pointer,
// so the event carries the position after the delay, not that of the press.
Engine::Task<> NonModelClickCheckHandler::ExecuteLater(Engine::Handle<SceneObject> pTarget, EClickType pType,
                                                       bool pMustHandler) {
    co_await Engine::Seconds(delayTriggerEventTime);
    if (pTarget) {
        Execute(*pTarget, pType, pMustHandler);
    }
}

void NonModelClickCheckHandler::Execute(SceneObject& pTarget, EClickType pType, bool pMustHandler) {
    PointerEvent event = EventAt(Input::Pointer());
    const Engine::Handle<SceneObject> target = &pTarget;
    const auto tell = [&](UIEventOwner::Kind pKind) {
        if (auto* owner = target ? target->Get<UIEventOwner>() : nullptr) {
            // Objects below go through the gate and rest of a touch. The panel is told through
            // Execute(), since its closed gate would stop Deliver().
            pMustHandler ? owner->Deliver(pKind, event) : owner->Execute(pKind, event);
        }
    };
    if (pType == EClickType::Up) {
        tell(UIEventOwner::Click);
        tell(UIEventOwner::PointerUp);
        return;
    }
    tell(UIEventOwner::PointerDown);
    if (auto* button = target ? target->Get<Engine::Button>() : nullptr) {
        button->OnPointerClick(event);
    }
}

bool NonModelClickCheckHandler::CheckScreenPointIsInRectRange(const SceneObject& pObject,
                                                              const glm::vec2& pPoint) const {
    // The camera comes from the panel's own canvas even when pObject is a forbidden area. Without
    // a canvas the main camera serves; a canvas that gives no camera makes the test false.
    const auto* canvas = Owner().GetInParents<Engine::Canvas>();
    const Engine::Camera* camera = canvas ? canvas->SeenBy() : Engine::Camera::Main();
    if (!pObject.Rect() || !camera) {
        return false;
    }
    const auto* graphic = pObject.Get<Engine::Graphic>();
    const glm::vec2 point(pObject.ToLocal(camera->ScreenToWorld(glm::vec3(pPoint, 0))));
    return Engine::Inside(pObject.Rect()->Rect(), graphic ? graphic->RaycastPadding : glm::vec4(0)).Contains(point);
}

bool NonModelClickCheckHandler::CheckScreenPointIsInForbidAreas(const glm::vec2& pPoint) const {
    return std::ranges::any_of(forbidAreas, [&](const SceneObject* pArea) {
        return pArea && (!considerAreaActive || pArea->Active()) && CheckScreenPointIsInRectRange(*pArea, pPoint);
    });
}

// Goes by the current pointer, whatever point the caller is testing. An empty list answers before
// BuildingAtPointer is called.
bool NonModelClickCheckHandler::IsForbidBuildingAtPointer() const {
    return !forbidBuildingIds.empty() &&
           std::ranges::find(forbidBuildingIds, BuildingAtPointer()) != forbidBuildingIds.end();
}

bool NonModelClickCheckHandler::CheckScreenPointIsInEnableArea(const SceneObject& pObject,
                                                               const glm::vec2& pPoint) const {
    return !IsForbidBuildingAtPointer() && !CheckScreenPointIsInForbidAreas(pPoint) &&
           CheckScreenPointIsInRectRange(pObject, pPoint);
}

/// While the pointer presses, touches in a forbidden area go to what lies below the panel.
bool NonModelClickCheckHandler::Accepts(const glm::vec2& pScreenPoint, const Engine::Camera&) const {
    // With no button in use every point is accepted, so hovering over a forbidden area is not
    // refused.
    const bool presses = Input::ButtonDown() || Input::ButtonHeld() || Input::ButtonUp();
    return !presses || nonModelType != NonModelType::ClickMustExecute || !CheckScreenPointIsInForbidAreas(pScreenPoint);
}

bool NonModelClickCheckHandler::IsDragForbidden(const glm::vec2& pPoint) const {
    return (callDragConsiderForbidAreas && CheckScreenPointIsInForbidAreas(pPoint)) ||
           (callDragConsiderForbidBuildingIds && IsForbidBuildingAtPointer());
}

void NonModelClickCheckHandler::TellDrag() {
    const glm::vec2 point = Input::Pointer();
    // In the raycast mode a drag is told wherever the pointer is; areas, buildings and rectangle
    // bind the other mode alone.
    if (nonModelType == NonModelType::ConsiderRaycast2Execute ||
        (!IsDragForbidden(point) && CheckScreenPointIsInRectRange(Owner(), point))) {
        PointerEvent event = EventAt(point);
        mDragged(Owner(), event);
    }
}

void NonModelClickCheckHandler::UpdateCameraDragTag() {
    const glm::vec2 point = Input::Pointer();
    // In the raycast mode with allowDragCamera on, neither branch runs and the tag stays as it is.
    if (!allowDragCamera) {
        SetCameraDragTag(false);
    } else if (nonModelType == NonModelType::ClickMustExecute) {
        SetCameraDragTag(!IsDragForbidden(point) && CheckScreenPointIsInRectRange(Owner(), point));
    }
}

void NonModelClickCheckHandler::SetCameraDragTag(bool pOn) {
    if (pOn) {
        // value_or() keeps the first tag seen. A second call finds CameraDragTag on the object and
        // would otherwise save that as the one to restore.
        mOldTag = mOldTag.value_or(Owner().Tag);
        Owner().Tag = CameraDragTag;
    } else if (mOldTag) {
        Owner().Tag = *mOldTag;
    }
}

void NonModelClickCheckHandler::OnDisable() {
    // A drag cut short by disabling would otherwise still count at the next release and could hold
    // back its click.
    mIsDrag = false;
    mLastPosition.reset();
}

void NonModelClickCheckHandler::OnDestroy() {
    if (auto* owner = Owner().Get<UIEventOwner>()) {
        for (const auto& [kind, isAuto] : mAutoExecute) {
            owner->GateOf(kind).isAutoExecuteEvent = isAuto;
        }
    }
    SetCameraDragTag(false);
}

void NonModelClickCheckHandler::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(nonModelType, forbidAreas, considerAreaActive, forbidBuildingIds, callDragConsiderForbidAreas,
                callDragConsiderForbidBuildingIds, triggerLowSortUIEvent, triggerLowOrderUINum, triggerLowOrderUIType,
                orderLowLimit, orderHighLimit, dynamicModifyOrderLimitOnRunning, CurNonModelType, delayTriggerEventTime,
                mergesDelayed, dragNoTriggerClickUp, allowDragCamera, dynamicUpdateCanBeDragTag,
                onlyThisComponentTriggerEvent);
}

}  // namespace Tolvar
