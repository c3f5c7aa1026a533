#include "devtools/remote/VibrationRemoteClient.h"

#include "audio/haptics/QsVibratorManager.h"
#include "audio/haptics/ViewHaptics.h"
#include "engine/async/Jobs.h"
#include "engine/async/Wait.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"
#include "framework/util/Base64.h"
#include "framework/util/Format.h"
#include "framework/util/TimeTickUtil.h"

#include <algorithm>

using namespace Haptics;
using Engine::Log;
using Engine::ReadNumber;
using Engine::Trimmed;

namespace Tolvar {
namespace {

std::string Now() {
    return ZelFramework::LocalTimeText("%H:%M:%S");
}

/// The parts between bars, at most so many; the last one keeps further bars.
std::vector<std::string_view> SplitAtBars(std::string_view pLine, size_t pMost) {
    std::vector<std::string_view> parts;
    while (parts.size() + 1 < pMost && pLine.find('|') != std::string_view::npos) {
        parts.push_back(pLine.substr(0, pLine.find('|')));
        pLine.remove_prefix(parts.back().size() + 1);
    }
    parts.push_back(pLine);
    return parts;
}

constexpr const char* PushesCombo = "PUSHCACHEVIEWHAPTIC";
constexpr const char* SyncStatus = "正在同步 服务器震动配置文件...";

}  // namespace

// ---- Switched on and off

void VibrationRemoteClient::OpenFromGm(const std::string& pServerIp, int pServerPort, bool pAllowEditorClient) {
    if (!VibrationRemoteBridge::Instance) {
        Engine::SceneObject::Create("VibrationRemoteClient")->Add<VibrationRemoteClient>();
    }
    HapticController::ConfigureRemoteDebug(pServerIp, pServerPort, pAllowEditorClient);
    HapticController::SetRemoteDebugEnabled(true);
}

void VibrationRemoteClient::OnWake() {
    Owner().KeepAcrossScenes();
    VibrationRemoteBridge::Instance = this;
}

void VibrationRemoteClient::OnDestroy() {
    StopClient();
    if (VibrationRemoteBridge::Instance == this) {
        VibrationRemoteBridge::Instance = nullptr;
    }
}

void VibrationRemoteClient::SetEnabled(bool pEnabled) {
    if (std::exchange(mIsOn, pEnabled) == pEnabled) {
        return;
    }
    if (pEnabled) {
        VibrationFallbackUtil::RegisterRemoteFallbackPlayer();
    } else {
        HapticController::RemoteFallbackPlayer = nullptr;
        Owner().DestroyNow();
    }
}

void VibrationRemoteClient::Initialize(const std::string& pServerIp, int pServerPort, bool) {
    mServerIp = mServerIpInput = pServerIp;
    mServerPort = pServerPort;
    mServerPortInput = std::to_string(pServerPort);
}

// ---- The connection

void VibrationRemoteClient::ReconnectWithCurrentSettings() {
    StopClient();
    mConnecting = StartRoutine(Connect());
}

void VibrationRemoteClient::StopClient() {
    StopRoutine(std::exchange(mConnecting, 0));
    mConnections.CloseAllConnections();
    mTool = nullptr;
    mClips.clear();
    mFallbacks.clear();
    mCombos.clear();
    ViewHapticPresetPlayer::Stop();
    mPlayback = {};
    mHasCacheListUpdate = false;
    mExpected = mReceived = 0;
    mLatestHandledSequence = 0;  // a tool that starts again counts anew
    Disconnect("未连接");
}

void VibrationRemoteClient::Disconnect(const char* pStatus) {
    mState = ClientState::Disconnected;
    mStatus = pStatus;
}

/// Goes on until it is stopped or has reached the tool.
Engine::Task<> VibrationRemoteClient::Connect() {
    for (;;) {
        mState = ClientState::Connecting;
        mStatus = "连接中...";
        auto connect = [ip = mServerIp, port = mServerPort] { return Engine::TcpStream::Connect(ip, port, 5); };
        Engine::TcpStream::Attempt attempt = co_await Engine::OnWorker(connect);
        if (attempt.Stream) {
            attempt.Stream->SetKeepAlive(true);
            mTool = mConnections.AttachConnection(std::move(attempt.Stream));
            BeginSync(0);
            mConnections.SendLine(mTool, "REQSYNCCACHE");
            mConnecting = 0;
            co_return;
        }
        mLastError = std::move(attempt.Error);
        mStatus = "连接断开，重试中...";
        co_await Engine::UnscaledSeconds(2);
    }
}

void VibrationRemoteClient::OnUpdate() {
    if (mTool) {
        const bool isOver = !mTool->Alive;
        if (const std::string line = RemoteConnections::TakeLine(*mTool); !line.empty()) {
            HandleLine(line);
        } else if (isOver) {
            mTool = nullptr;
            Disconnect("未连接");
        }
    }
    if (mPlayback.IsTimed) {
        mPlayback.Elapsed = std::min(mPlayback.Elapsed + Engine::Clock::DeltaTime(), mPlayback.Duration);
    }
}

// ---- What the tool says: words with bars between them

struct VibrationRemoteClient::Message {
    std::string Command;
    std::string Name = {};  ///< or a number, or another word
    int Sequence = 0;
    float Duration = 0;
    std::string_view Payload = {};  ///< Base64 of a document

    int Count() const { return std::max(ReadNumber<int>(Name).value_or(0), 0); }
};

struct VibrationRemoteClient::Command {
    const char* Word;
    bool HasArgument;
    void (*Handle)(VibrationRemoteClient&, const Message&);
};

std::span<const VibrationRemoteClient::Command> VibrationRemoteClient::Commands() {
    using Self = VibrationRemoteClient;
    static constexpr Command sCommands[] = {
        {"ERROR", true,
         [](Self& pSelf, const Message& pMessage) {
             const std::string code = Engine::Upper(pMessage.Name);
             if (code == "NOSYNCFOLDER") {
                 pSelf.StopClient();
                 pSelf.mLastError = "服务端未设置同步文件夹，已拒绝连接";
                 pSelf.Disconnect("未连接（服务端未设置同步文件夹）");
             } else if (code == "NOVIEWHAPTICFOLDER") {
                 pSelf.mLastError = "服务端未设置 ViewHaptic 预设组合文件夹，组合未同步";
             }
         }},
        {"SYNCBEGIN", true, [](Self& pSelf, const Message& pMessage) { pSelf.BeginSync(pMessage.Count()); }},
        {"SYNCEND", false, [](Self& pSelf, const Message&) { pSelf.EndSync(); }},
        {"SYNCONEBEGIN", true, [](Self& pSelf, const Message&) { pSelf.BeginSync(1); }},
        {"SYNCONEEND", true,
         [](Self& pSelf, const Message& pMessage) {
             pSelf.mConnections.SendLine(pSelf.mTool, "ACK|SYNCONEEND|" + pMessage.Name);
             pSelf.EndSync();
         }},
        {"SYNCVIEWHAPTICBEGIN", true, [](Self&, const Message&) {}},
        {"SYNCVIEWHAPTICEND", false,
         [](Self& pSelf, const Message&) {
             pSelf.mLastSyncTime = Now();
             if (pSelf.mState == ClientState::Syncing && pSelf.mExpected == 0) {
                 pSelf.EndSync();
             }
         }},
        {"CACHELISTUPDATED", false, [](Self& pSelf, const Message&) { pSelf.mHasCacheListUpdate = true; }},
        {"PLAYNAME", true,
         [](Self& pSelf, const Message& pMessage) {
             pSelf.mPlayback.IsMissing = false;
             pSelf.Play(pMessage.Name, true);
         }},
        {"PLAYFALLBACK", true, [](Self& pSelf, const Message& pMessage) { pSelf.PlayFallback(pMessage.Name); }},
        {"PLAYPRIMITIVE", true, [](Self& pSelf, const Message& pMessage) { pSelf.PlayPrimitive(pMessage.Name); }},
        {"PLAYVIEWHAPTIC", true,
         [](Self& pSelf, const Message& pMessage) {
             const bool isFelt = HapticController::TryPerformAndroidViewHapticByName(pMessage.Name);
             pSelf.Tell(isFelt ? "" : "PLAYVIEWHAPTIC 失败或仅 Android 真机有效: " + pMessage.Name,
                        {.Name = "ViewHaptic " + pMessage.Name, .Duration = 0.1f, .IsTimed = false});
         }},
        {"PLAYVIEWHAPTICCOMBO", true, [](Self& pSelf, const Message& pMessage) { pSelf.PlayCombo(pMessage.Name); }},
    };
    return sCommands;
}

std::optional<VibrationRemoteClient::Message> VibrationRemoteClient::Parse(const std::string& pLine) {
    const auto two = SplitAtBars(pLine, 2);
    const std::string word = Engine::Upper(two.size() == 2 ? two[0] : Trimmed(pLine));
    const auto known = std::ranges::find(Commands(), word, &Command::Word);
    if (known != Commands().end() && known->HasArgument == (two.size() == 2)) {
        return Message{word, std::string(known->HasArgument ? Trimmed(two[1]) : "")};
    }
    if (const auto parts = SplitAtBars(pLine, 4); parts.size() == 4 && word == PushesCombo) {
        return Message{.Command = word,
                       .Name = std::string(Trimmed(parts[2])),
                       .Sequence = ReadNumber<int>(parts[1]).value_or(0),
                       .Payload = parts[3]};
    }
    const auto parts = SplitAtBars(pLine, 5);
    const auto sequence = parts.size() == 5 ? ReadNumber<int>(parts[1]) : std::nullopt;
    if (!sequence) {
        return std::nullopt;
    }
    return Message{std::string(parts[0]), std::string(parts[2]), *sequence, ReadNumber<float>(parts[3]).value_or(0.0f),
                   parts[4]};
}

void VibrationRemoteClient::HandleLine(const std::string& pLine) {
    const std::optional<Message> message = Parse(pLine);
    if (!message) {
        return;
    }
    try {
        const auto known = std::ranges::find(Commands(), message->Command, &Command::Word);
        if (known != Commands().end()) {
            known->Handle(*this, *message);
        } else if (message->Command.starts_with("PUSHCACHE")) {
            Keep(*message);
        }
    } catch (const std::exception& error) {
        mLastError = error.what();
    }
}

void VibrationRemoteClient::BeginSync(int pExpected) {
    mState = ClientState::Syncing;
    mStatus = SyncStatus;
    mExpected = pExpected;
    mReceived = 0;
}

void VibrationRemoteClient::EndSync() {
    mState = ClientState::Connected;
    mStatus = "已连接";
    mHasCacheListUpdate = false;
}

void VibrationRemoteClient::Keep(const Message& pMessage) {
    if (pMessage.Sequence > 0 && pMessage.Sequence < mLatestHandledSequence) {
        return;  // overtaken by a newer one
    }
    Log::Info("[VibrationRemoteClient] 收到缓存配置: " + pMessage.Command + "|" + pMessage.Name);
    std::string json;
    try {
        json = ZelFramework::FromBase64(Trimmed(pMessage.Payload));
    } catch (const std::exception&) {
        StopClient();
        mLastError = "远程震动数据格式错误（Base64 解码失败），已停止当前震动，请检查服务端版本或重新发送。";
        return;
    }
    if (KeepClip(pMessage, json)) {
        mLastSyncTime = Now();
        mLastError.clear();
        mLatestHandledSequence = std::max(mLatestHandledSequence, pMessage.Sequence);
    }
}

bool VibrationRemoteClient::KeepClip(const Message& pMessage, const std::string& pJson) {
    const auto refuse = [&](const char* pWhy) {
        Log::Warning("[VibrationRemoteClient] " + pMessage.Command + "|" + pMessage.Name + " 解析后无效" + pWhy);
        return false;
    };
    if (pMessage.Command == "PUSHCACHECFG") {
        auto clip = std::make_shared<HapticClip>();
        clip->ClipName = pMessage.Name;
        clip->json = pJson;
        mClips[pMessage.Name] = {std::move(clip), std::max(pMessage.Duration, 0.0f)};
        mReceived += mState == ClientState::Syncing;
    } else if (pMessage.Command == "PUSHCACHEFALLBACK") {
        auto fallback = HapticFallbackTcpIO::CreateRuntimeFromJson(pJson, pMessage.Name);
        if (!fallback || !fallback->IsValid()) {
            return refuse("（timePattern/amplitudes 长度或内容）。请检查侧车 JSON 与 HapticFallbackTcpIO 格式。");
        }
        mFallbacks[pMessage.Name] = {std::move(fallback), std::max(pMessage.Duration, 0.0f)};
    } else if (pMessage.Command == PushesCombo) {
        auto combo = ViewHapticPresetComboTcpIO::CreateRuntimeFromJson(pJson, pMessage.Name);
        if (!combo || !combo->IsValid()) {
            return refuse("。");
        }
        mCombos[pMessage.Name] = std::move(combo);
    }
    return true;
}

// ---- What it plays

std::shared_ptr<HapticClip> VibrationRemoteClient::TryGetCachedClip(const std::string& pClipName) {
    const auto found = mClips.find(pClipName);
    return found == mClips.end() ? nullptr : found->second.Asset;
}

std::shared_ptr<HapticFallbackClip> VibrationRemoteClient::TryGetCachedFallback(const std::string& pClipName) {
    const auto found = mFallbacks.find(pClipName);
    return found == mFallbacks.end() ? nullptr : found->second.Asset;
}

void VibrationRemoteClient::RemoveCachedClip(const std::string& pClipName) {
    mClips.erase(pClipName);
    mFallbacks.erase(pClipName);
    if (mPlayback.Name == pClipName) {
        mPlayback = {};
    }
}

void VibrationRemoteClient::RequestLatestLoad(const std::string& pClipName) {
    if (!pClipName.empty()) {
        SetCurrentHijackClipName(pClipName);
    }
}

void VibrationRemoteClient::RequestLatestAndPlay(const std::string& pClipName) {
    Play(pClipName, false);
}

void VibrationRemoteClient::Play(const std::string& pClipName, bool pStopsOther) {
    if (const auto clip = TryGetCachedClip(pClipName)) {
        mPlayback = {pClipName, mClips[pClipName].Duration};
        if (pStopsOther) {
            HapticController::Stop();
        }
        HapticController::LoadRemoteRuntimeClip(clip);
        HapticController::PlayRemoteRuntimeClip();
    }
}

void VibrationRemoteClient::Tell(std::string pError, Playback pPlayback) {
    mLastError = std::move(pError);
    mPlayback = std::move(pPlayback);
}

void VibrationRemoteClient::PlayFallback(const std::string& pClipName) {
    const auto fallback = TryGetCachedFallback(pClipName);
    if (!fallback) {
        Log::Warning("[VibrationRemoteClient] PLAYFALLBACK|" + pClipName + " 跳过：无有效降级缓存");
        return Tell("PLAYFALLBACK：本地无降级缓存，请先在编辑器同步降级（同步文件夹）或全量同步",
                    {.Name = pClipName, .IsFallback = true, .IsMissing = true});
    }
    const float told = mFallbacks[pClipName].Duration;
    const auto own = static_cast<float>(std::max<int64_t>(fallback->GetEffectiveDurationMs(), 0)) / 1000;
    Tell("", {.Name = pClipName, .Duration = told > 0 ? told : own, .IsFallback = true});
    HapticController::Stop();
    HapticController::PlayRemoteFallbackByName(pClipName);
}

void VibrationRemoteClient::PlayPrimitive(const std::string& pClipName) {
    const auto fallback = TryGetCachedFallback(pClipName);
    if (!fallback) {
        return Tell("PLAYPRIMITIVE：无降级缓存 clip=" + pClipName + "（请先同步降级或全量同步）",
                    {.Name = "原始OneShot(无缓存) " + pClipName});
    }
    const auto duration = static_cast<int>(std::clamp<int64_t>(fallback->GetEffectiveDurationMs(), 1, 10000));
    Tell("", {.Name = ZelFramework::Format("原始OneShot {0} {1}ms", pClipName, duration),
              .Duration = static_cast<float>(duration) / 1000});
    VibrationFallbackUtil::PlayOneShotMillis(duration);
}

void VibrationRemoteClient::PlayCombo(const std::string& pName) {
    const auto combo = mCombos.find(pName);
    if (combo == mCombos.end()) {
        return Tell("PLAYVIEWHAPTICCOMBO：本地无缓存 combo=" + pName + "（请先同步预设组合文件夹）",
                    {.Name = "ViewHapticCombo(无缓存) " + pName});
    }
    const bool isFelt = HapticController::PlayViewHapticPresetCombo(*combo->second);
    Tell(isFelt ? "" : "PLAYVIEWHAPTICCOMBO 失败或仅 Android 真机有效: " + pName, {.Name = "ViewHapticCombo " + pName});
}

}  // namespace Tolvar
