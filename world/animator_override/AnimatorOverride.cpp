/*
 * Swaps the clips in an animator's states for those a manifest lists. Serve listens to the
 * animator, and each state it enters goes through ApplyState to Apply, SetOverride and Fill, which
 * does the replacing. IsReady finds the manifest when it is first needed, and overrideEntries
 * remembers the slots already tried. Other calls apply all entries, some slots or a single clip by
 * name.
 */
#include "world/animator_override/AnimatorOverride.h"

#include "engine/core/Call.h"
#include "engine/core/Strings.h"
#include "engine/scene/SceneObject.h"
#include "framework/core/ZelDriver.h"
#include "framework/util/Checksums.h"
#include "resources/IResService.h"

#include <algorithm>

using Engine::ClipSet;
using ZelFramework::Core::IResService;
using ZelFramework::Core::ZelDriver;

namespace AnimatorOverrideTool {

/// All of a path without parts, or of one that ends with a slash.
std::string_view AnimatorOverrideClipEntry::StateName() const {
    // "Base/Idle" gives "Idle", while "Idle" and "Base/" are returned whole. The result points
    // into statePath and must not outlive it.
    const size_t slash = statePath.rfind('/');
    const bool hasParts = slash != std::string::npos && slash + 1 < statePath.size();
    return std::string_view(statePath).substr(hasParts ? slash + 1 : 0);
}

int AnimatorOverrideClipEntry::StateHash() const {
    // The cast makes checksums above the int range negative, so a hash to compare must be signed
    // in the same way.
    return static_cast<int>(ZelFramework::Utility::CRC32::GetCrc32(StateName()));
}

std::shared_ptr<AnimatorOverrideManifest> AnimatorOverrideManifestRegistry::TryGetManifest(
    const Engine::Animator& pAnimator) const {
    const std::string name = pAnimator.States ? pAnimator.States->Name() : "";
    const auto isSame = [&](const auto& pManifest) {
        return pManifest && !name.empty() && Engine::EqualIgnoringCase(pManifest->controllerName, name);
    };
    // Searched from the back, so the last of several manifests for one machine wins. A machine
    // without a name matches none.
    const auto found = std::find_if(manifests.rbegin(), manifests.rend(), isSame);
    return found == manifests.rend() ? nullptr : *found;
}

// ---- Beside an animator

/// Looks for the manifest of the animator's machine until one is found. True when there is one.
bool AnimatorOverrideBehaviour::IsReady() {
    constexpr const char* Registry = "AnimatorOverrideManifestRegistry";
    if (!mAnimator || !mAnimator->States) {
        return false;
    }
    if (!manifest && !registry && IResService::Has(Registry)) {
        // Shared by all components but held weakly: the registry is loaded once while one of them
        // keeps it, and can go with the last.
        static std::weak_ptr<AnimatorOverrideManifestRegistry> sRegistry;
        registry = sRegistry.lock();
        if (!registry) {
            sRegistry = registry = ZelDriver::GlobalResSvc->LoadAsset<AnimatorOverrideManifestRegistry>(Registry);
        }
    }
    if (!manifest && registry) {
        manifest = registry->TryGetManifest(*mAnimator);
    }
    return manifest != nullptr;
}

void AnimatorOverrideBehaviour::OnWake() {
    // An animator set by Configure before waking is kept; otherwise the one on the same object is
    // taken.
    Serve(mAnimator ? mAnimator.Get() : Owner().Get<Engine::Animator>());
}

// The former animator is cleared and no longer listened to before the new one is taken, so serving
// the same one twice does not leave two listeners.
void AnimatorOverrideBehaviour::Serve(Engine::Animator* pAnimator) {
    if (mAnimator) {
        ClearOverrides();
        mAnimator->Entered.Remove(mListener);
    }
    mAnimator = pAnimator;
    if (mAnimator) {
        mListener = mAnimator->Entered.Add([this](const std::string& pState) { ApplyStateNameSync(pState); });
    }
}

void AnimatorOverrideBehaviour::Configure(Engine::Animator& pAnimator,
                                          std::shared_ptr<AnimatorOverrideManifest> pManifest,
                                          std::shared_ptr<AnimatorOverrideManifestRegistry> pRegistry,
                                          bool pApplyAllOnEnable) {
    // Comes before the new manifest is set, as it empties overrideEntries and lets the slots be
    // tried again. A null manifest is then looked up by IsReady, and a null registry keeps the
    // present one.
    Serve(&pAnimator);
    manifest = std::move(pManifest);
    registry = pRegistry ? std::move(pRegistry) : registry;
    applyAllOnEnable = pApplyAllOnEnable;
}

void AnimatorOverrideBehaviour::OnEnable() {
    if (applyAllOnEnable) {
        ApplyAllSync();
    }
}

/// The entries to apply: the first one of each slot, unless it names no clip.
std::vector<const AnimatorOverrideClipEntry*> AnimatorOverrideBehaviour::EntriesOfSlots() {
    // Beginning with the empty key keeps out entries without a slot.
    std::set<std::string_view> visited = {""};
    std::vector<const Entry*> entries;
    for (size_t i = 0; IsReady() && i < manifest->entries.size(); ++i) {
        const Entry& entry = manifest->entries[i];
        // The slot is marked before the path is looked at. With (A, no path), (A, x) and (B, y),
        // only B's entry is returned, as A has been used up.
        if (visited.insert(entry.slotKey).second && !entry.extractedClipPath.empty()) {
            entries.push_back(&entry);
        }
    }
    return entries;
}

int AnimatorOverrideBehaviour::ApplyAllSync() {
    return static_cast<int>(
        std::ranges::count_if(EntriesOfSlots(), [&](const Entry* pEntry) { return Apply(*pEntry); }));
}

Engine::Task<> AnimatorOverrideBehaviour::ApplyAllAsync(std::function<void(int)> pDone) {
    const std::vector<const Entry*> entries = EntriesOfSlots();
    // Keeps the manifest alive during the loads, because the entries point into it.
    const auto all = manifest;
    const Engine::Handle<AnimatorOverrideBehaviour> self(this);
    int count = 0;
    // The handle is tested before any member is read, since the component may be gone after a
    // wait.
    for (size_t i = 0; self && manifest == all && i < entries.size(); ++i) {
        auto clips = co_await ZelDriver::GlobalResSvc->LoadAssetAsync<ClipSet>(entries[i]->extractedClipPath);
        if (self && manifest == all) {  // the component may have ended or got other clips during the load
            count += SetOverride(*entries[i], std::move(clips)) ? 1 : 0;
        }
    }
    // Called even when the loop was cut short, with the number applied until then.
    Engine::Call(pDone, count);
}

/// Applies the first entry that matches, unless its slot has been filled or tried before.
template <class Matches>
bool AnimatorOverrideBehaviour::ApplyState(const Matches& pMatches) {
    if (!IsReady()) {
        return false;
    }
    const auto entry = std::ranges::find_if(manifest->entries, pMatches);
    // A slot tried before counts as success even if its clip was missing, so entering a state
    // again and again does not load each time.
    return entry != manifest->entries.end() && (overrideEntries.contains(entry->slotKey) || Apply(*entry));
}

bool AnimatorOverrideBehaviour::ApplyStateNameSync(std::string_view pState) {
    return ApplyState([&](const Entry& pEntry) { return pEntry.StateName() == pState; });
}

bool AnimatorOverrideBehaviour::ApplyStateHashSync(int pStateHash) {
    return ApplyState([&](const Entry& pEntry) { return pEntry.StateHash() == pStateHash; });
}

/// Applies the last entry whose field pText has this value.
bool AnimatorOverrideBehaviour::ApplyLast(std::string Entry::*pText, std::string_view pValue) {
    // Unlike ApplyState, this applies its entry even if the slot has been filled, and so can
    // replace a clip.
    if (!IsReady() || pValue.empty()) {
        return false;
    }
    const auto& entries = manifest->entries;
    const auto entry =
        std::find_if(entries.rbegin(), entries.rend(), [&](const Entry& pOne) { return pOne.*pText == pValue; });
    return entry != entries.rend() && Apply(*entry);
}

bool AnimatorOverrideBehaviour::ApplyStateSync(std::string_view pStatePath) {
    return ApplyLast(&Entry::statePath, pStatePath);
}

int AnimatorOverrideBehaviour::ApplySlotsSync(const std::set<std::string>& pSlotKeys) {
    return static_cast<int>(
        std::ranges::count_if(pSlotKeys, [&](const std::string& pSlot) { return ApplyLast(&Entry::slotKey, pSlot); }));
}

bool AnimatorOverrideBehaviour::ApplyClipNameSync(const std::string& pClipName) {
    const auto clips = pClipName.empty() ? nullptr : ZelDriver::GlobalResSvc->LoadAsset<ClipSet>(pClipName);
    if (!clips || clips->Clips.empty()) {
        return false;
    }
    // For "Walk", the placeholders "Walk" and "Hero_walk" are filled, but "Sidewalk" is not, as it
    // lacks the underscore. The slots are not noted in overrideEntries, so a manifest entry may
    // still replace the clip when its state is entered.
    return Fill(clips, clips->Clips.front().Name, [ending = "_" + pClipName](std::string_view pSlot) {
        // The minimum keeps the start within a name shorter than the ending.
        const std::string_view tail = pSlot.substr(pSlot.size() - std::min(pSlot.size(), ending.size()));
        return pSlot == std::string_view(ending).substr(1) || Engine::EqualIgnoringCase(tail, ending);
    });
}

bool AnimatorOverrideBehaviour::Apply(const Entry& pEntry) {
    return !pEntry.extractedClipPath.empty() &&
           SetOverride(pEntry, ZelDriver::GlobalResSvc->LoadAsset<ClipSet>(pEntry.extractedClipPath));
}

bool AnimatorOverrideBehaviour::SetOverride(const Entry& pEntry, std::shared_ptr<ClipSet> pClips) {
    // Noted before the clips are checked, so a failed try is remembered, too.
    overrideEntries.insert(pEntry.slotKey);
    return pClips && pClips->Find(pEntry.clipName) &&
           Fill(pClips, pEntry.clipName, [&](std::string_view pSlot) { return pSlot == pEntry.slotKey; });
}

/// Puts a clip into all placeholders whose names pIsMeant accepts. False when there are none.
template <class IsMeant>
bool AnimatorOverrideBehaviour::Fill(const std::shared_ptr<ClipSet>& pClips, const std::string& pClip,
                                     const IsMeant& pIsMeant) {
    bool isAnyFilled = false;
    if (mAnimator && mAnimator->States) {
        for (const auto& [name, state] : mAnimator->States->States) {
            if (pIsMeant(state.Clip)) {
                mAnimator->Override(state.Clip, pClips, pClip);
                isAnyFilled = true;
            }
        }
    }
    return isAnyFilled;
}

void AnimatorOverrideBehaviour::ClearOverrides() {
    overrideEntries.clear();
    if (mAnimator && mAnimator->States) {
        // Goes through all states instead of the noted slots, and so also reaches clips set by
        // ApplyClipNameSync.
        for (const auto& [name, state] : mAnimator->States->States) {
            mAnimator->Override(state.Clip, nullptr);
        }
    }
}

}  // namespace AnimatorOverrideTool
