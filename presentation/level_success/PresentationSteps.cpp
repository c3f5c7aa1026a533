/*
 * Builds the behaviour tree nodes that put the success show on the screen: logo, mask, girl, coin
 * number, top bar, "Well done" text, and plain waits, sounds and effects. A node comes from
 * MakeStep, given either lambdas or a small class that sets up in its constructor and tidies up in
 * its destructor. Steps meet through the agent: LogoAppear and GirlAppear store the objects that
 * later steps animate or hide, so they have to run first. The lambdas refer to the agent and its
 * configs without copying them, so both must outlive the nodes.
 */
#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Device.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "ids/SoundIds.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "presentation/level_success/LSAgent.h"
#include "presentation/level_success/LSBT.h"
#include "presentation/ui_effects/UIEffectPool.h"
#include "resources/IResService.h"
#include "ui/layout/ReferenceScreen.h"
#include "ui/text/TextAnimComp.h"

#include <algorithm>

using BT::NodePtr;
using Engine::SceneObject;
using Engine::Skeleton;
using ZelFramework::Core::LuaUIMgr;
using ZelFramework::Core::ZelDriver;

namespace Tolvar::LevelSuccess {
namespace {

/// 1 where there is no time to pass.
float Share(float pSeconds, float pDuration) {
    // Capped at 1 but not below 0: 0.5 s of 2 s gives 0.25, and 3 s of 2 s gives 1. The test also
    // keeps a zero duration from dividing.
    return pDuration > 0 ? std::min(pSeconds / pDuration, 1.0f) : 1;
}

/// An object that stands in the level's window for as long as the tree lives.
SceneObject* SpawnIn(const LSAgent& pAgent, const std::string& pTemplate, const std::string& pParent,
                     const glm::vec2& pPosition) {
    SceneObject* parent = pAgent.Node(pParent);
    // A missing parent gives null instead of an object at the root, so callers have to cope with
    // null, as Play, LengthOf and SetActive do.
    SceneObject* object = parent ? ZelDriver::GlobalResSvc->Instantiate(pTemplate, {.Parent = parent}) : nullptr;
    if (object) {
        object->SetLocalPosition({pPosition, 0});
    }
    return object;
}
void Recycle(Engine::Handle<SceneObject>& pObject) {
    ZelDriver::GlobalResSvc->ReleaseInstance(pObject);
    // Takes the handle by reference and empties it, so that the agent does not keep pointing at an
    // instance that has been given back.
    pObject = nullptr;
}

/// Plays a clip on all skeletons of an object.
void Play(SceneObject* pObject, const std::string& pClip, bool pLoop, float pSpeed = 1) {
    if (pObject) {
        for (auto* skeleton : pObject->GetAllInChildren<Skeleton>()) {
            skeleton->Play(pClip, {.Loop = pLoop, .Speed = pSpeed, .ResetPose = true});
        }
    }
}
// The longest of the skeletons decides, so a step waits for all of them. A clip of 2 s at speed 2
// takes 1 s. A missing object gives 0, which ends the waiting step at once. pSpeed divides, so it
// must not be 0.
float LengthOf(const SceneObject* pObject, const std::string& pClip, float pSpeed) {
    float length = 0;
    if (pObject) {
        for (const auto* skeleton : pObject->GetAllInChildren<Skeleton>()) {
            length = std::max(length, skeleton->Length(pClip));
        }
    }
    return length / pSpeed;
}

// Searches from the canvas of the whole UI, whereas pAgent.Node is used for parts of the level's
// window. The two kinds of path are not interchangeable.
SceneObject* UINode(const std::string& pPath) {
    return LuaUIMgr::Instance()->Canvas->Owner().Find(pPath);
}

void SetActive(SceneObject* pObject, bool pActive) {
    if (pObject) {
        pObject->SetActive(pActive);
    }
}

}  // namespace

// ---- The logo

NodePtr LogoAppear(LSAgent& pAgent) {
    // The logo is given back in Dispose and not in End, because LogoDisappear and LogoSkip still
    // work on pAgent.Logo after this step is over. End sets a state value by which other nodes can
    // tell that the logo has appeared.
    const LogoAppearConfig& cfg = pAgent.Config.LogoAppear;
    return MakeStep(
        {.Begin =
             [&] {
                 pAgent.Logo = SpawnIn(pAgent, cfg.TemplatePath, cfg.ParentPath, cfg.Position);
                 Play(pAgent.Logo, cfg.AppearAnimName, false, cfg.AnimSpeed);
             },
         .IsOver = [&](float pSeconds) { return pSeconds >= LengthOf(pAgent.Logo, cfg.AppearAnimName, cfg.AnimSpeed); },
         .End = [&] { pAgent.GetSelfState().Set(BT::EState::LevelSuccessLogoAppear, true); },
         .Dispose = [&] { Recycle(pAgent.Logo); }});
}

NodePtr LogoLoop(LSAgent& pAgent) {
    // Starts no clip of its own; it only holds the tree while the logo stays as LogoAppear left
    // it.
    return MakeStep({.IsOver = [&](float pSeconds) { return pSeconds >= pAgent.Config.LogoLoop.Duration; }});
}

NodePtr LogoDisappear(LSAgent& pAgent) {
    // Only plays the clip and waits for its length. The object stays in pAgent.Logo until
    // LogoAppear is disposed of.
    const LogoDisappearConfig& cfg = pAgent.Config.LogoDisappear;
    return MakeStep(
        {.Begin = [&] { Play(pAgent.Logo, cfg.DisappearAnimName, false, cfg.AnimSpeed); },
         .IsOver =
             [&](float pSeconds) { return pSeconds >= LengthOf(pAgent.Logo, cfg.DisappearAnimName, cfg.AnimSpeed); }});
}

NodePtr LogoSkip(LSAgent& pAgent) {
    // Hides the logo without releasing it, since the release belongs to LogoAppear's Dispose and
    // must happen once.
    return MakeStep({.Begin = [&] { SetActive(pAgent.Logo, false); }});
}

// ---- The mask over the level

static void SetMask(const LSAgent& pAgent, bool pEnabled, float pAlpha) {
    if (Engine::Picture* mask = pAgent.ImgMask()) {
        mask->SetEnabled(pEnabled);
        mask->Color.a = pAlpha;
    }
}

/// A skip leaves it as it is until its time is over.
NodePtr MaskAppear(LSAgent& pAgent, const MaskConfig& pConfig) {
    const auto fade = [&](float pSeconds) {
        Engine::Picture* mask = pAgent.ImgMask();
        // PlayClickSkipEffect sets the alpha to 1, and without this test the next frame of the
        // fade would overwrite it. From 0 to 0.8 over 0.5 s, the alpha is 0.4 after 0.25 s.
        if (mask && !pAgent.IsSkipped()) {
            mask->Color.a = std::lerp(pConfig.BeginAlpha, pConfig.EndAlpha, Share(pSeconds, pConfig.Duration));
        }
        return pSeconds >= pConfig.Duration;
    };
    // Only switches the picture on; the alpha follows from fade.
    const auto begin = [&] {
        if (Engine::Picture* mask = pAgent.ImgMask()) {
            mask->SetEnabled(true);
        }
    };
    // End writes the exact final alpha, which also replaces the value that a skip has left.
    return MakeStep({.Begin = begin, .IsOver = fade, .End = [&] { SetMask(pAgent, true, pConfig.EndAlpha); }});
}

NodePtr MaskDisappear(LSAgent& pAgent) {
    const MaskConfig& cfg = pAgent.Config.MaskDisappear;
    const auto fade = [&](float pSeconds) {
        // Unlike MaskAppear this fades on after a skip. It enables the mask each time, so it also
        // works when no earlier step has done so, and End switches the picture off.
        SetMask(pAgent, true, std::lerp(cfg.BeginAlpha, cfg.EndAlpha, Share(pSeconds, cfg.Duration)));
        return pSeconds >= cfg.Duration;
    };
    return MakeStep({.IsOver = fade, .End = [&] { SetMask(pAgent, false, cfg.EndAlpha); }});
}

// ---- The girl and her coins

NodePtr GirlAppear(LSAgent& pAgent) {
    // Stores the girl for the steps that follow. End puts her into the looping idle clip, in which
    // she stays until GirlDisappear plays another. As with the logo, the release waits for
    // Dispose, because later steps still need her.
    const GirlAppearConfig& cfg = pAgent.Config.GirlAppear;
    return MakeStep(
        {.Begin =
             [&] {
                 pAgent.Girl = SpawnIn(pAgent, cfg.TemplatePath, cfg.ParentPath, cfg.Position);
                 SceneObject* jar = pAgent.Girl ? pAgent.Girl->Find("skeletal2") : nullptr;
                 if (jar) {
                     jar->GetOrAdd<Engine::Canvas>().Order = LSAgent::CoinSortOrder + 5;  // coins fall into it
                 }
                 Play(pAgent.Girl, pAgent.GirlAnim().Appear, false, cfg.AnimSpeed);
                 pAgent.Env().AudioApi->PlaySound(Sound::LevelSuccessSlamPiggybank);
             },
         .IsOver =
             [&](float pSeconds) { return pSeconds >= LengthOf(pAgent.Girl, pAgent.GirlAnim().Appear, cfg.AnimSpeed); },
         .End = [&] { Play(pAgent.Girl, pAgent.GirlAnim().Idle, true, cfg.AnimSpeed); },
         .Dispose = [&] { Recycle(pAgent.Girl); }});
}

NodePtr GirlAppearSkip(LSAgent& pAgent) {
    // She is only hidden here; GirlAppear keeps the duty to release her.
    return MakeStep({.Begin = [&] { SetActive(pAgent.Girl, false); }});
}

NodePtr GirlDisappear(LSAgent& pAgent) {
    return MakeStep({.Begin = [&] {
        // Clip and speed are read once, so that the clip played and the length waited for belong
        // together.
        const std::string clip = pAgent.GirlAnim().Disappear;
        const float speed = pAgent.Config.GirlDisappear.AnimSpeed;
        Play(pAgent.Girl, clip, false, speed);
        pAgent.Env().AudioApi->PlaySound(Sound::LevelSuccessOut);
        // The others do not wait for her.
        const auto leave = [](Engine::Handle<SceneObject> pGirl, float pSeconds) -> Engine::Task<> {
            co_await Engine::Seconds(pSeconds);
            SetActive(pGirl, false);
        };
        // The coroutine gets the handle and the time as parameters, which it keeps in its own
        // frame. Captures would be gone with the closure once Begin returns, while the wait is
        // still running.
        pAgent.Routines.Start(leave(pAgent.Girl, LengthOf(pAgent.Girl, clip, speed)));
    }});
}

static void ShowCoinText(const LSAgent& pAgent, bool pShow) {
    if (Engine::Label* text = pAgent.TextGirlCoin()) {
        text->SetEnabled(pShow);
    }
}

namespace {

/// Where a part of the level's window stands as a step begins.
glm::vec2 PlaceOf(const LSAgent& pAgent, const char* pPath) {
    const SceneObject* node = pAgent.Node(pPath);
    // A missing node counts as standing at the origin, so the classes below can be built without
    // it; their Put then finds nothing to move.
    return node ? node->Rect()->AnchoredPosition() : glm::vec2(0);
}

/// The number of the girl's coins comes to its place as it fades in, or leaves.
class GirlCoinTxt {
public:
    GirlCoinTxt(LSAgent& pAgent, bool pAppears)
        : mAgent(pAgent),
          mConfig(pAppears ? pAgent.Config.GirlCoinTxtAppear : pAgent.Config.GirlCoinTxtDisappear),
          mAppears(pAppears) {
        // The starting number is written only when the text appears. When it leaves, it keeps
        // whatever the coins have counted it up to.
        Engine::Label* text = mAgent.TextGirlCoin();
        if (text && mAppears) {
            text->SetEnabled(true);
            text->SetText(std::to_string(mAgent.InitialCoinCount));
        }
    }
    GirlCoinTxt(const GirlCoinTxt&) = delete;
    // Runs however the step ends, so a step that is cut short leaves the label in a settled state
    // too. It goes back to its place with full alpha even after leaving, when it is disabled, so
    // that the next GirlCoinTxt reads the right mPlace.
    ~GirlCoinTxt() {
        ShowCoinText(mAgent, mAppears);
        Put(0, 1);
    }

    bool IsOver(float pSeconds) const {
        const float share = Share(pSeconds, mConfig.Duration);
        const float way = mConfig.MoveCurve.Evaluate(share, share), alpha = mConfig.AlphaCurve.Evaluate(share, share);
        // For a curve from 0 to 1 and a MoveY of 60, appearing goes from an offset of -60 to 0
        // while alpha rises, and leaving goes from 0 to 60 while alpha falls.
        mAppears ? Put(way - 1, alpha) : Put(way, 1 - alpha);
        // The final position has been drawn by the time this is true, since the share is 1 from
        // Duration onwards.
        return pSeconds > mConfig.Duration;
    }

private:
    /// A way of 0 is where it belongs, one of 1 out of sight.
    void Put(float pWay, float pAlpha) const {
        if (Engine::Label* text = mAgent.TextGirlCoin()) {
            // Counted from mPlace and not from the current position, so that offsets do not add up
            // from frame to frame.
            text->Owner().Rect()->SetAnchoredPosition(mPlace + glm::vec2(0, mConfig.MoveY * pWay));
            text->Color.a = pAlpha;
        }
    }

    const LSAgent& mAgent;
    const GirlCoinTxtConfig& mConfig;
    const bool mAppears;
    // Read through mAgent, so it has to stay declared after it: members are initialised in the
    // order of declaration.
    const glm::vec2 mPlace = PlaceOf(mAgent, "Tra_Success/txtprocoin");
};

// Moves the top bar from where it stands to EndPos. Unlike GirlCoinTxt its destructor does not put
// the node back but sets it to the end, so it stays away after a step that was cut short too.
class TopUI {
public:
    explicit TopUI(LSAgent& pAgent) : mAgent(pAgent) {}
    TopUI(const TopUI&) = delete;
    ~TopUI() { Put(1); }

    bool IsOver(float pSeconds) const {
        const float share = Share(pSeconds, mConfig.Duration);
        Put(mConfig.MoveCurve.Evaluate(share, share));
        return pSeconds > mConfig.Duration;
    }

private:
    void Put(float pWay) const {
        if (SceneObject* top = mAgent.Node("Cav_top")) {
            // From y 0 to an EndPos of 200, a way of 0.25 gives 50. The way is not clamped, so a
            // curve that rises above 1 carries the bar past EndPos for a while.
            top->Rect()->SetAnchoredPosition(mPlace + (mConfig.EndPos - mPlace) * pWay);
        }
    }

    const LSAgent& mAgent;
    // This and mPlace are initialised through mAgent and must stay below it.
    const TopUIDisappearConfig& mConfig = mAgent.Config.TopUIDisappear;
    const glm::vec2 mPlace = PlaceOf(mAgent, "Cav_top");
};

}  // namespace

NodePtr GirlCoinTxtAppear(LSAgent& pAgent) {
    return MakeStep<GirlCoinTxt>(pAgent, true);
}
NodePtr GirlCoinTxtAppearSkip(LSAgent& pAgent) {
    // The destructor of an appearing GirlCoinTxt leaves the label enabled, even when cut short, so
    // a skip needs this step to hide it again.
    return MakeStep({.End = [&] { ShowCoinText(pAgent, false); }});
}
NodePtr GirlCoinTxtDisappear(LSAgent& pAgent) {
    return MakeStep<GirlCoinTxt>(pAgent, false);
}

// ---- The top of the screen

NodePtr TopUIDisappear(LSAgent& pAgent) {
    return MakeStep<TopUI>(pAgent);
}

NodePtr DisappearProcessSkip(LSAgent& pAgent) {
    // Reaches at once what the disappearing steps work towards. The objects are only deactivated;
    // releasing the girl is still left to GirlAppear.
    return MakeStep({.Begin = [&] {
        SetActive(pAgent.Girl, false);
        ShowCoinText(pAgent, false);
        SetActive(pAgent.Node("Cav_top"), false);
        SetMask(pAgent, true, pAgent.Config.DisappearProcessSkip.MaskAlpha);
    }});
}

// ---- "Well done!", in four layers

template <class Action>
static void ForWellDone(const LSAgent& pAgent, Action pAction) {
    for (const char* name : {"Tra_imgwelldone", "Tra_imgwelldone1", "Tra_imgwelldone2", "Tra_imgwelldone3"}) {
        // A layer that the window lacks is passed over, so the text also works with fewer than
        // four.
        if (SceneObject* layer = pAgent.Node(name)) {
            pAction(*layer);
        }
    }
}
/// pCompleted when the first layer has ended.
static void AnimateWellDone(const LSAgent& pAgent, std::shared_ptr<const TextAnimationLib::AnimConfig> pAnim,
                            std::function<void()> pCompleted) {
    ForWellDone(pAgent, [&](SceneObject& pLayer) {
        if (auto* label = pLayer.GetInChildren<Engine::Label>()) {
            auto& anim = label->Owner().GetOrAdd<TextAnimationLib::TextAnimComp>();
            anim.Config = pAnim;
            // The exchange empties pCompleted, so the first layer that has a label gets the
            // callback and it is not added again for the others. Where no layer has a label, it is
            // never called.
            if (pCompleted) {
                anim.TotalAnimCompletedEvent.Add(std::exchange(pCompleted, nullptr));
            }
            anim.PlayAnim();
        }
    });
}

NodePtr PlayTextWellDoneAnim(LSAgent& pAgent) {
    const PlayTextWellDoneAnimConfig& cfg = pAgent.Config.PlayTextWellDoneAnim;
    const auto run = [&](std::function<void()> pDone) {
        const bool hasHF = pAgent.GetSelfState().Get(BT::EState::LevelSuccessHFIsActive);
        // All layers are activated and placed before the animation starts, because
        // TextWellDoneDisappear leaves them inactive and at another position.
        ForWellDone(pAgent, [&](SceneObject& pLayer) {
            pLayer.SetActive(true);
            pLayer.Rect()->SetAnchoredPosition(hasHF ? cfg.Pos_HasHF : cfg.Pos);
        });
        AnimateWellDone(pAgent, cfg.Anim, std::move(pDone));
    };
    // The first layer's animation reports through pDone, while IsOver watches for a skip and for
    // AnimDuration, which do not depend on any layer being there.
    return MakeStep(
        {.Run = run, .IsOver = [&](float pSeconds) { return pAgent.IsSkipped() || pSeconds >= cfg.AnimDuration; }});
}

NodePtr TextWellDoneDisappear(LSAgent& pAgent) {
    const TextWellDoneDisappearConfig& cfg = pAgent.Config.TextWellDoneDisappear;
    const auto completed = [&] {
        // Given for the usual screen: on a longer one it is higher.
        const float higher = (static_cast<float>(Engine::Device::Get().ScreenHeight) - ReferenceScreen.y) / 2;
        // On a screen 400 higher than ReferenceScreen, the layers end 200 above EndPos; on a lower
        // screen the correction is negative. They are hidden only here, after the animation, as it
        // would not be seen otherwise.
        ForWellDone(pAgent, [&](SceneObject& pLayer) {
            pLayer.Rect()->SetAnchoredPosition(cfg.EndPos + glm::vec2(0, higher));
            pLayer.SetActive(false);
        });
    };
    // completed is captured by copy because it is a local of this function and gone when the step
    // begins. pAgent and cfg name objects that live on, so references will do.
    return MakeStep({.Begin = [&pAgent, &cfg, completed] { AnimateWellDone(pAgent, cfg.Anim, completed); }});
}

// ---- For all of it

NodePtr SkippableWaitTime(LSAgent& pAgent, const BT::WaitTimeConfig& pConfig) {
    // The skip is asked for on each call, so one that comes in the middle of the wait ends it too.
    return MakeStep({.IsOver = [&](float pSeconds) { return pAgent.IsSkipped() || pSeconds >= pConfig.Duration; }});
}

NodePtr SetActiveUIObject(const SetActiveUIObjectConfig& pConfig) {
    return MakeStep({.Begin = [&] {
        SceneObject* object = UINode(pConfig.UIPath);
        if (!object) {
            // A wrong path is logged and the tree goes on, since SetActive ignores null.
            Engine::Log::Warning("SetActiveUIObject error! can not find " + pConfig.UIPath);
        }
        SetActive(object, pConfig.Active);
    }});
}

NodePtr PlayAnimation(const PlayAnimationConfig& pConfig) {
    const auto begin = [&] {
        const SceneObject* object = UINode(pConfig.UIPath);
        if (!object) {
            Engine::Log::Warning("PlayAnimation error! can not find " + pConfig.UIPath);
        } else if (auto* animator = object->Get<Engine::Animator>()) {
            // An object without an Animator is no error here: nothing is triggered, and the step
            // still takes its Duration.
            animator->SetTrigger(pConfig.Condition);
        }
    };
    // The path is looked up anew on each call, so the step also ends early when the object
    // vanishes while it plays.
    return MakeStep({.Begin = begin, .IsOver = [&](float pSeconds) {
                         return !UINode(pConfig.UIPath) || pSeconds >= pConfig.Duration;
                     }});
}

NodePtr PlaySound(LSAgent& pAgent, const PlaySoundConfig& pConfig) {
    // Does not wait for the sound to finish.
    return MakeStep({.Begin = [&] { pAgent.Env().AudioApi->PlaySound(pConfig.SoundID); }});
}

namespace {

// Holds one pooled effect for the length of a step: the constructor spawns and places it, the
// destructor gives it back. The config comes as a pointer and is kept as a reference, so it has to
// outlive the step.
class Effect {
public:
    Effect(LSAgent& pAgent, const PlayEffectConfig* pConfig) : mAgent(pAgent), mConfig(*pConfig) {
        SceneObject* parent = mConfig.ParentNodePath.empty() ? nullptr : UINode(mConfig.ParentNodePath);
        mObject = Eliminate::UIEffectPool::Spawn(mConfig.TemplatePath, parent, {.AddOrder = mConfig.SortingOrder});
        if (!mObject) {
            // Without an object the step still runs, and IsOver keeps the same timing.
            return;
        }
        const SceneObject* place = mConfig.IsWorldPosByUIPath ? UINode(mConfig.WorldPosByUIPath) : nullptr;
        const glm::vec3 position = place ? place->Position() : glm::vec3(mConfig.Position, 0);
        // The condition reads as (place || IsWorldPos). A node that was found wins over the
        // configured position; if it was asked for but not found, Position is used, in world or
        // local space as IsWorldPos says.
        place || mConfig.IsWorldPos ? mObject->SetPosition(position) : mObject->SetLocalPosition(position);
        mObject->SetLocalScale(mConfig.Scale);
    }
    Effect(const Effect&) = delete;
    ~Effect() { Recycle(mObject); }

    bool IsOver(float pSeconds) const {
        if (!mConfig.IsLoop) {
            return pSeconds >= mConfig.Duration;
        }
        const BT::StateValues& ends = mConfig.EffectStopConditions;
        // A loop ends by time or by state, whichever comes first. An empty list of conditions is
        // left out, so that then only the time counts.
        return pSeconds >= mConfig.EffectStopDuration || (!ends.empty() && mAgent.GetSelfState().CheckValues(ends));
    }

private:
    LSAgent& mAgent;
    const PlayEffectConfig& mConfig;
    Engine::Handle<SceneObject> mObject;
};

}  // namespace

NodePtr PlayEffect(LSAgent& pAgent, const PlayEffectConfig& pConfig) {
    return MakeStep<Effect>(pAgent, &pConfig);
}

void PlayClickSkipEffect(LSAgent& pAgent) {
    // Darkens at once, before the effect comes. A running MaskAppear leaves this alpha alone until
    // its own time is over.
    SetMask(pAgent, true, 1);
    const auto flash = [](LSAgent& pAgent) -> Engine::Task<> {
        co_await Engine::Frames(20);
        // Looked up after the wait and not before, as the window may have changed during those
        // frames. The routine holds the agent by reference, so the agent must outlive it.
        const SceneObject* text = pAgent.Node("Btn_skipSuccess/txt");
        SceneObject* effect =
            text ? Eliminate::UIEffectPool::Spawn("template_effectui_skip_02", nullptr, {.AddOrder = 5249}) : nullptr;
        if (effect) {
            effect->SetPosition(text->Position());
            ZelDriver::GlobalResSvc->ReleaseInstance(effect, 1);
        }
    };
    pAgent.Routines.Start(flash(pAgent));
}

}  // namespace Tolvar::LevelSuccess
