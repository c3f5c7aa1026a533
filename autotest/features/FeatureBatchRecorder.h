#pragma once

#include "autotest/features/MatrixData.h"

#include <atomic>
#include <filesystem>
#include <mutex>
#include <stop_token>

namespace Tolvar::AutoTestNew::Feature {

/// Makes what a model learns from: the moves in a folder of replayed levels (LevelStateDatasPackage), as files
/// BatchData_{number}_{time}_{count}.bin. A file is the count and, for each move, little-endian:
///
///     valid, 0 (a byte each); length and characters of the record's key; level, its editor id, its version, moves
///     used, tick, the move's number; length and bytes of the byte matrix; length and numbers of the other (int32)
class FeatureBatchRecorder {
public:
    struct Settings {
        std::string LevelStateDataFolder, DataSaveFolder;
        int MultiThreadCount = 16;
        size_t DataCountInOneFile = 10'000;
    };
    explicit FeatureBatchRecorder(Settings pSettings) : mSettings(std::move(pSettings)) {}

    /// Returns when all is written; false when there is no such folder. A run that is cancelled keeps what it has.
    bool Record(const Eliminate::EliminateConfigs& pConfig, std::stop_token pCancel = {});
    std::string StatusInfo() const;

private:
    void Process(const std::filesystem::path& pFile, const Eliminate::EliminateConfigs& pConfig,
                 const std::stop_token& pCancel);
    void Write(const std::vector<FeatureData>& pBatch);

    const Settings mSettings;
    std::mutex mMutex;  // guards the batch
    std::vector<FeatureData> mBatch;
    int mTotalFilesCount = 0;
    std::atomic<int> mProcessedFilesCount = 0, mExtractedFeatureCount = 0, mSavedFilesCount = 0, mBatchNumber = 0;
};

}  // namespace Tolvar::AutoTestNew::Feature
