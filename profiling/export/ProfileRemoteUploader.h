#pragma once

#include "engine/net/Http.h"
#include "engine/scene/Component.h"
#include "framework/scene/DeveloperTool.h"
#include "profiling/core/ProfileType.h"

namespace GamePerformanceProfiling::Export {

/// Files that wait to be sent, each once, in order. Usable from every thread.
class ProfileRemoteUploadQueue {
public:
    static void Enqueue(const std::string& pPath);
    /// Takes all of them.
    static std::vector<std::string> Drain();
    static int Count();
};

/// The server that takes them. Its token is never in a file that ships.
struct ProfileRemoteUploadConfig : ProfileObject {
    std::string endpointUrl;
    std::string authToken;
    bool enabled = true;
    int timeoutSeconds = 30;
    int retryCount = 1;
    OVERRIDE_FIELDS(endpointUrl, authToken, enabled, timeoutSeconds, retryCount)
};

struct ProfileRemoteUploader {
    static Engine::HttpRequest BuildUploadRequest(const ProfileRemoteUploadConfig& pConfig, const std::string& pFile);

    struct Result {
        bool Succeeded = false;
        std::string Text;  ///< the answer, or what went wrong
    };
    /// Tries again at once, as often as the settings say.
    static Engine::Task<Result> UploadFileAsync(ProfileRemoteUploadConfig pConfig, std::string pFile);

    /// Uploads one file after the other, and returns those that were not taken.
    static Engine::Task<std::vector<std::string>> UploadFilesAsync(ProfileRemoteUploadConfig pConfig,
                                                                   std::vector<std::string> pFiles);
};

/// Sends the files that wait in the queue; what fails waits for the next time. The server's address is that of Services,
/// the token that of the developer's settings, unless its own settings name others.
class ProfileUploads : public Engine::Component, public ZelFramework::DeveloperTool {
public:
    std::shared_ptr<ProfileRemoteUploadConfig> config;
    OVERRIDE_FIELDS(config)

    /// "Upload"
    std::vector<Operation> Operations() override;

private:
    static Engine::Task<> Upload(ProfileRemoteUploadConfig pConfig);
};

}  // namespace GamePerformanceProfiling::Export
