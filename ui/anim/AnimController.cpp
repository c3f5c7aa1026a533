/*
 * Keeps the plays of all controllers in one list and steps them before each draw. Begin adds a
 * play, StepAll advances it by the frame's time, and it ends when its time is up or earlier
 * through the controller's Stop. A controller points only to its latest play; those that are over
 * leave the list after the stepping.
 */
#include "ui/anim/AnimController.h"

#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"

#include <utility>

namespace Tolvar {

/// A play. It belongs to the clock as well, so that it may outlive its controller.
struct AnimController::Running {
    std::shared_ptr<ProgramAnim> Anim;
    Engine::Handle<Engine::SceneObject> Self;
    Callback Done;
    int64_t NotBefore;  // a frame
    float Time = 0;
    bool Paused = false;
    bool Stopping = false;
    bool Over = false;

    static inline std::vector<std::shared_ptr<Running>> sAll;

    void Step(float pSeconds) {
        Time += pSeconds;
        Anim->Update(Self, Time, Anim->isLoop);
        if (Time < Anim->animDuration) {
            return;
        }
        if (!Anim->isLoop) {
            Stop();
            return;
        }
        // The overshoot is dropped: after 2.03 of 2 seconds the next loop counts from 0, not 0.03.
        Time = 0;
        // The callback is taken out while it runs, so that stopping the play from within does not
        // call it again. It goes back only if the play was not stopped.
        if (const Callback done = std::exchange(Done, nullptr)) {
            done(true);
            if (!Stopping) {
                Done = done;
            }
        }
    }

    /// Stops it. It still counts as the one that plays until the callback has returned.
    void Stop() {
        if (std::exchange(Stopping, true)) {
            return;
        }
        // A loop stopped from its own callback counts as interrupted, since its time is back at 0.
        const bool complete = Time >= Anim->animDuration;
        Anim->Stop(Self, complete);
        if (const Callback done = std::exchange(Done, nullptr)) {
            done(complete);
        }
        Over = true;
    }
    /// Stops it without telling anybody.
    void Drop() { Stopping = Over = true; }
};

void AnimController::StepAll() {
    auto& all = Running::sAll;
    // Callbacks may add plays and so move the list's storage; hence the index and the copied
    // pointer. The fixed count leaves new plays for a later frame.
    for (size_t i = 0, count = all.size(); i < count; ++i) {
        const std::shared_ptr<Running> one = all[i];
        if (!one->Stopping && !one->Paused && Engine::Clock::Frame() >= one->NotBefore) {
            one->Step(Engine::Clock::DeltaTime());
        }
    }
    std::erase_if(all, [](const std::shared_ptr<Running>& pOne) { return pOne->Over; });
}

void AnimController::Begin(std::shared_ptr<ProgramAnim> pAnim, Callback pCallback, bool pWithThisFrame) {
    // Being static, the listener is added once, at the first play of any controller.
    [[maybe_unused]] static const int sListener = Engine::World::BeforeDraw.Add(StepAll);
    if (mRunning) {  // begun by whoever heard that the last one was interrupted
        mRunning->Drop();
    }
    const int64_t frame = Engine::Clock::Frame() + (pWithThisFrame ? 0 : 1);
    mRunning = std::make_shared<Running>(Running{std::move(pAnim), &Owner(), std::move(pCallback), frame});
    Running::sAll.push_back(mRunning);
}

void AnimController::Stop() {
    if (const std::shared_ptr<Running> running = mRunning) {
        running->Stop();
        // The callback may have begun another play, which must stay.
        if (mRunning == running && running->Over) {
            mRunning = nullptr;
        }
    }
}

const ProgramAnim* AnimController::Current() const {
    return mRunning && !mRunning->Over ? mRunning->Anim.get() : nullptr;
}

float AnimController::CurrentTime() const {
    return Current() ? mRunning->Time : 0;
}

bool AnimController::IsPlaying() const {
    return Current() && !mRunning->Paused;
}

void AnimController::SetPaused(bool pPaused) {
    if (mRunning) {
        mRunning->Paused = pPaused;
    }
}

void AnimController::PlayNamed(const std::string& pName) {
    if (!pName.empty()) {
        Play(pName);
    }
}

void AnimController::OnDestroy() {
    const std::shared_ptr<Running> last = mRunning;
    PlayNamed(playAnimOnDestroyName);
    // If no new play has replaced it, the last one is dropped silently; a new one stays in the
    // list and goes on.
    if (last && mRunning == last) {
        last->Drop();
    }
}

void AnimController::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(playAnimOnAwakeName, playAnimOnStartName, playAnimOnEnableName, playAnimOnDisableName,
                playAnimOnDestroyName);
}

}  // namespace Tolvar
