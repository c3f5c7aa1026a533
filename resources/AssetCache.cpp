/*
 * Keeps assets by name, loads them on a miss and lets go of those out of use. Load and LoadAsync
 * get the entry from Find, fill it from the provider through Finish and end in Use, which counts
 * the call and returns a counted pointer. When the last copy of that pointer goes, GiveBack lowers
 * RefCount and may unload at once; otherwise unloading waits for a call to Trim. Entries stay in
 * the map after an unload, with their counts.
 */
#include "resources/AssetCache.h"

#include "engine/animation/Clip.h"
#include "engine/assets/Packages.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Templates.h"
#include "resources/AssetNames.h"

#include <algorithm>
#include <array>
#include <cmath>

using Engine::AssetClass;
using Engine::Assets;

namespace ZeduvuRadur {
namespace {

// Failures in a row, since a success sets the count back to 0. From the fifth on they are logged,
// and Load asks the provider again only if Packages has the asset.
constexpr int MostFailures = 5;

// Read in both directions, and the first match wins: RawAsset gives TextAsset and Template gives
// SceneObject because those rows stand before the last two.
const auto& Classes() {
    static const std::array sClasses = {std::pair(AssetKind::SceneObject, &AssetClass::Of<Engine::Template>()),
                                        std::pair(AssetKind::AudioClip, &AssetClass::Of<Engine::AudioClip>()),
                                        std::pair(AssetKind::Texture, &AssetClass::Of<Engine::Texture>()),
                                        std::pair(AssetKind::TextAsset, &AssetClass::Of<Engine::RawAsset>()),
                                        std::pair(AssetKind::Sprite, &AssetClass::Of<Engine::Sprite>()),
                                        std::pair(AssetKind::Material, &AssetClass::Of<Engine::Material>()),
                                        std::pair(AssetKind::AnimationClip, &AssetClass::Of<Engine::ClipSet>()),
                                        // These serve no class of their own.
                                        std::pair(AssetKind::SettingsAsset, &AssetClass::Of<Engine::RawAsset>()),
                                        std::pair(AssetKind::Component, &AssetClass::Of<Engine::Template>())};
    return sClasses;
}

void DecayFrequency(CachedAsset& pEntry, double pNow) {
    if (pEntry.LastFrequencyUpdateTime <= 0) {
        pEntry.LastFrequencyUpdateTime = pNow;
    }
    const double window = pEntry.Settings.AssetLFUDecayWindow;
    // Whole windows count: with a window of 60 s and a factor of 0.5, 150 s make 2, so a score of
    // 8 falls to 2. The window is a divisor and must be above 0.
    const double windows = std::floor((pNow - pEntry.LastFrequencyUpdateTime) / window);
    if (windows < 1) {
        return;
    }
    pEntry.FrequencyScore *= std::pow(pEntry.Settings.AssetLFUDecayFactor, static_cast<float>(windows));
    if (pEntry.FrequencyScore < 0.001f) {
        pEntry.FrequencyScore = 0;
    }
    // Moves on by the counted windows and not to pNow, so that the 30 s left over count the next
    // time.
    pEntry.LastFrequencyUpdateTime += window * windows;
}

void CountUse(CachedAsset& pEntry, bool pPreload, bool pMiss) {
    const double now = Engine::Clock::RealTime();
    ++(pMiss ? pEntry.LoadCount : pEntry.CacheHitCount);
    DecayFrequency(pEntry, now);
    if (!pPreload) {
        ++pEntry.UseCount;
        ++pEntry.FrequencyScore;
    }
    // A real use ends the protection that IsIdle gives to preloaded assets.
    pEntry.IsPreload = pPreload;
    pEntry.LastUseTime = now;
    // Also takes an entry back from PendingRelease, so that Trim does not unload what has just
    // been used.
    pEntry.State = pEntry.Asset ? AssetCacheState::Loaded : AssetCacheState::Failed;
}

/// A provider that has no request for it has failed.
void Finish(CachedAsset& pEntry, const std::shared_ptr<Engine::AssetRequest>& pRequest) {
    pEntry.Asset = pRequest ? pRequest->Get<Engine::Asset>() : nullptr;
    // A request that gave nothing is forgotten, so that the next one tries again.
    pEntry.Request.reset();
    pEntry.FailedCount = pEntry.Asset ? 0 : pEntry.FailedCount + 1;
    if (pEntry.FailedCount >= MostFailures) {
        Engine::Log::Error("[Pool]资源 '" + pEntry.Key + "' 加载失败次数达到 " + std::to_string(pEntry.FailedCount) +
                           " 次，可能存在资源丢失或加载异常，请检查资源路径和加载逻辑。");
    }
}

void Unload(CachedAsset& pEntry) {
    // Drops the cache's own reference; a pointer handed out earlier keeps its asset alive.
    pEntry.Asset.reset();
    pEntry.State = AssetCacheState::Unloaded;
    pEntry.LastUseTime = Engine::Clock::RealTime();
    ++pEntry.UnloadCount;
}

void GiveBack(CachedAsset& pEntry) {
    --pEntry.RefCount;
    ++pEntry.ReleaseCount;
    pEntry.LastUseTime = Engine::Clock::RealTime();
    if (pEntry.RefCount == 0 && pEntry.Asset && pEntry.Settings.AssetReleaseMode == CacheReleaseMode::Immediately) {
        Unload(pEntry);
    }
}

bool IsIdle(CachedAsset& pEntry, bool pAggressive, float pIdleScale, double pNow) {
    if (pEntry.RefCount > 0 || !pEntry.Asset) {
        return false;
    }
    // An aggressive trim takes whatever has no users, even in Manual mode; a preloaded asset still
    // waiting for its first use goes by the rules below.
    if (pAggressive && !pEntry.IsPreload) {
        return true;
    }
    // A scale above 1 shortens the wait: 60 s at scale 2 become 30 s.
    const double idle = pEntry.Settings.AssetIdleSeconds / (pIdleScale > 0 ? pIdleScale : 1);
    const bool timeout = pNow - pEntry.LastUseTime >= idle;
    switch (pEntry.Settings.AssetReleaseMode) {
        case CacheReleaseMode::Immediately: return true;
        case CacheReleaseMode::IdleTimeout: return timeout;
        case CacheReleaseMode::LFU:
            // The score is brought up to date first, as time alone does not lower it.
            DecayFrequency(pEntry, pNow);
            return timeout && pEntry.FrequencyScore < static_cast<float>(pEntry.Settings.AssetUseFrequencyThreshold);
        case CacheReleaseMode::Manual: break;
    }
    return false;
}

}  // namespace

AssetKind KindOf(const AssetClass& pClass) {
    const auto known = std::ranges::find(Classes(), &pClass, [](const auto& pRow) { return pRow.second; });
    return known == Classes().end() ? AssetKind::Object : known->first;
}

const AssetClass* ClassOf(AssetKind pKind) {
    const auto known = std::ranges::find(Classes(), pKind, [](const auto& pRow) { return pRow.first; });
    return known == Classes().end() ? nullptr : known->second;
}

std::shared_ptr<Engine::AssetRequest> AssetCache::LoadFromPackages(std::string_view pKey, const AssetClass& pClass,
                                                                   int pPriority) {
    return Assets::Request(assetpack::GetAssetPathByName(pKey), pClass, pPriority);
}

void AssetCache::SetAssetProvider(Provider pProvider) {
    // An empty provider brings the default back, so mProvider is not left empty here.
    mProvider = pProvider ? std::move(pProvider) : &LoadFromPackages;
}

std::shared_ptr<CachedAsset> AssetCache::Find(std::string_view pKey, AssetKind pKind) {
    auto at = mEntries.find(pKey);
    if (at == mEntries.end()) {
        at = mEntries.emplace(pKey, std::make_shared<CachedAsset>()).first;
        at->second->Key = pKey;
        // The name alone is the key, so the first caller's kind decides the settings; a later
        // caller of another class shares the entry, and Use checks the class.
        at->second->Settings = mSettings(pKey, pKind);
    }
    return at->second;
}

bool AssetCache::IsLoaded(std::string_view pKey) const {
    const auto at = mEntries.find(pKey);
    return at != mEntries.end() && at->second->Asset;
}

std::shared_ptr<Engine::Asset> AssetCache::Load(std::string_view pKey, const AssetClass& pClass, bool pPreload) {
    const std::shared_ptr<CachedAsset> entry = Find(pKey, KindOf(pClass));
    // What was missing so often can only come with a download.
    const bool miss = !entry->Asset &&
                      (entry->FailedCount < MostFailures || Engine::Packages::Has(assetpack::GetAssetPathByName(pKey)));
    if (miss) {
        // Does not join a request that LoadAsync has under way but makes its own, and completes it
        // before Finish reads the asset.
        const auto request = mProvider(pKey, pClass, Assets::HighestPriority);
        if (request) {
            request->Complete();
        }
        Finish(*entry, request);
    }
    return Use(entry, pClass, pPreload, miss);
}

// pKey is a copy because the task can outlive the caller's string; the object behind pClass must
// live until the task ends.
Engine::Task<std::shared_ptr<Engine::Asset>> AssetCache::LoadAsync(std::string pKey, const AssetClass& pClass,
                                                                   bool pPreload, int pPriority) {
    const std::shared_ptr<CachedAsset> entry = Find(pKey, KindOf(pClass));
    // A caller that finds a request under way joins it and counts as a cache hit.
    const bool miss = !entry->Asset && !entry->Request;
    if (miss) {
        entry->State = AssetCacheState::Loading;
        entry->Request = mProvider(pKey, pClass, pPriority);
        if (!entry->Request) {
            Finish(*entry, nullptr);
        }
    }
    // Holds its own pointer, since Finish clears entry->Request while others may still wait.
    if (const std::shared_ptr<Engine::AssetRequest> request = entry->Request) {
        co_await Engine::Loaded(request);
        // Several callers can resume from one request; the first finishes it, so a failure is
        // counted once.
        if (entry->Request == request) {
            Finish(*entry, request);
        } else if (!entry->Asset) {
            entry->Asset = request->Get<Engine::Asset>();  // the first who got it has let go of it at once
        }
    }
    co_return Use(entry, pClass, pPreload, miss);
}

std::shared_ptr<Engine::Asset> AssetCache::Use(const std::shared_ptr<CachedAsset>& pEntry, const AssetClass& pClass,
                                               bool pPreload, bool pMiss) {
    CountUse(*pEntry, pPreload, pMiss);
    // A preload gets null even when it worked, as does a caller whose class does not fit; the call
    // has been counted by then.
    if (pPreload || !pEntry->Asset || !pClass.Includes(*pEntry->Asset)) {
        return nullptr;
    }
    // Counts calls, not copies: two loads make 2, and copying one of the pointers changes nothing.
    ++pEntry->RefCount;
    Engine::Asset* bare = pEntry->Asset.get();
    // The deleter lets go of its own hold before GiveBack, so that an unload there can free the
    // asset. It shares the entry too, which therefore stays valid even if the cache is gone.
    return {bare, [pEntry, asset = pEntry->Asset](Engine::Asset*) mutable {
                asset.reset();
                GiveBack(*pEntry);
            }};
}

void AssetCache::Trim(bool pAggressive, double pDelay, float pIdleScale) {
    const double now = Engine::Clock::RealTime();
    for (const auto& [key, entry] : mEntries) {
        if (entry->State == AssetCacheState::Loaded && IsIdle(*entry, pAggressive, pIdleScale, now)) {
            entry->State = AssetCacheState::PendingRelease;
            // The delay runs from the marking: marked at 100 with a pDelay of 10, the entry is
            // unloaded by the first Trim at 110 or later. An aggressive trim or a delay of 0 does
            // both steps in one pass.
            entry->LastUseTime = now;
        }
        if (entry->State == AssetCacheState::PendingRelease && (pAggressive || now - entry->LastUseTime >= pDelay)) {
            Unload(*entry);
        }
    }
}

}  // namespace ZeduvuRadur
