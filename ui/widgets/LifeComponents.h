#pragma once

#include "engine/animation/Animator.h"
#include "engine/animation/Skeleton.h"
#include "engine/scene/Templates.h"
#include "engine/scene/Vectors.h"

#include <map>

/// What templates carry so that something happens at a point of an object's life or of an animation.
namespace Tolvar {

/// Plays sounds, each once in a life of its object unless allowReplay is set; coming from a pool begins a new one.
class QsSoundPlayComponent : public Engine::Component, public Engine::Poolable {
public:
    enum class DestroyTiming { None, OnStart, OnEnable, OnDisable, OnDestroy };
    struct SoundConfig {
        bool enabled = false;
        int soundId = 20001;
        DestroyTiming destroyTiming = {};  ///< ends it, if it still plays
        void Describe(Engine::Fields& pFields);

        int PlayId = -1;
        bool Played = false;
    };
    SoundConfig awakeSound, startSound, enableSound, disableSound, destroySound;
    std::vector<SoundConfig> animPlaySoundList;
    bool allowReplay = false;

    /// Called by clips: an event "PlayAnimSound" with the place in the list.
    void PlayAnimSound(size_t pIndex);

    OVERRIDE_FIELDS(awakeSound, startSound, enableSound, disableSound, destroySound, animPlaySoundList, allowReplay)
    void OnWake() override;
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override { CheckAndDestroySound(DestroyTiming::OnDestroy); }
    void OnRecycled() override;

private:
    void PlaySound(SoundConfig& pSound);
    static void StopSound(SoundConfig& pSound);
    void CheckAndDestroySound(DestroyTiming pNow);
};

/// Plays a sound for events of the skeleton beside it, by their names.
class SkeletalEventHandler : public Engine::Component {
public:
    std::map<std::string, int> eventSounds;

    OVERRIDE_FIELDS(eventSounds)
    void OnEnable() override;
    void OnDisable() override;

private:
    int mListener = 0;
};

/// A list whose rows come in one after the other.
struct IEnterAnim {
    virtual void PlayEnterAnim() = 0;

protected:
    ~IEnterAnim() = default;
};

/// What clips may do by naming it in an event: HideSelf, HideAnimation, DisableAnimator, TriggerCallBack with a key,
/// PlayerScrollViewEnterAnim with the path to a list.
class UIAnimatorCallFuncList : public Engine::Component {
public:
    void SetCallBack(std::function<void(const std::string& pKey)> pCallback) { mEventCallBack = std::move(pCallback); }
    void ClearCallBack() { mEventCallBack = nullptr; }

    void HideSelf() { Owner().SetActive(false); }
    void DisableAnimator();
    void PlayerScrollViewEnterAnim(const std::string& pPath) const;
    void TriggerCallBack(const std::string& pKey) const;
    void OnWake() override;

private:
    std::function<void(const std::string&)> mEventCallBack;
};

/// Tells scripts when a clip beside it names "OnComplete" in an event.
class TweenAnimCallLuaComp : public Engine::Component {
public:
    /// Returns what to remove it with.
    std::string AddOnCompleteListener(std::function<void()> pAction);
    void RemoveOnCompleteListener(const std::string& pListenerId);
    void OnComplete() { mOnCompleteEvent(); }
    void OnWake() override;

private:
    static inline int sListenerId = 0;
    Engine::Signal<> mOnCompleteEvent;
    std::map<std::string, int> mListeners;
};

/// Gives an object a look whenever its own appears.
class EnableSetComponent : public Engine::Component {
public:
    Engine::Handle<Engine::SceneObject> target;  ///< the own object when null
    /// What is set, in this order: ActiveState, LocalScale, LocalRotate, LocalPosition, Fade, SizeDelta.
    std::vector<std::string> attributeTypes;
    bool activeState = true;
    glm::vec3 setScale = glm::vec3(1), setLocalRotate = glm::vec3(0), setLocalPosition = glm::vec3(0);
    float alpha = 0;  ///< of the group, and of a picture or text, which becomes white
    glm::vec2 setSizeDelta = glm::vec2(0);

    OVERRIDE_FIELDS(target, attributeTypes, activeState, setScale, setLocalRotate, setLocalPosition, alpha,
                    setSizeDelta)
    void OnEnable() override;
};

/// Has the animator beside it play "Open" when it starts, or "Close" whenever it appears.
class UIComponentEffect : public Engine::Component {
public:
    enum class PlayMode { OnStart, OnEnable } playMode = {};

    OVERRIDE_FIELDS(playMode)
    void OnStart() override { Play(PlayMode::OnStart, "Open"); }
    void OnEnable() override { Play(PlayMode::OnEnable, "Close"); }

private:
    void Play(PlayMode pMode, const char* pState) const;
};

/// Tells whether its object can be seen.
class UIStateListener : public Engine::Component {
public:
    Engine::Signal<bool> onActiveStateChanged;
    void OnEnable() override { onActiveStateChanged(true); }
    void OnDisable() override { onActiveStateChanged(false); }
};

/// Tells once that its object is gone.
class DestroyListener : public Engine::Component {
public:
    int id = 0;
    bool isChild = false;
    Engine::Signal<int> OnDestroyAction;
    void OnDestroy() override { std::exchange(OnDestroyAction, {})(std::exchange(id, 0)); }
};

}  // namespace Tolvar
