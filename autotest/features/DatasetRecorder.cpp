/*
 * Collects samples as bytes in one buffer and writes them out in files of a fixed count. AddSample
 * appends a record and flushes when the file is full; ForceFlush and the destructor write a
 * shorter last file. The buffer and its count change together and are cleared only after a
 * successful write. Nothing is locked, so only one thread at a time may use a recorder.
 */
#include "autotest/features/DatasetRecorder.h"

#include "engine/core/Files.h"
#include "replay/ATLog.h"

#include <cstring>

namespace Tolvar::AutoTestNew {

using FeatureConst2::DISK_KEY_BYTES;

static void Append(std::string& pBytes, int32_t pNumber) {
    pBytes.append(reinterpret_cast<const char*>(&pNumber), sizeof(pNumber));
}

// mSession is made from mOutputDir because the parameter has been moved from by then; this needs
// mOutputDir to be declared first.
DatasetRecorder::DatasetRecorder(std::filesystem::path pOutputDir)
    : mOutputDir(std::move(pOutputDir)), mSession(mOutputDir, "%Y%m%d_%H%M%S") {
    // Has to match what AddSample appends, so that a full file fits without the buffer growing.
    constexpr size_t SampleSize = 1 + DISK_KEY_BYTES + 4 * sizeof(int32_t) + FeatureConst2::MatrixLength;
    mSamples.reserve(SampleSize * SAMPLES_PER_FILE);
}

DatasetRecorder::~DatasetRecorder() {
    if (mCurrentSampleCount > 0) {
        ATLog::Warning("注销时写入剩余数据：{0}条", mCurrentSampleCount);
        // An exception that left a destructor would end the program.
        try {
            FlushToDisk();
        } catch (const std::exception& error) {
            ATLog::Error("{0}", error.what());
        }
    }
}

void DatasetRecorder::AddSample(const FeatureData& pSample) {
    if (!pSample.IsValid) {
        return;
    }
    // Tested before anything is appended: records carry no length, so one of another size would
    // shift all that follow.
    if (pSample.MatrixData.size() != FeatureConst2::MatrixLength) {
        ATLog::Error("Key or MatrixData is null!");
        return;
    }
    // The key ends at its first zero byte or after DISK_KEY_BYTES, and is then filled up with
    // zeros to that length.
    std::string key = pSample.Key.substr(0, std::min(pSample.Key.find('\0'), DISK_KEY_BYTES));
    key.resize(DISK_KEY_BYTES);
    mSamples += static_cast<char>(pSample.IsSuccess);
    mSamples += key;
    for (int number : {pSample.Level, pSample.Step, pSample.Frame, pSample.OperationType}) {
        Append(mSamples, number);
    }
    mSamples.append(pSample.MatrixData.begin(), pSample.MatrixData.end());
    // After a failed write the count stays at the limit or above it, so the next sample tries
    // again.
    if (++mCurrentSampleCount >= SAMPLES_PER_FILE) {
        FlushToDisk();
    }
}

void DatasetRecorder::ForceFlush() {
    if (mCurrentSampleCount > 0) {
        ATLog::Warning("结束时写入剩余数据：{0}条", mCurrentSampleCount);
        FlushToDisk();
    }
}

void DatasetRecorder::FlushToDisk() {
    constexpr auto Magic = static_cast<int32_t>(0xDADADADA);
    std::array<char, 8> number;
    // The number is used up even when the write fails, which leaves a gap in the names.
    std::snprintf(number.data(), number.size(), "%03d", mFileIndex++);
    const std::filesystem::path path = mOutputDir / ("data_" + mSession.Text() + "_part_" + number.data() + ".bin");
    std::string file;
    Append(file, Magic);
    Append(file, mCurrentSampleCount);
    if (!Engine::WriteFile(path, file + mSamples)) {
        throw std::runtime_error(path.string() + " cannot be written: " + std::strerror(errno));
    }
    ATLog::Debug("[Dataset] Flushed {0} samples to {1}. MemStream Size: {2} bytes", mCurrentSampleCount, path.string(),
                 mSamples.size());
    mSamples.clear();
    mCurrentSampleCount = 0;
}

}  // namespace Tolvar::AutoTestNew
