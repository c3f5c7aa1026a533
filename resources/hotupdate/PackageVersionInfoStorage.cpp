/*
 * Keeps two version records, the package's own and that of the last run, and decides from them
 * whether a start is the first, an ordinary one or an installation over something else. The
 * constructor loads both, CoverInstallCleanup removes stale manifests, and UpdateCurrent then
 * saves the record that is to hold. A second part puts downloaded content on trial: TryContent
 * counts starts in the settings, AcceptContent ends the count, and DropBadContent goes back to the
 * shipped content when the count is too high or the content was refused.
 */
#include "resources/hotupdate/PackageVersionInfoStorage.h"

#include "engine/assets/Packages.h"
#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Settings.h"
#include "framework/util/Format.h"
#include "platform/PlayerData.h"
#include "platform/SDKMgr.h"
#include "resources/hotupdate/ReGengXinSystem.h"

#include <stdexcept>

namespace fs = std::filesystem;
using Engine::Log;
using Engine::Packages;
namespace SDKMgr = Tolvar::SDKMgr;
using ZelFramework::Format;

namespace ZelFW {
namespace {

fs::path CachedFile() {
    return Engine::Folders::Get().Persistent / "LastPackageVersion.json";
}

/// The setting with the content that is not taken again.
constexpr const char* RefusedKey = "RefusedContent";
/// The content that is not yet known to work, and how many starts in a row have tried it.
constexpr const char* TriedKey = "TriedContent";
constexpr const char* TriesKey = "TriesOfContent";
/// The one with which a level's window has opened.
constexpr const char* LevelsKey = "ContentWithLevels";

/// The present content as the record of its version calls it, which is written a moment later than the manifest.
const std::string& Content() {
    return Packages::Current().Version;
}

}  // namespace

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
    // A failed check leaves a line in the log and does not stop the start; an unreadable record
    // does.
    mBuiltIn.CheckValid();
    if (IsForDevelopers) {
        mBuiltIn.GameMode = BuildPackage::GameMode::Development;
    }
    mCurrent = mBuiltIn;
    IsTestMode = mBuiltIn.IsTestMode;
    if (const auto cached = Engine::ReadFile(CachedFile())) {
        // Counts as damaged until it has been parsed and checked. An exception on the way leaves
        // the flag set and mCurrent at the package's record, and IsCoverInstall then treats the
        // start as an installation over something unknown.
        mHasCached = mIsDamaged = true;
        try {
            PackageVersionInfo last = PackageVersionInfo::Parse(Engine::WithoutChecksum(*cached).value_or(""));
            if (last.CheckValid()) {
                mCurrent = std::move(last);
                mIsDamaged = false;
            }
        } catch (const std::exception& error) {
            Log::Error(std::string("======> 读取版本缓存文件失败: ") + error.what());
        }
    }
}

bool PackageVersionInfoStorage::Save(PackageVersionInfo pRecord) {
    // These three belong to the installed package, so the values in the record handed in, from a
    // server or an older run, are overwritten.
    pRecord.NetType = mBuiltIn.NetType;
    pRecord.GameMode = mBuiltIn.GameMode;
    pRecord.IsCompressJsonAndLua = mBuiltIn.IsCompressJsonAndLua;
    const std::string text = pRecord.ToText();
    if (!Engine::WriteFile(CachedFile(), Engine::WithChecksum(text))) {
        Log::Error("======> 保存版本缓存文件失败: " + CachedFile().string());
        // mCurrent is not yet touched, so after a failed write it still holds the earlier state.
        return false;
    }
    Log::Info("======> 保存版本缓存成功\nContent:" + text);
    mCurrent = std::move(pRecord);
    mHasCached = true;
    return true;
}

bool PackageVersionInfoStorage::ClearCachedPackageVersionInfo() {
    std::error_code error;
    // A file that does not exist is no error to fs::remove, so the result is true for it too.
    // mCurrent stays as it is for this run.
    fs::remove(CachedFile(), error);
    if (error) {
        Log::Error("======> 删除版本缓存文件失败: " + error.message());
    }
    return !error;
}

bool PackageVersionInfoStorage::IsEnvironmentChanged() const {
    return mCurrent.Branch != mBuiltIn.Branch || mCurrent.NetType != mBuiltIn.NetType;
}

bool PackageVersionInfoStorage::IsCoverInstall() const {
    // Without a record of a last run there is nothing to cover, and the start is a first one.
    return mHasCached && (mIsDamaged || IsEnvironmentChanged() || mBuiltIn.CheckVersionCover(mCurrent));
}

void PackageVersionInfoStorage::CoverInstallCleanup() const {
    Log::Info("======> Regengxin  覆盖安装时 清理updateinfo.json配置 ");
    // Relies on mCurrent still being the record of the last run, so it has to come before
    // UpdateCurrent, which saves the package's record in its place.
    if (!IsCoverInstall()) {
        return;
    }
    for (const auto& [file, name] : {std::pair(Packages::SavedManifest(), "versionsPath"),
                                     {Packages::Folder() / "updateinfo.json", "updateInfoPath"}}) {
        std::error_code error;
        fs::remove(file, error);
        if (error) {
            Log::Error(Format("======> assetPack 覆盖安装时, 删除本地的 {0} 文件  失败 {1}", name, error.message()));
        }
    }
}

bool PackageVersionInfoStorage::TryContent() {
    // Bytes still to fetch for the present manifest mean that files are missing. The manifest is
    // replaced in memory alone; the saved one stays on the disk.
    if (Packages::PlanPreload(Packages::Current()).Bytes > 0) {
        Log::Warning("======> Regengxin  some of what was downloaded is missing: what ships is played");
        Packages::SetCurrent({});  // not for good: the next update brings only what is missing
    }
    if (Packages::Current().Bundles.empty()) {
        AcceptContent();
        return false;
    }
    Engine::Settings& settings = Engine::Settings::Get();
    const Engine::Settings::OneWrite together;
    // The count has to be set before TriedKey, whose old value tells whether this is the same
    // content. The first start with a content gives 1, the next one 2, and a start with other
    // content 1 again.
    settings.SetInt(TriesKey, settings.GetText(TriedKey) == Content() ? settings.GetInt(TriesKey) + 1 : 1);
    settings.SetText(TriedKey, Content());
    return true;
}

void PackageVersionInfoStorage::AcceptContent() {
    // The count itself may stay, since TryContent starts again at 1 when TriedKey names something
    // else.
    Engine::Settings::Get().SetText(TriedKey, "");
}

bool PackageVersionInfoStorage::HasLevels() {
    return Engine::Settings::Get().GetText(LevelsKey) == Content();
}

void PackageVersionInfoStorage::AcceptLevels() {
    Engine::Settings::Get().SetText(LevelsKey, Content());
}

void PackageVersionInfoStorage::RefuseContent(const std::string& pVersion) {
    if (!pVersion.empty()) {  // what ships has none, and is always there
        // One version is remembered; a later refusal takes its place.
        Engine::Settings::Get().SetText(RefusedKey, pVersion);
    }
}

void PackageVersionInfoStorage::DropBadContent() {
    const Engine::Settings& settings = Engine::Settings::Get();
    const int mostTries = HasLevels() ? 10 : 3;  // what has worked is rarely to blame
    // With the limit of 3, content that was noted for three starts in a row without AcceptContent
    // is refused here.
    if (settings.GetText(TriedKey) == Content() && settings.GetInt(TriesKey) >= mostTries) {
        RefuseContent(Content());
    }
    // Holds for content refused just above and for content refused in an earlier run. Record,
    // saved manifest and manifest in memory go together, or the record would name content that is
    // not played. If the file cannot be removed, the refusal in the settings remains for the next
    // call.
    if (!Content().empty() && settings.GetText(RefusedKey) == Content()) {
        Save(mBuiltIn);
        std::error_code ignored;
        fs::remove(Packages::SavedManifest(), ignored);
        Packages::SetCurrent({});
    }
}

bool PackageVersionInfoStorage::IsRefused(const PackageVersionInfo& pOffer) const {
    return Engine::Settings::Get().GetText(RefusedKey) == pOffer.GetFullVersionString();
}

Engine::Task<bool> PackageVersionInfoStorage::UpdateCurrent(HotUpdatePrompts& pPrompts) {
    // The package alone says whose saves these are: those of another server would mix with them. What the last run has
    // left tells of content, and comes from a server.
    while (!Tolvar::PlayerData::Change(mBuiltIn.Branch + "-" + std::to_string(mBuiltIn.NetType))) {
        co_await pPrompts.StorageFull();
    }
    if (!mHasCached) {
        Save(mBuiltIn);
        Log::Info("======> Regengxin  首次安装  PackageVersionInfo");
        SDKMgr::EventRecordAmpAndIAS({"FirstInstall"});
        co_return true;
    }
    Log::Info("======> Regengxin  非首次安装  PackageVersionInfo");
    if (!IsCoverInstall()) {
        // Saved again although the content is unchanged, because Save puts in the server and
        // formats of the present package.
        Save(mCurrent);
        co_return false;
    }
    if (IsEnvironmentChanged()) {
        // Has to be logged before Save, which replaces mCurrent and with it the old values. A
        // changed branch hides a changed server in the log.
        if (mCurrent.Branch != mBuiltIn.Branch) {
            Log::Info("======> Regengxin  Branch 不一致, Last = " + mCurrent.Branch + ", Local = " + mBuiltIn.Branch);
        } else {
            Log::Info("======> Regengxin  NetType 不一致, Last = " + std::to_string(mCurrent.NetType) +
                      ", Local = " + std::to_string(mBuiltIn.NetType));
        }
        Log::Info("======> Regengxin  环境变更覆盖安装  PackageVersionInfo");
    } else {
        Log::Info("======> Regengxin  覆盖安装  PackageVersionInfo");
    }
    // From here on the package's record is the current one, so Run compares the published version
    // with what the package brought.
    Save(mBuiltIn);
    SDKMgr::EventRecordAmpAndIAS({"CoverInstall"});
    co_return false;
}

}  // namespace ZelFW
