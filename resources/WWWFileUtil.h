#pragma once

#include "engine/ui/Graphics.h"

#include <functional>
#include <map>
#include <string>

namespace Tolvar {

/// Files of the web that scripts keep for a while. They download and write them; here is where, and which are on their
/// way, so that none is fetched twice at once.
class WWWFileUtil {
public:
    static WWWFileUtil& Instance();

    /// The file for an address.
    static std::string ChangeURLToNative(const std::string& pUrl);
    /// False when the file cannot be read. One that is no picture changes nothing.
    static bool SetTextureFromCache(Engine::RawPicture& pPicture, const std::string& pNativePath);

    bool IsDownloading(const std::string& pUrl) const { return mDownloads.contains(pUrl); }
    /// pStop ends it.
    void AddDownloadRoutine(const std::string& pUrl, std::function<void()> pStop);
    void RemoveDownloadRoutine(const std::string& pUrl, bool pIsStopRoutine);

private:
    std::map<std::string, std::function<void()>> mDownloads;
};

}  // namespace Tolvar
