#pragma once

#include "framework/core/Contracts.h"

#include <memory>
#include <string>

namespace ZelFramework::Core {

/// Writes everything that reaches the engine's console, from any thread, to a file of its own: one message a frame, the
/// rest when it is disposed. Ends for good when storage runs low.
class EnginePersistentLog : public IDisposable, public ILateUpdate {
public:
    EnginePersistentLog();
    ~EnginePersistentLog() override { Dispose(); }

    /// Begins a new file: always the same, emptied, or one with the time in its name.
    void Prepare(bool pEnableCovering);
    void SetActive(bool pActive);
    bool IsActive() const;

    void OnReceiveLogMsg(std::string pText);
    void OnLateUpdate() override;
    void Dispose() override;

    const std::string& GetPath() const { return mSavePath; }

private:
    void Write(size_t pCount);

    struct Queue;
    std::string mSavePath;
    std::shared_ptr<Queue> mQueue;  // shared with a listener that another thread may still be calling
    int mListener;
    bool mFailureTold = false;
};

}  // namespace ZelFramework::Core
