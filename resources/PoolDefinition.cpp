/*
 * Lists the fields of the pool settings for the data layer, checks their ranges and works out the
 * limits that hold for a single key. Each Describe names the fields of its own struct first and
 * then tests the values, so nested structs bring their own checks. GetInstanceSettings lays the
 * entry of a key over the general limits of its definition.
 */
#include "resources/PoolDefinition.h"

#include <algorithm>

namespace ZeduvuRadur {

void PoolInstanceSettings::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(PreloadCount, PreloadPerFrame, MaxInstances, MaxInactive, MinInactive, Expandable);
    // MaxInactive is left out on purpose of the rule: a value below 0 has a meaning there, namely
    // that all returning instances are kept.
    pFields.Check(PreloadCount >= 0 && PreloadPerFrame >= 0 && MaxInstances >= 0 && MinInactive >= 0,
                  "has a count below 0");
}

void PoolSettings::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(InstanceSettings, PreloadWaitFrames, InstanceTrimMode, InstanceIdleSeconds, Priority,
                DefaultRecycleMode, DefaultRecycleDelay, AssetReleaseMode, AssetIdleSeconds, AssetUseFrequencyThreshold,
                AssetLFUDecayWindow, AssetLFUDecayFactor);
    pFields.Check(
        PreloadWaitFrames >= 0 && InstanceIdleSeconds >= 0 && DefaultRecycleDelay >= 0 && AssetIdleSeconds >= 0,
        "has a time below 0");
    pFields.Check(AssetUseFrequencyThreshold >= 1, "AssetUseFrequencyThreshold must be at least 1");
    pFields.Check(AssetLFUDecayWindow >= 1, "AssetLFUDecayWindow must be at least 1");
    // Both ends are allowed.
    pFields.Check(AssetLFUDecayFactor >= 0.1f && AssetLFUDecayFactor <= 0.95f,
                  "AssetLFUDecayFactor must be from 0.1 to 0.95");
}

void PoolAssetEntry::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Name, Settings);
}

void PoolDefinition::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Key, IsTypePool, Kind, AssetKind, AutoPreloadEvent, PauseInstanceLeaveHall, BindAssets, selfRoot,
                DisableRoot, IsRectTransform, instNameEndWithClone, DefaultSetting);
}

void PoolDefinitionCollection::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(IdleCheckInterval, PreloadLimitLevel, trimInterval, trimPerPoolPerTick, cacheDelayReleaseThreshold,
                aggressiveTrimOnLowMemory, defaultDefinition, Definitions);
    pFields.Check(trimInterval >= 0.1f, "trimInterval must be 0.1 or more");
    pFields.Check(trimPerPoolPerTick >= 1, "trimPerPoolPerTick must be 1 or more");
    pFields.Check(IdleCheckInterval >= 0 && IdleCheckInterval <= 300, "IdleCheckInterval must be from 0 to 300");
}

PoolInstanceSettings PoolDefinition::GetInstanceSettings(std::string_view pKey) const {
    const PoolInstanceSettings& general = DefaultSetting.InstanceSettings;
    // The first entry with this name counts, so a second one for the same key has no effect. A key
    // without an entry gets the general limits unchanged.
    const auto entry = std::ranges::find(BindAssets, pKey, &PoolAssetEntry::Name);
    if (entry == BindAssets.end()) {
        return general;
    }
    PoolInstanceSettings own = entry->Settings;
    // Works on a copy, so the entry itself keeps its zeros. With the default general limits, an
    // entry with PreloadCount 3, MaxInactive 5 and zeros elsewhere yields 3 and 5 as given,
    // MaxInstances 20, and 0 for PreloadPerFrame and MinInactive. An entry therefore cannot ask
    // for 0 where the definition has a higher count.
    for (const auto field : {&PoolInstanceSettings::PreloadCount, &PoolInstanceSettings::PreloadPerFrame,
                             &PoolInstanceSettings::MaxInstances, &PoolInstanceSettings::MaxInactive,
                             &PoolInstanceSettings::MinInactive}) {
        if (own.*field < 1) {
            own.*field = general.*field;
        }
    }
    if (own.Expandable == PoolExpandType::None) {
        own.Expandable = general.Expandable;
    }
    return own;
}

}  // namespace ZeduvuRadur
