#pragma once

#include "engine/async/Task.h"
#include "engine/net/Http.h"

#include <functional>
#include <stop_token>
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
    int UploadWorkerCount = 8;       ///< uploads at once, 1 to 32
    bool UseUnsignedPayload = true;  ///< spares reading a file twice

    void ReadKeys();
    /// False, with a line in the log, without an address.
    bool IsValid() const;
};

/// The headers by which the object store knows who sends the request. pTime is "20240131T090507Z", pPayload the hash of
/// what is sent.
std::vector<std::pair<std::string, std::string>> SignPut(const CDNConfig& pConfig, const std::string& pPath,
                                                         const std::string& pTime,
                                                         const std::string& pPayload = "UNSIGNED-PAYLOAD");

/// Puts files and texts on a server, several at a time in the order in which they were given; each is tried three
/// times. When this ends, so do its uploads.
class CDNUpload {
public:
    explicit CDNUpload(CDNConfig pConfig);
    ~CDNUpload() { mStop.request_stop(); }

    /// True when the server has taken the file.
    Engine::Task<bool> UploadFile(std::filesystem::path pFile, std::string pRemotePath);
    Engine::Task<bool> UploadText(std::string pContent, std::string pRemotePath);

    /// An upload as those see it who keep a list of all.
    struct LogData {
        std::string Id;     ///< the remote path
        std::string State;  ///< "ok" or "error"
        std::string Info;
        std::string Time;  ///< "20240131 09:05:07"
    };
    void RegisterUploadFinishEvent(std::function<void(const LogData&)> pFinished);

private:
    struct Shared {
        CDNConfig Config;
        int Running = 0;
        std::function<void(const LogData&)> Finished;
    };
    static Engine::Task<bool> Put(std::shared_ptr<Shared> pShared, std::stop_token pStop, Engine::HttpRequest pRequest,
                                  std::string pRemotePath);
    static Engine::Task<std::string> Try(std::shared_ptr<Shared> pShared, std::stop_token pStop,
                                         Engine::HttpRequest pRequest, std::string pRemotePath);

    std::shared_ptr<Shared> mShared;
    std::stop_source mStop;
};

}  // namespace ZelFW
