#pragma once

#include "engine/async/Task.h"
#include "engine/net/Http.h"

#include <string>

namespace ZelFW {

/// Where uploads go. The key pair comes from the environment (CDN_ACCESS_KEY_ID, CDN_SECRET_ACCESS_KEY), never from the
/// package; without it the object store takes nothing.
struct CDNConfig {
    std::string TypeName = "amazon";  ///< or "HFS": a plain file server
    std::string Host = {};            ///< "https://bucket.store.example" or the file server's address
    std::string EndPoint = "ap-southeast-1";
    std::string AccessKeyID = {};
    std::string SecretAccessKey = {};

    void ReadKeys();
};

/// The headers by which the object store knows who sends the request. pTime is "20240131T090507Z".
std::vector<std::pair<std::string, std::string>> SignPut(const CDNConfig& pConfig, const std::string& pPath,
                                                         const std::string& pTime);

/// Puts files and texts on a server, several at a time; each is tried three times.
class CDNUpload {
public:
    explicit CDNUpload(CDNConfig pConfig) : mConfig(std::move(pConfig)) {}

    /// True when the server has taken the file.
    Engine::Task<bool> UploadFile(std::filesystem::path pFile, std::string pRemotePath);
    Engine::Task<bool> UploadText(std::string pContent, std::string pRemotePath);

private:
    Engine::Task<bool> Put(Engine::HttpRequest pRequest, std::string pRemotePath);

    CDNConfig mConfig;
    int mRunning = 0;
};

}  // namespace ZelFW
