#pragma once

#include "framework/core/ZelDriver.h"

namespace ZelFramework::Core {

/// A module with services of its own, which take part in a frame inside the steps of the module. A subclass starts them
/// in InitServices():
///
///     TimerSvc = std::make_shared<TimerService>();
///     Init_Service(TimerSvc);
class ModuleBase : public IModule, public ILogicUpdate, public IViewUpdate, public ITimerUpdate, public ILateUpdate {
public:
    void Init() final;
    void Dispose() final;
    SimpleIocContainer& Container() const { return ZelDriver::CreateIocContainer(ContextType()); }

    // Whoever overrides one of these calls it, too.
    void OnLogicUpdate() override { mUpdates.Logic.Run(); }
    void OnViewUpdate() override { mUpdates.View.Run(); }
    void OnTimerUpdate() override { mUpdates.Timer.Run(); }
    void OnLateUpdate() override { mUpdates.Late.Run(); }

protected:
    virtual void InitServices() = 0;
    virtual void Internal_Init() = 0;
    virtual void Internal_Dispose() = 0;

    /// Starts it for this module; GetService<T>() finds it from then on.
    template <class T>
    void Init_Service(std::shared_ptr<T> pService) {
        mUpdates.Add(*pService);
        mServices.Set(typeid(T), pService);
        pService->Init(ContextType());
    }

    /// Null, and a line in the log, when there is none.
    template <class T>
    T* GetService() const {
        const auto* service = mServices.Find(typeid(T));
        if (!service) {
            HLog::Error("{0} GetService error! 尚未创建服务：{1}", ContextType(), TypeName<T>());
        }
        return service ? static_cast<T*>(service->get()) : nullptr;
    }

    /// Holds what is no service but takes part in the module's steps, too.
    UpdateLists mUpdates;

private:
    OrderedMap<std::type_index, std::shared_ptr<IService>> mServices;
};

}  // namespace ZelFramework::Core
