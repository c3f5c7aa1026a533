/*
 * Runs the physics simulation in steps, tells handlers what has met, and answers questions about
 * rays, balls and overlaps. Step takes over the objects' places, simulates in parts while noting
 * contacts, shows the result and calls the handlers at the very end, when the simulation is no
 * longer running. Noted meetings therefore hold handles that are checked again before a call.
 * Questions use the same solids and bring them up to date at most once a frame.
 */
#include "engine/physics/PhysicsWorld.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/physics/Solid.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Vectors.h"

#include <algorithm>

namespace Engine {
namespace {

// Whether a question counts what it meets.
template <class Callback>
struct OnLayers : Callback {
    LayerMask mLayers;
    bool needsCollision(btBroadphaseProxy* pProxy) const override {
        // Replaces Bullet's own test of groups, so standing things and triggers count as well. The
        // layer is that of the solid's first part and holds for the whole solid.
        return mLayers.Has(Solid::Of(*static_cast<btCollisionObject*>(pProxy->m_clientObject)).Layer());
    }
};

int PartOf(const btCollisionWorld::LocalShapeInfo* pInfo) {
    // Bullet puts a compound's child index here, or the triangle of a lone mesh; -1 stands for a
    // plain shape. Solid::At tells these cases apart.
    return pInfo ? pInfo->m_triangleIndex : -1;
}

struct Nearest : OnLayers<btCollisionWorld::RayResultCallback> {
    std::optional<RayHit> mHit;
    glm::vec3 mFrom, mWay;

    btScalar addSingleResult(btCollisionWorld::LocalRayResult& pResult, bool pNormalInWorld) override {
        const btCollisionObject& object = *pResult.m_collisionObject;
        const int part = PartOf(pResult.m_localShapeInfo);
        if (Collider* collider = Solid::Of(object).At(part)) {
            const btVector3 normal = pNormalInWorld ? pResult.m_hitNormalLocal
                                                    : object.getWorldTransform().getBasis() * pResult.m_hitNormalLocal;
            // Shrinking the fraction makes Bullet drop whatever lies farther away, so the last hit
            // stored is the nearest. A hit at 0.3 of a way of 10 gets the distance 3. When no live
            // collider is found, the fraction stays and the ray goes on.
            m_closestHitFraction = pResult.m_hitFraction;
            mHit = RayHit{collider, mFrom + mWay * m_closestHitFraction, FromBullet(normal),
                          glm::length(mWay) * m_closestHitFraction};
            if (collider->Shape == Collider::Form::Mesh && part >= 0) {
                mHit->Uv = UvAt(*collider, static_cast<size_t>(part), mHit->Point);
            }
        }
        return m_closestHitFraction;
    }

    // Weighs the corners by the areas that the point leaves to the other two.
    static glm::vec2 UvAt(const Collider& pCollider, size_t pTriangle, const glm::vec3& pPoint) {
        const Mesh& mesh = *pCollider.Mesh;
        // The mesh's corners are in the object's space, so the point must be too.
        const glm::vec3 point = pCollider.Owner().ToLocal(pPoint);
        uint32_t corners[3];
        std::copy_n(&mesh.Triangles[pTriangle * 3], 3, corners);
        // Without a uv for every position, the corners could point past the end of the array.
        if (mesh.Uvs[0].size() < mesh.Positions.size()) {
            return glm::vec2(0);
        }
        const auto at = [&](size_t pCorner) { return mesh.Positions[corners[pCorner % 3]]; };
        const glm::vec3 normal = glm::cross(at(1) - at(0), at(2) - at(0));
        glm::vec2 uv(0);
        for (size_t i = 0; i < 3; ++i) {
            // The area opposite a corner, as a share of the whole triangle, is that corner's
            // weight. With the point on corner 0 the weights are 1, 0 and 0; in the middle each is
            // a third. The modulo in at() wraps corner 4 round to 1.
            const float area = glm::dot(glm::cross(at(i + 1) - point, at(i + 2) - point), normal);
            uv += glm::vec2(mesh.Uvs[0][corners[i]]) * (area / glm::dot(normal, normal));
        }
        return uv;
    }
};

struct Sweep : OnLayers<btCollisionWorld::ConvexResultCallback> {
    std::optional<RayHit> mHit;

    btScalar addSingleResult(btCollisionWorld::LocalConvexResult& pResult, bool pNormalInWorld) override {
        const btCollisionObject& object = *pResult.m_hitCollisionObject;
        if (Collider* collider = Solid::Of(object).At(PartOf(pResult.m_localShapeInfo))) {
            const btVector3 normal = pNormalInWorld ? pResult.m_hitNormalLocal
                                                    : object.getWorldTransform().getBasis() * pResult.m_hitNormalLocal;
            m_closestHitFraction = pResult.m_hitFraction;
            // In a sweep Bullet gives this point in world space, whatever its name says. Distance
            // is still a fraction here; SphereCast turns it into a length.
            mHit = RayHit{collider, FromBullet(pResult.m_hitPointLocal), FromBullet(normal), pResult.m_hitFraction};
        }
        return m_closestHitFraction;
    }
};

struct Overlaps : OnLayers<btCollisionWorld::ContactResultCallback> {
    const btCollisionObject* mSelf = nullptr;
    std::vector<Collider*> mFound;

    btScalar addSingleResult(btManifoldPoint& pPoint, const btCollisionObjectWrapper* pFirst, int, int pFirstPart,
                             const btCollisionObjectWrapper* pSecond, int, int pSecondPart) override {
        // The probe may come as either of the two, so the other one is found by comparing with
        // mSelf.
        const bool isSecond = pFirst->getCollisionObject() == mSelf;
        const btCollisionObject& other = *(isSecond ? pSecond : pFirst)->getCollisionObject();
        Collider* collider = Solid::Of(other).At(isSecond ? pSecondPart : pFirstPart);
        // Points with a distance above 0 are near but do not touch. A collider that touches at
        // several points is listed once.
        if (collider && pPoint.getDistance() <= 0 && std::ranges::find(mFound, collider) == mFound.end()) {
            mFound.push_back(collider);
        }
        return 0;
    }
};

// Whether one flat cylinder's axis, or the way out from it, shows a gap to another one.
bool ShowsGap(const btCollisionObject& pOne, const btCollisionObject& pOther) {
    const btVector3 axis = pOne.getWorldTransform().getBasis().getColumn(1);
    const btVector3 way = pOther.getWorldTransform().getOrigin() - pOne.getWorldTransform().getOrigin();
    const auto reach = [](const btCollisionObject& pDisc, const btVector3& pDirection) {
        const btVector3& half =
            static_cast<const btCylinderShape*>(pDisc.getCollisionShape())->getHalfExtentsWithMargin();
        const btScalar along = btFabs(pDisc.getWorldTransform().getBasis().getColumn(1).dot(pDirection));
        // Half the disc's extent along a unit direction: half height times cosine plus radius
        // times sine. With half height 0.1 and radius 1 that is 0.1 along the axis and 1 across
        // it. btMax keeps rounding from putting a negative number under the root.
        return half.y() * along + half.x() * btSqrt(btMax(1 - along * along, btScalar(0)));
    };
    const auto isApart = [&](const btVector3& pDirection) {
        // The gap must also exceed the distance within which Bullet keeps contact points, or pairs
        // that are about to touch would be left out. Finding no gap proves nothing; Bullet then
        // decides.
        return btFabs(way.dot(pDirection)) >
               reach(pOne, pDirection) + reach(pOther, pDirection) + gContactBreakingThreshold;
    };
    const btVector3 out = way - axis * axis.dot(way);
    // For discs on a common axis nothing is left of the way across it, and a zero vector cannot be
    // normalized.
    return isApart(axis) || (!out.fuzzyZero() && isApart(out.normalized()));
}

// Most cylinders of a heap, such as coins, lie beside each other without touching, which takes the library long to find
// out.
void Meet(btBroadphasePair& pPair, btCollisionDispatcher& pDispatcher, const btDispatcherInfo& pInfo) {
    const auto& one = *static_cast<btCollisionObject*>(pPair.m_pProxy0->m_clientObject);
    const auto& other = *static_cast<btCollisionObject*>(pPair.m_pProxy1->m_clientObject);
    const auto isCylinder = [](const btCollisionObject& pObject) {
        return pObject.getCollisionShape()->getShapeType() == CYLINDER_SHAPE_PROXYTYPE;
    };
    // Kept between calls to save allocations, as resize(0) holds on to the memory. All calls share
    // it, so two threads must not run this at once.
    static btManifoldArray sMeetings;
    sMeetings.resize(0);
    if (pPair.m_algorithm) {
        pPair.m_algorithm->getAllContactManifolds(sMeetings);
    }
    const bool touch = sMeetings.size() > 0 && sMeetings[0]->getNumContacts() > 0;
    // A pair that has contacts goes to Bullet even if a gap shows by now, since its old contact
    // points would otherwise never be refreshed or removed. Each call of ShowsGap tries the axis
    // of its first cylinder, hence both orders.
    if (touch || !isCylinder(one) || !isCylinder(other) || !(ShowsGap(one, other) || ShowsGap(other, one))) {
        btCollisionDispatcher::defaultNearCallback(pPair, pDispatcher, pInfo);
    }
}

// A trigger's meeting goes to both sides, too, but only the trigger hears of it.
void ForHandlers(Collider& pCollider, const std::function<void(ContactHandler&)>& pTell) {
    // Gathered before anything is called, because a handler may add or remove components. The
    // Handle shows later whether a component still exists.
    std::vector<std::pair<Handle<Component>, ContactHandler*>> handlers;
    const auto gather = [&](const SceneObject& pObject) {
        for (const auto& component : pObject.Components()) {
            if (auto* handler = dynamic_cast<ContactHandler*>(component.get())) {
                handlers.emplace_back(component.get(), handler);
            }
        }
    };
    gather(pCollider.Owner());
    // When the body sits on the collider's own object, its handlers are in the list already and
    // must not be told twice.
    if (const Body* body = pCollider.GetBody(); body && &body->Owner() != &pCollider.Owner()) {
        gather(body->Owner());
    }
    for (const auto& [component, handler] : handlers) {
        if (component && component->Live()) {
            // A handler that throws is logged, and the others still get their call.
            try {
                pTell(*handler);
            } catch (...) {
                Log::CurrentException("A collision of " + component->Owner().Name);
            }
        }
    }
}

}  // namespace

// The rayTest below reads these bounds, so they must hold from the start, for bodies that never
// move too.
btBroadphaseProxy* Neighbours::createProxy(const btVector3& pMin, const btVector3& pMax, int pShape, void* pBody,
                                           int pGroup, int pMeets, btDispatcher* pDispatcher) {
    btBroadphaseProxy* body = btAxisSweep3::createProxy(pMin, pMax, pShape, pBody, pGroup, pMeets, pDispatcher);
    body->m_aabbMin = pMin;  // which the library does only when it moves
    body->m_aabbMax = pMax;
    return body;
}

// Walks the edges sorted along the first axis. Every body has a lower and an upper edge there, so
// taking the upper ones visits it once; index 0 is a sentinel. The bounds grow by the size of what
// is swept: for a body from 2 to 3 and a ball of radius 0.5 they are 1.5 to 3.5, and the ball can
// then be treated as a point.
void Neighbours::rayTest(const btVector3& pFrom, const btVector3&, btBroadphaseRayCallback& pCallback,
                         const btVector3& pMin, const btVector3& pMax) {
    for (int i = 1; i <= 2 * m_numHandles; ++i) {
        const Edge& edge = m_pEdges[0][i];
        if (!edge.IsMax()) {
            continue;
        }
        Handle* body = getHandle(edge.m_handle);
        const btVector3 bounds[2] = {body->m_aabbMin - pMax, body->m_aabbMax - pMin};
        btScalar share = 1;
        if (btRayAabb2(pFrom, pCallback.m_rayDirectionInverse, pCallback.m_signs, bounds, share, 0,
                       pCallback.m_lambda_max)) {
            pCallback.process(body);
        }
    }
}

// What Note has seen, kept until Tell runs. It holds handles and life numbers instead of bare
// pointers, as an earlier handler may have switched off or destroyed either side.
struct PhysicsWorld::Meeting {
    struct Side {
        Handle<Engine::Collider> mCollider;
        uint32_t mLife;
        explicit Side(Engine::Collider& pCollider) : mCollider(&pCollider), mLife(pCollider.mLife) {}
        /// Null when it has been switched off since, even if it is in use again.
        Engine::Collider* Get() const {
            return mCollider && mCollider->Live() && mCollider->mLife == mLife ? mCollider.Get() : nullptr;
        }
    };
    Side mOne, mOther;
    bool mBegins;
    glm::vec3 mPoint, mNormal;
};

PhysicsWorld::PhysicsWorld() : mState(std::make_unique<State>(*this)) {
    // Bullet would multiply the two: 0.8 against 0 would give 0, while here it gives 0.8. The
    // callback is global and so counts for every Bullet world in the process.
    gCalculateCombinedRestitutionCallback = [](const btCollisionObject* pOne, const btCollisionObject* pOther) {
        return std::max(pOne->getRestitution(), pOther->getRestitution());
    };
    btContactSolverInfo& solver = mState->mWorld.getSolverInfo();
    solver.m_splitImpulsePenetrationThreshold = 0;  // what is pushed out of something gets no speed from that
    // Bullet now refreshes the bounds of active bodies only, which spares work for things at rest.
    // Solid::Sync has to update the bounds of whatever was put elsewhere.
    mState->mWorld.setForceUpdateAllAabbs(false);
    mState->mDispatcher.setNearCallback(&Meet);
}

PhysicsWorld::~PhysicsWorld() = default;

int PhysicsWorld::SolverIterations() const {
    return mState->mWorld.getSolverInfo().m_numIterations;
}

void PhysicsWorld::Describe(Fields& pFields) {
    pFields("gravity", Gravity);
    pFields("parts", Parts);
    pFields("manual", Manual);
    pFields.Check(Parts > 0, "needs at least one part");
}

void PhysicsWorld::OnEnable() {
    mFixedStep = World::FixedStep.Add([this] {
        if (!Manual) {
            Step(Clock::FixedDeltaTime);
        }
    });
}

void PhysicsWorld::OnUpdate() {
    if (!Manual) {
        // A frame mostly falls between two fixed steps, so bodies are shown part of the way
        // through the last one.
        Show(Clock::FixedShare());
    }
}

void PhysicsWorld::OnDisable() {
    World::FixedStep.Remove(mFixedStep);
}

void PhysicsWorld::Step(float pSeconds) {
    Sync();
    std::vector<Meeting> meetings;
    const float part = pSeconds / static_cast<float>(Parts);
    for (Solid* solid : mState->mSolids) {
        // The start both for showing the step and for the way of kinematic bodies. It must follow
        // Sync, which may have moved the body.
        solid->mBefore = solid->mRigid.getWorldTransform();
    }
    for (int i = 1; i <= Parts; ++i) {
        for (Solid* solid : mState->mSolids) {
            if (solid->mBody && solid->mAcceleration != glm::vec3(0)) {
                // Applied anew in every part, because Bullet clears forces at the end of
                // stepSimulation. The mass cancels out: an acceleration of 5 on a mass of 2 is a
                // force of 10, which yields 5 again.
                solid->mRigid.applyCentralForce(ToBullet(solid->mAcceleration * solid->mBody->Mass));
            }
            if (solid->mTarget && solid->mBody->Kinematic()) {
                const float share = static_cast<float>(i) / static_cast<float>(Parts);
                btTransform place = solid->mBefore;
                // Counted from mBefore and not from the present place, so the last part ends
                // exactly on the target. With 4 parts and a target 8 away, the body advances 2 in
                // each.
                place.setOrigin(place.getOrigin().lerp(ToBullet(*solid->mTarget), share));
                // Without true, Bullet ignores the call for kinematic bodies.
                solid->mRigid.activate(true);
                solid->mRigid.setWorldTransform(place);
            }
        }
        // With 0 substeps Bullet takes one step of just this length instead of cutting time into
        // its own fixed pieces.
        mState->mWorld.stepSimulation(part, 0);
        // Noted after every part, or a touch that ends before the last one would be missed.
        Note(meetings);
    }
    // Cleared after the last part, so that they work through the whole step but not into the next.
    for (Solid* solid : mState->mSolids) {
        solid->mAcceleration = glm::vec3(0);
        solid->mTarget.reset();
    }
    Show(1);
    for (const Meeting& meeting : meetings) {
        Tell(meeting);
    }
}

void PhysicsWorld::Note(std::vector<Meeting>& pMeetings) {
    for (int i = 0; i < mState->mDispatcher.getNumManifolds(); ++i) {
        btPersistentManifold& manifold = *mState->mDispatcher.getManifoldByIndexInternal(i);
        const btManifoldPoint* deepest = nullptr;
        for (int j = 0; j < manifold.getNumContacts(); ++j) {
            const btManifoldPoint& point = manifold.getContactPoint(j);
            // A negative distance means overlap. Of -0.01, -0.03 and 0.02 the second is chosen,
            // and the third does not count as touching.
            if (point.getDistance() <= 0 && (!deepest || point.getDistance() < deepest->getDistance())) {
                deepest = &point;
            }
        }
        // The library leaves this number to its users. Two that have met must part clearly before they meet again.
        const bool met = std::exchange(manifold.m_companionIdA,
                                       deepest || (manifold.m_companionIdA && manifold.getNumContacts() > 0));
        // Leaves only after the flag above is updated, or a pair that has parted would still count
        // as met. One that has touched and is now 0.01 apart keeps the flag while Bullet holds its
        // points.
        if (!deepest) {
            continue;
        }
        Collider* one = Solid::Of(*manifold.getBody0()).At(deepest->m_index0);
        Collider* other = Solid::Of(*manifold.getBody1()).At(deepest->m_index1);
        // Solid pairs are noted when they begin to touch; pairs with a trigger are noted as long
        // as they overlap.
        if (one && other && (!met || one->Trigger || other->Trigger)) {
            pMeetings.push_back({Meeting::Side(*one), Meeting::Side(*other), !met,
                                 FromBullet(deepest->getPositionWorldOnB()), FromBullet(deepest->m_normalWorldOnB)});
        }
    }
}

void PhysicsWorld::Tell(const Meeting& pMeeting) {
    const auto tell = [&](const Meeting::Side& pTo, const Meeting::Side& pOf, const glm::vec3& pNormal) {
        Collider* to = pTo.Get();
        Collider* of = pOf.Get();
        // A trigger is never reported as the other side, so two triggers hear nothing of each
        // other.
        if (!to || !of || of->Trigger) {
            return;
        }
        ForHandlers(*to, [&](ContactHandler& pHandler) {
            // Asked before every handler, since the one before may have switched off either
            // collider.
            if (!pTo.Get() || !pOf.Get()) {
                return;
            }
            if (!to->Trigger) {
                pHandler.OnContact({*of, pMeeting.mPoint, pNormal});
            } else if (pMeeting.mBegins) {
                pHandler.OnTriggerEnter(*of);
            } else {
                pHandler.OnTriggerStay(*of);
            }
        });
    };
    tell(pMeeting.mOne, pMeeting.mOther, pMeeting.mNormal);
    // Bullet's normal points from the second body to the first, so it is turned round for the
    // second.
    tell(pMeeting.mOther, pMeeting.mOne, -pMeeting.mNormal);
}

void PhysicsWorld::Show(float pShare) {
    for (Solid* solid : mState->mSolids) {
        if (solid->mBody) {
            solid->Show(pShare);
        }
    }
}

void PhysicsWorld::Sync() {
    mState->mSyncedFrame = Clock::Frame();
    for (Solid* solid : mState->mSolids) {
        solid->Sync();
    }
}

// Many questions in a frame thus cost one pass. Objects moved after it are found at their old
// place until the next Sync.
void PhysicsWorld::SyncOnce() {
    if (mState->mSyncedFrame != Clock::Frame()) {
        Sync();
    }
}

std::optional<RayHit> PhysicsWorld::RayCast(const Ray& pRay, float pDistance, LayerMask pLayers) {
    SyncOnce();
    Nearest nearest;
    nearest.mLayers = pLayers;
    nearest.mFrom = pRay.Origin;
    nearest.mWay = pRay.Direction * pDistance;
    mState->mWorld.rayTest(ToBullet(nearest.mFrom), ToBullet(nearest.mFrom + nearest.mWay), nearest);
    return nearest.mHit;
}

std::optional<RayHit> PhysicsWorld::SphereCast(const Ray& pRay, float pRadius, float pDistance, LayerMask pLayers) {
    SyncOnce();
    Sweep sweep;
    sweep.mLayers = pLayers;
    const btSphereShape ball(pRadius);
    btTransform from = btTransform::getIdentity(), to = from;
    from.setOrigin(ToBullet(pRay.Origin));
    to.setOrigin(ToBullet(pRay.Origin + pRay.Direction * pDistance));
    mState->mWorld.convexSweepTest(&ball, from, to, sweep);
    if (sweep.mHit) {
        // A hit at 0.25 of a way of 8 is 2 away, provided that the ray's direction has length 1.
        sweep.mHit->Distance *= pDistance;
    }
    return sweep.mHit;
}

std::vector<Collider*> PhysicsWorld::OverlapSphere(const glm::vec3& pCenter, float pRadius, LayerMask pLayers) {
    SyncOnce();
    btSphereShape ball(pRadius);
    // Never added to the world; contactTest uses it and the ball just during the call.
    btCollisionObject object;
    object.setCollisionShape(&ball);
    object.setWorldTransform(btTransform(btQuaternion::getIdentity(), ToBullet(pCenter)));
    Overlaps overlaps;
    overlaps.mLayers = pLayers;
    overlaps.mSelf = &object;
    mState->mWorld.contactTest(&object, overlaps);
    return overlaps.mFound;
}

void RegisterPhysics() {
    RegisterComponent<PhysicsWorld>("PhysicsWorld");
    RegisterComponent<Body>("Body");
    RegisterComponent<Collider>("Collider");
}

}  // namespace Engine
