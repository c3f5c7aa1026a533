#pragma once

#include "resources/PoolExtends.h"

namespace ZeduvuRadur {

/// Assets of one class that are loaded and let go together.
///
///     auto& group = AssetGroup::Of("shop").AddAssets({"sprite_coin", "sprite_heart"});
///     group.PrepareAssets<Sprite>();  // until IsDone()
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

    /// Loads what has not been asked for yet, without holding up the frame, or at once.
    template <class T>
    AssetGroup& PrepareAssets(bool pAsync = true) {
        for (auto& [name, asset] : mAssets) {
            if (!asset && !pAsync) {
                asset = std::make_shared<AssetRef>(PoolExtends::LoadAsset<T>(name), true);
            } else if (!asset) {
                asset = std::make_shared<AssetRef>();
                Engine::Forget(Load<T>(name, asset));
            }
        }
        return *this;
    }
    /// Nothing is on its way.
    bool IsDone() const {
        return std::ranges::none_of(mAssets, [](const auto& pAsset) { return pAsset.second && !pAsset.second->Done; });
    }

    /// Null while it is loading, when it is missing, or of another class. It stays loaded while somebody holds it.
    template <class T>
    std::shared_ptr<T> AcquireAsset(const std::string& pName, bool pLoadIfMissing = true) {
        const auto known = mAssets.find(pName);
        if (known != mAssets.end() && known->second) {
            return std::dynamic_pointer_cast<T>(known->second->Asset);
        }
        if (!pLoadIfMissing || pName.empty()) {
            return nullptr;
        }
        const std::shared_ptr<T> asset = PoolExtends::LoadAsset<T>(pName);
        mAssets[pName] = std::make_shared<AssetRef>(asset, true);
        return asset;
    }

    /// What nobody else holds, or everything; also what is still on its way. The names stay, and what was missing may
    /// be asked for again.
    void UnloadAll(bool pForce) {
        for (auto& [name, asset] : mAssets) {
            if (pForce || (asset && asset->Asset.use_count() <= 1)) {
                asset = nullptr;
            }
        }
    }

private:
    struct AssetRef {
        std::shared_ptr<Engine::Asset> Asset;
        bool Done = false;
    };
    /// Knows nothing of the group, which may have unloaded the asset when it comes.
    template <class T>
    static Engine::Task<> Load(std::string pName, std::shared_ptr<AssetRef> pAsset) {
        pAsset->Asset = co_await PoolExtends::LoadAssetAsync<T>(std::move(pName));
        pAsset->Done = true;
    }

    static inline std::map<std::string, AssetGroup, std::less<>> sGroups;

    std::map<std::string, std::shared_ptr<AssetRef>, std::less<>> mAssets;
};

}  // namespace ZeduvuRadur
