/*
 * Runs the life of the game: registered services, managers and modules are made, started, updated
 * every frame and ended. Init() brings up the services and publishes the global ones, which the
 * later steps of the start rely on. InitModules() loads the content, waits for the managers
 * through the async service and only then starts the modules. StartAll() enters objects into the
 * update lists that ViewUpdate() and LogicUpdate() run, and DisposeAll() takes them out of the
 * registries but keeps them alive until the driver itself goes. The containers are shared by the
 * whole process and emptied by both the constructor and Dispose().
 */
#include "framework/core/ZelDriver.h"

#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "framework/async/AsyncService.h"
#include "framework/core/HConst.h"
#include "framework/events/EventIds.h"
#include "framework/events/EventService.h"
#include "framework/logging/EnginePersistentLog.h"
#include "framework/timers/TimerService.h"

#include <array>
#include <cmath>

namespace ZelFramework::Core {
namespace {

// Indexed by the value of the context. ContextCount is derived from DDA, so a context added behind
// DDA has to move ContextCount along, or its index lies past the end.
std::array<std::unique_ptr<SimpleIocContainer>, HEnum::ContextCount> sContainers;  // by context

}  // namespace

SimpleIocContainer& ZelDriver::CreateIocContainer(HEnum::ContextType pContext) {
    auto& container = sContainers[static_cast<size_t>(pContext)];
    if (!container) {
        container = std::make_unique<SimpleIocContainer>();
    }
    return *container;
}

bool ZelDriver::DestroyIocContainer(HEnum::ContextType pContext) {
    // The slot is empty before the old container is destroyed, so an object that asks for this
    // context in its destructor gets a new container. Objects that others still share live on.
    return std::exchange(sContainers[static_cast<size_t>(pContext)], nullptr) != nullptr;
}

ZelDriver::ZelDriver(bool pSetFrameRate) : mPersistentLog(std::make_shared<Core::EnginePersistentLog>()) {
    Current = this;
    EnginePersistentLog = mPersistentLog;
    Engine::Clock::SetTimeScale(1);
    if (pSetFrameRate) {
        Engine::Clock::SetTargetFrameRate(HConst::CommonConst::ApplicationFrameCount);
    }
    // Singles left from an earlier driver would otherwise answer for the types that this one
    // registers. Bindings made before this point are lost, too.
    sContainers = {};
    HLog::Setup({.EnableSaveLocal = true, .EnableCovering = true});
    // Joins before any service can, so the log is the first to run in the late step.
    mUpdates.Late.Add(*mPersistentLog);
    mPersistentLog->SetActive(true);
    HLog::Info("Set engine targetFrameRate : {0}", Engine::Clock::TargetFrameRate());
}

ZelDriver::~ZelDriver() {
    // Ends nothing; Dispose() is a separate call, because overrides of the game can no longer be
    // reached from here. An old driver has to be destroyed before the next is made, or it clears
    // the Current of the new one.
    Current = nullptr;
}

// All are made before the first of them starts.
template <class Base, class Start>
void ZelDriver::StartAll(Registry<Base>& pRegistry, Start pStart) {
    std::vector<std::shared_ptr<Base>> made;
    for (auto& [type, entry] : pRegistry.mEntries) {
        made.push_back(entry.mMake());
        // Objects join the frame in the order of registration, before their start. A manager that
        // takes many frames to start is thus already updated meanwhile.
        mUpdates.Add(*made.back());
    }
    for (size_t i = 0; i < made.size(); ++i) {
        // Set just before its own start, so Get() finds the objects started earlier and gives null
        // for those still to come.
        pRegistry.mEntries.EntryAt(i).second.mObject = made[i];
        pStart(*made[i]);
    }
}

template <class Base>
void ZelDriver::DisposeAll(Registry<Base>& pRegistry) {
    for (auto& [type, entry] : pRegistry.mEntries) {
        // Null for what has not had its turn to start, so a start that was broken off can be
        // disposed, too.
        if (entry.mObject) {
            entry.mObject->Dispose();
            // The registry lets go only after Dispose() has returned, so an object can still be
            // found while it ends.
            mEnded.push_back(std::exchange(entry.mObject, nullptr));
        }
    }
}

void ZelDriver::Init() {
    CurEngineTick = 0;
    // Registered first, so these three start before the services of the game.
    Register_Service<EventService>();
    Register_Service<TimerService>();
    Register_Service<AsyncService>();
    Internal_RegisterAll_Services();
    Internal_RegisterAll_Managers();
    Internal_RegisterAll_Modules();
    StartAll(mServices, [](IService& pService) { pService.Init(HEnum::ContextType::Global); });

    SimpleIocContainer& container = CreateIocContainer(HEnum::ContextType::Global);
    // The container gives the same single objects that StartAll() started. These pointers are set
    // only now, so a service cannot use them in its own Init().
    GlobalEventSvc = container.Resolve<IService, EventService>();
    GlobalTimerSvc = container.Resolve<IService, TimerService>();
    GlobalAsyncSvc = container.Resolve<IService, AsyncService>();
}

void ZelDriver::InitAssetPack(std::function<void()> pCompleted, bool pNeedInitModules) {
    Internal_BeginStage("InitAssetPack");
    // Stands for the driver's lifetime: after Dispose() the log object is kept in mEnded and goes
    // with the driver. A callback that comes later returns before it touches a member.
    std::weak_ptr<void> alive = mPersistentLog;
    Internal_InitAssetPack([=, this](const std::string& pError) {
        if (alive.expired()) {
            return;
        }
        if (pError.empty()) {
            Engine::Log::Info("======> AssetPack 初始化完成");
            Internal_EndStage("InitAssetPack");
        } else {
            // An error does not stop the start: it is logged, the stage gets no end, and the path
            // below is the same as after success.
            HLog::Error("AssetPack初始化错误：{0}", pError);
        }
        if (pNeedInitModules) {
            GlobalTimerSvc->AddFrame(1, [=, this](int) { InitModules(pCompleted); });
        } else {
            Engine::Call(pCompleted);
        }
    });
}

void ZelDriver::InitModules(std::function<void()> pCompleted) {
    Internal_InitAssetNames();
    Internal_BeginStage("GameInitConfig");
    Internal_LoadConfig();
    Internal_EndStage("GameInitConfig");
    Internal_InitAudio();
    Internal_BeginStage("InitManagers");
    InitManagers([=, this] {
        Internal_EndStage("InitManagers");
        Internal_BeginStage("InitModules");
        // Runs once all managers are done, so a module can use them in its Init(). The event comes
        // after the last of these calls, so modules that subscribe in Init() hear it.
        StartAll(mModules, [](IModule& pModule) { pModule.Init(); });
        Internal_EndStage("InitModules");
        GlobalEventSvc->Publish(FrameworkEvent::FrameworkInitDone);
        Engine::Call(pCompleted);
    });
}

// One after another, without waiting in between; pCompleted once the last of them is done.
void ZelDriver::InitManagers(std::function<void()> pCompleted) {
    // Holds the full number before the first manager starts, so one that is ready at once cannot
    // end the wait early: three managers count 3, 2, 1, 0. It is shared because the callbacks run
    // after this function has returned.
    auto waiting = std::make_shared<size_t>(mManagers.mEntries.Size());
    // Without managers no callback would ever count down, so the start goes on right here.
    if (*waiting == 0) {
        pCompleted();
        return;
    }
    StartAll(mManagers, [&](IManager& pManager) {
        pManager.Init();
        GlobalAsyncSvc->CreateAsyncOperatorOnUpdate()
            .Until([&pManager] { return pManager.InitDone; })
            .Execute(true, [=] {
                if (--*waiting == 0) {
                    pCompleted();
                }
            });
    });
}

void ZelDriver::ViewUpdate(float pDeltaTime) {
    // The window is 0.036 seconds wide, so at 60 frames a second two or three frames fall into it.
    // The last of them starts the count, and it leaves this call with a tick of 1.
    if (std::abs(Engine::Clock::RealTime() - 5.0) < 0.018) {
        CurEngineTick = 0;
    }
    ++CurEngineTick;
    mUpdates.Engine.Run();
    if (UseCustomViewFrameCount) {
        float step = 0.016666668f / GameRatio;
        mAccumulativeViewTime += pDeltaTime;
        // The rest is carried over to the next frame. At a GameRatio of 1 a frame of 0.04 seconds
        // runs the step twice and keeps about 0.0067; at 2 the step is half as long and runs four
        // times. GameRatio has to be above zero.
        while (mAccumulativeViewTime > step) {
            mUpdates.View.Run();
            mAccumulativeViewTime -= step;
        }
    } else {
        mUpdates.View.Run();
    }
    // What joined since the last frame waits for one more: on the first frame no timer step runs,
    // on the second those that joined before the first.
    mUpdates.Timer.RunSettled();
    mUpdates.Late.Run();
}

void ZelDriver::Dispose() {
    // The log pointer also marks the driver as live, so a second call does nothing.
    if (!mPersistentLog) {
        return;
    }
    // The kinds end in the reverse of their start, so modules can still use managers and services
    // while they end. Within a kind the order is that of registration.
    DisposeAll(mModules);
    DisposeAll(mManagers);
    DisposeAll(mServices);
    // Dispose() may be called from within a step: the running loop checks the size of its list on
    // every turn and stops at the empty one.
    mUpdates.Clear();
    sContainers = {};
    Internal_Dispose();
    mPersistentLog->Dispose();
    EnginePersistentLog = nullptr;
    mEnded.push_back(std::exchange(mPersistentLog, nullptr));
    HLog::Debug("ZelDriver dispose done.");
    // Last, since the steps above may still write to the log.
    HLog::Dispose();
}

}  // namespace ZelFramework::Core
