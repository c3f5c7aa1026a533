/*
 * Carries out what a power-up block does, either when a marble hits it or when a chain has broken
 * it. HandleHit and InvokeStrategy both fill a Context and pass it to Run, which picks the effect
 * by block type; a null marble and block mark the chained case. Both first make sure that there is
 * a game manager with a config and a level, and the private steps rely on that. Line clears and
 * blasts hand their hits on to the game manager.
 */
#include "minigames/pinball/PinBallPowerupManager.h"

#include "ids/SoundIds.h"
#include "minigames/pinball/PinBallController.h"
#include "minigames/pinball/PinBallEffectManager.h"
#include "minigames/pinball/PinBallGameManager.h"
#include "minigames/pinball/PinBallShakeController.h"
#include "minigames/pinball/TurretController.h"

#include <glm/gtc/constants.hpp>

using namespace Tolvar::MiniGames;
using Tolvar::VibrateType;

namespace PinBall {

void PinBallPowerupManager::HandleHit(PinBallController& pMarble, PinBallBlock& pBlock,
                                      const glm::vec3& pContactPoint) {
    PinBallGameManager* manager = PinBallGameManager::Instance;
    if (!manager || !manager->config || !manager->CurrentLevelData()) {
        return;
    }
    const PinBallGameManager::Hit hit(*manager);
    const BlockType type = pBlock.blockType;
    // Kept from before Run, which takes hp from the block, so that the comparison below can tell
    // whether the hit has cost any.
    const int hp = pBlock.hp;
    Run(type, {&pMarble, &pBlock, pContactPoint, pBlock.Center(), {pBlock.gridX, pBlock.gridY}});
    if (hp > 0 && pBlock.hp < hp) {
        PlayVibrate(type, false);
        // A bomb has already started its own, stronger or weaker, shake from the config in
        // Explode.
        if (type != BlockType::PowerupBomb) {
            pMarble.TriggerNormalHitShake(pContactPoint);
        }
    }
    if (const int code = PinBallPowerupIds::TriggerCode(type)) {
        manager->Tell(manager->OnPowerupTriggered, code);
    }
    pBlock.NotifyPowerupHit();
    // Comes last, because the strategy and the shake above still use the marble.
    if (type == BlockType::PowerupSpike) {
        manager->RemoveMarble(pMarble.Owner());
    }
}

void PinBallPowerupManager::InvokeStrategy(BlockType pPowerup, const glm::vec3& pPosition, Cell pCell) {
    PinBallGameManager* manager = PinBallGameManager::Instance;
    if (manager && manager->config && manager->CurrentLevelData()) {
        const PinBallGameManager::Hit hit(*manager);
        Run(pPowerup, {nullptr, nullptr, pPosition, pPosition, pCell});
        PlayVibrate(pPowerup, true);
        if (const int code = PinBallPowerupIds::TriggerCode(pPowerup)) {
            manager->Tell(manager->OnPowerupTriggered, code);
        }
    }
}

void PinBallPowerupManager::Run(BlockType pType, const Context& pContext) {
    switch (pType) {
        case BlockType::PowerupDouble:
        case BlockType::PowerupInvincible: SpawnMarble(pType, pContext); break;
        case BlockType::PowerupSpike: Spike(pContext); break;
        case BlockType::PowerupBomb: Explode(pContext); break;
        case BlockType::PowerupColClear:
        case BlockType::PowerupRowClear: ClearLine(pType == BlockType::PowerupColClear, pContext); break;
        // Returning here also skips the OnHit below, so these blocks lose no hp.
        default: return;  // hard ones only stand in the way
    }
    // The block pays only after its effect has run, so Spike still sees the old hp. A bomb gets
    // its one hit here, since ExplodeBomb leaves it out.
    if (pContext.mBlock) {
        pContext.mBlock->OnHit(1);
    }
}

void PinBallPowerupManager::PlayVibrate(BlockType pType, bool pChained) {
    if (pType == BlockType::PowerupRowClear || pType == BlockType::PowerupColClear) {
        Vibrate(VibrateType::VibrateMediumLong);
    } else if (pType == BlockType::PowerupBomb || (!pChained && pType != BlockType::PowerupHard)) {
        Vibrate(VibrateType::VibrateHeavyShort);
    }
}

void PinBallPowerupManager::SpawnMarble(BlockType pType, const Context& pContext) {
    const auto* turret = PinBallGameManager::Instance->Owner().GetInChildren<TurretController>();
    if (!turret) {
        return;
    }
    const bool super = pType == BlockType::PowerupInvincible;
    const auto type = super ? PinBallType::Super : PinBallType::Normal;
    // With a marble the new one takes over its motion. Without one it leaves in a random direction
    // within the board plane: angle 0 points along x, a quarter turn along z.
    if (pContext.mMarble) {
        turret->SpawnCopy(type, *pContext.mMarble);
    } else {
        const PinBallConfig& config = *PinBallGameManager::Instance->config;
        const float angle = Chance::Range(0.0f, glm::two_pi<float>());
        const float speed = Chance::Range(config.minSpeed, config.maxSpeed);
        turret->SpawnMarble(type, pContext.mPosition, {std::cos(angle), 0, std::sin(angle)}, speed, nullptr);
    }
    PlaySound(Tolvar::Sound::PinballSupermarble);
    PinBallEffectManager::Play(super ? PinBallEffect::Inv : PinBallEffect::DoubleShot, pContext.mPosition);
}

void PinBallPowerupManager::Spike(const Context& pContext) {
    if (pContext.mMarble) {
        PinBallEffectManager::Play(PinBallEffect::BallHitSpike, pContext.mContactPoint);
        PlaySound(Tolvar::Sound::PinballMarblestachel1 + Chance::Range(0, 3));
    }
    // A chained spike is broken already. One that is hit breaks if it has 1 hp left, as Run takes
    // that only afterwards; with 3 hp there is no effect yet.
    if (!pContext.mBlock || pContext.mBlock->hp <= 1) {
        PinBallEffectManager::Play(PinBallEffect::SpikeDestroy, pContext.mPosition);
    }
}

void PinBallPowerupManager::ClearLine(bool pIsColumn, const Context& pContext) {
    if (!pContext.mBlock) {
        return;  // the line clear that has broken it clears its line, too
    }
    const int id = pContext.mBlock->Owner().InstanceId();
    std::set<int> hit;
    // A block at cell (4, 7) clears column 4 or row 7.
    const int index = pIsColumn ? pContext.mCell.X : pContext.mCell.Y;
    PinBallGameManager::Instance->TriggerLineClear({pIsColumn, index, id, pContext.mPosition}, hit, 0);
    PlaySound(Tolvar::Sound::PinballRow);
    PinBallEffectManager::PlayLineClearEffect(pContext.mPosition, pIsColumn);
}

void PinBallPowerupManager::Explode(const Context& pContext) {
    const PinBallConfig& config = *PinBallGameManager::Instance->config;
    ExplodeBomb(pContext.mCell, std::clamp(config.bombExplosionDiameter, 1, 20));
    PlaySound(Tolvar::Sound::PinballBomb);
    PinBallEffectManager::Play(PinBallEffect::BombExplosion, pContext.mPosition);
    if (PinBallShakeController* shake = PinBallShakeController::Instance) {
        shake->TriggerShakeWithProfile(pContext.mPosition, config.bombShake);
    }
}

int ExplodeBomb(Cell pCell, int pDiameter) {
    PinBallGameManager& manager = *PinBallGameManager::Instance;
    std::vector<PinBallGameManager::Line> lines;
    int hits = 0;
    manager.levelLoader->ForEachLiveBlock([&](PinBallBlock& pBlock, const PinBallBlockData& pData) {
        const BlockType type = pData.Type();
        const auto isNear = [&](const Cell& pOther) {
            const int x = pOther.X - pCell.X, y = pOther.Y - pCell.Y;
            // The number is the reach on each side of the 2 by 2 bomb, not the whole width. With 2
            // and a bomb at (5, 5), which fills 5 to 6, cells 3 to 8 are hit on both axes.
            return x >= -pDiameter && x <= 1 + pDiameter && y >= -pDiameter && y <= 1 + pDiameter;
        };
        const bool isItself = type == BlockType::PowerupBomb && Cell{pData.x, pData.y} == pCell;
        // One cell within reach is enough, and a block that has several there is still hit and
        // counted once. Other bombs are hit like the rest.
        if (!isItself && type != BlockType::PowerupHard &&
            std::ranges::any_of(PinBallPowerupIds::GetAllPositions(type, pData.x, pData.y), isNear)) {
            ++hits;
            manager.HitFromAfar(pBlock, pData, 1, lines);
        }
    });
    // The collected lines start only when the visit is over, so the whole blast lands first. They
    // begin at depth 1, while a line that a marble sets off begins at 0.
    std::set<int> hit;
    manager.TriggerLineClears(lines, hit, 1);
    return hits;
}

}  // namespace PinBall
