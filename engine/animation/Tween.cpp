/*
 * Runs changes over time. A Tween refers to a shared State, and sRunning lists those that StepAll
 * moves whenever World::Animate calls it. State::MoveTo works out loop and share from the time
 * since the start, calls the step and ends the tween. A Sequence is itself such a tween: Insert
 * takes its parts off the list, and its own MoveTo moves them from then on. Ended tweens leave the
 * list at the end of StepAll.
 */
#include "engine/animation/Tween.h"

#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Scene.h"

#include <glm/glm.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine {

struct Tween::State {
    float Seconds = 0;
    std::function<void(float)> Step;

    Engine::Ease Ease = Engine::Ease::OutQuad;
    float Overshoot = 1;
    Engine::Curve Curve;
    float Delay = 0;
    int Loops = 1;
    bool Yoyo = false;
    bool Unscaled = false;
    // Tells a tween that never had a target from one whose target is gone; Target is null for
    // both.
    bool HasTarget = false;
    Handle<SceneObject> Target;
    std::function<void()> Updated;
    std::function<void()> Completed;

    bool Paused = false;
    bool Ended = false;
    // Since the start, with the delay.
    float Time = 0;

    struct Part {
        float Start;
        std::shared_ptr<State> Tween;
    };
    std::vector<Part> Parts;  // of a sequence
    float LastStart = 0;

    // The delay counts once: 1 second of delay and 3 loops of 2 seconds make 7. Endless for a
    // negative number of loops.
    float Whole() const {
        return Loops < 0 ? std::numeric_limits<float>::infinity() : Delay + Seconds * static_cast<float>(Loops);
    }

    /// What a callback throws is logged, so that a tween always comes to its end.
    template <class Callback, class... Args>
    void Tell(const Callback& pCallback, Args... pArgs) {
        try {
            Call(pCallback, pArgs...);
        } catch (...) {
            Log::CurrentException(Target ? "A tween of " + Target->Name : "A tween", Target ? Target->InstanceId() : 0);
        }
    }

    /// Shows the moment pTime after the start, and completes if that is the end.
    void MoveTo(float pTime) {
        // Set before any return, so that time also passes during the delay.
        const float before = std::exchange(Time, pTime);
        if (Ended || pTime < Delay) {
            return;
        }
        // Ends without Completed, and before a step could use the missing object.
        if (HasTarget && !Target) {
            Ended = true;
            return;
        }
        // With a delay of 1 and 3 loops of 2 seconds, time 6 gives passed 2.5, loop 2 and share
        // 0.5. At 7.1 the loop is held at 2 and the share at 1, so the last step shows exactly the
        // end and not the start of a fourth loop. A tween of 0 seconds is at its end at once.
        const float passed = Seconds > 0 ? (pTime - Delay) / Seconds : 1;
        const float loop = pTime >= Whole() ? static_cast<float>(Loops - 1) : std::floor(passed);
        const float share = std::min(passed - loop, 1.0f);
        if (Parts.empty()) {
            // Loops count from 0, so every second one runs backwards; with two loops the change
            // ends where it began.
            const float seen = Yoyo && std::fmod(loop, 2.0f) == 1 ? 1 - share : share;
            Tell(Step, Curve.Empty() ? Evaluate(Ease, seen, Overshoot) : Curve.Evaluate(seen));
        } else {
            // A new loop has begun since the last call, so parts that ended in the one before have
            // to run again. With 2 seconds, going from 1.9 to 2.1 is such a step.
            if (Seconds > 0 && std::floor((before - Delay) / Seconds) < loop) {
                for (const Part& part : Parts) {
                    part.Tween->Ended = false;
                }
            }
            // Parts are counted by number: a callback may append more.
            for (size_t i = 0; i < Parts.size(); ++i) {
                if (share * Seconds >= Parts[i].Start) {
                    // Held here because a callback that appends may move the elements of Parts.
                    const std::shared_ptr<State> part = Parts[i].Tween;
                    part->MoveTo(share * Seconds - Parts[i].Start);
                }
            }
        }
        Tell(Updated);
        // Ended is read again, as a callback may have killed the tween. It is set before Completed
        // is told, so a Kill from there can't complete it a second time.
        if (!Ended && pTime >= Whole()) {
            Ended = true;
            Tell(Completed);
        }
    }
};

static std::vector<Tween> sRunning;

// ---- One

Tween::Tween() : mState(std::make_shared<State>()) {
    // A tween made without Run has a state too, so its methods need no check for null, and it
    // counts as over.
    mState->Ended = true;
}

const Tween& Tween::SetEase(Ease pEase, float pOvershoot) const {
    mState->Ease = pEase;
    mState->Overshoot = pOvershoot;
    return *this;
}
// Goes before any Ease until an empty curve is set.
const Tween& Tween::SetEase(Curve pCurve) const {
    mState->Curve = std::move(pCurve);
    return *this;
}
const Tween& Tween::SetDelay(float pSeconds) const {
    mState->Delay = pSeconds;
    return *this;
}
const Tween& Tween::SetLoops(int pCount, bool pYoyo) const {
    mState->Loops = pCount;
    mState->Yoyo = pYoyo;
    return *this;
}
// Read only by StepAll, as is Paused; a part of a sequence goes by the sequence's time.
const Tween& Tween::SetUnscaled(bool pUnscaled) const {
    mState->Unscaled = pUnscaled;
    return *this;
}
const Tween& Tween::SetTarget(SceneObject* pTarget) const {
    mState->HasTarget = pTarget != nullptr;
    mState->Target = pTarget;
    return *this;
}
const Tween& Tween::OnUpdate(std::function<void()> pCallback) const {
    mState->Updated = std::move(pCallback);
    return *this;
}
const Tween& Tween::OnComplete(std::function<void()> pCallback) const {
    mState->Completed = std::move(pCallback);
    return *this;
}

bool Tween::Active() const {
    return !mState->Ended;
}
void Tween::Pause() const {
    mState->Paused = true;
}
void Tween::Resume() const {
    mState->Paused = false;
}

// Completing jumps to the end, with the step and the callbacks that belong to it. An endless tween
// has no end to jump to and just stops. The list is not touched here; StepAll clears it up.
void Tween::Kill(bool pComplete) const {
    if (pComplete && mState->Loops >= 0) {
        mState->MoveTo(mState->Whole());
    }
    mState->Ended = true;
}

// ---- Several as one

Sequence::Sequence() : Tween(Tweens::Run(0, [](float) {})) {}

Sequence& Sequence::Insert(float pTime, const Tween& pTween) {
    // Otherwise StepAll would move the tween as well as the sequence.
    std::erase_if(sRunning, [&](const Tween& pRunning) { return pRunning.mState == pTween.mState; });
    mState->Parts.push_back({pTime, pTween.mState});
    mState->LastStart = pTime;
    // The sequence lasts until its latest part ends: a part at 1 with 0.5 delay and 2 loops of 1
    // second ends at 3.5. The length is taken now, so delay and loops of a part have to be set
    // before it is inserted.
    mState->Seconds = std::max(mState->Seconds, pTime + pTween.mState->Whole());
    return *this;
}
Sequence& Sequence::Append(const Tween& pTween) {
    return Insert(mState->Seconds, pTween);
}
Sequence& Sequence::Join(const Tween& pTween) {
    // Starts together with the part inserted last, even if that was an interval. After appending A
    // of 1 second and B of 2, joining C of 3 starts it at 1, and the next Append begins at 4.
    return Insert(mState->LastStart, pTween);
}
Sequence& Sequence::AppendInterval(float pSeconds) {
    return Append(Tweens::Run(pSeconds, [](float) {}));
}
Sequence& Sequence::AppendCallback(std::function<void()> pCallback) {
    return Append(Tweens::DelayedCall(0, std::move(pCallback)));
}

// ---- All

Tween Tweens::Run(float pSeconds, std::function<void(float)> pStep) {
    // A static is set up once, so StepAll is added with the first tween and not again.
    [[maybe_unused]] static const int sListener = World::Animate.Add(StepAll);
    auto state = std::make_shared<Tween::State>();
    state->Seconds = pSeconds;
    state->Step = std::move(pStep);
    sRunning.push_back(Tween(std::move(state)));
    return sRunning.back();
}

Tween Tweens::DelayedCall(float pSeconds, std::function<void()> pCallback) {
    return Run(pSeconds, [](float) {}).OnComplete(std::move(pCallback));
}

Tween Tweens::Change(SceneObject& pObject, Getter pGet, Setter pSet, const glm::vec3& pTo, float pSeconds) {
    std::optional<glm::vec3> from;
    return Run(pSeconds,
               [=, object = Handle<SceneObject>(&pObject)](float pShare) mutable {
                   // Read at the first step and not when the tween is made, so after a delay or
                   // within a sequence the change begins where the object is by then. The target
                   // set below makes MoveTo end the tween before a missing object could be used
                   // here.
                   if (!from) {
                       from = pGet(*object);
                   }
                   // The share may leave 0 to 1 with an ease that overshoots, and the value then
                   // goes past pTo.
                   pSet(*object, glm::mix(*from, pTo, pShare));
               })
        .SetTarget(&pObject);
}

Tween Tweens::Move(SceneObject& pObject, const glm::vec3& pTo, float pSeconds) {
    return Change(
        pObject, [](const SceneObject& pMoved) { return pMoved.Position(); },
        [](SceneObject& pMoved, const glm::vec3& pPlace) { pMoved.SetPosition(pPlace); }, pTo, pSeconds);
}
Tween Tweens::MoveLocal(SceneObject& pObject, const glm::vec3& pTo, float pSeconds) {
    return Change(
        pObject, [](const SceneObject& pMoved) { return pMoved.LocalPosition(); },
        [](SceneObject& pMoved, const glm::vec3& pPlace) { pMoved.SetLocalPosition(pPlace); }, pTo, pSeconds);
}
Tween Tweens::Scale(SceneObject& pObject, const glm::vec3& pTo, float pSeconds) {
    return Change(
        pObject, [](const SceneObject& pScaled) { return pScaled.LocalScale(); },
        [](SceneObject& pScaled, const glm::vec3& pScale) { pScaled.SetLocalScale(pScale); }, pTo, pSeconds);
}
// Each angle is mixed as a plain number: from 350 to 10 it turns back by 340 degrees, not on by
// 20.
Tween Tweens::Rotate(SceneObject& pObject, const glm::vec3& pToAngles, float pSeconds) {
    return Change(
        pObject, [](const SceneObject& pTurned) { return pTurned.LocalAngles(); },
        [](SceneObject& pTurned, const glm::vec3& pAngles) { pTurned.SetLocalAngles(pAngles); }, pToAngles, pSeconds);
}

Tween Tweens::Path(SceneObject& pObject, std::vector<glm::vec3> pPoints, float pSeconds, bool pSmooth,
                   bool pLookAhead) {
    auto step = [=, object = Handle<SceneObject>(&pObject), points = std::move(pPoints),
                 begun = false](float pShare) mutable {
        // The path begins where the object is at the first step.
        if (!std::exchange(begun, true)) {
            points.insert(points.begin(), object->Position());
        }
        const auto last = static_cast<int>(points.size()) - 1;
        const float way = pShare * static_cast<float>(last);
        // Four points have three segments: share 0.5 gives way 1.5, the middle of segment 1. Share
        // 1 gives way 3, which is held to segment 2 with t = 1.
        const int segment = std::clamp(static_cast<int>(way), 0, std::max(last - 1, 0));
        const auto at = [&](int pPoint) { return points[static_cast<size_t>(std::clamp(pPoint, 0, last))]; };
        // Beyond either end the end point is repeated, so the first and last segments have
        // neighbours too.
        const glm::vec3 a = at(segment - 1), b = at(segment), c = at(segment + 1), d = at(segment + 2);
        const float t = way - static_cast<float>(segment);
        // The smooth way is a Catmull-Rom spline, which passes through b at t = 0 and c at t = 1.
        const glm::vec3 place = !pSmooth
                                    ? glm::mix(b, c, t)
                                    : 0.5f * (2.0f * b + (c - a) * t + (2.0f * a - 5.0f * b + 4.0f * c - d) * t * t +
                                              (3.0f * b - a - 3.0f * c + d) * t * t * t);
        const glm::vec3 direction = place - object->Position();
        // Measured before the object moves. A step that is too short gives no direction, and the
        // object keeps its angle.
        if (pLookAhead && glm::length(direction) > 1e-5f) {
            object->SetAngles({0, 0, glm::degrees(std::atan2(direction.y, direction.x))});
        }
        object->SetPosition(place);
    };
    return Run(pSeconds, std::move(step)).SetTarget(&pObject);
}

void Tweens::Kill(const SceneObject& pTarget, bool pComplete) {
    // A copy, because completing runs callbacks that may start tweens and so change the list.
    // Parts of sequences are not in it and are not found by their target.
    const std::vector<Tween> running = sRunning;
    for (const Tween& tween : running) {
        if (tween.mState->Target == &pTarget) {
            tween.Kill(pComplete);
        }
    }
}

void Tweens::KillAll() {
    for (const Tween& tween : sRunning) {
        tween.Kill();
    }
}

void Tweens::PauseAll() {
    for (const Tween& tween : sRunning) {
        tween.Pause();
    }
}

void Tweens::ResumeAll() {
    for (const Tween& tween : sRunning) {
        tween.Resume();
    }
}

void Tweens::StepAll() {
    // What a callback starts begins with the next frame.
    const std::vector<Tween> running = sRunning;
    for (const Tween& tween : running) {
        Tween::State& state = *tween.mState;
        // Looked at only when its turn comes, since the callback of an earlier tween may have
        // killed or paused this one.
        if (!state.Paused && !state.Ended) {
            state.MoveTo(state.Time + (state.Unscaled ? Clock::UnscaledDeltaTime() : Clock::DeltaTime()));
        }
    }
    std::erase_if(sRunning, [](const Tween& pTween) { return !pTween.Active(); });
}

}  // namespace Engine
