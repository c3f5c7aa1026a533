#pragma once

#include "engine/assets/Packages.h"
#include "resources/hotupdate/PackageVersionInfo.h"

#include <functional>
#include <map>

namespace ZelFW {

using BuildPackage::PackageVersionInfo;
using BuildPackage::UpdateMsgType;

/// The record in the package and that of the last run.
class PackageVersionInfoStorage {
public:
    /// Throws std::runtime_error when the package has none: nothing works without it.
    PackageVersionInfoStorage();

    const PackageVersionInfo& BuiltIn() const { return mBuiltIn; }
    /// The state in force: that of the last run, with the server and the formats of this package.
    const PackageVersionInfo& Current() const { return mCurrent; }
    bool Save(PackageVersionInfo pRecord);

    /// To be called before Packages::Start: after an installation over another version, branch or server, what was
    /// downloaded for that no longer counts.
    void CoverInstallCleanup() const;

    /// Finds out what kind of start this is, and makes Current() right for it. True for the first one ever.
    bool UpdateCurrent();

private:
    bool IsEnvironmentChanged() const;
    bool IsCoverInstall() const;

    PackageVersionInfo mBuiltIn;
    PackageVersionInfo mCurrent;
    bool mHasCached = false;
};

/// "HotUpdate.json": where the services are and how patient the game is with them.
struct HotUpdateSettings {
    /// By the package's server type: "0" in the house, "2" in public. Each ends with "/".
    std::map<std::string, std::string> Servers;
    /// Where the player gets a new version of the game.
    std::string StorePage;
    /// Shared with the version service.
    std::string Md5Salt;
    /// An RSAKeyValue element. With it, only content that was signed with the other half of the pair is taken.
    std::string PublicKey;
    float VersionTimeout = 3;
    float UpdateInfoTimeout = 3;
    float ManifestTimeout = 3;
    float DownloadTimeout = 10;
    int ForceUpdateMaxRetry = 2;

    void Describe(Engine::Fields& pFields);
};

/// What the player is shown and asked on the way. The defaults are those of a start without a screen: yes to everything
/// that the game needs, no to a new package and to trying again.
class HotUpdatePrompts {
public:
    virtual ~HotUpdatePrompts() = default;
    virtual Engine::Task<> StorageLow() { co_return; }
    /// True when the player goes to the store.
    virtual Engine::Task<bool> OfferBigUpdate(UpdateMsgType) { co_return false; }
    virtual Engine::Task<bool> OfferDownload(int64_t /*pBytes*/, UpdateMsgType) { co_return true; }
    virtual Engine::Task<bool> OfferRetry() { co_return false; }
    // What happens meanwhile; the last one in every frame of a download.
    virtual void OnUpdateType(UpdateMsgType) {}
    virtual void OnDownloadSizeFailed() {}
    virtual void OnDownloadBegin(UpdateMsgType) {}
    virtual void ShowProgress(const Engine::Download&) {}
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

    Engine::Task<HotUpdateOutcome> Run();

    /// The address of the request, its time in seconds of the Unix clock.
    std::string GetVersionUrl(int64_t pTime) const;

private:
    struct Checked {
        bool Succeeded = false;
        Engine::Manifest Manifest;
        Engine::DownloadPlan Plan;
    };
    Engine::Task<HotUpdateOutcome> Decide();
    Engine::Task<std::optional<PackageVersionInfo>> FetchRemoteVersion();
    Engine::Task<Checked> CheckUpdate();
    Engine::Task<HotUpdateOutcome> Update(PackageVersionInfo pRemote, UpdateMsgType pKind);
    Engine::Task<bool> Download(const Checked& pUpdate);

    PackageVersionInfoStorage& mVersions;
    const HotUpdateSettings mSettings;
    HotUpdatePrompts& mPrompts;
};

}  // namespace ZelFW
