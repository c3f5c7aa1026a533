/*
 * Makes coins, keeps track of them and takes them back. CoinSpawnManager spawns an object from the
 * template for a type and lists its CoinDataComponent until RecycleCoin removes it; disabling a
 * coin resets it for its next use. CoinTrigger volumes turn contacts into calls to
 * CoinPusherManager and recycle the coins that leave play. Two flags keep things from happening
 * twice, HasLanded for the landing and IsRecycle for the return. A bomb is a coin with a routine
 * that counts down, pushes its neighbours and recycles itself.
 */
#include "minigames/coinpusher/Coins.h"

#include "engine/core/Clock.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "ids/SoundIds.h"
#include "minigames/coinpusher/CoinPusherManager.h"

using namespace Tolvar::MiniGames;
using Engine::SceneObject;

namespace Tolvar::CoinPusher {
namespace {

void DescribeType(Engine::Fields& pFields, PushCoinType& pType) {
    pFields("PushCoinType", pType);
}

}  // namespace

// Each axis is drawn on its own: with pMost 10, x, y and z each lie between -10 and 10 degrees.
glm::quat Tumble(float pMost) {
    const float x = Chance::Range(-pMost, pMost), y = Chance::Range(-pMost, pMost), z = Chance::Range(-pMost, pMost);
    return Engine::FromAngles({x, y, z});
}

// ---- A coin

void CoinDataComponent::Describe(Engine::Fields& pFields) {
    DescribeType(pFields, CoinType);
    LIST_FIELDS(Rigidbody);
    pFields("appearEffect", mAppearEffect);
}

void CoinDataComponent::SetCoinToLayer(bool pTop) {
    static const int sTop = Engine::Layers::Find("Coin3D"), sBottom = Engine::Layers::Find("3DCoinPusher");
    mOnBottom = !pTop;
    Owner().SetLayerOfTree(pTop ? sTop : sBottom);
}

void CoinDataComponent::StartSetCoinToBottomLayer() {
    // The coin is a parameter and not a capture: the lambda is gone once StartSetCoinToBottomLayer
    // returns, and the waiting routine could no longer read what it had captured.
    const auto wait = [](CoinDataComponent& pCoin) -> Engine::Task<> {
        co_await Engine::Seconds(0.5f);
        pCoin.SetCoinToLayer(false);
    };
    StartRoutine(wait(*this));
}

void CoinDataComponent::SetCollides(bool pCollides) {
    // Only a change does any work. The body is woken because a sleeping one could stay where it is
    // although its support has gone.
    if (std::exchange(mCollides, pCollides) != pCollides) {
        for (auto* collider : Owner().GetAllInChildren<Engine::Collider>(true)) {
            collider->SetEnabled(pCollides);
        }
        Rigidbody->WakeUp();
    }
}

void CoinDataComponent::PlaySound() {
    // The Landing volume of CoinTrigger uses the same flag, so whichever comes first rules out the
    // other until OnEnable clears it.
    if (!std::exchange(HasLanded, true)) {
        MiniGames::PlaySound(CoinType == PushCoinType::Bomb               ? Sound::CoinPusherBombLand
                             : CoinType == PushCoinType::GreenCardPackage ? Sound::CoinPusherPackageLand
                                                                          : Sound::CoinPusherCoinLand);
    }
}

void CoinDataComponent::OnEnable() {
    HasLanded = false;
    // Holds for one enabling only, so a coin used again shows the effect only when asked to anew.
    const bool appears = std::exchange(mAppears, false);
    if (mAppearEffect) {
        mAppearEffect->SetActive(appears);
    }
    switch (CoinType) {
        case PushCoinType::CoinNormal: return Vibrate(VibrateType::VibrateLightShort);
        case PushCoinType::BigCoin:
        case PushCoinType::Bomb: return Vibrate(VibrateType::VibrateHeavyShort);
        default: return Vibrate(VibrateType::VibrateMediumShort);
    }
}

// Undoes what one life leaves behind, so the next starts colliding, on the bottom layer and at
// rest. SpawnCoin passes through here too when it switches a coin off.
void CoinDataComponent::OnDisable() {
    SetCollides(true);
    SetCoinToLayer(false);
    if (Rigidbody) {
        Rigidbody->SetVelocity(glm::vec3(0));
        Rigidbody->SetSpin(glm::vec3(0));
    }
}

// For coins laid out at rest: asleep, a pile keeps its shape until something disturbs it.
void CoinDataComponent::EnablePhysicsAfterSpawn() {
    HasLanded = true;
    if (Rigidbody) {
        Rigidbody->SetKinematic(false);
        Rigidbody->Sleep();
    }
}

// ---- All of them

void CoinSpawnManager::CoinTypeObjStruct::Describe(Engine::Fields& pFields) {
    DescribeType(pFields, Type);
    LIST_FIELDS(TemplateName);
}

void CoinSpawnManager::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(CoinTemplates, CoinSpawnParent);
}

// Gives null when there are no templates, none fits the type, or the spawned object is missing or
// has no CoinDataComponent, so callers have to test the result.
CoinDataComponent* CoinSpawnManager::SpawnCoinAtPosition(const glm::vec3& pPosition, PushCoinType pType,
                                                         const glm::quat& pRotation, bool pTopLayer) {
    if (CoinTemplates.empty()) {
        ZelFramework::QsDebug::LogError("[CoinSpawnManager] 未配置任何金币预制体", "Log");
        return nullptr;
    }
    const auto found = std::ranges::find(CoinTemplates, pType, &CoinTypeObjStruct::Type);
    if (found == CoinTemplates.end()) {
        ZelFramework::QsDebug::LogWarning(
            ZelFramework::Format("[CoinSpawnManager] 未找到类型为 {0} 的金币预制体", pType), "Log");
        return nullptr;
    }
    SceneObject* object = Spawn(found->TemplateName, CoinSpawnParent);
    auto* coin = object ? object->Get<CoinDataComponent>() : nullptr;
    if (!coin) {
        return nullptr;
    }
    object->SetLocalPosition(pPosition);
    object->SetRotation(pRotation);
    coin->CoinType = pType;
    coin->IsRecycle = false;
    // 0 stands for no id yet; a coin used again keeps the one it has.
    coin->CoinId = coin->CoinId ? coin->CoinId : mNextCoinId++;
    // Below -0.37 a coin goes to the bottom layer even if the top is asked for: -0.4 does, -0.3
    // does not.
    coin->SetCoinToLayer(pTopLayer && pPosition.y >= -0.37f);
    mCoins.emplace_back(coin);
    return coin;
}

CoinDataComponent* CoinSpawnManager::SpawnCoin(const glm::vec3& pPosition, PushCoinType pType) {
    CoinDataComponent* coin = SpawnCoinAtPosition(pPosition, pType, Tumble(), true);
    if (coin) {
        // Once more, now that it is where it appears.
        coin->Owner().SetActive(false);
        // Has to follow the switching off, as OnDisable puts the coin on the bottom layer. The
        // effect has to be asked for before the switching on, as OnEnable uses up the request.
        coin->SetCoinToLayer(true);
        coin->SetIsNeedAppearEffect();
        coin->Owner().SetActive(true);
    }
    return coin;
}

void CoinSpawnManager::RecycleCoin(CoinDataComponent& pCoin) {
    if (!std::exchange(pCoin.IsRecycle, true)) {
        std::erase_if(mCoins, [&](const auto& pOther) { return pOther.Get() == &pCoin; });
        Release(&pCoin.Owner());
    }
}

void CoinSpawnManager::RecycleAllCoins() {
    // Runs over the copy from GetActiveCoin, because RecycleCoin erases from mCoins and would
    // upset a loop over that list itself.
    for (CoinDataComponent* coin : GetActiveCoin()) {
        RecycleCoin(*coin);
    }
}

std::vector<CoinDataComponent*> CoinSpawnManager::GetActiveCoin() const {
    std::vector<CoinDataComponent*> coins;
    std::ranges::copy_if(mCoins, std::back_inserter(coins), [](const auto& pCoin) { return pCoin.Get() != nullptr; });
    return coins;
}

// ---- Bombs

void BombCoinComponent::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(fuseTime, addForceTime, destroyTime, explosionRadius, explosionForce, damageLayerMask, anim);
}

void BombCoinComponent::OnEnable() {
    PlaySound(Sound::CoinPusherBombFuse);
    StartRoutine(Explode());
}

Engine::Task<> BombCoinComponent::Explode() {
    const auto wait = [](float pSeconds) -> Engine::Task<> {
        // Counted frame by frame instead of with Engine::Seconds, so that IsPause halts the
        // countdown. Without a manager it runs on.
        while (pSeconds > 0) {
            co_await Engine::NextFrame();
            const CoinPusherManager* manager = CoinPusherManager::Instance;
            pSeconds -= manager && manager->IsPause ? 0 : Engine::Clock::UnscaledDeltaTime();
        }
    };
    // The waits add up: with 3, 0.1 and 1 seconds the bang sounds at about 3, the push comes at
    // 3.1 and the coin goes at 4.1.
    co_await wait(fuseTime);
    PlaySound(Sound::CoinPusherBomb);
    if (anim) {
        anim->Play("Boom");
    }
    co_await wait(addForceTime);
    Vibrate(VibrateType::VibrateMediumLong);
    Push();
    co_await wait(destroyTime);
    const Engine::Handle<CoinPusherManager> manager = CoinPusherManager::Instance;
    if (CoinSpawnManager* coins = CoinSpawnManager::Instance) {
        coins->RecycleCoin(*Owner().Get<CoinDataComponent>());  // which stops this routine when it waits next
    }
    // No wait may stand between the recycling and this call, or it would not be reached. The bomb
    // has left the list of coins by the time scripts hear of it.
    if (manager) {
        manager->TriggerCompensationCoins(PushCoinType::Bomb);
    }
}

void BombCoinComponent::Push() {
    auto* world = Owner().GetInParents<Engine::PhysicsWorld>();
    if (!world) {
        return;
    }
    const glm::vec3 middle = Owner().Position();
    for (const Engine::Collider* collider : world->OverlapSphere(middle, explosionRadius, damageLayerMask)) {
        Engine::Body* body = collider->GetBody();
        if (!body || collider->Owner().Tag != "CoinPusherCoin") {
            continue;
        }
        const glm::vec3 way = body->Position() - middle;
        // Pushes only towards +z, and only within the radius as seen from above. The height
        // difference gives way to a fixed 1.5: for x 0 and z 2 the direction is (0, 1.5, 2) / 2.5
        // = (0, 0.6, 0.8). Distance changes the slope, not the strength.
        if (way.z > 0 && std::hypot(way.x, way.z) <= explosionRadius) {
            body->Accelerate(glm::normalize(glm::vec3(way.x, 1.5f, way.z)) * explosionForce);
        }
    }
}

// ---- Volumes

void CoinTrigger::OnTriggerEnter(Engine::Collider& pOther) {
    auto* coin = pOther.Owner().GetInParents<CoinDataComponent>();
    CoinPusherManager* manager = CoinPusherManager::Instance;
    CoinSpawnManager* coins = CoinSpawnManager::Instance;
    if (!coin || coin->IsRecycle || !manager || !coins) {
        return;
    }
    switch (Does) {
        // The manager goes first, since its handlers get the object and should find it still in
        // play.
        case Kind::Collect: manager->CollectCoin(*coin, &coin->Owner()); return coins->RecycleCoin(*coin);
        case Kind::Remove:
            manager->OnCollectInvalidCoins(coin->CoinType, &coin->Owner());
            return coins->RecycleCoin(*coin);
        case Kind::Landing:
            if (!std::exchange(coin->HasLanded, true)) {
                manager->LandCoin(*coin);
            }
            return;
        case Kind::SetLayer: return OnTriggerStay(pOther);
        case Kind::Disarm:
            if (auto* bomb = coin->Owner().Get<BombCoinComponent>()) {
                bomb->CancelExplode();
            }
    }
}

void CoinTrigger::OnTriggerStay(Engine::Collider& pOther) {
    // Repeated while the contact lasts, as a coin may be put on the top layer when it is already
    // inside. The layer test spares it a new walk through the tree each time.
    auto* coin = Does == Kind::SetLayer ? pOther.Owner().GetInParents<CoinDataComponent>() : nullptr;
    if (coin && !coin->IsOnBottomLayer()) {
        coin->SetCoinToLayer(false);
    }
}

}  // namespace Tolvar::CoinPusher
