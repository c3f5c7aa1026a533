#pragma once

#include "framework/core/HEnum.h"

namespace ZelFramework::Core {

struct IDisposable {
    virtual ~IDisposable() = default;
    virtual void Dispose() = 0;
};

/// Something that the driver or a module starts once, for a context, and ends with itself.
struct IService : IDisposable {
    virtual void Init(HEnum::ContextType pContext) = 0;
};

/// A manager is a service whose start may take many frames; InitDone tells when it is over.
struct IManager : IDisposable {
    bool HasInit = false;
    bool InitDone = false;
    virtual void Init() = 0;
};

/// A part of the game with a context of its own.
struct IModule : IDisposable {
    virtual HEnum::ContextType ContextType() const = 0;
    virtual void Init() = 0;
};

// Steps of a frame, in their order; see ZelDriver.
struct IEngineUpdate {
    virtual void OnEngineUpdate() = 0;

protected:
    ~IEngineUpdate() = default;
};
struct ILogicUpdate {
    virtual void OnLogicUpdate() = 0;

protected:
    ~ILogicUpdate() = default;
};
struct IViewUpdate {
    virtual void OnViewUpdate() = 0;

protected:
    ~IViewUpdate() = default;
};
struct ITimerUpdate {
    virtual void OnTimerUpdate() = 0;

protected:
    ~ITimerUpdate() = default;
};
struct ILateUpdate {
    virtual void OnLateUpdate() = 0;

protected:
    ~ILateUpdate() = default;
};

}  // namespace ZelFramework::Core
