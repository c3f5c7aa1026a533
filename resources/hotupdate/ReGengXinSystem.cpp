#include "resources/hotupdate/ReGengXinSystem.h"

#include <nlohmann/json.hpp>

#include "engine/core/Clock.h"
#include "engine/core/Data.h"
#include "engine/core/Device.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/net/Http.h"
#include "framework/util/QsRSASignatureUtil.h"

namespace fs = std::filesystem;
using Engine::Log;
using Engine::Packages;
using Engine::Task;
using ZelFW::BuildPackage::GameMode;

namespace ZelFW {

namespace {

constexpr const char* kPlatform = "Android";
constexpr long long kLowStorageKb = 50 * 1024;

fs::path CachedFile() {
    return Engine::Folders::Get().Persistent / "LastPackageVersion.json";
}

bool HasUnsafeAddress(const PackageVersionInfo& pPackage, std::string_view pAddress) {
    return pPackage.GameMode == GameMode::Release && !pAddress.starts_with("https://");
}

}  // namespace

// ---- PackageVersionInfoStorage

PackageVersionInfoStorage::PackageVersionInfoStorage() {
    const auto builtIn = Engine::ReadFile(Engine::Folders::Get().Data / "PackageVersionInfo.json");
    if (!builtIn) {
        throw std::runtime_error("======> 包内版本信息不存在: PackageVersionInfo.json");
    }
    try {
        mBuiltIn = PackageVersionInfo::Parse(*builtIn);
    } catch (const std::exception& error) {
        throw std::runtime_error(std::string("======> 包内版本信息反序列化失败。") + error.what());
    }
    mCurrent = mBuiltIn;
    if (const auto cached = Engine::ReadFile(CachedFile())) {
        try {
            mCurrent = PackageVersionInfo::Parse(*cached);
            mHasCached = true;
        } catch (const std::exception& error) {
            Log::Error(std::string("======> 读取版本缓存文件失败: ") + error.what());
        }
    }
}

bool PackageVersionInfoStorage::Save(PackageVersionInfo pRecord) {
    pRecord.NetType = mBuiltIn.NetType;
    pRecord.GameMode = mBuiltIn.GameMode;
    pRecord.IsCompressJsonAndLua = mBuiltIn.IsCompressJsonAndLua;
    if (!Engine::WriteFile(CachedFile(), pRecord.ToText())) {
        Log::Error("======> 保存版本缓存文件失败: " + CachedFile().string());
        return false;
    }
    mCurrent = std::move(pRecord);
    mHasCached = true;
    return true;
}

bool PackageVersionInfoStorage::IsEnvironmentChanged() const {
    return mCurrent.Branch != mBuiltIn.Branch || mCurrent.NetType != mBuiltIn.NetType;
}

bool PackageVersionInfoStorage::IsCoverInstall() const {
    return mHasCached && (IsEnvironmentChanged() || mBuiltIn.CheckVersionCover(mCurrent));
}

void PackageVersionInfoStorage::CoverInstallCleanup() const {
    if (!IsCoverInstall()) {
        return;
    }
    std::error_code error;
    fs::remove(Packages::Folder() / "versions.json", error);
    if (error) {
        Log::Error("======> assetPack 覆盖安装时, 删除本地的 versionsPath 文件  失败 " + error.message());
    }
}

bool PackageVersionInfoStorage::UpdateCurrent() {
    const bool first = !mHasCached;
    if (!first && IsEnvironmentChanged()) {
        // Saves of another server would mix with this one's.
        std::error_code error;
        fs::remove_all(Engine::Folders::Get().Persistent / "SaveData", error);
    }
    Save(first || IsCoverInstall() ? mBuiltIn : mCurrent);
    return first;
}

// ---- ReGengXinSystem

void HotUpdateSettings::Describe(Engine::Fields& pFields) {
    pFields("Servers", Servers);
    pFields("StorePage", StorePage);
    pFields("Md5Salt", Md5Salt);
    pFields("PublicKey", PublicKey);
    pFields("VersionTimeout", VersionTimeout);
    pFields("UpdateInfoTimeout", UpdateInfoTimeout);
    pFields("ManifestTimeout", ManifestTimeout);
    pFields("DownloadTimeout", DownloadTimeout);
    pFields("ForceUpdateMaxRetry", ForceUpdateMaxRetry);
}

std::string ReGengXinSystem::GetVersionUrl(int64_t pTime) const {
    const PackageVersionInfo& last = mVersions.Current();
    const auto server = mSettings.Servers.find(last.IsReleaseServer ? "2" : "0");
    const std::string time = std::to_string(pTime);
    return (server == mSettings.Servers.end() ? "" : server->second) + "upgrade/getVersion?" +
           Engine::Http::Query({{"branch", last.Branch},
                                {"version", last.Version},
                                {"isTestMode", last.IsTestMode ? "True" : "False"},
                                {"key", Engine::Md5(time + mSettings.Md5Salt)},
                                {"time", time}});
}

Task<std::optional<PackageVersionInfo>> ReGengXinSystem::FetchRemoteVersion() {
    const PackageVersionInfo& last = mVersions.Current();
    Engine::HttpRequest request;
    request.Url = GetVersionUrl(Engine::Clock::UtcMilliseconds() / 1000);
    request.Timeout = mSettings.VersionTimeout;
    const std::string server = request.Url.substr(0, request.Url.find('?'));  // the rest is signed, not for logs
    if (HasUnsafeAddress(last, server)) {
        Log::Error("GetRemotePackageVersionInfo error! requestUrl : " + server + " is not https");
        co_return std::nullopt;
    }
    const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
    if (!response.Succeeded()) {
        Log::Error("GetRemotePackageVersionInfo error! requestUrl : " + server + ", request error : " + response.Error);
        co_return std::nullopt;
    }
    try {
        const auto reply = nlohmann::json::parse(response.Body);
        const auto& data = reply.at("data");
        PackageVersionInfo remote = last;
        remote.Branch = data.value("branch", "");
        remote.Version = data.value("version", "");
        remote.NewVersion = data.value("newVersion", 0);
        remote.ReGengXinVersion = data.value("reGengXinVersion", "");
        remote.RemoteAssetsHost = data.value("remoteHost", "");
        remote.RemoteReGengXinRootPath = data.value("remoteRootPath", "");
        remote.UpdateType = data.value("updateType", BuildPackage::ReGengXinType::ForceReGengXin);
        remote.CanSdkInit = 1;
        co_return remote;
    } catch (const std::exception& error) {
        Log::Error("GetRemotePackageVersionInfo error! requestUrl : " + server + ", exception : " + error.what());
    }
    co_return std::nullopt;
}

Task<HotUpdateOutcome> ReGengXinSystem::Run() {
    const HotUpdateOutcome outcome = co_await Decide();
    // Not earlier: a newer manifest may want files of an older one.
    Packages::RemoveObsolete();
    co_return outcome;
}

Task<HotUpdateOutcome> ReGengXinSystem::Decide() {
    const auto& freeStorage = Engine::Device::Get().FreeStorageKb;
    if (const long long free = freeStorage ? freeStorage() : -1; free >= 0 && free < kLowStorageKb) {
        Log::Info("======> Regengxin  存储空间不足，弹窗提示用户");
        co_await mPrompts.StorageLow();
    }
    const bool firstInstall = mVersions.UpdateCurrent();
    const PackageVersionInfo last = mVersions.Current();
    const std::optional<PackageVersionInfo> remote = co_await FetchRemoteVersion();
    const PackageVersionInfo& source = !remote || remote->CheckUseUrl(last) ? last : *remote;
    Packages::DownloadUrl = source.GetRemoteAssetsRootPath(kPlatform);
    if (!remote) {
        co_return HotUpdateOutcome::NoExistValidVersionInfo;
    }

    UpdateMsgType kind = remote->CheckNeedUpdate(last);
    mPrompts.OnUpdateType(kind);
    if (kind == UpdateMsgType::ForceBigUpdate || kind == UpdateMsgType::NeedBigUpdate) {
        const bool toStore = co_await mPrompts.OfferBigUpdate(kind);
        if (toStore) {
            co_return HotUpdateOutcome::BigUpdate;
        }
        if (kind == UpdateMsgType::ForceBigUpdate) {
            co_return HotUpdateOutcome::RejectUpdate;
        }
        kind = remote->CheckNeedReGengXin(last);
        if (kind == UpdateMsgType::NoUpdate) {
            co_return HotUpdateOutcome::IgnoreUpdate;
        }
    } else if (firstInstall && kind != UpdateMsgType::ForceReGengXin) {
        // A fresh package is good to play with at once.
        kind = UpdateMsgType::NoUpdate;
    }
    if (kind == UpdateMsgType::NoUpdate) {
        co_return HotUpdateOutcome::NoUpdate;
    }
    co_return co_await Update(*remote, kind);
}

Task<ReGengXinSystem::Checked> ReGengXinSystem::CheckUpdate() {
    Checked checked;
    if (HasUnsafeAddress(mVersions.Current(), Packages::DownloadUrl)) {
        Log::Error("======> Regengxin   获取更新信息 UpdateInfo Error! Exception : not https");
        co_return checked;
    }
    auto info = co_await Packages::FetchUpdateInfo(mSettings.UpdateInfoTimeout);
    if (!info.Value) {
        Log::Error("======> Regengxin   获取更新信息 UpdateInfo Error! Exception : " + info.Error);
        co_return checked;
    }
    Utils::QsRSASignatureUtil::PublicKey = mSettings.PublicKey;
    if (!mSettings.PublicKey.empty() && !Utils::QsRSASignatureUtil::Verify(info.Value->Hash, info.Value->Signature)) {
        Log::Error("======> Regengxin   获取更新信息 UpdateInfo Error! Exception : not signed");
        co_return checked;
    }
    auto manifest = co_await Packages::FetchManifest(*info.Value, mSettings.ManifestTimeout);
    if (!manifest.Value) {
        Log::Error("======> Regengxin   获取热更新版本信息 Error! Exception : " + manifest.Error);
        co_return checked;
    }
    checked.Manifest = std::move(*manifest.Value);
    checked.Plan = Packages::PlanPreload(checked.Manifest);
    checked.Succeeded = checked.Plan.Matched > 0;
    if (!checked.Succeeded) {
        Log::Error("======> Regengxin 获取下载文件大小失败，没有匹配到目标 Bundle");
    }
    co_return checked;
}

Task<HotUpdateOutcome> ReGengXinSystem::Update(PackageVersionInfo pRemote, UpdateMsgType pKind) {
    const bool forced = pKind == UpdateMsgType::ForceReGengXin;
    Checked update = co_await CheckUpdate();
    for (int tries = 0; !update.Succeeded; ++tries) {
        if (forced)
            mPrompts.OnDownloadSizeFailed();
        const bool again = forced && co_await mPrompts.OfferRetry();
        if (!again || tries == mSettings.ForceUpdateMaxRetry) {
            co_return HotUpdateOutcome::CheckUpdateFailed;
        }
        update = co_await CheckUpdate();
    }
    if (update.Plan.Bytes > 0) {
        const bool wanted = co_await mPrompts.OfferDownload(update.Plan.Bytes, pKind);
        if (!wanted && !forced) {
            co_return HotUpdateOutcome::IgnoreUpdate;
        }
    }
    mPrompts.OnDownloadBegin(pKind);
    for (;;) {
        const bool downloaded = co_await Download(update);
        if (downloaded) {
            break;
        }
        if (!forced) {
            co_return HotUpdateOutcome::IgnoreUpdateOnDownloadFailed;
        }
        const bool again = co_await mPrompts.OfferRetry();
        if (!again) {
            co_return HotUpdateOutcome::RejectUpdateOnDownloadFailed;
        }
        update.Plan = Packages::PlanPreload(update.Manifest);
    }
    pRemote.IsCompletePackage = true;
    co_return mVersions.Save(std::move(pRemote)) ? HotUpdateOutcome::UpdateComplete
                                                 : HotUpdateOutcome::SaveVersionInfoFailed;
}

Task<bool> ReGengXinSystem::Download(const Checked& pUpdate) {
    if (pUpdate.Plan.Bytes > 0) {
        const std::shared_ptr<Engine::Download> download = Packages::Begin(pUpdate.Plan, mSettings.DownloadTimeout);
        while (!download->Done()) {
            mPrompts.ShowProgress(*download);
            co_await Engine::NextFrame();
        }
        if (!download->Succeeded()) {
            Log::Error("======> Regengxin  资源更新失败, 错误 : " + download->Error());
            co_return false;
        }
    }
    Packages::SetCurrent(pUpdate.Manifest);
    const bool saved = Packages::SaveCurrent();
    if (!saved) {
        Log::Error("======> Regengxin 保存热更新资源版本失败");
    }
    co_return saved;
}

}  // namespace ZelFW
