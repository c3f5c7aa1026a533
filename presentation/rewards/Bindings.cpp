/*
 * Gives Lua its functions for reward flights, arrival effects, counted rewards and skeleton
 * animations, with BindRewards as the entry point that registers them. A typical flight is taken
 * from RewardAnimController through Create, gets its listeners, is set to destroy itself and is
 * started last with ProcessAnim. Flights towards a node in the home world share Listen, flights
 * between two places are described by a Simple and started by Play, and coins and cash go through
 * PlayCounted. Callbacks and handles from the script are copied into the listeners, because the
 * flight goes on after the binding has returned.
 */
#include "presentation/Bindings.h"

#include "engine/animation/Skeleton.h"
#include "engine/core/Call.h"
#include "engine/core/NamedEnum.h"
#include "engine/core/Random.h"
#include "engine/render/Camera.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Layout.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/logging/HLog.h"
#include "ids/GlobalEvent.h"
#include "ids/Layers.h"
#include "ids/SoundIds.h"
#include "lua/LuaEnum.h"
#include "lua/LuaMgr.h"
#include "lua_ui/windows/LuaUIMgr.h"
#include "presentation/rewards/ConfigurableFlyController.h"
#include "presentation/rewards/RewardAnimController.h"
#include "presentation/ui_effects/UIEffectPool.h"
#include "ui/Feedback.h"
#include "ui/anim/AnimatorExtension.h"
#include "ui/widgets/CustomScaleAnimComp.h"
#include "world/map/BuildMapMgr.h"

using Engine::SceneObject;
using ZelFramework::Core::LuaUIMgr;

namespace Tolvar {

using namespace Eliminate;

namespace {

using Layer = ZelFramework::HConst::SortingLayer;

using Node = Engine::Handle<SceneObject>;
using Place = glm::vec3;
using Callback = std::function<void()>;
using Flight = std::shared_ptr<RewardFlyAnim>;

// A negative number means that the script did not choose a layer, and gives GameHall. Effect has a
// different default, so the two cannot be exchanged.
int LayerOf(int pBottomLayer) {
    return pBottomLayer < 0 ? static_cast<int>(Layer::GameHall) : pBottomLayer;
}

void PlaySound(int pSound) {
    // Sound number 0 stands for silence, which lets scripts and the code below pass it instead of
    // branching.
    if (pSound != 0) {
        Feedback::Get().PlaySound(pSound);
    }
}
void Pulse(const Node& pNode) {
    if (pNode) {
        CustomScaleAnimComp::DoScaleAnim(*pNode);
    }
}

// ---- Effects where something arrives

void Effect(UIEffect pEffect, const Place& pPosition, int pOrder, int pBottomLayer) {
    // A negative layer becomes UI here. Listeners that pass on a flight's BottomLayer hand over a
    // number already resolved by LayerOf, so their effects stay in the layer of the flight.
    UIEffectPool::Play(pEffect, {.Position = pPosition,
                                 .Order = pOrder,
                                 .BottomLayer = pBottomLayer < 0 ? static_cast<int>(Layer::UI) : pBottomLayer});
}

void BindArriveEffects(Engine::Script& pScript) {
    // An order of 0 means that the form is not offered. AddLevelBtnArriveEffect can be called only
    // with a node and AddHeartArriveEffect only with a place, while AddActivityArriveEffect has
    // both, with order 5900 at a node and 4900 at a place.
    constexpr struct {
        const char* Name;
        UIEffect Kind;
        int NodeOrder;   ///< at a node
        int PlaceOrder;  ///< at a place
    } effects[] = {
        {"AddLevelBtnArriveEffect", UIEffect::LevelBtnCollect, 4900, 0},
        {"AddActivityArriveEffect", UIEffect::ActivityCollect, 5900, 4900},
        {"AddActivityArriveEffect2", UIEffect::ActivityCollect2, 5900, 4900},
        {"AddCoinPusherCollectRedEffect", UIEffect::CoinPusherCollectRed, 6900, 4900},
        {"AddCoinPusherCollectBlueEffect", UIEffect::CoinPusherCollectBlue, 6900, 4900},
        {"AddCoinPusherCollectPurpleEffect", UIEffect::CoinPusherCollectPurple, 6900, 4900},
        {"AddCoinPusherCollectYellowEffect", UIEffect::CoinPusherCollectYellow, 6900, 4900},
        {"AddCardSplinterArriveEffect", UIEffect::ActivityCollect, 0, 9000},
        {"AddHeartArriveEffect", UIEffect::HeartCollect, 0, 4900},
    };
    for (const auto& effect : effects) {
        const std::string path = std::string("LuaHelper.") + effect.Name;
        // Both forms are registered under the same path and differ in their arguments. The table
        // entry is captured by copy, because the table is gone once this function returns while
        // the script keeps the handlers.
        if (effect.PlaceOrder != 0) {
            pScript.Function(path, [effect](const Place& pPosition, std::optional<int> pBottomLayer) {
                Effect(effect.Kind, pPosition, effect.PlaceOrder, pBottomLayer.value_or(-1));
            });
        }
        // Unlike the form for a place, this one takes the layer as a required argument. A null
        // node is passed over silently.
        if (effect.NodeOrder != 0) {
            pScript.Function(path, [effect](const SceneObject* pNode, int pBottomLayer) {
                if (pNode) {
                    Effect(effect.Kind, pNode->Position(), effect.NodeOrder, pBottomLayer);
                }
            });
        }
    }
}

// ---- Flights of any type

template <class Kind>
std::shared_ptr<Kind> Create(int pType, int pBottomLayer = -1, const std::string& pSprite = "") {
    // The type comes from the script as a plain number, and the result can be null, which callers
    // have to check.
    auto flight = RewardAnimController::Instance().Create<Kind>(static_cast<RewardFlyAnimType>(pType), pSprite);
    if (flight) {
        // Set here, before any listener is added, because the callers copy the resolved layer into
        // their listeners.
        flight->BottomLayer = LayerOf(pBottomLayer);
    }
    return flight;
}

/// The script still gets the flight without a target, but it has ended.
template <class Kind>
std::shared_ptr<Kind> Refuse(std::shared_ptr<Kind> pFlight) {
    // The flight must not be null; callers test that first. The shared pointer keeps the object
    // usable for the script after the controller has let go of it.
    RewardAnimController::Instance().Destroy(*pFlight);
    return pFlight;
}

/// What flights for the events of the home world tell.
struct Activity {
    // Begin and Arrive run with each begin or arrival event of the flight, Finish with its finish
    // event. A sound of 0 is silent.
    Callback Begin, Arrive;
    int BeginSound, ArriveSound;
    Callback Finish;
};

// Must be called after Create has set the layer and before ProcessAnim starts the flight. The
// listeners hold copies of the activity, so the caller's temporary may go away.
void Listen(RewardFlyAnimBase& pFlight, const Node& pTarget, const Activity& pActivity) {
    pFlight.OnRewardItemBeginEvent.Add([pActivity](const Place&) {
        Engine::Call(pActivity.Begin);
        PlaySound(pActivity.BeginSound);
    });
    // The target is tested again on arrival, although the callers refuse an empty one at the
    // start. If it is empty by then, the effect, the pulse, the sound and the Arrive callback are
    // all left out.
    pFlight.OnRewardItemArrivedEvent.Add([pActivity, pTarget, layer = pFlight.BottomLayer](const Place&) {
        if (pTarget) {
            Effect(UIEffect::ActivityCollect, pTarget->Position(), 5900, layer);
            Pulse(pTarget);
            PlaySound(pActivity.ArriveSound);
            Engine::Call(pActivity.Arrive);
        }
    });
    // The finish does not depend on the target, so the script can rely on it where an arrival was
    // passed over.
    pFlight.OnRewardItemAnimFinishEvent.Add([finish = pActivity.Finish](const Place&) { Engine::Call(finish); });
}

Flight PlayActivitySpriteByTransform(const Place& pBegin, int pConfigId, int pCount, Node pTarget, Callback pBegun,
                                     Callback pArrived, const std::string& /*customSpAddress*/, int pBeginSound,
                                     int pArriveSound, Callback pFinished) {
    const Flight flight = Create<RewardFlyAnim>(pConfigId);
    // Two cases without a flight to watch: null when none could be created, and an already ended
    // flight when only the target is missing. None of the script's callbacks has been attached in
    // either case.
    if (!flight || !pTarget) {
        return flight ? Refuse(flight) : nullptr;
    }
    Listen(*flight, pTarget, {pBegun, pArrived, pBeginSound, pArriveSound, pFinished});
    flight->SetAutoDestroy();
    // The start comes last, so that nothing the flight tells from its first moment on is missed by
    // the listeners.
    flight->ProcessAnim({.Count = pCount, .BeginPos = pBegin, .Target = pTarget});
    return flight;
}

using DoubleFlight = std::shared_ptr<RewardDoubleFlyAnim>;

// Takes a flight that is already created, so that the caller can set its texts beforehand. A null
// flight is allowed and gives null. If the target or one of the two starting nodes is missing, the
// flight is ended and handed back.
DoubleFlight PlayDoubled(const DoubleFlight& pFlight, const Node& pBegin, const Node& pDoubleBegin, int pCount,
                         const Node& pTarget, const Activity& pActivity) {
    if (!pFlight || !pTarget || !pBegin || !pDoubleBegin) {
        return pFlight ? Refuse(pFlight) : nullptr;
    }
    Listen(*pFlight, pTarget, pActivity);
    // The meeting of the first items gets its own effect at the place it reports, with order 4900,
    // below the 5900 that Listen uses at the target.
    pFlight->OnFirstRewardDoubleItemArrivedEvent.Add([layer = pFlight->BottomLayer](const Place& pPosition) {
        Effect(UIEffect::ActivityCollect, pPosition, 4900, layer);
    });
    pFlight->SetAutoDestroy();
    pFlight->ProcessAnim({.Count = pCount, .BeginPos = pBegin, .DoubleBeginPos = pDoubleBegin, .Target = pTarget});
    return pFlight;
}

DoubleFlight PlayActivityDoubleSpriteByTransform(Node pBegin, Node pDoubleBegin, int pConfigId, int pCount,
                                                 Node pTarget, Callback pBegun, Callback pArrived,
                                                 const std::string& /*customSpAddress*/, int pBeginSound,
                                                 int pArriveSound, Callback pFinished) {
    // No layer is passed to Create, so these flights run in GameHall.
    return PlayDoubled(Create<RewardDoubleFlyAnim>(pConfigId), pBegin, pDoubleBegin, pCount, pTarget,
                       {pBegun, pArrived, pBeginSound, pArriveSound, pFinished});
}

/// The script hears of an arrival once, also when nothing arrives.
DoubleFlight PlayActivityDoubleSpriteTextByTransform(Node pBegin, Node pDoubleBegin, int pConfigId, int pCount,
                                                     int pNumber, int pDoubleNumber, Node pTarget, Callback pBegun,
                                                     Callback pArrived, const std::string& /*customSpAddress*/,
                                                     int pBeginSound, int pArriveSound, Callback pFinished) {
    const DoubleFlight flight = Create<RewardDoubleFlyAnim>(pConfigId);
    if (flight) {
        flight->SetDoubleTexts(std::to_string(pNumber), std::to_string(pDoubleNumber));
        // The number is shown as doubled only if the two differ and neither is 0: 5 and 10 count
        // as doubled, 5 and 5 or 0 and 10 do not.
        flight->SetIsDouble(pNumber != pDoubleNumber && pNumber != 0 && pDoubleNumber != 0);
    }
    // The lambda is copied into the arrival listener and into the finish below, so the flag lives
    // behind a shared pointer that both copies see. With three items the first arrival calls
    // pArrived, and the other two and the finish find the flag set.
    const auto once = [told = std::make_shared<bool>(false), pArrived] {
        if (!std::exchange(*told, true)) {
            Engine::Call(pArrived);
        }
    };
    // Makes up for an arrival that was never told, for example because the target had become
    // empty, and does so before pFinished, so the script gets the two in the usual order.
    const auto finished = [once, pFinished] {
        once();
        Engine::Call(pFinished);
    };
    return PlayDoubled(flight, pBegin, pDoubleBegin, pCount, pTarget,
                       {pBegun, once, pBeginSound, pArriveSound, finished});
}

Flight PlayActivitySprite2(const Place& pBegin, int pConfigId, int pCount, Node pTarget, Callback pBegun,
                           std::function<void(bool)> pArrived, int pCreateSound, int pFlySound) {
    const Flight flight = Create<RewardFlyAnim>(pConfigId);
    if (!flight || !pTarget) {
        return flight ? Refuse(flight) : nullptr;
    }
    // The listener is stored in the flight itself, so a shared pointer here would keep the flight
    // alive for ever. The weak pointer is dereferenced right after locking, which requires the
    // flight to be alive while it reports an arrival. The script gets true with the last item.
    const auto arrived = [pArrived, self = std::weak_ptr(flight)] {
        Engine::Call(pArrived, self.lock()->IsLastItemArrived());
    };
    // Despite its name, pFlySound is played on arrival, and pCreateSound as an item begins. There
    // is no finish callback in this form.
    Listen(*flight, pTarget, {pBegun, arrived, pCreateSound, pFlySound, {}});
    flight->SetAutoDestroy();
    flight->ProcessAnim({.Count = pCount, .BeginPos = pBegin, .Target = pTarget});
    return flight;
}

void PlayRewardFlyAnim(const Place& pBegin, int pConfigId, int pCount, Node pTarget, const Place& pTargetPosition,
                       int pBottomLayer) {
    // The target is tested before anything is created, so there is no flight to refuse, and the
    // script gets nothing back either way.
    const Flight flight = pTarget ? Create<RewardFlyAnim>(pConfigId, pBottomLayer) : nullptr;
    if (!flight) {
        return;
    }
    flight->OnRewardItemBeginEvent.Add([](const Place&) { PlaySound(Sound::ResourceShow); });
    // As in Listen, an arrival without a target shows nothing. This form adds a light vibration
    // and has no callback for the script.
    flight->OnRewardItemArrivedEvent.Add([pTarget, layer = flight->BottomLayer](const Place&) {
        if (pTarget) {
            Effect(UIEffect::LevelBtnCollect, pTarget->Position(), 4900, layer);
            Pulse(pTarget);
            Feedback::Get().PlayVibrate(VibrateType::VibrateLightShort);
        }
    });
    flight->SetAutoDestroy();
    flight->ProcessAnim({.Count = pCount, .BeginPos = pBegin, .Target = pTarget, .TargetPos = pTargetPosition});
}

// ---- Flights of one type

/// A flight from place to place, with everything else in its listeners.
struct Simple {
    // A number rather than the enumerator, since PlayFlyNodeAnim and PlayCupReward pass on what
    // the script gave. The calls below name the fields with designated initialisers, which must
    // follow the order of declaration, so moving a field here breaks them.
    int Type;
    int Count = 1;
    Place Begin, End;
    Callback Completed = {};
    std::string Sprite = {};
    // Negative for the default layer of LayerOf.
    int BottomLayer = -1;
    Node Parent = {};
    Callback Arrived = {};
    std::function<void(SceneObject*)> Generated = {};
    Callback Begun = {};
};

// Returns null if no flight could be created, and then none of the callbacks is called. Otherwise
// the flight destroys itself at its end, and callers may drop the result.
Flight Play(const Simple& pFlight) {
    const Flight flight = Create<RewardFlyAnim>(pFlight.Type, pFlight.BottomLayer, pFlight.Sprite);
    if (!flight) {
        return nullptr;
    }
    flight->UseParentPositionSpace(pFlight.Parent);
    flight->OnRewardItemBeginEvent.Add([begun = pFlight.Begun](const Place&) { Engine::Call(begun); });
    flight->OnRewardItemArrivedEvent.Add([arrived = pFlight.Arrived](const Place&) { Engine::Call(arrived); });
    // This callback is called directly and not through Engine::Call, so an empty one must not be
    // attached.
    if (pFlight.Generated) {
        flight->OnRewardItemGenerateEvent.Add(
            [generated = pFlight.Generated](RewardItemViewBase& pView) { generated(pView.GetSceneObject()); });
    }
    flight->SetAutoDestroy();
    // Only a place is given as the goal, so callers with a target node pass its position as it is
    // at the start. Completed travels with the parameters instead of being a listener.
    flight->ProcessAnim(
        {.Count = pFlight.Count, .BeginPos = pFlight.Begin, .TargetPos = pFlight.End, .Completed = pFlight.Completed});
    return flight;
}

constexpr int Number(RewardFlyAnimType pType) {
    return static_cast<int>(pType);
}

/// A heart has arrived in its counter.
Callback HeartArrived(const Place& pPosition, const Node& pTarget) {
    return [pPosition, pTarget] {
        Effect(UIEffect::HeartCollect, pPosition, 4900, -1);
        Pulse(pTarget);
        PlaySound(Sound::UiLivebarHit);
    };
}

void OnPlayBuildRestoration(int pCount, const std::string& pUIPath) {
    const SceneObject* from = LuaUIMgr::Instance()->Canvas->Owner().Find(pUIPath);
    const Engine::Camera* camera = Engine::Camera::Main();
    // If the path leads to no node or there is no main camera, nothing is played. The goal is the
    // middle of the screen: 1080 by 1920 pixels give the point (540, 960), which is then turned
    // into a world position.
    if (from && camera) {
        Play({.Type = Number(RewardFlyAnimType::BuildingRestoration),
              .Count = pCount,
              .Begin = from->Position(),
              .End = camera->ScreenToWorld(glm::vec3(camera->PixelSize() * 0.5f, 0))});
    }
}

/// Stars fly out of a cell of the home world.
void PlayStarProcess(int pCellX, int pCellY, int pCount, Node pTarget, Callback pArrived) {
    // Without a target neither the global event nor pArrived ever comes, so a script must not wait
    // for them in that case.
    if (!pTarget) {
        return;
    }
    // Runs with each arrival event, so several stars can publish the global event several times.
    // The event goes out before the script's own callback.
    const auto arrived = [pTarget, pArrived] {
        Pulse(pTarget);
        ZelFramework::Core::ZelDriver::GlobalEventSvc->Publish(ZelFramework::GlobalEvent::Global_StarProcessFlyEnd);
        Engine::Call(pArrived);
    };
    Play({.Type = Number(RewardFlyAnimType::StarProcessReward),
          .Count = pCount,
          .Begin = Build::BuildMapMgr::Instance().OnCellPointToMainUIPoint(pCellX, pCellY),
          .End = pTarget->Position(),
          .Arrived = arrived});
}

void BindSimpleFlights(Engine::Script& pScript) {
    using enum RewardFlyAnimType;
    // Adds the common prefix, so the names below are given without it: PlayStarProcess becomes
    // LuaHelper.PlayStarProcess.
    const auto bind = [&](const char* pName, auto pFunction) {
        pScript.Function(std::string("LuaHelper.") + pName, std::move(pFunction));
    };
    bind("PlayStarProcess", &PlayStarProcess);
    // Both places are positions on the map and have to be converted to the main UI, in whose space
    // the flight runs.
    bind("OnVisitorSpending", [](const Place& pBegin, const Place& pEnd, Callback pDone) {
        const auto& map = Build::BuildMapMgr::Instance();
        Play({.Type = Number(VisitorSpending),
              .Begin = map.OnPosToMainUIPoint(pBegin),
              .End = map.OnPosToMainUIPoint(pEnd),
              .Completed = pDone});
    });
    bind("OnPlayBuildRestoration", &OnPlayBuildRestoration);
    bind("PlayBuyFormulaGoodsFlyAnim",
         [](int pCount, const Place& pBegin, const Place& pEnd, const std::string& pIcon, Callback pDone) {
             Play({.Type = Number(FormulaGoodsBuy),
                   .Count = pCount,
                   .Begin = pBegin,
                   .End = pEnd,
                   .Completed = pDone,
                   .Sprite = pIcon});
         });
    // The script's callback is tied to the arrival here, not to the completion as in
    // PlayBuyFormulaGoodsFlyAnim.
    bind("OnVisitorFormula",
         [](const Place& pBegin, const Place& pEnd, const std::string& pIcon, Node pRoot, Callback pArrived) {
             Play({.Type = Number(VisitorFormula),
                   .Begin = pBegin,
                   .End = pEnd,
                   .Sprite = pIcon,
                   .Parent = pRoot,
                   .Arrived = pArrived});
         });
    // The layer from the script applies to the flight alone; the effect on arrival keeps the one
    // chosen in HeartArrived. The flight is returned, so the script can dispose of it early.
    bind("PlayHeartFlyAnim",
         [](int pCount, const Place& pBegin, const Place& pEnd, Callback pDone, int pBottomLayer, Node pTarget) {
             return Play({.Type = Number(HeartFlyReward),
                          .Count = pCount,
                          .Begin = pBegin,
                          .End = pEnd,
                          .Completed = pDone,
                          .BottomLayer = pBottomLayer,
                          .Arrived = HeartArrived(pEnd, pTarget),
                          .Begun = [] { PlaySound(Sound::ResourceShow); }});
         });
    using Generated = std::function<void(SceneObject*)>;
    bind("PlayUnLimitHeartFlyAnim", [](const Place& pBegin, const Place& pEnd, Node pParent, Callback pDone,
                                       Generated pGenerated, Callback pArrived, int pBottomLayer, Node pTarget) {
        // The script is told first, then the heart effect, pulse and sound follow. Only one item
        // flies, as no count is given.
        const auto arrived = [pArrived, heart = HeartArrived(pEnd, pTarget)] {
            Engine::Call(pArrived);
            heart();
        };
        return Play({.Type = Number(UnLimitHeartFlyReward),
                     .Begin = pBegin,
                     .End = pEnd,
                     .Completed = pDone,
                     .BottomLayer = pBottomLayer,
                     .Parent = pParent,
                     .Arrived = arrived,
                     .Generated = pGenerated});
    });
    // The general form: the script picks the type itself, using the RewardFlyAnimType constants
    // that BindRewards registers.
    bind("PlayFlyNodeAnim", [](int pType, const Place& pBegin, const Place& pEnd, Node pParent, Callback pDone,
                               Generated pGenerated, Callback pArrived, int pBottomLayer) {
        return Play({.Type = pType,
                     .Begin = pBegin,
                     .End = pEnd,
                     .Completed = pDone,
                     .BottomLayer = pBottomLayer,
                     .Parent = pParent,
                     .Arrived = pArrived,
                     .Generated = pGenerated});
    });
    bind("PlayAvatarRewardAnimPass", [](const Place& pBegin, Node pTarget, Node pParent, Callback pDone,
                                        Generated pGenerated, Callback pArrived, int pBottomLayer) {
        const auto arrived = [pArrived, pTarget] {
            Engine::Call(pArrived);
            Pulse(pTarget);
        };
        // With an empty target nothing starts, and pDone is not called either. The position is
        // read once here, so the flight does not follow a target that moves later.
        if (pTarget) {
            Play({.Type = Number(AvatarFlyRewardPass),
                  .Begin = pBegin,
                  .End = pTarget->Position(),
                  .Completed = pDone,
                  .BottomLayer = pBottomLayer,
                  .Parent = pParent,
                  .Arrived = arrived,
                  .Generated = pGenerated});
        }
    });
    bind("PlayAvatarRewardAnim",
         [](const Place& pBegin, const Place& pEnd, Callback pDone, const std::string& pSprite, int pBottomLayer) {
             // The effect is handed the layer already resolved. Play gets the raw number and
             // resolves it the same way, so flight and effect end up in the same layer.
             const auto arrived = [pEnd, layer = LayerOf(pBottomLayer)] {
                 RewardAnimController::AddArriveEffect(pEnd, AvatarFlyReward, layer);
             };
             Play({.Type = Number(AvatarFlyReward),
                   .Begin = pBegin,
                   .End = pEnd,
                   .Completed = pDone,
                   .Sprite = pSprite,
                   .BottomLayer = pBottomLayer,
                   .Arrived = arrived});
         });
    for (const auto& [name, type] : {std::pair("PlaySkeletonAnim", DigSkeleton), {"PlayDigChestAnim", DigChest}}) {
        // The type is captured by copy because the handler outlives the loop. The two functions
        // differ in nothing else.
        bind(name, [type](const Place& pBegin, const Place& pEnd, Callback pDone, const std::string& pSprite) {
            Play({.Type = Number(type), .Begin = pBegin, .End = pEnd, .Completed = pDone, .Sprite = pSprite});
        });
    }
    bind("PlayCardSplinterCirculation", [](int pCount, const Place& pBegin, const Place& pEnd, Callback pDone,
                                           Node pParent, Callback pArrived, int pBottomLayer) {
        Play({.Type = Number(CardSplinter),
              .Count = pCount,
              .Begin = pBegin,
              .End = pEnd,
              .Completed = pDone,
              .BottomLayer = pBottomLayer,
              .Parent = pParent,
              .Arrived = pArrived});
    });
}

// ---- Rewards that are counted

/// What is heard as rewards appear and as they are collected, by their number: few one by one, many together.
struct CountSounds {
    Sound::FlightSound (*Appear)(int pCount);
    Sound::FlightSound (*Collected)(int pCount);
    // The Once flag of the appearing sound alone decides; the one that belongs to the collected
    // sound is not consulted.
    bool AreTogether(int pCount) const { return Appear(pCount).Once; }
};
constexpr CountSounds CoinSounds = {Sound::GetCoinAppear, Sound::GetCoinCollected};
constexpr CountSounds CashSounds = {Sound::GetCashAppear, Sound::GetCashCollected};

// Shared by coins and cash, which differ only in their sounds. Without a text or an end node it
// returns null and calls neither pGetEnd nor pEnd.
Flight PlayCounted(const CountSounds& pSounds, const RewardCollectAnimParams& pParams, std::function<int()> pGetEnd,
                   Callback pEnd, int pBottomLayer) {
    if (!pParams.Txt || !pParams.EndTrans) {
        return nullptr;
    }
    // The gain chooses the sounds: counting from 120 to 170 picks those for 50. They are chosen
    // once, before the flight starts.
    const int amount = pParams.RewardCountTo - pParams.RewardCountFrom;
    RewardCollectListeners listeners = {.GetEndCount = std::move(pGetEnd), .End = std::move(pEnd)};
    const Callback appear = [sound = pSounds.Appear(amount).Sound] { PlaySound(sound); };
    const Callback collected = [sound = pSounds.Collected(amount).Sound] { PlaySound(sound); };
    // The listeners for items receive a place, while Begin takes no argument; this adapts the same
    // two sounds to both.
    const auto ignorePlace = [](const Callback& pCallback) { return [pCallback](const Place&) { pCallback(); }; };
    // Either one sound at the beginning and one at the first arrival, or one for each item.
    // Filling both groups would play the sounds twice.
    if (pSounds.AreTogether(amount)) {
        listeners.Begin = appear;
        listeners.FirstItemArrived = ignorePlace(collected);
    } else {
        listeners.ItemBegin = ignorePlace(appear);
        listeners.ItemArrived = ignorePlace(collected);
    }
    return RewardAnimController::Instance().PlayRewardCollectAnim(pParams, listeners, LayerOf(pBottomLayer));
}

float GetRewardFlyAnimDuration(int pType, int pCount) {
    const RewardFlyAnimConfig* config =
        RewardAnimsConfig::Get().TryGetRewardFlyAnimCfg(static_cast<RewardFlyAnimType>(pType));
    // The time until the last item is there. With a flight of 1 s, a delay of 0.2 s, an interval
    // of 0.1 s and a modified count of 5 it is 1 + 0.2 + 0.1 * 4 = 1.6 s. The count goes through
    // ModifyCount first, so the number asked for may not be the one used. An unknown type gives 0.
    return config ? config->FlyTime + config->DelayFlyTime +
                        config->GenerateIntervalTime * static_cast<float>(config->ModifyCount(pCount) - 1)
                  : 0;
}

void BindCounted(Engine::Script& pScript) {
    using Text = Engine::Handle<Engine::Label>;
    using GetEnd = std::function<int()>;
    // The parameters are filled in by position, in the order type, from, to, text, begin, end
    // node, end place. That differs from the order of the script's arguments, so take care when
    // changing either.
    pScript.Function("LuaHelper.PlayCoinReward", [](Text pText, const Place& pBegin, int pFrom, int pTo, Node pTarget,
                                                    const Place& pEndPos, int pType, GetEnd pGetEnd, int pBottomLayer,
                                                    Callback pEnd) {
        return PlayCounted(CoinSounds,
                           {static_cast<RewardFlyAnimType>(pType), pFrom, pTo, pText, pBegin, pTarget, pEndPos},
                           pGetEnd, pEnd, pBottomLayer);
    });
    // Not the argument order of PlayCoinReward: the end place comes last here. The end callback is
    // passed on only for amounts whose sounds are played together; for smaller ones an empty
    // callback takes its place.
    pScript.Function(
        "LuaHelper.PlayCashReward", [](Text pText, const Place& pBegin, int pFrom, int pTo, Node pTarget, int pType,
                                       GetEnd pGetEnd, int pBottomLayer, Callback pEnd, const Place& pEndPos) {
            return PlayCounted(CashSounds,
                               {static_cast<RewardFlyAnimType>(pType), pFrom, pTo, pText, pBegin, pTarget, pEndPos},
                               pGetEnd, CashSounds.AreTogether(pTo - pFrom) ? pEnd : Callback(), pBottomLayer);
        });
    pScript.Function("LuaHelper.PlayGoldCashKeyReward",
                     [](Text pText, const Place& pBegin, int pFrom, int pTo, Node pTarget, int pType, GetEnd pGetEnd,
                        int pStartSound, int pEndSound, Callback pEnd) -> Flight {
                         if (!pText || !pTarget) {
                             return nullptr;
                         }
                         // Here the script supplies both sounds, so PlayCounted with its choice by
                         // amount is bypassed. The end sound is heard with each arriving item.
                         const RewardCollectListeners listeners = {
                             .ItemArrived = [pEndSound](const Place&) { PlaySound(pEndSound); },
                             .GetEndCount = pGetEnd,
                             .End = pEnd};
                         Flight flight = RewardAnimController::Instance().PlayRewardCollectAnim(
                             {static_cast<RewardFlyAnimType>(pType), pFrom, pTo, pText, pBegin, pTarget}, listeners,
                             Layer::GameHall);
                         // The start sound is played only if there really is a flight; 0 keeps
                         // PlaySound silent.
                         PlaySound(flight ? pStartSound : 0);
                         return flight;
                     });
    pScript.Function("LuaHelper.PlayCupReward",
                     [](const Place& pBegin, int pFrom, int pTo, Node pTarget, int pType, Callback pDone,
                        int pBottomLayer, const Place& pEndPos) -> Flight {
                         if (!pTarget) {
                             return nullptr;
                         }
                         // The target may just have appeared.
                         Engine::LayoutController::Rebuild(LuaUIMgr::Instance()->Canvas->Owner());
                         // The layout has to be rebuilt before this, because the target's position
                         // is read here. An end place of exactly zero means that none was given
                         // and the target's position is used. The number of cups is the
                         // difference, so going from 3 to 5 sends 2.
                         return Play({.Type = pType,
                                      .Count = pTo - pFrom,
                                      .Begin = pBegin,
                                      .End = pEndPos == Place(0) ? pTarget->Position() : pEndPos,
                                      .Completed = pDone,
                                      .BottomLayer = pBottomLayer,
                                      .Arrived = [] { PlaySound(Sound::TopmatchCupcollect); },
                                      .Begun = [] { PlaySound(Sound::TopmatchCupappear); }});
                     });
    pScript.Function("LuaHelper.GetRewardFlyAnimDuration", &GetRewardFlyAnimDuration);
    pScript.Function("LuaHelper.SetClearTxtCountCache",
                     [](bool pValue) { RewardAnimController::Instance().clearTxtCountCache = pValue; });
}

// ---- Skeletons and the pulse

void BindAnimations(Engine::Script& pScript) {
    using Skeleton = Engine::Skeleton;
    // Takes a pointer so that a missing skeleton ends in a warning with the animation's name.
    // pComplete is not called then. Leaving out the last argument means no clearing and no reset.
    pScript.Function("LuaHelper.PlayUISkeletal", [](Skeleton* pSkeleton, const std::string& pAnim, bool pIsLoop,
                                                    Callback pComplete, std::optional<bool> pClearAndReset) {
        if (pSkeleton) {
            SkeletalUtil::PlayAnim(
                *pSkeleton, pAnim,
                {.isLoop = pIsLoop, .complete = pComplete, .clearAndReset = pClearAndReset.value_or(false)});
        } else {
            ZelFramework::HLog::Warning("PlayUISkeletal: there is no skeleton for {0}", pAnim);
        }
    });
    // In contrast to PlayUISkeletal this needs an existing skeleton, and it offers a speed, 1 if
    // left out, instead of the reset.
    pScript.Function("LuaHelper.PlayAnimation", [](Skeleton& pSkeleton, const std::string& pAnim, bool pIsLoop,
                                                   Callback pComplete, std::optional<float> pSpeed) {
        SkeletalUtil::PlayAnim(pSkeleton, pAnim,
                               {.isLoop = pIsLoop, .complete = pComplete, .animSpeed = pSpeed.value_or(1)});
    });
    // Two names for the same handler, so scripts may use either. Without a mix duration 0 is
    // passed.
    for (const char* name : {"LuaHelper.StopUISkeletal", "LuaHelper.StopUISkeletalAnimation"}) {
        pScript.Function(name, [](Skeleton* pSkeleton, std::optional<float> pMixDuration) {
            if (pSkeleton) {
                SkeletalUtil::StopAnim(*pSkeleton, pMixDuration.value_or(0));
            }
        });
    }
    pScript.Function("LuaHelper.OnClearUISkeletal", &SkeletalUtil::ClearCompleteCallback);
    pScript.Function("LuaHelper.SetSkeletalSkin",
                     [](Skeleton& pSkeleton, std::string_view pSkin) { return pSkeleton.SetSkin(pSkin); });
    for (const char* name : {"LuaHelper.PlayCustomScaleAnim", "LuaHelper.DoCustomScaleAnim"}) {
        pScript.Function(name, &Pulse);
    }
}

}  // namespace

void BindRewards(Engine::Script& pScript) {
    using Fly = ConfigurableFlyController;
    // The end is generic because the controller's Play accepts a place as well as a node. The two
    // methods below give the script one overload for each.
    const auto play = [](Fly& pSelf, SceneObject* pMoved, const Place& pStart, auto pEnd, int pConfig, Callback pDone) {
        return pSelf.Play(pMoved, pStart, pEnd, pConfig, std::move(pDone));
    };
    pScript.Class<TransformFlyConfig>("TransformFlyConfig").Constructor<>().Fields();
    pScript.Class<Fly, Engine::Component>("ConfigurableFlyController")
        .Method("Play", [play](Fly& pSelf, SceneObject* pMoved, const Place& pStart, const Place& pEnd, int pConfig,
                               Callback pDone) { return play(pSelf, pMoved, pStart, pEnd, pConfig, pDone); })
        .Method("Play", [play](Fly& pSelf, SceneObject* pMoved, const Place& pStart, SceneObject* pTarget, int pConfig,
                               Callback pDone) { return play(pSelf, pMoved, pStart, pTarget, pConfig, pDone); })
        .Method("PlayWithConfig", &Fly::PlayWithConfig)
        .Method("Stop", &Fly::Stop);
    pScript.Class<TweenCurveConfig, Engine::Component>("TweenCurveConfig").Fields();
    // The second parameter is never read. It only lets the compiler deduce the class, which is why
    // the calls below pass typed null pointers.
    const auto flight = [&]<class Kind>(const char* pName, Kind*) {
        // Dispose goes through the controller, the same way Refuse ends a flight, instead of
        // deleting the object that scripts and controller may still share.
        pScript.Class<Kind>(pName)
            .Field("IsPlaying", &Kind::IsPlaying)
            .Method("SetAutoDestroy", &Kind::SetAutoDestroy)
            .Method("Dispose", [](Kind& pFlight) { RewardAnimController::Instance().Destroy(pFlight); });
    };
    flight("RewardFlyAnim", static_cast<RewardFlyAnim*>(nullptr));
    flight("RewardDoubleFlyAnim", static_cast<RewardDoubleFlyAnim*>(nullptr));
    BindEnum<TransformFlyConfigId>(pScript, "TransformFlyConfigId");
    // Registered as plain numbers, because the functions above take the type as an int and cast it
    // back in Create or PlayCounted's parameters.
    Engine::VisitEnumerators<RewardFlyAnimType>([&](std::string_view pName, RewardFlyAnimType pType) {
        pScript.Constant("RewardFlyAnimType." + std::string(pName), Number(pType));
    });
    BindArriveEffects(pScript);
    BindSimpleFlights(pScript);
    BindCounted(pScript);
    BindAnimations(pScript);
    pScript.Function("LuaHelper.PlayRewardFlyAnim", &PlayRewardFlyAnim);
    pScript.Function("LuaHelper.PlayActivitySprite2", &PlayActivitySprite2);
    pScript.Function("LuaHelper.PlayActivitySpriteByTransform", &PlayActivitySpriteByTransform);
    // Finds the target by its path under the canvas and then does the same as the form with a
    // node. A path that leads nowhere gives an empty target, so the script receives a flight that
    // has already ended. pSprite is handed on to a parameter that is not used there.
    pScript.Function(
        "LuaHelper.PlayActivitySprite",
        [](const Place& pBegin, int pConfigId, int pCount, const std::string& pTarget, Callback pBegun,
           Callback pArrived, const std::string& pSprite, int pBeginSound, int pArriveSound, Callback pFinished) {
            return PlayActivitySpriteByTransform(pBegin, pConfigId, pCount,
                                                 LuaUIMgr::Instance()->Canvas->Owner().Find(pTarget), pBegun, pArrived,
                                                 pSprite, pBeginSound, pArriveSound, pFinished);
        });
    // Both names lead to the form that takes nodes, so even the shorter one expects nodes and not
    // paths, unlike PlayActivitySprite.
    for (const char* name : {"PlayActivityDoubleSprite", "PlayActivityDoubleSpriteByTransform"}) {
        pScript.Function(std::string("LuaHelper.") + name, &PlayActivityDoubleSpriteByTransform);
    }
    for (const char* name : {"PlayActivityDoubleSpriteText", "PlayActivityDoubleSpriteTextByTransform"}) {
        pScript.Function(std::string("LuaHelper.") + name, &PlayActivityDoubleSpriteTextByTransform);
    }
}

}  // namespace Tolvar
