/*
 * Serves the settings of the reward animations out of one shared object. Get() loads it at first
 * use, the two TryGet functions search its lists by type through Find(), and ModifyCount() turns
 * an amount into a number of flying things.
 */
#include "presentation/rewards/RewardAnimsConfig.h"

#include "engine/core/NamedEnum.h"
#include "framework/core/ZelDriver.h"
#include "framework/logging/HLog.h"
#include "resources/IResService.h"

#include <algorithm>

using ZelFramework::Core::ZelDriver;

namespace Tolvar::Eliminate {
namespace {

// Duplicates of a type are allowed, and the first in the list wins. The pointer leads into the
// vector, so it holds only as long as the list isn't changed.
template <class Config, class Type>
Config* Find(std::vector<Config>& pConfigs, Type pType, const char* pFunction) {
    const auto found = std::ranges::find(pConfigs, pType, &Config::AnimType);
    if (found != pConfigs.end()) {
        return &*found;
    }
    ZelFramework::HLog::Error("RewardAnimsConfig {0} error! animType is : {1}", pFunction, Engine::NameOf(pType));
    return nullptr;
}

}  // namespace

// With modifiers 1 to 10 giving 3 and 5 to 20 giving 8, a count of 7 gives 3, 15 gives 8 and 30
// stays 30.
int RewardFlyAnimConfig::ModifyCount(int pCount) const {
    const auto fits = [&](const RewardCountModifier& pModifier) {
        return pModifier.From <= pCount && pCount <= pModifier.To;
    };
    const auto modifier = std::ranges::find_if(CountModifiers, fits);
    return UseCountModifier && modifier != CountModifiers.end() ? modifier->NewCount : pCount;
}

RewardAnimsConfig& RewardAnimsConfig::Get() {
    static std::shared_ptr<RewardAnimsConfig> config;
    if (!config) {
        config = ZelDriver::GlobalResSvc->LoadAsset<RewardAnimsConfig>("RewardAnimsConfig");
        if (!config) {  // the log says why
            // Keeping an empty config means that loading isn't tried again; each lookup then finds
            // nothing and returns null.
            config = std::make_shared<RewardAnimsConfig>();
        }
    }
    return *config;
}

RewardFlyAnimConfig* RewardAnimsConfig::TryGetRewardFlyAnimCfg(RewardFlyAnimType pType) {
    return Find(FlyDatas, pType, "TryGetRewardFlyAnimCfg");
}

RewardFloatingTextAnimConfig* RewardAnimsConfig::TryGetRewardFloatingTextAnimConfig(RewardFloatingTextAnimType pType) {
    return Find(FloatingTextDatas, pType, "TryGetRewardFloatingTextAnimConfig");
}

}  // namespace Tolvar::Eliminate
