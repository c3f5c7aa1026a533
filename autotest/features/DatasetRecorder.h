#pragma once

#include "autotest/features/FeatureDataMgr2.h"
#include "replay/RunName.h"

#include <filesystem>

namespace Tolvar::AutoTestNew {

/// Writes moves for a model to learn from, in files data_{time}_part_{number}.bin of 2,000 each. A file is,
/// little-endian:
///
///     0xDADADADA and the count; for each move: won (a byte), the record's key in 32 bytes, level, moves used, tick,
///     the move's number (int32), then the board's flags, a byte each
class DatasetRecorder {
public:
    static constexpr int SAMPLES_PER_FILE = 2000;

    explicit DatasetRecorder(std::filesystem::path pOutputDir);
    /// Writes what is left, and tells when that fails.
    ~DatasetRecorder();
    DatasetRecorder(const DatasetRecorder&) = delete;

    /// Leaves out what is invalid. This and the next throw std::runtime_error when a file cannot be written; its moves
    /// are then in the next one.
    void AddSample(const FeatureData& pSample);
    void ForceFlush();

private:
    void FlushToDisk();

    const std::filesystem::path mOutputDir;
    const RunName mSession;
    std::string mSamples;  // as they will be written
    int mCurrentSampleCount = 0, mFileIndex = 0;
};

}  // namespace Tolvar::AutoTestNew
