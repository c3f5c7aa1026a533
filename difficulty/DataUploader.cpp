/*
 * Keeps two lists of record keys on disk and sends their files one after the other. The
 * constructor reads the list, fills in the folders and the player, and starts Run, which takes
 * turns between level records and operation records with a pause after each. UploadOne handles the
 * front entry of a list and removes it once it is dealt with. Every change to the lists is written
 * back at once, so the file matches what still waits. When the list cannot be read, neither Run
 * nor Add does anything in this run.
 */
#include "difficulty/DataUploader.h"

#include "difficulty/DDALog.h"
#include "engine/core/Files.h"
#include "ids/LevelFolders.h"

#include <nlohmann/json.hpp>

using ZelFramework::HLog;

namespace Tolvar::DynamicDifficultyAdjustment {

namespace {

std::filesystem::path ListFile() {
    return LevelFolders::LevelPlayDataDetail() / "UploaderData.json";
}

}  // namespace

DataUploader::DataUploader(Game pGame) : mGame(std::move(pGame)) {
    // Has to come first: it replaces mData as a whole and would overwrite the fields set below.
    ReadList();
    // The slash at the end is needed because UploadOne joins folder and file name as plain text.
    mData.LevelPlayDataLocalFolder = LevelFolders::LevelPlayDataDetail().string() + "/";
    mData.RecordableDataLocalFolder = LevelFolders::RecordableData().string() + "/";
    mData.GameMode = mGame.GameMode;
    mData.Version = mGame.GetVersion();
    mData.Uid = mGame.GetUid();
    if (mIsValid) {
        WriteList();
        mRoutines.Start(Run());
    }
}

void DataUploader::ReadList() {
    const std::optional<std::string> text = Engine::ReadFile(ListFile());
    // No list yet is no error: mIsValid stays true and the lists start empty.
    if (!text) {
        return;
    }
    try {
        const Engine::DataFile file(*text, "UploaderData.json");
        mData = file.Root().As<UploaderData>();
        // An empty key would name no record, only the extension or the folder itself.
        std::erase(mData.LevelPlayDataFileNames, "");
        std::erase(mData.OperationDataFileNames, "");
    } catch (const std::exception& error) {
        HLog::Error("DataUploader ctor error! {0} 存在, 非首次创建中出错\nException:{1}", ListFile().string(),
                    error.what());
        // Keeps this run from writing over the list. The broken file is moved aside, so the next
        // start finds none and begins afresh; the error code keeps a failed rename from throwing.
        mIsValid = false;
        std::error_code ignored;
        std::filesystem::rename(ListFile(), ListFile().string() + ".broken", ignored);
    }
}

void DataUploader::WriteList() const {
    nlohmann::ordered_json json;
    Engine::WriteValue(json, mData);
    if (!Engine::WriteFile(ListFile(), json.dump())) {
        DDALog::Error("{0} cannot be written", ListFile().string());
    }
}

/// A try without a record of its operations has no key.
void DataUploader::Add(Names& pNames, const std::string& pKey) {
    if (mIsValid && !pKey.empty()) {
        pNames.push_back(pKey);
        WriteList();
    }
}

Engine::Task<> DataUploader::Run() {
    for (;;) {
        // Read again in each round, so remote paths follow a version or player that has changed
        // since the start.
        mData.Version = mGame.GetVersion();
        mData.Uid = mGame.GetUid();
        // Must be set before UploadOne, which dereferences Platform without a check.
        mData.Platform.emplace("ANDROID");
        co_await UploadOne(mData.LevelPlayDataFileNames, mData.LevelPlayDataLocalFolder, "LevelPlayData", ".json");
        co_await Engine::UnscaledSeconds(mGame.Pause);
        co_await UploadOne(mData.OperationDataFileNames, mData.RecordableDataLocalFolder, "RecordableData", "");
        co_await Engine::UnscaledSeconds(mGame.Pause);
    }
}

// The texts are taken by value, so the coroutine owns them while it is suspended. pNames refers to
// a list in mData, which Add may extend meanwhile.
Engine::Task<> DataUploader::UploadOne(Names& pNames, std::string pFolder, std::string pType, std::string pExtension) {
    if (pNames.empty()) {
        co_return;
    }
    const std::string file = pNames.front() + pExtension;
    std::error_code ignored;
    // With an error code, exists also returns false when the path cannot be examined, so that
    // counts as missing too.
    bool isDone = !std::filesystem::exists(pFolder + file, ignored);
    if (isDone && std::exchange(mMissing, file) != file) {
        co_return;  // it may be on its way to the disk
    }
    if (isDone) {
        DDALog::Warning("Upload{0}One Warning: {1} is not exist", pType == "LevelPlayData" ? pType : "OperationData",
                        pFolder + file);
    } else {
        // Shared with the callback, which does not touch this object and can therefore still come
        // after the coroutine is gone.
        const auto answer = std::make_shared<std::optional<bool>>();
        mGame.Upload(GetRemotePath(mData.GameMode, *mData.Platform, pType, mData.Version, mData.Uid, file),
                     pFolder + file, [answer](bool pSuccess, const std::string& pMessage) {
                         HLog::Debug("上传数据{0}!\nInfo : {1}", pSuccess ? "成功" : "失败",
                                     pMessage.empty() ? "无" : pMessage);
                         *answer = pSuccess;
                     });
        const std::function<bool()> hasAnswer = [answer] { return answer->has_value(); };
        co_await Engine::Until(hasAnswer);
        // After a failure the entry stays at the front, and the same file is tried again in the
        // next round.
        isDone = **answer;
    }
    if (isDone) {
        pNames.erase(pNames.begin());  // later ones may have come behind it meanwhile
        WriteList();
    }
}

std::optional<std::set<std::string>> DataUploader::Unsent() {
    std::set<std::string> names = {ListFile().filename().string()};
    try {
        // Works from the disk alone, without an uploader. A missing list is read as an empty
        // object. The keys come back as they are listed, without the ".json" that UploadOne adds
        // to those of level records.
        const Engine::DataFile file(Engine::ReadFile(ListFile()).value_or("{}"), "UploaderData.json");
        const auto list = file.Root().As<UploaderData>();
        names.insert(list.LevelPlayDataFileNames.begin(), list.LevelPlayDataFileNames.end());
        names.insert(list.OperationDataFileNames.begin(), list.OperationDataFileNames.end());
        return names;
    } catch (const Engine::DataError&) {
        return std::nullopt;
    }
}

std::string DataUploader::GetRemotePath(const std::string& pGameMode, const std::string& pPlatform,
                                        const std::string& pType, const std::string& pFullVersion,
                                        const std::string& pUid, const std::string& pFileName) {
    std::string version = pFullVersion;
    // Only the last dot becomes a slash; a version without a dot stays whole.
    if (const size_t last = version.rfind('.'); last != std::string::npos) {
        version[last] = '/';
    }
    return pGameMode + "/" + pPlatform + "/" + pType + "/" + version + "/" + pUid + "/" + pFileName;
}

}  // namespace Tolvar::DynamicDifficultyAdjustment
