#pragma once

#include <functional>
#include <string>
#include <vector>

namespace Tolvar {

/// Small JSON requests to the game's server. Each carries the session's token, which goes to checked peers only and
/// never follows a redirect.
class HttpUtil {
public:
    /// The answer's text, or {"code":…,"data":{}} with the client's own number of what went wrong. Never during the
    /// call.
    using Callback = std::function<void(bool pSucceeded, const std::string& pText)>;

    static inline std::string Token;
    static inline std::vector<std::string> TokenHosts;  ///< that may have it; empty for all
    static inline bool AllowsPlainHttp = false;         ///< for servers in the house

    static bool IsNetworkAvailable();

    static void Get(const std::string& pUrl, const std::string& pToken, int pTimeout, Callback pCallback);
    /// Sends a text; without one it only asks.
    static void Post(const std::string& pUrl, const std::string& pToken, const std::string& pJson, int pTimeout,
                     Callback pCallback, bool pZip = false);

    /// Any text of the web, without the token.
    static void Download(const std::string& pUrl, int pTimeout, Callback pCallback);

    static std::string ErrorJson(int pCode);
    /// The code of an answer with this status.
    static int ClientErrorCode(int pStatus);
};

}  // namespace Tolvar
