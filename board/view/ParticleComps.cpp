#include "board/view/ParticleComps.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Tolvar::Eliminate {
namespace {

// One for all shadows: a system and its shadow get the same.
uint32_t sSeed = 0;

void SetLayer(Engine::Component& pComponent, int pLayer) {
    pComponent.Owner().Layer = pLayer;
}

}  // namespace

ParticleConfig& ParticleConfig::Get() {
    static ParticleConfig config;
    return config;
}

template <class Action>
void ParticleShadow::ForUsed(Action pAction, bool pWithShadow) {
    if (!IsEnable) {
        return;
    }
    if (Main) {
        pAction(*Main);
    }
    if (Shadow && mConfig.IsEnableShadow && pWithShadow) {
        pAction(*Shadow);
    }
}

void ParticleShadow::Init(const ParticleConfig& pConfig) {
    IsEnable = true;
    mIsPlaying = false;
    mConfig = pConfig;
    sSeed = 0;
    if (!Main) {
        const Engine::SceneObject* parent = Owner().Parent();
        Engine::Log::Warning((parent ? parent->Name : "") + "上的ParticleSystem引用丢失，请检查!");
        Main = Owner().Get<Engine::ParticleSystem>();
    }
    if (Main) {
        Main->Stop();
        mInitialSortingOrder = Main->Order;
    }
    if (!Shadow) {
        Engine::SceneObject* copy = Owner().Find(Owner().Name + "_shadow");
        Shadow = copy ? copy->Get<Engine::ParticleSystem>() : nullptr;
    }
    if (!Shadow) {
        return;
    }
    if (!mConfig.IsEnableShadow) {
        Shadow->Owner().SetActive(false);
        return;
    }
    if (!mConfig.IsEnableShadowPosOffsetAnim) {
        Shadow->Owner().SetLocalPosition(ShadowPosOffset * ShadowPosOffsetAdjust);
    }
    Shadow->Stop();
}

void ParticleShadow::Play() {
    if (!IsEnable) {
        return;
    }
    mIsPlaying = true;
    mCurTime = 0;
    const bool withShadow = ParticleConfig::Get().IsEnableShadow_GM;
    DrawSeed(withShadow);
    ForUsed([](Engine::ParticleSystem& pSystem) { pSystem.Play(false); }, withShadow);
}

void ParticleShadow::DrawSeed(bool pWithShadow) {
    ++sSeed;
    ForUsed(
        [](Engine::ParticleSystem& pSystem) {
            pSystem.Stop(true, false);
            pSystem.Seed = sSeed;
        },
        pWithShadow);
}

void ParticleShadow::OnSimulateBegin() {
    if (IsEnable) {
        DrawSeed(true);
    }
}

void ParticleShadow::Simulate(float pTime) {
    if (Shadow && mConfig.IsEnableShadow) {
        Animate(pTime);
    }
    ForUsed([pTime](Engine::ParticleSystem& pSystem) { pSystem.Simulate(pTime, false); });
}

void ParticleShadow::Stop() {
    mIsPlaying = mIsPlaying && !IsEnable;
    ForUsed([](Engine::ParticleSystem& pSystem) { pSystem.Stop(); }, ParticleConfig::Get().IsEnableShadow_GM);
}

void ParticleShadow::OnEngineUpdate() {
    if (!IsEnable || !mIsPlaying || !Shadow || !mConfig.IsEnableShadow || !ParticleConfig::Get().IsEnableShadow_GM) {
        return;
    }
    mCurTime += Engine::Clock::DeltaTime();
    const float time = mCurTime < Duration ? mCurTime / Duration : 1;
    mIsPlaying = time < 1;
    Animate(time);
}

void ParticleShadow::Animate(float pTime) {
    if (mConfig.IsEnableShadowSizeAnim) {
        Shadow->SizeFactor = ShadowSizeCurve.Evaluate(pTime, 1) * StartSizeMultiplier;
    }
    if (mConfig.IsEnableShadowPosOffsetAnim) {
        const float share = ShadowPosOffsetCurve.Evaluate(pTime, 1);
        Shadow->Owner().SetLocalPosition(ShadowPosOffset * ShadowPosOffsetAdjust * share);
    }
}

void ParticleShadow::SetSize(float pSize) {
    if (IsEnable) {
        StartSizeMultiplier *= pSize;
    }
    ForUsed([this](Engine::ParticleSystem& pSystem) { pSystem.SizeFactor = StartSizeMultiplier; });
}

void ParticleShadow::AddScreenLayer(int pAdd) {
    ForUsed([pAdd](Engine::ParticleSystem& pSystem) { pSystem.Order += pAdd; });
}

void ParticleShadow::SetScreenLayer(int pLayer) {
    ForUsed([&](Engine::ParticleSystem& pSystem) { pSystem.Order = pLayer - (&pSystem == Main.Get() ? 0 : 5); });
}

void ParticleShadow::SetSortingLayer(int pLayer) {
    ForUsed([pLayer](Engine::ParticleSystem& pSystem) { SetLayer(pSystem, pLayer); });
}

void ParticleComps::Init() {
    if (mHasInit) {
        return;
    }
    mHasInit = true;
    for (auto& shadow : ParticleShadows) {
        shadow->Init(ParticleConfig::Get());
    }
    for (auto& system : Particles) {
        mInitialOrders.push_back(system->Order);
    }
}

void ParticleComps::OnEngineUpdate() {
    for (auto& shadow : ParticleShadows) {
        shadow->OnEngineUpdate();
    }
}

void ParticleComps::Play() {
    mIsPlaying = true;
    for (auto& system : Particles) {
        system->Play(false);
    }
    for (auto& shadow : ParticleShadows) {
        shadow->Play();
    }
}

void ParticleComps::Stop() {
    mIsPlaying = false;
    for (auto& system : Particles) {
        system->Stop(false, false);
    }
    for (auto& shadow : ParticleShadows) {
        shadow->Stop();
    }
}

void ParticleComps::SetSize(float pSize) {
    for (auto& system : Particles) {
        system->SizeFactor *= pSize;
    }
    for (auto& shadow : ParticleShadows) {
        shadow->SetSize(pSize);
    }
}

void ParticleComps::AddScreenLayer(int pAdd) {
    for (auto& system : Particles) {
        system->Order += pAdd;
    }
    for (auto& shadow : ParticleShadows) {
        shadow->AddScreenLayer(pAdd);
    }
}

void ParticleComps::SetScreenLayer(int pLayer) {
    for (auto& system : Particles) {
        system->Order = pLayer;
    }
    for (auto& shadow : ParticleShadows) {
        shadow->SetScreenLayer(pLayer);
    }
}

void ParticleComps::ResetScreenLayer() {
    for (size_t i = 0; i < mInitialOrders.size(); ++i) {
        Particles[i]->Order = mInitialOrders[i];
    }
    for (auto& shadow : ParticleShadows) {
        shadow->ResetScreenLayer();
    }
}

void ParticleComps::SetSortingLayer(int pLayer) {
    for (auto& system : Particles) {
        SetLayer(*system, pLayer);
    }
    for (auto& shadow : ParticleShadows) {
        shadow->SetSortingLayer(pLayer);
    }
}

void ParticleForceFieldComp::Switch(bool pOn) {
    if (auto* field = Owner().Get<Engine::ParticleForceField>()) {
        field->SetEnabled(pOn);
    }
}

void ParticleForceFieldComp::Play() {
    mIsPlaying = Level <= ParticleConfig::Get().ForceFieldLevel;
    mRemainDelay = DelayTime;
    mRemainFrame = InfluenceFrame;
    Switch(mIsPlaying && DelayTime <= 0);
}

void ParticleForceFieldComp::Stop() {
    mIsPlaying = false;
    Switch(false);
}

void ParticleForceFieldComp::OnEngineUpdate() {
    if (!mIsPlaying) {
        return;
    }
    if (mRemainDelay > 0) {
        mRemainDelay -= Engine::Clock::DeltaTime();
        Switch(mRemainDelay <= 0);
    } else if (--mRemainFrame <= 0) {
        Stop();
    }
}

void RegisterParticleComps() {
    Engine::RegisterComponent<ParticleShadow>("ParticleShadow");
    Engine::RegisterComponent<ParticleComps>("ParticleComps");
    Engine::RegisterComponent<ParticleForceFieldComp>("ParticleForceFieldComp");
}

}  // namespace Tolvar::Eliminate
