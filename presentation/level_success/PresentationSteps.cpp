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
    return pDuration > 0 ? std::min(pSeconds / pDuration, 1.0f) : 1;
}

/// An object that stands in the level's window for as long as the tree lives.
SceneObject* SpawnIn(const LSAgent& pAgent, const std::string& pTemplate, const std::string& pParent,
                     const glm::vec2& pPosition) {
    SceneObject* parent = pAgent.Node(pParent);
    SceneObject* object = parent ? ZelDriver::GlobalResSvc->Instantiate(pTemplate, {.Parent = parent}) : nullptr;
    if (object) {
        object->SetLocalPosition({pPosition, 0});
    }
    return object;
}
void Recycle(Engine::Handle<SceneObject>& pObject) {
    ZelDriver::GlobalResSvc->ReleaseInstance(pObject);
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
float LengthOf(const SceneObject* pObject, const std::string& pClip, float pSpeed) {
    float length = 0;
    if (pObject) {
        for (const auto* skeleton : pObject->GetAllInChildren<Skeleton>()) {
            length = std::max(length, skeleton->Length(pClip));
        }
    }
    return length / pSpeed;
}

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

NodePtr LogoAppear(LSAgent& a) {
    const LogoAppearConfig& cfg = a.Config.LogoAppear;
    return MakeStep({.Begin =
                         [&] {
                             a.Logo = SpawnIn(a, cfg.TemplatePath, cfg.ParentPath, cfg.Position);
                             Play(a.Logo, cfg.AppearAnimName, false, cfg.AnimSpeed);
                         },
                     .IsOver = [&](float t) { return t >= LengthOf(a.Logo, cfg.AppearAnimName, cfg.AnimSpeed); },
                     .End = [&] { a.GetSelfState().Set(BT::EState::LevelSuccessLogoAppear, true); },
                     .Dispose = [&] { Recycle(a.Logo); }});
}

NodePtr LogoLoop(LSAgent& a) {
    return MakeStep({.IsOver = [&](float t) { return t >= a.Config.LogoLoop.Duration; }});
}

NodePtr LogoDisappear(LSAgent& a) {
    const LogoDisappearConfig& cfg = a.Config.LogoDisappear;
    return MakeStep({.Begin = [&] { Play(a.Logo, cfg.DisappearAnimName, false, cfg.AnimSpeed); },
                     .IsOver = [&](float t) { return t >= LengthOf(a.Logo, cfg.DisappearAnimName, cfg.AnimSpeed); }});
}

NodePtr LogoSkip(LSAgent& a) {
    return MakeStep({.Begin = [&] { SetActive(a.Logo, false); }});
}

// ---- The mask over the level

static void SetMask(const LSAgent& a, bool pEnabled, float pAlpha) {
    if (Engine::Picture* mask = a.ImgMask()) {
        mask->SetEnabled(pEnabled);
        mask->Color.a = pAlpha;
    }
}

/// A skip leaves it as it is until its time is over.
NodePtr MaskAppear(LSAgent& a, const MaskConfig& cfg) {
    const auto fade = [&](float t) {
        Engine::Picture* mask = a.ImgMask();
        if (mask && !a.IsSkipped()) {
            mask->Color.a = std::lerp(cfg.BeginAlpha, cfg.EndAlpha, Share(t, cfg.Duration));
        }
        return t >= cfg.Duration;
    };
    const auto begin = [&] {
        if (Engine::Picture* mask = a.ImgMask()) {
            mask->SetEnabled(true);
        }
    };
    return MakeStep({.Begin = begin, .IsOver = fade, .End = [&] { SetMask(a, true, cfg.EndAlpha); }});
}

NodePtr MaskDisappear(LSAgent& a) {
    const MaskConfig& cfg = a.Config.MaskDisappear;
    const auto fade = [&](float t) {
        SetMask(a, true, std::lerp(cfg.BeginAlpha, cfg.EndAlpha, Share(t, cfg.Duration)));
        return t >= cfg.Duration;
    };
    return MakeStep({.IsOver = fade, .End = [&] { SetMask(a, false, cfg.EndAlpha); }});
}

// ---- The girl and her coins

NodePtr GirlAppear(LSAgent& a) {
    const GirlAppearConfig& cfg = a.Config.GirlAppear;
    return MakeStep({.Begin =
                         [&] {
                             a.Girl = SpawnIn(a, cfg.TemplatePath, cfg.ParentPath, cfg.Position);
                             SceneObject* jar = a.Girl ? a.Girl->Find("skeletal2") : nullptr;
                             if (jar) {
                                 jar->GetOrAdd<Engine::Canvas>().Order =
                                     LSAgent::CoinSortOrder + 5;  // coins fall into it
                             }
                             Play(a.Girl, a.GirlAnim().Appear, false, cfg.AnimSpeed);
                             a.Env().AudioApi->PlaySound(Sound::LevelSuccessSlamPiggybank);
                         },
                     .IsOver = [&](float t) { return t >= LengthOf(a.Girl, a.GirlAnim().Appear, cfg.AnimSpeed); },
                     .End = [&] { Play(a.Girl, a.GirlAnim().Idle, true, cfg.AnimSpeed); },
                     .Dispose = [&] { Recycle(a.Girl); }});
}

NodePtr GirlAppearSkip(LSAgent& a) {
    return MakeStep({.Begin = [&] { SetActive(a.Girl, false); }});
}

NodePtr GirlDisappear(LSAgent& a) {
    return MakeStep({.Begin = [&] {
        const std::string clip = a.GirlAnim().Disappear;
        const float speed = a.Config.GirlDisappear.AnimSpeed;
        Play(a.Girl, clip, false, speed);
        a.Env().AudioApi->PlaySound(Sound::LevelSuccessOut);
        // The others do not wait for her.
        const auto leave = [](Engine::Handle<SceneObject> pGirl, float pSeconds) -> Engine::Task<> {
            co_await Engine::Seconds(pSeconds);
            SetActive(pGirl, false);
        };
        a.Routines.Start(leave(a.Girl, LengthOf(a.Girl, clip, speed)));
    }});
}

static void ShowCoinText(const LSAgent& a, bool pShow) {
    if (Engine::Label* text = a.TextGirlCoin()) {
        text->SetEnabled(pShow);
    }
}

namespace {

/// Where a part of the level's window stands as a step begins.
glm::vec2 PlaceOf(const LSAgent& a, const char* pPath) {
    const SceneObject* node = a.Node(pPath);
    return node ? node->Rect()->AnchoredPosition() : glm::vec2(0);
}

/// The number of the girl's coins comes to its place as it fades in, or leaves.
class GirlCoinTxt {
public:
    GirlCoinTxt(LSAgent& pAgent, bool pAppears)
        : mAgent(pAgent),
          mConfig(pAppears ? pAgent.Config.GirlCoinTxtAppear : pAgent.Config.GirlCoinTxtDisappear),
          mAppears(pAppears) {
        Engine::Label* text = mAgent.TextGirlCoin();
        if (text && mAppears) {
            text->SetEnabled(true);
            text->SetText(std::to_string(mAgent.InitialCoinCount));
        }
    }
    GirlCoinTxt(const GirlCoinTxt&) = delete;
    ~GirlCoinTxt() {
        ShowCoinText(mAgent, mAppears);
        Put(0, 1);
    }

    bool IsOver(float pSeconds) const {
        const float share = Share(pSeconds, mConfig.Duration);
        const float way = mConfig.MoveCurve.Evaluate(share, share), alpha = mConfig.AlphaCurve.Evaluate(share, share);
        mAppears ? Put(way - 1, alpha) : Put(way, 1 - alpha);
        return pSeconds > mConfig.Duration;
    }

private:
    /// A way of 0 is where it belongs, one of 1 out of sight.
    void Put(float pWay, float pAlpha) const {
        if (Engine::Label* text = mAgent.TextGirlCoin()) {
            text->Owner().Rect()->SetAnchoredPosition(mPlace + glm::vec2(0, mConfig.MoveY * pWay));
            text->Color.a = pAlpha;
        }
    }

    const LSAgent& mAgent;
    const GirlCoinTxtConfig& mConfig;
    const bool mAppears;
    const glm::vec2 mPlace = PlaceOf(mAgent, "Tra_Success/txtprocoin");
};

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
            top->Rect()->SetAnchoredPosition(mPlace + (mConfig.EndPos - mPlace) * pWay);
        }
    }

    const LSAgent& mAgent;
    const TopUIDisappearConfig& mConfig = mAgent.Config.TopUIDisappear;
    const glm::vec2 mPlace = PlaceOf(mAgent, "Cav_top");
};

}  // namespace

NodePtr GirlCoinTxtAppear(LSAgent& a) {
    return MakeStep<GirlCoinTxt>(a, true);
}
NodePtr GirlCoinTxtAppearSkip(LSAgent& a) {
    return MakeStep({.End = [&] { ShowCoinText(a, false); }});
}
NodePtr GirlCoinTxtDisappear(LSAgent& a) {
    return MakeStep<GirlCoinTxt>(a, false);
}

// ---- The top of the screen

NodePtr TopUIDisappear(LSAgent& a) {
    return MakeStep<TopUI>(a);
}

NodePtr DisappearProcessSkip(LSAgent& a) {
    return MakeStep({.Begin = [&] {
        SetActive(a.Girl, false);
        ShowCoinText(a, false);
        SetActive(a.Node("Cav_top"), false);
        SetMask(a, true, a.Config.DisappearProcessSkip.MaskAlpha);
    }});
}

// ---- "Well done!", in four layers

template <class Action>
static void ForWellDone(const LSAgent& a, Action pAction) {
    for (const char* name : {"Tra_imgwelldone", "Tra_imgwelldone1", "Tra_imgwelldone2", "Tra_imgwelldone3"}) {
        if (SceneObject* layer = a.Node(name)) {
            pAction(*layer);
        }
    }
}
/// pCompleted when the first layer has ended.
static void AnimateWellDone(const LSAgent& a, std::shared_ptr<const TextAnimationLib::AnimConfig> pAnim,
                            std::function<void()> pCompleted) {
    ForWellDone(a, [&](SceneObject& pLayer) {
        if (auto* label = pLayer.GetInChildren<Engine::Label>()) {
            auto& anim = label->Owner().GetOrAdd<TextAnimationLib::TextAnimComp>();
            anim.Config = pAnim;
            if (pCompleted) {
                anim.TotalAnimCompletedEvent.Add(std::exchange(pCompleted, nullptr));
            }
            anim.PlayAnim();
        }
    });
}

NodePtr PlayTextWellDoneAnim(LSAgent& a) {
    const PlayTextWellDoneAnimConfig& cfg = a.Config.PlayTextWellDoneAnim;
    const auto run = [&](std::function<void()> pDone) {
        const bool hasHF = a.GetSelfState().Get(BT::EState::LevelSuccessHFIsActive);
        ForWellDone(a, [&](SceneObject& pLayer) {
            pLayer.SetActive(true);
            pLayer.Rect()->SetAnchoredPosition(hasHF ? cfg.Pos_HasHF : cfg.Pos);
        });
        AnimateWellDone(a, cfg.Anim, std::move(pDone));
    };
    return MakeStep({.Run = run, .IsOver = [&](float t) { return a.IsSkipped() || t >= cfg.AnimDuration; }});
}

NodePtr TextWellDoneDisappear(LSAgent& a) {
    const TextWellDoneDisappearConfig& cfg = a.Config.TextWellDoneDisappear;
    const auto completed = [&] {
        // Given for the usual screen: on a longer one it is higher.
        const float higher = (static_cast<float>(Engine::Device::Get().ScreenHeight) - ReferenceScreen.y) / 2;
        ForWellDone(a, [&](SceneObject& pLayer) {
            pLayer.Rect()->SetAnchoredPosition(cfg.EndPos + glm::vec2(0, higher));
            pLayer.SetActive(false);
        });
    };
    return MakeStep({.Begin = [&a, &cfg, completed] { AnimateWellDone(a, cfg.Anim, completed); }});
}

// ---- For all of it

NodePtr SkippableWaitTime(LSAgent& a, const BT::WaitTimeConfig& cfg) {
    return MakeStep({.IsOver = [&](float t) { return a.IsSkipped() || t >= cfg.Duration; }});
}

NodePtr SetActiveUIObject(const SetActiveUIObjectConfig& cfg) {
    return MakeStep({.Begin = [&] {
        SceneObject* object = UINode(cfg.UIPath);
        if (!object) {
            Engine::Log::Warning("SetActiveUIObject error! can not find " + cfg.UIPath);
        }
        SetActive(object, cfg.Active);
    }});
}

NodePtr PlayAnimation(const PlayAnimationConfig& cfg) {
    const auto begin = [&] {
        const SceneObject* object = UINode(cfg.UIPath);
        if (!object) {
            Engine::Log::Warning("PlayAnimation error! can not find " + cfg.UIPath);
        } else if (auto* animator = object->Get<Engine::Animator>()) {
            animator->SetTrigger(cfg.Condition);
        }
    };
    return MakeStep({.Begin = begin, .IsOver = [&](float t) { return !UINode(cfg.UIPath) || t >= cfg.Duration; }});
}

NodePtr PlaySound(LSAgent& a, const PlaySoundConfig& cfg) {
    return MakeStep({.Begin = [&] { a.Env().AudioApi->PlaySound(cfg.SoundID); }});
}

namespace {

class Effect {
public:
    Effect(LSAgent& pAgent, const PlayEffectConfig* pConfig) : mAgent(pAgent), mConfig(*pConfig) {
        SceneObject* parent = mConfig.ParentNodePath.empty() ? nullptr : UINode(mConfig.ParentNodePath);
        mObject = Eliminate::UIEffectPool::Spawn(mConfig.TemplatePath, parent, {.AddOrder = mConfig.SortingOrder});
        if (!mObject) {
            return;
        }
        const SceneObject* place = mConfig.IsWorldPosByUIPath ? UINode(mConfig.WorldPosByUIPath) : nullptr;
        const glm::vec3 position = place ? place->Position() : glm::vec3(mConfig.Position, 0);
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
        return pSeconds >= mConfig.EffectStopDuration || (!ends.empty() && mAgent.GetSelfState().CheckValues(ends));
    }

private:
    LSAgent& mAgent;
    const PlayEffectConfig& mConfig;
    Engine::Handle<SceneObject> mObject;
};

}  // namespace

NodePtr PlayEffect(LSAgent& a, const PlayEffectConfig& cfg) {
    return MakeStep<Effect>(a, &cfg);
}

void PlayClickSkipEffect(LSAgent& a) {
    SetMask(a, true, 1);
    const auto flash = [](LSAgent& pAgent) -> Engine::Task<> {
        co_await Engine::Frames(20);
        const SceneObject* text = pAgent.Node("Btn_skipSuccess/txt");
        SceneObject* effect =
            text ? Eliminate::UIEffectPool::Spawn("template_effectui_skip_02", nullptr, {.AddOrder = 5249}) : nullptr;
        if (effect) {
            effect->SetPosition(text->Position());
            ZelDriver::GlobalResSvc->ReleaseInstance(effect, 1);
        }
    };
    a.Routines.Start(flash(a));
}

}  // namespace Tolvar::LevelSuccess
