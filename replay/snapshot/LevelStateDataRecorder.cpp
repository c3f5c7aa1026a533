#include "replay/snapshot/LevelStateDataRecorder.h"

#include "engine/async/Jobs.h"
#include "engine/core/Files.h"
#include "framework/util/RuntimeUtil.h"
#include "replay/ATLog.h"
#include "replay/snapshot/VirtualContextCreator.h"

#include <nlohmann/json.hpp>

#include <cstring>

using nlohmann::ordered_json;
using ZelFramework::Format;
namespace RuntimeUtil = ZelFramework::Utility::RuntimeUtil;

namespace Tolvar::AutoTestNew::ReshowLevel {

LevelStateData CreateLevelStateData(const Eliminate::RecordableOperationDataItem& pOperation, Eliminate::EcsEnv& pEnv) {
    LevelStateData data;
    data.set_operationdatatype(static_cast<int>(pOperation.DataType));
    data.mutable_pos1()->set_row(pOperation.Pos1.Row);
    data.mutable_pos1()->set_col(pOperation.Pos1.Column);
    data.mutable_pos2()->set_row(pOperation.Pos2.Row);
    data.mutable_pos2()->set_col(pOperation.Pos2.Column);
    *data.mutable_virtualcontext() = VirtualContextCreator::Create(pEnv);
    data.set_isvalid(data.virtualcontext().isvalid());
    return data;
}

// ---- Files

LevelStateDataRecorder::LevelStateDataRecorder(std::string pOutputDir, int pLevelCountInOneFile,
                                               std::function<void(const std::vector<std::string>&)> pWritten)
    : mOutputDir(std::move(pOutputDir)),
      mSession(mOutputDir, "%Y%m%d_%H%M%S"),
      mLevelCountInOneFile(std::max(pLevelCountInOneFile, 1)),
      mWritten(std::move(pWritten)) {}

bool LevelStateDataRecorder::AddSample(LevelStateDatas pDatas) {
    if (!pDatas.isvalid()) {
        return false;
    }
    if (pDatas.key().empty()) {
        ATLog::Error("LevelStateDataRecorder AddSample error! Key is null!");
        return false;
    }
    if (pDatas.levelstatedatalst().empty()) {
        ATLog::Error("LevelStateDataRecorder AddSample error! 单关关卡数据为空! Level: {0}, Key: {1}", pDatas.level(),
                     pDatas.key());
        return false;
    }
    auto& levels = *mPackage.mutable_levelstatedataslst();
    if (!levels.empty() && levels[0].level() != pDatas.level()) {
        Save();
    }
    *levels.Add() = std::move(pDatas);
    if (levels.size() == mLevelCountInOneFile) {
        Save();
    }
    return true;
}

void LevelStateDataRecorder::Save() {
    if (mPackage.levelstatedataslst().empty()) {
        return;
    }
    const int level = mPackage.levelstatedataslst(0).level();
    std::erase_if(mSaving, &Engine::Task<>::Done);
    mSaving.push_back(
        SaveAsync(std::make_shared<const LevelStateDatasPackage>(std::exchange(mPackage, {})),
                  Format("{0}/state_{1}_{2}_part_{3}.bytes", mOutputDir, level, mSession.Text(), mPartIndex[level]++)));
}

Engine::Task<> LevelStateDataRecorder::SaveAsync(std::shared_ptr<const LevelStateDatasPackage> pPackage,
                                                 std::string pPath) {
    /// The reason when it fails.
    const std::function<std::string()> write = [pPackage, pPath]() -> std::string {
        try {
            const std::string bytes = RuntimeUtil::SerializePB(*pPackage, true);
            return Engine::WriteFile(pPath, bytes) ? "" : std::strerror(errno);
        } catch (const std::exception& error) {
            return error.what();
        }
    };
    auto writing = Engine::OnWorker(write);
    const std::string error = co_await writing;
    if (!error.empty()) {
        ATLog::Fail("Save level state data error! path: {0}, error: {1}", pPath, error);
        co_return;
    }
    ATLog::Debug("Save level state data to {0}", pPath);
    std::vector<std::string> keys;
    for (const LevelStateDatas& datas : pPackage->levelstatedataslst()) {
        keys.push_back(datas.key());
    }
    mWritten(keys);
}

void LevelStateDataRecorder::ForceSave() {
    Save();
    for (Engine::Task<>& saving : std::exchange(mSaving, {})) {
        if (!saving.Done()) {
            saving.Complete();
        }
    }
}

// ---- Lists

ReshowList::ReshowList(std::string pPath, const char* pMember, const char* pWhat)
    : mPath(std::move(pPath)), mMember(pMember), mWhat(pWhat), mContent(std::make_unique<ordered_json>()) {
    const auto text = Engine::ReadFile(mPath);
    if (!text) {
        return;
    }
    try {
        ordered_json content = ordered_json::parse(*text);
        const ordered_json flat = content.at(mMember).flatten();
        std::set<std::string> keys;
        for (const auto& [place, key] : flat.items()) {
            if (key.is_string()) {  // also an empty list has a place
                keys.insert(key.get<std::string>());
            }
        }
        mKeys = std::move(keys);
        *mContent = std::move(content);
        ATLog::Debug("[AutoReshowLevel] 加载 {0} 个{1}: {2}", mContent->at(mMember).size(), mWhat, mPath);
    } catch (const std::exception& error) {
        ATLog::Error("[AutoReshowLevel] 加载{0}失败: {1}\n{2}", mWhat, mPath, error.what());
    }
}

ReshowList::~ReshowList() = default;

void ReshowList::Add(const std::string& pKey, const std::string& pReason) {
    ordered_json& member = (*mContent)[mMember];
    (pReason.empty() ? member : member[pReason]).push_back(pKey);
    mKeys.insert(pKey);
}

void ReshowList::Save() const {
    if (mKeys.empty()) {
        return;
    }
    if (Engine::WriteFile(mPath, mContent->dump())) {
        ATLog::Debug("[AutoReshowLevel] 保存 {0} 个{1}: {2}", mContent->at(mMember).size(), mWhat, mPath);
    } else {
        ATLog::Fail("[AutoReshowLevel] 保存{0}失败: {1}\n{2}", mWhat, mPath, std::strerror(errno));
    }
}

}  // namespace Tolvar::AutoTestNew::ReshowLevel
