/*
 * Plays the obstacles and targets of the cleaning game and feeds the vacuum shader. The parts talk
 * through the global event service: the view reports a touched collider, the obstacle that owns it
 * moves away and says so, and a target that has lost all its obstacles is collected after a delay.
 * A reset event brings obstacles and targets back for another round. The vacuum effect stands
 * apart from these events and is driven directly by the view.
 */
#include "minigames/cleanup/CleanupParts.h"

#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/QsDebug.h"
#include "ids/SoundIds.h"

using Engine::Animator;
using Engine::Handle;
using ZelFramework::Value;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::CleanupMiniGame {
namespace {

void Unsubscribe(const void* pTarget) {
    // OnStart needs the service, but destroying an object also works when it is already gone.
    if (ZelDriver::GlobalEventSvc) {
        ZelDriver::GlobalEventSvc->UnsubscribeByTarget(pTarget);
    }
}

}  // namespace

// ---- What lies in the way

void CleanupObstacleController::OnStart() {
    mCollider = Owner().Get<Engine::Collider>();
    ZelDriver::GlobalEventSvc->Subscribe<&CleanupObstacleController::OnBeTrigger>(CleanupEvent::ToolsTriggerObstacle,
                                                                                  *this);
    ZelDriver::GlobalEventSvc->Subscribe<&CleanupObstacleController::OnReset>(CleanupEvent::ResetCleanupLevel, *this);
}
void CleanupObstacleController::OnDestroy() {
    Unsubscribe(this);
}

void CleanupObstacleController::Play(const std::string& pState) const {
    if (auto* animator = Owner().GetInChildren<Animator>()) {
        animator->Play(pState);
    } else {
        ZelFramework::QsDebug::LogError("未找到动画播放器 " + Owner().Name, "Log");
    }
}

void CleanupObstacleController::OnBeTrigger(int, const Value& pCollider, const Value&) {
    const auto collider = pCollider.Or(Handle<Engine::Collider>());
    // The event reaches every subscribed obstacle, so each one compares the collider with its own.
    // The view publishes again on each frame in which its ray hits, and the flag lets only the
    // first one through until a reset.
    if (mHasTriggered || !collider || collider.Get() != mCollider.Get()) {
        return;
    }
    mHasTriggered = true;
    Play(moveAwayAnim);
    // With its collider off, the obstacle no longer catches the view's ray; OnReset turns it on
    // again.
    mCollider->SetEnabled(false);
    ZelDriver::GlobalEventSvc->Publish(CleanupEvent::ObstacleMoveAway, Handle<CleanupObstacleController>(this));
    MiniGames::Vibrate(VibrateType::VibrateCleanDust);
    ZelFramework::QsDebug::Log("障碍物" + Owner().Name + "已移开 ", "Log");
}

void CleanupObstacleController::OnReset(int, const Value&, const Value&) {
    // Obstacles that never moved are left alone, so their animation does not start over.
    if (std::exchange(mHasTriggered, false)) {
        mCollider->SetEnabled(true);
        Play(resetAnim);
    }
}

// ---- What lies below

void CleanupTargetController::OnStart() {
    ZelDriver::GlobalEventSvc->Subscribe<&CleanupTargetController::OnObstacleMoveAway>(CleanupEvent::ObstacleMoveAway,
                                                                                       *this);
    ZelDriver::GlobalEventSvc->Subscribe<&CleanupTargetController::OnReset>(CleanupEvent::ResetCleanupLevel, *this);
}
void CleanupTargetController::OnDestroy() {
    // The delayed call holds a bare this, so it must not outlive the component.
    mCollecting.Kill();
    Unsubscribe(this);
}

void CleanupTargetController::OnObstacleMoveAway(int, const Value& pObstacle, const Value&) {
    const auto obstacle = pObstacle.Or(Handle<CleanupObstacleController>());
    const auto isIt = [&](const auto& pRelated) { return obstacle && pRelated.Get() == obstacle.Get(); };
    // An obstacle is counted only if it is related, and it reports once per round. With three
    // related ones, the third report makes mMoved 3 and starts the delay. The list must therefore
    // name each obstacle once: a double or empty entry would keep the count from ever reaching its
    // size. With an empty list nothing is collected.
    if (std::ranges::any_of(relatedObstacles, isIt) && ++mMoved == relatedObstacles.size()) {
        mCollecting = Engine::Tweens::DelayedCall(collectDelay, [this] { Collect(); }).SetTarget(&Owner());
    }
}

void CleanupTargetController::Collect() {
    // An empty collectAnim skips both animation and sound, but the event below is still published.
    if (auto* animator = collectAnim.empty() ? nullptr : Owner().Get<Animator>()) {
        animator->Play(collectAnim);
        MiniGames::PlaySound(Sound::CleanVoiceUhoh_01);
    }
    ZelDriver::GlobalEventSvc->Publish(CleanupEvent::CollectTartget, Handle<CleanupTargetController>(this));
    ZelFramework::QsDebug::Log("物体" + Owner().Name + "已收集", "Log");
}

void CleanupTargetController::OnReset(int, const Value&, const Value&) {
    mMoved = 0;
    // A collection still waiting from the last round would otherwise go off after the reset.
    mCollecting.Kill();
    if (auto* animator = collectAnim.empty() ? nullptr : Owner().Get<Animator>()) {
        animator->Play(resetAnim);
    }
}

// ---- The air around the tool

void SimpleVacuumEffect::UpdateShader(const glm::vec3& pPoint) const {
    // The properties are global, so an inactive effect must not write them. Activate itself sends
    // nothing; the values arrive with the next call from CleanupSceneView::Clean.
    if (mActive) {
        Engine::Properties& values = Engine::Properties::Global();
        values.Set("_VacuumPosition", glm::vec4(pPoint, 0));
        values.Set("_VacuumRadius", radius);
        values.Set("_VacuumStrength", strength);
        values.Set("_VacuumFalloff", falloff);
    }
}

void SimpleVacuumEffect::Activate() {
    mActive = true;
    Tell(" 已激活");
}

void SimpleVacuumEffect::Deactivate() {
    mActive = false;
    // The shader keeps the last values it was given, so the strength has to be set to 0 to end the
    // effect.
    Engine::Properties::Global().Set("_VacuumStrength", 0.0f);
    Tell(" 已停用");
}

void SimpleVacuumEffect::Tell(const char* pWhat) const {
    if (showDebugInfo) {
        ZelFramework::QsDebug::Log("[SimpleVacuumEffect] " + Owner().Name + pWhat, "Log");
    }
}

}  // namespace Tolvar::CleanupMiniGame
