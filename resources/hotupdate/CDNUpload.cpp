#include "resources/hotupdate/CDNUpload.h"

#include <cstdlib>
#include <ctime>

#include "engine/assets/Digest.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"

using Engine::HmacSha256;
using Engine::HttpRequest;
using Engine::Task;

namespace ZelFW {

namespace {

constexpr int kMostAtOnce = 8;
constexpr int kAttempts = 3;
constexpr double kTimeout = 600;
constexpr const char* kPayload = "UNSIGNED-PAYLOAD";

/// The address must be sent as it was signed.
std::string EscapePath(const std::string& pPath) {
    std::string escaped;
    for (std::size_t begin = 0; begin <= pPath.size();) {
        const std::size_t end = std::min(pPath.find('/', begin), pPath.size());
        escaped += "/" + Engine::Http::Escape(pPath.substr(begin, end - begin));
        begin = end + 1;
    }
    return escaped;
}

std::string Now() {
    const std::time_t now = Engine::Clock::UtcMilliseconds() / 1000;
    std::tm utc{};
    gmtime_r(&now, &utc);
    char text[32];
    std::strftime(text, sizeof text, "%Y%m%dT%H%M%SZ", &utc);
    return text;
}

}  // namespace

void CDNConfig::ReadKeys() {
    const auto read = [](const char* pName) {
        const char* value = std::getenv(pName);
        return std::string(value ? value : "");
    };
    AccessKeyID = read("CDN_ACCESS_KEY_ID");
    SecretAccessKey = read("CDN_SECRET_ACCESS_KEY");
}

std::vector<std::pair<std::string, std::string>> SignPut(const CDNConfig& pConfig, const std::string& pPath,
                                                         const std::string& pTime) {
    const std::string signedHeaders = "host;x-amz-content-sha256;x-amz-date";
    const std::size_t scheme = pConfig.Host.find("://");
    const std::string host = scheme == std::string::npos ? pConfig.Host : pConfig.Host.substr(scheme + 3);
    const std::string request = "PUT\n" + EscapePath(pPath) + "\n\nhost:" + host +
                                "\nx-amz-content-sha256:" + kPayload + "\nx-amz-date:" + pTime + "\n\n" +
                                signedHeaders + "\n" + kPayload;
    const std::string day = pTime.substr(0, 8);
    const std::string scope = day + "/" + pConfig.EndPoint + "/s3/aws4_request";
    std::string key = "AWS4" + pConfig.SecretAccessKey;
    for (const std::string& part : {day, pConfig.EndPoint, std::string("s3"), std::string("aws4_request")}) {
        key = HmacSha256(key, part);
    }
    const std::string text = "AWS4-HMAC-SHA256\n" + pTime + "\n" + scope + "\n" + Engine::Sha256(request);
    return {{"x-amz-date", pTime},
            {"x-amz-content-sha256", kPayload},
            {"Authorization", "AWS4-HMAC-SHA256 Credential=" + pConfig.AccessKeyID + "/" + scope + ",SignedHeaders=" +
                                  signedHeaders + ",Signature=" + Engine::ToHex(HmacSha256(key, text))}};
}

Task<bool> CDNUpload::UploadFile(std::filesystem::path pFile, std::string pRemotePath) {
    HttpRequest request;
    request.BodyFile = std::move(pFile);
    return Put(std::move(request), std::move(pRemotePath));
}

Task<bool> CDNUpload::UploadText(std::string pContent, std::string pRemotePath) {
    HttpRequest request;
    request.Body = std::move(pContent);
    return Put(std::move(request), std::move(pRemotePath));
}

Task<bool> CDNUpload::Put(HttpRequest pRequest, std::string pRemotePath) {
    const bool store = mConfig.TypeName != "HFS";
    if (store && mConfig.SecretAccessKey.empty()) {
        Engine::Log::Warning(pRemotePath + " >> uploads are off: no key");
        co_return false;
    }
    const auto free = [this] { return mRunning < kMostAtOnce; };
    if (!free()) {
        co_await Engine::Until(free);
    }
    struct Turn {
        int& Running;
        ~Turn() { --Running; }
    } turn{++mRunning};

    pRequest.Method = "PUT";
    pRequest.Url = mConfig.Host + EscapePath(pRemotePath);
    pRequest.Timeout = kTimeout;
    std::string error;
    for (int attempt = 0; attempt < kAttempts; ++attempt) {
        if (store) {
            pRequest.Headers = SignPut(mConfig, pRemotePath, Now());
        }
        const Engine::HttpResponse response = co_await Engine::Http::Send(pRequest);
        if (response.Succeeded()) {
            co_return true;
        }
        error = response.Error;
    }
    Engine::Log::Warning(pRemotePath + " >> " + error);
    co_return false;
}

}  // namespace ZelFW
