#pragma once

#include "engine/animation/Animator.h"
#include "minigames/pinball/PinBallController.h"

namespace PinBall {

/// Turns towards the finger, shows where a shot would go, and shoots when the finger goes. A finger that comes near the
/// turret takes the shot back.
class TurretController : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> turretBarrel, spawnPoint, ballRoot;
    Engine::Handle<Engine::Camera> cam;
    Engine::Handle<AimGuideController> aimGuide;
    Engine::Handle<Engine::Animator> turretAnimator;
    std::string turretEffectName;
    /// The templates of marbles by their types.
    std::vector<std::string> pinBallTypeObjStructs;
    float cancelAimRadius = 1.5f;

    float currentYRotation = 0;  ///< degrees
    bool IsAiming() const { return mAiming && !mCancelled; }

    void BeginAiming(const glm::vec2& pScreen);
    void CalculateAimDirection(const glm::vec2& pScreen);
    void EndAiming(bool pCancel);

    /// The marble follows the predicted way, if there is one.
    void SpawnMarble(PinBallType pType, const glm::vec3& pPosition, const glm::vec3& pDirection, float pSpeed,
                     const PinBallTrajectorySnapshot* pWay) const;
    /// Makes a marble beside one in play, with its way, or where it looks when it hardly moves, and, if it is a normal
    /// one, its colour.
    Engine::SceneObject* SpawnCopy(PinBallType pType, const PinBallController& pSource) const;
    /// Makes another one like it, which leaves a marble that hardly moves as from the turret.
    Engine::SceneObject* CloneMarble(const PinBallController& pSource) const;
    /// Makes a saved marble, which flies on from where it was.
    void RestoreMarble(const SavedMarble& pMarble) const;
    float GetSuperBallChance() const;

    /// Marbles of the present burst that are still to come, the next one last.
    std::vector<PinBallType> Barrel;
    /// The barrel's marbles for a saved game, as if they had just left the turret, one behind the other.
    std::vector<SavedMarble> SaveBarrel() const;

    void Describe(Engine::Fields& pFields) override {
        LIST_FIELDS(turretBarrel, spawnPoint, ballRoot, cam, aimGuide, turretAnimator, turretEffectName,
                    pinBallTypeObjStructs, cancelAimRadius);
        pFields.MayBeEmpty(cam);
    }
    void OnUpdate() override;
    void OnDisable() override;

private:
    /// Null when there is no such template.
    Engine::SceneObject* Put(PinBallType pType, const glm::vec3& pPosition, const glm::vec3& pDirection,
                             float pSpeed) const;
    /// A marble beside another one, with its speed and spin; a normal marble also has its colour.
    Engine::SceneObject* PutBeside(const PinBallController& pSource, PinBallType pType,
                                   const glm::vec3& pDirection) const;
    void HandleTouchInput();
    void UpdateAimLine();
    void FirePinBall();
    Engine::Task<> FireBurst(PinBallTrajectorySnapshot pWay);
    void PlayTurretFireFeedback() const;
    static void TellSuperBall();
    void HideAimLine();

    bool mAiming = false, mCancelled = false, mFiring = false;
    float mSpeed = 0;  // of this aim
    glm::vec3 mShownPosition = glm::vec3(0), mShownForward = glm::vec3(0);
};

}  // namespace PinBall
