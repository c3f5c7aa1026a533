#pragma once

#include "engine/scene/Templates.h"
#include "engine/ui/Pointer.h"
#include "ui/ConfigAsset.h"
#include "ui/events/UIEventOwner.h"

#include <map>

namespace Tolvar {

/// The kinds of panels that let what lies below them answer, too: whoever names another one has misspelt it.
struct NonModelTypeConfig : ConfigAsset<NonModelTypeConfig> {
    std::vector<std::string> Types;
    FIELDS(Types)

    static std::vector<std::string> GetTypeList();
    /// An error in the log for a kind that is not in the list.
    static void Check(const std::string& pType);
};

/// Says which kinds of panels above let its object answer to a press, too.
class NonModelClickResponseItem : public Engine::Component {
public:
    std::vector<std::string> Types;
    bool ContainsType(const std::string& pType) const;
    void OnWake() override;
    OVERRIDE_FIELDS(Types)
};

/// For a panel that does not keep what lies below it from being used, such as the world: it looks at the pointer itself
/// and decides whether the panel's own handlers (see UIEventOwner) are told, and whether parts below it are.
class NonModelClickCheckHandler : public Engine::Component, public Engine::RaycastFilter {
public:
    /// Told whenever the pointer is in its rectangle, or only when nothing else of the interface lies above it there.
    enum class NonModelType { ClickMustExecute, ConsiderRaycast2Execute } nonModelType = {};

    // Where it is not told:
    std::vector<Engine::Handle<Engine::SceneObject>> forbidAreas;
    bool considerAreaActive = false;  ///< areas count only while they are seen
    std::vector<int> forbidBuildingIds;
    bool callDragConsiderForbidAreas = true;  ///< nor of drags, nor may the world's camera be dragged there
    bool callDragConsiderForbidBuildingIds = true;

    /// What lies below it may be told as well: by its order, or by the kind of this panel.
    bool triggerLowSortUIEvent = false;
    int triggerLowOrderUINum = 0;                 ///< and only from 1 on
    std::string triggerLowOrderUIType = "Order";  ///< else "NonModelType"
    int orderLowLimit = 0;
    int orderHighLimit = 0;
    bool dynamicModifyOrderLimitOnRunning = false;  ///< lowers the limits to the panel's own order
    std::string CurNonModelType;

    float delayTriggerEventTime = 0;
    bool mergesDelayed = false;  ///< a new delayed event calls off the one that still waits
    bool dragNoTriggerClickUp = true;
    bool allowDragCamera = false;            ///< the world's camera can be dragged through it
    bool dynamicUpdateCanBeDragTag = false;  ///< only where the panel is told
    bool onlyThisComponentTriggerEvent = true;

    using DragCallback = std::function<void(Engine::SceneObject& pObject, Engine::PointerEvent& pPointer)>;
    int AddDragCallBackListener(DragCallback pListener) { return mDragged.Add(std::move(pListener)); }
    void RemoveDragCallBackListener(int pId) { mDragged.Remove(pId); }

    /// The building of the world under the pointer, or -1; the world fills it in.
    static inline std::function<int()> BuildingAtPointer = [] { return -1; };

    bool CheckScreenPointIsInForbidAreas(const glm::vec2& pPoint) const;
    bool IsForbidBuildingAtPointer() const;
    bool CheckScreenPointIsInRectRange(const Engine::SceneObject& pObject, const glm::vec2& pPoint) const;
    /// True in a rectangle, and where nothing forbids it.
    bool CheckScreenPointIsInEnableArea(const Engine::SceneObject& pObject, const glm::vec2& pPoint) const;

    bool Accepts(const glm::vec2& pScreenPoint, const Engine::Camera& pCamera) const override;
    void Describe(Engine::Fields& pFields) override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    enum class EClickType { Down, Up };
    void Trigger(EClickType pType);
    void TriggerByRaycast(EClickType pType);
    /// Now or later; pMustHandler as if it had been touched.
    void Deliver(Engine::SceneObject& pTarget, EClickType pType, bool pMustHandler);
    void Execute(Engine::SceneObject& pTarget, EClickType pType, bool pMustHandler);
    Engine::Task<> ExecuteLater(Engine::Handle<Engine::SceneObject> pTarget, EClickType pType, bool pMustHandler);
    bool Qualifies(const Engine::EventSystem::Hit& pHit) const;
    bool IsDragForbidden(const glm::vec2& pPoint) const;
    void TellDrag();
    void UpdateCameraDragTag();
    void SetCameraDragTag(bool pOn);

    Engine::Signal<Engine::SceneObject&, Engine::PointerEvent&> mDragged;
    std::map<UIEventOwner::Kind, bool> mAutoExecute;  // as its own handlers had it
    std::optional<std::string> mOldTag;
    int mDelayed = 0;  // the last delayed event's routine
    bool mIsDrag = false;
    std::optional<glm::vec2> mLastPosition;
};

}  // namespace Tolvar
