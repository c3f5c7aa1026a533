#pragma once

#include "difficulty/DataFields.h"
#include "engine/async/Task.h"

#include <filesystem>
#include <set>

namespace Tolvar::DynamicDifficultyAdjustment {

/// What waits to be sent, as its file has it: the keys of records, the oldest first.
struct UploaderData {
    std::string LevelPlayDataLocalFolder, RecordableDataLocalFolder, GameMode, Version;
    Nullable<std::string> Platform;
    std::string Uid;
    std::vector<std::string> LevelPlayDataFileNames, OperationDataFileNames;
    FIELDS(LevelPlayDataLocalFolder, RecordableDataLocalFolder, GameMode, Version, Platform, Uid,
           LevelPlayDataFileNames, OperationDataFileNames)
};

/// Sends how players' levels went to where the developers keep that: a file at a time, the oldest first, each until it
/// has arrived. What is handed in stands in a list on the disk before the call returns, so a stopped game goes on with
/// it at its next start. Its file may still be written then.
class DataUploader {
public:
    struct Game {
        std::string GameMode = {};
        std::function<std::string()> GetVersion, GetUid;
        /// Calls back once with whether the file has arrived, and what the server says or what went wrong.
        std::function<void(const std::string& pRemotePath, const std::filesystem::path& pFile,
                           std::function<void(bool pSuccess, const std::string& pMessage)>)>
            Upload;
        double Pause = 2.5;  ///< seconds after each file
    };
    explicit DataUploader(Game pGame);

    void TryUploadLevelPlayData(const std::string& pKey) { Add(mData.LevelPlayDataFileNames, pKey); }
    void TryUploadOperationData(const std::string& pKey) { Add(mData.OperationDataFileNames, pKey); }
    /// False, for this run, when the list could not be read; the next one begins a new list.
    bool IsValid() const { return mIsValid; }

    /// The list's own name and the keys in it; nothing when it cannot be read.
    static std::optional<std::set<std::string>> Unsent();

    /// "Release/ANDROID/LevelPlayData/1.0.2/7/u1/K.json" for the version 1.0.2.7, the player u1 and the file K.json.
    static std::string GetRemotePath(const std::string& pGameMode, const std::string& pPlatform,
                                     const std::string& pType, const std::string& pFullVersion, const std::string& pUid,
                                     const std::string& pFileName);

private:
    using Names = std::vector<std::string>;

    void ReadList();
    void WriteList() const;
    void Add(Names& pNames, const std::string& pKey);
    Engine::Task<> Run();
    Engine::Task<> UploadOne(Names& pNames, std::string pFolder, std::string pType, std::string pExtension);

    const Game mGame;
    UploaderData mData;
    bool mIsValid = true;
    std::string mMissing;  // the file that was not there last time
    Engine::Routines mRoutines;
};

}  // namespace Tolvar::DynamicDifficultyAdjustment
