/*
 * Turns a folder of recorded levels into files of training samples, using several threads. Record
 * lists the input files and hands each to Process, which extracts the valid moves and adds them to
 * one shared batch. The thread that fills the batch takes it out under the lock and passes it to
 * Write. What remains in the batch is written by Record after the parallel part. As the threads
 * share the batch, moves of different levels may be mixed in a file, in an order that varies
 * between runs.
 */
#include "autotest/features/FeatureBatchRecorder.h"

#include "engine/async/Jobs.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "framework/logging/HLog.h"
#include "framework/util/Format.h"
#include "framework/util/RuntimeUtil.h"
#include "replay/RunName.h"

#include <bit>
#include <cstring>

using Engine::Log;
using ZelFramework::Format;

namespace Tolvar::AutoTestNew::Feature {

// Add and AddList copy numbers as they lie in memory, and the file format is little-endian.
static_assert(std::endian::native == std::endian::little);

namespace {

template <class T>
void Add(std::string& pBytes, T pNumber) {
    // The type of the argument decides how many bytes are written, so callers convert to the width
    // that the format asks for.
    pBytes.append(reinterpret_cast<const char*>(&pNumber), sizeof pNumber);
}
template <class T>
void AddList(std::string& pBytes, const std::vector<T>& pNumbers) {
    // The count comes first and is one of elements, not bytes: 396 numbers of int32 follow as 1584
    // bytes.
    Add(pBytes, static_cast<int32_t>(pNumbers.size()));
    pBytes.append(reinterpret_cast<const char*>(pNumbers.data()), pNumbers.size() * sizeof(T));
}

void AddSample(std::string& pBytes, const FeatureData& pData) {
    constexpr size_t KeyLength = 32;
    Add(pBytes, uint8_t{pData.IsValid});
    Add(pBytes, uint8_t{0});
    Add(pBytes, int32_t{KeyLength});
    std::string key = pData.Key;
    // Longer keys are cut and shorter ones filled with zeros, so that the length written above is
    // true of each record.
    key.resize(KeyLength);
    pBytes += key;
    for (int32_t number : {pData.Level.Level, pData.Level.EditorLevel, pData.Level.LevelVersion, pData.Step,
                           pData.Frame, pData.OperationType}) {
        Add(pBytes, number);
    }
    AddList(pBytes, pData.Matrix.Bytes);
    AddList(pBytes, pData.Matrix.Ints);
}

}  // namespace

bool FeatureBatchRecorder::Record(const Eliminate::EliminateConfigs& pConfig, std::stop_token pCancel) {
    if (!std::filesystem::is_directory(mSettings.LevelStateDataFolder)) {
        Log::Error("文件夹不存在: " + mSettings.LevelStateDataFolder);
        return false;
    }
    std::vector<std::filesystem::path> files;
    for (const auto& file : std::filesystem::recursive_directory_iterator(mSettings.LevelStateDataFolder)) {
        if (file.path().extension() == ".bytes") {
            files.push_back(file.path());
        }
    }
    mTotalFilesCount = static_cast<int>(files.size());
    Log::Info(Format("[Recorder] 扫描完成，共 {0} 个文件。开始后台采集...", mTotalFilesCount));
    Engine::ParallelFor(mTotalFilesCount, mSettings.MultiThreadCount, [&](int pFile) {
        const std::filesystem::path& file = files[static_cast<size_t>(pFile)];
        // An error costs only the rest of its own file. Moves that were already added to the batch
        // stay there, and the file still counts as processed.
        try {
            Process(file, pConfig, pCancel);
        } catch (const std::exception& error) {
            Log::Error("[Recorder] 处理文件出错: " + file.string() + "\nError: " + error.what());
        }
        ++mProcessedFilesCount;
    });
    // The workers are done, so no lock is needed. The exchange leaves an empty batch for another
    // run.
    Write(std::exchange(mBatch, {}));
    Log::Info(std::string("[Recorder] ") + (pCancel.stop_requested() ? "已取消" : "采集完成") + "！ " + StatusInfo());
    return true;
}

std::string FeatureBatchRecorder::StatusInfo() const {
    return Format("Files: {0}/{1} | Features: {2} | SavedFiles: {3}", mProcessedFilesCount.load(), mTotalFilesCount,
                  mExtractedFeatureCount.load(), mSavedFilesCount.load());
}

/// Whoever fills a batch writes it, while the others go on.
void FeatureBatchRecorder::Process(const std::filesystem::path& pFile, const Eliminate::EliminateConfigs& pConfig,
                                   const std::stop_token& pCancel) {
    using ReshowLevel::LevelStateDatasPackage;
    const auto package = ZelFramework::Utility::RuntimeUtil::DeserializePBFromLocal_FileStream<LevelStateDatasPackage>(
        pFile.string(), true);
    if (!package) {
        return;
    }
    for (const ReshowLevel::LevelStateDatas& level : package->levelstatedataslst()) {
        for (const ReshowLevel::LevelStateData& move : level.levelstatedatalst()) {
            // Asked before each move, so a cancelled run stops within a file. Moves that are
            // already in the batch are still written by Record.
            if (pCancel.stop_requested()) {
                return;
            }
            FeatureData data = GetFeatureData(level, move, pConfig);
            if (!data.IsValid) {
                continue;
            }
            ++mExtractedFeatureCount;
            std::vector<FeatureData> full;
            {
                const std::lock_guard lock(mMutex);
                mBatch.push_back(std::move(data));
                // A setting of 0 counts as 1.
                if (mBatch.size() >= std::max(mSettings.DataCountInOneFile, size_t{1})) {
                    // Taking the batch out under the lock gives it to exactly one thread and
                    // leaves an empty one to the others. Writing happens after the lock is
                    // released, so a slow disk does not hold them up.
                    full.swap(mBatch);
                }
            }
            // Does nothing unless this thread has just filled a batch.
            Write(full);
        }
    }
}

void FeatureBatchRecorder::Write(const std::vector<FeatureData>& pBatch) {
    if (pBatch.empty()) {
        return;
    }
    const RunName time(mSettings.DataSaveFolder, "%m%d_%H%M%S");
    // Several threads may get here within the same second; the atomic number keeps their names
    // apart.
    const std::string name = Format("BatchData_{0}_{1}_{2}.bin", mBatchNumber++, time.Text(), pBatch.size());
    std::string bytes;
    Add(bytes, static_cast<int32_t>(pBatch.size()));
    for (const FeatureData& data : pBatch) {
        AddSample(bytes, data);
    }
    const std::filesystem::path path = std::filesystem::path(mSettings.DataSaveFolder) / name;
    // A failure is logged and the run goes on without this batch. Record still returns true, so
    // only the count of saved files shows it.
    if (Engine::WriteFile(path, bytes)) {
        ++mSavedFilesCount;
    } else {
        Log::Error("[Recorder] 写入文件失败: " + path.string() + "\nError: " + std::strerror(errno));
    }
}

}  // namespace Tolvar::AutoTestNew::Feature
