#pragma once

#include "board/model/EcsEnv.h"
#include "board/model/components/Props.h"
#include "board/rules/Settings.h"

#include <optional>

namespace Tolvar::Eliminate {

/// Special pieces at work, and what flies over the board: their skills, flies and their targets, rainbows and what they
/// select, boosters, thrown pieces.
class PropApi {
public:
    explicit PropApi(EcsEnv& pEnv) : mEnv(pEnv) {}

    // ---- Special pieces go off

    void Trigger_Prop(Entity& pCell, bool pIsByRainbow, const SkillArgs& pArgs = {});
    /// The bomb bursts in a wave that is under way.
    void Trigger_Bomb(Entity& pCell, int pEliIndex);
    void Trigger_PropCombineProp(Entity& pCell, SkillName pSkill, const SkillArgs& pArgs = {});
    /// Starts all sequences of a skill where pDeploy stands, pDelayTime milliseconds later than their settings say.
    void Process_Prop(Entity& pDeploy, const SkillCfg& pSkill, std::optional<int> pEliIndex = {},
                      const SkillArgs& pArgs = {}, int pDelayTime = 0);
    void TryTrigger_BombSpecial(Entity& pGrid);

    // ---- Skills under way

    /// Hits an area, each grid at its time.
    void Process_NonDir(const DelayProcessNonDirSkill& pSkill);
    /// Sends out flies or a rainbow.
    void Process_Dir(const DelayProcessDirSkill& pSkill);

    /// A rainbow with a bomb sets off each bomb once, a super one twice. These tell the two waves from other hits.
    static constexpr int RainbowBombFirstWaveTriggerArg = 0, RainbowBombSecondWaveTriggerArg = 1;
    void CreateDelaySkillTrigger(int pDelay, EntityRef pDeploy, int pEliIndex, const Entity& pTarget,
                                 const SkillSequence& pSequence, int pWave = -1);
    void TriggerRainbowBombFirstWave(Entity* pCell, int pEliIndex);

    // ---- Boosters

    /// The milliseconds that the player has to wait for it, or nothing when it cannot be used there.
    std::optional<HMath::HInt> Trigger_PropEffect(SkillName pBooster, GridPosition pPosition);
    /// What a booster leaves, which otherwise stays until the board is cleared.
    static void DestroyPropEffect(Entity* pEffect);

    // ---- Flies

    /// A cell, or a grid when no cell is worth it; null when the board has none.
    Entity* FindTarget(const Entity& pFly);
    static bool IsCombined(const Entity& pFly);
    /// The key of a curve: 1 for ways out, 2 for landings; by sector, of which each has two ways, and kind of fly.
    static int CurveKey(int pStage, int pSector, int pWay, const Entity& pFly) {
        return pStage * 10'000 + pSector * 100 + pWay * 10 + IsCombined(pFly);
    }
    const CurvePathData& GetFlyCurveData(int pKey) const { return mEnv.Settings->Curves.Datas.at(pKey); }
    const VSCurveData& GetFlyCurveData2(const Entity& pFly) const;

    void LinkTarget_Fly(Entity& pFly, Entity& pTarget);
    void UnlinkTarget_Fly(Entity& pFly, Entity& pTarget);
    /// The fly turns towards another target from where it is.
    void SetFlyNewTarget(Entity& pFly, Entity& pTarget);
    /// False when it is not in flight.
    bool OnFlyChangeTarget(Entity& pFly);
    /// All that are on their way to a cell, but one, look for another target, or go on to a new one.
    void ChangeFlyTarget(Entity& pCell, const Entity* pFlyToKeep = nullptr);
    void ToChangeFlyTarget(Entity& pCell, Entity& pFly);
    void ChangeFlyTargetToNewTarget(Entity& pCell, Entity& pNewTarget, const Entity* pFlyToKeep = nullptr);
    void DestroyFly(Entity& pFly) { pFly.Replace<DestroyEffect>(); }

    // Rockets that fly to their targets as flies do. Those of rocket boxes do not: they are on their way at once.
    int GetRocketCurveDataKeyByDistance(const HMath::HVector3& pStart, const HMath::HVector3& pTarget) const;
    const VSCurveData& GetRocketFlyCurveData(int pKey) const;
    static void LinkTarget_Rocket(Entity& pRocket, Entity& pTarget);

    /// Locks a grid or a cell until the fly has landed.
    void LockGridBeAttackByFly(Entity& pTarget);
    void UnlockBeAttackByFly(Entity& pTarget);

    // ---- Rainbows select

    void Target_Selector_RainbowStrategy(Entity& pRainbow);
    /// The cell is chosen at once, or when it arrives.
    void SetCellBeSelectedByRainbow(Entity& pCell, Entity& pRainbow, bool pIsBySuper);
    /// True while pieces that are reserved have not arrived, or when one just has.
    bool ProcessPendingCellBeSelectedByRainbow(Entity& pRainbow, bool pIsBySuper);
    /// A piece that it had reserved has come to rest. True when the rainbow has it now.
    bool CompletePendingCellBeSelectedByRainbow(Entity& pGrid);
    int CancelPendingCellBeSelectedByRainbow(Entity& pRainbow, bool pIsBySuper);

    void LockGridBeSelectedByRainbow(Entity& pGrid);
    /// A grid or a cell.
    void UnlockBeSelectedByRainbow(Entity& pTarget);
    void UnlockRainbowSelectedTarget(EntityRef pRainbow, GridPosition pPosition);
    void CleanupRainbowSelectedState(Entity& pRainbow);
    void UnlockRainbowTriggerLock(GridPosition pPosition);

    // ---- Rainbows go off

    void DelayTriggerCellBeSelectedByRainbow(Entity& pRainbow);
    void TriggerCellBeSelectedByRainbow(Entity& pRainbow);
    /// Milliseconds from now, at least so many.
    HMath::HInt CalculateRainbowExplodeDelayTime(const Entity& pRainbow, HMath::HInt pBefore);
    void DestroyRainbow(Entity& pRainbow, int pEliDelay, int pDestroyDelay);
    /// No earlier than so many milliseconds after it started.
    void ExplodeWithoutTargets(Entity& pRainbow, int pLeastTime);

    // ---- Thrown pieces

    /// The piece throws from its grid, again and again until there is room.
    void StartThrowing(ThrowCellData pThrow);
    void Process_Throwing(Entity& pGrid);
    /// Makes a piece that is thrown: it is seen at once, but lies in no grid yet.
    Entity& CreateThrowCell(CellType pType, ColorType pColor, int pHp, GridPosition pPosition);

private:
    int Ticks(HMath::HInt pMilliseconds) const { return mEnv.Clock.Ticks(pMilliseconds); }
    const EliLogicCfg& Cfg() const { return mEnv.Settings->Logic; }

    void AddBombWave(Entity& pGrid, SkillName pSkill, const Entity& pCenter, int pDelay);
    void UpdateSuperRainbow2OpEffectValidFrame(Entity& pDeploy, int pLastTick);
    Entity& CreateEffect(const DelayProcessDirSkill& pSkill, LogicEffectType pEffect, bool pIsFromFootcloth);
    void CreateFly(const DelayProcessDirSkill& pSkill);
    void CreateRainbow(const DelayProcessDirSkill& pSkill);

    bool TryShuffleBoard_HasProp();
    bool Trigger_ShuffleDice();

    struct Approach {
        HMath::HVector3 EndPos;  ///< from the target
        int LandingKey;
        int Distance;
    };
    /// How far that is, from 0 to 12, by the square of the distance.
    int GetFlyAdjacentValueFromDis2(HMath::HInt pSquare) const;
    Approach CalculateEndPos(const Entity& pFly, const Entity& pTarget) const;
    template <class Leaves>
    void RedirectFlies(Entity& pCell, Leaves&& pLeaves);
    void RestoreCell(Entity* pCell);

    bool TryFindColor(Entity& pRainbow, bool pIsSecond);
    void FinishRainbowSelection(Entity& pRainbow, bool pIsFirst);
    bool CompleteCellBeSelectedByRainbow(Entity& pCell, Entity& pRainbow, bool pIsBySuper, Entity& pGrid);
    template <class Visit>
    void EachPendingCell(Entity& pRainbow, bool pIsBySuper, Visit&& pVisit);
    void UnlockGridBeSelectedByRainbow(Entity& pGrid);
    EliData RainbowLinkData(const Entity& pRainbow);
    HMath::HInt TriggerInTurn(Entity& pRainbow, RainbowSelectTargetData& pData);
    HMath::HInt TriggerTogether(Entity& pRainbow, RainbowSelectTargetData& pData);
    void HitChains(Entity& pRainbow, RainbowSelectTargetData& pData);
    HMath::HInt Elapsed(const Entity& pRainbow) const;

    bool TryThrowing(const ThrowCellData& pThrow);
    void ThrowingCell(const ThrowCellData& pThrow, Entity& pLanding, HMath::HInt pDelay);
    void OnThrowingSuccess(const ThrowCellData& pThrow);

    EcsEnv& mEnv;
};

}  // namespace Tolvar::Eliminate
