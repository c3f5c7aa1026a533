#pragma once

#include "engine/core/Data.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZeduvuRadur {

/// What the keys of a definition are good for: to make objects, to be loaded, or, switched off, for nothing.
enum class PoolEntryKind { Entity, Asset, Class };
enum class AssetKind {
    Base,
    Object,
    SceneObject,
    Component,
    AudioClip,
    Texture,
    TextAsset,
    Sprite,
    Material,
    AnimationClip,
    SettingsAsset,
    SpriteAtlas
};
/// When an instance goes back by itself.
enum class RecycleMode { Manual, Delay, OnDisable, ParticleStopped };
/// When the cache lets go of an asset that nobody uses.
enum class CacheReleaseMode { Manual, IdleTimeout, LFU, Immediately };
enum class InstanceTrimMode { None, MaxInactiveOnly, IdleTimeout, Hybrid, TimeoutDisableAggressive };
enum class PoolPriority { High, Normal, Low };
enum class PoolExpandType { None, Auto, Disable };

/// Limits of one pool of instances. In the entry of a single key, 0 and None mean "as the definition says".
struct PoolInstanceSettings {
    int PreloadCount = 0;
    int PreloadPerFrame = 0;
    int MaxInstances = 0;  ///< unless it expands
    int MaxInactive = 0;   ///< kept when they come back; below 0 all are
    int MinInactive = 0;   ///< left alone by a normal trim
    PoolExpandType Expandable = PoolExpandType::None;

    void Describe(Engine::Fields& pFields);
};

struct PoolSettings {
    PoolInstanceSettings InstanceSettings = {.PreloadCount = 0,
                                             .PreloadPerFrame = 0,
                                             .MaxInstances = 20,
                                             .MaxInactive = 2,
                                             .MinInactive = 0,
                                             .Expandable = PoolExpandType::Auto};
    int PreloadWaitFrames = 0;
    ZeduvuRadur::InstanceTrimMode InstanceTrimMode = ZeduvuRadur::InstanceTrimMode::None;
    float InstanceIdleSeconds = 20;
    PoolPriority Priority = PoolPriority::Normal;
    RecycleMode DefaultRecycleMode = RecycleMode::Manual;
    float DefaultRecycleDelay = 2;

    CacheReleaseMode AssetReleaseMode = CacheReleaseMode::Manual;
    float AssetIdleSeconds = 30;
    int AssetUseFrequencyThreshold = 5;
    float AssetLFUDecayWindow = 60;
    float AssetLFUDecayFactor = 0.5f;

    void Describe(Engine::Fields& pFields);
};

struct PoolAssetEntry {
    std::string Name;
    PoolInstanceSettings Settings;

    void Describe(Engine::Fields& pFields);
};

/// One family of pooled things: the assets that it names, or all assets of a kind.
struct PoolDefinition {
    std::string Key;
    bool IsTypePool = false;
    PoolEntryKind Kind = PoolEntryKind::Entity;
    ZeduvuRadur::AssetKind AssetKind = ZeduvuRadur::AssetKind::SceneObject;
    int AutoPreloadEvent = 0;             ///< 0: preloaded at start
    bool PauseInstanceLeaveHall = false;  ///< spawns that can wait do so until the player is in the hall
    std::vector<PoolAssetEntry> BindAssets;
    bool selfRoot = false;         ///< an own parent for what is inactive …
    bool DisableRoot = false;      ///< … which hides it
    bool IsRectTransform = false;  ///< belongs to the interface
    bool instNameEndWithClone = true;
    PoolSettings DefaultSetting;

    /// What holds for one key.
    PoolInstanceSettings GetInstanceSettings(std::string_view pKey) const;
    void Describe(Engine::Fields& pFields);
};

struct PoolDefinitionCollection {
    float IdleCheckInterval = 120;          ///< seconds without a touch until the pools are emptied; 0 for never
    int PreloadLimitLevel = 6;              ///< events preload from this level on
    float trimInterval = 5;                 ///< seconds between two regular trims, which destroy …
    int trimPerPoolPerTick = 4;             ///< … at most so many objects of each pool
    float cacheDelayReleaseThreshold = 30;  ///< seconds that an unused asset still waits after it was marked
    bool aggressiveTrimOnLowMemory = true;
    PoolDefinition defaultDefinition;  ///< for objects that no other one names
    std::vector<PoolDefinition> Definitions;

    void Describe(Engine::Fields& pFields);
};

}  // namespace ZeduvuRadur
