#pragma once

#include "engine/scene/SceneObject.h"

#include <functional>
#include <memory>
#include <string>

namespace Tolvar {

/// Something that changes objects over a time; a controller plays it.
class ProgramAnim {
public:
    std::string animName;
    float animDuration = 1;
    bool isLoop = false;

    virtual ~ProgramAnim() = default;
    /// The effects at a time. At the start of their own time they record how their objects are.
    virtual void Update(Engine::SceneObject* pSelf, float pTime, bool pIsLoop) = 0;
    /// Puts back what is to be put back at such an end.
    virtual void Stop(Engine::SceneObject* pSelf, bool pIsComplete) = 0;
};

/// Plays one animation at a time, by name: when it is told to, and by itself at the turning points of its object's life
/// for which a name is given. Plays go on while the object is switched off; the last one, at its destruction, goes on
/// after it.
class AnimController : public Engine::Component {
public:
    /// Told true at the end and at the end of each loop, false when something interrupts it.
    using Callback = std::function<void(bool pIsComplete)>;

    std::string playAnimOnAwakeName, playAnimOnStartName, playAnimOnEnableName, playAnimOnDisableName,
        playAnimOnDestroyName;

    virtual void Play(const std::string& pName, Callback pCallback = {}) = 0;
    void Stop();
    void Pause() { SetPaused(true); }
    void Resume() { SetPaused(false); }
    bool IsPlaying() const;
    /// "" when nothing plays.
    std::string PlayingName() const { return Current() ? Current()->animName : ""; }
    /// Seconds until the end of the play or loop.
    float RemainingTime() const { return Current() ? Current()->animDuration - CurrentTime() : 0; }

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override { PlayNamed(playAnimOnAwakeName); }
    void OnStart() override { PlayNamed(playAnimOnStartName); }
    void OnEnable() override { PlayNamed(playAnimOnEnableName); }
    void OnDisable() override { PlayNamed(playAnimOnDisableName); }
    void OnDestroy() override;

protected:
    /// Plays an animation whose clock begins with this frame or with the next one.
    void Begin(std::shared_ptr<ProgramAnim> pAnim, Callback pCallback, bool pWithThisFrame);
    /// Null when nothing plays.
    const ProgramAnim* Current() const;
    float CurrentTime() const;

private:
    struct Running;
    static void StepAll();
    void PlayNamed(const std::string& pName);
    void SetPaused(bool pPaused);

    std::shared_ptr<Running> mRunning;
};

}  // namespace Tolvar
