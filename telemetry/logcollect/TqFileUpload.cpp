/*
 * Sends files to a server one at a time, and gathers the folders that players hand in. A request
 * is checked first and refused through its callback at once, or it becomes a coroutine that waits
 * for its turn, reads and hashes the content, posts it as a form and then calls back. The
 * coroutines share sUploads, which exists only between Init and Reset. The second class sits on
 * top: it walks a folder and starts one upload per file, and it needs its own Init for the details
 * that make up the remote path.
 */
#include "telemetry/logcollect/TqFileUpload.h"

#include "engine/async/Jobs.h"
#include "engine/core/AtEnd.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Device.h"
#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"
#include "telemetry/logcollect/ReportSender.h"

#include <algorithm>

namespace fs = std::filesystem;
using Engine::Clock;
using Engine::Log;
using ZelFramework::Format;

namespace Tq {
namespace {

constexpr double PauseBetweenAttempts = 1;
constexpr double UploadInterval = 5;

struct Uploads {
    int AppId = 0;
    std::string Path;
    int Timeout = 30;
    ReportSender Sender;
    bool IsBusy = false;  // only one file is in memory
};
std::unique_ptr<Uploads> sUploads;

/// Empty when the upload may begin.
std::string WhyNot(const std::string& pTargetPath, bool pHasSource, const char* pMissing, uintmax_t pSize) {
    // The order matters: the later tests may use sUploads only because the first has ruled out
    // null. Exactly 104,857,600 bytes still pass.
    return !sUploads                            ? "TqFileUpload not initialized"
           : !sUploads->Sender.CanSend()        ? "Upload is disabled due to previous failures"
           : pTargetPath.empty() || !pHasSource ? pMissing
           : pSize > TqFileUpload::MostBytes    ? "File too large, max size is 100MB"
                                                : "";
}

Engine::Task<> Upload(std::string pTargetPath, std::function<std::optional<std::string>()> pRead,
                      TqFileUpload::UploadCallback pCallback) {
    // Tests and takes the turn in one step: true means that nobody was busy and that this upload
    // now is. It must therefore not be called again after it has returned true.
    const auto mayGo = [] { return !std::exchange(sUploads->IsBusy, true); };
    if (!mayGo()) {
        co_await Engine::Until(mayGo);
    }
    // Gives the turn back on every way out, the failed read included; without it all later uploads
    // would wait forever. It is created only after the turn is taken, so an upload that ends while
    // waiting does not free another's.
    const Engine::AtEnd free([] { sUploads->IsBusy = false; });
    using Content = std::pair<std::optional<std::string>, std::string>;
    // Reads only when the turn has come, so waiting files take up no memory, and hashes the very
    // bytes that are sent. The job owns its reader and does not touch sUploads.
    const auto prepare = [read = std::move(pRead)] {
        std::optional<std::string> bytes = read();
        std::string digest = bytes ? Engine::Md5(*bytes) : "";
        return Content(std::move(bytes), std::move(digest));
    };
    auto preparing = Engine::OnWorker(prepare);
    Content content = co_await preparing;
    if (!content.first) {
        pCallback(false, "Failed to read file: Unknown error");
        co_return;
    }
    const fs::path target(pTargetPath);
    // A target without a folder goes to the root; a/b/c.log is sent as the path a/b and the name
    // c.log.
    const std::string folder = target.has_parent_path() ? target.parent_path().string() : "/";
    Log::Info(Format("TqFileUpload: Sending appId={0}, path={1}, fileName={2}, MD5={3}", sUploads->AppId, folder,
                     target.filename().string(), content.second));
    Engine::HttpRequest request;
    request.Url = sUploads->Path;
    request.Method = "POST";
    request.Headers = {{"User-Agent", "tqfileupload"}};
    request.Timeout = sUploads->Timeout;
    request.Form.push_back({.Name = "appId", .Value = std::to_string(sUploads->AppId)});
    request.Form.push_back({.Name = "path", .Value = folder});
    request.Form.push_back({.Name = "fileMD5", .Value = content.second});
    // Moved, not copied, as this may be 100 MB. The digest was taken before and does not need the
    // bytes any more.
    request.Form.push_back({.Name = "file",
                            .Value = std::move(*content.first),
                            .FileName = target.filename().string(),
                            .ContentType = "application/octet-stream"});
    const Engine::HttpResponse response = co_await sUploads->Sender.Send(std::move(request), PauseBetweenAttempts);
    if (!response.Succeeded()) {
        Log::Error(Format("TqFileUpload: Upload failed - Error: {0}, Response Code: {1}, Response: {2}", response.Error,
                          response.Status, response.Body));
    }
    // The turn is still taken while the callback runs, so an upload started in there waits until
    // this one has ended.
    pCallback(response.Succeeded(), response.Succeeded() ? response.Body : response.Error);
}

void Begin(const std::string& pWhyNot, std::string pTargetPath, std::function<std::optional<std::string>()> pRead,
           TqFileUpload::UploadCallback pCallback) {
    // Calling an empty std::function throws, so a missing callback is replaced once here and no
    // later place has to test for it.
    if (!pCallback) {
        pCallback = [](bool, const std::string&) {};
    }
    if (pWhyNot.empty()) {
        Engine::Forget(Upload(std::move(pTargetPath), std::move(pRead), std::move(pCallback)));
    } else {
        // A refusal is told before the caller's upload function returns, whereas a result comes
        // later.
        pCallback(false, pWhyNot);
    }
}

}  // namespace

void TqFileUpload::Init(int pAppId, std::string pPath) {
    // The first call wins; another id or address takes effect only after Reset.
    if (sUploads) {
        Log::Info("TqFileUpload already initialized");
        return;
    }
    sUploads = std::make_unique<Uploads>();
    sUploads->AppId = pAppId;
    sUploads->Path = std::move(pPath);
}

void TqFileUpload::Reset() {
    // The uploads have to stop before the state goes, because they use sUploads after every wait
    // and also when they give back their turn.
    Engine::StopForgotten();
    sUploads = nullptr;
}

void TqFileUpload::SetTimeout(int pSeconds) {
    if (sUploads) {
        // Read when a request is built, so it also holds for uploads that are still waiting.
        sUploads->Timeout = pSeconds;
    }
}

void TqFileUpload::UploadFile(std::string pTargetPath, const fs::path& pLocalPath, UploadCallback pCallback) {
    std::error_code error;
    const uintmax_t size = fs::file_size(pLocalPath, error);
    // On an error file_size returns the largest possible number, which would be refused as too
    // large. A 0 goes in instead, and the missing file is named below, after the other reasons.
    const std::string whyNot = WhyNot(pTargetPath, !pLocalPath.empty(),
                                      "Invalid parameters: targetPath and localPath are required", error ? 0 : size);
    Begin(
        whyNot.empty() && error ? "Local file does not exist" : whyNot, std::move(pTargetPath),
        [pLocalPath] { return Engine::ReadFile(pLocalPath); }, std::move(pCallback));
}

void TqFileUpload::UploadBytes(std::string pTargetPath, std::string pBytes, UploadCallback pCallback) {
    // Checked before Begin, where the bytes are moved away.
    const std::string whyNot =
        WhyNot(pTargetPath, !pBytes.empty(), "Invalid parameters: targetPath and fileData are required", pBytes.size());
    Begin(
        whyNot, std::move(pTargetPath), [bytes = std::move(pBytes)] { return std::optional(bytes); },
        std::move(pCallback));
}

// ---- For support

TqFileUploadLogic& TqFileUploadLogic::Instance() {
    static TqFileUploadLogic sInstance;
    return sInstance;
}

void TqFileUploadLogic::Init() {
    mInfo = ReportInfo::OfThisDevice();
    // Until SetUid is called, the device's id stands in for the player's.
    mInfo->Uid = mInfo->Device;
}

void TqFileUploadLogic::SetUid(std::string pUid) {
    if (mInfo) {
        mInfo->Uid = std::move(pUid);
    }
}

void TqFileUploadLogic::SetResVersion(std::string pResVersion) {
    if (mInfo) {
        mInfo->ResVersion = std::move(pResVersion);
    }
}

bool TqFileUploadLogic::PreCheckAndThrottle() {
    // The start time of 0 also refuses everything in the first 5 seconds of the clock. If the
    // first upload passes at 12 s, others are refused until 17 s and none after that. Saves and
    // logs share this one time.
    if (!mInfo || Clock::Time() - mTriggerTime < UploadInterval) {
        return false;
    }
    mTriggerTime = mTriggerTime == 0 ? Clock::Time() : mTriggerTime;
    return true;
}

void TqFileUploadLogic::UploadFile(int64_t pTimestamp) {
    if (!PreCheckAndThrottle()) {
        Log::Info("[Tq] UploadFile 初始化失败, 无法上传存档文件");
        return;
    }
    // Those that lie there directly, and not what other players have given.
    const auto isOwn = [](const fs::path& pFile) {
        // Gets the path relative to the folder, so anything in a subfolder has a parent and is
        // left out. The name is compared in lower case, which catches Visitor_1 as well.
        return !pFile.has_parent_path() && Engine::Lower(pFile.string()).find("visitor") == std::string::npos;
    };
    const fs::path saves = Engine::Folders::Get().Persistent / "SaveData";
    // Has to come before the folder is walked, or the copies would not be in the list.
    Engine::Call(CollectSaves, saves);
    UploadDirectory(saves, "SaveData", isOwn, pTimestamp);
}

void TqFileUploadLogic::UploadLogFile(int64_t pTimestamp) {
    if (!PreCheckAndThrottle()) {
        Log::Info("[Tq] UploadLogFile 初始化失败, 无法上传日志文件");
        return;
    }
    // The empty filter lets every file through, also those in subfolders.
    UploadDirectory(Engine::Folders::Get().Persistent / "EngineLogs", "EngineLogs", {}, pTimestamp);
}

void TqFileUploadLogic::UploadDirectory(const fs::path& pFolder, const std::string& pCategory, const Filter& pFilter,
                                        int64_t pTimestamp) const {
    std::error_code error;
    std::vector<fs::path> files;
    // With the error code a folder that cannot be opened gives an empty range instead of an
    // exception, and so ends in the message about an empty list.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(pFolder, error)) {
        const fs::path name = entry.path().lexically_relative(pFolder);
        if (entry.is_regular_file(error) && (!pFilter || pFilter(name))) {
            files.push_back(name);
        }
    }
    if (files.empty()) {
        Log::Info("[Tq] UploadDirectory 文件列表为空：" + pFolder.string());
    }
    // Fixed once for the whole batch, so that all its files arrive under the same time.
    const int64_t time = pTimestamp ? pTimestamp : Clock::UtcSeconds();
    for (const fs::path& file : files) {
        // A file in a subfolder keeps it at the end of the remote path, with forward slashes on
        // every system.
        const std::string remote = Format("{0}/{1}/{2}/{3}/{4}/{5}/{6}", "Android", pCategory, mInfo->Version,
                                          mInfo->ResVersion, mInfo->Uid, time, file.generic_string());
        // The callback holds its own copy of the name, since it may run long after this loop has
        // ended.
        TqFileUpload::UploadFile(remote, pFolder / file, [remote](bool pSuccess, const std::string& pMessage) {
            Log::Info(Format("[Tq] UploadDirectory 上传文件 = {0} 状态：{1} Msg = {2} ", remote,
                             pSuccess ? "True" : "False", pMessage));
        });
    }
}

}  // namespace Tq
