/*
 * Deletes old level files by age. The records of operations set the limit: the time of the oldest
 * one that may stay is applied to three folders, and files whose key is still needed are spared.
 * One entry works on a worker at launch, the other at once on the calling thread.
 */
#include "level/OldRecords.h"

#include "difficulty/DataUploader.h"
#include "engine/async/Jobs.h"
#include "engine/core/Application.h"
#include "framework/logging/HLog.h"
#include "framework/util/FileUtil.h"
#include "ids/LevelFolders.h"
#include "level/RecoverLevelMgr.h"

#include <algorithm>
#include <set>

namespace Tolvar {

using DynamicDifficultyAdjustment::DataUploader;

namespace {

constexpr size_t LatestLevels = 50, LatestLogs = 10;

using Files = std::vector<std::pair<std::filesystem::file_time_type, std::filesystem::path>>;

Files FilesIn(const std::filesystem::path& pFolder) {
    Files files;
    // With an error code a folder that does not exist gives an empty list instead of an exception.
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(pFolder, missing)) {
        if (std::error_code gone; entry.is_regular_file(gone)) {
            files.emplace_back(entry.last_write_time(gone), entry.path());
        }
    }
    return files;
}

/// Every level has a record of its operations; whatever else is older than the last of those that stay goes with them.
void DeleteAllBut(size_t pLatest, const std::set<std::string>& pKept) {
    Files records = FilesIn(LevelFolders::RecordableData());
    if (records.size() <= pLatest) {
        return;
    }
    // Sorts only as far as needed, newest first. With 53 records and pLatest 50, index 49 gets the
    // 50th newest, and the three older ones may go. The early return above also keeps pLatest - 1
    // from wrapping at 0.
    std::ranges::nth_element(records, records.begin() + static_cast<std::ptrdiff_t>(pLatest - 1), std::greater());
    const auto oldest = records[pLatest - 1].first;
    for (const auto& folder :
         {LevelFolders::RecordableData(), LevelFolders::EliminateData(), LevelFolders::LevelPlayData()}) {
        for (const auto& [time, file] : FilesIn(folder)) {
            // Records are named by the bare key, other files may add an extension, so both forms
            // are compared.
            const bool isKept = pKept.contains(file.filename().string()) || pKept.contains(file.stem().string());
            // Strictly older: files as old as the limit itself stay.
            if (std::error_code error; time < oldest && !isKept && !std::filesystem::remove(file, error)) {
                ZelFramework::HLog::Warning("{0} cannot be deleted: {1}", file.string(), error.message());
            }
        }
    }
}

/// What stays however old it is; nothing where all does.
std::optional<std::set<std::string>> Kept() {
    const std::vector<std::string>& arguments = Engine::Application::Get().Arguments;
    const bool isTool = std::ranges::any_of(arguments, [](const std::string& pArgument) {
        return pArgument == "-customData" || pArgument == "--autotest" || pArgument == "--tools";
    });
    // Nothing, here or from Unsent, means that no file at all may be deleted.
    auto kept = isTool ? std::nullopt : DataUploader::Unsent();
    if (kept) {
        kept->insert(RecoverLevelMgr::MarkedKey());
    }
    return kept;
}

}  // namespace

void DeleteOldRecords() {
    if (auto kept = Kept()) {
        // The set is put together before the worker starts and moved into the closure, so the
        // worker does not read the settings.
        const auto work = [kept = *std::move(kept)] {
            const std::string logs = ZelFramework::LogConfig::GetLogSaveFolder(ZelFramework::LogType::Engine);
            ZelFW::Util::FileUtil::KeepLatest(logs, LatestLogs);
            DeleteAllBut(LatestLevels, kept);
        };
        Engine::Forget(Engine::OnWorker(work));
    }
}

void MakeRoomForRecord() {
    if (const auto kept = Kept()) {
        // Rounds up what stays: of 5 records 3 stay, and a single one is kept.
        DeleteAllBut((FilesIn(LevelFolders::RecordableData()).size() + 1) / 2, *kept);
    }
}

}  // namespace Tolvar
