/*
 * Downloads named groups of assets one at a time, keeps the progress of each, and deletes groups
 * to free storage. Download puts a group at 0, waits until mBusy is free and hands over to Fetch,
 * which makes room, follows the transfer and has CheckSubpackage try the result. mProgress ties
 * these together: from 0 to below 1 a group is queued or running, at 1 it is usable, and with a
 * negative value or no entry it is not available. MakeRoom can give up only lands named through
 * AddDownloadQuarnDic, and spares the two set by OnSetCurrentLandId.
 */
#include "resources/hotupdate/AssetPackManager.h"

#include "engine/assets/Packages.h"
#include "engine/core/AtEnd.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "framework/util/Format.h"
#include "platform/SDKMgr.h"
#include "resources/IResService.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

using Engine::Log;
using Engine::Packages;
using ZelFramework::Core::ZelDriver;
namespace SDKMgr = Tolvar::SDKMgr;
using Engine::Task;
using ZelFramework::Format;

namespace assetpack {
namespace {

/// Negative when unknown.
int64_t FreeBytes() {
    const auto& free = Engine::Device::Get().FreeStorageKb;
    return free ? free() * 1024 : -1;
}

Engine::DownloadPlan Plan(std::span<const std::string> pGroups) {
    return Packages::PlanGroups(Packages::Current(), pGroups);
}

}  // namespace

AssetPackManager& AssetPackManager::Instance() {
    static AssetPackManager sInstance;
    return sInstance;
}

// ---- What is here

int64_t AssetPackManager::GetDownloadSize(const std::vector<std::string>& pGroups) {
    // One unknown group makes the whole sum 0, the same answer as for groups that are all here.
    // Whoever gets 0 needs CheckSubpackage to tell the two apart.
    return std::ranges::all_of(pGroups, &Packages::HasGroup) ? Plan(pGroups).Bytes : 0;
}

bool AssetPackManager::CheckSubpackage(const std::string& pGroup) const {
    if (!Packages::HasGroup(pGroup)) {
        Log::Error("======> Subpackage assetpacks 要上天是吧, 分包资源名又配置错了!!!!  SubpackageNames = " + pGroup);
        return false;
    }
    // A group without a probe passes as soon as the packages know it. With one, its template is
    // instantiated and released at once, and only whether an object came counts.
    const auto probe = Probes.find(pGroup);
    if (probe == Probes.end()) {
        return true;
    }
    auto& resources = *ZelDriver::GlobalResSvc;
    Engine::SceneObject* alive = resources.Instantiate(probe->second);
    resources.ReleaseInstance(alive);
    return alive;
}

void AssetPackManager::SetDownloadGroups(const std::vector<std::string>& pGroups) {
    for (const std::string& group : pGroups) {
        if (const int64_t size = GetDownloadSize({group}); size == 0) {
            Log::Info("======> Subpackage assetpacks   已存在资源组   " + group);
            mProgress[group] = CheckSubpackage(group) ? 1 : Unusable;
        } else {
            Log::Info("======> Subpackage assetpacks   资源组 =   " + group + "资源大小 " +
                      ToDownloadSizeString(static_cast<double>(size), true, true) + "  time " +
                      Format("{0}", Engine::Clock::Time()));
            // The group needs bytes again, so a record of 1 is out of date. Running downloads and
            // failures keep theirs.
            if (IsDownloaded(group)) {
                mProgress.erase(group);
            }
        }
    }
}

bool AssetPackManager::IsDownloading(const std::string& pGroup) const {
    const float progress = GetDownloadProgress(pGroup);
    return progress >= 0 && progress < 1;
}

float AssetPackManager::GetDownloadProgress(const std::string& pGroup) const {
    const auto at = mProgress.find(pGroup);
    return at == mProgress.end() ? Failed : at->second;
}

// The first negative entry in list order is the answer for the whole list. Groups without an entry
// add nothing but still count in the divisor: 1, 0.5 and an unrecorded one give 1.5 / 3 = 0.5.
float AssetPackManager::GetDownloadProgress(std::span<const std::string> pGroups) const {
    float sum = 0;
    int known = 0;
    for (const std::string& group : pGroups) {
        const auto at = mProgress.find(group);
        if (at == mProgress.end()) {
            continue;
        }
        if (at->second < 0) {
            return at->second;
        }
        sum += at->second;
        ++known;
    }
    return known ? sum / static_cast<float>(pGroups.size()) : 0;
}

// ---- Downloads

Task<bool> AssetPackManager::Download(std::string pGroup) {
    if (IsDownloading(pGroup)) {
        const auto over = [&] { return !IsDownloading(pGroup); };
        co_await Engine::Until(over);
    } else if (!IsDownloaded(pGroup)) {
        // Set before the first wait, so that a second caller for this group finds it on its way
        // and joins instead of starting another.
        mProgress[pGroup] = 0;
        bool hasTurn = false;
        // Runs on each way out of this block, also by an exception. It frees mBusy only if this
        // download had taken it, and turns a progress left between 0 and 1 into Failed, or those
        // who wait for the group would wait on.
        const Engine::AtEnd next([&] {
            mBusy = mBusy && !hasTurn;
            if (IsDownloading(pGroup)) {
                mProgress[pGroup] = Failed;
            }
        });
        // The exchange yields the old value: false means the slot was free and is now taken by
        // this download, true leaves it with its holder.
        const auto take = [&] { return hasTurn = !std::exchange(mBusy, true); };
        if (!take()) {
            Log::Info("======> [Subpackage] assetpacks 已有 Group 在下载, group = " + pGroup + " 进入排队等待...");
            co_await Engine::Until(take);
        }
        const float progress = co_await Fetch(pGroup);
        mProgress[pGroup] = progress;
        Log::Info(Format("======> Subpackage assetpacks set 资源组 =   {0}  progress = {1}", pGroup, progress));
    }
    co_return IsDownloaded(pGroup);
}

// pGroup is a reference held across waits, so the caller must keep the string until the task is
// done, as Download does.
Task<float> AssetPackManager::Fetch(const std::string& pGroup) {
    const Engine::DownloadPlan plan = Plan(std::span(&pGroup, 1));
    if (plan.Bytes > 0) {
        if (!MakeRoom(pGroup, plan.Bytes)) {
            Log::Error(Format("======> [Subpackage] 释放海岛后仍不足，取消下载。group={0} need={1}KB available={2}KB",
                              pGroup, plan.Bytes / 1024, FreeBytes() / 1024));
            // From here on DownloadAll refuses at once, since no method clears the flag. Download
            // by itself still tries.
            mIsDownloadBlocked = true;
            co_return Unusable;
        }
        Log::Info("======> Subpackage assetpacks 下载资源包 group =  " + pGroup + " ");
        const std::shared_ptr<Engine::Download> download = Packages::Begin(plan, DownloadTimeout);
        while (!download->Done()) {
            co_await Engine::NextFrame();
            // Held below 1, since IsDownloaded would otherwise say yes before CheckSubpackage has
            // tried the group.
            mProgress[pGroup] = std::min(download->Progress(), 0.9f);
        }
        if (!download->Succeeded()) {
            Log::Error("======> assetPacks 资源包 group =  " + pGroup + "  资源下载失败 " + download->Error());
            co_return download->IsUseless() ? Unusable : Failed;
        }
    }
    const bool usable = CheckSubpackage(pGroup);
    Log::Info(Format(plan.Bytes > 0 ? "======> assetPacks 资源包 group =  {0}  资源下载成功 varIsExist = {1}"
                                    : "======> Subpackage assetpacks 资源包 group =  {0}  已下载完成, 不用再尝试下载 "
                                      "varIsExist = {1}",
                     pGroup, usable));
    co_return usable ? 1.f : Unusable;
}

bool AssetPackManager::MakeRoom(const std::string& pGroup, int64_t pBytes) {
    // Rounded up for the log, 1025 bytes being 2 KB; the decisions below compare bytes.
    const int64_t need = (pBytes + 1023) / 1024;
    Log::Info(Format("======> [Subpackage] assetpacks Download 下载资源包 group = {0} 包体大小 = {1}KB 空间 = {2}KB",
                     pGroup, need, FreeBytes() / 1024));
    if (HasRoom(pBytes)) {
        return true;
    }
    Log::Info(Format(
        "======> [Subpackage] assetpacks 可用空间不足，先清理本地日志 group = {0} need = {1}KB available = {2}KB",
        pGroup, need, FreeBytes() / 1024));
    ZelFramework::LogConfig::DeleteLocalLogs();
    if (!HasRoom(pBytes)) {
        Log::Info(
            Format("======> [Subpackage] assetpacks 清理日志后仍不足，开始按海岛释放资源 need = {0}KB "
                   "available = {1}KB 当前海岛 = {2} 最新解锁海岛={3}",
                   need, FreeBytes() / 1024, mKeptLands[0], mKeptLands[1]));
    }
    // Lands go in ascending order of their numbers, group by group, and room is checked before
    // each removal so that it stops as soon as there is enough. A removal changes mProgress, not
    // the mLands walked here.
    for (const auto& [land, groups] : mLands) {
        for (const std::string& group : groups) {
            if (HasRoom(pBytes)) {
                return true;
            }
            if (std::ranges::find(mKeptLands, land) == mKeptLands.end() && IsDownloaded(group)) {
                Log::Info(
                    Format("======> [Subpackage] assetpacks  释放海岛资源：quarn = {0} group = {1}", land, group));
                if (RemoveAssetsByGroup({group}) == 0) {
                    Log::Info("======> [Subpackage] assetpacks  删除失败：group = " + group +
                              " err = other groups need its bundles");
                }
            }
        }
    }
    return HasRoom(pBytes);
}

Task<bool> AssetPackManager::DownloadAll(std::vector<std::string> pGroups) {
    if (mIsDownloadBlocked) {
        co_return false;
    }
    bool all = true;
    for (const std::string& group : pGroups) {
        // Awaited on its own line: inside the && a first failure would keep the remaining groups
        // from being tried.
        const bool usable = co_await Download(group);
        all = all && usable;
    }
    co_return all;
}

int AssetPackManager::RemoveAssetsByGroup(const std::vector<std::string>& pGroups) {
    std::string names;
    for (const std::string& group : pGroups) {
        names.append(names.empty() ? "" : ",").append(group);
    }
    Log::Info("======>  [Subpackage] assetpacks 清除 资源包 " + names + " ");
    SDKMgr::EventRecord({"DeleteAssetBundle", {{"groupName", names}}});
    const int removed = Packages::RemoveGroups(pGroups);
    // A group whose bundles all belong to others, too, is still here.
    std::erase_if(mProgress, [&](const auto& pGroup) {
        // Only groups that now have bytes to fetch lose their entry; one that still needs none
        // keeps its progress.
        return std::ranges::count(pGroups, pGroup.first) > 0 && GetDownloadSize({pGroup.first}) > 0;
    });
    if (removed > 0) {
        SDKMgr::EventRecord({"DeleteAssetBundleSuccess", {{"groupName", names}}});
    }
    return removed;
}

bool HasRoom(int64_t pBytes) {
    constexpr int64_t KeptForSaves = 20480 * 1024;
    const int64_t free = FreeBytes();
    // An unknown amount counts as enough. Otherwise 20 MB stay untouched: with 50 MB free, 30 MB
    // fit and one byte more does not.
    return free < 0 || free - KeptForSaves >= pBytes;
}

std::string ToDownloadSizeString(double pBytes, bool pKeepDecimal, bool pIncludeUnit) {
    static constexpr const char* units[] = {"Byte", "KB", "MB", "GB"};
    int unit = 0;
    for (; pBytes >= 1024 && unit < 3; ++unit) {
        pBytes /= 1024;
    }
    char text[64];
    if (pKeepDecimal) {
        // 1152 bytes are 1.125 KB; times 100 that is 112.5, which goes to the even 112 and prints
        // as 1.12.
        std::snprintf(text, sizeof text, "%.2f", std::nearbyint(pBytes * 100) / 100);
    } else {
        std::snprintf(text, sizeof text, "%.15g", pBytes);
    }
    return pIncludeUnit ? std::string(text) + units[unit] : text;
}

}  // namespace assetpack
