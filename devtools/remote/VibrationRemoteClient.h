#pragma once

#include "audio/haptics/HapticController.h"
#include "devtools/remote/RemoteConnections.h"
#include "engine/ui/DebugGui.h"

namespace Tolvar {

/// Lets whoever designs vibrations try them on a phone: it connects to a tool on another desk, keeps the clips that come
/// from there, and plays them in place of the game's own. Its window says how that stands. For what the tool says see
/// HandleLine().
class VibrationRemoteClient : public Engine::DebugGui, public Haptics::IVibrationRemoteService {
public:
    enum class ClientState { Disconnected, Connecting, Syncing, Connected };

    /// Shows the window; who sits there then connects.
    static void OpenFromGm(const std::string& pServerIp, int pServerPort, bool pAllowEditorClient);

    // ---- For the game's vibrations

    bool Enabled() override { return mIsOn; }
    void SetEnabled(bool pEnabled) override;
    void Initialize(const std::string& pServerIp, int pServerPort, bool pAllowEditorClient) override;
    bool IsServerPushPlaybackActive() override { return false; }
    bool IsConnected() override { return mTool && mTool->Alive; }
    std::string CurrentHijackClipName() override { return mPlayback.Name; }
    void SetCurrentHijackClipName(const std::string& pClipName) override { mPlayback = {pClipName}; }
    std::shared_ptr<Haptics::HapticClip> TryGetCachedClip(const std::string& pClipName) override;
    std::shared_ptr<Haptics::HapticFallbackClip> TryGetCachedFallback(const std::string& pClipName) override;
    void RequestLatestAndPlay(const std::string& pClipName) override;

    bool HasCachedClip(const std::string& pClipName) const { return mClips.contains(pClipName); }
    void RemoveCachedClip(const std::string& pClipName);
    /// Shows this one as the latest, without playing it.
    void RequestLatestLoad(const std::string& pClipName);

    // ---- The line to the tool

    void ReconnectWithCurrentSettings();
    /// Forgets all that has come from there.
    void StopClient();
    ClientState State() const { return mState; }
    const std::string& LastError() const { return mLastError; }

    void OnWake() override;
    void OnUpdate() override;
    void OnQuit() override { StopClient(); }
    void OnDestroy() override;

private:
    /// What plays now, as the window shows it.
    struct Playback {
        std::string Name = {};
        float Duration = 0;  ///< seconds
        bool IsFallback = false;
        bool IsMissing = false;  ///< it has not come, so nothing plays
        bool IsTimed = true;
        float Elapsed = 0;
    };
    template <class Clip>
    struct Cached {
        std::shared_ptr<Clip> Asset;
        float Duration = 0;  ///< as the tool says; 0 when it does not
    };
    struct Message;
    struct Command;

    static std::optional<Message> Parse(const std::string& pLine);
    static std::span<const Command> Commands();
    void HandleLine(const std::string& pLine);
    void BeginSync(int pExpected);
    void EndSync();
    void Keep(const Message& pMessage);
    bool KeepClip(const Message& pMessage, const std::string& pJson);
    void Play(const std::string& pClipName, bool pStopsOther);
    void PlayFallback(const std::string& pClipName);
    void PlayPrimitive(const std::string& pClipName);
    void PlayCombo(const std::string& pName);
    void Tell(std::string pError, Playback pPlayback);

    Engine::Task<> Connect();
    void Disconnect(const char* pStatus);

    void OnGui() override;
    void ShowState();
    void ShowConnection();
    void ShowCaches() const;

    bool mIsOn = false;
    std::string mServerIp;
    int mServerPort = 50000;

    RemoteConnections mConnections;
    RemoteConnections::Shared mTool;  // the only one; kept until all that it has said is heard
    int mConnecting = 0;              // the routine
    ClientState mState = ClientState::Disconnected;
    std::string mStatus = "未连接", mLastError;
    bool mHasCacheListUpdate = false;  // the tool has newer ones
    int mLatestHandledSequence = 0;
    int mExpected = 0, mReceived = 0;  // clips of this synchronisation

    std::map<std::string, Cached<Haptics::HapticClip>> mClips;
    std::map<std::string, Cached<Haptics::HapticFallbackClip>> mFallbacks;
    std::map<std::string, std::shared_ptr<Haptics::ViewHapticPresetCombo>> mCombos;
    std::string mLastSyncTime;  // "12:30:05"
    Playback mPlayback;

    // The window
    std::string mServerIpInput, mServerPortInput;
    Engine::Rectangle mPlace = {{-1, -1}, {320, 560}};  // before the scale; placed when it is first drawn
    float mScale = 1.75f;
    bool mIsSmall = false, mShowsError = false;
};

}  // namespace Tolvar
