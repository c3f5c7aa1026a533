/*
 * Shows one cell: it turns the rules' commands into timed motions and puts the pose of the picture
 * together once a frame. ProcessViewCmd starts things; OnEngineUpdate lets motion, landing, waves,
 * flight, throw and small reactions add to a fresh SkinPose in turn; Apply writes the result to
 * skin and shadow. Motion, flight and throw also move the object itself through SetPos. Looks are
 * held as pointers into the settings, which therefore have to outlive their use. Views are used
 * again and again, so OnSpawn has to clear what the last use left.
 */
#include "board/view/CellViewBase.h"

#include "board/rules/BezierCurveUtil.h"
#include "board/rules/EliminateConfigs.h"
#include "board/rules/LogicApi.h"
#include "board/rules/kinds/KindRules.h"
#include "board/view/CameraViewController.h"
#include "board/view/EffectView.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/KindView.h"
#include "engine/core/Random.h"
#include "engine/render/Sprite.h"

#include <glm/geometric.hpp>

using Engine::Random;
using Engine::SceneObject;

namespace Tolvar::Eliminate {

// Members are set in the order of their declaration, so mType has to be declared before mSounds,
// which is looked up by it.
CellViewBase::CellViewBase(EliminatePool& pPool, const EliPool& pKind, Shows pShows)
    : IEliminateView(pPool, pKind),
      mAnims(Cfg(), KindOf(pKind.CellId)),
      mScheme(&Env().Config->GetCell(pKind.CellId)),
      mType(KindOf(pKind.CellId)),
      mSounds(KindView::Of(mType).Sounds) {
    Load(std::string(pShows == Shows::Gift ? mScheme->CollectTemplateName : mScheme->TemplateName));
    mShadowRoot = Find("shadow");
    mShadow = mShadowRoot ? mShadowRoot->GetInChildren<Engine::SpriteRenderer>(true) : nullptr;
    if (mShadow && !mShadow->Sprite) {
        mShadow->Sprite =
            LoadSprite(mScheme->ShadowSprite.empty() ? "sprite_elicell_coinshadow" : mScheme->ShadowSprite);
    }
    SceneObject* skin = Find("skin1");
    // Both may be missing. Then there is no sprite to set, and Apply does no more than remember
    // the pose.
    UseSkin(skin ? skin : Find("skeletal1"));
    SetSprite(mScheme->SpriteName);
}

void CellViewBase::UseSkin(SceneObject* pSkin) {
    mSkin = pSkin;
    // An empty pose differs from every real one, so the next OnEngineUpdate writes its pose to the
    // new skin even if nothing has moved.
    mPose.reset();
    mSprite = pSkin ? pSkin->Get<Engine::SpriteRenderer>() : nullptr;
    UseParts(pSkin);
}

void CellViewBase::SetSprite(std::string_view pName) {
    if (mSprite) {
        // When the picture cannot be loaded, the old one stays.
        if (auto sprite = LoadSprite(pName)) {
            mSprite->Sprite = std::move(sprite);
        }
    }
}

void CellViewBase::OnSpawn() {
    IEliminateView::OnSpawn();
    mAnims.Stop();
    mMotion = {};
    mMotionTimer.Stop();
    mLanding.Stop();
    mWaves.clear();
    mFlight = {};
    if (mThrow) {
        mThrow->Reset();
    }
    // Flights, throws and colorful combines leave mLight at settings of their own. It has to be
    // set before Apply, which reads it.
    mLight = &Cfg().CollectGoal.Light;
    SetInsideBoard(false);
    SetVisible(true);
    ResetScreenLayer();
    Apply({});
}

void CellViewBase::OnDespawn() {
    // The list holds the places of pointers, and repeated calls of Hold enter the same place
    // several times. The first End empties it through OnDespawnEvent, and later ones find null.
    for (EffectViewBase** held : std::exchange(mHeld, {})) {
        End(*held);
    }
    IEliminateView::OnDespawn();
}

// ---- Looks

void CellViewBase::SetHp(int pHp) {
    // Ids of one kind differ by their hp: from id 1203 with hp 3, an hp of 1 leads to 1201. Id and
    // Hp change together, so the next call starts from the same base. An hp without a
    // configuration leaves the looks as they are.
    const int id = mScheme->Id - mScheme->Hp + pHp;
    if (!Env().Config->HasCell(id)) {
        return;
    }
    mScheme = &Env().Config->GetCell(id);
    SetSprite(mScheme->SpriteName);
    // The layer comes from mScheme, which has just changed.
    ResetScreenLayer();
}

void CellViewBase::SetScreenLayer(int pLayer) {
    IEliminateView::SetScreenLayer(pLayer);
    if (mShadow) {
        mShadow->Order = pLayer - 1;
    }
}

int CellViewBase::OwnScreenLayer() const {
    return mScheme->ScreenLayer;
}

void CellViewBase::SetVisible(bool pVisible) {
    for (const Part& part : mParts) {
        part.Renderer->Visible = pVisible;
    }
    // The shadow goes in both cases; Apply shows it again when the cell is above the board.
    ShowShadow(false);
}

void CellViewBase::SetInsideBoard(bool pInside) {
    for (const Part& part : mParts) {
        part.Renderer->Masking = pInside ? Engine::MaskInteraction::Inside : Engine::MaskInteraction::None;
    }
}

void CellViewBase::ShowShadow(bool pShown) {
    if (mShadow) {
        mShadow->Visible = pShown;
    }
}

void CellViewBase::Apply(const SkinPose& pPose) {
    // Kept even without a skin, or OnEngineUpdate would find a difference in each frame.
    mPose = pPose;
    if (!mSkin) {
        return;
    }
    const LightSimulator light = LightSimulator::Calculate(*mLight, pPose.Height);
    // When light.SkinScale equals CellSkinScale, just mSkinScale is left.
    const float scale = mSkinScale * light.SkinScale / LightSimulator::CellSkinScale;
    // The pose counts in the world, the skin in its scaled parent: 0.6 at an EliScale of 1.2
    // becomes 0.5.
    mSkin->SetLocalPosition(pPose.Offset / EliScale());
    mSkin->SetLocalAngles({0, 0, pPose.Angle});
    mSkin->SetLocalScale(pPose.Scale * scale);
    for (const Part& part : mParts) {
        part.Renderer->Block.Set("_Color", pPose.Color);
    }
    if (mShadow) {
        // The first part speaks for the rest, since SetVisible treats them alike.
        const bool isHidden = !mParts.empty() && !mParts.front().Renderer->Visible;
        const bool isAbove = pPose.Height > 0.01f && !isHidden;
        ShowShadow(isAbove);
        if (isAbove) {
            mShadowRoot->SetLocalPosition(light.ShadowOffset);
            mShadowRoot->SetLocalScale(light.ShadowScale * mSkinScale / LightSimulator::CellSkinScale);
            mShadow->Color = {0, 0, 0, light.ShadowAlpha};
        }
    }
}

// ---- Every frame

void CellViewBase::OnEngineUpdate(float pDeltaTime) {
    SkinPose pose;
    StepMotion(pose, pDeltaTime);
    if (mLanding.IsRunning) {
        const float time = mLanding.Step(pDeltaTime);
        pose.Offset.y += Cfg().CellFallCompletedMove.Evaluate(time) * EliSize();
        pose.Scale *= Cfg().CellFallCompleted.At(time);
    }
    for (Wave& wave : mWaves) {
        pose.Offset += wave.Distance * wave.Course->Evaluate(wave.Timer.Step(pDeltaTime));
    }
    std::erase_if(mWaves, [](const Wave& pWave) { return !pWave.Timer.IsRunning; });
    StepFlight(pose, pDeltaTime);
    if (mThrow && mThrow->IsBusy()) {
        mThrow->OnEngineUpdate(pDeltaTime);
        pose.Height += mThrow->VirtualHeight();
    }
    mAnims.AddTo(pose, pDeltaTime);
    AddTo(pose, pDeltaTime);
    // An arrival during the steps above may have sent this view back to its pool, and then nothing
    // more may be written. An unchanged pose is not written again.
    if (HasSpawn() && pose != mPose) {
        Apply(pose);
    }
}

// The new motion replaces the old one, whose Completed is then not called.
void CellViewBase::Start(Motion pMotion) {
    mMotion = std::move(pMotion);
    mMotionTimer.Start(mMotion.Duration);
    // The time begins below zero: a delay of 0.2 and a duration of 0.3 end after 0.5 seconds.
    // StepMotion holds the curves at 0 for the first 0.2.
    mMotionTimer.Current = -mMotion.Delay;
}

void CellViewBase::StepMotion(SkinPose& pPose, float pDeltaTime) {
    // Looks stay as they were in the end: what has been destroyed does not come back before it is taken away.
    const bool isMoving = mMotionTimer.IsRunning;
    const float time = isMoving ? std::max(mMotionTimer.Step(pDeltaTime), 0.0f) : 1;
    // While it waits, and after its end, the motion leaves the cell's place alone, so that others
    // can set it.
    if (isMoving && mMotion.Move && mMotionTimer.Current >= 0) {
        const float share = mMotion.Move->Evaluate(time, time);
        // A control point in the middle makes the curve a straight line: from 0 to 4 with 2
        // between, a share of 0.25 gives 0.75 + 0.25 = 1.
        const glm::vec3 ctrl = mMotion.Ctrl.value_or((mMotion.Begin + mMotion.End) / 2.0f);
        glm::vec3 position = BezierCurveUtil::GetBezier2Pos(share, mMotion.Begin, ctrl, mMotion.End);
        if (mMotion.Height) {
            const float height = mMotion.Height->Evaluate(time);
            const Engine::Camera* camera = mMotion.IsTowardsCamera ? Engine::Camera::Main() : nullptr;
            pPose.Height += height;
            if (camera) {
                // Rising takes z down, towards a camera at negative z. The camera draws no depth,
                // so offset and scale imitate what perspective would show.
                const glm::vec3 raised = position - glm::vec3(0, 0, height * EliSize());
                const glm::vec3 eye = camera->Owner().Position();
                pPose.Offset += CameraViewController::WorldPos2PerspectivePos(raised, eye) - position;
                pPose.Scale *= CameraViewController::Scale2PerspectiveScale(raised, eye);
            } else {
                pPose.Offset.y += height * EliSize();  // the shadow stays on the ground
            }
        }
        SetPos(position);
    }
    if (mMotion.Scale) {
        pPose.Scale *= mMotion.Scale->Evaluate(time, 1);
    }
    if (mMotion.Scales) {
        pPose.Scale *= mMotion.Scales->At(time);
    }
    if (mMotion.Alpha) {
        pPose.Color.a *= mMotion.Alpha->Evaluate(time, 1);
    }
    if (mMotion.SkinY) {
        pPose.Offset.y += mMotion.SkinY->Evaluate(time);
    }
    if (mMotion.Growth) {
        // The curve runs between the usual size and GrownSize: 0.5 of the way to 3 gives 1 + 0.5 *
        // 2 = 2.
        pPose.Scale *= 1 + mMotion.Growth->Evaluate(time) * (mMotion.GrownSize - 1);
    }
    if (mMotion.Turn) {
        pPose.Angle += mMotion.Turn->Evaluate(time) * mMotion.Angle;
    }
    if (mMotion.IsHiddenBefore && isMoving && mMotionTimer.Current < 0) {
        // Set and not multiplied, so the cell stays unseen whatever the alpha curve says.
        pPose.Color.a = 0;
    }
    if (isMoving && !mMotionTimer.IsRunning && mMotion.Completed) {
        // Taken out before the call, because the callback may start another motion, which
        // overwrites mMotion and the function with it.
        std::exchange(mMotion.Completed, {})();
    }
}

// ---- Commands

void CellViewBase::ProcessViewCmd(const ViewCmd& pCmd) {
    // Static because motions keep a pointer to their curve beyond this call.
    static const Curve sStraight = Curve::Linear(0, 0, 1, 1);
    const ViewSettings& cfg = Cfg();
    switch (pCmd.Cmd) {
        case ViewCmdType::CellClick:
            PlayOwnSound(mSounds.Click);
            OnClick();
            break;
        case ViewCmdType::CellSwapBlocked: mAnims.PlaySwapBlocked(pCmd.SwapDir, EliSize()); break;
        case ViewCmdType::CellEasySwap: Start(Way(pCmd, cfg.SwapEasyMove)); break;
        case ViewCmdType::CellSwap: StartSwap(pCmd, cfg.Swap, EliPoolEnum::SwapTrailEffectView); break;
        case ViewCmdType::CellSwapPingPong:
            StartSwap(pCmd, cfg.SwapPingPong, EliPoolEnum::SwapTrailInvalidEffectView);
            break;

        case ViewCmdType::CellGenerating:
            if (pCmd.BoolArg) {
                StartInsideBoard({.Duration = pCmd.Duration}, cfg.GeneratingAtNew);
            } else {
                Start({.Duration = pCmd.Duration, .Scales = &cfg.GeneratingProp});
            }
            break;
        case ViewCmdType::CellGeneratingAtSlideExit:
            StartInsideBoard({.Duration = cfg.GeneratingAtSlideExit.Time}, cfg.GeneratingAtSlideExit);
            break;
        case ViewCmdType::CellDestroyAtSlideEnter:
            StartInsideBoard(Way(pCmd, sStraight), cfg.DestroyAtSlideEnter);
            break;

        case ViewCmdType::CellCombine: StartCombine(pCmd, pCmd.BoolArg ? cfg.Combine_Colorful : cfg.Combine); break;
        case ViewCmdType::CellDestroy:
            // Otherwise the bounce of the landing would mix with the shrinking.
            mLanding.Stop();
            PlayDestroyEffect(mScheme->Hp);
            PlayOwnSound(mSounds.Break);
            Start({.Duration = pCmd.Duration, .Scales = &cfg.CellDestroy, .SkinY = &cfg.CellDestroyPosY});
            break;
        case ViewCmdType::OnHpChanged:
            // Effect and sound belong to the hp that is being lost, so they come before SetHp:
            // from 3 to 2, the effect of 3 plays. An equal hp counts as a hit too.
            if (pCmd.CurHp <= mScheme->Hp) {  // else it grows
                PlayDestroyEffect(mScheme->Hp);
                PlayOwnSound(mSounds.Hit);
                OnHit();
            }
            SetHp(pCmd.CurHp);
            break;

        case ViewCmdType::CellFallBegin:
            // The looks of the old motion go on; without Move, StepMotion no longer writes the
            // place.
            mMotion.Move = nullptr;  // that of a swap, when a long frame has both
            SetScreenLayer(mScheme->ScreenLayer + 50);
            SetInsideBoard(true);
            break;
        case ViewCmdType::CellFalling: Start(Way(pCmd, sStraight)); break;
        case ViewCmdType::CellFallCompleted:
            ResetScreenLayer();
            SetInsideBoard(false);
            mLanding.Start(pCmd.Duration);
            break;
        case ViewCmdType::CellWave: AddWave(pCmd); break;

        case ViewCmdType::ShuffleFly:
            Start({.Duration = pCmd.Duration,
                   .Delay = pCmd.Delay,
                   .Move = &cfg.ShuffleFlyMove,
                   .Begin = GetPos(),
                   .End = pCmd.TargetPos,
                   .Scale = &cfg.ShuffleFlyScale});
            break;
        case ViewCmdType::Recovered:
            // Nothing is done when there is no entity or the picture already shows its hp.
            if (const Entity* cell = Shown(); cell && cell->Has<Hp>() && cell->Get<Hp>().Value != mScheme->Hp) {
                OnRecovered(*cell);
            }
            break;
        case ViewCmdType::ThrowingCell: OnThrow(pCmd); break;
        case ViewCmdType::ThrowCellCompleted: ResetScreenLayer(); break;
        case ViewCmdType::CollectGoal: StartCollectGoal(pCmd); break;
        case ViewCmdType::FlyCellOnLevelSuccess: StartLevelSuccessFlight(pCmd); break;
        default: break;
    }
}

void CellViewBase::StartSwap(const ViewCmd& pCmd, const SwapLook& pLook, int pTrail) {
    // One cell goes up a layer and the other down, so they pass over each other in a fixed order
    // until Completed resets both.
    AddScreenLayer(pCmd.IsSwapBegin ? 1 : -1);
    // The trail belongs to the pair, so one of the two cells makes it: halfway between them and
    // turned along the way. A way straight up gives 90 degrees.
    if (pCmd.IsSwapBegin) {
        const glm::vec3 way = pCmd.TargetPos - pCmd.SelfPos;
        mPool.PlayEffect(pTrail, (pCmd.SelfPos + pCmd.TargetPos) * 0.5f, glm::degrees(std::atan2(way.y, way.x)));
    }
    Motion motion = Way(pCmd, pLook.Move);
    motion.Scale = pCmd.IsSwapBegin ? &pLook.ScaleUp : &pLook.ScaleDown;
    motion.Completed = [this] { ResetScreenLayer(); };
    Start(std::move(motion));
}

void CellViewBase::StartInsideBoard(Motion pMotion, const AppearLook& pLook) {
    // The mask stays on after the motion; CellFallCompleted or the next OnSpawn, for example,
    // takes it off.
    SetInsideBoard(true);
    pMotion.Scales = &pLook.Scale;
    pMotion.Alpha = &pLook.Alpha;
    Start(std::move(pMotion));
}

void CellViewBase::StartCombine(const ViewCmd& pCmd, const CombineLook& pLook) {
    // Indexed by the value of CombineAnim, so the order must match that enum. Both kinds of center
    // share one look.
    const ScaleCurves* scales[] = {&pLook.Center, &pLook.Center, &pLook.Horizontal, &pLook.Vertical, &pLook.Bevel};
    Motion motion = Way(pCmd, pLook.Move);
    // The command's duration includes the delay: 0.5 with a delay of 0.1 waits 0.1 and moves for
    // 0.4.
    motion.Duration -= pCmd.Delay;
    motion.Delay = pCmd.Delay;
    motion.Scales = scales[static_cast<size_t>(pCmd.CombineAnim)];
    // Cells in the center stay where they are. The comparison needs the center kinds to be the
    // first values of the enum.
    if (pCmd.CombineAnim <= CombineAnimType::Center_Match3) {
        motion.Move = nullptr;
    }
    if (pCmd.CombineAnim == CombineAnimType::Center_Match3) {
        motion.Completed = [this] { PlayDestroyEffect(mScheme->Hp); };
    }
    const bool isColorful = pCmd.BoolArg;
    if (isColorful) {
        motion.Height = &pLook.Height;
        mLight = &pLook.Light;
        LeaveBoard();
    }
    // Cells that come together overlap in a fixed order: column 4, row 2 gets 102 above its own
    // layer, and the next column 103. Colorful ones lie above all of these.
    SetScreenLayer(mScheme->ScreenLayer + (isColorful ? 500 : 100 + pCmd.GPosArg.Column - pCmd.GPosArg.Row));
    mLanding.Stop();
    Start(std::move(motion));
    if (pCmd.CombineAnim == CombineAnimType::Center) {
        mPool.PlayEffect(EliPoolEnum::SparkleEffectView, GetPos());
    }
}

void CellViewBase::PlayOwnSound(int pId) {
    if (pId) {
        PlaySound(pId);
    }
}

void CellViewBase::PlayDestroyEffect(int pHp) {
    // Looked up as in SetHp, but without changing mScheme. A negative result means that there is
    // no effect.
    const int effect = mPool.DestroyEffectOf(mScheme->Id - mScheme->Hp + pHp);
    if (effect >= 0) {
        mPool.PlayEffect(effect, GetPos());
    }
}

void CellViewBase::Hold(EffectViewBase*& pHeld, int pEffect, const glm::vec3& pPlace, float pAngle) {
    // The old effect has to end first: its OnDespawnEvent sets the same pointer to null and would
    // otherwise wipe out the new effect.
    End(pHeld);
    pHeld = mPool.PlayEffect(pEffect, pPlace, pAngle);
    if (pHeld) {
        pHeld->KeepAlive();
        // The callback and mHeld refer to the caller's own pointer, so that has to be a member
        // that lives as long as the effect, not a local variable.
        pHeld->OnDespawnEvent = [&pHeld] { pHeld = nullptr; };
        mHeld.push_back(&pHeld);
    }
}

// The pointer is not cleared here; the OnDespawnEvent that Hold has set does that.
void CellViewBase::End(EffectViewBase*& pHeld) {
    if (pHeld) {
        pHeld->DespawnSelf();
    }
}

// Null when the entity has no view, and also when its view is this one.
IEliminateView* CellViewBase::OriginalView(const Entity& pEntity) const {
    const auto* link = pEntity.TryGet<LogicView>();
    IEliminateView* shown = link ? static_cast<IEliminateView*>(link->CellView) : nullptr;
    return shown == this ? nullptr : shown;
}

void CellViewBase::AddWave(const ViewCmd& pCmd) {
    // Waves beyond the limit are dropped. Those that run add up in OnEngineUpdate.
    if (mWaves.size() < WAVE_MAX_COUNT) {
        mWaves.push_back({{}, pCmd.Vec3Arg * EliSize(), pCmd.AnimCurve});
        mWaves.back().Timer.Start(pCmd.Duration);
    }
}

// ---- Flights

void CellViewBase::FlyAway(const GoalFlight& pLook, const glm::vec3& pBegin, const glm::vec3& pEnd, float pDuration,
                           float pDelay, std::function<void()> pArrived) {
    // The control point lies straight above the start, so with a positive offset the cell rises
    // before it heads for the goal. StepFlight calls pArrived unchecked, so it must not be empty.
    mFlight = {.Way = {{pBegin, pBegin + glm::vec3(0, pLook.CtrlPointYOffset, 0), pEnd}},
               .Look = &pLook,
               .Arrived = std::move(pArrived)};
    mFlight.Delay.Start(pDelay);
    mFlight.Timer.Start(pDuration);
    mLight = &pLook.Light;
    // From here on the flight sets the place, and StepMotion must not write another one. The
    // motion's end looks remain, but its Completed is not called.
    mMotionTimer.Stop();
    FlyAboveUi();
}

void CellViewBase::StepFlight(SkinPose& pPose, float pDeltaTime) {
    if (!mFlight.Look) {
        return;
    }
    // The arrival comes one frame after the last step, so the cell is seen at its goal once.
    if (!mFlight.Timer.IsRunning) {
        // Look also tells whether a flight is on. It is cleared before the call because the
        // callback may start a new flight, which must not be wiped afterwards.
        mFlight.Look = nullptr;
        std::exchange(mFlight.Arrived, {})();
        return;
    }
    if (mFlight.Delay.IsRunning) {
        if (mFlight.Delay.Step(pDeltaTime) < 1) {
            return;
        }
        OnCollectGoalBegin();
    }
    const GoalFlight& look = *mFlight.Look;
    const float time = mFlight.Timer.Step(pDeltaTime);
    // Told once, shortly before the end: with a total of 0.8 and a ReadyReach of 0.1, from 0.7 on.
    // A frame so long that it jumps to the end leaves it out.
    if (!mFlight.IsReady && time < 1 && mFlight.Timer.Total - mFlight.Timer.Current <= look.ReadyReach) {
        mFlight.IsReady = true;
        OnReadyReach();
    }
    // A curve that swings above 1 does not carry the cell past its goal.
    SetPos(mFlight.Way.GetPos(std::min(look.Move.Evaluate(time, time), 1.0f)));
    pPose.Height += look.Height.Evaluate(time) * look.MaxHeight;
    pPose.Angle += look.Rotation.Evaluate(time) * look.Angle;
}

void CellViewBase::StartCollectGoal(const ViewCmd& pCmd) {
    mGoal = pCmd.GoalId;
    // Without a template for collecting there is no flight, and the goal is counted at once.
    if (mScheme->CollectTemplateName.empty()) {
        OnCollectGoalEnd();
        return;
    }
    const auto goal = KindOf(mScheme->GoalId);
    const GoalFlight& look = Cfg().GetCollectGoal(goal);
    const int delay = Env().Settings->View.GetCollectGoalCfg(goal).CollectGoalDelayTime;
    // Cells leave one after another: index 3 with an interval of 0.05 and a delay of 200
    // milliseconds starts after 0.15 + 0.2 = 0.35 seconds.
    FlyAway(look, pCmd.SelfPos, pCmd.TargetPos, pCmd.Duration,
            static_cast<float>(pCmd.IntArg) * look.IntervalTime + static_cast<float>(delay) / 1000,
            [this] { OnCollectGoalEnd(); });
    SetSprite(mScheme->GoalSprite);
    SetScreenLayer(mScheme->ScreenLayer + EliminateConst::MinGoalCollectionLayer + pCmd.AddOrderInLayer);
}

void CellViewBase::OnCollectGoalEnd() {
    if (const int sound = mSounds.Goal) {
        PlaySound(sound);
    }
    // Set to 0 as it is read, so that one collection is counted once.
    if (const int goal = std::exchange(mGoal, 0)) {
        Env().ViewApi->RefreshGoal(goal, -1);
    }
    // A view that still belongs to an entity gets its looks on the board back; one that was there
    // just for the flight returns to its pool.
    if (IsLinked()) {
        SetSprite(mScheme->SpriteName);
        ResetScreenLayer();
    } else {
        DespawnSelf();
    }
}

void CellViewBase::Throw(const ThrowBevConfig& pLook, const glm::vec3& pBegin, const glm::vec3& pEnd, float pDuration,
                         float pDelay, std::function<void()> pArrived) {
    Throw(pLook, pBegin, pBegin + glm::vec3(0, pLook.FlyCtrlPointYOffset, 0), pEnd, pDuration, pDelay,
          std::move(pArrived));
}

void CellViewBase::Throw(const FlyBev1Config& pLook, const glm::vec3& pBegin, const glm::vec3& pCtrl,
                         const glm::vec3& pEnd, float pDuration, float pDelay, std::function<void()> pArrived) {
    // Made on the first throw and kept for later ones. The two events here suit all throws, while
    // the arrival is set anew each time.
    if (!mThrow) {
        mThrow = std::make_unique<ThrowBev>();
        mThrow->OnFlyBeginEvent = [this] { SetVisible(true); };
        mThrow->OnUpdatePositionEvent = [this](const glm::vec3& pPosition) { SetPos(pPosition); };
    }
    mThrow->OnFlyArrivedEvent = std::move(pArrived);
    mLight = &pLook.LightSimulatorCfg;
    SetScreenLayer(EliminateConst::MinPropFlyingLayer);
    LeaveBoard();
    SetPos(pBegin);
    // The cell is unseen during the delay, until OnFlyBeginEvent shows it. Hiding it after Throw
    // could undo that event.
    SetVisible(false);
    mThrow->Throw(pLook, pBegin, pCtrl, pEnd, pDuration, pDelay);
}

void CellViewBase::OnThrow(const ViewCmd& pCmd) {
    const auto throws = KindRules::Of(mType).Throws;
    const ThrowRules* thrown = throws ? throws(Env().Settings->Cells) : nullptr;
    // This view stays where it is; what flies is another one from the pool. Nothing happens when
    // the kind throws nothing or the pool gives no view.
    CellViewBase* view =
        thrown ? mPool.SpawnCell(CellIdOf(thrown->ThrowCellType, thrown->ThrowCellColor, thrown->ThrowCellHp))
               : nullptr;
    if (view) {
        // OnSpawn does not reset mScheme, so the hp is set for this throw.
        view->SetHp(thrown->ThrowCellHp);
        view->Throw(Cfg().GetThrow(mType), GetPos(), pCmd.TargetPos, pCmd.Duration, pCmd.Delay,
                    [view] { view->DespawnSelf(); });
    }
}

void CellViewBase::StartLevelSuccessFlight(const ViewCmd& pCmd) {
    const LevelSuccessFlight& look = Cfg().LevelSuccess;
    const auto& ways = look.CellFlyConfig;
    const int fromMiddle = pCmd.IntArg - (Env().MaxValidCol - Env().MinValidCol) / 2;
    const bool isLeft = fromMiddle < 0;
    // Settings go by the distance from the middle, and columns further out share the last entry:
    // with valid columns 0 to 8 the middle is 4, so column 1 is at -3 and takes entry 3.
    const PerColFlyConfig& cfg = ways[std::min(static_cast<size_t>(std::abs(fromMiddle)), ways.size() - 1)];
    const bool goesLeft = Random::Range(0.0f, 1.0f) < (isLeft ? 1 - cfg.LeftProbability : cfg.LeftProbability);
    const PerColFlyConfig::Way& way = goesLeft ? cfg.Left : cfg.Right;
    // A random point around the set one, counted from the cell. The left half is mirrored: (2, 3)
    // becomes (-2, 3).
    const auto near = [&](glm::vec2 pPoint, float pRadius) {
        const Random::Point point = Random::InsideUnitCircle();
        pPoint += glm::vec2(point.x, point.y) * pRadius;
        return pCmd.SelfPos + glm::vec3(isLeft ? -pPoint.x : pPoint.x, pPoint.y, 0);
    };
    const glm::vec3 ctrl = near(way.Ctrl, way.CtrlRadius);
    const glm::vec3 end = near(way.End, way.EndRadius);
    Start({.Duration = pCmd.Duration,
           .Move = &look.Move,
           .Begin = pCmd.SelfPos,
           .End = end,
           .Ctrl = ctrl,
           .Growth = &look.Scale,
           .GrownSize = look.MaxScale,
           .Turn = &look.Rotation,
           .Angle = look.Angle * (Random::Range(0, 2) ? -1.0f : 1.0f)});
    // The flight leaves the board, so its mask must not cut the cell off.
    SetInsideBoard(false);
    SetScreenLayer(EliminateConst::MinPropFlyingLayer);
    LeaveBoard();
}

}  // namespace Tolvar::Eliminate
