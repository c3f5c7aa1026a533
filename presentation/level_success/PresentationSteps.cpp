#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/core/Device.h"
#include "engine/ui/Controls.h"
#include "framework/core/ZelDriver.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "presentation/level_success/LSAgent.h"
#include "presentation/level_success/LSBT.h"
#include "presentation/ui_effects/UIEffectPool.h"
#include "resources/IResService.h"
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
        object->SetLayerOfTree(parent->Layer);
        object->SetLocalPosition({pPosition, 0});
    }
    return object;
}
void Recycle(Engine::Handle<SceneObject>& pObject) {
    ZelDriver::GlobalResSvc->ReleaseInstance(pObject);
    pObject = nullptr;
}

/// Plays a clip on all skeletons of an object; true once the longest has ended.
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

/// Moves and fades the number of coins; a share of 0 is out of sight, 1 where it belongs.
static void PlaceCoinText(const LSAgent& a, const glm::vec2& pPlace, const GirlCoinTxtConfig& cfg, float pMove,
                          float pAlpha) {
    if (Engine::Label* text = a.TextGirlCoin()) {
        text->Owner().Rect()->SetAnchoredPosition(pPlace + glm::vec2(0, cfg.MoveY * pMove));
        text->Color.a = pAlpha;
    }
}
static void ShowCoinText(const LSAgent& a, bool pShow) {
    if (Engine::Label* text = a.TextGirlCoin()) {
        text->SetEnabled(pShow);
    }
}
static glm::vec2 CoinTextPlace(const LSAgent& a) {
    const Engine::Label* text = a.TextGirlCoin();
    return text ? text->Owner().Rect()->AnchoredPosition() : glm::vec2(0);
}

NodePtr GirlCoinTxtAppear(LSAgent& a) {
    const GirlCoinTxtConfig& cfg = a.Config.GirlCoinTxtAppear;
    const auto place = std::make_shared<glm::vec2>(0);
    const auto begin = [&a, place] {
        *place = CoinTextPlace(a);
        ShowCoinText(a, true);
        if (Engine::Label* text = a.TextGirlCoin()) {
            text->SetText(std::to_string(a.InitialCoinCount));
        }
    };
    const auto move = [&a, &cfg, place](float t) {
        const float share = Share(t, cfg.Duration);
        PlaceCoinText(a, *place, cfg, cfg.MoveCurve.Evaluate(share, share) - 1, cfg.AlphaCurve.Evaluate(share, share));
        return t > cfg.Duration;
    };
    return MakeStep(
        {.Begin = begin, .IsOver = move, .End = [&a, &cfg, place] { PlaceCoinText(a, *place, cfg, 0, 1); }});
}

NodePtr GirlCoinTxtAppearSkip(LSAgent& a) {
    return MakeStep({.End = [&] { ShowCoinText(a, false); }});
}

NodePtr GirlCoinTxtDisappear(LSAgent& a) {
    const GirlCoinTxtConfig& cfg = a.Config.GirlCoinTxtDisappear;
    const auto place = std::make_shared<glm::vec2>(0);
    const auto move = [&a, &cfg, place](float t) {
        const float share = Share(t, cfg.Duration);
        PlaceCoinText(a, *place, cfg, cfg.MoveCurve.Evaluate(share, share), 1 - cfg.AlphaCurve.Evaluate(share, share));
        return t > cfg.Duration;
    };
    const auto end = [&a, &cfg, place] {
        ShowCoinText(a, false);
        PlaceCoinText(a, *place, cfg, 0, 1);
    };
    return MakeStep({.Begin = [&a, place] { *place = CoinTextPlace(a); }, .IsOver = move, .End = end});
}

// ---- The top of the screen

NodePtr TopUIDisappear(LSAgent& a) {
    const TopUIDisappearConfig& cfg = a.Config.TopUIDisappear;
    const auto begin = std::make_shared<glm::vec2>(0);
    const auto place = [&a, &cfg, begin](float pShare) {
        if (SceneObject* top = a.Node("Cav_top")) {
            top->Rect()->SetAnchoredPosition(*begin + (cfg.EndPos - *begin) * pShare);
        }
    };
    return MakeStep({.Begin =
                         [&a, begin] {
                             const SceneObject* top = a.Node("Cav_top");
                             *begin = top ? top->Rect()->AnchoredPosition() : glm::vec2(0);
                         },
                     .IsOver =
                         [&cfg, place](float t) {
                             const float share = Share(t, cfg.Duration);
                             place(cfg.MoveCurve.Evaluate(share, share));
                             return t > cfg.Duration;
                         },
                     .End = [place] { place(1); }});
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
    const auto completed = std::make_shared<bool>(false);
    const auto begin = [&a, &cfg, completed] {
        *completed = false;
        const bool hasHF = a.GetSelfState().Get(BT::EState::LevelSuccessHFIsActive);
        ForWellDone(a, [&](SceneObject& pLayer) {
            pLayer.SetActive(true);
            pLayer.Rect()->SetAnchoredPosition(hasHF ? cfg.Pos_HasHF : cfg.Pos);
        });
        AnimateWellDone(a, cfg.Anim, [completed] { *completed = true; });
    };
    return MakeStep({.Begin = begin, .IsOver = [&a, &cfg, completed](float t) {
                         return *completed || a.IsSkipped() || t >= cfg.AnimDuration;
                     }});
}

NodePtr TextWellDoneDisappear(LSAgent& a) {
    const TextWellDoneDisappearConfig& cfg = a.Config.TextWellDoneDisappear;
    const auto completed = [&] {
        // Given for the usual screen: on a longer one it is higher.
        const float higher = static_cast<float>(Engine::Device::Get().ScreenHeight) / 2 - 960;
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
    const auto found = std::make_shared<bool>(false);
    const auto begin = [&cfg, found] {
        const SceneObject* object = UINode(cfg.UIPath);
        *found = object;
        if (!object) {
            Engine::Log::Warning("PlayAnimation error! can not find " + cfg.UIPath);
        } else if (auto* animator = object->Get<Engine::Animator>()) {
            animator->SetTrigger(cfg.Condition);
        }
    };
    return MakeStep({.Begin = begin, .IsOver = [&cfg, found](float t) { return !*found || t >= cfg.Duration; }});
}

NodePtr PlaySound(LSAgent& a, const PlaySoundConfig& cfg) {
    return MakeStep({.Begin = [&] { a.Env().AudioApi->PlaySound(cfg.SoundID); }});
}

NodePtr PlayEffect(LSAgent& a, const PlayEffectConfig& cfg) {
    const auto effect = std::make_shared<Engine::Handle<SceneObject>>();
    const auto begin = [&cfg, effect] {
        SceneObject* parent = cfg.ParentNodePath.empty() ? nullptr : UINode(cfg.ParentNodePath);
        SceneObject* go = Eliminate::UIEffectPool::Spawn(cfg.TemplatePath, parent, {.AddOrder = cfg.SortingOrder});
        *effect = go;
        if (!go) {
            return;
        }
        const SceneObject* place = cfg.IsWorldPosByUIPath ? UINode(cfg.WorldPosByUIPath) : nullptr;
        const glm::vec3 position = place ? place->Position() : glm::vec3(cfg.Position, 0);
        place || cfg.IsWorldPos ? go->SetPosition(position) : go->SetLocalPosition(position);
        go->SetLocalScale(cfg.Scale);
    };
    const auto isOver = [&a, &cfg](float t) {
        if (!cfg.IsLoop) {
            return t >= cfg.Duration;
        }
        const BT::StateValues& ends = cfg.EffectStopConditions;
        return t >= cfg.EffectStopDuration || (!ends.empty() && a.GetSelfState().CheckValues(ends));
    };
    return MakeStep({.Begin = begin, .IsOver = isOver, .End = [effect] { Recycle(*effect); }});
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
