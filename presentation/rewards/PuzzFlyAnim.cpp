/*
 * Moves a puzzle piece along a thrown path and holds an animator still meanwhile. The global event
 * switches the animator off; it comes back on after ten frames or when the piece arrives,
 * whichever is first. OnUpdate drives the throw that Fly starts, and its callbacks move Go.
 */
#include "presentation/rewards/PuzzFlyAnim.h"

#include "engine/core/Clock.h"
#include "framework/core/ZelDriver.h"
#include "framework/events/EventService.h"
#include "framework/timers/TimerService.h"
#include "ids/GlobalEvent.h"

using ZelFramework::GlobalEvent;
using ZelFramework::Core::ZelDriver;

namespace Tolvar {

void PuzzFlyAnim::Switch(bool pOn) const {
    if (Self) {
        Self->SetEnabled(pOn);
    }
}

void PuzzFlyAnim::OnStart() {
    ZelDriver::GlobalEventSvc->Subscribe<&PuzzFlyAnim::OnPlayPuzzFly>(GlobalEvent::Global_UIPlayPuzzFly, *this);
    // Set before any throw is updated, since Go follows the path only through this callback.
    mThrowBev.OnUpdatePositionEvent = [this](const glm::vec3& pPosition) {
        if (Go) {
            Go->SetPosition(pPosition);
        }
    };
    mThrowBev.OnFlyArrivedEvent = [this] {
        Switch(true);
        ZelDriver::GlobalEventSvc->Publish(GlobalEvent::Global_UIPlayPuzzFlyFinish);
    };
}

void PuzzFlyAnim::OnPlayPuzzFly(int, const ZelFramework::Value&, const ZelFramework::Value&) {
    constexpr int Pause = 10;  // frames
    Switch(false);
    // The timer can outlast the component, so it holds a handle and checks it instead of capturing
    // this.
    ZelDriver::GlobalTimerSvc->AddFrame(Pause, [self = Engine::Handle<PuzzFlyAnim>(this)](int) {
        if (self) {
            self->Switch(true);
        }
    });
}

void PuzzFlyAnim::Fly(const glm::vec3& pBegin, const glm::vec3& pEnd, float pSeconds) {
    mThrowBev.Throw(PuzzFlyAnimCfg, pBegin, pEnd, pSeconds);
}

void PuzzFlyAnim::OnUpdate() {
    mThrowBev.OnEngineUpdate(Engine::Clock::DeltaTime());
}

void PuzzFlyAnim::OnDestroy() {
    // The service may already be gone when the component is destroyed.
    if (ZelDriver::GlobalEventSvc) {
        ZelDriver::GlobalEventSvc->UnsubscribeByTarget(this);
    }
}

}  // namespace Tolvar
