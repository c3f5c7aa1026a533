/*
 * Runs the effects that special pieces and boosters leave on the board. Rockets are scheduled in
 * the pool once and need no updates, whereas boosters, sweeps and rainbow links move themselves on
 * each engine update and despawn at the end of their way. A rainbow starts its links through the
 * pool and keeps them in a list, from which each link removes itself by its despawn event. A link
 * flies to its target, tells the view about it on arrival, and only then begins to break, even if
 * it was told to earlier.
 */
#include "board/view/PropEffects.h"

#include "board/model/components/Cells.h"
#include "board/model/components/Grids.h"
#include "board/rules/LogicApi.h"
#include "board/view/EliminatePool.h"
#include "engine/animation/Skeleton.h"
#include "engine/render/Camera.h"
#include "engine/render/Lines.h"
#include "engine/render/Renderer.h"
#include "framework/logging/HLog.h"
#include "ids/SoundIds.h"

#include <glm/geometric.hpp>

using Engine::SceneObject;

namespace Tolvar::Eliminate {

// ---- Rockets

void FireRocket(EliminatePool& pPool, bool pIsHorizontal, const glm::vec3& pPosition) {
    const float angle = pIsHorizontal ? 0.0f : 90.0f;
    if (EffectViewBase* trail = pPool.PlayEffect(EliPoolEnum::RocketTrailEffectView, pPosition, angle)) {
        trail->PlaceForceField({0, pIsHorizontal ? 0.5f : 0.0f, 0});
    }
    // Without a camera the edges of the screen are unknown, so there is only the trail.
    const Engine::Camera* camera = Engine::Camera::Main();
    if (!camera) {
        return;
    }
    // It leaves the screen on both sides.
    const auto hit = [&](const glm::vec2& pCorner, float pAngle) {
        const glm::vec3 corner = camera->ViewportToWorld({pCorner, 0});
        // Only one coordinate of the corner counts: x for a horizontal rocket, y for a vertical
        // one. The other comes from the rocket itself.
        const glm::vec3 place =
            pIsHorizontal ? glm::vec3(corner.x, pPosition.y, 0) : glm::vec3(pPosition.x, corner.y, 0);
        // Each side has its own delay by distance, so the nearer edge can be hit at another time
        // than the farther one. The pool is captured by reference and has to outlive the delay.
        pPool.After(pPool.Settings->LineDisTime.Evaluate(glm::distance(place, pPosition)),
                    [&pPool, place, pAngle] { pPool.PlayEffect(EliPoolEnum::RocketEdgeHitEffectView, place, pAngle); });
    };
    // Viewport (0, 0) is the lower left corner and (1, 1) the upper right. A horizontal rocket so
    // hits left at 0 and right at 180 degrees, a vertical one top at -90 and bottom at 90.
    hit(pIsHorizontal ? glm::vec2(0) : glm::vec2(1), pIsHorizontal ? 0.0f : -90.0f);
    hit(pIsHorizontal ? glm::vec2(1) : glm::vec2(0), pIsHorizontal ? 180.0f : 90.0f);
}

// ---- Flies

void FlyEffectView::OnSpawn() {
    EffectViewBase::OnSpawn();
    // The scale and shadow of the height at which it last flew would otherwise remain.
    SetVirtualHeight(0);
}

void FlyEffectView::SetVirtualHeight(float pHeight) {
    const LightSimulator light = LightSimulator::Calculate(Cfg().FlyLight, pHeight);
    if (SceneObject* skin = Find("skeletal1")) {
        skin->SetLocalScale(light.SkinScale);
    }
    if (SceneObject* shadow = Find("shadow")) {
        shadow->SetLocalScale(light.ShadowScale);
        shadow->SetLocalPosition(light.ShadowOffset);
        for (Engine::Renderer* renderer : shadow->GetAllInChildren<Engine::Renderer>(true)) {
            renderer->Block.Set("_Color", glm::vec4(0, 0, 0, light.ShadowAlpha));
        }
    }
}

// The pair needs two letters, one of them f for the fly. The letter that comes first tells which
// piece the clip starts with or carries.
void FlyEffectView::PlayWinding(std::string_view pPair, SwapDirection pDirection) {
    static constexpr const char* Ways[] = {"lr1", "ud1", "lr2", "ud2"};
    const bool isCarrying = pPair[0] != 'f';  // the other piece came into the fly
    const char other = pPair[isCarrying ? 0 : 1];
    if (pDirection == SwapDirection::None) {
        ZelFramework::HLog::Error("PlayAnim_Fly{0} error! combineArg : {1}, 尚未处理的 swapDir : {2}",
                                  other == 'b'   ? "Bomb"
                                  : other == 'r' ? "Row"
                                                 : "Col",
                                  std::string(pPair), pDirection);
        return;
    }
    // For example, "rf" with the first direction gives "flyrocketH_winding_lr1", and "fb" with the
    // second gives "bombfly_winding_ud1".
    std::string clip = isCarrying ? "fly" : "";
    clip += other == 'b' ? "bomb" : "rocket";
    clip += isCarrying ? "" : "fly";
    clip += other == 'r' ? "H" : other == 'c' ? "S" : "";
    clip += "_winding_";
    // None has been ruled out above; the other directions have to count from 1 to 4 in the order
    // of Ways.
    clip += Ways[static_cast<size_t>(pDirection) - 1];
    // The shadow has a skeleton of its own and plays the same clip, so that it keeps to the shape
    // above it.
    for (const char* node : {"skeletal1", "shadow"}) {
        if (Engine::Skeleton* skeleton = Find<Engine::Skeleton>(node)) {
            skeleton->Play(clip, {.Loop = true, .Speed = Cfg().FlyWindingSpeed, .ResetPose = true});
        }
    }
}

void FlyEffectView::ProcessViewCmd(const ViewCmd& pCmd) {
    // Other kinds share this class. For them the skeleton stays null, so they follow position and
    // height but play no flying clips and begin with the combined sound.
    Engine::Skeleton* skeleton =
        Kind().Id == EliPoolEnum::FlyEffectView ? Find<Engine::Skeleton>("skeletal1") : nullptr;
    switch (pCmd.Cmd) {
        case ViewCmdType::PropFlyPosSync: SetPos(pCmd.SelfPos); break;
        case ViewCmdType::VirtualHeightSync: SetVirtualHeight(pCmd.FloatArg); break;
        case ViewCmdType::FlyFlyingBegin:
            PlaySound(skeleton ? Sound::FlyBegin : Sound::FlyPropCombine);
            if (skeleton) {
                skeleton->Play("fly", {.Speed = Cfg().FlyBeginAnimSpeed});
            }
            break;
        case ViewCmdType::FlyFlying:
            if (skeleton) {
                PlaySound(Sound::FlyFlying);
                skeleton->Play("fly_idle", true);
            }
            break;
        default: break;
    }
}

// ---- Boosters

void BoosterEffectView::Fly(const glm::vec3& pBegin, const glm::vec3& pEnd) {
    FlyAboveUi();
    mBegin = pBegin;
    mEnd = pEnd;
    SetPos(pBegin);
    if (Engine::Skeleton* skeleton = Find<Engine::Skeleton>("skeletal1")) {
        // The flight lasts as long as the appear clip, so the booster arrives just as the hit clip
        // takes over.
        mFlight.Start(skeleton->Length("appear"));
        skeleton->Play(
            "appear",
            {.ResetPose = true, .OnComplete = InThisLife([this, skeleton] {
                                    // If the hit clip can't play, its completion would not come,
                                    // so the effect ends here at once.
                                    if (!skeleton->Play("hit", {.OnComplete = InThisLife([this] { DespawnSelf(); })})) {
                                        DespawnSelf();
                                    }
                                })});
    }
}

void BoosterEffectView::OnEngineUpdate(float pDeltaTime) {
    if (mFlight.IsRunning) {
        SetPos(glm::mix(mBegin, mEnd, Cfg().Reward.Course.Evaluate(mFlight.Step(pDeltaTime))));
    }
    EffectViewBase::OnEngineUpdate(pDeltaTime);
}

void SweepEffectView::Sweep(const glm::vec3& pEnd, float pVelocity, float pAcceleration) {
    mEnd = pEnd;
    mVelocity = pVelocity;
    mAcceleration = pAcceleration;
    constexpr float Longest = 8;  // seconds, when it slows down and never gets there
    DelayDestroy(Longest);
}

void SweepEffectView::OnEngineUpdate(float pDeltaTime) {
    EffectViewBase::OnEngineUpdate(pDeltaTime);
    const glm::vec3 left = mEnd - GetPos();
    const float distance = glm::length(left);
    // The step uses the speed from before this frame's acceleration.
    const float step = pDeltaTime * mVelocity;
    mVelocity += pDeltaTime * mAcceleration;
    // Ends when at most 0.01 would be left, so it doesn't shoot past the end. With a distance of 1
    // and a step of 0.3 it moves by three tenths of the way left; with a distance of 0.3 it
    // despawns.
    if (distance - step > 0.01f) {
        SetPos(GetPos() + left * (step / distance));
    } else {
        DespawnSelf();
    }
}

// ---- Rainbows

namespace {
constexpr float LinkTrailTime = 2.4f;
}

RainbowLinkEffectView::RainbowLinkEffectView(EliminatePool& pPool, const EliPool& pKind)
    : EffectViewBase(pPool, pKind) {
    if (Go()) {
        mTrails = Go()->GetAllInChildren<Engine::TrailRenderer>(true);
    }
}

void RainbowLinkEffectView::OnSpawn() {
    EffectViewBase::OnSpawn();
    mTarget = {};
    mIsFlying = false;
    mBreak = {};
    mBreaksIn.reset();
    // Breaking shrinks the lifetime of the trails down to nothing, so it has to be restored for
    // the next use.
    for (Engine::TrailRenderer* trail : mTrails) {
        trail->Lifetime = LinkTrailTime;
    }
}

void RainbowLinkEffectView::Link(Entity* pTarget, const glm::vec3& pTargetPos, bool pIsBySuper) {
    // The way starts at the current position, so the effect must be in place before it is linked.
    mBegin = GetPos();
    mEnd = pTargetPos;
    mDistance = 0;
    mTarget = pTarget ? EntityRef(*pTarget) : EntityRef();
    mIsBySuper = pIsBySuper;
    mIsFlying = true;
}

void RainbowLinkEffectView::OnEngineUpdate(float pDeltaTime) {
    EffectViewBase::OnEngineUpdate(pDeltaTime);
    if (!HasSpawn()) {
        return;
    }
    if (mIsFlying) {
        mDistance += pDeltaTime * Env().Settings->View.RainbowLinkFlyVelocity;
        const float total = glm::distance(mBegin, mEnd);
        // A way of length zero counts as arrived at once, which also keeps the division below from
        // dividing by zero.
        const bool hasArrived = mDistance >= total;
        SetPos(hasArrived ? mEnd : glm::mix(mBegin, mEnd, mDistance / total));
        // At the end the link goes on trying in each update until the target can be told.
        mIsFlying = !hasArrived || !TryNotifyLinkCompleted();
    }
    if (mBreaksIn) {
        // A time that was given runs on during the flight, the usual one doesn't. If the link
        // arrives 0.2 seconds after the call, a given 0.5 leaves 0.3 for breaking, but a usual 0.5
        // stays whole.
        mBreaksIn->Seconds -= mBreaksIn->Passes ? pDeltaTime : 0;
        if (!mIsFlying) {
            BeginBreak();
        }
    } else if (mBreak.IsRunning) {
        const float share = mBreak.Step(pDeltaTime);
        for (Engine::TrailRenderer* trail : mTrails) {
            trail->Lifetime = mTrailTime * (1 - share);
        }
        if (!mBreak.IsRunning) {
            DespawnSelf();
        }
    }
}

bool RainbowLinkEffectView::TryNotifyLinkCompleted() {
    // Looked up anew on each try, because the target may vanish while the link is flying. Then
    // there is nobody to tell, and the link counts as completed.
    Entity* target = Env().Context.Find(mTarget);
    LogicView* view = target ? target->TryGet<LogicView>() : nullptr;
    if (!view || !view->CellView) {
        return true;
    }
    // Compares where the cell is drawn with where the rules have it; more than a tenth of a cell
    // apart means not there yet.
    if (glm::distance(view->CellView->GetPos(), target->Get<Position>().Value.ConvertViewVector3()) >
        0.1f * EliSize()) {
        return false;  // it is still falling
    }
    Env().ViewApi->BeSelectedByRainbow(*target);
    return true;
}

void RainbowLinkEffectView::BreakLink(std::optional<float> pSeconds, float pUsual) {
    // A given time replaces a break that is waiting or running, while the usual time only applies
    // if there is none.
    if (pSeconds || !(mBreak.IsRunning || mBreaksIn)) {
        KeepAlive();
        mBreaksIn = {pSeconds.value_or(pUsual), pSeconds.has_value()};
        if (!mIsFlying) {
            BeginBreak();
        }
    }
}

void RainbowLinkEffectView::BeginBreak() {
    // Taking the value out clears it, which lets the updates go on to the running break. Both
    // callers make sure that it is set.
    const float seconds = std::exchange(mBreaksIn, std::nullopt)->Seconds;
    if (seconds <= 0) {
        DespawnSelf();
        return;
    }
    // Starts from the current lifetime, so a break that replaces another shrinks on from there
    // without a jump.
    mTrailTime = mTrails.empty() ? 0 : mTrails.front()->Lifetime;
    mBreak.Start(seconds);
}

void RainbowEffectView::Begin(bool pIsSuper) {
    mIsSuper = pIsSuper;
    const bool isDouble = Kind().Id == EliPoolEnum::Rainbow2EffectView;
    SceneObject* usual = Find("skeletal1");
    SceneObject* super = Find(isDouble ? "skeletal2" : "superskeletal");
    if (usual && super) {
        usual->SetActive(!pIsSuper);
        super->SetActive(pIsSuper);
    }
    // Falls back to the usual skeleton if the super one is missing.
    if (Engine::Skeleton* skeleton = Find<Engine::Skeleton>(pIsSuper && super ? super->Name : "skeletal1")) {
        skeleton->Play("trigger",
                       {.ResetPose = true, .OnComplete = [skeleton] { skeleton->Play("trigger_idle", true); }});
    }
    if (isDouble) {
        for (const auto& [name, isOfSuper] :
             {std::pair("template_effecteli_rainbow2col01", false), {"template_effecteli_rainbow2col_super", true}}) {
            if (SceneObject* particles = Find(name)) {
                particles->SetActive(isOfSuper == pIsSuper);
            }
        }
        // The double rainbow has no activation sound and no pause before it shines.
        return;
    }

    PlaySound(pIsSuper ? Sound::Superrainbow1st : Sound::RainbowActivate);
    if (pIsSuper) {
        PlaySound(Sound::SuperrainbowLoop);
    }
    // It shines shortly before it begins to choose.
    const EliLogicCfg& rules = Env().Settings->Logic;
    const auto delay = pIsSuper ? rules.SuperRainbowDelayBeginLinkTime : rules.RainbowDelayBeginLinkTime;
    const int ticks = Env().Clock.Time2Frame(delay).RawInt();
    if (ticks >= 1) {
        constexpr float FrameTime = 1.0f / 60;
        PlayParticles(false);
        // One tick less than the rules wait, but at least one: 30 ticks give 29/60, about 0.48
        // seconds. Below one tick the particles aren't interrupted at all.
        mPool.After(static_cast<float>(std::max(ticks - 1, 1)) * FrameTime,
                    InThisLife([this] { PlayParticles(true); }));
    }
}

void RainbowEffectView::OnDespawn() {
    DespawnLinks(0, false, 0);
    mLinks.clear();
    EffectViewBase::OnDespawn();
}

void RainbowEffectView::ProcessViewCmd(const ViewCmd& pCmd) {
    switch (pCmd.Cmd) {
        case ViewCmdType::RainbowLink: {
            // Indexed by the colour minus 1, so the order has to follow the numbers of ColorType:
            // 2 gives yellow. Other colours, and rainbows that aren't super, use the plain link.
            static constexpr int ColoredLinks[] = {
                EliPoolEnum::RainbowLinkRedEffectView, EliPoolEnum::RainbowLinkYellowEffectView,
                EliPoolEnum::RainbowLinkBlueEffectView, EliPoolEnum::RainbowLinkGreenEffectView,
                EliPoolEnum::RainbowLinkPurpleEffectView};
            const int color = static_cast<int>(pCmd.TargetColor);
            const bool isColored = mIsSuper && color >= 1 && color <= 5;
            auto* link = static_cast<RainbowLinkEffectView*>(
                mPool.PlayEffect(isColored ? ColoredLinks[color - 1] : EliPoolEnum::RainbowLinkEffectView, GetPos()));
            if (link) {
                // For a super rainbow with RandColor the link flies to the place, but no cell is
                // told of its arrival.
                const bool isTold = !mIsSuper || pCmd.TargetColor != ColorType::RandColor;
                link->Link(isTold ? pCmd.TargetCell : nullptr, pCmd.TargetPos, pCmd.IsBySuper);
                link->OnDespawnEvent = InThisLife([this, link] { std::erase(mLinks, link); });
                mLinks.push_back(link);
            }
            break;
        }
        case ViewCmdType::RainbowExplode:
            IEliminateView::PlaySound(Sound::RainbowTrigger);  // it outlives the effect
            mPool.After(pCmd.Delay, InThisLife([this] { Explode(); }));
            break;
        case ViewCmdType::DestroyRainbowLink:
            if (pCmd.IntArg == 1) {  // the second colour follows
                StopSound(Sound::Superrainbow1st);
                PlaySound(Sound::Superrainbow2nd);
            }
            DespawnLinks(pCmd.IntArg, pCmd.BoolArg, pCmd.Duration);
            break;
        default: break;
    }
}

/// All of them, or 1: the usual ones, 2: those of the second half of a super rainbow. They take the usual time below 0.
void RainbowEffectView::DespawnLinks(int pKind, bool pIsSmooth, float pSeconds) {
    const EliLogicCfg& rules = Env().Settings->Logic;
    // A copy, since a link that despawns erases itself from mLinks, which would upset a loop over
    // the list itself.
    const std::vector<RainbowLinkEffectView*> links = mLinks;
    for (RainbowLinkEffectView* link : links) {
        if (pKind != 0 && (pKind == 2) != link->IsBySuper()) {
            continue;
        }
        if (pIsSmooth) {
            // A negative time becomes an empty one, so BreakLink takes the usual time and doesn't
            // let the flight use it up.
            link->BreakLink(pSeconds < 0 ? std::optional<float>() : pSeconds,
                            link->IsBySuper() ? rules.SuperRainbowLinkTrailBreakDuration2
                            : mIsSuper        ? rules.SuperRainbowLinkTrailBreakDuration1
                                              : rules.RainbowLinkTrailBreakDuration);
        } else {
            link->DespawnSelf();
        }
    }
}

void RainbowEffectView::Explode() {
    DespawnLinks(0, false, 0);
    mPool.PlayEffect(EliPoolEnum::RainbowDestroyEffectView, GetPos());
    StopSound(Sound::RainbowActivate);
    Env().ViewApi->PlayVibration(EVibrationType::VibrateMediumShort);
    // The effect is only hidden here and not despawned.
    SetActive(false);
}

}  // namespace Tolvar::Eliminate
