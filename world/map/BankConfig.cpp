/*
 * Looks up the path of a sound by its name in a list that is read on the first call and kept for
 * the rest of the run.
 */
#include "world/map/BankConfig.h"

#include "engine/core/Log.h"
#include "resources/IResService.h"

#include <algorithm>

namespace Tolvar::Build {

std::string BankConfig::GetAudioPath(std::string_view pAudioName) {
    static const auto sConfig = [] {
        constexpr const char* name = "BankConfig";
        return Engine::DataFile(ZelFramework::Core::IResService::LoadText(name).value_or("{}"), name)
            .Root()
            .As<BankConfig>();
    }();
    const auto& items = sConfig.audioItems;
    // Searches from the back, so the last item is met first; an empty name matches nothing.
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
