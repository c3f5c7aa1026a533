/*
 * Runs a block from Init through its hits until it leaves the board. Holding level data is what
 * being in play means; hits and removal by force do nothing without it. Both ways out play their
 * effects first and then meet in Leave, which tells listeners and the loader before the object is
 * released. The mesh follows the hp and is put back for the next use.
 */
#include "minigames/pinball/PinBallBlock.h"

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "ids/SoundIds.h"
#include "minigames/pinball/PinBallDisplayColorService.h"
#include "minigames/pinball/PinBallEffectManager.h"
#include "minigames/pinball/PinBallLevelLoader.h"

using namespace Tolvar::MiniGames;

namespace PinBall {

void PinBallBlock::OnWake() {
    if (!meshRenderer) {
        meshRenderer = Owner().GetInChildren<Engine::MeshRenderer>(true);
    }
    // Kept because damage stages overwrite the renderer's mesh.
    mDefaultMesh = meshRenderer ? meshRenderer->Mesh : nullptr;
}

void PinBallBlock::Init(std::shared_ptr<const PinBallBlockData> pData, const Palette& pPalette,
                        const PinBallBlockRuntimeStages* pStages, PinBallLevelLoader& pLoader) {
    mLevelData = std::move(pData);
    mOwnerLoader = &pLoader;
    gridX = mLevelData->x;
    gridY = mLevelData->y;
    colorId = mLevelData->colorId;
    colorHex = mLevelData->colorHex;
    hp = mLevelData->hp;
    maxHp = mLevelData->FullHp();
    isTarget = mLevelData->isTarget;
    blockType = mLevelData->Type();
    mStages = pStages ? *pStages : PinBallBlockRuntimeStages();
    // Needs hp, maxHp and mStages, so it comes after them.
    ApplyMeshForHp();

    mRawColor = PinBallBallColorService::ResolveBallColor(colorId, colorHex, pPalette);
    mCurrentColor = PinBallDisplayColorService::Calibrate(mRawColor);
    if (blockType == BlockType::Normal && meshRenderer) {
        static const Engine::Property sColor("_Color");
        meshRenderer->Block.Set(sColor, mCurrentColor);
    }
}

void PinBallBlock::ApplyMeshForHp() {
    if (mStages.Meshes.empty() || !meshRenderer) {
        return;
    }
    size_t stage = 0;
    if (maxHp >= 1) {
        const float share = static_cast<float>(std::max(hp, 0)) / static_cast<float>(maxHp);
        // With thresholds 0.7, 0.3, 0 and 5 of 10 hp, 0.5 is below 0.7 but not below 0.3: the
        // second mesh. The last one has no further stage and stays.
        while (stage + 1 < mStages.Meshes.size() && share < mStages.Thresholds[stage]) {
            ++stage;
        }
    }
    meshRenderer->Mesh = mStages.Meshes[stage];
}

void PinBallBlock::ResetStageMeshes() {
    if (meshRenderer && mDefaultMesh) {
        meshRenderer->Mesh = mDefaultMesh;
    }
    mStages = {};
}

void PinBallBlock::OnHit(int pDamage) {
    if (!InPlay()) {
        return;
    }
    // May fall below 0; ApplyMeshForHp counts that as 0.
    hp -= pDamage;
    ApplyMeshForHp();
    if (hp < 1) {
        PlayBreakingSound();
        PlayDestroyEffect(false);
        Leave();
    }
}

void PinBallBlock::ForceEliminate() {
    if (InPlay()) {
        PlayDestroyEffect(true);
        Leave();
    }
}

void PinBallBlock::Leave() {
    // Out of play before anybody is told, so that nobody can destroy it again.
    const auto data = std::exchange(mLevelData, nullptr);
    ResetStageMeshes();
    OnDestroyed(*this);
    if (PinBallLevelLoader* loader = std::exchange(mOwnerLoader, nullptr)) {
        loader->UntrackBlock(*data);
    }
    Release(&Owner());
}

void PinBallBlock::PlayBreakingSound() {
    static int64_t sFrame = -1;
    static int sLast = 0;
    // Shared by all blocks: several breaking in one frame make one sound.
    if (std::exchange(sFrame, Engine::Clock::Frame()) != Engine::Clock::Frame()) {
        // One of the others than last time.
        sLast = (sLast + Engine::Random::Range(1, 3)) % 3;
        // Needs three sound ids in a row.
        PlaySound(Tolvar::Sound::PinballBlockbreaking1 + sLast);
    }
}

void PinBallBlock::PlayDestroyEffect(bool pByForce) const {
    const bool clearsLine = blockType == BlockType::PowerupColClear || blockType == BlockType::PowerupRowClear;
    // Other powerups broken by hits show nothing here.
    if (clearsLine || (pByForce && IsPowerup())) {
        PinBallEffectManager::Play(PinBallEffect::PowerupForceDestroy, Center());
    } else if (!IsPowerup()) {
        PinBallEffectManager::PlayBlockDestroyEffect(Center(), mRawColor);
    }
}

}  // namespace PinBall
