/*
 * Downloads groups of content on demand and keeps one number per group, which is both progress and
 * verdict: below 1 on the way, 1 when usable, negative after a failure. Download lets callers take
 * turns through mBusy, Fetch does the work, and MakeRoom clears space when the device is full. The
 * number is set to 0 before the first wait, which is how a second caller finds the download and
 * joins it.
 */
#include "resources/hotupdate/ContentGroups.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "engine/assets/Packages.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "framework/logging/HLog.h"
#include "resources/AssetNames.h"

using Engine::Packages;
using Engine::Task;

namespace assetpack {

namespace {

constexpr int64_t kReservedBytes = 20480 * 1024;
constexpr double kTimeout = 10;

Engine::DownloadPlan Plan(const std::string& pGroup) {
    return Packages::PlanGroups(Packages::Current(), std::span(&pGroup, 1));
}

// A device that cannot tell its free space counts as having room. With 30720 KB free, the reserve
// of 20480 KB leaves 10240 KB, so up to 10485760 bytes fit.
bool HasRoom(int64_t pBytes) {
    const auto& free = Engine::Device::Get().FreeStorageKb;
    const int64_t kilobytes = free ? free() : -1;
    return kilobytes < 0 || kilobytes * 1024 - kReservedBytes >= pBytes;
}

}  // namespace

bool ContentGroups::IsDownloading(const std::string& pGroup) const {
    const float progress = GetDownloadProgress(pGroup);
    return progress >= 0 && progress < 1;
}

float ContentGroups::GetDownloadProgress(const std::string& pGroup) const {
    const auto at = mProgress.find(pGroup);
    return at == mProgress.end() ? kFailed : at->second;
}

float ContentGroups::GetDownloadProgress(std::span<const std::string> pGroups) const {
    float sum = 0;
    int known = 0;
    for (const std::string& group : pGroups) {
        const auto at = mProgress.find(group);
        if (at == mProgress.end()) {
            continue;
        }
        // The first negative value in the order of the span decides for the whole.
        if (at->second < 0) {
            return at->second;
        }
        sum += at->second;
        ++known;
    }
    // Unknown groups add nothing but count in the divisor: 1, 0.5 and an unknown one give 1.5 / 3
    // = 0.5.
    return known ? sum / static_cast<float>(pGroups.size()) : 0;
}

int64_t ContentGroups::GetDownloadSize(const std::string& pGroup) {
    return Plan(pGroup).Bytes;
}

bool ContentGroups::Usable(const std::string& pGroup) const {
    const auto probe = mProbes.find(pGroup);
    return probe == mProbes.end() || mProbe(probe->second);
}

Task<bool> ContentGroups::Download(std::string pGroup) {
    if (IsDownloading(pGroup)) {
        const auto over = [&] { return !IsDownloading(pGroup); };
        co_await Engine::Until(over);
    } else if (!IsDownloaded(pGroup)) {
        // However this ends, the next one gets its turn.
        struct Turn {
            ContentGroups& Groups;
            const std::string& Group;
            bool Taken = false;
            // Runs after an exception too: a number left between 0 and 1 would keep later callers
            // waiting for a download that is over.
            ~Turn() {
                if (Taken) {
                    Groups.mBusy = false;
                }
                if (Groups.IsDownloading(Group)) {
                    Groups.mProgress[Group] = kFailed;
                }
            }
        };
        mProgress[pGroup] = 0;
        Turn turn{*this, pGroup};
        // A failed attempt leaves mBusy true, as its holder set it, and Taken false, so the
        // destructor does not end somebody else's turn.
        const auto take = [&] { return turn.Taken = !std::exchange(mBusy, true); };
        if (!take()) {
            co_await Engine::Until(take);
        }
        const float progress = co_await Fetch(pGroup);
        mProgress[pGroup] = progress;
    }
    co_return IsDownloaded(pGroup);
}

Task<float> ContentGroups::Fetch(const std::string& pGroup) {
    const Engine::DownloadPlan plan = Plan(pGroup);
    if (plan.Matched == 0) {
        co_return kUnusable;
    }
    if (plan.Bytes > 0) {
        const bool room = MakeRoom(plan.Bytes);
        if (!room) {
            mIsDownloadBlocked = true;
            co_return kUnusable;
        }
        const std::shared_ptr<Engine::Download> download = Packages::Begin(plan, kTimeout);
        while (!download->Done()) {
            co_await Engine::NextFrame();
            // Held at 0.9 because 1 means usable, and the probe has yet to run.
            mProgress[pGroup] = std::min(download->Progress(), 0.9f);
        }
        if (!download->Succeeded()) {
            Engine::Log::Error("======> assetPacks 资源包 group =  " + pGroup + "  资源下载失败 " + download->Error());
            co_return kFailed;
        }
        RefreshAssetNames();
    }
    co_return Usable(pGroup) ? 1.f : kUnusable;
}

bool ContentGroups::MakeRoom(int64_t pBytes) {
    if (HasRoom(pBytes)) {
        return true;
    }
    ZelFramework::LogConfig::DeleteLocalLogs();
    // Room is measured again before each land, in ascending order of number, so removal stops as
    // soon as there is enough. OnSetCurrentLandId has to come earlier, since an empty mKeptLands
    // spares no land.
    for (const auto& [land, groups] : mLands) {
        if (HasRoom(pBytes)) {
            return true;
        }
        if (std::ranges::find(mKeptLands, land) == mKeptLands.end()) {
            Remove(groups);
        }
    }
    return HasRoom(pBytes);
}

Task<bool> ContentGroups::DownloadAll(std::vector<std::string> pGroups) {
    if (mIsDownloadBlocked) {
        co_return false;
    }
    bool all = true;
    for (const std::string& group : pGroups) {
        // Awaited before the && below, so that one failure does not keep the later groups from
        // being tried.
        const bool usable = co_await Download(group);
        all = all && usable;
    }
    co_return all;
}

void ContentGroups::Remove(const std::vector<std::string>& pGroups) {
    Packages::RemoveGroups(pGroups);
    for (const std::string& group : pGroups) {
        // Without an entry the group reads as kFailed, so the next Download plans it anew.
        mProgress.erase(group);
    }
}

std::string ToDownloadSizeString(double pBytes, bool pKeepDecimal, bool pIncludeUnit) {
    static constexpr const char* units[] = {"Byte", "KB", "MB", "GB"};
    int unit = 0;
    // 1536 becomes 1.5 with unit 1, which is KB. GB is the last unit, so 5120 GB stays 5120.
    for (; pBytes >= 1024 && unit < 3; ++unit) {
        pBytes /= 1024;
    }
    char text[64];
    if (pKeepDecimal) {
        std::snprintf(text, sizeof text, "%.2f", std::nearbyint(pBytes * 100) / 100);
    } else {
        std::snprintf(text, sizeof text, "%.15g", pBytes);
    }
    return pIncludeUnit ? std::string(text) + units[unit] : text;
}

}  // namespace assetpack
