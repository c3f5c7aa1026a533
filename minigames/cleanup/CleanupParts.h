#pragma once

#include "minigames/cleanup/CleanupSceneView.h"

namespace Tolvar::CleanupMiniGame {

/// Lies on the thing, and moves away when the tool comes over it.
class CleanupObstacleController : public Engine::Component {
public:
    std::string moveAwayAnim = "MoveAway", resetAnim = "Idle";

    OVERRIDE_FIELDS(moveAwayAnim, resetAnim)
    void OnStart() override;
    void OnDestroy() override;

    void OnBeTrigger(int pEvent, const ZelFramework::Value& pCollider, const ZelFramework::Value&);
    void OnReset(int pEvent, const ZelFramework::Value&, const ZelFramework::Value&);

private:
    void Play(const std::string& pState) const;

    Engine::Handle<Engine::Collider> mCollider;
    bool mHasTriggered = false;
};

/// Is collected a moment after everything that lies on it has moved away.
class CleanupTargetController : public Engine::Component {
public:
    std::string collectAnim = "MoveAway", resetAnim = "Idle";
    float collectDelay = 1;
    std::vector<Engine::Handle<CleanupObstacleController>> relatedObstacles;

    OVERRIDE_FIELDS(collectAnim, resetAnim, collectDelay, relatedObstacles)
    void OnStart() override;
    void OnDestroy() override;

    void OnObstacleMoveAway(int pEvent, const ZelFramework::Value& pObstacle, const ZelFramework::Value&);
    void OnReset(int pEvent, const ZelFramework::Value&, const ZelFramework::Value&);

private:
    void Collect();

    size_t mMoved = 0;
    Engine::Tween mCollecting;
};

/// Tells the shader of dirty things where the tool sucks.
class SimpleVacuumEffect : public Engine::Component {
public:
    float radius = 1, strength = 0.5f, falloff = 2;
    bool autoActivate = true;  ///< whenever it is enabled
    bool showDebugInfo = false;

    void Activate();
    void Deactivate();
    void Toggle() { mActive ? Deactivate() : Activate(); }
    void UpdateShader(const glm::vec3& pPoint) const;

    OVERRIDE_FIELDS(radius, strength, falloff, autoActivate, showDebugInfo)
    void OnEnable() override {
        if (autoActivate) {
            Activate();
        }
    }
    void OnDisable() override { Deactivate(); }

private:
    void Tell(const char* pWhat) const;

    bool mActive = false;
};

}  // namespace Tolvar::CleanupMiniGame
