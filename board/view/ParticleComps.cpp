/*
 * Fits the shared particle shadows and groups to the board. A shadow copies the game-wide flags
 * when it is initialised, while a group hands on a pointer to the developer switch, which can
 * change later. The force field component runs on engine updates instead: Play starts a delay in
 * seconds, then a count of frames, and the field is on only during the latter.
 */
#include "board/view/ParticleComps.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"

namespace Tolvar::Eliminate {

namespace Core = ParticleShadow2D::Core;

ParticleConfig& ParticleConfig::Get() {
    static ParticleConfig config;
    return config;
}

void ParticleShadow::Init(const Core::ParticleManner& pManner) {
    const ParticleConfig& game = ParticleConfig::Get();
    IsEnableShadow = game.IsEnableShadow;
    Config.IsEnableShadowScaleAnim = game.IsEnableShadowSizeAnim;
    Config.IsEnableShadowPosOffsetAnim = game.IsEnableShadowPosOffsetAnim;
    sRandomSeed = 0;
    // The warning says that the reference to the particle system is lost. The system on the
    // component's own object then stands in, and that may be null too.
    if (!Main) {
        const Engine::SceneObject* parent = Owner().Parent();
        Engine::Log::Warning((parent ? parent->Name : "") + "上的ParticleSystem引用丢失，请检查!");
        Main = Owner().Get<Engine::ParticleSystem>();
    }
    if (Main) {
        Main->Stop();
    }
    if (!Shadow) {
        Shadow = Owner().Find<Engine::ParticleSystem>(Owner().Name + "_shadow");
    }
    if (Shadow && !IsEnableShadow) {
        Shadow->Owner().SetActive(false);
    } else if (Shadow) {
        // An animated offset is left alone here; a fixed one is placed once.
        if (!Config.IsEnableShadowPosOffsetAnim) {
            Shadow->Owner().SetLocalPosition(Config.ShadowPosOffsetDir * Config.ShadowPosOffsetMultiplier);
        }
        Shadow->Stop();
    }
    Core::ParticleShadow::Init(pManner);
}

void ParticleShadow::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Main, Shadow, Duration, StartSizeMultiplier);
    // The names in quotes are those of the data and differ from the members, so renaming one cuts
    // existing templates off from its value.
    pFields("ShadowSizeCurve", Config.ShadowTimeScaleCurve);
    pFields("ShadowPosOffset", Config.ShadowPosOffsetDir);
    pFields("ShadowPosOffsetAdjust", Config.ShadowPosOffsetMultiplier);
    pFields("ShadowPosOffsetCurve", Config.ShadowTimePosOffsetCurve);
    pFields.MayBeEmpty(Shadow);
}

Core::ParticleManner ParticleComps::Manner() const {
    return {.StopClears = false, .ScalesFlying = false, .Switch = &ParticleConfig::Get().IsEnableShadow_GM};
}

void ParticleComps::Describe(Engine::Fields& pFields) {
    LIST_FIELDS(Particles);
    pFields("ParticleShadows", Shadows);
}

void ParticleForceFieldComp::Switch(bool pOn) {
    if (auto* field = Owner().Get<Engine::ParticleForceField>()) {
        field->SetEnabled(pOn);
    }
}

void ParticleForceFieldComp::Play() {
    // With the defaults, Level 1 is above ForceFieldLevel 0, so nothing is switched on.
    if (Level > ParticleConfig::Get().ForceFieldLevel) {
        return;
    }
    mIsPlaying = true;
    mRemainDelay = DelayTime;
    mRemainFrame = InfluenceFrame;
    Switch(DelayTime <= 0.0001f);
}

void ParticleForceFieldComp::Stop() {
    mIsPlaying = false;
    Switch(false);
}

void ParticleForceFieldComp::OnEngineUpdate() {
    if (!mIsPlaying) {
        return;
    }
    // The update that ends the delay uses up no frame. With InfluenceFrame 3 the field goes off in
    // the third update after it came on.
    if (mRemainDelay > 0) {
        mRemainDelay -= Engine::Clock::DeltaTime();
        if (mRemainDelay <= 0) {
            Switch(true);
        }
    } else if (--mRemainFrame <= 0) {
        Stop();
    }
}

void RegisterParticleComps() {
    Engine::RegisterComponent<Core::ParticleComp>("ParticleComp");
    Engine::RegisterComponent<Core::ParticleShadow>("ParticleShadow2D");
    Engine::RegisterComponent<Core::ParticleShadowTag>("ParticleShadowTag");
    Engine::RegisterComponent<ParticleShadow>("ParticleShadow");
    Engine::RegisterComponent<ParticleComps>("ParticleComps");
    Engine::RegisterComponent<ParticleForceFieldComp>("ParticleForceFieldComp");
}

}  // namespace Tolvar::Eliminate
