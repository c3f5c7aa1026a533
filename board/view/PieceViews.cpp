/*
 * Turns view commands into what the pieces on the board show. A command reaches the most derived
 * class first, which either swallows it or passes it on through PieceView to CellViewBase. Hints,
 * rainbow lifts and the tint of a touched piece are only recorded by commands; AddTo then works
 * them into the pose as time passes. Special pieces mostly play clips of their skeleton and hang
 * their blasts on the end of a clip or on a delay in the pool. A view can spawn again, so OnSpawn
 * has to reset whatever an earlier life left behind.
 */
#include "board/view/PieceViews.h"

#include "board/model/components/Props.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/EliminatePool.h"
#include "board/view/ParticleComps.h"
#include "board/view/PropEffects.h"
#include "config/tables/Board.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Random.h"
#include "engine/render/Renderer.h"
#include "ids/SoundIds.h"

using Engine::Random;
using Engine::SceneObject;

namespace Tolvar::Eliminate {

// ---- All pieces

void PieceView::OnSpawn() {
    // A piece that went away in the middle of a hint or lift would otherwise carry it on when it
    // spawns again.
    mHint = {};
    mLift = {};
    for (const auto& node : {mGlow, mTail}) {
        if (node) {
            node->SetActive(false);
        }
    }
    CellViewBase::OnSpawn();
}

void PieceView::SetGlow(SceneObject* pGlow, int pLayer) {
    mGlow = pGlow;
    if (pGlow) {
        pGlow->SetActive(false);
        for (Engine::Renderer* renderer : pGlow->GetAllInChildren<Engine::Renderer>(true)) {
            // Adding keeps the order that the renderers have among themselves. A second call for
            // the same node would add the layer again, so the constructors call this once.
            renderer->Order += pLayer;
        }
    }
}

void PieceView::SetTail(SceneObject* pTail) {
    mTail = pTail;
    if (pTail) {
        for (Engine::Renderer* renderer : pTail->GetAllInChildren<Engine::Renderer>(true)) {
            // One below the layer that FlyAsCharge gives the piece, so that the tail lies behind
            // it. The node stays active here; OnSpawn is what switches it off.
            renderer->Order += Scheme().ScreenLayer + EliminateConst::MinGoalCollectionLayer - 1;
        }
    }
}

void PieceView::StartTail() {
    if (mTail) {
        mTail->SetActive(true);
        if (auto* particles = mTail->Get<ParticleComp>()) {
            particles->Init();
            particles->Play();
        }
    }
}

void PieceView::ProcessViewCmd(const ViewCmd& pCmd) {
    switch (pCmd.Cmd) {
        case ViewCmdType::HintAnim: {
            const HintLook& look = Cfg().Hint;
            mHint.IsProp = pCmd.IntArg != 0;
            // The distance counts in cells: a direction of (1, 0, 0) and a distance of 0.1 move
            // the piece by a tenth of EliSize.
            mHint.Way = pCmd.Vec3Arg * (mHint.IsProp ? look.PropDistance : look.Distance) * EliSize();
            mHint.Timer.Start(look.Time);
            if (!pCmd.BoolArg) {
                // Column 5 in row 2 gets MaxCellScreenLayer + 3 and column 6 beside it one more,
                // so neighbours that are hinted at together overlap in a fixed order.
                SetScreenLayer(EliminateConst::MaxCellScreenLayer + pCmd.GPosArg.Column - pCmd.GPosArg.Row);
            }
            break;
        }
        case ViewCmdType::CellSwap:
        case ViewCmdType::CellEasySwap:
        case ViewCmdType::HintCancel:
            // Without a running hint the layer may have been set by something else, such as a
            // lift, and must stay.
            if (mHint.Timer.IsRunning) {
                mHint.Timer.Stop();
                ResetScreenLayer();
            }
            break;
        case ViewCmdType::CancelBeSelectedByRainbow:
        case ViewCmdType::CellDestroy: LetGo(); break;
        default: break;
    }
    // The hint is dealt with completely above. All other commands go on to the base, also those
    // that had a case here.
    if (pCmd.Cmd != ViewCmdType::HintAnim) {
        CellViewBase::ProcessViewCmd(pCmd);
    }
}

// Look doubles as the sign that the piece is lifted. The first beam wins, and a later one neither
// restarts the way up nor changes the look.
void PieceView::LiftByRainbow(const RainbowTargetLook& pLook, bool pHasChain) {
    if (mLift.Look) {
        return;  // a second beam
    }
    mLift = {.Look = &pLook, .IsFixed = pHasChain};
    mLift.Timer.Start(pLook.Time);
    mLift.ShakeSign = pLook.IsEnableRainbowLinkTargetShakeRandom && Random::Range(0, 2) ? -1.0f : 1.0f;
    mLight = &pLook.Light;
    if (mGlow) {
        mGlow->SetActive(true);
    }
    // A chained piece keeps its place and layer, and only glows and shakes.
    if (!pHasChain) {
        SetScreenLayer(Scheme().ScreenLayer + EliminateConst::MinPropEffectLayer);
    }
    Env().ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
}

// Does nothing for a piece that isn't lifted, so it can be called on every destruction without
// disturbing the layer.
void PieceView::LetGo() {
    if (mLift.Look) {
        mLift = {};
        if (mGlow) {
            mGlow->SetActive(false);
        }
        ResetScreenLayer();
    }
}

// Offsets, heights and angles are added while scale and colour are multiplied, so a hint and a
// lift can act on the same pose.
void PieceView::AddTo(SkinPose& pPose, float pDeltaTime) {
    if (mHint.Timer.IsRunning) {
        const HintLook& look = Cfg().Hint;
        const float time = mHint.Timer.Step(pDeltaTime);
        if (mHint.IsProp) {
            pPose.Offset += mHint.Way * look.PropMove.Evaluate(time);
            pPose.Height += look.PropHeight.Evaluate(time);
            mLight = &look.Light;
        } else {
            pPose.Offset += mHint.Way * look.Move.Evaluate(time);
            pPose.Scale *= look.Scale.Evaluate(time, 1);
            pPose.Color *= glm::vec4(glm::vec3(look.Highlight.Evaluate(time, 1)), 1);
        }
        // The step above may have ended the hint. Its last values still count for this pose, and
        // the layer goes back with them.
        if (!mHint.Timer.IsRunning) {
            ResetScreenLayer();
        }
    }
    if (mLift.Look) {
        const RainbowTargetLook& look = *mLift.Look;
        // Once the way up is over, 1 keeps the piece at the top until LetGo.
        const float time = mLift.Timer.IsRunning ? mLift.Timer.Step(pDeltaTime) : 1;
        if (!mLift.IsFixed) {
            const float share = look.Move.Evaluate(time, time);
            pPose.Offset += glm::vec3(look.Offset, 0) * share;
            pPose.Height += look.VirtualHeight * share;
        }
        // The remainder keeps the shake within one period: with a ShakeTime of 0.5, 0.48 plus 0.04
        // goes on at 0.02. ShakeTime has to be above zero, as it divides here and in the next
        // line.
        mLift.ShakeTime = std::fmod(mLift.ShakeTime + pDeltaTime, look.ShakeTime);
        pPose.Angle += look.Shake.Evaluate(mLift.ShakeTime / look.ShakeTime) * look.ShakeAngle * mLift.ShakeSign;
    }
}

// ---- Coloured ones

NormalView::NormalView(EliminatePool& pPool, const EliPool& pKind) : PieceView(pPool, pKind) {
    mSkinScale *= 32.0f / 35;
    SetGlow(Find(Scheme().RainbowSelectedEffectName), Scheme().ScreenLayer + EliminateConst::MinPropEffectLayer);
    SetTail(Find("template_effecteli_chargetrail1"));
}

void NormalView::OnSpawn() {
    mIsPressed = false;
    mTint = 0;
    PieceView::OnSpawn();
}

void NormalView::ProcessViewCmd(const ViewCmd& pCmd) {
    switch (pCmd.Cmd) {
        // A touch only darkens the piece, so the command ends here; the other cases go on to
        // PieceView.
        case ViewCmdType::CellClick: mIsPressed = true; return;
        case ViewCmdType::OnCellClickEnd:
        case ViewCmdType::CellFallBegin: mIsPressed = false; break;
        case ViewCmdType::BeSelectedByRainbow: LiftByRainbow(Cfg().RainbowTarget, pCmd.BoolArg); break;
        case ViewCmdType::CellCombine:
            // This relies on the order of CombineAnimType: only values after Center_Match3 get a
            // trail.
            if (pCmd.BoolArg && pCmd.CombineAnim > CombineAnimType::Center_Match3) {
                Hold(mTrail, EliPoolEnum::ChargeTrail2EffectView, GetPos());
                if (mTrail) {
                    mTrail->DelayDestroy(pCmd.Duration);
                }
            }
            break;
        case ViewCmdType::ChargeItemFly: FlyAsCharge(pCmd); break;
        default: break;
    }
    PieceView::ProcessViewCmd(pCmd);
}

void NormalView::FlyAsCharge(const ViewCmd& pCmd) {
    StartTail();
    SetScreenLayer(Scheme().ScreenLayer + EliminateConst::MinGoalCollectionLayer);
    // The end is captured by value, since the command is only borrowed and the flight completes
    // long after this call.
    FlyAway(Cfg().Charge, GetPos(), pCmd.TargetPos, pCmd.Duration, 0, [this, end = pCmd.TargetPos] {
        mPool.PlayEffect(EliPoolEnum::ChargeHitEffectView, end);
        DespawnSelf();
        Env().ViewApi->Env_Shake(ShakeType::Charge);
    });
}

void NormalView::AddTo(SkinPose& pPose, float pDeltaTime) {
    PieceView::AddTo(pPose, pDeltaTime);
    if (mTrail) {
        mTrail->SetPos(GetPos());
    }
    const ColorPulse& look = Cfg().NormalClick;
    // The tint moves from wherever it is, so a short tap doesn't jump. With a Duration of 0.1 and
    // frames of 0.02 it gains 0.2 per frame and is full after five.
    mTint = std::clamp(mTint + (mIsPressed ? pDeltaTime / look.Duration : -pDeltaTime / look.RecoverTime), 0.0f, 1.0f);
    pPose.Color *= glm::mix(glm::vec4(1), look.TargetColor, look.Color.Evaluate(mTint, mTint));
}

// ---- Special ones

struct PropView::Look {
    // The key by which the constructor finds the row of its kind.
    int PoolId;
    const char* Down;
    const char* Generate;
    const char* Idle;
    const char* Trigger;
    // Starts the idle clip on spawning instead of waiting for a command that plays something.
    bool IdlesAtOnce = false;
    bool GeneratesAtLineSpeed = false;
};
// Clip names go to the skeleton exactly as written here, so they have to match its data letter for
// letter. The fly names its idle clip as its trigger too.
const PropView::Look PropView::Looks[] = {
    {EliPoolEnum::RowView, "down2", "generate2", "idle2", "trigger2", false, true},
    {EliPoolEnum::ColView, "down1", "generate1", "idle1", "trigger1", false, true},
    {EliPoolEnum::FlyView, "down", "generate", "idle", "idle", true},
    {EliPoolEnum::BombView, "dwon", "generate", "idle", "trigger", true},
    {EliPoolEnum::RainbowView, "down", "generate", "idle", "trigger", false, true},
};

// Each kind that is shown by a PropView needs a row in Looks, because mLook is bound straight to
// what the search finds.
PropView::PropView(EliminatePool& pPool, const EliPool& pKind)
    : PieceView(pPool, pKind), mLook(*std::ranges::find(Looks, pKind.Id, &Look::PoolId)) {
    SetGlow(Find("RainbowEffect"), Scheme().ScreenLayer + EliminateConst::MinPropEffectLayer);
    SetTail(Find("template_effecteli_ltemdelivery_tail_blue"));
    SetIsSuper(false);
}

// The nodes change places only if both exist; otherwise the usual one stays. mSkeleton always
// follows the node that is shown and is null when that has none, which Play and OnSpawn allow for.
void PropView::SetIsSuper(bool pIsSuper) {
    SceneObject* usual = Find("skeletal1");
    SceneObject* super = Find("superskeletal");
    if (super && usual) {
        usual->SetActive(!pIsSuper);
        super->SetActive(pIsSuper);
    }
    SceneObject* shown = super && pIsSuper ? super : usual;
    if (shown != Skin()) {
        UseSkin(shown);
    }
    mSkeleton = shown ? shown->Get<Engine::Skeleton>() : nullptr;
}

void PropView::OnInitCompleted(const Entity& pEntity) {
    // An entity without the component counts as usual, which also undoes a super look from an
    // earlier life.
    SetIsSuper(pEntity.Has<IsSuperProp>() && pEntity.Get<IsSuperProp>().Value);
}

void PropView::OnSpawn() {
    PieceView::OnSpawn();
    mIsTriggered = false;
    if (mSkeleton) {
        mSkeleton->ClearTracks();
        mSkeleton->ResetPose();
        if (mLook.IdlesAtOnce) {
            mSkeleton->Play(mLook.Idle, true);
        }
    }
    Env().ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
}

// Without a completion of its own, a clip is followed by the looping idle clip.
void PropView::Play(const char* pClip, float pSpeed, bool pReset, std::function<void()> pCompleted) {
    if (!pCompleted) {
        pCompleted = [this] {
            if (mSkeleton) {
                mSkeleton->Play(mLook.Idle, true);
            }
        };
    }
    pCompleted = InThisLife(std::move(pCompleted));
    // If there is no skeleton or it can't play the clip, the completion runs at once. Blasts hang
    // on it, so they still go off without their animation.
    if (!mSkeleton || !mSkeleton->Play(pClip, {.Speed = pSpeed, .ResetPose = pReset, .OnComplete = pCompleted})) {
        pCompleted();
    }
}

// Seconds from the settings, or 0 for an unknown trigger or an index past the end: a list of two
// delays gives 0 for index 2.
float PropView::DelayOf(const char* pTrigger, size_t pIndex) const {
    const auto found = Cfg().TriggerDelays.find(pTrigger);
    return found != Cfg().TriggerDelays.end() && pIndex < found->second.size() ? found->second[pIndex] : 0;
}

void PropView::ProcessViewCmd(const ViewCmd& pCmd) {
    if (!PlayOwnClip(pCmd) && !Blast(pCmd)) {
        PieceView::ProcessViewCmd(pCmd);
    }
}

bool PropView::PlayOwnClip(const ViewCmd& pCmd) {
    switch (pCmd.Cmd) {
        case ViewCmdType::CellClick: return true;
        case ViewCmdType::CellGenerating:
            Play(mLook.Generate, mLook.GeneratesAtLineSpeed ? Cfg().LineGenerateAnimSpeed : 1, true);
            if (pCmd.IsRainbowCreateProp) {
                mPool.PlayEffect(EliPoolEnum::SparkleEffectView, GetPos());
                LiftByRainbow(Cfg().RainbowTarget_Prop, false);
            }
            return true;
        // The only clip here that returns false: the base has to handle the command as well.
        case ViewCmdType::CellGeneratingAtSlideExit: Play(mLook.Down); return false;
        case ViewCmdType::CellFallCompleted:
            // The base doesn't get to see this command, so the layer and the state of being inside
            // the board are put back here.
            ResetScreenLayer();
            SetInsideBoard(false);
            Play(mLook.Down);
            return true;
        case ViewCmdType::CellDestroy:
            LetGo();
            // A triggered piece has to stay visible until its trigger clip has played.
            if (!mIsTriggered) {  // what it turns into comes with the next tick
                mPool.After(0.03f, InThisLife([this] { SetVisible(false); }));
            }
            return true;
        case ViewCmdType::GenRewardProp: FlyAsReward(pCmd); return true;
        default: return false;
    }
}

bool PropView::Blast(const ViewCmd& pCmd) {
    const glm::vec3 place = pCmd.SelfPos;
    switch (pCmd.Cmd) {
        case ViewCmdType::RowTrigger:
        case ViewCmdType::ColTrigger:
            PlaySound(Sound::LineTrigger);
            Trigger(DelayOf("Line"), [this, place, isRow = pCmd.Cmd == ViewCmdType::RowTrigger] {
                FireRocket(mPool, isRow, place);
                SetVisible(false);
            });
            return true;
        case ViewCmdType::BombTrigger:
            PlaySound(Sound::BombTrigger);
            // The piece hides itself only if the command asks for it, so a bomb can remain after
            // its blast.
            Trigger(DelayOf("Bomb"), [this, place, hides = pCmd.BoolArg] {
                mPool.PlayEffect(EliPoolEnum::BombEffectView, place);
                Env().ViewApi->Env_Shake(ShakeType::Bomb);
                if (hides) {
                    SetVisible(false);
                }
            });
            return true;
        case ViewCmdType::Line2Trigger:
            PlaySound(Sound::LineCombine);
            SetVisible(false);
            mPool.After(DelayOf("Line2"), [this, place] {
                FireRocket(mPool, true, place);
                FireRocket(mPool, false, place);
                PlaySound(Sound::LineTrigger);
            });
            return true;
        case ViewCmdType::BombRowTrigger: FireWithBomb(pCmd, "BombRow", true); return true;
        case ViewCmdType::BombColTrigger: FireWithBomb(pCmd, "BombCol", false); return true;
        case ViewCmdType::Bomb2Trigger:
            SetVisible(false);
            PlaySound(Sound::Bomb2Combine);
            if (auto* effect = mPool.PlayEffect(EliPoolEnum::Bomb2CombineEffectView, place)) {
                effect->PlayCombine(pCmd.SwapDir, CellType::Bomb, CellType::Bomb);
            }
            mPool.After(DelayOf("Bomb2"), [this, place] {
                mPool.PlayEffect(EliPoolEnum::Bomb2EffectView, place);
                Env().ViewApi->Env_Shake(ShakeType::Bomb2);
            });
            return true;
        case ViewCmdType::PropSwapToProp:
            // The piece is hidden at both stages of the swap, but the effect belongs to the later
            // one, so that it plays once.
            if (!pCmd.IsSwapBegin) {
                PlayCombineEffect(pCmd);
            }
            SetVisible(false);
            return true;
        default: return false;
    }
}

// The blast is the completion of the trigger clip and so replaces the return to idle. The mark is
// set before the delay, so a CellDestroy that arrives meanwhile doesn't hide the piece early.
void PropView::Trigger(float pDelay, std::function<void()> pBlast) {
    mIsTriggered = true;
    mPool.After(pDelay, InThisLife([this, pBlast] { Play(mLook.Trigger, 1, true, pBlast); }));
}

/// Three rows and three columns, each in its time.
void PropView::FireWithBomb(const ViewCmd& pCmd, const char* pDelays, bool pRowsFirst) {
    PlaySound(Sound::BombLineCombine);
    SetVisible(false);
    Env().ViewApi->Env_Shake(ShakeType::BombLine);
    for (size_t i = 0; i < 6; ++i) {
        // The first three are rows if pRowsFirst, the last three columns, or the other way round.
        // With rows first, i = 0 has a step of -EliSize and gives the row at y + EliSize, i = 4
        // the column through the piece, and i = 5 the one at x + EliSize.
        const bool isRow = pRowsFirst == (i < 3);
        const float step = (static_cast<float>(i % 3) - 1) * EliSize();
        const glm::vec3 place = pCmd.SelfPos + (isRow ? glm::vec3(0, -step, 0) : glm::vec3(step, 0, 0));
        // The index also picks the delay, so the list in the settings has to follow the same order
        // of six.
        mPool.After(DelayOf(pDelays, i), [this, isRow, place, isCenter = i % 3 == 1] {
            FireRocket(mPool, isRow, place);
            // Only the middle rocket of each three is heard, so the sound plays twice and not six
            // times.
            if (isCenter) {
                PlaySound(Sound::LineTrigger);
            }
        });
    }
}

// Only pairs with a line have an effect here: a line with a bomb gets BombLineCombine, two lines
// get RocketCombine, and a line with a rainbow gets none. Two bombs have theirs in Blast.
void PropView::PlayCombineEffect(const ViewCmd& pCmd) {
    const auto isLine = [](CellType pType) { return pType == CellType::Row || pType == CellType::Col; };
    const auto own = static_cast<CellType>(Scheme().CellType);
    if (!isLine(own) && !isLine(pCmd.FromCell)) {
        return;
    }
    const bool hasBomb = own == CellType::Bomb || pCmd.FromCell == CellType::Bomb;
    if (!hasBomb && !(isLine(own) && isLine(pCmd.FromCell))) {
        return;
    }
    if (auto* effect = mPool.PlayEffect(
            hasBomb ? EliPoolEnum::BombLineCombineEffectView : EliPoolEnum::RocketCombineEffectView, pCmd.SelfPos)) {
        effect->PlayCombine(pCmd.SwapDir, pCmd.FromCell, own);
    }
}

void PropView::FlyAsReward(const ViewCmd& pCmd) {
    // Both kinds of flight end in this. It copies what it needs from the command, which is gone by
    // the time the piece arrives.
    const auto arrived = [this, end = pCmd.TargetPos, isThrown = pCmd.IsThrown, shakes = pCmd.BoolArg] {
        mPool.PlayEffect(isThrown ? EliPoolEnum::SparkleEffectView : EliPoolEnum::GenRewardPropEffectView, end);
        if (shakes) {
            Env().ViewApi->Env_Shake(ShakeType::GenRewardProp);
        }
        PlaySound(Sound::BoosterCreate);
        // The piece itself comes with the next ticks.
        mPool.After(0.1f, InThisLife([this] { DespawnSelf(); }));
    };
    const RewardFlight& look = Cfg().Reward;
    // A duration of practically zero means that the command gives none, and the settings decide.
    const float duration = pCmd.Duration > 0.0001f ? pCmd.Duration : look.Time;
    FlyAboveUi();
    if (pCmd.IsThrown) {
        Throw(Cfg().GetThrow(CellType::PunchStrengthTester), pCmd.SelfPos, pCmd.TargetPos, duration, pCmd.Delay,
              arrived);
    } else {
        SetScreenLayer(EliminateConst::MinPropFlyingLayer);
        mLight = &Cfg().Hint.Light;
        Start({.Duration = duration,
               .Delay = pCmd.Delay,
               .Move = &look.Course,
               .Begin = pCmd.SelfPos,
               .End = pCmd.TargetPos,
               .Height = &look.Height,
               .IsTowardsCamera = true,
               .IsHiddenBefore = true,
               .Completed = arrived});
    }
    // A rainbow that isn't thrown skips its generate clip, and only thrown pieces trail particles.
    const auto begin = InThisLife([this, isThrown = pCmd.IsThrown] {
        if (isThrown || mLook.PoolId != EliPoolEnum::RainbowView) {
            Play(mLook.Generate, Cfg().LineGenerateAnimSpeed, true);
        }
        if (isThrown) {
            StartTail();
        }
    });
    // Waits for the same delay as the flight, so the clip starts when the piece begins to move.
    if (pCmd.Delay > 0) {
        mPool.After(pCmd.Delay, begin);
    } else {
        begin();
    }
}

}  // namespace Tolvar::Eliminate
