#pragma once

#include "engine/animation/Ease.h"
#include "engine/core/Curve.h"
#include "engine/scene/SceneObject.h"

#include <glm/vec3.hpp>

#include <functional>
#include <memory>
#include <vector>

namespace Engine {

/// A change over time that runs by itself, beginning with the next frame. The handle may be dropped or kept; on one
/// that has ended every call does nothing.
///
///     Tweens::Move(coin, target, 0.4f).SetEase(Ease::InBack).OnComplete([] { AddCoin(); });
class Tween {
public:
    Tween();

    // Ease, delay, loops and callbacks are to be set before the tween begins.
    const Tween& SetEase(Ease pEase, float pOvershoot = 1.70158f) const;
    const Tween& SetEase(Curve pCurve) const;
    const Tween& SetDelay(float pSeconds) const;
    /// A count below 0 repeats it for ever; pYoyo goes there and back again, each way counting as one.
    const Tween& SetLoops(int pCount, bool pYoyo = false) const;
    const Tween& SetUnscaled(bool pUnscaled = true) const;
    /// The object on whose behalf it runs: Tweens::Kill asks for it, and the tween ends without a word when it goes.
    const Tween& SetTarget(SceneObject* pTarget) const;
    const Tween& OnUpdate(std::function<void()> pCallback) const;
    const Tween& OnComplete(std::function<void()> pCallback) const;

    bool Active() const;
    void Pause() const;
    void Resume() const;
    /// Ends it where it is, or at its end with OnComplete.
    void Kill(bool pComplete = false) const;

private:
    friend class Tweens;
    friend class Sequence;
    struct State;
    explicit Tween(std::shared_ptr<State> pState) : mState(std::move(pState)) {}

    std::shared_ptr<State> mState;
};

/// Tweens one after another or side by side, as one. What it takes in must not have begun.
class Sequence : public Tween {
public:
    Sequence();
    Sequence& Append(const Tween& pTween);
    /// Plays a tween beside the last one appended.
    Sequence& Join(const Tween& pTween);
    Sequence& Insert(float pTime, const Tween& pTween);
    Sequence& AppendInterval(float pSeconds);
    Sequence& AppendCallback(std::function<void()> pCallback);
};

class Tweens {
public:
    /// Calls pStep with the eased share from 0 to 1.
    static Tween Run(float pSeconds, std::function<void(float)> pStep);
    template <class T>
    static Tween Value(T pFrom, T pTo, float pSeconds, std::function<void(const T&)> pSet) {
        return Run(pSeconds, [=](float pShare) { pSet(pFrom + (pTo - pFrom) * pShare); });
    }
    static Tween DelayedCall(float pSeconds, std::function<void()> pCallback);

    // Tweens of an object begin wherever it is at that moment.
    static Tween Move(SceneObject& pObject, const glm::vec3& pTo, float pSeconds);
    static Tween MoveLocal(SceneObject& pObject, const glm::vec3& pTo, float pSeconds);
    static Tween Scale(SceneObject& pObject, const glm::vec3& pTo, float pSeconds);
    static Tween Rotate(SceneObject& pObject, const glm::vec3& pToAngles, float pSeconds);
    /// Moves through all points, in a smooth curve or in lines. With pLookAhead the object's right follows the way.
    static Tween Path(SceneObject& pObject, std::vector<glm::vec3> pPoints, float pSeconds, bool pSmooth = true,
                      bool pLookAhead = false);

    static void Kill(const SceneObject& pTarget, bool pComplete = false);
    static void KillAll();
    /// Holds up all tweens that run now; later ones go on.
    static void PauseAll();
    static void ResumeAll();

private:
    using Getter = glm::vec3 (*)(const SceneObject&);
    using Setter = void (*)(SceneObject&, const glm::vec3&);
    static Tween Change(SceneObject& pObject, Getter pGet, Setter pSet, const glm::vec3& pTo, float pSeconds);
    static void StepAll();
};

}  // namespace Engine
