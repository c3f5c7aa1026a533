#pragma once

#include "engine/render/Camera.h"
#include "engine/render/Sprite.h"
#include "minigames/Common.h"
#include "minigames/pinball/PinBallConfig.h"
#include "minigames/pinball/PinBallLevelLoader.h"

#include <array>
#include <deque>
#include <set>

namespace PinBall {

class PinBallController;
class TurretController;
struct SavedMarble;

/// How likely one marble of a burst is a super marble, by the number of blocks that are left.
struct PinBallSuperChanceRule {
    std::string name;
    int minBlocks = 0, maxBlocks = 0;
    float chance = 0;
};

/// The marble game's centre: builds levels, counts what breaks, knows the marbles in play and tells the scripts, which
/// open the gate for shots and decide what a shot costs and a win brings.
class PinBallGameManager : public Engine::Component {
public:
    static inline Engine::Handle<PinBallGameManager> Instance;

    // ---- The scene

    Engine::Handle<PinBallLevelLoader> levelLoader;
    std::shared_ptr<PinBallLevelManifest> levelManifest, levelManifest3, levelManifest4;
    Engine::Handle<Engine::SceneObject> LaunchRoot;
    std::shared_ptr<PinBallConfig> config;
    /// The settings of the running game; null when there is none.
    static PinBallConfig* Config() { return Instance ? Instance->config.get() : nullptr; }
    std::vector<Engine::Handle<Engine::SceneObject>> hiddenObjects;  ///< decorations
    Engine::Handle<Engine::SceneObject> PinBallMask;                 ///< shown in their place
    std::vector<Engine::Handle<Engine::Camera>> cameras;
    Engine::Handle<Engine::SceneObject> boardViewportBottomLeft, boardViewportTopRight;  ///< corners of the board
    Engine::Handle<Engine::SpriteRenderer> blockSpriteRenderer;                          ///< the board's background
    Engine::Handle<Engine::SceneObject> PinBallFillRoot;

    // What the cameras show at least, and on how high a screen; units of the interface.
    float cameraContentWidth = 0, cameraContentHeight = 0, cameraDesignHeight = 0;
    bool cameraCanMagnify = false;
    float cameraScaleAdjust = 0;

    // ---- Levels. False when one cannot be built; the log tells why.

    bool LoadLevel(int pIndex);
    /// Builds a level with nothing but these blocks.
    bool BuildLevelFromSave(int pIndex, const std::vector<SavedBlock>& pBlocks);
    std::vector<SavedBlock> ExportAliveBlocksForSave() const;
    int CurrentLevelIndex = 0;
    std::shared_ptr<const PinBallLevelData> CurrentLevelData() const;
    int GetCurrentLevelTargetCountFromConfig(int pLevel) const;

    /// 3 or 4; each has levels of its own.
    void SetCurrentGuideLineVal(int pValue);
    int GetCurrentGuideLineVal() const { return mGuideLineVal; }

    // ---- What the scripts hear

    Tolvar::MiniGames::ScriptSignal<> OnLevelRewardSettlement;          ///< the last target is gone
    Tolvar::MiniGames::ScriptSignal<> OnLevelCleared;                   ///< so is everything else
    Tolvar::MiniGames::ScriptSignal<int, int> OnTargetBlockEliminated;  ///< targets left, and at first
    Tolvar::MiniGames::ScriptSignal<> OnBlocksHit;  ///< some may have been damaged, and the rest of it has been told
    Tolvar::MiniGames::ScriptSignal<int> OnComboChanged;
    Tolvar::MiniGames::ScriptSignal<int> OnMarblesFired;  ///< a burst of so many begins
    Tolvar::MiniGames::ScriptSignal<> OnAimStarted;
    Tolvar::MiniGames::ScriptSignal<> OnFireBlocked;  ///< the gate is closed
    Tolvar::MiniGames::ScriptSignal<int> OnMaxMarblesReached;
    Tolvar::MiniGames::ScriptSignal<> OnSuperBallFired;
    Tolvar::MiniGames::ScriptSignal<int> OnPowerupTriggered;  ///< see PinBallPowerupIds::TriggerCode
    /// 1 for the deviate rule, 2 for the tendency rule; whether the marble broke a block after it; blocks left then.
    Tolvar::MiniGames::ScriptSignal<int, int, int> OnDynamicDeflectionResult;
    Tolvar::MiniGames::ScriptSignal<Engine::SceneObject*> OnMarbleKilled;
    Tolvar::MiniGames::ScriptSignal<bool> OnVisibilityChanged;  ///< of the panel for developers

    // ---- Counts

    int GetRemainingBlockCount() const { return mRemaining; }
    int GetTargetBlockCount() const { return mTargets; }
    int GetInitialTargetBlockCount() const { return mInitialTargets; }
    int GetComboCount() const { return mCombo; }
    int BallsFired = 0;  ///< since the level was built
    void DecrementRemainingBlockCount() { mRemaining = std::max(mRemaining - 1, 0); }
    void IncrementCombo();

    // ---- Marbles

    bool CanFire = false;  ///< the gate, which the scripts open
    void RegisterMarble(Engine::SceneObject& pMarble);
    void RemoveMarble(Engine::SceneObject& pMarble);
    void RecycleAllMarbles(bool pPlayForceDestroyEffect);
    void PauseAllMarbles(bool pPaused);
    int GetMovingMarbleCount() const;
    /// The marbles that fly, and those that are being fired.
    std::vector<SavedMarble> ExportMarblesForSave() const;
    void RestoreMarble(const SavedMarble& pMarble);
    int GetActiveMarbleCount() const { return static_cast<int>(mMarbles.size()); }
    void ClearAimGuide();

    // ---- Hits

    /// While one of these lives, a hit is worked on: the scripts hear what it has brought when the last one ends. So
    /// whoever hears of something may build a level.
    class Hit {
    public:
        explicit Hit(PinBallGameManager& pManager) : mManager(pManager) { ++mManager.mHits; }
        Hit(const Hit&) = delete;
        Hit& operator=(const Hit&) = delete;
        ~Hit() {
            if (mManager.mHits == 1) {
                mManager.Tell(mManager.OnBlocksHit);
            }
            --mManager.mHits;
            mManager.TellNews();
        }

    private:
        PinBallGameManager& mManager;
    };
    template <class... Args>
    void Tell(Tolvar::MiniGames::ScriptSignal<Args...>& pEvent, std::type_identity_t<Args>... pArgs) {
        mNews.push_back([&pEvent, pArgs...] { pEvent(pArgs...); });
        TellNews();
    }

    /// Whether the block has lost hp.
    bool TryOnSameColorHit(PinBallController* pMarble, PinBallBlock& pBlock);
    /// Counts one that something else than a marble has broken, but for the blocks that are left.
    void NotifyBlockDestroyed(const PinBallBlock& pBlock);
    /// A row or column that a block clears, which is left out itself.
    struct Line {
        bool IsColumn;
        int Index, SkippedId;
        glm::vec3 Position;
    };
    /// Hits every block of the line but those hit already, and clears the further lines that this brings.
    void TriggerLineClear(const Line& pLine, std::set<int>& pHitIds, int pDepth);
    void TriggerLineClears(const std::vector<Line>& pLines, std::set<int>& pHitIds, int pDepth);
    /// A line clear or a blast hits. Adds the line that the block clears; other power-ups act at once when they break.
    void HitFromAfar(PinBallBlock& pBlock, const PinBallBlockData& pData, int pDepth, std::vector<Line>& pLines);
    /// A line clear or a blast has broken a power-up, which acts now.
    void OnPowerupHitByLaser(BlockType pPowerup, const glm::vec3& pPosition, Cell pCell, int pDepth);

    // ---- The rules of a stage. They hold until they are replaced.

    void SetStagePerShotConfig(int pMarbles, int pTokens);
    int GetStageMarblesPerShot() const;
    int GetStageTokensPerShot() const { return mTokensPerShot; }
    /// {{{least blocks, most blocks, percent}, …}, {tokens, blocks, more percent}, tokens spent}: with more tokens
    /// spent and at most so many blocks left, every chance grows.
    void SetStageLuckyShotRules(const ZelFramework::Value& pData);
    std::vector<PinBallSuperChanceRule> GetStageLuckyShotRules() const;
    void ClearStageLuckyShotRules() { mLucky = {}; }
    /// Each {marbles fired, blocks left, degrees of the rebound}.
    void SetStageDynamicDeflectionRules(const ZelFramework::Value& pDeviate, const ZelFramework::Value& pTendency);
    void ClearStageDynamicDeflectionRules() { mDeviate = mTendency = NoRule; }
    const DynamicDeflectionRule& DynamicDeviateRule() const { return mDeviate; }
    const DynamicDeflectionRule& DynamicTendencyRule() const { return mTendency; }

    // ---- The picture

    /// Larger or smaller with the shape of the screen.
    void RefreshCameraOrthographicSizes();
    /// Puts the board into a rectangle of the interface.
    void FitCamerasToUIRect(Engine::SceneObject* pTarget);
    /// The marbles of the next shot below the turret; they darken one by one.
    void RefreshPinBallFill();
    void DarkenNextPinBallFill() { ShowPinBallFill(mFillDark + 1); }
    void ResetPinBallFill() { ShowPinBallFill(0); }
    void HideShowHiddenObjects(bool pIsShow);
    void PlaySwitchLevelEffect();
    void CompleteSwitchLevelEffect(std::function<void()> pDone);

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnStart() override { RefreshCameraOrthographicSizes(); }
    void OnUpdate() override;
    void OnDisable() override;

private:
    static constexpr DynamicDeflectionRule NoRule = {false, 10, 15, 20, 12, 14};

    TurretController* Turret() const;
    void TellNews();
    void PrepareBuild();
    bool FinishBuild(int pIndex, int pRemaining, int pTargets, int pInitialTargets);
    void EliminateTarget();
    void CheckLevelCleared();
    Engine::Task<> ClearPropsThenFireCleared();
    DynamicDeflectionRule ParseRule(const ZelFramework::Value& pData, const DynamicDeflectionRule* pAngles,
                                    float pNormal, float pInvincible) const;
    void ShowPinBallFill(int pDark);
    void RefreshBlockBackground();

    int mHits = 0;
    std::deque<std::function<void()>> mNews;

    std::vector<Engine::Handle<Engine::SceneObject>> mMarbles;
    Engine::Handle<Engine::SceneObject> mLauncher;
    int mGuideLineVal = 3;
    int mRemaining = 0, mTargets = 0, mInitialTargets = 0;
    bool mSettled = true, mClearing = false, mCleared = true;  // there is nothing to win before the first level
    int mCombo = 0;
    double mLastElimination = 0;

    int mMarblesPerShot = 0, mTokensPerShot = 0;  // 0: not set
    struct Lucky {
        std::vector<PinBallSuperChanceRule> mRules;
        bool mGrows = false;
        int mTokens = 0, mBlocks = 0;
        float mMore = 0;
        int mSpent = 0;
    };
    Lucky mLucky;
    DynamicDeflectionRule mDeviate = NoRule, mTendency = NoRule;

    std::vector<std::pair<Engine::Handle<Engine::Camera>, float>> mCameraSizes;  // as they were at first
    std::vector<Engine::Handle<Engine::SceneObject>> mFill;
    int mFillDark = 0;
};

}  // namespace PinBall
