#pragma once

#include "engine/async/Task.h"

#include <array>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace assetpack {

/// Content that comes when the player gets to it: an activity, a land of the home world. One group is downloaded at a
/// time. When the device is full, logs go first, then lands that the player has left.
class AssetPackManager {
public:
    static AssetPackManager& Instance();

    /// Templates that must come to life before their group counts as usable.
    std::map<std::string, std::string> Probes;
    float DownloadTimeout = 10;  ///< seconds without a byte

    /// Looks which groups are here already. Of others nothing is known until they are downloaded.
    void SetDownloadGroups(const std::vector<std::string>& pGroups);

    /// True when the group can be used. Whoever asks for a group on its way waits for the same download.
    Engine::Task<bool> Download(std::string pGroup);
    /// True when all can be used. Not tried once the device was too full for a group.
    Engine::Task<bool> DownloadAll(std::vector<std::string> pGroups);

    bool IsDownloaded(const std::string& pGroup) const { return GetDownloadProgress(pGroup) >= 1; }
    bool IsDownloading(const std::string& pGroup) const;

    static constexpr float Failed = -1;     ///< also for a group that nobody has asked for
    static constexpr float Unusable = -10;  ///< unknown, damaged, or too large for the device
    /// The progress from 0 to 1, or one of the above.
    float GetDownloadProgress(const std::string& pGroup) const;
    float GetDownloadProgress(std::span<const std::string> pGroups) const;

    /// Bytes still to be downloaded; 0 when a group is unknown.
    static int64_t GetDownloadSize(const std::vector<std::string>& pGroups);

    /// How many files were there.
    int RemoveAssetsByGroup(const std::vector<std::string>& pGroups);

    /// The land that is shown and the newest one: they stay.
    void OnSetCurrentLandId(int pCurrent, int pNewest) { mKeptLands = {pCurrent, pNewest}; }
    /// Which groups a land consists of.
    void AddDownloadQuarnDic(int pLand, std::vector<std::string> pGroups) { mLands[pLand] = std::move(pGroups); }

private:
    Engine::Task<float> Fetch(const std::string& pGroup);
    bool MakeRoom(const std::string& pGroup, int64_t pBytes);
    bool CheckSubpackage(const std::string& pGroup) const;

    std::map<std::string, float> mProgress;
    std::map<int, std::vector<std::string>> mLands;
    std::array<int, 2> mKeptLands = {};
    bool mBusy = false;
    bool mIsDownloadBlocked = false;
};

/// Whether the device has room for so much, beside what is kept for saved games.
bool HasRoom(int64_t pBytes);

/// "1.50KB"; halves are rounded to the even digit.
std::string ToDownloadSizeString(double pBytes, bool pKeepDecimal, bool pIncludeUnit);

}  // namespace assetpack
