#pragma once

#include "engine/animation/Animator.h"
#include "engine/async/Task.h"
#include "ui/ConfigAsset.h"

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

/// Characters may share one machine of states whose clips are placeholders. Each gets its own clips in their places,
/// which are loaded when they are about to be seen.
namespace AnimatorOverrideTool {

/// What a state really plays.
struct AnimatorOverrideClipEntry {
    std::string slotKey;            ///< the placeholder
    std::string statePath;          ///< "Base/Idle"; its last part is the state's name
    std::string extractedClipPath;  ///< the asset with the clip
    std::string clipName;           ///< in there
    std::string_view StateName() const;
    int StateHash() const;  ///< the CRC-32 of StateName(), for callers that know states by number
    FIELDS(slotKey, statePath, extractedClipPath, clipName)
};

/// The clips of one machine.
struct AnimatorOverrideManifest : Tolvar::ConfigAsset<AnimatorOverrideManifest> {
    std::string controllerName;  ///< that of the machine's file
    std::vector<AnimatorOverrideClipEntry> entries;
    FIELDS(controllerName, entries)
};

/// Manifests by the names of their machines, in any letters; the last one counts. The default one is the asset
/// "AnimatorOverrideManifestRegistry".
struct AnimatorOverrideManifestRegistry : Tolvar::ConfigAsset<AnimatorOverrideManifestRegistry> {
    std::vector<std::shared_ptr<AnimatorOverrideManifest>> manifests;
    FIELDS(manifests)
    std::shared_ptr<AnimatorOverrideManifest> TryGetManifest(const Engine::Animator& pAnimator) const;
};

/// Replaces the placeholders of an animator by its own clips: all at once, or each when its state is entered. The
/// placeholders return when this component is destroyed.
class AnimatorOverrideBehaviour : public Engine::Component {
public:
    std::shared_ptr<AnimatorOverrideManifest> manifest;          ///< if empty, looked up in the registry
    std::shared_ptr<AnimatorOverrideManifestRegistry> registry;  ///< if empty, the default registry
    bool applyAllOnEnable = false;
    OVERRIDE_FIELDS(manifest, registry, applyAllOnEnable)

    /// Changes the animator and its clips. Without pRegistry the present registry stays.
    void Configure(Engine::Animator& pAnimator, std::shared_ptr<AnimatorOverrideManifest> pManifest,
                   std::shared_ptr<AnimatorOverrideManifestRegistry> pRegistry, bool pApplyAllOnEnable);

    /// Fills all placeholders. Returns how many have got their clips.
    int ApplyAllSync();
    /// Fills all placeholders without holding up a frame. pDone hears how many have got their clips.
    Engine::Task<> ApplyAllAsync(std::function<void(int)> pDone);
    int ApplySlotsSync(const std::set<std::string>& pSlotKeys);
    bool ApplyStateSync(std::string_view pStatePath);
    /// False for a state that has none; one that could not be loaded is not asked for again.
    bool ApplyStateNameSync(std::string_view pState);
    bool ApplyStateHashSync(int pStateHash);
    /// Fills every placeholder that is called like the clip, or ends with "_" and its name in any letters. The clip is the
    /// first one of the asset with that name.
    bool ApplyClipNameSync(const std::string& pClipName);
    /// The placeholders again.
    void ClearOverrides();

    void OnWake() override;
    void OnEnable() override;
    void OnDestroy() override { Serve(nullptr); }

private:
    using Entry = AnimatorOverrideClipEntry;
    void Serve(Engine::Animator* pAnimator);
    bool IsReady();
    std::vector<const Entry*> EntriesOfSlots();
    template <class Matches>
    bool ApplyState(const Matches& pMatches);
    bool ApplyLast(std::string Entry::*pText, std::string_view pValue);
    bool Apply(const Entry& pEntry);
    bool SetOverride(const Entry& pEntry, std::shared_ptr<Engine::ClipSet> pClips);
    template <class IsMeant>
    bool Fill(const std::shared_ptr<Engine::ClipSet>& pClips, const std::string& pClip, const IsMeant& pIsMeant);

    Engine::Handle<Engine::Animator> mAnimator;
    int mListener = 0;                      // subscription to mAnimator->Entered
    std::set<std::string> overrideEntries;  // slots that are filled, or cannot be
};

}  // namespace AnimatorOverrideTool
