#pragma once

#include "board/model/EcsEnv.h"
#include "engine/async/Task.h"
#include "replay/RunName.h"
#include "replay/snapshot/LevelStateData.pb.h"

#include <nlohmann/json_fwd.hpp>

#include <map>
#include <set>

namespace Tolvar::AutoTestNew::ReshowLevel {

/// The board as it is, with what is about to be done to it.
LevelStateData CreateLevelStateData(const Eliminate::RecordableOperationDataItem& pOperation, Eliminate::EcsEnv& pEnv);

/// Gathers the levels that were replayed into files of at most so many, each with one level only:
/// OUTPUT/state_{level}_{session}_part_{number}.bytes. They are written in the background.
class LevelStateDataRecorder {
public:
    /// pWritten hears of the keys of each file that is complete.
    LevelStateDataRecorder(std::string pOutputDir, int pLevelCountInOneFile,
                           std::function<void(const std::vector<std::string>& pKeys)> pWritten);
    ~LevelStateDataRecorder() { ForceSave(); }

    /// False when nothing of it is kept: it is invalid, or the log tells why.
    bool AddSample(LevelStateDatas pDatas);
    /// Returns when everything is on the disk.
    void ForceSave();

private:
    void Save();
    Engine::Task<> SaveAsync(std::shared_ptr<const LevelStateDatasPackage> pPackage, std::string pPath);

    const std::string mOutputDir;
    const RunName mSession;
    const int mLevelCountInOneFile;
    const std::function<void(const std::vector<std::string>&)> mWritten;
    LevelStateDatasPackage mPackage;
    std::map<int, int> mPartIndex;  // by level: one may come back
    std::vector<Engine::Task<>> mSaving;
};

/// The records that a batch has dealt with, as a JSON file that the next batch reads.
class ReshowList {
public:
    /// pReason puts them into groups.
    void Add(const std::string& pKey, const std::string& pReason = "");
    bool Contains(const std::string& pKey) const { return mKeys.contains(pKey); }
    size_t Count() const { return mKeys.size(); }
    void Save() const;

protected:
    ReshowList(std::string pPath, const char* pMember, const char* pWhat);
    ~ReshowList();

private:
    const std::string mPath;
    const char* const mMember;
    const char* const mWhat;  // in the log
    std::unique_ptr<nlohmann::ordered_json> mContent;
    std::set<std::string> mKeys;
};

/// {"Keys":[…]}, those that need not be replayed again.
struct RecordData : ReshowList {
    explicit RecordData(const std::string& pFolder)
        : ReshowList(pFolder + "/记录关卡.json", "Keys", "已回放的关卡数据") {}
};

/// {"Datas":{"ReshowOutOfTime":[…], …}}, those that are good for nothing.
struct InvalidReshow : ReshowList {
    explicit InvalidReshow(const std::string& pFolder)
        : ReshowList(pFolder + "/无效关卡.json", "Datas", "无效关卡数据") {}
};

}  // namespace Tolvar::AutoTestNew::ReshowLevel
