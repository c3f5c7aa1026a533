#pragma once

#include "engine/async/Task.h"

#include <functional>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace assetpack {

/// Content that comes when the player gets to it: an activity, a land of the home world. One group is downloaded at a
/// time. When the device is full, logs go first, then lands that the player has left.
class ContentGroups {
public:
    /// pProbes names, for some groups, a template that must come to life before the group counts as usable; pProbe
    /// tries one.
    ContentGroups(std::map<std::string, std::string> pProbes, std::function<bool(const std::string&)> pProbe)
        : mProbes(std::move(pProbes)), mProbe(std::move(pProbe)) {}

    /// True when the group can be used. Whoever asks for a group on its way waits for the same download.
    Engine::Task<bool> Download(std::string pGroup);
    /// True when all can be used. Not tried once the device was too full for a group.
    Engine::Task<bool> DownloadAll(std::vector<std::string> pGroups);

    bool IsDownloaded(const std::string& pGroup) const { return GetDownloadProgress(pGroup) >= 1; }
    bool IsDownloading(const std::string& pGroup) const;

    static constexpr float kFailed = -1;     ///< also for a group that nobody has asked for
    static constexpr float kUnusable = -10;  ///< unknown, damaged, or too large for the device
    /// From 0 to 1, or one of the above.
    float GetDownloadProgress(const std::string& pGroup) const;
    float GetDownloadProgress(std::span<const std::string> pGroups) const;

    /// Bytes still to be downloaded; 0 for an unknown group.
    static int64_t GetDownloadSize(const std::string& pGroup);
    void Remove(const std::vector<std::string>& pGroups);

    /// The lands that must stay, and which groups a land consists of.
    void OnSetCurrentLandId(int pCurrent, int pNewest) { mKeptLands = {pCurrent, pNewest}; }
    void SetLandGroups(int pLand, std::vector<std::string> pGroups) { mLands[pLand] = std::move(pGroups); }

private:
    Engine::Task<float> Fetch(const std::string& pGroup);
    bool MakeRoom(int64_t pBytes);
    bool Usable(const std::string& pGroup) const;

    const std::map<std::string, std::string> mProbes;
    const std::function<bool(const std::string&)> mProbe;
    std::map<std::string, float> mProgress;
    std::map<int, std::vector<std::string>> mLands;
    std::vector<int> mKeptLands;
    bool mBusy = false;
    bool mIsDownloadBlocked = false;
};

/// "1.50KB"; halves are rounded to the even digit.
std::string ToDownloadSizeString(double pBytes, bool pKeepDecimal, bool pIncludeUnit);

}  // namespace assetpack
