/*
 * Brings the content up to date at a start. Run settles the local record, asks the version service
 * for the published one, sets the download address and turns the comparison of both into a kind of
 * update. Update then gets the size through CheckUpdate, asks the player, downloads, and saves
 * first the manifest and then the record. mUpdateInfo and mManifest live on between tries, and
 * Download relies on the manifest that CheckUpdate has left there. HotUpdateSettings supplies the
 * servers, keys and time limits for this.
 */
#include "resources/hotupdate/ReGengXinSystem.h"

#include "engine/assets/Assets.h"
#include "engine/core/Clock.h"
#include "engine/core/Data.h"
#include "engine/core/Digest.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/NamedEnum.h"
#include "engine/net/Http.h"
#include "framework/util/Format.h"
#include "framework/util/QsRSASignatureUtil.h"
#include "platform/SDKMgr.h"
#include "platform/Services.h"
#include "resources/hotupdate/AssetPackManager.h"

#include <nlohmann/json.hpp>

using Engine::Packages;
namespace SDKMgr = Tolvar::SDKMgr;
using Engine::Task;
using ZelFramework::Format;
using ZelFW::BuildPackage::GameMode;

namespace ZelFW {
namespace {

constexpr const char* Platform = "Android";

void Say(const std::string& pText) {
    Engine::Log::Info("======> Regengxin  " + pText);
}
void SayError(const std::string& pText) {
    Engine::Log::Error("======> Regengxin  " + pText);
}

/// Tells the log how long something takes, and the analytics when it begins and ends.
class Step {
public:
    // There is no destructor to end a step, so whoever makes one has to call End, or the analytics
    // see a beginning without an end.
    Step(std::string pName, std::string pEvent) : mName(std::move(pName)), mEvent(std::move(pEvent)) {
        Say(mName + " Start ");
        SDKMgr::EventRecordAmpAndIAS({mEvent});
    }
    void End() const {
        // Means that the wait is over, not that it went well: CheckUpdate calls End before it
        // looks at the result.
        SDKMgr::EventRecordAmpAndIAS({mEvent + "Complete"});
        Say(Format("{0} End Time = {1}", mName, Engine::Clock::Time() - mBegin));
    }

private:
    const std::string mName, mEvent;
    const double mBegin = Engine::Clock::Time();
};

/// Where the content comes from, for the log.
std::string Addresses() {
    return " download url : " + Packages::DownloadUrl + ", update url : " + Packages::DownloadUrl + "/updateinfo.json";
}

/// "1024k", "1M"
std::string SizeToString(int64_t pBytes) {
    // Both divisions drop the remainder: 1048576 bytes are 1024 KB and still read "1024k", while
    // 1572864 bytes are 1536 KB and read "1M".
    const auto kilobytes = static_cast<int64_t>(static_cast<float>(pBytes) / 1024);
    return kilobytes <= 1024 ? std::to_string(kilobytes) + "k" : std::to_string(kilobytes / 1024) + "M";
}

/// Waits for the end; content that was published damaged is refused then.
Task<> Finish(std::shared_ptr<Engine::Download> pDownload, std::string pVersion) {
    // The parameters are copies because Download may leave this task running after it has returned
    // itself. The lambda refers to those copies, which live as long as the task.
    const std::function<bool()> isDone = [&] { return pDownload->Done(); };
    co_await Engine::Until(isDone);
    if (pDownload->IsUseless()) {
        PackageVersionInfoStorage::RefuseContent(pVersion);
    }
}

// Applies to release packages; in development another scheme is accepted. The comparison is exact,
// so the scheme has to be in lower case.
bool HasUnsafeAddress(const PackageVersionInfo& pPackage, std::string_view pAddress) {
    return pPackage.GameMode == GameMode::Release && !pAddress.starts_with("https://");
}

}  // namespace

void HotUpdateSettings::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Servers, StorePage, Md5Salt, PublicKey, TokenHosts, VersionTimeout, UpdateInfoTimeout, ManifestTimeout,
                DownloadTimeout, LongestWait, ForceUpdateMaxRetry, GroupProbes);
    pFields.Check(ForceUpdateMaxRetry >= 0, "ForceUpdateMaxRetry must not be below 0");
    // GetVersionUrl appends its path directly to the address and adds no slash of its own.
    pFields.Check(std::ranges::all_of(Servers, [](const auto& pServer) { return pServer.second.ends_with('/'); }),
                  "a server's address must end with \"/\"");
}

HotUpdateSettings HotUpdateSettings::Load() {
    const auto read = [](const char* pAddress) {
        return Engine::DataFile(Engine::LoadAsset(pAddress).value_or("{}"), pAddress).Root().As<HotUpdateSettings>();
    };
    // An error in this file reaches the caller. One in the second file is logged below and costs
    // no more than the probes it would have added.
    HotUpdateSettings settings = read("@HotUpdate.json");
    try {
        auto probes = read("HotUpdate.json").GroupProbes;
        // merge moves over just the names that probes does not have yet, so where both files name
        // a group, the entry of HotUpdate.json wins.
        probes.merge(settings.GroupProbes);
        settings.GroupProbes = std::move(probes);
    } catch (const std::exception& error) {
        SayError(error.what());
    }
    if (const std::string& other = Tolvar::Services::Get().VersionUrl; !other.empty()) {
        // Replaces the address of every server. Describe has made its checks by then, so this
        // address has to bring its closing slash itself.
        std::ranges::fill(settings.Servers | std::views::values, other);
    }
    return settings;
}

std::string HotUpdateSettings::GetVersionKey(const std::string& pTime) const {
    // The time has to be the same text that the request carries as "time", which is why
    // GetVersionUrl makes it once and uses it for both.
    return Engine::Md5(pTime + Md5Salt);
}

std::string HotUpdateSettings::GetNetServiceBaseUrl(int pNetType) const {
    const auto server = Servers.find(std::to_string(pNetType));
    // An unknown server gives an empty address, which the two methods below accept.
    return server == Servers.end() ? "" : server->second;
}

std::string HotUpdateSettings::GetNetServerUrl(int pNetType) const {
    const std::string url = GetNetServiceBaseUrl(pNetType);
    // Cuts off the last part with its slash: "h/api/" loses the 4 characters of "api/" and leaves
    // "h/". The std::min keeps the length from wrapping below zero when the address is empty.
    return url.substr(0, url.size() - std::min(GetNetServicePrefix(pNetType).size() + 1, url.size()));
}

std::string HotUpdateSettings::GetNetServicePrefix(int pNetType) const {
    const std::string url = GetNetServiceBaseUrl(pNetType);
    // "h/api/" becomes "h/api" here and "api" in the next line. When nothing but slashes is found,
    // npos + 1 is 0 and the result is empty; the same sum makes an address without a slash count
    // as a whole.
    const std::string whole = url.substr(0, url.find_last_not_of('/') + 1);
    return whole.substr(whole.rfind('/') + 1);
}

// ---- The network and the version service

Task<Engine::Reachability> ReGengXinSystem::GetNetStatusAsync(float pTimeout, float pStep) {
    // Looks before each wait but not after the last one: with a timeout of 3 and a step of 1 it
    // looks after 0, 1 and 2 seconds and gives up at 3. pStep has to be above 0, or the loop would
    // not end without a network.
    for (; pTimeout > 0; pTimeout -= pStep) {
        if (Engine::Device::Get().Network != Engine::Reachability::None) {
            co_return Engine::Device::Get().Network;
        }
        co_await Engine::Seconds(pStep);
    }
    co_return Engine::Reachability::None;
}

std::string ReGengXinSystem::GetVersionUrl(int64_t pTime) const {
    const PackageVersionInfo& last = mVersions.Current();
    const std::string time = std::to_string(pTime);
    // Key and time stand last in the query because FetchRemoteVersion cuts the address at "&key="
    // to get the part for the log. Whatever is added after them would be missing there.
    return mSettings.GetNetServiceBaseUrl(last.IsReleaseServer ? 2 : 0) + "upgrade/getVersion?" +
           Engine::Http::Query({{"branch", last.Branch},
                                {"version", last.Version},
                                {"isTestMode", last.IsTestMode || mPrompts.IsDeveloperDevice() ? "True" : "False"},
                                {"key", mSettings.GetVersionKey(time)},
                                {"time", time}});
}

Task<std::optional<PackageVersionInfo>> ReGengXinSystem::FetchRemoteVersion() {
    // A copy, so that the answer is completed from the same state that the question was built
    // from, even if the record changes during the wait.
    const PackageVersionInfo last = mVersions.Current();
    Engine::HttpRequest request;
    request.Url = GetVersionUrl(Engine::Clock::UtcSeconds());
    request.Timeout = mSettings.VersionTimeout;
    const std::string asked = request.Url.substr(0, request.Url.find("&key="));  // the rest is signed, not for logs
    const auto fail = [&asked](const std::string& pWhy) {
        Engine::Log::Error("GetRemotePackageVersionInfo error! requestUrl : " + asked + ", " + pWhy);
    };
    if (HasUnsafeAddress(last, asked)) {
        fail("not https");
        co_return std::nullopt;
    }
    Say("请求远端版本信息 url = " + asked);
    const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(request));
    if (!response.Succeeded()) {
        fail("request error : " + response.Error);
        co_return std::nullopt;
    }
    Say("远端版本信息 content  : " + response.Body);
    try {
        const nlohmann::json reply = Engine::ReadJson(response.Body);
        if (!reply.is_object() || !reply.contains("data") || reply["data"].is_null()) {
            Say("远端版本信息 error! ServerReplyInfo is null, requestUrl : " + asked);
            co_return std::nullopt;
        }
        // Patching an empty object drops the null fields, so value() finds them missing and uses
        // its default, where a null would make it throw. Data that is not an object, or a field of
        // the wrong type, throws and ends in the catch below.
        auto data = nlohmann::json::object();
        data.merge_patch(reply["data"]);  // leaves out what is null
        // Test mode needs both the present record and the service; a reply that does not mention
        // it switches it off.
        mVersions.IsTestMode = last.IsTestMode && data.value("isTestMode", false);
        // What the reply does not carry, such as NetType and GameMode, comes from the present
        // record.
        PackageVersionInfo remote = last;
        remote.Branch = data.value("branch", last.Branch);
        remote.Version = data.value("version", "");
        remote.NewVersion = data.value("newVersion", 0);
        remote.ReGengXinVersion = data.value("reGengXinVersion", "");
        remote.RemoteAssetsHost = data.value("remoteHost", "");
        remote.RemoteReGengXinRootPath = data.value("remoteRootPath", "");
        remote.UpdateType = data.value("updateType", BuildPackage::ReGengXinType::ForceReGengXin);
        remote.CanSdkInit = 1;
        co_return remote;
    } catch (const std::exception& error) {
        fail(std::string("exception : ") + error.what());
    }
    co_return std::nullopt;
}

// ---- The flow

void ReGengXinSystem::URLRedirect(const PackageVersionInfo& pVersion) {
    // The address is shared by whatever downloads through Packages, so it has to be set before
    // CheckUpdate, which also tests it for https.
    Packages::DownloadUrl = pVersion.GetRemoteAssetsRootPath(Platform);
    Say("下载地址重定向 当前资源ReGengXin下载地址 =  " + Packages::DownloadUrl);
}

Task<HotUpdateOutcome> ReGengXinSystem::Run() {
    if (mPrompts.IsStorageLow()) {
        Say("存储空间不足，弹窗提示用户");
        co_await mPrompts.StorageLow();
    }
    const bool firstInstall = co_await mVersions.UpdateCurrent(mPrompts);
    // Read after UpdateCurrent, which may have put the package's record in place of the last
    // run's.
    const PackageVersionInfo last = mVersions.Current();
    const double begin = Engine::Clock::Time();
    Say("获取远端版本信息 Start ");
    SDKMgr::EventRecordAmpAndIAS({"GetRemoteVersionInfo"});
    Task<> verified = Packages::Verify();
    const std::optional<PackageVersionInfo> remote = co_await FetchRemoteVersion();
    // Has to be over before PlanPreload below judges which files are there. It is awaited ahead of
    // the first way out, so it is finished without an answer from the service, too.
    co_await verified;
    Say(Format("获取远端版本信息 End Time = {0}", Engine::Clock::Time() - begin));
    // Done before the first way out, so that an address is in force even when the service did not
    // answer. The last record's address is also kept when the published version is lower or cannot
    // be compared.
    URLRedirect(!remote || remote->CheckUseUrl(last) ? last : *remote);
    if (!remote) {
        co_return HotUpdateOutcome::NoExistValidVersionInfo;
    }
    SDKMgr::EventRecordAmpAndIAS({"GetRemoteVersionInfoSuccess"});
    mPrompts.AllowAnalytics(remote->CanSdkInit == 1);

    // Content that was lost or damaged on the device comes again: only what the package brought is here then.
    const Engine::DownloadPlan content = Packages::PlanPreload(Packages::Current());
    // The last run must have had something newer than the package; otherwise there was no download
    // to lose. No match at all counts as lost just like files that still have to be fetched.
    const bool lost = last.CheckVersionCover(mVersions.BuiltIn()) && (content.Matched == 0 || content.Bytes > 0);
    // Content that could not start counts as here, so it is not wanted.
    const PackageVersionInfo& here = mVersions.IsRefused(*remote) ? *remote : lost ? mVersions.BuiltIn() : last;
    // A refused offer is compared with itself, so its content is not newer, yet its NewVersion can
    // still announce a new package. Lost content is compared with the package's record, which
    // makes the same content count as new again.
    UpdateMsgType kind = remote->CheckNeedUpdate(here);
    mPrompts.OnUpdateType(kind);
    Say(Format(" 热更新类型 : {0} 分支  = {1}  版本号  = {2}  ReGengXin版本 = {3}", Engine::NameOf(kind),
               remote->Branch, remote->Version, remote->ReGengXinVersion));
    // A forced content update and both kinds of new package stay in force even on a first
    // installation.
    if (firstInstall && (kind == UpdateMsgType::NeedReGengXin || kind == UpdateMsgType::CanSkipReGengXin)) {
        // A fresh package is good to play with at once.
        Say("首次安装, 提示热更新/可跳过式热更新, 都会被重置为无热更新");
        kind = UpdateMsgType::NoUpdate;
    }
    if (kind == UpdateMsgType::ForceBigUpdate || kind == UpdateMsgType::NeedBigUpdate) {
        const bool toStore = co_await mPrompts.OfferBigUpdate(kind);
        if (toStore) {
            co_return HotUpdateOutcome::BigUpdate;
        }
        // Declining a demanded package ends the flow; declining an offered one leaves the question
        // of new content for the same package.
        if (kind == UpdateMsgType::ForceBigUpdate) {
            co_return HotUpdateOutcome::RejectUpdate;
        }
        // This check does not look at UpdateType, so the content comes as NeedReGengXin and the
        // player may decline it, even if it was published as forced.
        kind = remote->CheckNeedReGengXin(here);
        if (kind == UpdateMsgType::NoUpdate) {
            co_return HotUpdateOutcome::IgnoreUpdate;
        }
    }
    if (kind == UpdateMsgType::NoUpdate) {
        Say(Format("没有热更新 Time = {0}", Engine::Clock::Time()));
        co_return HotUpdateOutcome::NoUpdate;
    }
    co_return co_await Update(*remote, kind);
}

Task<std::optional<Engine::DownloadPlan>> ReGengXinSystem::CheckUpdate() {
    if (HasUnsafeAddress(mVersions.Current(), Packages::DownloadUrl)) {
        SayError(" 获取更新信息 UpdateInfo Error! Exception : not https");
        co_return std::nullopt;
    }
    // Update info and manifest are kept between calls, so a retry fetches just what is still
    // lacking.
    if (!mUpdateInfo) {
        const Step step(" 获取更新信息", "GetUpdateInfo");
        Say(Format(" 获取更新信息 设置超时时间= {0}", mSettings.UpdateInfoTimeout));
        auto info = co_await Packages::FetchUpdateInfo(mSettings.UpdateInfoTimeout);
        step.End();
        // Not the game's own key, whose private half every copy of the game has.
        const std::string& key = mSettings.PublicKey;
        if (info.Value && !key.empty() &&
            !Utils::QsRSASignatureUtil::Verify(info.Value->Hash, info.Value->Signature, key)) {
            // Turned into an ordinary error, so it leaves by the same way as a failed request and
            // is not kept in mUpdateInfo.
            info = {{}, "not signed"};
        }
        if (!info.Value) {
            SayError(" 获取更新信息 UpdateInfo Error! Exception : " + info.Error);
            co_return std::nullopt;
        }
        mUpdateInfo = std::move(info.Value);
    }
    if (!mManifest) {
        const Step step(" 获取热更新版本信息", "GetReGengXinVersionInfo");
        Say(Format(" 获取热更新版本信息 设置超时时间= {0}", mSettings.ManifestTimeout));
        auto manifest = co_await Packages::FetchManifest(*mUpdateInfo, mSettings.ManifestTimeout);
        step.End();
        if (!manifest.Value) {
            SayError(" 获取热更新版本信息 Error! Exception : " + manifest.Error);
            mUpdateInfo.reset();  // perhaps a newer one has been published in between
            co_return std::nullopt;
        }
        mManifest = std::move(manifest.Value);
    }
    co_await Packages::Verify(*mManifest);  // an earlier download may have brought some of it
    const Step step(" 获取热更新所有下载文件大小", "GetReGengXinDownloadSize");
    Engine::DownloadPlan plan = Packages::PlanPreload(*mManifest);
    step.End();
    // No match is a failure, and both parts are dropped so that a retry starts from the beginning.
    // A match with 0 bytes is a success: the files are there and the version still has to be
    // recorded.
    if (plan.Matched == 0) {
        SayError("获取下载文件大小失败，没有匹配到目标 Bundle");
        mUpdateInfo.reset();
        mManifest.reset();
        co_return std::nullopt;
    }
    Say(plan.Bytes > 0 ? "获取下载文件大小  GetDownloadSize  =  " + SizeToString(plan.Bytes)
                       : "获取下载文件大小为 0，目标资源均已存在，继续同步版本信息");
    co_return plan;
}

Task<HotUpdateOutcome> ReGengXinSystem::Update(PackageVersionInfo pRemote, UpdateMsgType pKind) {
    const bool forced = pKind == UpdateMsgType::ForceReGengXin;
    Say(Addresses());
    Say("[总]获取热更新资源大小 Start ");
    const double begin = Engine::Clock::Time();
    std::optional<Engine::DownloadPlan> plan = co_await CheckUpdate();
    Say(Format("[总]获取热更新资源大小 End Time = {0} isCheckUpdateSuccess = {1}", Engine::Clock::Time() - begin,
               plan.has_value()));
    if (!plan && forced) {
        mPrompts.OnDownloadSizeFailed();
    }
    // With ForceUpdateMaxRetry at 3 there are up to three more checks after the first. The player
    // is asked a fourth time, and a yes then, with tries at 3, ends the loop as well. An update
    // that is not forced leaves on the first pass without a question.
    for (int tries = 0; !plan; ++tries) {
        const bool again = forced && co_await mPrompts.OfferRetry();
        if (!again || tries == mSettings.ForceUpdateMaxRetry) {
            Say(again ? Format("获取热更新资源大小连续重试超过上限({0})，还原URL并进入游戏", tries)
                : forced ? "获取热更新资源大小出错,用户拒绝重试,还原URL" + Addresses()
                         : "获取热更新资源大小出错,还原URL" + Addresses());
            co_return HotUpdateOutcome::CheckUpdateFailed;
        }
        const Step step("重试获取热更新资源大小完成", "RetryReGengXin");
        plan = co_await CheckUpdate();
        step.End();
    }
    if (plan->Bytes == 0) {
        Say("目标资源均已存在，跳过下载确认并同步版本信息");
    } else {
        if (pKind != UpdateMsgType::NeedReGengXin) {
            Say(forced ? "强制热更新" : "可以跳过热更新");
        }
        // The answer counts only for an update that is not forced; a forced one goes on to the
        // download either way.
        const bool wanted = co_await mPrompts.OfferDownload(plan->Bytes, pKind);
        if (!wanted && !forced) {
            co_return HotUpdateOutcome::IgnoreUpdate;
        }
    }
    mManifest->Version = pRemote.GetFullVersionString();
    for (;;) {
        mPrompts.OnDownloadBegin(pKind);
        // Planned anew for each try, since an earlier one may have brought some of the files.
        const bool downloaded = co_await Download(Packages::PlanPreload(*mManifest), forced);
        if (downloaded) {
            break;
        }
        Say("下载失败（下载超时）");
        // Download may just have refused this content as useless, and another try would fetch the
        // same again. Otherwise the loop goes on as long as the player agrees; ForceUpdateMaxRetry
        // does not apply here.
        if (!forced || mVersions.IsRefused(pRemote)) {
            co_return HotUpdateOutcome::IgnoreUpdateOnDownloadFailed;
        }
        const bool again = co_await mPrompts.OfferRetry();
        if (!again) {
            co_return HotUpdateOutcome::RejectUpdateOnDownloadFailed;
        }
    }
    Say("资源下载完毕");
    pRemote.IsCompletePackage = true;
    pRemote.NewVersion = 0;  // each start asks anew whether there is a new package
    // Comes after the manifest has been saved, so a failure leaves new content with the older
    // record. A later start then sees the update as due, and with the files present it has little
    // more to do than write the record.
    if (!mVersions.Save(pRemote)) {
        SayError("保存包版本信息失败, ReGengXinVersion = " + pRemote.ReGengXinVersion);
        co_return HotUpdateOutcome::SaveVersionInfoFailed;
    }
    // Left to the end, when manifest and record both name the new content and the earlier files
    // are no longer needed for going back.
    co_await Packages::RemoveObsolete();
    co_return HotUpdateOutcome::UpdateComplete;
}

Task<bool> ReGengXinSystem::Download(Engine::DownloadPlan pPlan, bool pForced) {
    const double begin = Engine::Clock::Time(), patience = Engine::Clock::RealTime() + mSettings.LongestWait;
    Say(Format("开始更新资源 Start Time = {0}", begin));
    // Nothing is deleted here to make room, unlike in ContentGroups. The player gets the prompt,
    // and the false leads a forced update to OfferRetry.
    if (pPlan.Bytes > 0 && !assetpack::HasRoom(pPlan.Bytes)) {
        SayError("存储空间不足，弹窗提示用户");
        co_await mPrompts.StorageLow();
        co_return false;
    }
    if (pPlan.Bytes > 0) {
        Say("ReGengXin资源总大小 : " + SizeToString(pPlan.Bytes));
        const std::shared_ptr<Engine::Download> download = Packages::Begin(pPlan, mSettings.DownloadTimeout);
        while (!download->Done()) {
            // Giving up does not stop the download: Finish waits for it on its own and can still
            // refuse the content. A forced update has no such limit and waits until the download
            // is done.
            if (!pForced && Engine::Clock::RealTime() > patience) {
                Engine::Forget(Finish(download, mManifest->Version));
                co_return false;
            }
            mPrompts.ShowProgress(*download);
            co_await Engine::NextFrame();
        }
        if (!download->Succeeded()) {
            SayError(Format("资源更新失败, 耗时 : {0} 错误 : {1}", Engine::Clock::Time() - begin, download->Error()));
            // The download is done, so there is no real wait here. Any refusal has to be noted
            // before Update asks IsRefused.
            co_await Finish(download, mManifest->Version);
            co_return false;
        }
    } else {
        Say("热更新资源已全部存在，跳过文件下载");
    }
    // Reached with nothing to fetch as well, because the manifest can be new while its files are
    // already there. SetCurrent has to come first, since SaveCurrent writes the manifest that is
    // current.
    Packages::SetCurrent(*mManifest);
    if (!Packages::SaveCurrent()) {
        SayError("保存热更新资源版本失败");
        co_return false;
    }
    Say("保存热更新资源版本成功, Path = " + Packages::SavedManifest().string());
    Say(Format("资源更新完毕, 耗时 : {0}", Engine::Clock::Time() - begin));
    co_return true;
}

}  // namespace ZelFW
