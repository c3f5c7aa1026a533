/*
 * Turns touches into an aim and shots, and puts marbles on the board. Each update reads the first
 * touch, then turns the barrel, then refreshes the aim line, so that the line is drawn for the new
 * angle. Lifting the finger starts FireBurst, which empties Barrel marble by marble. Shots,
 * copies, clones and restored marbles all go through Put, which sets them up and registers them
 * with the game manager.
 */
#include "minigames/pinball/TurretController.h"

#include "engine/input/Input.h"
#include "engine/ui/Pointer.h"
#include "ids/SoundIds.h"
#include "minigames/pinball/PinBallEffectManager.h"
#include "minigames/pinball/PinBallGameManager.h"
#include "minigames/pinball/PinBallShakeController.h"

#include <cmath>

using namespace Tolvar::MiniGames;
using Engine::SceneObject;
using Engine::TouchPhase;

namespace PinBall {

void TurretController::OnUpdate() {
    HandleTouchInput();
    if (turretBarrel) {
        turretBarrel->SetLocalAngles({0, currentYRotation, 0});
    }
    UpdateAimLine();
}

void TurretController::OnDisable() {
    StopRoutines();
    // Stopping the routines can cut FireBurst off before its last line; if mFiring stayed set,
    // FirePinBall would refuse every later shot.
    mAiming = mCancelled = mFiring = false;
    HideAimLine();
}

// ---- Aiming

void TurretController::HandleTouchInput() {
    if (Engine::Input::Touches().empty()) {
        return;
    }
    const Engine::Touch& touch = Engine::Input::Touches().front();
    if (touch.Phase == TouchPhase::Began) {
        // A touch that begins over the UI never sets mAiming, so its moves and its end are ignored
        // as well.
        if (!Engine::EventSystem::IsOverUi(touch.Position)) {
            BeginAiming(touch.Position);
        }
    } else if (mAiming && touch.Phase == TouchPhase::Canceled) {
        EndAiming(true);
    } else if (mAiming && touch.Phase == TouchPhase::Ended) {
        EndAiming(false);
    } else if (mAiming) {
        CalculateAimDirection(touch.Position);
    }
}

void TurretController::BeginAiming(const glm::vec2& pScreen) {
    mAiming = true;
    mCancelled = false;
    PinBallGameManager* manager = PinBallGameManager::Instance;
    if (manager) {
        manager->OnAimStarted();
    }
    const PinBallConfig* config = PinBallGameManager::Config();
    // Drawn once per aim and not per shot, so the previewed trajectory and the marbles of the
    // burst have the same speed.
    mSpeed = config ? Chance::Range(config->minSpeed, config->maxSpeed) : Chance::Range(10.0f, 20.0f);
    CalculateAimDirection(pScreen);
}

void TurretController::CalculateAimDirection(const glm::vec2& pScreen) {
    // A cancelled aim stays cancelled until the finger is lifted; moving back out of the radius
    // does not revive it.
    if (!cam || mCancelled || !turretBarrel) {
        return;
    }
    const glm::vec3 pivot = turretBarrel->Position();
    Engine::Ray ray = cam->ScreenRay(pScreen);
    if (const PinBallShakeController* shake = PinBallShakeController::Instance) {
        ray.Origin -= shake->Offset();  // the finger aims at the board at rest
    }
    // Finds where the ray meets the level plane through the pivot: from height 10 down to 0 with a
    // slope of -0.5 that is 20 along the ray. A ray parallel to the plane gives no finite number
    // and a plane behind it none above 0; both keep the old angle.
    const float distance = (pivot.y - ray.Origin.y) / ray.Direction.y;
    if (!std::isfinite(distance) || distance <= 0) {
        return;
    }
    const glm::vec3 target = ray.Origin + ray.Direction * distance;
    const auto away = [&](const glm::vec3& pFrom) { return std::hypot(target.x - pFrom.x, target.z - pFrom.z); };
    if (away(Owner().Position()) <= cancelAimRadius) {
        mCancelled = true;
        return;
    }
    // So close to the pivot the direction means little, so the barrel stays as it is.
    if (away(pivot) <= 0.1f) {
        return;
    }
    const PinBallConfig* config = PinBallGameManager::Config();
    const float min = config ? config->minAngle : -60, max = config ? config->maxAngle : 60;
    std::optional<float> angle;
    if (aimGuide) {
        const SceneObject* parent = turretBarrel->Parent();
        AimGuideController::Aim aim = {
            pivot, parent ? parent->Rotation() : glm::quat(1, 0, 0, 0), glm::vec3(0), {0, 0, 1}, target, mSpeed};
        if (spawnPoint) {
            // Given in the barrel's own space, so that the barrel's present turn is not part of
            // it. Without a spawn point the pivot and the z axis stand in.
            aim.Muzzle = turretBarrel->ToLocal(spawnPoint->Position());
            aim.Direction = glm::inverse(turretBarrel->Rotation()) * spawnPoint->Forward();
        }
        angle = aimGuide->TryCalculateCorrectedAimAngle(aim, min, max, currentYRotation);
    }
    // 0 degrees points towards smaller z. A target 3 to the right in x and 3 lower in z gives 45;
    // one at 80 degrees is clamped to 60 under the default limits. An angle from the guide
    // replaces this one and is not clamped again.
    const float straight = glm::degrees(std::atan2(target.x - pivot.x, pivot.z - target.z));
    currentYRotation = angle.value_or(std::clamp(straight, min, max));
}

void TurretController::HideAimLine() {
    // A zero forward means that no line is shown, so the guide is cleared once and not in every
    // idle frame.
    if (aimGuide && mShownForward != glm::vec3(0)) {
        aimGuide->ClearTrajectory();
    }
    mShownForward = glm::vec3(0);  // the next aim shows it again
}

void TurretController::UpdateAimLine() {
    const PinBallGameManager* manager = PinBallGameManager::Instance;
    if (!IsAiming() || !spawnPoint || (manager && !manager->CanFire)) {
        return HideAimLine();
    }
    const glm::vec3 position = spawnPoint->Position(), forward = spawnPoint->Forward();
    // Simulates only when the muzzle has moved or turned. After hiding, mShownForward is zero and
    // thus differs from any real direction.
    if (aimGuide &&
        (glm::distance(position, mShownPosition) > 1e-5f || glm::distance(forward, mShownForward) > 1e-5f)) {
        mShownPosition = position;
        mShownForward = forward;
        aimGuide->SimulateTrajectory(position, forward, mSpeed);
    }
}

void TurretController::EndAiming(bool pCancel) {
    // Read before the flags are reset in the next line.
    const bool fires = !pCancel && !mCancelled;
    mAiming = mCancelled = false;
    if (fires) {
        // Has to come before HideAimLine, which clears the trajectory that the shot takes its
        // snapshot of.
        FirePinBall();
    }
    HideAimLine();
}

// ---- Shooting

void TurretController::FirePinBall() {
    PinBallGameManager* manager = PinBallGameManager::Instance;
    if (mFiring || !manager) {
        return;
    }
    // Checked once per burst and not per marble: with a limit of 30 and 29 on the board, a burst
    // of 5 still starts.
    if (manager->config && manager->GetActiveMarbleCount() >= manager->config->maxActiveMarbles) {
        return manager->OnMaxMarblesReached(manager->GetActiveMarbleCount());
    }
    if (!manager->CanFire) {
        return manager->OnFireBlocked();
    }
    StartRoutine(FireBurst(aimGuide ? aimGuide->GetTrajectorySnapshot() : PinBallTrajectorySnapshot()));
}

// The snapshot is taken by value, so it lives in the coroutine's frame and the pointer to it stays
// valid across the waits. The aim may change meanwhile.
Engine::Task<> TurretController::FireBurst(PinBallTrajectorySnapshot pWay) {
    // A handle instead of a pointer, because the manager can go away during a wait; the loop tests
    // it again before each marble.
    const Engine::Handle<PinBallGameManager> manager = PinBallGameManager::Instance;
    mFiring = true;
    const int count = std::max(manager->GetStageMarblesPerShot(), 1);
    const float interval = manager->config ? manager->config->burstInterval : 0;
    const float chance = GetSuperBallChance();
    Barrel.assign(static_cast<size_t>(count), PinBallType::Normal);
    if (chance > 0 && Chance::Range(0.0f, 1.0f) < chance) {
        // At most one marble of a burst is super. Marbles leave from the back, so in a burst of 5
        // index 4 flies first and index 0 last.
        Barrel[static_cast<size_t>(Chance::Range(0, count))] = PinBallType::Super;
    }
    manager->OnMarblesFired(count);
    while (manager && !Barrel.empty()) {
        const PinBallType type = Barrel.back();
        Barrel.pop_back();
        PlayTurretFireFeedback();
        if (spawnPoint) {
            SpawnMarble(type, spawnPoint->Position(), spawnPoint->Forward(), mSpeed, &pWay);
        }
        manager->DarkenNextPinBallFill();
        // Without an interval the whole burst leaves in one go.
        if (interval > 0) {
            co_await Engine::Seconds(interval);
        }
    }
    if (manager) {
        manager->ResetPinBallFill();
    }
    mFiring = false;
}

float TurretController::GetSuperBallChance() const {
    const PinBallGameManager* manager = PinBallGameManager::Instance;
    const auto rules = manager ? manager->GetStageLuckyShotRules() : std::vector<PinBallSuperChanceRule>();
    // Uses the manager unchecked, which holds because without one there are no rules to test.
    const auto fits = [&](const PinBallSuperChanceRule& pRule) {
        const int blocks = manager->GetRemainingBlockCount();
        return pRule.minBlocks <= blocks && blocks <= pRule.maxBlocks;
    };
    if (const auto found = std::ranges::find_if(rules, fits); found != rules.end()) {
        return found->chance;
    }
    // When no range fits, the rule that reaches highest decides: with rules for 1 to 10 and 11 to
    // 50, 60 blocks get the chance of the second. No rules mean 0.
    const auto last = std::ranges::max_element(rules, {}, &PinBallSuperChanceRule::maxBlocks);
    return last == rules.end() ? 0 : last->chance;
}

void TurretController::PlayTurretFireFeedback() const {
    PlaySound(Tolvar::Sound::PinballShoot);
    if (turretAnimator) {
        turretAnimator->Play("Animation_MuzzleShoot");
    }
    if (spawnPoint) {
        PinBallEffectManager::PlayEffect(turretEffectName, spawnPoint->Position(), spawnPoint->Rotation(), 0);
    }
}

SceneObject* TurretController::Put(PinBallType pType, const glm::vec3& pPosition, const glm::vec3& pDirection,
                                   float pSpeed) const {
    if (pinBallTypeObjStructs.empty()) {
        return nullptr;
    }
    // A type beyond the end of the list uses the last prefab.
    const size_t index = std::min(static_cast<size_t>(pType), pinBallTypeObjStructs.size() - 1);
    SceneObject* object = Spawn(pinBallTypeObjStructs[index], ballRoot);
    auto* marble = object ? object->Get<PinBallController>() : nullptr;
    if (!marble) {
        return nullptr;
    }
    // Kept inactive while it is placed and set up, and given its velocity only once it is active
    // again.
    object->SetActive(false);
    object->SetPosition(pPosition);
    const glm::vec3 planar(pDirection.x, 0, pDirection.z);
    // Only the part within the board plane counts. If that is shorter than 0.1, the muzzle's
    // direction takes its place, which also keeps normalize away from a zero vector.
    const glm::vec3 way = glm::length(planar) >= 0.1f ? planar
                          : spawnPoint                ? spawnPoint->Forward()
                                                      : glm::vec3(0, 0, 1);
    marble->InitPinBall(pType);
    object->SetActive(true);
    marble->rb->SetVelocity(glm::normalize(way) * pSpeed);
    if (PinBallGameManager* manager = PinBallGameManager::Instance) {
        manager->RegisterMarble(*object);
        ++manager->BallsFired;
    }
    return object;
}

void TurretController::SpawnMarble(PinBallType pType, const glm::vec3& pPosition, const glm::vec3& pDirection,
                                   float pSpeed, const PinBallTrajectorySnapshot* pWay) const {
    const SceneObject* object = Put(pType, pPosition, pDirection, pSpeed);
    if (object && pWay) {
        object->Get<PinBallController>()->StartTrajectoryFollow(*pWay);
    }
    if (object && pType == PinBallType::Super) {
        TellSuperBall();
    }
}

void TurretController::TellSuperBall() {
    if (PinBallGameManager* manager = PinBallGameManager::Instance) {
        manager->Tell(manager->OnSuperBallFired);
    }
}

SceneObject* TurretController::PutBeside(const PinBallController& pSource, PinBallType pType,
                                         const glm::vec3& pDirection) const {
    const PinBallConfig& config = *PinBallGameManager::Config();
    // The copy keeps the source's speed within the config's limits, so one made from a nearly
    // resting marble still leaves with minSpeed. The config must exist here.
    const float speed = std::clamp(glm::length(pSource.rb->Velocity()), config.minSpeed, config.maxSpeed);
    SceneObject* object = Put(pType, pSource.rb->Position(), pDirection, speed);
    if (object) {
        object->SetRotation(pSource.Owner().Rotation());
        auto& marble = *object->Get<PinBallController>();
        marble.rb->SetSpin({0, pSource.rb->Spin().y, 0});
        if (pType == PinBallType::Normal && pSource.isDyed) {
            marble.TryDyeBall(pSource.ballColorId, pSource.ballColorHex);
        }
    }
    return object;
}

SceneObject* TurretController::SpawnCopy(PinBallType pType, const PinBallController& pSource) const {
    const glm::vec3 velocity = pSource.rb->Velocity();
    // A marble that hardly moves has no usable direction, so the way it faces is taken.
    return PutBeside(pSource, pType, glm::length(velocity) > 0.1f ? velocity : pSource.Owner().Forward());
}

SceneObject* TurretController::CloneMarble(const PinBallController& pSource) const {
    SceneObject* object = PutBeside(pSource, pSource.pinBallType, pSource.rb->Velocity());
    if (object && pSource.isInvincible) {
        object->Get<PinBallController>()->SetInvincible(pSource.invincibleHueOffset, pSource.baseRadius);
    }
    // PutBeside does not announce super balls, so it is done here.
    if (object && pSource.pinBallType == PinBallType::Super) {
        TellSuperBall();
    }
    return object;
}

// ---- Saved games

std::vector<SavedMarble> TurretController::SaveBarrel() const {
    constexpr float Apart = 0.5f;
    std::vector<SavedMarble> marbles;
    // Lines up the marbles still waiting in the barrel 0.5 apart along the shot: three of them lie
    // 0, 0.5 and 1 ahead of the muzzle. Without a spawn point the list is empty.
    for (size_t i = 0; i < Barrel.size() && spawnPoint; ++i) {
        const glm::vec3 way = spawnPoint->Forward();
        marbles.push_back(
            {Barrel[i], spawnPoint->Position() + way * (Apart * static_cast<float>(i)), way * mSpeed, "", ""});
    }
    return marbles;
}

void TurretController::RestoreMarble(const SavedMarble& pMarble) const {
    // Direction and speed both come from the saved velocity; a zero one gives a marble at rest.
    // Calling Put directly means that no super ball is announced again.
    if (SceneObject* object = Put(pMarble.Type, pMarble.Position, pMarble.Velocity, glm::length(pMarble.Velocity))) {
        object->Get<PinBallController>()->TryDyeBall(pMarble.ColorId, pMarble.ColorHex);
    }
}

}  // namespace PinBall
