#include "devtools/remote/RemoteConnections.h"

#include "engine/core/Call.h"

#include <algorithm>
#include <utility>

namespace Tolvar {

RemoteConnections::RemoteConnections() : mSender([this](const std::stop_token& pStop) { SendAll(pStop); }) {}

RemoteConnections::Shared RemoteConnections::AttachConnection(std::unique_ptr<Engine::TcpStream> pStream) {
    pStream->SetNoDelay(true);
    pStream->SetSendTimeout(SendTimeout);
    const auto connection = std::make_shared<Connection>(std::move(pStream));
    {
        const std::lock_guard lock(mConnectionsLock);
        if (mConnections.size() >= MaxConnections) {
            return nullptr;
        }
        mConnections.push_back(connection);
    }
    const std::lock_guard lock(mReadersLock);
    mReaders.remove_if([](const Reader& pReader) { return pReader.mIsDone.load(); });
    Reader& reader = mReaders.emplace_back();
    reader.mThread = std::jthread([this, connection, &reader] {
        Receive(connection);
        RemoveConnection(connection);
        reader.mIsDone = true;
    });
    return connection;
}

/// Lines end with a line feed, a carriage return, or both; empty ones say nothing.
void RemoteConnections::Receive(const Shared& pConnection) {
    std::string line;
    while (pConnection->Alive) {
        std::string bytes = pConnection->Stream->Read(4096);
        if (bytes.empty()) {
            return;
        }
        const std::lock_guard lock(pConnection->QueueLock);
        for (size_t end; (end = bytes.find_first_of("\r\n")) != std::string::npos; bytes.erase(0, end + 1)) {
            line.append(bytes, 0, end);
            if (!line.empty()) {
                pConnection->Waiting += line.size() + 64;
                pConnection->PendingLines.push_back(std::exchange(line, ""));
            }
        }
        line += bytes;
        if (pConnection->Waiting + line.size() > MostWaiting) {
            return;
        }
    }
}

void RemoteConnections::End(const Shared& pConnection) {
    pConnection->Alive = false;
    Send({pConnection, ""});
    Engine::Call(OnConnectionRemoved, *pConnection);
}

void RemoteConnections::RemoveConnection(const Shared& pConnection) {
    {
        const std::lock_guard lock(mConnectionsLock);
        if (std::erase(mConnections, pConnection) == 0) {
            return;
        }
    }
    End(pConnection);
}

void RemoteConnections::CloseAllConnections() {
    std::vector<Shared> closed;
    {
        const std::lock_guard lock(mConnectionsLock);
        closed.swap(mConnections);
    }
    for (const Shared& connection : closed) {
        End(connection);
    }
    std::list<Reader> readers;
    {
        const std::lock_guard lock(mReadersLock);
        readers.swap(mReaders);
    }
}  // the threads end with their connections

void RemoteConnections::SendLine(const Shared& pConnection, std::string pLine) {
    if (pConnection->Alive) {
        Send({pConnection, pLine.append("\n")});
    }
}

void RemoteConnections::Send(Sending pSending) {
    const bool isTooMuch = [&] {
        const std::lock_guard lock(mSendLock);
        mUnsent.push_back(pSending);
        return mUnsent.size() > MostUnsent;
    }();
    mHasToSend.notify_one();
    if (isTooMuch) {
        RemoveConnection(pSending.Connection);
    }
}

void RemoteConnections::SendAll(const std::stop_token& pStop) {
    for (;;) {
        std::unique_lock lock(mSendLock);
        if (!mHasToSend.wait(lock, pStop, [this] { return !mUnsent.empty(); })) {
            return;
        }
        const Sending next = std::move(mUnsent.front());
        mUnsent.pop_front();
        lock.unlock();
        if (next.Text.empty() || !next.Connection->Stream->Write(next.Text)) {
            next.Connection->Stream->Close();  // its reader removes it
        }
    }
}

std::vector<RemoteConnections::Shared> RemoteConnections::GetConnectionsSnapshot() {
    const std::lock_guard lock(mConnectionsLock);
    return mConnections;
}

std::string RemoteConnections::TakeLine(Connection& pConnection) {
    const std::lock_guard lock(pConnection.QueueLock);
    if (pConnection.PendingLines.empty()) {
        return "";
    }
    std::string line = std::move(pConnection.PendingLines.front());
    pConnection.PendingLines.pop_front();
    pConnection.Waiting -= line.size() + 64;
    return line;
}

void RemoteConnections::PumpConnectionLines(
    const std::function<void(const Shared&, const std::string&)>& pOnLineReceived) {
    for (const Shared& connection : GetConnectionsSnapshot()) {
        if (const std::string line = TakeLine(*connection); !line.empty()) {
            pOnLineReceived(connection, line);
        }
    }
}

}  // namespace Tolvar
