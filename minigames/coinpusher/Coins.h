#pragma once

#include "engine/animation/Animator.h"
#include "engine/physics/PhysicsWorld.h"
#include "minigames/Common.h"

#include <map>

/// A game of coins: they drop onto a shelf, where a pusher shoves them over the edge.
namespace Tolvar::CoinPusher {

enum class PushCoinType { CoinNormal, BigCoin, Bomb, GreenCardPackage, PusherCoin, ClearCoin };

/// A coin. Those that have just been dropped lie on a layer of their own, which a camera shows in front.
class CoinDataComponent : public Engine::Component {
public:
    PushCoinType CoinType = {};
    Engine::Handle<Engine::Body> Rigidbody;
    int64_t CoinId = 0;      ///< for good, also when it comes out of its pool again
    bool IsRecycle = false;  ///< has left the game
    int CollectScore = 0;
    bool HasLanded = false;  ///< that has been told, or is no news

    void SetCoinToLayer(bool pTop);
    bool IsOnBottomLayer() const { return mOnBottom; }
    void SetIsNeedAppearEffect() { mAppears = true; }
    void StartSetCoinToBottomLayer();  ///< after a moment
    /// Switched off, it falls through everything.
    void SetCollides(bool pCollides);
    bool Collides() const { return mCollides; }
    /// How it lands; once in its life.
    void PlaySound();
    /// The coin lies still until something touches it.
    void EnablePhysicsAfterSpawn();

    void Describe(Engine::Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override;

private:
    Engine::Handle<Engine::SceneObject> mAppearEffect;
    bool mOnBottom = false, mAppears = false, mCollides = true;
};

/// Makes the coins, and knows those in the game.
class CoinSpawnManager : public Engine::Component {
public:
    static inline Engine::Handle<CoinSpawnManager> Instance;

    struct CoinTypeObjStruct {
        PushCoinType Type = {};
        std::string TemplateName;
        void Describe(Engine::Fields& pFields);
    };
    std::vector<CoinTypeObjStruct> CoinTemplates;  ///< the first of a type counts
    Engine::Handle<Engine::SceneObject> CoinSpawnParent;

    /// Makes one at a place below the parent; null, with a line in the log, when there is no template.
    CoinDataComponent* SpawnCoinAtPosition(const glm::vec3& pPosition, PushCoinType pType, const glm::quat& pRotation,
                                           bool pTopLayer = false);
    /// Makes a coin that the player drops: it tumbles.
    CoinDataComponent* SpawnCoin(const glm::vec3& pPosition, PushCoinType pType);
    void RecycleCoin(CoinDataComponent& pCoin);
    void RecycleAllCoins();
    /// The coins in the order in which they came.
    std::vector<CoinDataComponent*> GetActiveCoin() const;
    int ActiveCoinCount() const { return static_cast<int>(GetActiveCoin().size()); }

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override { Instance = this; }

private:
    std::vector<Engine::Handle<CoinDataComponent>> mCoins;
    int64_t mNextCoinId = 1;
};

/// Three angles up to this many degrees to either side.
glm::quat Tumble(float pMost = 60);

/// Makes a coin a bomb: after a moment it goes off and throws what lies in front of it forward. Its fuse
/// stands still while the game is paused.
class BombCoinComponent : public Engine::Component {
public:
    float fuseTime = 1, addForceTime = 0.5f, destroyTime = 0.8f;
    float explosionRadius = 0.5f, explosionForce = 140;
    Engine::LayerMask damageLayerMask;
    Engine::Handle<Engine::Animator> anim;

    void CancelExplode() { StopRoutines(); }

    void Describe(Engine::Fields& pFields) override;
    void OnEnable() override;
    void OnDisable() override { StopRoutines(); }

private:
    Engine::Task<> Explode();
    void Push();
};

/// A volume that does something to the coins in it.
class CoinTrigger : public Engine::Component, public Engine::ContactHandler {
public:
    enum class Kind {
        Collect,   ///< the player has won it
        Remove,    ///< lost at a side
        Landing,   ///< told once in a coin's life
        SetLayer,  ///< it lies among the others now
        Disarm     ///< bombs
    };
    Kind Does = Kind::Collect;

    void Describe(Engine::Fields& pFields) override { pFields("does", Does); }
    void OnTriggerEnter(Engine::Collider& pOther) override;
    void OnTriggerStay(Engine::Collider& pOther) override;
};

}  // namespace Tolvar::CoinPusher
