/*
 * Passes a component's settings, velocities and commands on to the rigid body inside its Solid.
 * That Solid is made in the constructor and enters the world when the component is enabled.
 * Accelerations and targets are merely stored there; the world's next step uses and clears them.
 */
#include "engine/physics/Body.h"

#include "engine/physics/Solid.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

namespace Engine {

Body::Body() : mSolid(std::make_shared<Solid>(this)) {}
Body::~Body() = default;

void Body::Describe(Fields& pFields) {
    pFields("mass", Mass);
    pFields("drag", Drag);
    pFields("angularDrag", AngularDrag);
    pFields("useGravity", UseGravity);
    pFields("moves", Moves);
    pFields("turns", Turns);
    pFields("kinematic", mKinematic);
    pFields.Check(Mass > 0, "needs a mass above 0");
}

void Body::OnEnable() {
    mSolid->Enter(*this);
    // Those that stood alone so far.
    for (Collider* collider : Owner().GetAllInChildren<Collider>()) {
        // A collider enabled before this body made a Solid of its own; Changed makes it look again
        // and join this one. Triggers keep theirs.
        if (collider->Live() && !collider->Trigger && collider->mSolid != mSolid) {
            collider->Changed();
        }
    }
}
void Body::OnDisable() {
    mSolid->Leave();
}
void Body::OnParentChanged() {
    if (Live()) {
        mSolid->Enter(*this);
    }
}

glm::vec3 Body::Velocity() const {
    return FromBullet(mSolid->mRigid.getLinearVelocity());
}
void Body::SetVelocity(const glm::vec3& pVelocity) {
    mSolid->mRigid.setLinearVelocity(ToBullet(pVelocity));
    WakeUp();
}
glm::vec3 Body::Spin() const {
    return FromBullet(mSolid->mRigid.getAngularVelocity());
}
void Body::SetSpin(const glm::vec3& pSpin) {
    mSolid->mRigid.setAngularVelocity(ToBullet(pSpin));
    WakeUp();
}
void Body::Accelerate(const glm::vec3& pAcceleration) {
    mSolid->mAcceleration += pAcceleration;
    WakeUp();
}

void Body::SetKinematic(bool pKinematic) {
    if (mKinematic != pKinematic) {
        mKinematic = pKinematic;
        mSolid->mTarget.reset();
        // Mass, flags and collision groups are worked out on joining, so the solid leaves and
        // joins again.
        mSolid->Reenter();
    }
}
void Body::MoveTo(const glm::vec3& pPosition) {
    mSolid->mTarget = pPosition;
}
glm::vec3 Body::Position() const {
    return mSolid->mIn ? FromBullet(mSolid->mRigid.getWorldTransform().getOrigin()) : Owner().Position();
}

void Body::Sleep() {
    SetVelocity(glm::vec3(0));
    SetSpin(glm::vec3(0));
    // Comes last, as both setters above wake the body.
    mSolid->mRigid.forceActivationState(ISLAND_SLEEPING);
}
void Body::WakeUp() {
    mSolid->mRigid.activate(true);
}
bool Body::IsAsleep() const {
    return !mSolid->mRigid.isActive();
}

}  // namespace Engine
