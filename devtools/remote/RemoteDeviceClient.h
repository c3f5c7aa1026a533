#pragma once

#include "devtools/remote/RemoteConnections.h"
#include "engine/core/Signal.h"
#include "engine/scene/SceneObject.h"

#include <optional>

namespace Tolvar {

/// Lets developers use the console of this device from their desks: while it is exposed, it tells the local network
/// where it can be reached, runs the commands of those who have greeted it, one a frame, and sends them what is logged.
/// See RemoteDeviceProtocol for what is said, and tools/remote_console.py for the other side.
class RemoteDeviceClient : public Engine::Component {
public:
    static constexpr int AnnouncePort = 50001;
    static constexpr int TcpPortBase = 50020, TcpPortMax = 50029;

    /// Makes it at its first use.
    static RemoteDeviceClient& EnsureInstance();

    /// Throws when no port is free.
    void StartExpose();
    void StopExpose();
    /// Reaches an editor that waits at an address. It is heard only while the device is exposed.
    void ConnectToServer(const std::string& pAddress, int pPort);

    /// Told when somebody has greeted, with a way to send him a line.
    using Sender = std::function<void(std::string)>;
    static inline Engine::Signal<const Sender&> ConnectionAuthed;

    void OnWake() override;
    void OnUpdate() override;
    void OnQuit() override { StopExpose(); }
    void OnDestroy() override { StopExpose(); }

private:
    using Connection = RemoteConnections::Shared;
    struct ExecRequest {
        Connection Conn;
        int Seq;
        std::string Command;
        std::string Error;
    };
    struct LogLink;

    void ListenToLog();
    void FlushPendingResults();
    void PumpExecQueue();
    void OnLineReceived(const Connection& pConnection, const std::string& pLine);
    void HandleHello(const Connection& pConnection, const std::string& pLine);
    void CloseConnection(const Connection& pConnection, const std::string& pReason);
    std::string BuildResultText(const ExecRequest& pRequest) const;
    Engine::Task<> Connect(std::string pAddress, int pPort);

    static inline Engine::Handle<RemoteDeviceClient> sInstance;

    std::shared_ptr<RemoteConnections> mConnections = std::make_shared<RemoteConnections>();
    std::shared_ptr<LogLink> mLog;  // shared with a listener that another thread may still be calling
    int mLogListener = 0;

    std::unique_ptr<Engine::TcpListener> mListener;  // while it is exposed
    std::jthread mAccept, mAnnounce;
    std::deque<ExecRequest> mExecQueue;
    std::optional<ExecRequest> mExecuting;  // what is logged until its result is sent belongs to it
};

}  // namespace Tolvar
