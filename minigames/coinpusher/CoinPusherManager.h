#pragma once

#include "engine/render/Particles.h"
#include "minigames/coinpusher/Coins.h"
#include "minigames/coinpusher/PusherSync.h"

namespace Tolvar::CoinPusher {

/// A coin as a saved game has it: a place below the parent of all coins, angles in degrees.
struct CoinSaveData {
    int CoinType = 0;
    glm::vec3 Position = glm::vec3(0), Rotation = glm::vec3(0);
    glm::vec3 Velocity = glm::vec3(0), AngularVelocity = glm::vec3(0);
    int CollectScore = 0;
};

/// The coin game's centre: steps its physics, takes taps, drops and lays out coins. What a tap drops and a coin brings
/// is up to the scripts.
class CoinPusherManager : public Engine::Component {
public:
    static inline Engine::Handle<CoinPusherManager> Instance;
    static constexpr float PhysicsStep = 0.016f;

    float TapInterval = 0.2f;  ///< real seconds from dropped coins to the next tap
    bool IsCanClick = true;    ///< off while the pusher clears the shelf
    bool IsPause = false;
    bool CanSpawnCoin = true;  ///< whether the scripts hear of compensation
    double CurTapTime = 0;     ///< when SpawnCoin was called last, in real seconds

    // Scripts alone read and set these.
    bool IsNewbie = true;
    float ClickToAutoDuration = 0.5f, ShakeRadius = 5, ShakeForce = 25'000, CoinSpreadCoefficient = 0.15f;

    // ---- The scene

    Engine::Handle<Engine::Camera> MainCamera, Coin3DCamera;
    Engine::Handle<Engine::Animator> WallAnimator, CoinPusherSceneAnimator;
    Engine::Handle<Engine::SceneObject> TapHere, WallGo, SpawnCoinMountainEffect;
    Engine::Handle<Engine::ParticleSystem> CoinLandingEffect;
    Engine::Handle<CoinPusher::PusherSync> PusherSync;
    /// Coins are dropped between these, below the parent of all coins.
    glm::vec3 SpawnAreaMin = glm::vec3(-1), SpawnAreaMax = glm::vec3(1);
    std::vector<glm::vec3> InitNormalCoinsPosList, InitPusherCoinsPosList, InitCoinMountainPosList,
        CompensationCoinsPosList;
    Engine::Handle<Engine::SceneObject> CompensationCoinsStartPos;

    // ---- What the scripts hear

    MiniGames::ScriptSignal<> OnClickSpawnCoin;  ///< a tap: time to call SpawnCoin
    MiniGames::ScriptSignal<PushCoinType, Engine::SceneObject*> OnCollectCoin;
    MiniGames::ScriptSignal<PushCoinType, Engine::SceneObject*> OnCollectInvalidCoins;  ///< lost at a side
    MiniGames::ScriptSignal<PushCoinType> OnTriggerCompensationCoins;
    MiniGames::ScriptSignal<PushCoinType> OnTriggerCoinsFallToPusher;  ///< see LandCoin
    MiniGames::ScriptSignal<PushCoinType> OnTriggerPlayCoinDropAudio;

    // ---- Coins

    /// Where the finger is, one after another.
    void SpawnCoin(const std::vector<PushCoinType>& pTypes);
    void SpawnCoinWithDelay(const glm::vec3& pPosition, PushCoinType pType, float pDelay);
    void InitCoinMountain();
    void SpawnCoinMountain();
    void SpawnCompensationCoins(int pCount);
    /// Places for so many coins in rows and layers, from the corner CompensationCoinsStartPos on.
    std::vector<glm::vec3> GetCompensationCoinsPosList(int pCount) const;
    void TriggerCompensationCoins(PushCoinType pType);
    /// What the player has won, and the object that has told.
    void CollectCoin(const CoinDataComponent& pCoin, Engine::SceneObject* pObject);
    /// The coin lies among the others for the first time.
    void LandCoin(const CoinDataComponent& pCoin);
    bool HasCoinsFalling() const;
    std::vector<CoinSaveData> GetAllCoinsData() const;
    /// Puts a saved coin back. It lies still, unless it was falling.
    void RestoreCoin(const CoinSaveData& pCoin);
    void ClearAllCoinsOnPlayfield();

    /// The game stands still, and the scripts hear nothing more of it, until it is switched on again.
    void Release();

    // ---- The scene's parts

    /// "PausePusherAni", "RestartPusherAni", or "PlayPusherAnimWithExitTime" with the number of a move. Throws when
    /// that is none.
    void ExeEvent(const std::string& pCommand, const std::string& pData);
    void PauseTapHereAndPush();
    /// Shows the coins that fall in front of all others, or behind them.
    void RestoreAllCoinsLayer(bool pInFront);
    void PlayCoinPusherSceneMoveAnimation();
    void SetWallActive(bool pActive);
    /// The walls below WallGo close the shelf's open sides; they do so while the pusher clears it.
    void PlayWall(bool pRises);

    void Describe(Engine::Fields& pFields) override;
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void HandleClick();
    std::optional<glm::vec3> PointAt(const glm::vec2& pScreen) const;
    void LayOut(const std::vector<glm::vec3>& pPlaces, PushCoinType pType);
    Engine::Task<> Drop(glm::vec3 pPosition, PushCoinType pType, float pDelay);

    float mOwed = 0;  // seconds not stepped yet
    double mLastTap = 0;
    bool mTapping = false, mClearing = false, mHintOff = false;
};

}  // namespace Tolvar::CoinPusher
