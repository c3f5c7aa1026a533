#pragma once

#include "engine/animation/Animator.h"
#include "engine/async/Task.h"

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
    FIELDS(slotKey, statePath, extractedClipPath, clipName)
};

/// The clips of one machine.
class AnimatorOverrideManifest : public Engine::Asset {
public:
    static std::shared_ptr<AnimatorOverrideManifest> Read(const std::string& pBytes, const std::string& pAddress);
    std::string controllerName;  ///< that of the machine's file
    std::vector<AnimatorOverrideClipEntry> entries;
    FIELDS(controllerName, entries)
};

/// Manifests by the names of their machines, in any letters; the last one counts. The default one is the asset
/// "AnimatorOverrideManifestRegistry".
class AnimatorOverrideManifestRegistry : public Engine::Asset {
public:
    static std::shared_ptr<AnimatorOverrideManifestRegistry> Read(const std::string& pBytes,
                                                                  const std::string& pAddress);
    std::vector<std::shared_ptr<AnimatorOverrideManifest>> manifests;
    FIELDS(manifests)
    std::shared_ptr<AnimatorOverrideManifest> TryGetManifest(const Engine::Animator& pAnimator) const;
};

/// Stands beside an animator and fills in its clips: all at once, or that of a state before it is played. A state that
/// the machine itself enters gets its clip then.
class AnimatorOverrideBehaviour : public Engine::Component {
public:
    std::shared_ptr<AnimatorOverrideManifest> manifest;  ///< if it has one of its own
    bool applyAllOnEnable = false;
    FIELDS(manifest, applyAllOnEnable)

    /// How many states have their clips now.
    int ApplyAllSync();
    /// The same without holding up a frame.
    Engine::Task<> ApplyAllAsync(std::function<void(int)> pDone);
    /// False for a state that has none; one that could not be loaded is not asked for again.
    bool ApplyStateNameSync(std::string_view pState);
    bool ApplyStateSync(std::string_view pStatePath);
    /// How many of these placeholders have their clips now.
    int ApplySlotsSync(const std::vector<std::string>& pSlotKeys);
    /// Fills every placeholder that is called like the clip, or ends with "_" and its name in any letters. The clip is the
    /// first one of the asset with that name.
    bool ApplyClipNameSync(const std::string& pClipName);
    /// The placeholders again.
    void ClearOverrides();

    void OnWake() override;
    void OnEnable() override;

private:
    using Entry = AnimatorOverrideClipEntry;
    template <class Matches>
    bool ApplyFirst(const Matches& pMatches);
    bool Apply(const Entry& pEntry);
    bool SetOverride(const Entry& pEntry, std::shared_ptr<Engine::ClipSet> pClips);

    Engine::Handle<Engine::Animator> mAnimator;
    std::set<std::string> overrideEntries;  // slots that are filled, or cannot be
};

}  // namespace AnimatorOverrideTool
