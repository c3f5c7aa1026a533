#pragma once

#include "framework/OrderedMap.h"
#include "framework/core/SimpleIocContainer.h"
#include "framework/core/UpdateLists.h"

#include <functional>

namespace ZelFramework::Core {

class AsyncService;
class EnginePersistentLog;
class EventService;
class IResService;
class TimerService;

/// Gives the game its life: it makes the services, managers and modules, starts them in their order, has them take part
/// in every frame and ends them. The game derives from it and says what there is. Started in three steps:
///
///     driver.Init();                                // services
///     driver.InitAssetPack(packagesReady, false);   // once the platform is ready
///     driver.InitModules(gameReady);                // once the content is up to date
///
/// Every frame calls LogicUpdate(), after the start, and ViewUpdate(), always. Main thread only.
class ZelDriver {
public:
    // What everybody uses. The services are there after Init() and stay, at rest, after Dispose().
    static inline std::shared_ptr<EventService> GlobalEventSvc;
    static inline std::shared_ptr<TimerService> GlobalTimerSvc;
    static inline std::shared_ptr<AsyncService> GlobalAsyncSvc;
    static inline std::shared_ptr<IResService> GlobalResSvc;  ///< the game's own, from Internal_RegisterAll_Services()
    static inline std::shared_ptr<Core::EnginePersistentLog> EnginePersistentLog;  ///< null after Dispose()

    /// Speed of the game; the engine's time scale is set together with it.
    static inline float GameRatio = 1;
    /// What scripts and tools may look at; the driver does not.
    static inline bool UseCustomLogicFrameCount = true;
    /// Runs the view step 60 times a second, times GameRatio, in place of once a frame.
    static inline bool UseCustomViewFrameCount = false;
    /// Frames, counted anew once about five seconds after the start.
    static inline int CurEngineTick = 0;

    /// The one there is, for scripts, or null.
    static inline ZelDriver* Current = nullptr;

    /// The container of a context, made at its first use.
    static SimpleIocContainer& CreateIocContainer(HEnum::ContextType pContext);
    /// False when there was none.
    static bool DestroyIocContainer(HEnum::ContextType pContext);

    /// The engine keeps its own frame rate without pSetFrameRate.
    explicit ZelDriver(bool pSetFrameRate = true);
    ZelDriver(const ZelDriver&) = delete;
    ZelDriver& operator=(const ZelDriver&) = delete;
    virtual ~ZelDriver();

    void Init();
    void InitAssetPack(std::function<void()> pCompleted, bool pNeedInitModules);
    void InitModules(std::function<void()> pCompleted);
    void Dispose();

    void LogicUpdate() { mUpdates.Logic.Run(); }
    void ViewUpdate(float pDeltaTime);

    // The phases of a frame, each alone: for tools and scripts.
    void OnEngineUpdate() { mUpdates.Engine.Run(); }
    void OnLogicUpdate() { mUpdates.Logic.Run(); }
    void OnViewUpdate() { mUpdates.View.Run(); }
    void OnTimerUpdate() { mUpdates.Timer.RunSettled(); }
    void OnLateUpdate() { mUpdates.Late.Run(); }

    /// Null before it is made; for one that is not registered a line in the log, too.
    template <class T>
    T* GetModule() const {
        return mModules.template Get<T>("GetModule error! 尚未注册模块：{1}");
    }

protected:
    // What the driver needs of the layers above it.
    virtual void Internal_RegisterAll_Services() {}
    virtual void Internal_RegisterAll_Managers() = 0;
    virtual void Internal_RegisterAll_Modules() = 0;
    /// Cleans up after an older version, gets the packages of assets ready and calls back with what went wrong, if
    /// anything did.
    virtual void Internal_InitAssetPack(std::function<void(std::string pError)> pCompleted) = 0;
    virtual void Internal_InitAssetNames() = 0;
    virtual void Internal_LoadConfig() = 0;
    virtual void Internal_InitAudio() = 0;
    // The stages of the start: InitAssetPack, GameInitConfig, InitManagers, InitModules.
    virtual void Internal_BeginStage(const std::string&) {}
    virtual void Internal_EndStage(const std::string&) {}
    /// Called after everything else has ended; the script engine goes here.
    virtual void Internal_Dispose() {}

    // Registering twice is registering once. What is registered is made and started in this order.
    template <class T>
    void Register_Service() {
        mServices.Add<T>();
    }
    template <class T>
    void Register_Manager() {
        mManagers.Add<T>();
    }
    template <class T>
    void Register_Module() {
        mModules.Add<T>();
    }

    template <class T>
    T* GetGlobalService() const {
        return mServices.template Get<T>("GetGlobalService error! 尚未创建的全局服务：{0}");
    }

private:
    /// What is registered under one contract, by its type.
    template <class Base>
    struct Registry {
        struct Entry {
            std::shared_ptr<Base> (*mMake)();
            std::shared_ptr<Base> mObject;
        };
        OrderedMap<std::type_index, Entry> mEntries;

        template <class T>
        void Add() {
            if (!mEntries.Contains(typeid(T))) {
                CreateIocContainer(HEnum::ContextType::Global).Bind<Base, T>().AsSingle();
                auto make = []() -> std::shared_ptr<Base> {
                    return CreateIocContainer(HEnum::ContextType::Global).Resolve<Base, T>();
                };
                mEntries.Set(typeid(T), {make, nullptr});
            }
        }

        template <class T>
        T* Get(std::string_view pError) const {
            const Entry* entry = mEntries.Find(typeid(T));
            if (!entry) {
                HLog::Error(pError, TypeName<T>(), ShortTypeName<T>());
            }
            return entry ? static_cast<T*>(entry->mObject.get()) : nullptr;
        }
    };

    template <class Base, class Start>
    void StartAll(Registry<Base>& pRegistry, Start pStart);
    template <class Base>
    void DisposeAll(Registry<Base>& pRegistry);
    void InitManagers(std::function<void()> pCompleted);

    Registry<IService> mServices;
    Registry<IManager> mManagers;
    Registry<IModule> mModules;
    UpdateLists mUpdates;
    float mAccumulativeViewTime = 0;
    std::shared_ptr<Core::EnginePersistentLog> mPersistentLog;  // as long as the driver is not disposed
    std::vector<std::shared_ptr<void>> mEnded;                  // disposed, perhaps in a call of their own
};

}  // namespace ZelFramework::Core
