#include "world/animator_override/AnimatorOverride.h"

#include "engine/scene/SceneObject.h"
#include "framework/core/ZelDriver.h"
#include "resources/IResService.h"

#include <algorithm>
#include <cctype>

using Engine::ClipSet;
using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

namespace AnimatorOverrideTool {

template <class T>
static std::shared_ptr<T> ReadAs(const std::string& pBytes, const std::string& pAddress) {
    const Engine::DataFile file(pBytes, pAddress);
    auto asset = std::make_shared<T>();
    Engine::Fields::Read(file.Root(), *asset);
    return asset;
}

std::shared_ptr<AnimatorOverrideManifest> AnimatorOverrideManifest::Read(const std::string& pBytes,
                                                                         const std::string& pAddress) {
    return ReadAs<AnimatorOverrideManifest>(pBytes, pAddress);
}

std::shared_ptr<AnimatorOverrideManifestRegistry> AnimatorOverrideManifestRegistry::Read(const std::string& pBytes,
                                                                                         const std::string& pAddress) {
    return ReadAs<AnimatorOverrideManifestRegistry>(pBytes, pAddress);
}

/// All of a path without parts, or of one that ends with a slash.
std::string_view AnimatorOverrideClipEntry::StateName() const {
    const size_t slash = statePath.rfind('/');
    const bool hasParts = slash != std::string::npos && slash + 1 < statePath.size();
    return std::string_view(statePath).substr(hasParts ? slash + 1 : 0);
}

std::shared_ptr<AnimatorOverrideManifest> AnimatorOverrideManifestRegistry::TryGetManifest(
    const Engine::Animator& pAnimator) const {
    const std::string name = pAnimator.States ? pAnimator.States->Name() : "";
    const auto isSame = [&](const auto& pManifest) {
        return !name.empty() && std::ranges::equal(pManifest->controllerName, name, {}, ::tolower, ::tolower);
    };
    const auto found = std::find_if(manifests.rbegin(), manifests.rend(), isSame);
    return found == manifests.rend() ? nullptr : *found;
}

// ---- Beside an animator

void AnimatorOverrideBehaviour::OnWake() {
    mAnimator = Owner().Get<Engine::Animator>();
    if (!mAnimator) {
        return;
    }
    constexpr const char* Registry = "AnimatorOverrideManifestRegistry";
    if (!manifest && IResService::Has(Registry)) {
        static std::weak_ptr<AnimatorOverrideManifestRegistry> sRegistry;
        auto registry = sRegistry.lock();
        if (!registry) {
            sRegistry = registry = ZelDriver::GlobalResSvc->LoadAsset<AnimatorOverrideManifestRegistry>(Registry);
        }
        manifest = registry ? registry->TryGetManifest(*mAnimator) : nullptr;
    }
    mAnimator->Entered.Add([this](const std::string& pState) { ApplyStateNameSync(pState); });
}

void AnimatorOverrideBehaviour::OnEnable() {
    if (applyAllOnEnable) {
        ApplyAllSync();
    }
}

/// Applies all entries; of two for one slot the first counts.
int AnimatorOverrideBehaviour::ApplyAllSync() {
    std::set<std::string_view> visited;
    return manifest && mAnimator
               ? static_cast<int>(std::ranges::count_if(
                     manifest->entries,
                     [&](const Entry& pEntry) { return visited.insert(pEntry.slotKey).second && Apply(pEntry); }))
               : 0;
}

Engine::Task<> AnimatorOverrideBehaviour::ApplyAllAsync(std::function<void(int)> pDone) {
    int count = 0;
    std::set<std::string> visited;
    const auto all = manifest;  // it may get another one meanwhile
    for (size_t i = 0; all && mAnimator && i < all->entries.size(); ++i) {
        const Entry& entry = all->entries[i];
        if (visited.insert(entry.slotKey).second) {
            auto clips = co_await ZelDriver::GlobalResSvc->LoadAssetAsync<ClipSet>(entry.extractedClipPath);
            count += SetOverride(entry, std::move(clips)) ? 1 : 0;
        }
    }
    pDone(count);
}

template <class Matches>
bool AnimatorOverrideBehaviour::ApplyFirst(const Matches& pMatches) {
    if (!manifest || !mAnimator) {
        return false;
    }
    const auto entry = std::ranges::find_if(manifest->entries, pMatches);
    return entry != manifest->entries.end() && (overrideEntries.contains(entry->slotKey) || Apply(*entry));
}

bool AnimatorOverrideBehaviour::ApplyStateNameSync(std::string_view pState) {
    return ApplyFirst([&](const Entry& pEntry) { return pEntry.StateName() == pState; });
}

bool AnimatorOverrideBehaviour::ApplyStateSync(std::string_view pStatePath) {
    return ApplyFirst([&](const Entry& pEntry) { return pEntry.statePath == pStatePath; });
}

int AnimatorOverrideBehaviour::ApplySlotsSync(const std::vector<std::string>& pSlotKeys) {
    return static_cast<int>(std::ranges::count_if(pSlotKeys, [&](const std::string& pSlot) {
        return ApplyFirst([&](const Entry& pEntry) { return pEntry.slotKey == pSlot; });
    }));
}

bool AnimatorOverrideBehaviour::ApplyClipNameSync(const std::string& pClipName) {
    const auto clips = pClipName.empty() ? nullptr : ZelDriver::GlobalResSvc->LoadAsset<ClipSet>(pClipName);
    if (!clips || clips->Clips.empty() || !mAnimator || !mAnimator->States) {
        return false;
    }
    const auto isMeant = [ending = "_" + pClipName](std::string_view pSlot) {
        const std::string_view tail = pSlot.substr(pSlot.size() - std::min(pSlot.size(), ending.size()));
        return pSlot == std::string_view(ending).substr(1) || std::ranges::equal(tail, ending, {}, ::tolower, ::tolower);
    };
    bool isAnyFilled = false;
    for (const auto& [name, state] : mAnimator->States->States) {
        if (isMeant(state.Clip)) {
            mAnimator->Override(state.Clip, clips, clips->Clips.front().Name);
            isAnyFilled = true;
        }
    }
    return isAnyFilled;
}

bool AnimatorOverrideBehaviour::Apply(const Entry& pEntry) {
    return SetOverride(pEntry, ZelDriver::GlobalResSvc->LoadAsset<ClipSet>(pEntry.extractedClipPath));
}

bool AnimatorOverrideBehaviour::SetOverride(const Entry& pEntry, std::shared_ptr<ClipSet> pClips) {
    overrideEntries.insert(pEntry.slotKey);
    const bool isThere = pClips && pClips->Find(pEntry.clipName);
    if (isThere && mAnimator) {
        mAnimator->Override(pEntry.slotKey, std::move(pClips), pEntry.clipName);
    }
    return isThere;
}

void AnimatorOverrideBehaviour::ClearOverrides() {
    for (const std::string& slot : std::exchange(overrideEntries, {})) {
        if (mAnimator) {
            mAnimator->Override(slot, nullptr);
        }
    }
}

}  // namespace AnimatorOverrideTool
