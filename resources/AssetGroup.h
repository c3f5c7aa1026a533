#pragma once

#include "resources/PoolService.h"

namespace ZeduvuRadur {

/// Assets of one class that are loaded and let go together.
///
///     auto& group = AssetGroup::Of("shop").AddAssets({"sprite_coin", "sprite_heart"});
///     co_await group.PrepareAssets<Sprite>();
class AssetGroup {
public:
    /// The group of this name, made when it is missing. Pools that clean up thoroughly unload what it no longer lends.
    static AssetGroup& Of(const std::string& pName) { return sGroups[pName]; }
    static void DisposeGroup(const std::string& pName) { sGroups.erase(pName); }
    static void UnloadGroups(bool pForce) {
        for (auto& [name, group] : sGroups) {
            group.UnloadAll(pForce);
        }
    }

    AssetGroup& AddAssets(const std::vector<std::string>& pNames) {
        for (const std::string& name : pNames) {
            if (!name.empty()) {
                mAssets.try_emplace(name);
            }
        }
        return *this;
    }
    size_t TotalCount() const { return mAssets.size(); }

    template <class T>
    Engine::Task<> PrepareAssets() {
        std::vector<std::string> names;
        for (const auto& [name, asset] : mAssets) {
            names.push_back(name);
        }
        for (const std::string& name : names) {
            std::shared_ptr<T> asset = co_await PoolService::Instance()->LoadAssetAsync<T>(name);
            if (const auto wanted = mAssets.find(name); wanted != mAssets.end()) {
                wanted->second = asset;
            }
        }
    }
    /// Null when it is missing or of another class. It stays loaded while somebody holds it.
    template <class T>
    std::shared_ptr<T> AcquireAsset(const std::string& pName, bool pLoadIfMissing = true) {
        const auto known = mAssets.find(pName);
        if (known != mAssets.end() && known->second) {
            return std::dynamic_pointer_cast<T>(known->second);
        }
        const std::shared_ptr<T> asset = pLoadIfMissing ? PoolService::Instance()->LoadAsset<T>(pName) : nullptr;
        if (asset) {
            mAssets[pName] = asset;
        }
        return asset;
    }

    /// What nobody else holds, or everything. The names stay.
    void UnloadAll(bool pForce) {
        for (auto& [name, asset] : mAssets) {
            if (pForce || asset.use_count() <= 1) {
                asset = nullptr;
            }
        }
    }

private:
    static inline std::map<std::string, AssetGroup, std::less<>> sGroups;

    std::map<std::string, std::shared_ptr<Engine::Asset>, std::less<>> mAssets;
};

}  // namespace ZeduvuRadur
