/*
 * Ties a collider to the Solid that simulates it: that of a Body on or above its object, or one of
 * its own for triggers and for what has no body.
 */
#include "engine/physics/Collider.h"

#include "engine/physics/Solid.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Vectors.h"

namespace Engine {

void Collider::Describe(Fields& pFields) {
    pFields("shape", Shape);
    pFields("size", Size);
    pFields("mesh", Mesh);
    pFields("bounciness", Bounciness);
    pFields("friction", Friction);
    pFields("trigger", Trigger);
}

Body* Collider::GetBody() const {
    return mSolid ? mSolid->mBody : nullptr;
}

void Collider::Changed() {
    if (Live()) {
        OnDisable();
        OnEnable();
    }
}

void Collider::OnEnable() {
    if (Body* body = Trigger ? nullptr : Owner().GetInParents<Body>()) {
        mSolid = body->mSolid;
        mSolid->mStale = true;
    } else {
        mSolid = std::make_shared<Solid>();
        mSolid->Enter(*this);
    }
}

void Collider::OnDisable() {
    // Meetings noted earlier keep the old number, so they lapse even if the collider comes back at
    // once.
    ++mLife;
    if (GetBody()) {
        mSolid->mStale = true;
    }
    mSolid = nullptr;
}

void Collider::OnParentChanged() {
    Changed();
}

}  // namespace Engine
