#pragma once

#include <string>

namespace Engine {
class Fields;
}

namespace Tolvar {

/// The servers that the game reports to, from "Services.json". A service without an address is not started.
struct Services {
    std::string TrackingUrl;  ///< takes the events of the game
    std::string CrashUrl;     ///< takes errors
    std::string CollectUrl;   ///< takes how smoothly the game runs
    std::string UploadUrl;    ///< takes the files that players send for support
    int AppId = 10001;
    int CollectAppId = 10000;
    void Describe(Engine::Fields& pFields);

    static Services& Get();
    /// One server on this machine plays them all; for this run only.
    void UseTestServer(const std::string& pUrl);

    void Start();
    /// Tells all of them who plays.
    static void SetPlayer(const std::string& pUid);
    static void SetContentVersion(const std::string& pVersion);
};

}  // namespace Tolvar
