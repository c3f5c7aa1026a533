#pragma once

#include "telemetry/logcollect/ReportSender.h"

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

namespace Tq {

/// Sends files to the makers, up to 100 megabytes each, one after the other.
class TqFileUpload {
public:
    /// Told once for each file: whether it has arrived, and the server's answer or what went wrong.
    using UploadCallback = std::function<void(bool pSuccess, const std::string& pMessage)>;

    static void Init(int pAppId, std::string pPath);
    /// Begins as a new program does, at the end of a test.
    static void Reset();
    static void SetTimeout(int pSeconds);
    static void UploadFile(std::string pTargetPath, const std::filesystem::path& pLocalPath, UploadCallback pCallback);
    static void UploadBytes(std::string pTargetPath, std::string pBytes, UploadCallback pCallback = {});
    static constexpr size_t MostBytes = 104'857'600;
};

/// What players send when they ask for help: their saved games, or their logs.
class TqFileUploadLogic {
public:
    static TqFileUploadLogic& Instance();

    void Init();
    void SetUid(std::string pUid);
    void SetResVersion(std::string pResVersion);

    /// Puts copies of what is saved elsewhere into the folder of saved games, before that is sent.
    std::function<void(const std::filesystem::path& pFolder)> CollectSaves;

    // The time in the names of what arrives, in seconds; 0 for now.
    void UploadFile(int64_t pTimestamp);
    void UploadLogFile(int64_t pTimestamp);

private:
    bool PreCheckAndThrottle();
    using Filter = std::function<bool(const std::filesystem::path&)>;
    void UploadDirectory(const std::filesystem::path& pFolder, const std::string& pCategory, const Filter& pFilter,
                         int64_t pTimestamp) const;

    std::optional<ReportInfo> mInfo;  // once it is in use
    double mTriggerTime = 0;          // of the first upload: only what follows that one too soon is refused
};

}  // namespace Tq
