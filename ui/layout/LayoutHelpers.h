#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/Templates.h"

namespace Tolvar {

/// Shrinks two columns of buttons at the sides of the screen, so that so many of them end above a node further down.
class HallActivityColumnAdapter : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> bottomLimit;
    // The columns have a LayoutGroup each, which begins at the top.
    Engine::Handle<Engine::SceneObject> leftColumn;
    Engine::Handle<Engine::SceneObject> rightColumn;
    float slotHeight = 100;
    int virtualSlotCount = 6;
    float maxScale = 1;
    float bottomPadding = 0;

    void RefreshLayout();
    float CurrentScale() const { return mCurrentScale; }

    void Describe(Engine::Fields& pFields) override;
    void OnEnable() override { RefreshLayout(); }
    void OnRectChanged() override;

private:
    float CalculateColumnScale(const Engine::SceneObject& pColumn) const;
    void ReportWarning(std::string pText);

    std::string mLastWarning;
    float mCurrentScale = 1;
};

/// Keeps its object at the height of another, which it must begin at.
class UIPosAdapter : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> targetUI;
    void SetTargetUI(Engine::SceneObject* pTarget) { targetUI = pTarget; }

    OVERRIDE_FIELDS(targetUI)
    void OnUpdate() override;
};

/// Takes over another object's place or rotation in the world, without the axes that are locked; with no lock it leaves
/// the one or the other alone.
class LockCoordinate : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> Target;
    bool LockRotationX = false, LockRotationY = false, LockRotationZ = false;
    bool LockPosX = false, LockPosY = false, LockPosZ = false;

    OVERRIDE_FIELDS(Target, LockRotationX, LockRotationY, LockRotationZ, LockPosX, LockPosY, LockPosZ)
    void OnLateUpdate() override;

private:
    glm::vec3 mRotation = glm::vec3(0);
    glm::vec3 mPos = glm::vec3(0);
};

}  // namespace Tolvar
