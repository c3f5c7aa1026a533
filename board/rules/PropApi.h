#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/components/Records.h"

#include <optional>

namespace Tolvar::Eliminate {

struct SkillCfg;
struct ThrowCellData;

/// Special pieces at work, and what flies over the board: their skills, flies and their targets, rainbows and what they
/// select, thrown pieces.
class PropApi {
public:
    explicit PropApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    // ---- Special pieces go off
    void Trigger_Prop(Entity& pCell, bool pIsByRainbow, const SkillArgs& pArgs = {});
    /// In a wave that is under way.
    void Trigger_Bomb(Entity& pCell, int pEliIndex);
    void Trigger_PropCombineProp(Entity& pCell, SkillName pSkill, const SkillArgs& pArgs = {});
    void Process_Prop(Entity& pDeploy, const SkillCfg& pSkill, std::optional<int> pEliIndex = {},
                      const SkillArgs& pArgs = {});

    /// A booster at work. The milliseconds that it takes, or nothing when it cannot be used there.
    std::optional<HMath::HInt> Trigger_PropEffect(SkillName pBooster, GridPosition pPosition);

    // ---- Flies
    /// A grid or a cell.
    void UnlockBeAttackByFly(Entity& pTarget);
    /// All that are on their way to a cell, but one, look for another target, or go on to a new one.
    void ChangeFlyTarget(Entity& pCell, Entity* pFlyToKeep = nullptr);
    void ChangeFlyTargetToNewTarget(Entity& pCell, Entity& pNewTarget, Entity* pFlyToKeep = nullptr);

    /// For the landing.
    void LockGridBeAttackByFly(Entity& pTarget);

    // ---- Rainbows
    /// A piece that it had reserved has come to rest. True when the rainbow has it now.
    bool CompletePendingCellBeSelectedByRainbow(Entity& pGrid);
    /// A grid or a cell.
    void UnlockBeSelectedByRainbow(Entity& pTarget);

    // ---- Rockets and thrown pieces
    /// Fewer when there is nothing left to aim at.
    std::vector<GridPosition> FindRocketTargets(int pCount);
    /// From the grid of the piece that throws, again and again until there is room.
    void StartThrowing(ThrowCellData pThrow);

private:
    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
