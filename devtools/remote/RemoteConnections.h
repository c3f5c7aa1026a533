#pragma once

#include "engine/net/Socket.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace Tolvar {

/// The open lines to developers' tools: each is read by a thread of its own into a queue, and the main thread takes
/// from there. What they are sent waits for another thread, so nobody stands still who logs. Knows nothing of what is
/// said.
class RemoteConnections {
public:
    struct Connection {
        explicit Connection(std::unique_ptr<Engine::TcpStream> pStream) : Stream(std::move(pStream)) {}

        const std::unique_ptr<Engine::TcpStream> Stream;
        std::atomic<bool> Alive = true;  ///< until it is removed, which is for good
        std::atomic<bool> Authed = false;

        std::mutex QueueLock;
        std::deque<std::string> PendingLines;
        size_t Waiting = 0;      ///< bytes of those, and some for each
        std::string EditorName;  ///< as it has greeted
    };
    using Shared = std::shared_ptr<Connection>;

    static constexpr size_t MaxConnections = 4;
    /// Somebody who sends faster than lines are taken, or a line without an end, is cut off here.
    static constexpr size_t MostWaiting = 8 << 20;
    /// A receiver is cut off, too, when a line is sent while so many others have not gone out.
    static constexpr size_t MostUnsent = 10'000;
    /// What cannot be sent in so many seconds breaks the connection.
    static constexpr double SendTimeout = 2;

    /// Told once for each, on any thread.
    std::function<void(Connection&)> OnConnectionRemoved;

    RemoteConnections();
    ~RemoteConnections() { CloseAllConnections(); }

    /// Closes it at once, and gives null, when there are too many.
    Shared AttachConnection(std::unique_ptr<Engine::TcpStream> pStream);
    void RemoveConnection(const Shared& pConnection);
    /// Only the main thread may call it. What they have been sent before still arrives.
    void CloseAllConnections();
    void SendLine(const Shared& pConnection, std::string pLine);
    std::vector<Shared> GetConnectionsSnapshot();

    /// The oldest line that waits, also when whoever sent it has hung up; empty when there is none.
    static std::string TakeLine(Connection& pConnection);
    /// Gives at most one line of each open connection.
    void PumpConnectionLines(const std::function<void(const Shared&, const std::string&)>& pOnLineReceived);

private:
    struct Reader {
        std::atomic<bool> mIsDone = false;
        std::jthread mThread;
    };
    struct Sending {
        Shared Connection;
        std::string Text;  // empty to close it
    };
    void Receive(const Shared& pConnection);
    void Send(Sending pSending);
    void SendAll(const std::stop_token& pStop);
    void End(const Shared& pConnection);

    std::mutex mConnectionsLock;
    std::vector<Shared> mConnections;
    std::mutex mReadersLock;
    std::list<Reader> mReaders;

    std::mutex mSendLock;
    std::condition_variable_any mHasToSend;
    std::deque<Sending> mUnsent;
    std::jthread mSender;
};

}  // namespace Tolvar
