#pragma once

#include "board/model/ViewApi.h"
#include "board/pipeline/InputSystem.h"
#include "board/view/CameraViewController.h"
#include "board/view/CombineView.h"
#include "board/view/EdgeController.h"
#include "board/view/EliminatePool.h"

#include <unordered_map>

namespace Tolvar::Eliminate {

class CellViewBase;
struct SkillSequence_NonDir;

/// The player's board on the screen. It hears from the rules what happens, shows that with the views of its pools, and
/// reads the player's finger. There is one for as long as the game runs:
///
///     BoardView view(env, settings);          // from here on the board is shown
///     view.SetCamera(camera);
///     view.GetPool().Prewarm(lists, level, mode, 1);  // in the hall; the pools fill in the next frames
///
///     view.GetPool().WaitForPoolPrewarmCompletion();
///     LogicDataCreator::Create(env);          // a level
///     env.ExecuteTick();                      // its pieces get their views
///     view.InitCombineViews();
///     … each frame: input.OnEngineUpdate(view.ReadTouch()); controller.LogicUpdate(dt); view.OnEngineUpdate(dt);
///     LogicDataCreator::Release(env);
///     view.Reset();
class BoardView final : public ViewApi {
public:
    /// What the board asks of the game around it. All of it may be missing.
    struct Game {
        std::function<bool(GridPosition pBegin, GridPosition pEnd)> AllowsSwap;  ///< the guide may want another move
        std::function<bool(GridPosition pPosition)> AllowsClick;
        std::function<void(EVibrationType)> Vibrate;
        std::function<void(const char* pName)> CloseWindow;
        std::function<Engine::Camera*()> UICamera;
        /// Where in the interface a booster comes from.
        std::function<glm::vec3(SkillName)> ButtonOf;
        /// Gives it as ViewApi's function does; false leaves that to the rules.
        std::function<bool(int, const std::vector<CellType>&, const std::vector<GridPosition>&, std::function<void()>)>
            GiveWinStreakReward;
    };

    BoardView(EcsEnv& pEnv, std::shared_ptr<const ViewSettings> pSettings, Game pGame = {});
    ~BoardView() override;

    EliminatePool& GetPool() { return mPool; }
    CameraViewController& GetCameraController() { return mCamera; }
    /// The one that sees the board.
    void SetCamera(Engine::Camera* pCamera) { mCamera.SetCamera(pCamera); }

    /// Once the first tick of a level has given everything its view: draws what grids look like together.
    void InitCombineViews(int pBoardId = 1, const glm::vec4& pColor = glm::vec4(1));
    /// Takes one grid out of that picture, or back into it.
    void SetGridActive(GridPosition pPosition, bool pActive);
    /// Called after the logic of a frame.
    void OnEngineUpdate(float pDeltaTime);
    /// The first finger, for InputSystem.
    Touch ReadTouch() const;
    /// Everything back into the pools; when a level is left or begins anew.
    void Reset();

    // Places between the board and the interface, which has a camera of its own
    glm::vec3 TransformUIPos2WorldPos(const glm::vec3& pUiPos) const;
    /// The place in the interface's object pParent.
    glm::vec2 TransformWorldPos2UIPos(const glm::vec3& pWorldPos, const Engine::SceneObject& pParent) const;
    /// GridPosition::None outside the board.
    GridPosition GetGridPosByMousePos(const glm::vec2& pPixel) const;

    /// Where on the screen the level's window has the icon of a goal, in pixels.
    void AddGoalPos(int pCellId, const glm::vec2& pPixel) { mGoalPos[pCellId] = pPixel; }
    /// The place of the board behind it, wherever the camera is now.
    glm::vec3 GetGoalPos(int pCellId) const;

    // ---- What the rules tell; see ViewApi

    void Tell(Entity& pEntity, const ViewCmd& pCmd) override;
    void InitView(Entity& pEntity) override;
    void Despawn(Entity& pEntity) override;

    void CellBeClicked(Entity& pGrid) override;
    void OnCellBeClickEnd(GridPosition pPosition) override;
    bool CheckIsAllowLevelOperation_Swap(GridPosition pBegin, GridPosition pEnd) override;
    bool CheckIsAllowLevelOperation_Click(GridPosition pPosition) override;
    void PlayClickAnimEffect(Entity& pGrid) override;
    void CancelClickAnimEffect() override;

    void CellSwap(Entity& pBegin, Entity& pEnd, float pDuration, ViewCmdType pSwap) override;
    void CellSwapBlocked(Entity& pBegin, SwapDirection pDirection) override;
    void PropSwapToProp(Entity& pFrom, Entity& pTo, SwapDirection pDirection) override;

    void CellFalling(Entity& pBegin, Entity& pEnd, float pDuration, bool pIsNewPoint) override;
    void SyncFallingPos(Entity& pGrid, const HMath::HVector3& pPosition) override;
    void SyncCellPosition(Entity& pCell, const HMath::HVector3& pPosition) override;
    void CellDestroyOnSlideEnter(Entity& pCell, float pDuration) override;

    void AddBombWave(Entity& pGrid, const BombWaveLogicData& pWave) override;
    void PlayConvertSkillEffect(const SkillCfg& pSkill, const HMath::HVector3& pPosition) override;

    void PropFlyHit(const HMath::HVector3& pPosition) override;
    void PropFlyBlast(const HMath::HVector3& pPosition) override;

    void PropRainbowLink(Entity& pRainbow, const HMath::HVector3& pTarget, Entity& pCell, ColorType pLinkColor,
                         bool pIsBySuper) override;
    void BeSelectedByRainbow(Entity& pCell) override;
    void SyncRainbowBeSelectedViewToLogicAfterRecover() override;
    void PropRainbow2(const HMath::HVector3& pPosition, SwapDirection pDirection, float pDelay, bool pIsSuper) override;

    void MagicTrigger_Row(GridPosition pPosition) override;
    void MagicTrigger_Col(GridPosition pPosition) override;
    void MagicTrigger_Hammer(GridPosition pPosition) override;
    void MagicTrigger_RandomPropBox(GridPosition pPosition) override;
    void MagicTrigger_ShuffleDice() override;
    void GenRewardProp(GridPosition pPosition, CellType pProp, std::optional<glm::vec3> pFlyFrom,
                       bool pPlayLandShake) override;
    void GenRewardPropPunchStrengthTesterDeathFly(GridPosition pPosition, CellType pProp, const HMath::HVector3& pStart,
                                                  float pDelay, float pDuration, bool pPlayLandShake) override;
    bool WinStreakGiveReward(int pStage, const std::vector<CellType>& pProps,
                             const std::vector<GridPosition>& pPositions, std::function<void()> pCompleted) override;

    void EliminateBigRocket(Entity& pCell, const EliminateRocketDatas& pDatas) override;
    void EliminateBigRocket(Entity& pCell, const std::vector<Entity*>& pRockets,
                            const HMath::HVector3& pStart) override;
    void RocketPosSync(Entity& pRocket, const HMath::HVector3& pPosition) override;
    void RocketHitAndDestroy(Entity& pRocket, const HMath::HVector3& pPosition) override;

    void HintAnim(Entity& pCell, const HintData& pHint, bool pIsCurPos) override;
    void HintCancel(Entity& pCell) override;
    void CancelHintEffect(Entity& pCell) override;

    void InitGoalPos() override;
    void CollectToGoal(int pCellId, const HMath::HVector3& pBegin, int pDelayIndex, int pAddOrderInLayer,
                       Entity& pCell) override;
    void Collect(const HMath::HVector3& pBegin, const HMath::HVector3& pEnd, float pDuration, int pDelayIndex,
                 int pAddOrderInLayer, Entity& pCell) override;
    void RefreshStep(int pStep, bool pIsPlayAni) override;
    void RefreshGoal(int pCellId, int pAddCount) override;
    void UpdateChargeProgress(float pProgress) override;
    void ReleaseChargeReady() override;
    void ChargeLockArea(const std::vector<MatchResult>& pGroups) override;
    void ReleaseCharge(float pDelay, float pDuration, GridPosition pTarget) override;
    void ChargeItemFly(GridPosition pTarget, float pDuration) override;
    void CloseWindow(const char* pName) override;
    void PlayBoardEnterAnim(int pDelayMilliseconds) override;
    void Release() override;

    void SetCameraPos(const HMath::HVector3& pPosition) override;
    void Env_CameraMoving(const HMath::HVector3& pTarget, float pTime) override;
    void Env_Shake(ShakeType pType) override;
    void PlayVibration(EVibrationType pType) override;

private:
    /// Hands a command on as it is. Nothing happens when there is no entity or it has no view.
    static void Send(const Entity* pEntity, const ViewCmd& pCmd);

    CellViewBase* SpawnCell(const Entity& pCell, const glm::vec3& pPlace);
    void StartGenerating(Entity& pCell);
    void InitEffectView(Entity& pEffect);
    void FlyReward(GridPosition pPosition, CellType pProp, ViewCmd pFlight);
    bool FlyToGoal(int pGoal, const glm::vec3& pBegin, const glm::vec3& pEnd, float pDuration, int pDelayIndex,
                   int pAddOrderInLayer, Entity& pCell);
    float DelayOf(SkillName pBooster) const;
    void ShowSweep(bool pIsRow, GridPosition pFirst);
    struct BoosterLook;
    void ShowBooster(const BoosterLook& pLook, const glm::vec3& pTarget);
    static glm::vec3 PlaceOf(const Entity& pEntity);
    glm::vec3 PlaceOf(GridPosition pPosition) const;
    /// The place of a pixel on the board.
    glm::vec3 PlaceOf(const glm::vec2& pPixel) const;
    void PlayHintEffect(Entity& pCell, const HintData& pHint);
    glm::vec3 GetChargePos() const;
    void PlayFor(int pEffect, const glm::vec3& pPosition, float pAngle, float pSeconds);
    /// The effect ends by Release() at the latest.
    void EndWithLevel(EffectViewBase& pEffect);

    EcsEnv& mEnv;
    const Game mGame;
    EliminatePool mPool;
    CameraViewController mCamera;
    CombineViewController mOutline;  // of the grids
    EdgeController mEdges;
    std::unordered_map<int, glm::vec2> mGoalPos;

    std::map<EntityRef, EffectViewBase*> mHintEffects;
    std::vector<IEliminateView*> mPassing;          // other views that Release() ends
    std::map<EntityRef, EffectViewBase*> mRockets;  // those that the rules steer
    EffectViewBase* mClickAim = nullptr;
};

}  // namespace Tolvar::Eliminate
