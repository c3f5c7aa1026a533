/*
 * Maps web addresses to cache files, loads such a file into a picture, and keeps a table of
 * running downloads with the function that stops each. The table changes only through
 * AddDownloadRoutine and RemoveDownloadRoutine, so an entry stays until it is taken out.
 */
#include "resources/WWWFileUtil.h"

#include "engine/core/Digest.h"
#include "engine/core/Files.h"
#include "engine/render/ForeignPicture.h"
#include "engine/render/Texture.h"
#include "framework/logging/HLog.h"
#include "framework/util/Base64.h"
#include "platform/Services.h"

#include <algorithm>

namespace Tolvar {

WWWFileUtil& WWWFileUtil::Instance() {
    static WWWFileUtil sInstance;
    return sInstance;
}

std::string WWWFileUtil::ChangeURLToNative(const std::string& pUrl) {
    std::string name = ZelFramework::ToBase64(Engine::Md5Bytes(pUrl));
    // A slash in the Base64 text would be read as a folder.
    std::ranges::replace(name, '/', '_');
    std::filesystem::create_directories(Services::CacheFilePath());
    return Services::CacheFilePath() + name;
}

bool WWWFileUtil::SetTextureFromCache(Engine::RawPicture& pPicture, const std::string& pNativePath) {
    const auto bytes = Engine::ReadFile(pNativePath);
    if (const std::string picture = Engine::ForeignPictureToPng(bytes.value_or("")); !picture.empty()) {
        pPicture.Texture = Engine::Texture::Read(picture, pNativePath);
    }
    return bytes.has_value();
}

void WWWFileUtil::AddDownloadRoutine(const std::string& pUrl, std::function<void()> pStop) {
    if (IsDownloading(pUrl)) {
        ZelFramework::HLog::Warning("当前已有当前url{0}, 将会覆盖掉!", pUrl);
    }
    // An older stop function for this address is dropped without being called.
    mDownloads[pUrl] = std::move(pStop);
}

void WWWFileUtil::RemoveDownloadRoutine(const std::string& pUrl, bool pIsStopRoutine) {
    // Taken out before the call, so a stop function that calls back in here finds its entry gone.
    const auto download = mDownloads.extract(pUrl);
    if (!download.empty() && pIsStopRoutine && download.mapped()) {
        download.mapped()();
    }
}

}  // namespace Tolvar
