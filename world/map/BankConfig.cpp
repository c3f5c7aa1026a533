#include "world/map/BankConfig.h"

#include "engine/assets/Assets.h"
#include "engine/core/Log.h"
#include "resources/AssetNames.h"

#include <algorithm>

namespace Tolvar::Build {

std::string BankConfig::GetAudioPath(std::string_view pAudioName) {
    static const auto sConfig = [] {
        const std::string path = assetpack::GetAssetPathByName("BankConfig");
        return Engine::DataFile(Engine::LoadAsset(path).value_or("{}"), path).Root().As<BankConfig>();
    }();
    const auto& items = sConfig.audioItems;
    const auto item = std::find_if(items.rbegin(), items.rend(), [&](const AudioItem& pItem) {
        return !pAudioName.empty() && pItem.audioName == pAudioName;
    });
    if (item == items.rend()) {
        Engine::Log::Warning("找不到音频: " + std::string(pAudioName));
        return "";
    }
    return item->audioPath;
}

}  // namespace Tolvar::Build
