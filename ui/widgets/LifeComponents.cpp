/*
 * Small components that react to the life of their object or to events of its animations, by
 * playing sounds, calling back or setting properties. Those that listen to an Engine::Animated
 * share OnClipEvent and pick their action by the event's name; SkeletalEventHandler listens to a
 * skeleton instead. Each SoundConfig carries its own state: PlayId is what can still be stopped,
 * and Played bars a second play unless allowReplay is set. OnRecycled clears that state, so an
 * object used again starts afresh.
 */
#include "ui/widgets/LifeComponents.h"

#include "engine/core/Call.h"
#include "engine/core/Log.h"
#include "engine/core/ReadNumber.h"
#include "engine/ui/Graphics.h"
#include "ui/Feedback.h"

using Engine::Clip;

namespace Tolvar {
namespace {

/// Calls what a clip on the object names.
template <class Component>
void OnClipEvent(Component& pComponent, std::function<void(Component&, const Clip::Event&)> pAction) {
    // The listener is not removed again, so it holds a handle and drops events once the component
    // is gone. Call this once for a component, as a second call would run the action twice for
    // each event. An object without Engine::Animated at that time gets no listener.
    if (auto* animated = pComponent.Owner().template Get<Engine::Animated>()) {
        animated->Events.Add([self = Engine::Handle<Component>(&pComponent), pAction](const Clip::Event& pEvent) {
            if (self) {
                pAction(*self, pEvent);
            }
        });
    }
}

}  // namespace

// ---- QsSoundPlayComponent

void QsSoundPlayComponent::SoundConfig::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(enabled, soundId, destroyTiming);
}

void QsSoundPlayComponent::PlaySound(SoundConfig& pSound) {
    if (pSound.enabled && (allowReplay || !pSound.Played)) {
        // PlayId holds one sound, so the former has to end before its number is overwritten; it
        // could not be stopped afterwards.
        StopSound(pSound);
        pSound.PlayId = Feedback::Get().PlaySound(pSound.soundId);
        pSound.Played = true;
    }
}

void QsSoundPlayComponent::StopSound(SoundConfig& pSound) {
    if (pSound.PlayId >= 0) {
        // The number is cleared in the same step, so a second call does nothing.
        Feedback::Get().StopSound(std::exchange(pSound.PlayId, -1));
    }
}

void QsSoundPlayComponent::CheckAndDestroySound(DestroyTiming pNow) {
    // Only these four heed destroyTiming; the sounds of clips and destroySound are left to run.
    for (SoundConfig* sound : {&awakeSound, &startSound, &enableSound, &disableSound}) {
        if (sound->destroyTiming == pNow) {
            StopSound(*sound);
        }
    }
}

void QsSoundPlayComponent::PlayAnimSound(size_t pIndex) {
    if (pIndex < animPlaySoundList.size()) {
        PlaySound(animPlaySoundList[pIndex]);
    }
}

void QsSoundPlayComponent::OnWake() {
    PlaySound(awakeSound);
    OnClipEvent<QsSoundPlayComponent>(*this, [](QsSoundPlayComponent& pSelf, const Clip::Event& pEvent) {
        // The event's text is the index, counted from 0: "2" plays the third sound. A text that is
        // no number is passed over.
        const auto index = Engine::ReadNumber<size_t>(pEvent.Text);
        if (pEvent.Name == "PlayAnimSound" && index) {
            pSelf.PlayAnimSound(*index);
        }
    });
}

void QsSoundPlayComponent::OnStart() {
    // Stopping comes first; the other way round, a start sound with destroyTiming OnStart would be
    // cut off as it begins. OnEnable and OnDisable keep the same order.
    CheckAndDestroySound(DestroyTiming::OnStart);
    PlaySound(startSound);
}

void QsSoundPlayComponent::OnEnable() {
    CheckAndDestroySound(DestroyTiming::OnEnable);
    PlaySound(enableSound);
}

void QsSoundPlayComponent::OnDisable() {
    CheckAndDestroySound(DestroyTiming::OnDisable);
    PlaySound(disableSound);
    // Only when the object itself was switched off may these two play again. If it is still
    // active, as when just the component is disabled, they count as played.
    if (!Owner().ActiveSelf()) {
        enableSound.Played = startSound.Played = false;
    }
}

void QsSoundPlayComponent::OnRecycled() {
    CheckAndDestroySound(DestroyTiming::OnDestroy);
    for (SoundConfig* sound : {&awakeSound, &startSound, &enableSound, &disableSound}) {
        StopSound(*sound);
        sound->Played = false;
    }
    // These only lose their mark and are not stopped.
    for (SoundConfig& sound : animPlaySoundList) {
        sound.Played = false;
    }
    // Comes after all the stopping, so that nothing here ends it. Its mark is dropped at once,
    // which lets it sound at the next recycling too.
    PlaySound(destroySound);
    destroySound.Played = false;
}

// ---- SkeletalEventHandler

void SkeletalEventHandler::OnEnable() {
    auto* skeleton = Owner().Get<Engine::Skeleton>();
    if (!skeleton) {
        Engine::Log::Error("SkeletalEventHandler: 必须设置骨骼动画组件");
        return;
    }
    // Added at each enabling and removed in OnDisable with the kept number; without that,
    // listeners would pile up and sounds play several times.
    mListener = skeleton->Events.Add([this](const Clip::Event& pEvent) {
        const auto sound = eventSounds.find(pEvent.Name);
        // Events without an entry, and entries of -1, stay silent.
        if (sound != eventSounds.end() && sound->second != -1) {
            Feedback::Get().PlaySound(sound->second);
        }
    });
}

void SkeletalEventHandler::OnDisable() {
    if (auto* skeleton = Owner().Get<Engine::Skeleton>()) {
        skeleton->Events.Remove(mListener);
    }
}

// ---- UIAnimatorCallFuncList

void UIAnimatorCallFuncList::OnWake() {
    // The names have to match those in the clips exactly; others are ignored.
    OnClipEvent<UIAnimatorCallFuncList>(*this, [](UIAnimatorCallFuncList& pSelf, const Clip::Event& pEvent) {
        if (pEvent.Name == "HideSelf") {
            pSelf.HideSelf();
        } else if (pEvent.Name == "HideAnimation" || pEvent.Name == "DisableAnimator") {
            pSelf.DisableAnimator();
        } else if (pEvent.Name == "TriggerCallBack") {
            pSelf.TriggerCallBack(pEvent.Text);
        } else if (pEvent.Name == "PlayerScrollViewEnterAnim") {
            pSelf.PlayerScrollViewEnterAnim(pEvent.Text);
        }
    });
}

void UIAnimatorCallFuncList::DisableAnimator() {
    if (auto* animated = Owner().Get<Engine::Animated>()) {
        animated->SetEnabled(false);
    }
}

void UIAnimatorCallFuncList::PlayerScrollViewEnterAnim(const std::string& pPath) const {
    if (auto* rows = Owner().Find<IEnterAnim>(pPath)) {
        rows->PlayEnterAnim();
    }
}

void UIAnimatorCallFuncList::TriggerCallBack(const std::string& pKey) const {
    // Called through a copy, so that it may set another callback while it runs.
    if (const auto callback = mEventCallBack) {
        callback(pKey);
    }
}

// ---- TweenAnimCallLuaComp

void TweenAnimCallLuaComp::OnWake() {
    OnClipEvent<TweenAnimCallLuaComp>(*this, [](TweenAnimCallLuaComp& pSelf, const Clip::Event& pEvent) {
        if (pEvent.Name == "OnComplete") {
            pSelf.OnComplete();
        }
    });
}

std::string TweenAnimCallLuaComp::AddOnCompleteListener(std::function<void()> pAction) {
    // The counter rises with each call, so numbers are not reused: at 7 the name is "OnComplete7",
    // then "OnComplete8". The caller needs the name to remove the listener.
    const std::string id = "OnComplete" + std::to_string(sListenerId++);
    mListeners[id] = mOnCompleteEvent.Add([action = std::move(pAction)] { Engine::Call(action); });
    return id;
}

void TweenAnimCallLuaComp::RemoveOnCompleteListener(const std::string& pListenerId) {
    // An unknown name, or one removed before, does nothing.
    if (const auto found = mListeners.find(pListenerId); found != mListeners.end()) {
        mOnCompleteEvent.Remove(found->second);
        mListeners.erase(found);
    }
}

// ---- EnableSetComponent

void EnableSetComponent::OnEnable() {
    Engine::SceneObject& object = target ? *target : Owner();
    // Applied in the order of the list, so a later entry wins over an earlier one of the same
    // type. Unknown names are skipped.
    for (const std::string& type : attributeTypes) {
        if (type == "ActiveState") {
            object.SetActive(activeState);
        } else if (type == "LocalScale") {
            object.SetLocalScale(setScale);
        } else if (type == "LocalRotate") {
            object.SetLocalAngles(setLocalRotate);
        } else if (type == "LocalPosition") {
            object.SetLocalPosition(setLocalPosition);
        } else if (type == "SizeDelta" && object.Rect()) {
            object.Rect()->SetSizeDelta(setSizeDelta);
        } else if (type == "Fade") {
            if (auto* group = object.Get<Engine::CanvasGroup>()) {
                group->Alpha = alpha;
            }
            if (auto* graphic = object.Get<Engine::Graphic>()) {
                // Sets the whole colour, so a tint gives way to white.
                graphic->Color = {1, 1, 1, alpha};
            }
        }
    }
}

void UIComponentEffect::Play(PlayMode pMode, const char* pState) const {
    // A mode other than the chosen one does nothing, so callers can report each moment without
    // asking which is set.
    auto* animator = playMode == pMode ? Owner().Get<Engine::Animator>() : nullptr;
    if (animator) {
        animator->Play(pState);
    }
}

}  // namespace Tolvar
