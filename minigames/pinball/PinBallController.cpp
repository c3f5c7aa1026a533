/*
 * Moves a marble and settles what its hits do. A shot is prepared by InitPinBall and may first
 * follow a predicted way with a kinematic body; FollowTrajectory plays the hit foreseen there and
 * later hands over to free physics, where OnContact takes the hits. mFrame tells the two states
 * apart. Both paths meet in HandleBlockHit, which can use a powerup, dye the marble, hit the block
 * or just let it bounce. A hit can switch the marble off midway, so the code after one looks at
 * mLive or mFrame again.
 */
#include "minigames/pinball/PinBallController.h"

#include "engine/core/Clock.h"
#include "ids/SoundIds.h"
#include "minigames/pinball/PinBallEffectManager.h"
#include "minigames/pinball/PinBallGameManager.h"
#include "minigames/pinball/PinBallPowerupManager.h"
#include "minigames/pinball/PinBallShakeController.h"

#include <glm/gtc/constants.hpp>

#include <cmath>

using namespace Tolvar::MiniGames;

namespace PinBall {
namespace {

// Falls back to the default values, so callers needn't check for null.
const PinBallConfig& Config() {
    static const PinBallConfig sUsual;
    const PinBallConfig* config = PinBallGameManager::Config();
    return config ? *config : sUsual;
}

glm::vec3 Planar(const glm::vec3& pVector) {
    return {pVector.x, 0, pVector.z};
}

}  // namespace

// ---- Its life

void PinBallController::InitPinBall(PinBallType pType) {
    pinBallType = pType;
    // mUsualScale is stored by SetInvincible alone, so it is put back only after that.
    if (std::exchange(isInvincible, false) && meshRenderer) {
        meshRenderer->Owner().SetLocalScale(mUsualScale);
    }
    isDyed = false;
    ballColorId.clear();
    ballColorHex.clear();
    mCollisions = 0;
    mBends.clear();
    ApplyBallColor(Config().defaultBallColor);
    if (trailRenderer) {
        trailRenderer->Clear();
    }
}

void PinBallController::OnDisable() {
    mLive = mPaused = false;
    mFrame = 0;
    mWay = {};
    // Bends not told yet are lost here, so they must be flushed before the marble is switched off.
    mBends.clear();
    if (rb) {
        rb->SetKinematic(false);
        rb->SetVelocity(glm::vec3(0));
        rb->SetSpin(glm::vec3(0));
    }
}

void PinBallController::OnUpdate() {
    if (!mLive || Owner().LocalPosition().y >= destroyLocalYThreshold) {
        return;
    }
    // Cleared first, so that the loss is handled once and later contacts are ignored.
    mLive = false;
    if (PinBallGameManager* manager = PinBallGameManager::Instance) {
        PinBallEffectManager::Play(PinBallEffect::BallDestroy, Owner().Position());
        PlaySound(Tolvar::Sound::PinballMarbledestroy);
        manager->RemoveMarble(Owner());
    }
}

void PinBallController::Pause() {
    // A second pause must not save again: the body is held by then, and its velocities would
    // replace those of the flight.
    if (!std::exchange(mPaused, true)) {
        mSavedVelocity = rb->Velocity();
        mSavedSpin = rb->Spin();
        rb->SetKinematic(true);
    }
}

void PinBallController::Resume() {
    // A marble on its predicted way stays kinematic and goes on from mFrame.
    if (std::exchange(mPaused, false) && !IsFollowingTrajectory()) {
        rb->SetKinematic(false);
        rb->SetVelocity(mSavedVelocity);
        rb->SetSpin(mSavedSpin);
    }
}

bool PinBallController::IsMoving() const {
    return !mPaused && rb && (IsFollowingTrajectory() || glm::length(rb->Velocity()) > 0.1f);
}

SavedMarble PinBallController::Save() const {
    // A kinematic body doesn't hold the velocity of the flight, so the predicted or the saved one
    // is taken. The predicted one goes first, even in a pause.
    const glm::vec3 velocity = IsFollowingTrajectory() ? mWay.Frames[mFrame].Velocity
                               : mPaused               ? mSavedVelocity
                                                       : rb->Velocity();
    return {pinBallType, Owner().Position(), velocity, ballColorId, ballColorHex};
}

void PinBallController::ApplyBallColor(const glm::vec4& pColor) {
    static const Engine::Property sColor("_Color");
    if (meshRenderer) {
        meshRenderer->Block.Set(sColor, pColor);
    }
    ApplyTrailColor(glm::vec3(pColor));
}

void PinBallController::ApplyTrailColor(const glm::vec3& pColor) {
    if (trailRenderer) {
        for (auto& key : trailRenderer->Colors.Keys) {
            key.Color = glm::vec4(pColor, key.Color.a);
        }
    }
}

void PinBallController::SetInvincible(float pHueOffset, float pRadius) {
    isInvincible = true;
    invincibleHueOffset = pHueOffset;
    baseRadius = pRadius;
    if (meshRenderer) {
        mUsualScale = meshRenderer->Owner().LocalScale();
        meshRenderer->Owner().SetLocalScale(2 * pRadius);
    }
    // Turns the hue into red, green and blue at full strength. For 120 degrees hue is (2, 0, 4),
    // which the next line makes (0, 2, 0) and clamps to pure green.
    const glm::vec3 hue = glm::mod(pHueOffset / 60 + glm::vec3(0, 4, 2), 6.0f);
    ApplyTrailColor(glm::clamp(glm::abs(hue - 3.0f) - 1.0f, 0.0f, 1.0f));
}

void PinBallController::TryDyeBall(const std::string& pColorId, const std::string& pColorHex) {
    if (!Config().enableBallDye || isDyed || (pColorId.empty() && pColorHex.empty())) {
        return;
    }
    isDyed = true;
    ballColorId = pColorId;
    ballColorHex = pColorHex;
    const auto level = PinBallGameManager::Instance ? PinBallGameManager::Instance->CurrentLevelData() : nullptr;
    ApplyBallColor(PinBallBallColorService::ResolveBallColor(pColorId, pColorHex, level ? level->palette : Palette()));
}

// ---- How it moves

void PinBallController::OnFixedUpdate() {
    // Allows one bend again in the coming step.
    mBent = false;
    if (mPaused || !rb) {
        return;
    }
    if (IsFollowingTrajectory()) {
        return FollowTrajectory();
    }
    rb->Accelerate({0, 0, -std::max(Config().gravityZ, 0.0f)});
    const glm::vec3 velocity = Planar(rb->Velocity());
    const float speed = glm::length(velocity);
    // A speed of 30 with a limit of 25 is scaled by 25/30, which keeps the direction. The velocity
    // is set in either case, as that also takes out its vertical part.
    rb->SetVelocity(speed > Config().maxSpeed ? velocity * (Config().maxSpeed / speed) : velocity);
}

void PinBallController::BumpSpeed() {
    const glm::vec3 velocity = Planar(rb->Velocity());
    const float speed = glm::length(velocity);
    // Below 0.1 the direction means little, so mLastDirection keeps the one before. With the
    // defaults 10 becomes 10.6, while 24 would be 25.44 and is held at 25.
    if (speed >= 0.1f) {
        mLastDirection = velocity / speed;
        rb->SetVelocity(mLastDirection *
                        std::clamp(speed * (1 + Config().speedGainPerHit), Config().minSpeed, Config().maxSpeed));
    }
}

void PinBallController::PreserveVelocity() {
    const glm::vec3 velocity = Planar(rb->Velocity());
    const float speed = glm::length(velocity);
    if (speed < Config().minSpeed) {
        // A marble that has nearly stopped goes on in the direction that BumpSpeed saw last.
        rb->SetVelocity((speed > 0.1f ? velocity / speed : mLastDirection) * Config().minSpeed);
    }
}

void PinBallController::StartTrajectoryFollow(const PinBallTrajectorySnapshot& pSnapshot) {
    // It takes one frame to start from and one to move to; mFrame begins at 1 because 0 means free
    // flight.
    if (pSnapshot.Frames.size() >= 2 && rb) {
        mWay = pSnapshot;
        mFrame = 1;
        rb->SetKinematic(true);
        Owner().SetPosition(mWay.Frames.front().Position);
    }
}

void PinBallController::FollowTrajectory() {
    rb->MoveTo(mWay.Frames[mFrame].Position);
    if (static_cast<int>(mFrame) == mWay.FirstHitPointIndex) {
        // A copy, since HandleBlockHit can lead to OnDisable, which empties mWay.
        const Touch touch = {mWay.FirstHitContactPoint, mWay.FirstHitNormal};
        PlayReboundSound();
        PinBallBlock* block = mWay.FirstHitBlock;
        if (mWay.FirstHitIsBlock && (!block || !block->InPlay() || !block->Owner().Active())) {
            return EndTrajectoryFollow();  // an earlier marble has broken it
        }
        PlayHitEffect(touch, block);
        if (block) {
            HandleBlockHit(*block, touch);
            if (!IsFollowingTrajectory()) {
                return;  // that was its end
            }
        }
    }
    // Of ten frames the way ends at index 8, the last but one; of two it ends at index 1.
    if (mFrame + 2 < mWay.Frames.size()) {
        ++mFrame;
    } else {
        EndTrajectoryFollow();
    }
}

void PinBallController::EndTrajectoryFollow() {
    // Copied before mWay is emptied, as the place and velocity for free flight come from it.
    const TrajectoryFrame frame = mWay.Frames[mFrame];
    mFrame = 0;
    mWay = {};
    Owner().SetPosition(frame.Position);
    rb->SetKinematic(false);
    rb->SetVelocity(frame.Velocity);
    rb->SetSpin(glm::vec3(0));
}

// ---- What it meets

void PinBallController::PlayReboundSound() {
    static double sNext = 0;
    const double now = Engine::Clock::UnscaledTime();
    // sNext is shared by all marbles, so they make at most one sound in 0.08 seconds. It is set no
    // further ahead than that, so a gap above 1 means that the clock has gone back, and the sound
    // must not wait for it to catch up.
    if (now >= sNext || now < sNext - 1) {
        sNext = now + 0.08;
        PlaySound(Tolvar::Sound::PinballMarblerebound);
    }
}

void PinBallController::PlayHitEffect(const Touch& pTouch, const PinBallBlock* pBlock) {
    if (!pBlock || !pBlock->IsPowerup()) {
        PinBallEffectManager::PlayHitEffect(pTouch.mPoint, pTouch.mNormal);
    }
}

void PinBallController::OnContact(const Engine::Contact& pContact) {
    // On the predicted way FollowTrajectory deals with the hit, so taking the contact as well
    // would count it twice.
    if (!mLive || IsFollowingTrajectory()) {
        return;
    }
    PlayReboundSound();
    const Engine::SceneObject& other = pContact.Other.Owner();
    if (other.Tag == "PinBall") {
        if (Config().preserveSpeedOnBallCollision) {
            PreserveVelocity();
        }
        return;
    }
    const Touch touch = {pContact.Point, pContact.Normal};
    auto* block = other.GetInParents<PinBallBlock>();
    PlayHitEffect(touch, block);
    if (block) {
        return HandleBlockHit(*block, touch);
    }
    BumpSpeed();
    // The first counted hit never bends the marble, and of two walls touched in one step only one
    // does. Blocks raise the count too, except where HandleBlockHit returns early; other marbles
    // don't.
    if (++mCollisions >= 2 && !std::exchange(mBent, true)) {
        ApplyWallDeflection(pContact.Normal);
    }
}

void PinBallController::HandleBlockHit(PinBallBlock& pBlock, const Touch& pTouch) {
    PinBallPowerupManager* powerups = PinBallPowerupManager::Instance;
    if (pBlock.InPlay() && pBlock.IsPowerup()) {
        if (powerups) {
            powerups->HandleHit(*this, pBlock, pTouch.mPoint);
        }
    } else if (const bool takesAll = pinBallType == PinBallType::Super || isInvincible; takesAll || !isDyed) {
        // Dyed before the hit, so that the marble already has the block's colour when the manager
        // judges it.
        if (pBlock.InPlay() && !takesAll) {
            TryDyeBall(pBlock.colorId, pBlock.colorHex);
        }
        TryHitColorBlock(pBlock);
    } else if (pBlock.HasColor(ballColorId, ballColorHex)) {
        // A hit on its own colour returns without a count or a bump. A dyed marble that meets
        // another colour passes this branch by and simply bounces.
        return TryHitColorBlock(pBlock);
    }
    // The powerup or the hit may have ended the marble.
    if (mLive) {
        ++mCollisions;
        BumpSpeed();
    }
}

void PinBallController::TryHitColorBlock(PinBallBlock& pBlock) {
    // Read before the hit, which can break the block.
    const glm::vec3 center = pBlock.Center();
    PinBallGameManager* manager = PinBallGameManager::Instance;
    if (manager && manager->TryOnSameColorHit(this, pBlock)) {
        Vibrate(Tolvar::VibrateType::VibrateLightShort);
        TriggerNormalHitShake(center);
    }
}

void PinBallController::TriggerNormalHitShake(const glm::vec3& pHitPoint) const {
    if (PinBallShakeController* shake = PinBallShakeController::Instance; shake && Config().enableShake) {
        const float range = Config().maxSpeed - Config().minSpeed;
        const float speed = rb ? glm::length(Planar(rb->Velocity())) - Config().minSpeed : 0;
        // With speeds from 10 to 25, 17.5 gives 0.5, and so 0.75 of baseAmount, 0.45 by default.
        // Equal limits give 0 and no division by zero.
        const float share = range > 0 ? std::clamp(speed / range, 0.0f, 1.0f) : 0;
        const PinBallShakeProfile& profile = Config().normalHitShake;
        shake->TriggerShakeWithProfile(pHitPoint, profile, profile.baseAmount * (0.5f + 0.5f * share));
    }
}

// ---- Bends after walls, which make the last blocks harder or easier to hit

glm::vec3 PinBallController::FindSameColorBlocksCenter(bool pIncludeAll) const {
    glm::vec3 sum(0);
    int count = 0;
    PinBallGameManager::Instance->levelLoader->ForEachLiveBlock(
        [&](const PinBallBlock& pBlock, const PinBallBlockData&) {
            // A dyed marble looks for its own colour whatever the flag says; an undyed one takes
            // all colours or none.
            if (!pBlock.IsPowerup() && (isDyed ? pBlock.HasColor(ballColorId, ballColorHex) : pIncludeAll)) {
                sum += pBlock.Owner().Position();
                ++count;
            }
        });
    // Zero stands for no block found, and ApplyWallDeflection gives up on it.
    return count > 0 ? sum / static_cast<float>(count) : glm::vec3(0);
}

void PinBallController::ApplyWallDeflection(const glm::vec3& pNormal) {
    const PinBallGameManager* manager = PinBallGameManager::Instance;
    const glm::vec3 velocity = rb->Velocity();
    const float speed = glm::length(velocity);
    if (!Config().enableDynamicDeflection || !manager || !manager->levelLoader || speed < 0.1f) {
        return;
    }
    // The marble has bounced already, so this is the angle at which it leaves.
    const float angle = glm::degrees(std::acos(std::clamp(glm::dot(velocity / speed, pNormal), -1.0f, 1.0f)));
    const int remaining = manager->GetRemainingBlockCount(), fired = manager->BallsFired;
    const auto counts = [&](const DynamicDeflectionRule& pRule) {
        return pRule.enable && remaining <= pRule.triggerRemainingBlocks;
    };
    const DynamicDeflectionRule& deviate = manager->DynamicDeviateRule();
    const DynamicDeflectionRule& tendency = manager->DynamicTendencyRule();
    // With both ball thresholds at 15 the two can't hold at once; where settings allow both,
    // deviation is the one used.
    const bool deviates =
        counts(deviate) && fired < deviate.triggerBallCostThreshold && angle <= deviate.triggerReboundAngleDeg;
    const bool tends =
        counts(tendency) && fired > tendency.triggerBallCostThreshold && angle > tendency.triggerReboundAngleDeg;
    if (!deviates && !tends) {
        return;
    }
    const glm::vec3 target = FindSameColorBlocksCenter(deviates);
    if (target == glm::vec3(0)) {
        return;
    }
    const glm::vec3 way = target - rb->Position();
    const float heading = std::atan2(velocity.z, velocity.x);
    // Wraps the difference to at most half a turn: from a heading of 170 degrees to one of -170 it
    // is 20, not -340.
    const float off = std::remainder(std::atan2(way.z, way.x) - heading, glm::two_pi<float>());
    const DynamicDeflectionRule& rule = deviates ? deviate : tendency;
    const float most = glm::radians(isInvincible ? rule.invincibleDeflectDeg : rule.normalDeflectDeg);
    const float turn = std::min(most, std::abs(off));
    // A marble that heads straight for the target already isn't turned and leaves no record.
    if (turn > 0) {
        const float now = heading + (deviates ? -turn : turn);
        rb->SetVelocity(glm::vec3(std::cos(now), 0, std::sin(now)) * speed);
        // Rule 1 is deviation and 2 tendency, kept with the number of blocks left at the time of
        // the bend.
        mBends.push_back({deviates ? 1 : 2, remaining});
    }
}

void PinBallController::FlushDynamicDeflectionRecords(bool pBrokeBlock) {
    // The list is emptied before anyone is told, so a listener that flushes again finds nothing to
    // tell twice.
    for (const Bend& bend : std::exchange(mBends, {})) {
        if (PinBallGameManager* manager = PinBallGameManager::Instance) {
            manager->Tell(manager->OnDynamicDeflectionResult, bend.mRule, pBrokeBlock, bend.mRemaining);
        }
    }
}

}  // namespace PinBall
