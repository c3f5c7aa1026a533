/*
 * Runs the coin game frame by frame: it advances the physics in fixed steps, moves the pusher
 * along, watches for the clearing move and reads the touch. A tap drops nothing by itself; it
 * raises OnClickSpawnCoin, whose handler can answer with SpawnCoin, and CoinSpawnManager then
 * makes the coins, some after a delay. What becomes of them comes back through CollectCoin and
 * LandCoin, which raise signals and queue pusher moves. OnEnable claims Instance, and a manager
 * that does not hold it neither steps nor takes taps.
 */
#include "minigames/coinpusher/CoinPusherManager.h"

#include "engine/core/Clock.h"
#include "engine/core/ReadNumber.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointer.h"
#include "ids/SoundIds.h"

#include <stdexcept>

using namespace Tolvar::MiniGames;
using Engine::Clock;
using Engine::SceneObject;
using Engine::TouchPhase;

namespace Tolvar::CoinPusher {

void CoinPusherManager::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(TapInterval, MainCamera, Coin3DCamera, WallAnimator, CoinPusherSceneAnimator, TapHere, WallGo,
                SpawnCoinMountainEffect, CoinLandingEffect, PusherSync, SpawnAreaMin, SpawnAreaMax,
                InitNormalCoinsPosList, InitPusherCoinsPosList, InitCoinMountainPosList, CompensationCoinsPosList,
                CompensationCoinsStartPos, IsNewbie, ClickToAutoDuration, ShakeRadius, ShakeForce,
                CoinSpreadCoefficient);
    pFields.MayBeEmpty(Coin3DCamera, WallAnimator, CoinPusherSceneAnimator, CompensationCoinsStartPos);
}

void CoinPusherManager::OnEnable() {
    // The manager enabled last takes over; an earlier one then fails the test in OnUpdate and
    // stands still.
    Instance = this;
    if (auto* world = Owner().GetInParents<Engine::PhysicsWorld>()) {
        world->Manual = true;
    }
    // The hint's five idle seconds count from here, not from the start of the program.
    mLastTap = Clock::RealTime();
}

void CoinPusherManager::OnDisable() {
    ClearAllCoinsOnPlayfield();
}

void CoinPusherManager::Release() {
    // Drops that still wait end here. Instance is cleared only if it is still this one, so
    // releasing an old manager does not stop its successor.
    StopRoutines();
    if (Instance == this) {
        Instance = nullptr;
    }
    const auto forget = [](auto&... pSignals) { (pSignals.Set({}), ...); };
    forget(OnClickSpawnCoin, OnCollectCoin, OnCollectInvalidCoins, OnTriggerCompensationCoins,
           OnTriggerCoinsFallToPusher, OnTriggerPlayCoinDropAudio);
}

// ---- Time

void CoinPusherManager::OnUpdate() {
    // While the game is stopped a press already begun is forgotten, so lifting the finger after a
    // pause drops nothing.
    auto* world = Owner().GetInParents<Engine::PhysicsWorld>();
    if (Instance != this || IsPause || !world || !PusherSync) {
        mTapping = false;
        return;
    }
    // A slow frame never brings a burst of steps.
    mOwed += std::min(Clock::UnscaledDeltaTime(), 0.05f);
    // Up to one step stays owed to the next frame. From zero, a frame of 0.02 s makes one step of
    // 0.016 and leaves 0.004, which Show gets as 0.25; a frame cut to 0.05 makes three steps or
    // four. Physics and pusher advance by the same slices, so they keep pace with each other.
    while (mOwed > PhysicsStep) {
        world->Step(PhysicsStep);
        PusherSync->SyncPusher(PhysicsStep);
        mOwed -= PhysicsStep;
    }
    world->Show(mOwed / PhysicsStep);

    // Acts only when the clearing move begins or ends. Writing IsCanClick in every frame would
    // undo what scripts set in between.
    if (const bool clears = PusherSync->GetCurrentMoveIndex() == CoinPusher::PusherSync::ClearMove;
        clears != mClearing) {
        mClearing = clears;
        IsCanClick = !clears;
        PlayWall(clears);
    }
    // Once PauseTapHereAndPush has set mHintOff nothing sets it back, so the hint is not shown
    // here again.
    if (TapHere && !mHintOff && Clock::RealTime() - mLastTap >= 5) {
        TapHere->SetActive(true);
    }
    HandleClick();
}

// ---- Taps

std::optional<glm::vec3> CoinPusherManager::PointAt(const glm::vec2& pScreen) const {
    // The mask holds this one layer, so coins on their own layers do not stop the ray. Callers
    // need a PhysicsWorld above this object and a MainCamera.
    static const int sLayer = Engine::Layers::Find("CoinPusherTapCollider");
    auto* world = Owner().GetInParents<Engine::PhysicsWorld>();
    const auto hit = world->RayCast(MainCamera->ScreenRay(pScreen), 100, {1u << sLayer});
    return hit ? std::optional(hit->Point) : std::nullopt;
}

void CoinPusherManager::HandleClick() {
    // mTapping carries a press from its beginning to its end over several frames. Blocked clicks
    // drop it, so a finger put down earlier cannot tap once they are allowed again.
    mTapping = mTapping && IsCanClick;
    if (!IsCanClick || Engine::Input::Touches().empty()) {
        return;
    }
    const Engine::Touch& touch = Engine::Input::Touches().front();
    if (touch.Phase == TouchPhase::Began) {
        mTapping = !Engine::EventSystem::IsOverUi(touch.Position);
    }
    // The exchange runs only when the touch ends, and then uses up the press whatever the later
    // tests say. The interval counts from CurTapTime, which SpawnCoin sets: with 0.2, coins
    // dropped at 10.0 s rule out a tap at 10.15 s but not one at 10.25 s.
    if (touch.Phase != TouchPhase::Ended || !std::exchange(mTapping, false) || !PointAt(touch.Position) ||
        Clock::RealTime() - CurTapTime <= TapInterval) {
        return;
    }
    mLastTap = Clock::RealTime();
    if (TapHere) {
        TapHere->SetActive(false);
    }
    RestoreAllCoinsLayer(true);
    OnClickSpawnCoin();
}

void CoinPusherManager::SpawnCoin(const std::vector<PushCoinType>& pTypes) {
    // Set before the ray is tried, so a miss starts the interval too.
    CurTapTime = Clock::RealTime();
    const auto touches = Engine::Input::Touches();
    const auto point = PointAt(touches.empty() ? Engine::Input::Pointer() : touches.front().Position);
    if (!point) {
        return;
    }
    // Only x and z of the hit matter, as coins start at the area's top. In the default area a hit
    // at x 1.4 gives x 1 and y 1. Three types come after 0, 0.15 and 0.3 seconds.
    const glm::vec3 place = glm::clamp(*point, SpawnAreaMin, SpawnAreaMax);
    for (size_t i = 0; i < pTypes.size(); ++i) {
        SpawnCoinWithDelay({place.x, SpawnAreaMax.y, place.z}, pTypes[i], 0.15f * static_cast<float>(i));
    }
}

void CoinPusherManager::SpawnCoinWithDelay(const glm::vec3& pPosition, PushCoinType pType, float pDelay) {
    StartRoutine(Drop(pPosition, pType, pDelay));
}

// Takes its arguments as copies, because the routine outlives the call and SpawnCoin passes a
// temporary place.
Engine::Task<> CoinPusherManager::Drop(glm::vec3 pPosition, PushCoinType pType, float pDelay) {
    if (pDelay > 0) {
        co_await Engine::Seconds(pDelay);
    }
    // Looked up after the wait, as the spawn manager may have gone by then. Without a coin there
    // is no audio signal.
    if (CoinSpawnManager* coins = CoinSpawnManager::Instance; coins && coins->SpawnCoin(pPosition, pType)) {
        OnTriggerPlayCoinDropAudio(pType);
    }
}

// ---- Many coins at once

void CoinPusherManager::LayOut(const std::vector<glm::vec3>& pPlaces, PushCoinType pType) {
    // These coins lie unturned, asleep and already marked as landed, so a whole pile appears
    // without landing sounds. A CoinSpawnManager must exist.
    for (const glm::vec3& place : pPlaces) {
        if (auto* coin = CoinSpawnManager::Instance->SpawnCoinAtPosition(place, pType, glm::quat(1, 0, 0, 0))) {
            coin->EnablePhysicsAfterSpawn();
        }
    }
}

void CoinPusherManager::InitCoinMountain() {
    LayOut(InitNormalCoinsPosList, PushCoinType::CoinNormal);
    LayOut(InitPusherCoinsPosList, PushCoinType::PusherCoin);
}

void CoinPusherManager::SpawnCoinMountain() {
    if (SpawnCoinMountainEffect) {
        SpawnCoinMountainEffect->SetActive(false);
        SpawnCoinMountainEffect->SetActive(true);
    }
    // Has to come before LayOut, since it would recycle the new coins as well.
    ClearAllCoinsOnPlayfield();
    LayOut(InitCoinMountainPosList, PushCoinType::CoinNormal);
    PlaySound(Sound::CoinPusherMountain);
}

void CoinPusherManager::SpawnCompensationCoins(int pCount) {
    if (CompensationCoinsPosList.empty()) {
        Engine::Log::Error("The scene has no places for compensation coins");
        return;
    }
    for (int i = 0; i < pCount; ++i) {
        // More coins than places begin again at the first: with 10 places, i = 10 goes to place 0.
        // The test above keeps this from dividing by zero.
        const size_t place = static_cast<size_t>(i) % CompensationCoinsPosList.size();
        CoinSpawnManager::Instance->SpawnCoinAtPosition(CompensationCoinsPosList[place], PushCoinType::CoinNormal,
                                                        Tumble());
    }
}

std::vector<glm::vec3> CoinPusherManager::GetCompensationCoinsPosList(int pCount) const {
    const glm::vec3 corner = CompensationCoinsStartPos ? CompensationCoinsStartPos->LocalPosition() : glm::vec3(0);
    std::vector<glm::vec3> places;
    for (int i = 0; i < pCount; ++i) {
        // Five along x, six rows along z, then the next layer up, so 30 to a layer. For i = 37 the
        // factors are 2, 1 and 1, which gives an offset of (-0.6, 0.07, 0.3).
        places.push_back(corner + glm::vec3(-0.3f, 0.07f, 0.3f) * glm::vec3(i % 5, i / 30, i / 5 % 6));
    }
    return places;
}

void CoinPusherManager::TriggerCompensationCoins(PushCoinType pType) {
    if (CanSpawnCoin) {
        OnTriggerCompensationCoins(pType);
    }
}

void CoinPusherManager::ClearAllCoinsOnPlayfield() {
    if (CoinSpawnManager* coins = CoinSpawnManager::Instance) {
        coins->RecycleAllCoins();
    }
}

void CoinPusherManager::CollectCoin(const CoinDataComponent& pCoin, SceneObject* pObject) {
    // Read before the scripts run, so the switch does not depend on what they do to the coin.
    const PushCoinType type = pCoin.CoinType;
    OnCollectCoin(type, pObject);
    switch (type) {
        case PushCoinType::CoinNormal: return Vibrate(VibrateType::VibrateLightShort);
        case PushCoinType::BigCoin:
        case PushCoinType::GreenCardPackage: return Vibrate(VibrateType::VibrateMediumShort);
        case PushCoinType::PusherCoin:
            Vibrate(VibrateType::VibrateMediumShort);
            return PusherSync->AddMoveIndexToQueue(CoinPusher::PusherSync::PushMove);
        case PushCoinType::ClearCoin:
            Vibrate(VibrateType::VibrateHeavyShort);
            return PusherSync->AddMoveIndexToQueue(CoinPusher::PusherSync::ClearMove);
        case PushCoinType::Bomb: return;
    }
}

void CoinPusherManager::LandCoin(const CoinDataComponent& pCoin) {
    if (CoinLandingEffect) {
        CoinLandingEffect->Owner().SetPosition(pCoin.Owner().Position());
        CoinLandingEffect->Emit(8);
    }
    OnTriggerCoinsFallToPusher(pCoin.CoinType);
}

bool CoinPusherManager::HasCoinsFalling() const {
    const CoinSpawnManager* coins = CoinSpawnManager::Instance;
    return coins && std::ranges::any_of(coins->GetActiveCoin(), [](const CoinDataComponent* pCoin) {
               // Speed or spin alone is enough, but only for a body that is awake and collides.
               // Speed 0.3 with spin 0.4 counts as settled, speed 0.3 with spin 1 as falling.
               const Engine::Body* body = pCoin->Rigidbody;
               return body && pCoin->Collides() && !body->IsAsleep() &&
                      (glm::length(body->Velocity()) >= 0.5f || glm::length(body->Spin()) >= 1);
           });
}

std::vector<CoinSaveData> CoinPusherManager::GetAllCoinsData() const {
    std::vector<CoinSaveData> saved;
    if (const CoinSpawnManager* coins = CoinSpawnManager::Instance) {
        for (const CoinDataComponent* coin : coins->GetActiveCoin()) {
            const SceneObject& object = coin->Owner();
            if (object.LocalPosition().y > -1) {
                saved.push_back({static_cast<int>(coin->CoinType), object.LocalPosition(), object.Angles(),
                                 coin->Rigidbody->Velocity(), coin->Rigidbody->Spin(), coin->CollectScore});
            }
        }
    }
    return saved;
}

void CoinPusherManager::RestoreCoin(const CoinSaveData& pCoin) {
    auto* coin = CoinSpawnManager::Instance->SpawnCoinAtPosition(
        pCoin.Position, static_cast<PushCoinType>(pCoin.CoinType), Engine::FromAngles(pCoin.Rotation));
    if (coin) {
        coin->CollectScore = pCoin.CollectScore;
        // The saved speed only decides how the coin comes back: below 0.5 it sleeps and counts as
        // landed, otherwise it is not put to sleep and can still report its landing.
        if (glm::length(pCoin.Velocity) < 0.5f) {
            coin->EnablePhysicsAfterSpawn();
        }
    }
}

// ---- The scene's parts

void CoinPusherManager::ExeEvent(const std::string& pCommand, const std::string& pData) {
    // Both pause commands share one assignment. Unknown commands are ignored, and pData is read
    // only for a move.
    if (pCommand == "PausePusherAni" || pCommand == "RestartPusherAni") {
        PusherSync->pause = pCommand == "PausePusherAni";
    } else if (pCommand == "PlayPusherAnimWithExitTime") {
        PusherSync->AddMoveIndexToQueue(Engine::RequireNumber<int>(pData));
    }
}

void CoinPusherManager::PauseTapHereAndPush() {
    mHintOff = true;
    if (TapHere) {
        TapHere->SetActive(false);
    }
    PusherSync->pause = true;
}

void CoinPusherManager::RestoreAllCoinsLayer(bool pInFront) {
    if (Coin3DCamera) {
        Coin3DCamera->Depth = pInFront ? 1 : -1;
    }
}

void CoinPusherManager::PlayCoinPusherSceneMoveAnimation() {
    if (CoinPusherSceneAnimator) {
        CoinPusherSceneAnimator->SetEnabled(true);
        CoinPusherSceneAnimator->Play("Animation_3DCameraPush");
    }
}

void CoinPusherManager::SetWallActive(bool pActive) {
    if (WallGo) {
        // This writes x and z as well, so WallGo has to belong at 0 on both axes below its parent.
        WallGo->SetLocalPosition({0, pActive ? 0 : -3.5f, 0});
        WallGo->SetActive(pActive);
    }
}

void CoinPusherManager::PlayWall(bool pRises) {
    if (WallAnimator) {
        WallAnimator->SetEnabled(true);
        WallAnimator->Play(pRises ? "TBJ_SideWall_Action" : "TBJ_SideWall_Close");
    }
    using Wall = CoinPusherWallManager;
    // Works beside the animator, and either may be missing: without WallGo the loop gets an empty
    // list.
    for (Wall* wall : WallGo ? WallGo->GetAllInChildren<Wall>() : std::vector<Wall*>()) {
        wall->SetState(pRises ? Wall::CoinPusherWallState::MovingUp : Wall::CoinPusherWallState::MovingDown);
    }
}

}  // namespace Tolvar::CoinPusher
