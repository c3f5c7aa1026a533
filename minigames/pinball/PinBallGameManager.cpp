/*
 * Runs the marble game from building a level to clearing it. LoadLevel and BuildLevelFromSave have
 * the level loader put up the blocks, then FinishBuild resets the counts. Marbles, line clears and
 * blasts lower those counts, and once no target is left CheckLevelCleared reports the settlement
 * and starts a routine that removes the other blocks and reports the level as cleared. Reports
 * made through Tell wait in mNews while a Hit lives, so a listener can build the next level
 * without pulling the blocks from under a hit still being worked on.
 */
#include "minigames/pinball/PinBallGameManager.h"

#include "engine/core/Clock.h"
#include "framework/logging/QsDebug.h"
#include "framework/util/Format.h"
#include "minigames/pinball/AimGuideController.h"
#include "minigames/pinball/PinBallController.h"
#include "minigames/pinball/PinBallEffectManager.h"
#include "minigames/pinball/PinBallMgr.h"
#include "minigames/pinball/PinBallPowerupManager.h"
#include "minigames/pinball/TurretController.h"

using Engine::Handle;
using Engine::SceneObject;
using Tolvar::MiniGames::Release;
using ZelFramework::QsDebug;

namespace PinBall {

void PinBallGameManager::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(levelLoader, levelManifest, levelManifest3, levelManifest4, LaunchRoot, config, hiddenObjects,
                PinBallMask, cameras, boardViewportBottomLeft, boardViewportTopRight, blockSpriteRenderer,
                PinBallFillRoot, cameraContentWidth, cameraContentHeight, cameraDesignHeight, cameraCanMagnify,
                cameraScaleAdjust);
    // LaunchRoot and the two corners may stay empty in the scene because OnWake then looks for
    // them by name.
    pFields.MayBeEmpty(LaunchRoot, PinBallMask, boardViewportBottomLeft, boardViewportTopRight);
}

void PinBallGameManager::OnWake() {
    Instance = this;
    const auto find = [&](Handle<SceneObject>& pObject, const char* pName) {
        pObject = pObject ? pObject.Get() : Owner().FindDeep(pName);
    };
    find(boardViewportBottomLeft, "BoardViewportBottomLeft");
    find(boardViewportTopRight, "BoardViewportTopRight");
    find(LaunchRoot, "LaunchRoot");
    mLauncher = LaunchRoot ? Tolvar::MiniGames::Spawn("template_pinball_launcher", LaunchRoot) : nullptr;
    // A camera already set on the turret wins; otherwise it gets the first of the list.
    if (auto* turret = Turret(); turret && !turret->cam && !cameras.empty()) {
        turret->cam = cameras.front();
    }
}

// Null while no launcher has been spawned, as happens without a LaunchRoot, so callers test the
// result.
TurretController* PinBallGameManager::Turret() const {
    return mLauncher ? mLauncher->Get<TurretController>() : nullptr;
}

void PinBallGameManager::OnUpdate() {
    // IncrementCombo restarts the time. With a comboTimeout of 2 and the last break at 10.0, the
    // combo falls to 0 in the first update after 12.0.
    if (mCombo > 0 && config && Engine::Clock::Time() - mLastElimination > config->comboTimeout) {
        mCombo = 0;
        Tell(OnComboChanged, 0);
    }
}

void PinBallGameManager::OnDisable() {
    RecycleAllMarbles(false);
    PinBallEffectManager::RecycleAllEffects(false);
}

void PinBallGameManager::TellNews() {
    while (mHits == 0 && !mNews.empty()) {
        // Taken off the queue before the call, because a listener may call Tell, which comes back
        // here and delivers the rest, or build a level, which empties mNews. The local keeps the
        // function alive while it runs.
        const auto news = std::move(mNews.front());
        mNews.pop_front();
        news();
    }
}

// ---- Levels

std::shared_ptr<const PinBallLevelData> PinBallGameManager::CurrentLevelData() const {
    return levelLoader ? levelLoader->LastBuiltData : nullptr;
}

// Any value but 4 counts as 3. The loader gets the same manifest, so that both look up an index in
// the same list. Blocks already on the board stay until the next build.
void PinBallGameManager::SetCurrentGuideLineVal(int pValue) {
    mGuideLineVal = pValue == 4 ? 4 : 3;
    if (const auto& manifest = mGuideLineVal == 4 ? levelManifest4 : levelManifest3) {
        levelManifest = manifest;
        if (levelLoader) {
            levelLoader->manifest = manifest;
        }
    }
}

int PinBallGameManager::GetCurrentLevelTargetCountFromConfig(int pLevel) const {
    if (pLevel < 0 || !levelManifest || pLevel >= levelManifest->Count()) {
        return 0;
    }
    const auto level = PinBallMgr::Instance().LevelOf(pLevel, mGuideLineVal, levelManifest.get());
    return level ? level->TargetCount() : 0;
}

// Has to run before the loader builds, so that no marble of the old level meets the new blocks.
// The marbles are gone even when the build then fails.
void PinBallGameManager::PrepareBuild() {
    RefreshPinBallFill();
    RecycleAllMarbles(false);
    PinBallEffectManager::RecycleAllEffects(true);
}

bool PinBallGameManager::FinishBuild(int pIndex, int pRemaining, int pTargets, int pInitialTargets) {
    mNews.clear();  // of the level before, whose end is over, too
    // Ends a clearing routine still waiting out its delay, which would otherwise remove the other
    // blocks of the new level.
    StopRoutines();
    RefreshBlockBackground();
    mRemaining = pRemaining;
    mTargets = pTargets;
    mInitialTargets = pInitialTargets;
    BallsFired = 0;
    // Has to precede CheckLevelCleared, which reports nothing while these are set. A level built
    // without targets is settled right away.
    mSettled = mClearing = mCleared = false;
    CurrentLevelIndex = pIndex;
    CheckLevelCleared();  // who hears of that may build the next one
    return true;
}

bool PinBallGameManager::LoadLevel(int pIndex) {
    const char* missing = !levelManifest ? "levelManifest" : !levelLoader ? "levelLoader" : nullptr;
    if (missing) {
        QsDebug::LogError(std::string("[PinBallGameManager] ") + missing + " 未配置", "PinBall");
        return false;
    }
    if (pIndex < 0 || pIndex >= levelManifest->Count()) {
        QsDebug::LogError(
            ZelFramework::Format("[PinBallGameManager] 关卡 {0} 越界 (共 {1} 关)", pIndex, levelManifest->Count()),
            "PinBall");
        return false;
    }
    PrepareBuild();
    if (!levelLoader->BuildLevel(pIndex)) {
        return false;
    }
    // A successful build has set LastBuiltData. Nothing is broken yet, so the targets left equal
    // the targets at first.
    const PinBallLevelData& level = *levelLoader->LastBuiltData;
    return FinishBuild(pIndex, static_cast<int>(level.blocks.size()), level.TargetCount(), level.TargetCount());
}

bool PinBallGameManager::BuildLevelFromSave(int pIndex, const std::vector<SavedBlock>& pBlocks) {
    if (!levelManifest || !levelLoader || pIndex < 0 || pIndex >= levelManifest->Count()) {
        return false;
    }
    PrepareBuild();
    if (!levelLoader->BuildLevelFromSave(pIndex, pBlocks)) {
        return false;
    }
    // What is left is counted on the board, but the number at first comes from the level's data:
    // with 4 of 10 targets saved, the scripts hear of 4 left out of 10.
    int remaining = 0, targets = 0;
    levelLoader->ForEachLiveBlock([&](const PinBallBlock& pBlock, const PinBallBlockData&) {
        ++remaining;
        targets += pBlock.isTarget;
    });
    return FinishBuild(pIndex, remaining, targets, levelLoader->LastBuiltData->TargetCount());
}

std::vector<SavedBlock> PinBallGameManager::ExportAliveBlocksForSave() const {
    std::vector<SavedBlock> blocks;
    if (levelLoader) {
        // Broken blocks are simply absent, and BuildLevelFromSave leaves their cells empty.
        levelLoader->ForEachLiveBlock([&](const PinBallBlock& pBlock, const PinBallBlockData& pData) {
            blocks.push_back({pData.cellId, pBlock.hp});
        });
    }
    return blocks;
}

void PinBallGameManager::CheckLevelCleared() {
    if (mTargets > 0) {
        return;
    }
    // Holds the settlement back until the routine below has been started. A listener that built a
    // level at once would otherwise reset the flags in between, and the routine would start for
    // the new level.
    const Hit hit(*this);
    if (!std::exchange(mSettled, true)) {
        Tell(OnLevelRewardSettlement);
    }
    if (!mCleared && !std::exchange(mClearing, true)) {
        StartRoutine(ClearPropsThenFireCleared());
    }
}

// Props are the blocks that are no targets. They stay for a moment after the last target, then go
// together with the marbles.
Engine::Task<> PinBallGameManager::ClearPropsThenFireCleared() {
    bool hasProps = false;
    levelLoader->ForEachLiveBlock(
        [&](const PinBallBlock& pBlock, const PinBallBlockData&) { hasProps = hasProps || !pBlock.isTarget; });
    const float delay = !config ? 0 : hasProps ? config->levelClearWithPropsDelay : config->levelClearWithoutPropsDelay;
    if (delay > 0) {
        co_await Engine::Seconds(delay);
    }
    // Created only after the wait: a Hit held across the delay would keep back everything the
    // scripts should hear meanwhile.
    const Hit hit(*this);
    levelLoader->ForEachLiveBlock([&](PinBallBlock& pBlock, const PinBallBlockData&) {
        if (!pBlock.isTarget) {
            DecrementRemainingBlockCount();
            pBlock.ForceEliminate();
        }
    });
    RecycleAllMarbles(true);
    mClearing = false;
    if (!std::exchange(mCleared, true)) {
        Tell(OnLevelCleared);
    }
}

// ---- Marbles

void PinBallGameManager::RegisterMarble(SceneObject& pMarble) {
    // A marble registered twice would be counted, saved and released twice.
    if (std::ranges::find(mMarbles, &pMarble, &Handle<SceneObject>::Get) == mMarbles.end()) {
        mMarbles.emplace_back(&pMarble);
    }
}

void PinBallGameManager::RemoveMarble(SceneObject& pMarble) {
    if (auto* marble = pMarble.Get<PinBallController>()) {
        marble->FlushDynamicDeflectionRecords(false);
    }
    const bool wasKnown = std::erase(mMarbles, &pMarble) > 0;
    if (wasKnown || pMarble.Active()) {  // else it has gone already
        pMarble.SetActive(false);        // nor does it go again when whoever hears of it removes it
        // Called directly and not through Tell, since a queued report could reach the scripts
        // after the marble has been released.
        OnMarbleKilled(&pMarble);
        Release(&pMarble);
    }
}

// Also empties the barrel, so that marbles not yet fired are dropped too. Unlike RemoveMarble, it
// does not raise OnMarbleKilled.
void PinBallGameManager::RecycleAllMarbles(bool pPlayForceDestroyEffect) {
    if (TurretController* turret = Turret()) {
        turret->Barrel.clear();
    }
    // The list is emptied first, so a call to RemoveMarble during the loop cannot change what is
    // being walked.
    for (SceneObject* marble : std::exchange(mMarbles, {})) {
        if (!marble) {
            continue;
        }
        if (pPlayForceDestroyEffect) {
            PinBallEffectManager::Play(PinBallEffect::PowerupForceDestroy, marble->Position());
        }
        if (auto* controller = marble->Get<PinBallController>()) {
            controller->FlushDynamicDeflectionRecords(false);
        }
        Release(marble);
    }
}

std::vector<SavedMarble> PinBallGameManager::ExportMarblesForSave() const {
    std::vector<SavedMarble> marbles = Turret() ? Turret()->SaveBarrel() : std::vector<SavedMarble>();
    for (const SceneObject* marble : mMarbles) {
        if (const auto* controller = marble ? marble->Get<PinBallController>() : nullptr) {
            marbles.push_back(controller->Save());
        }
    }
    return marbles;
}

void PinBallGameManager::RestoreMarble(const SavedMarble& pMarble) {
    if (const TurretController* turret = Turret()) {
        turret->RestoreMarble(pMarble);
    }
}

void PinBallGameManager::PauseAllMarbles(bool pPaused) {
    for (SceneObject* marble : mMarbles) {
        if (auto* controller = marble ? marble->Get<PinBallController>() : nullptr) {
            pPaused ? controller->Pause() : controller->Resume();
        }
    }
}

// Marbles at rest are left out, so this can be less than GetActiveMarbleCount.
int PinBallGameManager::GetMovingMarbleCount() const {
    return static_cast<int>(std::ranges::count_if(mMarbles, [](const SceneObject* pMarble) {
        const auto* controller = pMarble ? pMarble->Get<PinBallController>() : nullptr;
        return controller && controller->IsMoving();
    }));
}

void PinBallGameManager::ClearAimGuide() {
    if (auto* guide = mLauncher ? mLauncher->GetInChildren<AimGuideController>() : nullptr) {
        guide->RecycleAllDots();
    }
}

// ---- Hits

void PinBallGameManager::IncrementCombo() {
    ++mCombo;
    mLastElimination = Engine::Clock::Time();
    Tell(OnComboChanged, mCombo);
}

void PinBallGameManager::EliminateTarget() {
    mTargets = std::max(mTargets - 1, 0);
    // Queued before the check, so the scripts hear of 0 targets left before they hear of the
    // settlement.
    Tell(OnTargetBlockEliminated, mTargets, mInitialTargets);
    CheckLevelCleared();
}

bool PinBallGameManager::TryOnSameColorHit(PinBallController* pMarble, PinBallBlock& pBlock) {
    const Hit hit(*this);
    // Read before OnHit changes it. A block with hp 3 returns true and counts nothing yet; with hp
    // 1 it breaks, which raises the combo and lowers the counts. One out of play returns false.
    const int hp = pBlock.hp;
    const bool hits = pBlock.InPlay() && hp > 0;
    pBlock.OnHit(1);
    if (hits && hp == 1) {
        if (pMarble) {
            pMarble->MarkBlockEliminated();
        }
        IncrementCombo();
        DecrementRemainingBlockCount();
        if (pBlock.isTarget) {
            EliminateTarget();
        }
    }
    return hits;
}

// The caller has to lower the remaining count itself, as HitFromAfar does just before.
void PinBallGameManager::NotifyBlockDestroyed(const PinBallBlock& pBlock) {
    const Hit hit(*this);
    IncrementCombo();
    if (pBlock.isTarget) {
        EliminateTarget();
    } else {
        CheckLevelCleared();
    }
}

void PinBallGameManager::HitFromAfar(PinBallBlock& pBlock, const PinBallBlockData& pData, int pDepth,
                                     std::vector<Line>& pLines) {
    const BlockType type = pData.Type();
    const glm::vec3 position = pBlock.Center();
    // Noted before OnHit lowers the hp: only a block with exactly 1 left breaks now.
    const bool breaks = pBlock.hp == 1, column = type == BlockType::PowerupColClear;
    const bool clearsLine = column || type == BlockType::PowerupRowClear;
    if (clearsLine) {
        // A line power-up clears its line on any hit, broken or not. One for columns at x 4, y 7
        // adds column 4, one for rows adds row 7. The lines are only collected here and run after
        // the pass over the blocks.
        pLines.push_back({column, column ? pData.x : pData.y, pBlock.Owner().InstanceId(), position});
    }
    pBlock.OnHit(1);
    if (!breaks) {
        return;
    }
    if (!PinBallPowerupIds::IsPowerupId(type)) {
        DecrementRemainingBlockCount();
        NotifyBlockDestroyed(pBlock);
    } else if (!clearsLine) {
        OnPowerupHitByLaser(type, position, {pData.x, pData.y}, pDepth);
    }
}

void PinBallGameManager::OnPowerupHitByLaser(BlockType pPowerup, const glm::vec3& pPosition, Cell pCell, int pDepth) {
    PinBallPowerupManager* powerups = PinBallPowerupManager::Instance;
    // Ends chains of power-ups that set each other off: beyond MaxDepth a power-up still breaks
    // but no longer acts.
    if (powerups && pDepth <= PinBallPowerupManager::MaxDepth) {
        powerups->InvokeStrategy(pPowerup, pPosition, pCell);
    }
}

// pHitIds is shared by the whole chain, so a block where two lines cross is hit once. Together
// with the depth this makes the recursion end.
void PinBallGameManager::TriggerLineClear(const Line& pLine, std::set<int>& pHitIds, int pDepth) {
    if (pDepth > PinBallPowerupManager::MaxDepth || !levelLoader) {
        return;
    }
    const Hit hit(*this);
    std::vector<Line> further;
    levelLoader->ForEachLiveBlock([&](PinBallBlock& pBlock, const PinBallBlockData& pData) {
        const int id = pBlock.Owner().InstanceId();
        const auto cells = PinBallPowerupIds::GetAllPositions(pData.Type(), pData.x, pData.y);
        // A block can cover several cells, and one in the line is enough: a block on columns 2 and
        // 3 is hit by a clear of column 3.
        const auto inLine = [&](const Cell& pCell) { return (pLine.IsColumn ? pCell.X : pCell.Y) == pLine.Index; };
        if (std::ranges::any_of(cells, inLine) && id != pLine.SkippedId && pHitIds.insert(id).second &&
            pData.Type() != BlockType::PowerupHard) {
            HitFromAfar(pBlock, pData, pDepth, further);
        }
    });
    // Run only after the whole line has been hit. The Hit above still lives, so the scripts hear
    // of the chain when it is over.
    TriggerLineClears(further, pHitIds, pDepth + 1);
}

void PinBallGameManager::TriggerLineClears(const std::vector<Line>& pLines, std::set<int>& pHitIds, int pDepth) {
    for (const Line& line : pLines) {
        PinBallEffectManager::PlayLineClearEffect(line.Position, line.IsColumn);
        TriggerLineClear(line, pHitIds, pDepth);
    }
}

}  // namespace PinBall
