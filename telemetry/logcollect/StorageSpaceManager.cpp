#include "telemetry/logcollect/StorageSpaceManager.h"

#include "engine/async/Jobs.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "framework/logging/HLog.h"
#include "telemetry/logcollect/TqCollecterMgr.h"

#include <algorithm>
#include <random>

namespace fs = std::filesystem;
using Engine::Clock;
using Engine::Log;
using ZelFramework::Format;

namespace Tq {
namespace {

/// Random, so that no system stores them smaller than they are.
std::string Filling(int64_t pMegabytes) {
    std::mt19937_64 random{std::random_device()()};
    std::string bytes;
    bytes.reserve(static_cast<size_t>(pMegabytes) << 20);
    while (bytes.size() < static_cast<size_t>(pMegabytes) << 20) {
        const uint64_t eight = random();
        bytes.append(reinterpret_cast<const char*>(&eight), sizeof eight);
    }
    return bytes;
}

}  // namespace

void StorageSpaceManager::Describe(Engine::Fields& pFields) {
    pFields("createThresholdMB", CreateThresholdMB);
    pFields("totalPlaceholderMB", TotalPlaceholderMB);
    pFields("fileSizeMB", FileSizeMB);
    pFields("releaseThresholdKB", ReleaseThresholdKB);
    pFields("checkIntervalSeconds", CheckIntervalSeconds);
    pFields.Check(FileSizeMB > 0, "fileSizeMB must be above 0");
}

void StorageSpaceManager::OnWake() {
    if (sInstance) {
        Log::Warning("[StorageSpaceManager] Multiple instances detected, using the first one as Instance.");
    } else {
        sInstance = this;
    }
    mFolder = Engine::Folders::Get().Persistent / "placeholder";
}

void StorageSpaceManager::OnStart() {
    ScanExistingPlaceholders();
    mNextCheck = Clock::RealTime() + CheckIntervalSeconds;
    StartRoutine(TryCreateOrSupplement());
}

void StorageSpaceManager::OnUpdate() {
    if (Clock::RealTime() >= mNextCheck) {
        mNextCheck = Clock::RealTime() + CheckIntervalSeconds;
        CheckAndRelease();
    }
}

bool StorageSpaceManager::IsStorageEnough() const {
    const int64_t free = TqCollecterMgr::GetAvailableStorageKB();
    return free >= 0 && free < CreateThresholdMB * 1024;
}

StorageSpaceStatus StorageSpaceManager::GetStartupStorageStatus(int64_t pCriticalMB, int64_t pMediumMB) {
    const int64_t free = TqCollecterMgr::GetAvailableStorageMB();
    return free < 0 || free <= pCriticalMB ? StorageSpaceStatus::Critical
           : free > pMediumMB              ? StorageSpaceStatus::Normal
                                           : StorageSpaceStatus::Medium;
}

void StorageSpaceManager::ScanExistingPlaceholders() {
    mPlaceholders.clear();
    std::error_code error;
    for (const fs::directory_entry& file : fs::directory_iterator(mFolder, error)) {
        if (file.file_size(error) == static_cast<uintmax_t>(FileSizeMB) << 20) {
            mPlaceholders.push_back(file.path());
        } else if (fs::remove(file.path(), error)) {
            Log::Info("[StorageSpaceManager] 删除不完整占位文件: " + file.path().filename().string());
        }
    }
    std::ranges::sort(mPlaceholders);
}

Engine::Task<> StorageSpaceManager::TryCreateOrSupplement() {
    if (IsStorageEnough()) {
        ZelFramework::LogConfig::DeleteLocalLogs();
        co_return;
    }
    for (int64_t number = std::ssize(mPlaceholders); number < TotalPlaceholderMB / FileSizeMB; ++number) {
        if (TqCollecterMgr::GetAvailableStorageKB() <= 0 || IsStorageEnough()) {
            co_return;
        }
        const fs::path file = mFolder / Format("placeholder_{0}_{1}.placeholder", Clock::UtcMilliseconds(), number);
        const auto write = [file, size = FileSizeMB] { return Engine::WriteFile(file, Filling(size)); };
        auto writing = Engine::OnWorker(write);
        const bool written = co_await writing;
        if (!written) {
            Log::Warning("[StorageSpaceManager] 创建占位文件失败: " + file.string());
            co_return;
        }
        mPlaceholders.push_back(file);
    }
}

void StorageSpaceManager::CheckAndRelease() {
    const int64_t free = TqCollecterMgr::GetAvailableStorageKB();
    if (free < 0 || free > ReleaseThresholdKB) {
        return;
    }
    ZelFramework::LogConfig::DeleteLocalLogs();
    OnStorageCritical(free, TqCollecterMgr::GetTotalStorageMB());
    if (mPlaceholders.empty() || DeleteFirst()) {
        TellIfUsedUp();
    }
}

void StorageSpaceManager::TellIfUsedUp() {
    if (mPlaceholders.empty() && !std::exchange(mIsUsedUp, true)) {
        OnLastPlaceholderReleased();
    }
}

/// One that cannot be deleted stays the first.
bool StorageSpaceManager::DeleteFirst() {
    std::error_code error;
    fs::remove(mPlaceholders.front(), error);
    if (error) {
        Log::Warning("[StorageSpaceManager] 删除占位文件失败: " + mPlaceholders.front().string() + ", " +
                     error.message());
        return false;
    }
    Log::Info(Format("[StorageSpaceManager] Deleted placeholder file: {0}, availableKBAfter={1}",
                     mPlaceholders.front().filename().string(), TqCollecterMgr::GetAvailableStorageKB()));
    mPlaceholders.pop_front();
    return true;
}

void StorageSpaceManager::GMForceDeleteAllPlaceholders() {
    if (!sInstance) {
        Log::Warning("[StorageSpaceManager] GMForceDeleteAllPlaceholders called but Instance is null.");
        return;
    }
    sInstance->ScanExistingPlaceholders();
    if (sInstance->mPlaceholders.empty()) {
        Log::Info("[StorageSpaceManager] GMForceDeleteAllPlaceholders: no placeholder files to delete.");
        return;
    }
    while (!sInstance->mPlaceholders.empty() && sInstance->DeleteFirst()) {
    }
    sInstance->TellIfUsedUp();
}

}  // namespace Tq
