/*
 * Opens the coin game to Lua. Register names the components to the engine and offers Bind to
 * LuaMgr; Bind then describes three classes to a Script, going straight to C++ members where
 * signatures fit and through small lambdas where an argument has to be tested or converted. Events
 * run the other way: a script hands in a handler, a signal of CoinPusherManager takes it, and game
 * code raises it later. Saved coins cross as flat lists of numbers, whose order GetAllCoinsData
 * and RestoreCoin share.
 */
#include "minigames/coinpusher/Bindings.h"

#include "lua/LuaMgr.h"
#include "minigames/coinpusher/CoinPusherManager.h"

using Engine::Script;
using Engine::ScriptRef;

namespace Tolvar::CoinPusher {
namespace {

// A saved coin is a list of numbers: type, place, angles, velocity, spin, score.
using Record = std::vector<float>;

// A record has 14 numbers: type at 0, place at 1 to 3, angles at 4 to 6, velocity at 7 to 9, spin
// at 10 to 12, score at 13. RestoreCoin reads by these positions, so both have to change together.
// Type and score travel as float, which holds whole numbers exactly up to 16,777,216.
std::vector<Record> GetAllCoinsData(const CoinPusherManager& pManager) {
    std::vector<Record> list;
    for (const CoinSaveData& coin : pManager.GetAllCoinsData()) {
        Record record = {static_cast<float>(coin.CoinType)};
        for (const glm::vec3& vector : {coin.Position, coin.Rotation, coin.Velocity, coin.AngularVelocity}) {
            record.insert(record.end(), {vector.x, vector.y, vector.z});
        }
        record.push_back(static_cast<float>(coin.CollectScore));
        list.push_back(std::move(record));
    }
    return list;
}

void RestoreCoin(CoinPusherManager& pManager, const Record& pCoin) {
    // Any other length is skipped silently, as the indices below run up to 13 without a test of
    // their own.
    if (pCoin.size() == 14) {
        const auto vector = [&](size_t pAt) { return glm::vec3(pCoin[pAt], pCoin[pAt + 1], pCoin[pAt + 2]); };
        pManager.RestoreCoin(
            {static_cast<int>(pCoin[0]), vector(1), vector(4), vector(7), vector(10), static_cast<int>(pCoin[13])});
    }
}

void Bind(Script& pScript) {
    using Manager = CoinPusherManager;
    // The manager does not look at pause: it goes on stepping the physics and calling SyncPusher
    // while that is set. Its own IsPause stops both.
    pScript.Class<PusherSync, Engine::Component>("PusherSync")
        .Field("pause", &PusherSync::pause)
        .Method("PlayMoveWithExitTime", &PusherSync::PlayMoveWithExitTime)
        .Method("AddMoveIndexToQueue", &PusherSync::AddMoveIndexToQueue)
        .Method("HasMoveIndexInQueue", &PusherSync::HasMoveIndexInQueue)
        .Method("ClearQueue", &PusherSync::ClearQueue)
        .Method("PendingMoves", &PusherSync::PendingMoves)
        .Method("GetCurrentMoveIndex", &PusherSync::GetCurrentMoveIndex)
        .Method("LeftMoveTime", &PusherSync::LeftMoveTime)
        .Method("GetCurrentMoveFullDuration", &PusherSync::GetCurrentMoveFullDuration)
        .Method("GetRTimer", &PusherSync::GetRTimer)
        .Field("StartIndex", &PusherSync::StartIndex);
    pScript.Class<CoinDataComponent, Engine::Component>("CoinDataComponent")
        .Method("EnableCollision", [](CoinDataComponent& pCoin) { pCoin.SetCollides(true); })
        .Method("DisableCollision", [](CoinDataComponent& pCoin) { pCoin.SetCollides(false); })
        .Method("StartCollisionDetection", [](CoinDataComponent& pCoin, float) { pCoin.SetCollides(false); })
        .Method("StartSetCoinToBottomLayer", &CoinDataComponent::StartSetCoinToBottomLayer)
        .Method("PlaySound", &CoinDataComponent::PlaySound)
        .Field("CollectScore", &CoinDataComponent::CollectScore);
    auto manager = pScript.Class<Manager, Engine::Component>("CoinPusherManager");
    // Instance needs no object and gives null after Release, so scripts have to test it.
    // OnWallTrigger and OnWallTriggerExit move the walls without changing mClearing; OnUpdate
    // moves them again only when the clearing move next begins or ends.
    manager.Function("Instance", [] { return Manager::Instance.Get(); })
        .Field("IsCanClick", &Manager::IsCanClick)
        .Field("IsPause", &Manager::IsPause)
        .Field("CanSpawnCoin", &Manager::CanSpawnCoin)
        .Field("CurTapTime", &Manager::CurTapTime)
        .Method("SpawnCoin", &Manager::SpawnCoin)
        .Method("SpawnCoinWithDelay", &Manager::SpawnCoinWithDelay)
        .Method("InitCoinMountain", &Manager::InitCoinMountain)
        .Method("SpawnCoinMountain", &Manager::SpawnCoinMountain)
        .Method("SpawnCompensationCoins", &Manager::SpawnCompensationCoins)
        .Method("GetCompensationCoinsPosList", &Manager::GetCompensationCoinsPosList)
        .Method("ClearAllCoinsOnPlayfield", &Manager::ClearAllCoinsOnPlayfield)
        .Method("GetAllCoinsData", &GetAllCoinsData)
        .Method("RestoreCoin", &RestoreCoin)
        .Method("HasCoinsFalling", &Manager::HasCoinsFalling)
        .Method("ExeEvent", &Manager::ExeEvent)
        .Method("PauseTapHereAndPush", &Manager::PauseTapHereAndPush)
        .Method("SetWallActive", &Manager::SetWallActive)
        .Method("RestoreAllCoinsLayer", &Manager::RestoreAllCoinsLayer)
        .Method("PlayCoinPusherSceneMoveAnimation", &Manager::PlayCoinPusherSceneMoveAnimation)
        .Method("OnWallTrigger", [](Manager& pManager) { pManager.PlayWall(true); })
        .Method("OnWallTriggerExit", [](Manager& pManager) { pManager.PlayWall(false); });
    manager.Method("CollectCoin", [](Manager& pManager, const CoinDataComponent* pCoin, Engine::ObjectOf pObject) {
        if (pCoin) {
            pManager.CollectCoin(*pCoin, pObject.Object);
        }
    });
    manager.Method("CollectInvalidCoins",
                   [](Manager& pManager, const CoinDataComponent* pCoin, Engine::ObjectOf pObject) {
                       // Unlike CollectCoin this only raises the signal: no vibration, and no move
                       // for the pusher.
                       if (pCoin) {
                           pManager.OnCollectInvalidCoins(pCoin->CoinType, pObject.Object);
                       }
                   });
    // The inner lambdas outlive Bind, so they copy the member pointer; manager is used by
    // reference only while Bind runs. What SetCanClick writes lasts until the clearing move next
    // begins or ends, when OnUpdate sets IsCanClick anew.
    const auto set = [&](const char* pName, bool Manager::*pField) {
        manager.Method(pName, [=](Manager& pManager, bool pValue) { pManager.*pField = pValue; });
    };
    set("SetCanSpawnCoin", &Manager::CanSpawnCoin);
    set("SetCanClick", &Manager::IsCanClick);
    set("PauseGame", &Manager::IsPause);
    manager.Method("GetIsPause", [](const Manager& pManager) { return pManager.IsPause; });
    manager.Method("Release", &Manager::Release);
    manager.Method("TriggerCompensationCoins", &Manager::TriggerCompensationCoins);
    // Raises the signal and nothing else; TriggerCoinsFallToPusher, for one, goes without the
    // particles of LandCoin.
    const auto notify = [&](const char* pName, auto pSignal) {
        manager.Method(pName, [=](Manager& pManager, PushCoinType pType) { (pManager.*pSignal)(pType); });
    };
    notify("TriggerCoinsFallToPusher", &Manager::OnTriggerCoinsFallToPusher);
    notify("TriggerPlayCoinDropAudio", &Manager::OnTriggerPlayCoinDropAudio);
    // Release empties the same six signals, so scripts have to set their handlers again if the
    // manager is to be used after it.
    const auto event = [&](const char* pName, auto pSignal) {
        manager.Method(pName,
                       [=](Manager& pManager, ScriptRef pHandler) { (pManager.*pSignal).Set(std::move(pHandler)); });
    };
    event("SetOnClickSpawnCoinCallback", &Manager::OnClickSpawnCoin);
    event("SetOnCollectCoinCallback", &Manager::OnCollectCoin);
    event("SetOnCollectInvalidCoinsCallback", &Manager::OnCollectInvalidCoins);
    event("SetOnTriggerCompensationCoinsCallback", &Manager::OnTriggerCompensationCoins);
    event("SetOnTriggerCoinsFallToPusherCallback", &Manager::OnTriggerCoinsFallToPusher);
    event("SetOnTriggerPlayCoinDropAudioCallback", &Manager::OnTriggerPlayCoinDropAudio);
    for (const char* name :
         {"CoinClickSpawnParent", "InitParent", "InitCoinMountainParent", "CompensationCoinParent"}) {
        // All four names give the same object, the CoinSpawnParent of the current
        // CoinSpawnManager, or null when there is no such manager.
        manager.Property(name, [](const Manager&) {  // all coins have one
            const CoinSpawnManager* coins = CoinSpawnManager::Instance;
            return coins ? coins->CoinSpawnParent.Get() : nullptr;
        });
    }
    manager.Fields();
}

}  // namespace

// Seven components are registered, and Bind describes three of them; a new one that scripts are to
// use needs an entry in both places.
void Register() {
    Engine::RegisterComponent<CoinPusherManager>("CoinPusherManager");
    Engine::RegisterComponent<CoinSpawnManager>("CoinSpawnManager");
    Engine::RegisterComponent<CoinDataComponent>("CoinDataComponent");
    Engine::RegisterComponent<BombCoinComponent>("BombCoinComponent");
    Engine::RegisterComponent<CoinTrigger>("CoinTrigger");
    Engine::RegisterComponent<PusherSync>("PusherSync");
    Engine::RegisterComponent<CoinPusherWallManager>("CoinPusherWallManager");
    LuaMgr::Offer(&Bind);
}

}  // namespace Tolvar::CoinPusher
