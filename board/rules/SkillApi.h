#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/components/Props.h"

namespace Tolvar::Eliminate {

struct SkillEffect;

/// What a skill does to a place when it gets there.
class SkillApi {
public:
    explicit SkillApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    /// All effects of the sequence, in their order, on what the trigger aims at.
    void ApplyPropSkillEffect(const DelaySkillTrigger& pTrigger);

private:
    void ApplySkillEffect_NonDir(const DelaySkillTrigger& pTrigger, const SkillEffect& pEffect, Entity& pGrid);
    void ApplySkillEffect_Dir(const DelaySkillTrigger& pTrigger, const SkillEffect& pEffect, Entity& pGrid);
    void LockGrid(Entity& pGrid, const SkillEffect& pEffect);
    /// A landed fly has done its work. False when it is none.
    bool EndFly(const DelaySkillTrigger& pTrigger);
    void TryUnlockFlyAttack(const DelaySkillTrigger& pTrigger, Entity& pGrid);
    void PassOpEffectTag(Entity* pDeploy, Entity& pNext);
    CellType NextRandomProp(const Entity* pDeploy, GridPosition pPosition);

    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
