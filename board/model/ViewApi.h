#pragma once

#include "board/model/ViewCmd.h"
#include "engine/core/NamedEnum.h"

#include <glm/vec3.hpp>

#include <functional>
#include <optional>
#include <vector>

namespace Tolvar::Eliminate {

class Entity;
struct BombWaveLogicData;
struct HintData;
struct MatchResult;
struct SkillCfg;

NAMED_ENUM(EVibrationType, VibrateLightShort = 1, VibrateMediumShort, VibrateMediumLong, VibrateHeavyShort,
           VibrateCombine, VibrateCombineShort, VibrateDiscoCombine, VibrateCleanDust);
enum class ShakeType : int {
    Bomb,
    Bomb2,
    GenRewardProp,
    Charge,
    Puffer,
    Jelly,
    Hammer,
    Rainbow2,
    BombLine,
    Rainbow2Hit,
    SuperRainbow2,
    SuperRainbow2Hit
};

/// One big rocket's flight, as it is shown.
struct EliminateRocketData {
    float FlyStage2Time = 0;
    HMath::HVector3 TargetPos;
    HMath::HVector3 CtrlPos;
};
struct EliminateRocketDatas {
    int Id = 0;
    float FlyStage1Time = 0;
    std::vector<EliminateRocketData> Datas;
};

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-parameter"

/// What the rules tell of what they do, for the eye and the hand. This one shows nothing; the board on the screen has
/// one that does. Nothing comes back: how long things take, rules know from the settings. Places are those of the
/// board, times are seconds.
class ViewApi {
public:
    virtual ~ViewApi() = default;

    /// What only its own view has to know. Nothing happens while that is missing.
    virtual void Tell(Entity& pEntity, const ViewCmd& pCmd) {}

    // ---- Touches
    virtual void CellBeClicked(Entity& pGrid) {}
    virtual void OnCellBeClickEnd(GridPosition pPosition) {}
    /// The guide may want another move first.
    virtual bool CheckIsAllowLevelOperation_Swap(GridPosition pBegin, GridPosition pEnd) { return true; }
    virtual bool CheckIsAllowLevelOperation_Click(GridPosition pPosition) { return true; }

    /// Marks a grid whose piece can be swapped, in place of the last one.
    virtual void PlayClickAnimEffect(Entity& pGrid) {}
    virtual void CancelClickAnimEffect() {}

    // ---- Swaps: told while each cell still stands on its grid
    /// CellSwap, CellEasySwap or CellSwapPingPong.
    virtual void CellSwap(Entity& pBegin, Entity& pEnd, float pDuration, ViewCmdType pSwap) {}
    virtual void CellSwapBlocked(Entity& pBegin, SwapDirection pDirection) {}
    virtual void PropSwapToProp(Entity& pFrom, Entity& pTo, SwapDirection pDirection) {}

    // ---- Falling
    /// The whole way at once, from above pBegin when it is new; for rules that don't tell each step.
    virtual void CellFalling(Entity& pBegin, Entity& pEnd, float pDuration, bool pIsNewPoint) {}
    virtual void SyncFallingPos(Entity& pGrid, const HMath::HVector3& pPosition) {}
    virtual void SyncCellPosition(Entity& pCell, const HMath::HVector3& pPosition) {}
    virtual void CellDestroyOnSlideEnter(Entity& pCell, float pDuration) {}

    // ---- Cells come, are hit and go
    void OnHpChanged(Entity& pCell, int pHp, int pPrevious) {
        Tell(pCell, {.Cmd = ViewCmdType::OnHpChanged, .CurHp = pHp, .PreHp = pPrevious});
    }
    /// The entity is new and has an empty LogicView.
    virtual void InitView(Entity& pEntity) {}
    /// The entity keeps its LogicView; its picture goes back to where it came from.
    virtual void Despawn(Entity& pEntity) {}

    // ---- Special pieces
    virtual void AddBombWave(Entity& pGrid, const BombWaveLogicData& pWave) {}
    virtual void PlayConvertSkillEffect(const SkillCfg& pSkill, const HMath::HVector3& pPosition) {}

    virtual void PropFlyHit(const HMath::HVector3& pPosition) {}
    virtual void PropFlyBlast(const HMath::HVector3& pPosition) {}

    virtual void PropRainbowLink(Entity& pRainbow, const HMath::HVector3& pTarget, Entity& pCell, ColorType pLinkColor,
                                 bool pIsBySuper) {}
    virtual void BeSelectedByRainbow(Entity& pCell) {}
    /// Shows as selected by a rainbow just the pieces that are, once a stopped level goes on.
    virtual void SyncRainbowBeSelectedViewToLogicAfterRecover() {}
    virtual void PropRainbow2(const HMath::HVector3& pPosition, SwapDirection pDirection, float pDelay, bool pIsSuper) {
    }

    // ---- Boosters and rewards
    virtual void MagicTrigger_Row(GridPosition pPosition) {}
    virtual void MagicTrigger_Col(GridPosition pPosition) {}
    virtual void MagicTrigger_Hammer(GridPosition pPosition) {}
    virtual void MagicTrigger_RandomPropBox(GridPosition pPosition) {}
    virtual void MagicTrigger_ShuffleDice() {}
    virtual void GenRewardProp(GridPosition pPosition, CellType pProp, std::optional<glm::vec3> pFlyFrom,
                               bool pPlayLandShake) {}
    virtual void GenRewardPropPunchStrengthTesterDeathFly(GridPosition pPosition, CellType pProp,
                                                          const HMath::HVector3& pStart, float pDelay, float pDuration,
                                                          bool pPlayLandShake) {}
    /// True when it hands out the pieces itself and calls pCompleted in the end.
    virtual bool WinStreakGiveReward(int pStage, const std::vector<CellType>& pProps,
                                     const std::vector<GridPosition>& pPositions, std::function<void()> pCompleted) {
        return false;
    }

    // ---- Obstacles
    virtual void EliminateBigRocket(Entity& pCell, const EliminateRocketDatas& pDatas) {}
    /// The big rocket goes off as small ones that the rules steer themselves, step by step until they hit.
    virtual void EliminateBigRocket(Entity& pCell, const std::vector<Entity*>& pRockets,
                                    const HMath::HVector3& pStart) {}
    virtual void RocketPosSync(Entity& pRocket, const HMath::HVector3& pPosition) {}
    virtual void RocketHitAndDestroy(Entity& pRocket, const HMath::HVector3& pPosition) {}

    // ---- Hints
    virtual void HintAnim(Entity& pCell, const HintData& pHint, bool pIsCurPos) {}
    virtual void HintCancel(Entity& pCell) {}
    virtual void CancelHintEffect(Entity& pCell) {}

    // ---- Goals, moves, level
    virtual void InitGoalPos() {}
    /// A cell flies to the icon of its goal.
    virtual void CollectToGoal(int pCellId, const HMath::HVector3& pBegin, int pDelayIndex, int pAddOrderInLayer,
                               Entity& pCell) {}
    /// A cell flies to something on the board that collects it.
    virtual void Collect(const HMath::HVector3& pBegin, const HMath::HVector3& pEnd, float pDuration, int pDelayIndex,
                         int pAddOrderInLayer, Entity& pCell) {}
    virtual void RefreshStep(int pStep, bool pIsPlayAni) {}
    virtual void RefreshGoal(int pCellId, int pAddCount) {}
    virtual void UpdateChargeProgress(float pProgress) {}
    virtual void ReleaseChargeReady() {}
    virtual void ChargeLockArea(const std::vector<MatchResult>& pGroups) {}
    virtual void ReleaseCharge(float pDelay, float pDuration, GridPosition pTarget) {}
    virtual void ChargeItemFly(GridPosition pTarget, float pDuration) {}
    virtual void ChargeEnd() {}
    virtual void CloseWindow(const char* pName) {}
    virtual void PlayBoardEnterAnim(int pDelayMilliseconds) {}
    /// The board has been cleared; its grids stay.
    virtual void Release() {}

    // ---- Camera and hand
    virtual void SetCameraPos(const HMath::HVector3& pPosition) {}
    virtual void Env_CameraMoving(const HMath::HVector3& pTarget, float pTime) {}
    virtual void Env_Shake(ShakeType pType) {}
    virtual void PlayVibration(EVibrationType pType) {}
};

/// What the rules let be heard, by the numbers of SoundIds.h; this one is silent.
class AudioApi {
public:
    virtual ~AudioApi() = default;
    /// Gives what StopSound wants, or -1 when nothing is heard.
    virtual int PlaySound(int pId) { return -1; }
    virtual void StopSound(int pPlayId) {}
    virtual void MuteSound(bool pMute) {}

    virtual void PlayBgm(int pId) {}
    virtual bool IsPlayingBgm(int pId) { return false; }
    virtual void StopBgm(int pId) {}
    virtual void StopAllBgm() {}
    virtual void MuteBgm(bool pMute) {}

    virtual void StopAll() {}
};

#pragma GCC diagnostic pop

}  // namespace Tolvar::Eliminate
