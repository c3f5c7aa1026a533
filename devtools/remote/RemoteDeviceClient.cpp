#include "devtools/remote/RemoteDeviceClient.h"

#include "devtools/console/CommandRegistry.h"
#include "devtools/remote/RemoteDeviceProtocol.h"
#include "engine/async/Jobs.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Utf8.h"
#include "framework/util/Format.h"
#include "level/GameFacts.h"
#include "platform/DeveloperSettings.h"
#include "platform/PhoneMgr.h"

using Engine::Log;
using ZelFramework::Format;

namespace Tolvar {
namespace {

constexpr size_t MaxLogLength = 512, MaxResultLogLength = 2000;  // letters
constexpr int MaxLogPerSecond = 200;

std::string Truncate(std::string_view pText, size_t pMost) {
    const size_t size = Engine::Utf8::SizeOf(pText, pMost);
    return std::string(pText.substr(0, size)) + (size < pText.size() ? "..." : "");
}

const char* GameMode() {
    return GameFacts::Get().IsDevelopment ? "Dev" : "Release";
}

}  // namespace

/// What the threads that log need.
struct RemoteDeviceClient::LogLink {
    std::shared_ptr<RemoteConnections> Connections;

    std::mutex WindowLock;
    bool IsOpen = false;
    std::vector<std::string> Window;

    std::mutex RateLock;
    int Count = 0;
    int64_t Start = 0;

    bool AllowLogBroadcast() {
        const std::lock_guard lock(RateLock);
        const int64_t now = Engine::Clock::UtcMilliseconds();
        if (now - Start > 1000 || now < Start) {  // a clock may be set back
            Start = now;
            Count = 0;
        }
        return ++Count <= MaxLogPerSecond;
    }

    void Take(const Engine::LogEntry& pEntry) {
        {
            const std::lock_guard lock(WindowLock);
            if (IsOpen && Window.size() < MaxResultLogLength) {  // the result is cut off at this length
                Window.push_back(Truncate(CommandRegistry::WithoutTrace(pEntry.Text), MaxLogLength));
            }
        }
        static constexpr const char* Levels[] = {"Log", "Warning", "Error", "Error"};
        if (AllowLogBroadcast()) {
            const std::string line = RemoteDeviceProtocol::BuildLog(Levels[static_cast<int>(pEntry.Level)],
                                                                    Truncate(pEntry.Text, MaxLogLength));
            for (const Connection& connection : Connections->GetConnectionsSnapshot()) {
                if (connection->Authed) {
                    Connections->SendLine(connection, line);
                }
            }
        }
    }
};

RemoteDeviceClient& RemoteDeviceClient::EnsureInstance() {
    return sInstance ? *sInstance : Engine::SceneObject::Create("RemoteDeviceClient")->Add<RemoteDeviceClient>();
}

void RemoteDeviceClient::OnWake() {
    if (sInstance) {
        return Owner().Destroy();
    }
    sInstance = this;
    Owner().KeepAcrossScenes();
    mConnections->OnConnectionRemoved = [](RemoteConnections::Connection& pConnection) {
        std::string name;
        {
            const std::lock_guard lock(pConnection.QueueLock);
            name = pConnection.EditorName;
        }
        Log::Info("[RemoteDevice] 编辑器 " + (name.empty() ? "未知" : name) + " 已断开");
    };
}

void RemoteDeviceClient::ListenToLog() {
    if (!mLog) {
        mLog = std::make_shared<LogLink>(mConnections);
        mLogListener = Log::AddListener([log = mLog](const Engine::LogEntry& pEntry) { log->Take(pEntry); });
    }
}

// ---- Being found

void RemoteDeviceClient::StartExpose() {
    if (mListener) {
        return;
    }
    for (int port = TcpPortBase; port <= TcpPortMax && !mListener; ++port) {
        mListener = Engine::TcpListener::Open(port, true);
    }
    if (!mListener) {
        throw std::runtime_error("[RemoteDevice] 无可用的 TCP 监听端口，远程控制台未开启");
    }
    ListenToLog();
    mAccept = std::jthread([this] {
        while (auto stream = mListener->Accept()) {
            mConnections->AttachConnection(std::move(stream));
        }
    });
    const std::string announcement =
        RemoteDeviceProtocol::BuildAnnounce(
            {PhoneMgr::OnGetOnlyID(), GameMode(), Engine::Device::Get().Model, mListener->Port(), "RunningGMConsole"}) +
        "\n";
    mAnnounce = std::jthread([announcement](const std::stop_token& pStop) {
        do {
            Engine::SendDatagram(AnnouncePort, announcement);
        } while (Engine::SleepUnlessStopped(std::chrono::seconds(3), pStop));
    });
    Log::Info(Format("[RemoteDevice] 远程控制台已开启：TCP 监听 {0}，UDP 广播 {1}", mListener->Port(), AnnouncePort));
}

void RemoteDeviceClient::StopExpose() {
    const bool wasExposed = mListener != nullptr;
    StopRoutines();  // no connection that is still being made may open after this
    if (mLog) {
        Log::RemoveListener(mLogListener);
        mLog = nullptr;
    }
    if (wasExposed) {
        mListener->Close();
        mAccept = {};
        mAnnounce = {};
        mListener = nullptr;
    }
    for (const Connection& connection : mConnections->GetConnectionsSnapshot()) {
        mConnections->SendLine(connection, RemoteDeviceProtocol::BuildBye("服务关闭"));
    }
    mConnections->CloseAllConnections();
    mExecQueue.clear();
    mExecuting.reset();
    if (wasExposed) {
        Log::Info("[RemoteDevice] 远程控制台已关闭");
    }
}

void RemoteDeviceClient::ConnectToServer(const std::string& pAddress, int pPort) {
    if (!pAddress.empty()) {
        ListenToLog();
        StartRoutine(Connect(pAddress, pPort));
    }
}

Engine::Task<> RemoteDeviceClient::Connect(std::string pAddress, int pPort) {
    auto connect = [pAddress, pPort] { return Engine::TcpStream::Connect(pAddress, pPort, 5); };
    Engine::TcpStream::Attempt attempt = co_await Engine::OnWorker(connect);
    if (attempt.Stream && !mConnections->AttachConnection(std::move(attempt.Stream))) {
        attempt.Error = "连接数已满";
    }
    if (attempt.Error.empty()) {
        Log::Info(Format("[RemoteDevice] 已连接 Vantor {0}:{1}，等待鉴权", pAddress, pPort));
    } else {
        Log::Warning(Format("[RemoteDevice] 连接 Vantor {0}:{1} 失败：{2}", pAddress, pPort, attempt.Error));
    }
}

// ---- Each frame

void RemoteDeviceClient::OnUpdate() {
    if (mListener) {
        FlushPendingResults();
        PumpExecQueue();
        mConnections->PumpConnectionLines(
            [this](const Connection& pConnection, const std::string& pLine) { OnLineReceived(pConnection, pLine); });
    }
}

void RemoteDeviceClient::FlushPendingResults() {
    if (!mExecuting) {
        return;
    }
    const ExecRequest done = *std::exchange(mExecuting, std::nullopt);
    const std::string text = BuildResultText(done);
    {
        const std::lock_guard lock(mLog->WindowLock);
        mLog->IsOpen = false;
        mLog->Window.clear();
    }
    mConnections->SendLine(done.Conn,
                           RemoteDeviceProtocol::BuildResult(done.Seq, done.Error.empty() ? "OK" : "ERR", text));
}

void RemoteDeviceClient::PumpExecQueue() {
    if (mExecQueue.empty()) {
        return;
    }
    mExecuting = std::move(mExecQueue.front());
    mExecQueue.pop_front();
    {
        const std::lock_guard lock(mLog->WindowLock);
        mLog->IsOpen = true;
    }
    std::string error;
    try {
        CommandRegistry::Get().Run(std::string(mExecuting->Command));
    } catch (const std::exception& thrown) {
        error = CommandRegistry::WithoutTrace(thrown.what());
    }
    if (mExecuting) {  // the command may have closed the console
        mExecuting->Error = error;
    }
}

std::string RemoteDeviceClient::BuildResultText(const ExecRequest& pRequest) const {
    std::string text = pRequest.Error.empty() ? "" : "[异常] " + pRequest.Error + "\n";
    const std::lock_guard lock(mLog->WindowLock);
    for (const std::string& entry : mLog->Window) {
        if (entry == pRequest.Error) {
            continue;
        }
        if (Engine::Utf8::SizeOf(text, MaxResultLogLength - 1) < text.size()) {
            text += "...[日志截断]";
            break;
        }
        text += entry + "\n";
    }
    if (text.empty()) {
        text = "(命令已执行，执行期间无日志输出；异步命令的日志将随后续 LOG 显示，受日志类型开关影响的日志不会输出)";
    }
    text.erase(text.find_last_not_of(" \t\r\n\v\f") + 1);
    return text;
}

// ---- What editors say

void RemoteDeviceClient::OnLineReceived(const Connection& pConnection, const std::string& pLine) {
    const std::string_view type = RemoteDeviceProtocol::GetMessageType(pLine);
    if (type == "HELLO") {
        HandleHello(pConnection, pLine);
    } else if (type == "EXEC") {
        auto request = pConnection->Authed ? RemoteDeviceProtocol::TryParseExec(pLine) : std::nullopt;
        if (request) {
            mExecQueue.push_back({pConnection, request->Sequence, std::move(request->Command), ""});
        }
    } else if (type == "PING") {
        mConnections->SendLine(pConnection, "PONG");
    } else if (type == "CLOSE") {
        const auto fields = RemoteDeviceProtocol::SplitLine(pLine);
        CloseConnection(pConnection, fields.size() > 1 ? RemoteDeviceProtocol::Unescape(fields[1]) : "编辑器主动断开");
    }
}

/// A release answers only those who know the password. That this phone is a developer's says nothing of who calls it.
void RemoteDeviceClient::HandleHello(const Connection& pConnection, const std::string& pLine) {
    const auto hello = RemoteDeviceProtocol::TryParseHello(pLine);
    if (!hello) {
        return CloseConnection(pConnection, "HELLO 格式错误");
    }
    const std::string password = hello->Password.value_or("");
    if (!GameFacts::Get().IsDevelopment && (password.empty() || password != DeveloperSettings::Get().WhitePassWord)) {
        return CloseConnection(pConnection, "密码错误");
    }
    {
        const std::lock_guard lock(pConnection->QueueLock);
        pConnection->EditorName = hello->EditorName;
    }
    mConnections->SendLine(pConnection, RemoteDeviceProtocol::BuildWelcome(PhoneMgr::OnGetOnlyID(), GameMode(),
                                                                           Engine::Device::Get().Model));
    pConnection->Authed = true;  // from now on other threads send it what they log
    ConnectionAuthed([this, pConnection](std::string pSent) { mConnections->SendLine(pConnection, std::move(pSent)); });
}

void RemoteDeviceClient::CloseConnection(const Connection& pConnection, const std::string& pReason) {
    mConnections->SendLine(pConnection, RemoteDeviceProtocol::BuildBye(pReason));
    mConnections->RemoveConnection(pConnection);
}

}  // namespace Tolvar
