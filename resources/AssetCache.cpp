#include "resources/AssetCache.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "resources/AssetNames.h"

namespace ZeduvuRadur {

namespace {

void DecayFrequency(CachedAsset& pEntry, double pNow) {
    if (pEntry.LastFrequencyUpdateTime <= 0)
        pEntry.LastFrequencyUpdateTime = pNow;
    const double window = pEntry.Settings.AssetLFUDecayWindow;
    const double windows = std::floor((pNow - pEntry.LastFrequencyUpdateTime) / window);
    if (windows < 1)
        return;
    pEntry.FrequencyScore *= std::pow(pEntry.Settings.AssetLFUDecayFactor, static_cast<float>(windows));
    if (pEntry.FrequencyScore < 0.001f)
        pEntry.FrequencyScore = 0;
    pEntry.LastFrequencyUpdateTime += window * windows;
}

void Unload(CachedAsset& pEntry) {
    pEntry.Asset.reset();
    pEntry.State = AssetCacheState::Unloaded;
    pEntry.LastUseTime = Engine::Clock::RealTime();
    ++pEntry.UnloadCount;
}

bool IsIdle(CachedAsset& pEntry, bool pAggressive, float pIdleScale, double pNow) {
    if (pEntry.RefCount > 0 || !pEntry.Asset)
        return false;
    if (pAggressive && !pEntry.IsPreload)
        return true;
    double idle = pEntry.Settings.AssetIdleSeconds;
    if (pIdleScale > 0)
        idle /= pIdleScale;
    const bool timeout = pNow - pEntry.LastUseTime >= idle;
    switch (pEntry.Settings.AssetReleaseMode) {
        case CacheReleaseMode::Immediately:
            return true;
        case CacheReleaseMode::IdleTimeout:
            return timeout;
        case CacheReleaseMode::LFU:
            DecayFrequency(pEntry, pNow);
            return timeout &&
                   pEntry.FrequencyScore < static_cast<float>(std::max(pEntry.Settings.AssetUseFrequencyThreshold, 1));
        default:
            return false;
    }
}

}  // namespace

std::string AssetCache::PathOf(std::string_view pKey) {
    return assetpack::GetAssetPathByName(pKey);
}

std::shared_ptr<CachedAsset> AssetCache::Find(std::string_view pKey, AssetKind pKind) {
    auto at = mEntries.find(pKey);
    if (at == mEntries.end()) {
        at = mEntries.emplace(pKey, std::make_shared<CachedAsset>()).first;
        at->second->Key = pKey;
        at->second->Settings = mSettings(pKey, pKind);
    }
    return at->second;
}

bool AssetCache::IsLoaded(std::string_view pKey) const {
    const auto at = mEntries.find(pKey);
    return at != mEntries.end() && at->second->Asset;
}

void AssetCache::Finish(CachedAsset& pEntry, std::shared_ptr<Engine::Asset> pAsset) {
    pEntry.Asset = std::move(pAsset);
    // A request that gave nothing is forgotten, so that the next one tries again.
    pEntry.Request.reset();
    pEntry.FailedCount = pEntry.Asset ? 0 : pEntry.FailedCount + 1;
    if (pEntry.FailedCount >= kMostFailures)
        Engine::Log::Error("[Pool]资源 '" + pEntry.Key + "' 加载失败次数达到 " + std::to_string(pEntry.FailedCount) +
                           " 次，可能存在资源丢失或加载异常，请检查资源路径和加载逻辑。");
}

void AssetCache::CountUse(CachedAsset& pEntry, bool pPreload, bool pMiss) {
    const double now = Engine::Clock::RealTime();
    ++(pMiss ? pEntry.LoadCount : pEntry.CacheHitCount);
    DecayFrequency(pEntry, now);
    if (!pPreload) {
        ++pEntry.UseCount;
        ++pEntry.FrequencyScore;
    }
    pEntry.IsPreload = pPreload;
    pEntry.LastUseTime = now;
    pEntry.State = pEntry.Asset ? AssetCacheState::Loaded : AssetCacheState::Failed;
}

void AssetCache::GiveBack(CachedAsset& pEntry) {
    --pEntry.RefCount;
    ++pEntry.ReleaseCount;
    pEntry.LastUseTime = Engine::Clock::RealTime();
    if (pEntry.RefCount == 0 && pEntry.Asset && pEntry.Settings.AssetReleaseMode == CacheReleaseMode::Immediately)
        Unload(pEntry);
}

void AssetCache::Trim(bool pAggressive, double pDelay, float pIdleScale) {
    const double now = Engine::Clock::RealTime();
    for (const auto& [key, entry] : mEntries) {
        if (entry->State == AssetCacheState::Loaded && IsIdle(*entry, pAggressive, pIdleScale, now)) {
            entry->State = AssetCacheState::PendingRelease;
            entry->LastUseTime = now;
        }
        if (entry->State == AssetCacheState::PendingRelease && (pAggressive || now - entry->LastUseTime >= pDelay))
            Unload(*entry);
    }
}

}  // namespace ZeduvuRadur
