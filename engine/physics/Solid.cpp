/*
 * Keeps one Bullet rigid body in step with a scene object and the colliders that belong to it.
 * Enter and Join bring it into a world, Sync carries changes of the object over to Bullet, and
 * Show writes the simulated pose back. A stale solid is rebuilt at the next Sync. The pose version
 * last seen tells Show's own writes from moves made by others.
 */
#include "engine/physics/Solid.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {
namespace {

// Shared by all solids that have no shape at the moment, as Bullet needs one for every body.
btEmptyShape sNoShape;

// Things that no force moves never meet each other.
enum Group : int { Moving = 1, Standing = 2 };

}  // namespace

Solid::Solid(Body* pBody) : mBody(pBody), mRigid(0, nullptr, &sNoShape) {
    mRigid.setUserPointer(this);
}

void Solid::Enter(const Component& pComponent) {
    Leave();
    mRoot = &pComponent.Owner();
    // Without a world above, the solid stays outside and mIn stays null.
    if (auto* world = mRoot->GetInParents<PhysicsWorld>()) {
        Join(*world->mState);
    }
}

void Solid::Join(PhysicsWorld::State& pState) {
    mIn = &pState;
    pState.mSolids.push_back(this);
    mStale = true;
    // Before addRigidBody, so that Bullet finds shape, mass and flags in place.
    Sync();
    const bool moving = mBody && !mBody->Kinematic();
    // Bullet lets two meet if each one's group is in the other's mask. Two standing ones give 2 &
    // 1 = 0 and are left out; moving and standing give 1 & 1 and 2 & 3, both nonzero. Kinematic
    // bodies and triggers count as standing.
    const int meets = moving ? Moving | Standing : Moving;
    mRigid.forceActivationState(ACTIVE_TAG);
    pState.mWorld.addRigidBody(&mRigid, moving ? Moving : Standing, meets);
    // Must come after addRigidBody, which gives moving bodies the Bullet world's own gravity.
    mRigid.setGravity(mBody && mBody->UseGravity ? ToBullet(pState.mOwner.Gravity) : btVector3(0, 0, 0));
}

void Solid::Leave() {
    PhysicsWorld::State* left = std::exchange(mIn, nullptr);
    if (!left) {
        return;
    }
    PhysicsWorld::State& state = *left;
    for (int i = 0; i < state.mDispatcher.getNumManifolds(); ++i) {
        const btPersistentManifold& meeting = *state.mDispatcher.getManifoldByIndexInternal(i);
        // What rested against this body is woken, or it would go on sleeping in mid-air. This has
        // to happen before the removal, which takes the contacts away.
        if (meeting.getNumContacts() > 0 && (meeting.getBody0() == &mRigid || meeting.getBody1() == &mRigid)) {
            (meeting.getBody0() == &mRigid ? meeting.getBody1() : meeting.getBody0())->activate();
        }
    }
    state.mWorld.removeRigidBody(&mRigid);
    std::erase(state.mSolids, this);
}

void Solid::Reenter() {
    if (PhysicsWorld::State* state = mIn) {
        Leave();
        Join(*state);
    }
}

Collider* Solid::At(int pPart) const {
    // The number chooses a part in a compound only. Child 2 of a compound is mParts[2], but
    // triangle 57 of a lone mesh still means part 0.
    const size_t part = mWhole && pPart >= 0 ? static_cast<size_t>(pPart) : 0;
    Collider* collider = part < mParts.size() ? mParts[part].Get() : nullptr;
    return collider && collider->Live() ? collider : nullptr;
}

int Solid::Layer() const {
    const Collider* collider = At(0);
    return collider ? collider->Owner().Layer : 0;
}

std::unique_ptr<btCollisionShape> Solid::ShapeOf(const Collider& pCollider) {
    // Bullet wants half extents: size 2 at scale 3 gives 3. The absolute value is for mirrored
    // objects.
    const glm::vec3 size = glm::abs(pCollider.Size * pCollider.Owner().Scale()) * 0.5f;
    std::unique_ptr<btCollisionShape> shape;
    if (pCollider.Shape == Collider::Form::Sphere) {
        return std::make_unique<btSphereShape>(size.x);
    }
    if (pCollider.Shape == Collider::Form::Mesh) {
        // Bullet reads the mesh's arrays in place, so the mesh must live as long as the shape.
        mMesh = pCollider.Mesh;
        const Mesh& mesh = *mMesh;
        btIndexedMesh triangles;
        triangles.m_numTriangles = static_cast<int>(mesh.Triangles.size() / 3);
        triangles.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(mesh.Triangles.data());
        triangles.m_triangleIndexStride = 3 * sizeof(uint32_t);
        triangles.m_numVertices = static_cast<int>(mesh.Positions.size());
        triangles.m_vertexBase = reinterpret_cast<const unsigned char*>(mesh.Positions.data());
        triangles.m_vertexStride = sizeof(glm::vec3);
        mTriangles = std::make_unique<btTriangleIndexVertexArray>();
        mTriangles->addIndexedMesh(triangles);
        auto whole = std::make_unique<btBvhTriangleMeshShape>(mTriangles.get(), true);
        whole->setLocalScaling(ToBullet(pCollider.Owner().Scale()));
        return whole;
    }
    // Edges are rounded by the margin. Coins may be round all over, which is much faster to work out.
    if (pCollider.Shape == Collider::Form::Cylinder) {
        shape = std::make_unique<btCylinderShape>(btVector3(size.x, size.y, size.x));
        // The margin has to stay below the half extents, as Bullet takes it off the core shape. A
        // coin of half height 0.02 gets 0.018 instead of 0.04.
        shape->setMargin(std::min(PhysicsWorld::ContactOffset, 0.9f * std::min(size.x, size.y)));
    } else {
        shape = std::make_unique<btBoxShape>(ToBullet(size));
        shape->setMargin(std::min(PhysicsWorld::ContactOffset, 0.2f * std::min({size.x, size.y, size.z})));
    }
    return shape;
}

void Solid::Build() {
    mStale = false;
    mParts.clear();
    for (Collider* collider : mRoot->GetAllInChildren<Collider>(true)) {
        const bool hasShape =
            collider->Shape != Collider::Form::Mesh || (collider->Mesh && !collider->Mesh->Triangles.empty());
        // Triggers and colliders of another body further down have a different solid and are
        // passed over.
        if (collider->mSolid.get() == this && hasShape) {
            mParts.emplace_back(collider);
        }
    }
    // The rigid body lets go of its shape first, then the compound goes, then the parts to which
    // it points.
    mRigid.setCollisionShape(&sNoShape);
    mWhole = nullptr;
    mShapes.clear();
    for (const Handle<Collider>& part : mParts) {
        mShapes.push_back(ShapeOf(*part));
    }
    btCollisionShape* shape = mShapes.empty() ? &sNoShape : mShapes.front().get();
    // A lone part on an object below needs a compound too, for its offset from the root.
    if (mParts.size() > 1 || (mParts.size() == 1 && &mParts.front()->Owner() != mRoot)) {
        mWhole = std::make_unique<btCompoundShape>();
        const glm::quat back = glm::inverse(mRoot->Rotation());
        for (size_t i = 0; i < mParts.size(); ++i) {
            const SceneObject& part = mParts[i]->Owner();
            mWhole->addChildShape(
                btTransform(ToBullet(back * part.Rotation()), ToBullet(back * (part.Position() - mRoot->Position()))),
                mShapes[i].get());
        }
        shape = mWhole.get();
    }
    mRigid.setCollisionShape(shape);

    const bool moving = mBody && !mBody->Kinematic();
    btVector3 inertia(0, 0, 0);
    if (moving && !mShapes.empty()) {
        shape->calculateLocalInertia(mBody->Mass, inertia);
    }
    mRigid.setMassProps(moving ? mBody->Mass : 0, inertia);
    mRigid.updateInertiaTensor();
    int flags = !mBody ? btCollisionObject::CF_STATIC_OBJECT : moving ? 0 : btCollisionObject::CF_KINEMATIC_OBJECT;
    // Triggers still get contacts, from which meetings are noted, but push nothing.
    if (mParts.empty() || mParts.front()->Trigger) {
        flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
    }
    mRigid.setCollisionFlags(flags);
    if (mBody) {
        mRigid.setDamping(mBody->Drag, mBody->AngularDrag);
        mRigid.setLinearFactor(ToBullet(mBody->Moves));
        mRigid.setAngularFactor(ToBullet(mBody->Turns));
    }
    if (!mParts.empty()) {
        // Bullet has one value per body, so the first part speaks for all.
        mRigid.setRestitution(mParts.front()->Bounciness);
        mRigid.setFriction(mParts.front()->Friction);
        // What bounces keeps its speed only if it does so when it touches, and not shortly before.
        mRigid.setContactProcessingThreshold(mParts.front()->Bounciness > 0 ? 0 : BT_LARGE_FLOAT);
    }
}

void Solid::Place() {
    mSeen = mRoot->PoseVersion();
    const btTransform place(ToBullet(mRoot->Rotation()), ToBullet(mRoot->Position()));
    mRigid.setWorldTransform(place);
    mRigid.setInterpolationWorldTransform(place);
    // Makes the jump immediate; otherwise Show would glide there from the old place.
    mBefore = place;
}

void Solid::Sync() {
    const bool moved = mRoot->PoseVersion() != mSeen;
    if (!moved && !mStale) {
        return;
    }
    const glm::vec3 scale = mRoot->Scale();
    // The scale is built into the shapes, so a new one calls for new shapes.
    const bool rebuilt = mStale || scale != mScale;
    if (rebuilt) {
        mScale = scale;
        Build();
    }
    if (moved) {
        Place();
    }
    if (btBroadphaseProxy* proxy = mRigid.getBroadphaseHandle()) {
        PhysicsWorld::State& state = *mIn;
        if (rebuilt) {
            // Cached pairs hold collision algorithms made for the old shape.
            state.mBroadphase.getOverlappingPairCache()->cleanProxyFromPairs(proxy, &state.mDispatcher);
        }
        mRigid.activate();
        state.mWorld.updateSingleAabb(&mRigid);
    }
}

void Solid::Show(float pShare) {
    if (mRoot->PoseVersion() != mSeen) {
        return;  // it was put somewhere since the last step, and stays there until the next one
    }
    const btTransform& now = mRigid.getWorldTransform();
    const bool atRest = mBefore == now;
    // A body that has just come to rest is shown once more, as the last frame may have left it
    // short of its final place.
    if (atRest && mAtRest) {
        return;
    }
    mAtRest = atRest;
    mRoot->SetPosition(FromBullet(mBefore.getOrigin().lerp(now.getOrigin(), pShare)));
    mRoot->SetRotation(FromBullet(mBefore.getRotation().slerp(now.getRotation(), pShare)));
    // Marks this write as its own; otherwise the next Sync would take it for a move and put the
    // body at the in-between pose.
    mSeen = mRoot->PoseVersion();
}

}  // namespace Engine
