/*
 * Sends requests to servers and turns each outcome into one callback that gets either the answer's
 * text or an error JSON. Get and Post build a request and hand it to Send, which checks the token
 * and the address before anything goes out; Download uses Fetch, which adds no token. Both
 * coroutines take their arguments by value, because they outlive the call that started them and
 * the caller's strings may be gone by then. Failures pass through CodeOf, which prefers the HTTP
 * status and falls back on the transport's outcome.
 */
#include "platform/HttpUtil.h"

#include "engine/core/Call.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/net/Http.h"
#include "framework/util/RuntimeUtil.h"

#include <algorithm>
#include <array>

using Engine::HttpOutcome;
using Engine::HttpRequest;
using Engine::HttpResponse;
using ZelFramework::Utility::RuntimeUtil::CompressByGzip;

namespace Tolvar {
namespace {

// NoToken stands for an empty token as well as for an address that may not have one. AnythingElse
// is the fallback for statuses and outcomes without a number of their own.
constexpr int NoToken = 100117, AnythingElse = 100799;

// The comparisons are exact, so the scheme must be in small letters and entries in TokenHosts must
// be spelled as in the address, without a port.
bool MayHaveToken(const std::string& pUrl) {
    const size_t scheme = pUrl.find("://");
    if (scheme == std::string::npos || (!pUrl.starts_with("https://") && !HttpUtil::AllowsPlainHttp)) {
        return false;
    }
    const std::string authority = pUrl.substr(scheme + 3, pUrl.find_first_of("/?#", scheme + 3) - scheme - 3);
    const std::string host = authority.substr(0, authority.rfind(':'));
    const auto& allowed = HttpUtil::TokenHosts;
    // An authority with '@' is refused because what precedes that sign is user information and not
    // the host.
    return authority.find('@') == std::string::npos &&
           (allowed.empty() || std::ranges::find(allowed, host) != allowed.end());
}

int CodeOf(const HttpResponse& pResponse) {
    // A status of 0 means that no HTTP answer came, so only then does the outcome decide.
    if (pResponse.Status != 0) {
        return HttpUtil::ClientErrorCode(pResponse.Status);
    }
    switch (pResponse.Outcome) {
        case HttpOutcome::ConnectionError: return 100798;
        case HttpOutcome::ProtocolError: return 100796;
        case HttpOutcome::DataError: return 100797;
        default: return AnythingElse;
    }
}

Engine::Task<> Send(HttpRequest pRequest, std::string pToken, HttpUtil::Callback pCallback) {
    if (pToken.empty() || !MayHaveToken(pRequest.Url)) {
        Engine::Log::Error("======> OnPost 网络错误 token  不存在");
        // Waiting a frame keeps the promise that the callback does not run during the call, even
        // though nothing is sent.
        co_await Engine::NextFrame();
        Engine::Call(pCallback, false, HttpUtil::ErrorJson(NoToken));
        co_return;
    }
    pRequest.Headers.emplace_back("Content-Type", "application/json");
    pRequest.Headers.emplace_back("token", pToken);
    // The check covered this address only; a redirect could take the token header to a host that
    // was not checked.
    pRequest.MaxRedirects = 0;
    // The request is moved away in the next step, so the address for the log has to be copied
    // first. The log leaves out the query.
    const std::string url = pRequest.Url;
    const HttpResponse response = co_await Engine::Http::Send(std::move(pRequest));
    // As redirects are not followed, a 302 can arrive here; it counts as a failure and, not being
    // in the table, becomes 100799.
    const bool succeeded = response.Succeeded() && response.Status < 300;
    if (!succeeded) {
        Engine::Log::Error("Post Fail-> " + url.substr(0, url.find('?')) + "\nerror:" + response.Error);
    }
    Engine::Call(pCallback, succeeded, succeeded ? response.Body : HttpUtil::ErrorJson(CodeOf(response)));
}

Engine::Task<> Fetch(HttpRequest pRequest, HttpUtil::Callback pCallback) {
    // An address without a host fails here with 100799, again one frame later.
    if (Engine::Http::HostOf(pRequest.Url).empty()) {
        co_await Engine::NextFrame();
        Engine::Call(pCallback, false, HttpUtil::ErrorJson(AnythingElse));
        co_return;
    }
    const HttpResponse response = co_await Engine::Http::Send(std::move(pRequest));
    Engine::Call(pCallback, response.Succeeded(),
                 response.Succeeded() ? response.Body : HttpUtil::ErrorJson(CodeOf(response)));
}

}  // namespace

bool HttpUtil::IsNetworkAvailable() {
    return Engine::Device::Get().Network != Engine::Reachability::None;
}

void HttpUtil::Get(const std::string& pUrl, const std::string& pToken, int pTimeout, Callback pCallback) {
    // A timeout of 0 becomes 4 here, while Post and Download pass theirs on unchanged.
    HttpRequest request{.Url = pUrl, .Timeout = static_cast<double>(pTimeout == 0 ? 4 : pTimeout)};
    Engine::Forget(Send(std::move(request), pToken, std::move(pCallback)));
}

void HttpUtil::Post(const std::string& pUrl, const std::string& pToken, const std::string& pJson, int pTimeout,
                    Callback pCallback, bool pZip) {
    // The body "1" stays when there is no JSON. It is not compressed even if pZip is set, so the
    // gzip header is added only along with a body that really is gzip.
    HttpRequest request{.Url = pUrl, .Method = "POST", .Body = "1", .Timeout = static_cast<double>(pTimeout)};
    if (!pJson.empty()) {
        request.Body = pZip ? CompressByGzip(pJson) : pJson;
        if (pZip) {
            request.Headers.emplace_back("Content-Encoding", "gzip");
        }
    }
    Engine::Forget(Send(std::move(request), pToken, std::move(pCallback)));
}

void HttpUtil::Download(const std::string& pUrl, int pTimeout, Callback pCallback) {
    HttpRequest request{.Url = pUrl, .Timeout = static_cast<double>(pTimeout)};
    Engine::Forget(Fetch(std::move(request), std::move(pCallback)));
}

std::string HttpUtil::ErrorJson(int pCode) {
    return "{\"code\":" + std::to_string(pCode) + ",\"data\":{}}";
}

int HttpUtil::ClientErrorCode(int pStatus) {
    static constexpr std::array<std::pair<int, int>, 15> Codes = {{{400, 100701},
                                                                   {401, 100702},
                                                                   {403, 100703},
                                                                   {404, 100704},
                                                                   {408, 100705},
                                                                   {409, 100706},
                                                                   {413, 100707},
                                                                   {415, 100708},
                                                                   {426, 100709},
                                                                   {429, 100710},
                                                                   {460, 100120},
                                                                   {500, 100711},
                                                                   {502, 100712},
                                                                   {503, 100713},
                                                                   {504, 100714}}};
    // The search compares the first number of each pair: 404 gives 100704, while 418 is not listed
    // and gives 100799.
    const auto found = std::ranges::find(Codes, pStatus, &std::pair<int, int>::first);
    return found == Codes.end() ? AnythingElse : found->second;
}

}  // namespace Tolvar
