/*
 * Keeps one list of file paths that wait to be sent, and posts those files to a server over HTTP.
 * The "Upload" operation fills the gaps in a copy of its settings and starts a routine that
 * empties the list, sends the files one after the other and puts back the paths that failed. One
 * mutex guards every access to the list.
 */
#include "profiling/export/ProfileRemoteUploader.h"

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "framework/util/Format.h"
#include "platform/DeveloperSettings.h"
#include "platform/Services.h"

#include <algorithm>
#include <filesystem>
#include <mutex>

namespace GamePerformanceProfiling::Export {
namespace {

std::mutex sLock;
std::vector<std::string> sPending;

}  // namespace

// Trimming serves only the test for blank paths; the path is stored as given. A path that already
// waits is dropped, so "a.csv" queued twice is sent once.
void ProfileRemoteUploadQueue::Enqueue(const std::string& pPath) {
    const std::scoped_lock lock(sLock);
    if (!Engine::Trimmed(pPath).empty() && std::ranges::find(sPending, pPath) == sPending.end()) {
        sPending.push_back(pPath);
    }
}
std::vector<std::string> ProfileRemoteUploadQueue::Drain() {
    const std::scoped_lock lock(sLock);
    // Taking and emptying happen under one lock, so no path goes to two callers and none queued
    // meanwhile is lost.
    return std::exchange(sPending, {});
}
int ProfileRemoteUploadQueue::Count() {
    const std::scoped_lock lock(sLock);
    return static_cast<int>(sPending.size());
}

// Reads the whole file into memory and throws when that fails. The form carries only the file's
// name, without its directories.
Engine::HttpRequest ProfileRemoteUploader::BuildUploadRequest(const ProfileRemoteUploadConfig& pConfig,
                                                              const std::string& pFile) {
    const std::optional<std::string> bytes = Engine::ReadFile(pFile);
    if (!bytes) {
        throw std::runtime_error(pFile + " cannot be read");
    }
    Engine::HttpRequest request = {.Url = pConfig.endpointUrl, .Method = "POST"};
    request.Form = {{"file", *bytes, std::filesystem::path(pFile).filename(), "application/octet-stream"}};
    // At least one second: a setting of 0 or less becomes 1.
    request.Timeout = std::max(1, pConfig.timeoutSeconds);
    if (!pConfig.authToken.empty()) {
        request.Headers = {{"Authorization", "Bearer " + pConfig.authToken}};
    }
    return request;
}

Engine::Task<ProfileRemoteUploader::Result> ProfileRemoteUploader::UploadFileAsync(ProfileRemoteUploadConfig pConfig,
                                                                                   std::string pFile) {
    if (!pConfig.enabled || Engine::Trimmed(pConfig.endpointUrl).empty()) {
        co_return Result{false, "Remote upload disabled or endpoint missing."};
    }
    if (!std::filesystem::exists(pFile)) {
        co_return Result{false, "File not found: " + pFile};
    }
    Engine::HttpResponse response;
    // The first try is not counted as a retry: a retryCount of 1 sends at most twice, and 0 or a
    // negative one sends once.
    for (int attempt = 0; attempt <= std::max(0, pConfig.retryCount); ++attempt) {
        // Built anew for each try, because sending moves the request away.
        Engine::HttpRequest request = BuildUploadRequest(pConfig, pFile);
        response = co_await Engine::Http::Send(std::move(request));
        if (response.Succeeded()) {
            co_return Result{true, response.Body};
        }
    }
    // Holds the response of the last try only.
    co_return Result{false, response.Error.empty() ? "Unknown upload error." : response.Error};
}

Engine::Task<std::vector<std::string>> ProfileRemoteUploader::UploadFilesAsync(ProfileRemoteUploadConfig pConfig,
                                                                               std::vector<std::string> pFiles) {
    std::vector<std::string> failed;
    for (std::string& file : pFiles) {
        const Result result = co_await UploadFileAsync(pConfig, file);
        if (!result.Succeeded) {
            // Must come before the move below, which takes the name out of the file.
            Engine::Log::Warning("[Profiling] " + file + " was not uploaded: " + result.Text);
            failed.push_back(std::move(file));
        }
    }
    co_return failed;
}

std::vector<ZelFramework::DeveloperTool::Operation> ProfileUploads::Operations() {
    return {{"Upload", [this](const std::string&) {
                 // A copy, so that the defaults filled in below do not end up in the component's
                 // own settings.
                 ProfileRemoteUploadConfig server = config ? *config : ProfileRemoteUploadConfig();
                 const auto fill = [](std::string& pText, const std::string& pDefault) {
                     pText = pText.empty() ? pDefault : pText;
                 };
                 fill(server.endpointUrl, Tolvar::Services::Get().ProfileUrl);
                 fill(server.authToken, Tolvar::DeveloperSettings::Get().ProfileToken);
                 StartRoutine(Upload(std::move(server)));
             }}};
}

// Files queued while this runs wait for the next call. With uploads disabled each file counts as
// failed, so all of them return to the queue.
Engine::Task<> ProfileUploads::Upload(ProfileRemoteUploadConfig pConfig) {
    const std::vector<std::string> files = ProfileRemoteUploadQueue::Drain();
    const std::vector<std::string> failed = co_await ProfileRemoteUploader::UploadFilesAsync(std::move(pConfig), files);
    for (const std::string& file : failed) {
        ProfileRemoteUploadQueue::Enqueue(file);
    }
    // With 5 files taken and 2 failed this reports 3 and 2.
    Engine::Log::Info(ZelFramework::Format("[Profiling] {0} files are uploaded, {1} are not.",
                                           files.size() - failed.size(), failed.size()));
}

}  // namespace GamePerformanceProfiling::Export
