/*
 * Opens the framework to scripts: events, timers, async operators, id generators, signing, logging
 * and the driver. BindServices runs the groups in turn against one Script. Subscribing from
 * LuaHelper and from an EventService object leads to the same functions here, which keep
 * sSubscribed in step with ZelDriver::GlobalEventSvc. The LuaHelper functions look up their
 * service in ZelDriver's static members at each call, so it has to be set before a script uses it,
 * but not before binding.
 */
#include "config/SchemeMgr.h"
#include "engine/core/Log.h"
#include "framework/async/AsyncService.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventIds.h"
#include "framework/events/EventService.h"
#include "framework/logging/QsDebug.h"
#include "framework/timers/TimerService.h"
#include "framework/util/QsRSASignatureUtil.h"
#include "framework/util/RuntimeUtil.h"
#include "framework/util/SnowflakeIdGenerator.h"
#include "ids/GlobalEvent.h"
#include "lua/Bindings.h"
#include "lua/GCMgr.h"
#include "lua/LuaComponents.h"
#include "lua/LuaEnum.h"
#include "lua/LuaValues.h"
#include "resources/IResService.h"

#include <set>

using Engine::Script;
using Engine::ScriptRef;
using namespace ZelFramework;
using namespace ZelFramework::Core;

namespace Tolvar {
namespace {

/// Which functions of scripts listen to which events. A function is its own target, so the same one takes away what it
/// has subscribed.
std::set<std::pair<int, const void*>> sSubscribed;

// Adds a script function to an event at most once: a null identity, or a pair already in
// sSubscribed, is ignored. Subscribing f to event 7 twice makes one entry {7, f} and one call to
// the service; f on event 8 is a second entry.
void Subscribe(int pEventId, ScriptRef pCallback) {
    const void* target = pCallback.Identity();
    if (target && sSubscribed.emplace(pEventId, target).second) {
        const auto call = [pCallback](int pId, const Value& pParam1, const Value& pParam2) {
            pCallback.Call(pId, pParam1, pParam2);
        };
        // The identity goes along as the target because the lambda itself cannot be compared
        // later; Unsubscribe hands the same pointer to the service.
        ZelDriver::GlobalEventSvc->Subscribe(pEventId, EventCallback(call, const_cast<void*>(target)));
    }
}

void Unsubscribe(int pEventId, ScriptRef pCallback) {
    // Only a recorded pair reaches the service, so taking away a function that was never
    // subscribed does nothing. Erasing the record also lets the same function subscribe to the
    // event again.
    if (sSubscribed.erase({pEventId, pCallback.Identity()})) {
        ZelDriver::GlobalEventSvc->Unsubscribe(pEventId, pCallback.Identity());
    }
}

void UnsubscribeByEventId(int pEventId) {
    // A record left behind would make Subscribe take the function for a present listener and
    // refuse to add it again.
    std::erase_if(sSubscribed, [&](const auto& pOne) { return pOne.first == pEventId; });
    ZelDriver::GlobalEventSvc->UnsubscribeByEventId(pEventId);
}

void BindEvents(Script& pScript) {
    // An old address that a new function happens to get would otherwise look like a duplicate, and
    // Subscribe would skip it.
    sSubscribed.clear();  // they were functions of an earlier environment
    BindEnum<FrameworkEvent::Id>(pScript, "FrameworkEvent");
    BindEnum<GlobalEvent::Id>(pScript, "GlobalEvent");
    pScript.Function("LuaHelper.Subscribe", &Subscribe);
    pScript.Function("LuaHelper.Unsubscribe", &Unsubscribe);
    pScript.Function("LuaHelper.UnsubscribeByEventId", &UnsubscribeByEventId);
    pScript.Function("LuaHelper.PublishImmediately", [](int pEventId, Value pParam1, Value pParam2) {
        ZelDriver::GlobalEventSvc->PublishImmediately(pEventId, pParam1, pParam2);
    });
    pScript.Function("LuaHelper.Publish", [](int pEventId, Value pParam1, Value pParam2) {
        ZelDriver::GlobalEventSvc->Publish(pEventId, pParam1, pParam2);
    });
}

using Action = std::function<void()>;

void BindTimers(Script& pScript) {
    BindEnum<TimeUnit>(pScript, "TimeUnit");
    // Returns what the service answers, for use with DeleteTimer. The wrapper drops the int that
    // the service passes to its callback, and copies pCallback because the timer outlives this
    // call.
    pScript.Function("LuaHelper.AddTimer", [](float pDelay, TimeUnit pUnit, Action pCallback, int pLoop) {
        return ZelDriver::GlobalTimerSvc->AddTimer(
            pDelay, pUnit, [=](int) { pCallback(); }, {}, pLoop);
    });
    pScript.Function("LuaHelper.DeleteTimer", [](int pId) { ZelDriver::GlobalTimerSvc->DeleteTimer(pId); });
    pScript.Function("LuaHelper.AddFrame", [](uint32_t pDelay, Action pCallback, int pLoop) {
        return ZelDriver::GlobalTimerSvc->AddFrame(
            pDelay, [=](int) { pCallback(); }, {}, pLoop);
    });
    // Here the script function itself receives the int that AddFrame drops.
    pScript.Function("LuaHelper.AddFrameById", [](uint32_t pDelay, std::function<void(int)> pCallback, int pLoop) {
        return ZelDriver::GlobalTimerSvc->AddFrame(pDelay, pCallback, {}, pLoop);
    });
    pScript.Function("LuaHelper.DeleteFrame", [](int pId) { ZelDriver::GlobalTimerSvc->DeleteFrame(pId); });

    // The return type is spelled out because the lambda would otherwise deduce a plain
    // AsyncOperator and return a copy, so a script would work on that and not on the service's own
    // operator.
    pScript.Function("LuaHelper.CreateAsyncOperator",
                     []() -> AsyncOperator& { return ZelDriver::GlobalAsyncSvc->CreateAsyncOperatorOnUpdate(); });
    using Test = std::function<bool()>;
    BindEnum<AsyncActionState>(pScript, "AsyncActionState");
    pScript.Class<AsyncAction>("AsyncAction")
        .Property(
            "State", [](AsyncAction& pAction) { return pAction.State; },
            [](AsyncAction& pAction, AsyncActionState pState) { pAction.State = pState; });
    // Two DoUntil forms share one name and differ in their arguments: three with a TimeUnit, two
    // with a count of frames. Both return the operator by reference so that a script can go on
    // chaining, while StartRoutine returns nothing and so ends a chain.
    pScript.Class<AsyncOperator>("AsyncOperator")
        .Method("DelayTime", &AsyncOperator::DelayTime)
        .Method("DelayFrame", &AsyncOperator::DelayFrame)
        .Method("Do", &AsyncOperator::Do)
        .Method("DoUntil",
                [](AsyncOperator& pSelf, float pInterval, TimeUnit pUnit, Test pTest) -> AsyncOperator& {
                    return pSelf.DoUntil(pInterval, pUnit, pTest);
                })
        .Method("DoUntil",
                [](AsyncOperator& pSelf, int pIntervalFrames, Test pTest) -> AsyncOperator& {
                    return pSelf.DoUntil(pIntervalFrames, pTest);
                })
        .Method("Until", &AsyncOperator::Until)
        .Method("Repeat", &AsyncOperator::Repeat)
        .Method("Merge", &AsyncOperator::Merge)
        .Method("Execute", &AsyncOperator::Execute)
        .Method("StartRoutine",
                [](AsyncOperator& pSelf, ScriptRef pRoutine) { pSelf.StartRoutine(LuaRoutine(std::move(pRoutine))); })
        .Method("GetModel", &AsyncOperator::GetModel)
        .Method("Delete", &AsyncOperator::Delete);
}

void BindIds(Script& pScript) {
    using Orvale::Utils::SnowflakeIdGenerator;
    // New hands out a shared_ptr, so a generator lives as long as something holds it. A script may
    // bring its own time source; without one GetUtcMillis is used.
    pScript.Class<SnowflakeIdGenerator>("SnowflakeIdGenerator")
        .Function("New",
                  [](int64_t pNodeId, std::optional<SnowflakeIdGenerator::TimeProvider> pTime) {
                      return std::make_shared<SnowflakeIdGenerator>(pNodeId,
                                                                    pTime.value_or(SnowflakeIdGenerator::GetUtcMillis));
                  })
        .Method("NextId", &SnowflakeIdGenerator::NextId);
}

void BindTools(Script& pScript) {
    using namespace ::Utils;
    pScript.Function("LuaHelper.RSASign", &QsRSASignatureUtil::Sign);
    pScript.Function("LuaHelper.RSAEncrypt", &QsRSASignatureUtil::Encrypt);
    pScript.Function("LuaHelper.RSAPublicKey", [] { return QsRSASignatureUtil::PublicKey; });
    pScript.Function("LuaHelper.Log", [](std::string_view pText) { Engine::Log::Info(pText); });
    pScript.Table("LuaHelper")
        .Function("TheLogTypeIsOpen", &ZLogTypeConfigSO::GetOpenStateByType)
        .Function("GetLogTypeName", &ZLogTypeConfigSO::GetTypeName);
    pScript.Function("LuaHelper.CheckOrCreateFolder", &Utility::RuntimeUtil::CheckOrCreateFolder);
}

/// The classes of what ZelDriver.GlobalEventSvc and the others give.
void BindGlobalServices(Script& pScript) {
    // The three subscription methods ignore the object they are called on and go to the functions
    // above, so that both script routes share sSubscribed. Bound straight to EventService, a
    // listener added here would have no record, and LuaHelper.Unsubscribe would skip it.
    // Publishing touches no records and needs no such detour.
    pScript.Class<EventService>("EventService")
        .Method("Subscribe", [](EventService&, int pId, ScriptRef pCallback) { Subscribe(pId, pCallback); })
        .Method("Unsubscribe", [](EventService&, int pId, ScriptRef pCallback) { Unsubscribe(pId, pCallback); })
        .Method("UnsubscribeByEventId", [](EventService&, int pId) { UnsubscribeByEventId(pId); })
        .Method("PublishImmediately", &EventService::PublishImmediately)
        .Method("Publish", &EventService::Publish);
    pScript.Class<TimerService>("TimerService")
        .Method("AddTimer", &TimerService::AddTimer)
        .Method("DeleteTimer", &TimerService::DeleteTimer)
        .Method("AddFrame", &TimerService::AddFrame)
        .Method("DeleteFrame", &TimerService::DeleteFrame);
    pScript.Class<AsyncService>("AsyncService")
        .Method("CreateAsyncOperatorOnUpdate", &AsyncService::CreateAsyncOperatorOnUpdate)
        .Method("DeleteAsyncOperatorOnUpdate", &AsyncService::DeleteAsyncOperatorOnUpdate)
        .Method("CreateAsyncOperatorOnRoutine", &AsyncService::CreateAsyncOperatorOnRoutine)
        .Method("DeleteAsyncOperatorOnRoutine", &AsyncService::DeleteAsyncOperatorOnRoutine);
    // Assets come by their class, from LuaHelper.LoadAssetSync.
    const auto instantiate = [](IResService& pSelf, const std::string& pKey, Engine::SceneObject* pParent) {
        return pSelf.Instantiate(pKey, {pParent});
    };
    pScript.Class<IResService>("ResService")
        .Method("Instantiate", instantiate)
        .Method("ReleaseInstance",
                [](IResService& pSelf, Engine::SceneObject* pObject) { pSelf.ReleaseInstance(pObject); });
}

/// The driver as scripts know it: ZelDriver.GameRatio = 2, ZelDriver.GlobalTimerSvc:DeleteTimer(id).
struct Driver {};

// Turns a void method of ZelDriver into a function on the empty Driver object. The real driver is
// looked up at each call and not at binding, so scripts can hold ZelDriver before one exists. Args
// are deduced from the method pointer: a step void(float) becomes a function of Driver& and a
// float.
template <class... Args>
auto StepOf(void (ZelDriver::*pStep)(Args...)) {
    return [pStep](Driver&, Args... pArgs) {
        // A step without a driver raises an error, because calling through a null Current would be
        // undefined behaviour.
        if (!ZelDriver::Current) {
            throw std::logic_error("there is no driver");
        }
        (ZelDriver::Current->*pStep)(std::move(pArgs)...);
    };
}

void BindDriver(Script& pScript) {
    // The properties use static members of ZelDriver and so work without Current, unlike the
    // StepOf methods, which throw. The four services and CurEngineTick have no setter and are
    // read-only for scripts.
    pScript.Class<Driver>("ZelDriver")
        .Property("GlobalEventSvc", [](Driver&) { return ZelDriver::GlobalEventSvc; })
        .Property("GlobalTimerSvc", [](Driver&) { return ZelDriver::GlobalTimerSvc; })
        .Property("GlobalAsyncSvc", [](Driver&) { return ZelDriver::GlobalAsyncSvc; })
        .Property("GlobalResSvc", [](Driver&) { return ZelDriver::GlobalResSvc; })
        .Method("Init", StepOf(&ZelDriver::Init))
        .Method("InitAssetPack", StepOf(&ZelDriver::InitAssetPack))
        .Method("InitModules", StepOf(&ZelDriver::InitModules))
        .Method("LogicUpdate", StepOf(&ZelDriver::LogicUpdate))
        .Method("ViewUpdate", StepOf(&ZelDriver::ViewUpdate))
        .Method("OnEngineUpdate", StepOf(&ZelDriver::OnEngineUpdate))
        .Method("OnLogicUpdate", StepOf(&ZelDriver::OnLogicUpdate))
        .Method("OnViewUpdate", StepOf(&ZelDriver::OnViewUpdate))
        .Method("OnTimerUpdate", StepOf(&ZelDriver::OnTimerUpdate))
        .Method("OnLateUpdate", StepOf(&ZelDriver::OnLateUpdate))
        .Method("Dispose",  // in the next frame: scripts end with it
                [](Driver&) {
                    // Current is tested when the posted function runs and not when it is posted,
                    // because the driver may be gone by then. Without a driver this does nothing,
                    // where the StepOf methods throw.
                    Engine::Frame::Post([] {
                        if (ZelDriver::Current) {
                            ZelDriver::Current->Dispose();
                        }
                    });
                })
        .Property(
            "GameRatio", [](Driver&) { return ZelDriver::GameRatio; },
            [](Driver&, float pRatio) { ZelDriver::GameRatio = pRatio; })
        .Property(
            "UseCustomLogicFrameCount", [](Driver&) { return ZelDriver::UseCustomLogicFrameCount; },
            [](Driver&, bool pUse) { ZelDriver::UseCustomLogicFrameCount = pUse; })
        .Property(
            "UseCustomViewFrameCount", [](Driver&) { return ZelDriver::UseCustomViewFrameCount; },
            [](Driver&, bool pUse) { ZelDriver::UseCustomViewFrameCount = pUse; })
        .Property("CurEngineTick", [](Driver&) { return ZelDriver::CurEngineTick; });
    // The object that scripts call the methods on. It holds nothing itself: a value such as
    // GameRatio lands in ZelDriver's static member.
    pScript.Constant("ZelDriver", Driver());
}

void BindMemory(Script& pScript) {
    using GameHall::GCMgr;
    pScript.Table("GCMgr")
        .Function("OnForceGC", &GCMgr::OnForceGC)
        .Function("OnForceHardGC", &GCMgr::OnForceHardGC)
        .Function("OnEnableGC", &GCMgr::OnEnableGC)
        .Function("OnDisableGC", &GCMgr::OnDisableGC)
        .Function("OnIsGCEnabled", &GCMgr::OnIsGCEnabled)
        .Function("OnSwtichEnabled", &GCMgr::OnSwtichEnabled)
        .Function("OnDispose", &GCMgr::OnDispose)
        .Function("StartIncrementalGCTime", &GCMgr::StartIncrementalGCTime);
}

void BindEnums(Script& pScript) {
    BindEnum<HEnum::ResLoadMode>(pScript, "HEnum.ResLoadMode");
    BindEnum<HEnum::UILayer>(pScript, "HEnum.UILayer");
    BindEnum<HEnum::UIStateType>(pScript, "HEnum.UIStateType");
    BindEnum<HEnum::UIType>(pScript, "HEnum.UIType");
    BindEnum<HEnum::SchemeType>(pScript, "HEnum.SchemeType");
}

}  // namespace

// Call it on a fresh Script before its scripts subscribe to anything: BindEvents empties
// sSubscribed, and Unsubscribe would then ignore a function that was added earlier.
void BindServices(Script& pScript) {
    BindEnums(pScript);
    BindEvents(pScript);
    BindTimers(pScript);
    BindIds(pScript);
    BindTools(pScript);
    BindGlobalServices(pScript);
    BindDriver(pScript);
    BindMemory(pScript);
}

}  // namespace Tolvar
