/*
 * Names the fields of the audio descriptions for reading, works out how loud repeated sounds are,
 * and offers two helpers for editing the lists. Music and sounds share the common fields through
 * AudioItemConfig::Describe, which each kind calls after naming its own id.
 */
#include "audio/AudioConfig.h"

#include "engine/core/Log.h"
#include "engine/core/Strings.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <set>

namespace Tolvar {

void AudioItemConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(System, Loop, EventPath, BankNames, ClipName, NeedPreload, Volume, Length, Delay, Enable);
}

void BgmConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Bgm);
    AudioItemConfig::Describe(pFields);
}

void SoundConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Sound);
    AudioItemConfig::Describe(pFields);
    LIST_FIELDS(FrameMaxCount, VolumeDecreaseRatio, Diversity, DiversityCount);
}

float SoundConfig::CalculateVolume(int pPlayingIndex, const SoundConfig& pConfig) {
    // The first play has exponent 0 and so the full volume. With Volume 0.8, a ratio of 0.5 and
    // FrameMaxCount 2, the plays get 0.8, 0.4 and then 0.
    return pPlayingIndex > pConfig.FrameMaxCount ? 0
                                                 : pConfig.Volume * Pow(pConfig.VolumeDecreaseRatio, pPlayingIndex - 1);
}

float SoundConfig::Pow(float pBase, int pExponent) {
    if (pExponent < 0 || pExponent > 5) {
        ZelFramework::HLog::Error("Pow 尚未处理!");
        return pBase;
    }
    float power = 1;
    for (int i = 0; i < pExponent; ++i) {
        power *= pBase;
    }
    return power;
}

void AudioConfig::StripSame() {
    std::set<std::string> clips;
    std::erase_if(SoundConfigs, [&](const SoundConfig& pConfig) {
        // The name is entered before the system is looked at, so an event's clip name counts as
        // seen although events stay.
        const bool isSame = !clips.insert(pConfig.ClipName).second && pConfig.IsEngineOriginal();
        if (isSame) {
            Engine::Log::Warning(pConfig.ClipName);
        }
        return isSame;
    });
}

std::optional<int> AudioConfig::SearchAudioClipName(std::string_view pName) const {
    if (pName.empty()) {
        Engine::Log::Warning("请输入要搜索的音效名称");
        return std::nullopt;
    }
    const auto search = [&](const auto& pConfigs) -> std::optional<int> {
        for (const auto& config : pConfigs) {
            // Both sides are lowered, so "Click" finds "ui_click".
            if (Engine::Lower(config.ClipName).find(Engine::Lower(pName)) != std::string::npos) {
                return config.GetEnumId();
            }
        }
        return std::nullopt;
    };
    // Sounds are searched only when no music matches.
    const std::optional<int> bgm = search(BgmConfigs), found = bgm ? bgm : search(SoundConfigs);
    if (!found) {
        Engine::Log::Warning("未找到音效文件: " + std::string(pName));
    }
    return found;
}

}  // namespace Tolvar
