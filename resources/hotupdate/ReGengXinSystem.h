#pragma once

#include "engine/assets/Packages.h"
#include "engine/core/Device.h"
#include "resources/hotupdate/PackageVersionInfoStorage.h"

#include <map>

namespace ZelFW {

using BuildPackage::UpdateMsgType;

/// "HotUpdate.json": where the services are and how patient the game is with them.
struct HotUpdateSettings {
    /// Servers by the package's server type: "0" in the house, "2" in public. Each ends with "/".
    std::map<std::string, std::string> Servers;
    /// Where the player gets a new version of the game.
    std::string StorePage;
    /// Shared with the version service.
    std::string Md5Salt;
    /// An RSAKeyValue element. With it, only content that was signed with the other half of the pair is taken.
    std::string PublicKey;
    /// The only ones that the player's session token is sent to; empty for all.
    std::vector<std::string> TokenHosts;
    float VersionTimeout = 3;
    float UpdateInfoTimeout = 3;
    float ManifestTimeout = 3;
    float DownloadTimeout = 10;  ///< without a byte
    /// How long a download that nobody must have may hold up the game. It goes on while the player plays, and the next
    /// start takes what has come.
    float LongestWait = 20;
    int ForceUpdateMaxRetry = 2;
    std::map<std::string, std::string> GroupProbes;  ///< see AssetPackManager

    void Describe(Engine::Fields& pFields);
    /// Those that ship: downloaded ones could keep away the content that mends them. Only GroupProbes are added from
    /// there.
    static HotUpdateSettings Load();
    // Empty for an unknown type: the whole address, its server with a slash at the end, and the service's name there.
    std::string GetNetServiceBaseUrl(int pNetType) const;
    std::string GetNetServerUrl(int pNetType) const;
    std::string GetNetServicePrefix(int pNetType) const;
    /// Proves to the version service that a request of this moment, in seconds, comes from the game.
    std::string GetVersionKey(const std::string& pTime) const;
};

/// What the player is shown and asked on the way, and what the game around it knows. The defaults are those of a start
/// without a screen: yes to everything that the game needs, no to a new package and to trying again.
class HotUpdatePrompts {
public:
    virtual ~HotUpdatePrompts() = default;
    /// Whether the device is nearly full; then the player is told.
    virtual bool IsStorageLow() { return false; }
    virtual Engine::Task<> StorageLow() { co_return; }
    /// Something has to be saved before the game can go on; it is tried again afterwards.
    virtual Engine::Task<> StorageFull() { co_await Engine::Seconds(1); }
    /// True when the player goes to the store.
    virtual Engine::Task<bool> OfferBigUpdate(UpdateMsgType) { co_return false; }
    virtual Engine::Task<bool> OfferDownload(int64_t /*pBytes*/, UpdateMsgType) { co_return true; }
    virtual Engine::Task<bool> OfferRetry() { co_return false; }

    // What happens meanwhile; the last one in every frame of a download.
    virtual void OnUpdateType(UpdateMsgType) {}
    virtual void OnDownloadSizeFailed() {}
    virtual void OnDownloadBegin(UpdateMsgType) {}
    virtual void ShowProgress(const Engine::Download&) {}

    /// One of those that developers test on.
    virtual bool IsDeveloperDevice() { return false; }
    /// Whether the version service lets the analytics start.
    virtual void AllowAnalytics(bool) {}
};

enum class HotUpdateOutcome {
    UpdateComplete,
    IgnoreUpdate,                  ///< the player did without
    IgnoreUpdateOnDownloadFailed,  ///< the game does without
    NoExistValidVersionInfo,       ///< no answer from the version service
    NoUpdate,
    BigUpdate,  ///< the player is on the way to the store
    RejectUpdate,
    RejectUpdateOnDownloadFailed,
    CheckUpdateFailed,
    SaveVersionInfoFailed,
};

/// Brings the content up to date before the game begins: asks the version service, asks the player, downloads.
class ReGengXinSystem {
public:
    ReGengXinSystem(PackageVersionInfoStorage& pVersions, HotUpdateSettings pSettings, HotUpdatePrompts& pPrompts)
        : mVersions(pVersions), mSettings(std::move(pSettings)), mPrompts(pPrompts) {}

    /// How the device reaches the internet; it may take so many seconds until it does.
    static Engine::Task<Engine::Reachability> GetNetStatusAsync(float pTimeout, float pStep);

    /// Content comes from where this version has it; Run finds out which one that is.
    static void URLRedirect(const PackageVersionInfo& pVersion);

    Engine::Task<HotUpdateOutcome> Run();

    /// The address of the request, its time in seconds of the Unix clock.
    std::string GetVersionUrl(int64_t pTime) const;

private:
    Engine::Task<std::optional<PackageVersionInfo>> FetchRemoteVersion();
    /// What is to be downloaded; nothing when that could not be found out. What has been fetched is not fetched again.
    Engine::Task<std::optional<Engine::DownloadPlan>> CheckUpdate();
    Engine::Task<HotUpdateOutcome> Update(PackageVersionInfo pRemote, UpdateMsgType pKind);
    Engine::Task<bool> Download(Engine::DownloadPlan pPlan, bool pForced);

    PackageVersionInfoStorage& mVersions;
    const HotUpdateSettings mSettings;
    HotUpdatePrompts& mPrompts;
    std::optional<Engine::UpdateInfo> mUpdateInfo;
    std::optional<Engine::Manifest> mManifest;
};

}  // namespace ZelFW
