#pragma once

#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/BroadphaseCollision/btAxisSweep3.h>
#include <btBulletDynamicsCommon.h>

#include <vector>

namespace Engine {

/// What the physics library knows of a body with its colliders, or of a collider that stands alone. Only this folder's
/// sources include it.
struct Solid {
    explicit Solid(Body* pBody = nullptr);
    ~Solid() { Leave(); }

    /// The nearest world above the component's object, if there is one.
    void Enter(const Component& pComponent);
    /// Wakes what has leant on it.
    void Leave();
    /// Enters the same world again, after a change of what the library asks only at the beginning.
    void Reenter();

    /// Takes over shape and place from the scene, where they have changed.
    void Sync();
    void Show(float pShare);
    /// The collider of the part of the shape that was met, or -1; null when that is no longer there.
    Collider* At(int pPart) const;
    int Layer() const;

    static const Solid& Of(const btCollisionObject& pObject) { return *static_cast<Solid*>(pObject.getUserPointer()); }

    Handle<SceneObject> mRoot;
    Body* mBody;
    PhysicsWorld::State* mIn = nullptr;
    btRigidBody mRigid;
    std::vector<Handle<Collider>> mParts;
    bool mStale = true;  // its colliders have changed

    // Where a kinematic one goes in this step.
    std::optional<glm::vec3> mTarget;
    glm::vec3 mAcceleration = glm::vec3(0);
    btTransform mBefore = btTransform::getIdentity();

private:
    void Join(PhysicsWorld::State& pState);
    void Build();
    std::unique_ptr<btCollisionShape> ShapeOf(const Collider& pCollider);
    void Place();

    std::vector<std::unique_ptr<btCollisionShape>> mShapes;
    std::unique_ptr<btCompoundShape> mWhole;
    std::unique_ptr<btTriangleIndexVertexArray> mTriangles;
    std::shared_ptr<Mesh> mMesh;  // theirs
    glm::vec3 mScale = glm::vec3(0);
    uint32_t mSeen = 0;  // the pose of its object that it knows
    bool mAtRest = false;
};

/// Finds what is close to each other. The library's usual way tells of it in an order that depends on how many steps the
/// world has taken, so that equal games would part. This one takes up to 16383 bodies; those more than a hundred units
/// from the origin only cost more.
struct Neighbours : btAxisSweep3 {
    Neighbours() : btAxisSweep3(btVector3(-100, -100, -100), btVector3(100, 100, 100), 16383, nullptr, true) {}
    btBroadphaseProxy* createProxy(const btVector3& pMin, const btVector3& pMax, int pShape, void* pBody, int pGroup,
                                   int pMeets, btDispatcher* pDispatcher) override;
    void rayTest(const btVector3& pFrom, const btVector3& pTo, btBroadphaseRayCallback& pCallback,
                 const btVector3& pMin, const btVector3& pMax) override;
};

struct PhysicsWorld::State {
    const PhysicsWorld& mOwner;
    btDefaultCollisionConfiguration mConfiguration{Room()};
    btCollisionDispatcher mDispatcher{&mConfiguration};
    Neighbours mBroadphase;
    btSequentialImpulseConstraintSolver mSolver;
    btDiscreteDynamicsWorld mWorld{&mDispatcher, &mBroadphase, &mSolver, &mConfiguration};
    std::vector<Solid*> mSolids;
    int64_t mSyncedFrame = -1;

    explicit State(const PhysicsWorld& pOwner) : mOwner(pOwner) {}
    /// What is laid up for contacts; a world with more of them takes more. The usual room for 4096 is 4 MB a world.
    static btDefaultCollisionConstructionInfo Room() {
        btDefaultCollisionConstructionInfo room;
        room.m_defaultMaxPersistentManifoldPoolSize = room.m_defaultMaxCollisionAlgorithmPoolSize = 256;
        return room;
    }
    ~State() {
        while (!mSolids.empty()) {
            mSolids.back()->Leave();
        }
    }
};

inline btVector3 ToBullet(const glm::vec3& pVector) {
    return {pVector.x, pVector.y, pVector.z};
}
inline glm::vec3 FromBullet(const btVector3& pVector) {
    return {pVector.x(), pVector.y(), pVector.z()};
}
inline btQuaternion ToBullet(const glm::quat& pTurn) {
    return {pTurn.x, pTurn.y, pTurn.z, pTurn.w};
}
inline glm::quat FromBullet(const btQuaternion& pTurn) {
    return {pTurn.w(), pTurn.x(), pTurn.y(), pTurn.z()};
}

}  // namespace Engine
