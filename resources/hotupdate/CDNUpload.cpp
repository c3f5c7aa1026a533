/*
 * Uploads files and texts by HTTP PUT, to an object store with signed requests or to a plain file
 * server. UploadFile and UploadText only fill a request; Put waits for a free slot, calls Try
 * until it reports no error or the tries run out, and hands the outcome to the registered
 * listener. The uploads of one CDNUpload share a block with the settings, the number running and
 * that listener. Put and Try are static and hold the block by shared pointer, so they can wind up
 * after the CDNUpload is gone, told to by its stop token.
 */
#include "resources/hotupdate/CDNUpload.h"

#include "engine/async/Jobs.h"
#include "engine/core/AtEnd.h"
#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "framework/logging/HLog.h"
#include "framework/util/TimeTickUtil.h"

#include <algorithm>
#include <cstdlib>

using Engine::HmacSha256;
using Engine::HttpRequest;
using Engine::Task;

namespace ZelFW {
namespace {

// Counts all tries, the first included.
constexpr int RetryMaxCount = 3;

/// The address must be sent as it was signed.
std::string EscapePath(const std::string& pPath) {
    std::string escaped;
    // Split at the slashes, so that these stay while the pieces between them are escaped. Each
    // piece gets a slash in front: a/b becomes /a/b, and a blank path becomes a single slash. A
    // leading slash in the path would come out doubled.
    for (std::size_t begin = 0; begin <= pPath.size();) {
        const std::size_t end = std::min(pPath.find('/', begin), pPath.size());
        escaped += "/" + Engine::Http::Escape(pPath.substr(begin, end - begin));
        begin = end + 1;
    }
    return escaped;
}

}  // namespace

void CDNConfig::ReadKeys() {
    const auto read = [](const char* pName) {
        const char* value = std::getenv(pName);
        // getenv gives null for a missing variable, and a string must not be built from null.
        return std::string(value ? value : "");
    };
    AccessKeyID = read("CDN_ACCESS_KEY_ID");
    SecretAccessKey = read("CDN_SECRET_ACCESS_KEY");
}

std::vector<std::pair<std::string, std::string>> SignPut(const CDNConfig& pConfig, const std::string& pPath,
                                                         const std::string& pTime, const std::string& pPayload) {
    const std::string signedHeaders = "host;x-amz-content-sha256;x-amz-date";
    const std::size_t scheme = pConfig.Host.find("://");
    // All that follows the scheme is signed as the host header, so Host must carry no path or
    // closing slash.
    const std::string host = scheme == std::string::npos ? pConfig.Host : pConfig.Host.substr(scheme + 3);
    // The headers stand in the order that signedHeaders names them; a change to one needs the same
    // in the other.
    const std::string request = "PUT\n" + EscapePath(pPath) + "\n\nhost:" + host +
                                "\nx-amz-content-sha256:" + pPayload + "\nx-amz-date:" + pTime + "\n\n" +
                                signedHeaders + "\n" + pPayload;
    const std::string day = pTime.substr(0, 8);
    const std::string scope = day + "/" + pConfig.EndPoint + "/s3/aws4_request";
    std::string key = "AWS4" + pConfig.SecretAccessKey;
    // Each result is the key of the next round, as raw bytes; only the final signature is turned
    // into hex. The key therefore holds for one day, region and service.
    for (const std::string& part : {day, pConfig.EndPoint, std::string("s3"), std::string("aws4_request")}) {
        key = HmacSha256(key, part);
    }
    const std::string text = "AWS4-HMAC-SHA256\n" + pTime + "\n" + scope + "\n" + Engine::Sha256(request);
    return {{"x-amz-date", pTime},
            {"x-amz-content-sha256", pPayload},
            {"Authorization", "AWS4-HMAC-SHA256 Credential=" + pConfig.AccessKeyID + "/" + scope + ",SignedHeaders=" +
                                  signedHeaders + ",Signature=" + Engine::ToHex(HmacSha256(key, text))}};
}

bool CDNConfig::IsValid() const {
    if (Host.empty()) {
        Engine::Log::Error("CDNConfig RemoteAssetsHost 不能为空!");
    }
    return !Host.empty();
}

CDNUpload::CDNUpload(CDNConfig pConfig) : mShared(std::make_shared<Shared>(std::move(pConfig))) {
    // With 0 no slot would ever be free, and each upload would wait until stopped.
    mShared->Config.UploadWorkerCount = std::clamp(mShared->Config.UploadWorkerCount, 1, 32);
}

void CDNUpload::RegisterUploadFinishEvent(std::function<void(const LogData&)> pFinished) {
    mShared->Finished = std::move(pFinished);
}

Task<bool> CDNUpload::UploadFile(std::filesystem::path pFile, std::string pRemotePath) {
    HttpRequest request;
    request.BodyFile = std::move(pFile);
    return Put(mShared, mStop.get_token(), std::move(request), std::move(pRemotePath));
}

Task<bool> CDNUpload::UploadText(std::string pContent, std::string pRemotePath) {
    HttpRequest request;
    request.Body = std::move(pContent);
    return Put(mShared, mStop.get_token(), std::move(request), std::move(pRemotePath));
}

Task<bool> CDNUpload::Put(std::shared_ptr<Shared> pShared, std::stop_token pStop, HttpRequest pRequest,
                          std::string pRemotePath) {
    const auto free = [&] { return pShared->Running < pShared->Config.UploadWorkerCount; };
    if (!free()) {
        co_await Engine::Until(free, pStop);
    }
    ++pShared->Running;
    const Engine::AtEnd ended([&running = pShared->Running] { --running; });

    // Must not be blank, or the loop would be skipped and the upload counted as done.
    std::string error = "stopped";
    for (int attempt = 0; attempt < RetryMaxCount && !error.empty() && !pStop.stop_requested(); ++attempt) {
        error = co_await Try(pShared, pStop, pRequest, pRemotePath);
    }
    // A stopped upload is neither logged nor reported, even if its last try went through.
    if (pStop.stop_requested()) {
        co_return false;
    }
    if (!error.empty()) {
        Engine::Log::Warning(pRemotePath + " >> " + error);
    }
    Engine::Call(pShared->Finished, LogData{pRemotePath, error.empty() ? "ok" : "error", "RemotePath : " + pRemotePath,
                                            ZelFramework::LocalTimeText("%Y%m%d %H:%M:%S")});
    co_return error.empty();
}

/// What went wrong; blank when nothing did.
Task<std::string> CDNUpload::Try(std::shared_ptr<Shared> pShared, std::stop_token pStop, HttpRequest pRequest,
                                 std::string pRemotePath) {
    const CDNConfig& config = pShared->Config;
    const bool isStore = config.TypeName != "HFS";
    pRequest.Method = "PUT";
    pRequest.Url = config.Host + EscapePath(pRemotePath);
    pRequest.Timeout = isStore ? 6000 : 600;
    if (isStore) {
        if (config.SecretAccessKey.empty()) {
            co_return "uploads are off: no key";
        }
        std::string payload = "UNSIGNED-PAYLOAD";
        if (!config.UseUnsignedPayload) {
            const auto hash = [file = pRequest.BodyFile, text = pRequest.Body] {
                return Engine::Sha256(file.empty() ? text : Engine::ReadFile(file).value_or(""));
            };
            payload = co_await Engine::OnWorker(hash);
        }
        // Signed anew for each try, so that the time in the signature is the current one.
        // Content-Type is not among the signed headers and can be added afterwards.
        pRequest.Headers = SignPut(config, pRemotePath, ZelFramework::UtcTimeText("%Y%m%dT%H%M%SZ"), payload);
        pRequest.Headers.emplace_back("Content-Type", "multipart/form-data");
    }
    const Engine::HttpResponse response = co_await Engine::Http::Send(std::move(pRequest), pStop);
    if (!response.Succeeded()) {
        co_return response.Error;
    }
    // The store has nothing to say when all is well.
    const bool isBlank = response.Body.find_first_not_of(" \t\r\n") == std::string::npos;
    // For a store, text in the body counts as failure even when the response succeeded; what a
    // file server writes back is ignored.
    co_return isStore && !isBlank ? response.Body : "";
}

}  // namespace ZelFW
