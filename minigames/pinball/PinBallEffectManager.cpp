/*
 * Spawns effects below effectRoot and releases each when its time is up. The static methods go
 * through Instance to Begin, which appends to mPlaying; OnUpdate takes out what has ended and then
 * moves the level switch on. A switch is a timetable of three overlapping parts, whose effects lie
 * in the same list but are marked. Its callback waits until both the next level is ready and the
 * last part has begun, whichever comes later.
 */
#include "minigames/pinball/PinBallEffectManager.h"

#include "engine/core/Call.h"
#include "engine/core/Clock.h"
#include "engine/render/Particles.h"
#include "framework/logging/QsDebug.h"
#include "minigames/pinball/PinBallMgr.h"

#include <limits>

using Engine::Clock;
using Engine::SceneObject;

namespace PinBall {
namespace {

struct FieldNames {
    const char *mTemplate, *mDuration;
};
#define EFFECT(pName) \
    { pName "EffectTemplateName", pName "EffectDuration" }
// The order must be that of PinBallEffect, because Play uses the enumerator as index into mKinds,
// which Describe fills by the same index. A new effect needs its place in the enumeration, here
// and in the size of mKinds.
constexpr std::array<FieldNames, 10> Names = {{EFFECT("defaultHit"), EFFECT("bombExplosion"), EFFECT("lineClear"),
                                               EFFECT("blockDestroy"), EFFECT("powerupForceDestroy"),
                                               EFFECT("ballDestroy"), EFFECT("ballHitSpikeDestroy"),
                                               EFFECT("spikeDestroy"), EFFECT("doubleShot"), EFFECT("inv")}};
#undef EFFECT

}  // namespace

void PinBallEffectManager::Describe(Engine::Fields& pFields) {
    for (size_t i = 0; i < Names.size(); ++i) {
        pFields(Names[i].mTemplate, mKinds[i].mTemplate);
        pFields(Names[i].mDuration, mKinds[i].mDuration);
    }
    LIST_FIELDS(effectRoot);
    pFields("switchLevelEffectConfig", mSwitch);
    pFields("ballDestroyPortalEffectTemplateName", mPortal);
    pFields("ballDestroyPortalEffectLocalPosition", mPortalPosition);
}

void PinBallEffectManager::OnWake() {
    Instance = this;
    // Without this configuration the game goes on: BeginSwitch then plans no parts, and EndSwitch
    // calls back at once.
    if (!mSwitch) {
        ZelFramework::QsDebug::LogError(
            "======> [PinBall] 切关特效配置加载失败，AssetName=PinBallSwitchLevelEffectConfig", "PinBall");
    }
    // The portal is not entered in mPlaying, so it has no end time, isn't counted and outlasts
    // Recycle.
    if (!mPortal.empty() && effectRoot) {
        if (SceneObject* portal = Tolvar::MiniGames::Spawn(mPortal, effectRoot)) {
            portal->SetLocalPosition(mPortalPosition);
        }
    }
}

// Gives back the object alone; the caller has to erase the entry, or it would be released again
// later.
void PinBallEffectManager::Return(const Playing& pPlaying) {
    Tolvar::MiniGames::Release(pPlaying.mObject);
}

// Runs before the spawn and frees a place for the newcomer: with a limit of 3 and three playing,
// the oldest goes and two stay. Templates are compared by name, so effects started through
// PlayEffect count as well.
void PinBallEffectManager::MakeRoom(const std::string& pTemplate) {
    const auto limit = [&](PinBallEffect pEffect, int pMost) {
        const auto isSame = [&](const Playing& pPlaying) { return pPlaying.mTemplate == pTemplate; };
        if (mKinds[static_cast<size_t>(pEffect)].mTemplate == pTemplate) {
            while (std::ranges::count_if(mPlaying, isSame) >= pMost) {
                const auto oldest = std::ranges::find_if(mPlaying, isSame);
                Return(*oldest);
                mPlaying.erase(oldest);
            }
        }
    };
    limit(PinBallEffect::DefaultHit, PinBallMgr::OnGetPinBallSparkMaxActiveCount());
    limit(PinBallEffect::BlockDestroy, PinBallMgr::OnGetColorBlockDestroyMaxActiveCount());
}

SceneObject* PinBallEffectManager::PlayEffect(const std::string& pTemplate, const glm::vec3& pPosition,
                                              const glm::quat& pRotation, float pDuration) {
    return Instance ? Instance->Begin(pTemplate, pPosition, pRotation, pDuration) : nullptr;
}

SceneObject* PinBallEffectManager::Begin(const std::string& pTemplate, const glm::vec3& pPosition,
                                         const glm::quat& pRotation, float pDuration) {
    if (pTemplate.empty()) {
        return nullptr;
    }
    MakeRoom(pTemplate);
    SceneObject* effect = Tolvar::MiniGames::Spawn(pTemplate, effectRoot);
    if (!effect) {
        return nullptr;
    }
    effect->SetActive(false);  // its particles begin where it will be
    effect->SetPosition(pPosition);
    effect->SetRotation(pRotation);
    effect->SetActive(true);
    // A duration of 0 takes that of DefaultHit, which is entry 0. A negative one gives an endless
    // effect, since OnUpdate compares its end with the clock.
    const float seconds = pDuration == 0 ? mKinds[0].mDuration : pDuration;
    const double end = seconds < 0 ? std::numeric_limits<double>::infinity() : Clock::Time() + seconds;
    // Must go to the back: MakeRoom takes the first match for the oldest, and MoveSwitchOn looks
    // for its new effect at the back.
    mPlaying.push_back({pTemplate, effect, end, false});
    return effect;
}

SceneObject* PinBallEffectManager::Play(PinBallEffect pEffect, const glm::vec3& pPosition, const glm::quat& pRotation,
                                        float pDuration) {
    if (!Instance) {
        return nullptr;
    }
    const Kind& kind = Instance->mKinds[static_cast<size_t>(pEffect)];
    // Unlike in PlayEffect, 0 here means the time of the kind itself, just as negative values do.
    return PlayEffect(kind.mTemplate, pPosition, pRotation, pDuration > 0 ? pDuration : kind.mDuration);
}

void PinBallEffectManager::PlayHitEffect(const glm::vec3& pPosition, const glm::vec3& pNormal) {
    // Turns about the vertical axis alone, so that the effect's +Z points against the normal: (1,
    // 0, 0) gives -90 degrees and a direction of (-1, 0, 0). The height of the normal is ignored.
    const float turn = std::atan2(-pNormal.x, -pNormal.z);
    Play(PinBallEffect::DefaultHit, pPosition, glm::angleAxis(turn, glm::vec3(0, 1, 0)));
}

void PinBallEffectManager::PlayLineClearEffect(const glm::vec3& pPosition, bool pIsColumn) {
    Play(PinBallEffect::LineClear, pPosition, glm::angleAxis(pIsColumn ? glm::radians(90.0f) : 0, glm::vec3(0, 1, 0)));
}

void PinBallEffectManager::PlayBlockDestroyEffect(const glm::vec3& pPosition, const glm::vec4& pColor) {
    if (const SceneObject* effect = Play(PinBallEffect::BlockDestroy, pPosition)) {
        for (auto* particles : effect->GetAllInChildren<Engine::ParticleSystem>(true)) {
            // Begin has already switched the effect on, so particles may be out in the old colour.
            // They are cleared first, then the tint is set and the system started again.
            particles->Clear(false);
            particles->Tint = pColor;
            particles->Play(false);
        }
    }
}

void PinBallEffectManager::OnUpdate() {
    for (auto playing = mPlaying.begin(); playing != mPlaying.end();) {
        if (playing->mEnd > Clock::Time()) {
            ++playing;
        } else {
            Return(*playing);
            playing = mPlaying.erase(playing);
        }
    }
    // Comes after the loop because it may append to mPlaying.
    MoveSwitchOn();
}

void PinBallEffectManager::PlaySwitchLevelEffect() {
    if (Instance) {
        Instance->BeginSwitch();
    }
}

// Starts afresh: effects of an earlier switch are released, and a callback still waiting is
// dropped without being called.
void PinBallEffectManager::BeginSwitch() {
    std::erase_if(mPlaying, [](const Playing& pPlaying) {
        if (pPlaying.mSwitchesLevel) {
            Return(pPlaying);
        }
        return pPlaying.mSwitchesLevel;
    });
    mSwitchParts.clear();
    mLevelReady = false;
    mOnEndStarted = nullptr;
    if (mSwitch) {
        // With the default delays the start effect lasts from 0 to 0.4 seconds, the loop from 0.2
        // to 0.7 and the end from 0.6 to 1.0, so each covers the beginning of the next.
        const float loop = mSwitch->LoopStartDelay, end = loop + mSwitch->EndStartDelayAfterLoop;
        // The parts point to the names inside mSwitch, so that configuration must not be replaced
        // while they are in use.
        mSwitchParts = {{&mSwitch->StartEffectTemplateName, 0, loop + mSwitch->StartHideDelayAfterLoop},
                        {&mSwitch->LoopEffectTemplateName, loop, end + mSwitch->LoopHideDelayAfterEndStart},
                        {&mSwitch->EndEffectTemplateName, end, end + mSwitch->EndHideDelayAfterStart}};
        mSwitchPosition = effectRoot ? effectRoot->Position() : glm::vec3(0);
        mSwitchStart = Clock::Time();
        MoveSwitchOn();
    }
}

void PinBallEffectManager::MoveSwitchOn() {
    const double time = Clock::Time() - mSwitchStart;
    for (Part& part : mSwitchParts) {
        if (!part.mBegun && time >= part.mFrom) {
            // Set before the effect is tried, so a part that can't be spawned is not tried again
            // and still lets the callback come.
            part.mBegun = true;
            if (PlayEffect(*part.mTemplate, mSwitchPosition, glm::quat(1, 0, 0, 0), -1)) {
                // Begin has just appended this entry as endless; now it gets its real end. That is
                // counted from the start of the switch, so a part that begins late is cut short
                // and delays nothing.
                mPlaying.back().mEnd = mSwitchStart + part.mTo;
                mPlaying.back().mSwitchesLevel = true;
            }
        }
    }
    if (mLevelReady && mOnEndStarted && !mSwitchParts.empty() && mSwitchParts.back().mBegun) {
        // Emptied before the call, so that it runs once and the callback may itself start another
        // switch or set a new callback.
        std::exchange(mOnEndStarted, nullptr)();
    }
}

void PinBallEffectManager::CompleteSwitchLevelEffect(std::function<void()> pOnEndStarted) {
    if (Instance) {
        Instance->EndSwitch(std::move(pOnEndStarted));
    } else {
        // Calls back even without a manager, so that whoever waits for the switch can go on.
        Engine::Call(pOnEndStarted);
    }
}

void PinBallEffectManager::EndSwitch(std::function<void()> pOnEndStarted) {
    mLevelReady = true;
    if (mSwitchParts.empty() || mSwitchParts.back().mBegun) {
        Engine::Call(pOnEndStarted);
    } else {
        // The last part is still to come; MoveSwitchOn makes the call once it has begun.
        mOnEndStarted = std::move(pOnEndStarted);
    }
}

void PinBallEffectManager::RecycleAllEffects(bool pKeepSwitchLevelEffects) {
    if (Instance) {
        Instance->Recycle(pKeepSwitchLevelEffects);
    }
}

void PinBallEffectManager::Recycle(bool pKeepSwitchLevelEffects) {
    std::erase_if(mPlaying, [&](const Playing& pPlaying) {
        const bool goes = !pKeepSwitchLevelEffects || !pPlaying.mSwitchesLevel;
        if (goes) {
            Return(pPlaying);
        }
        return goes;
    });
    // Clearing all also ends the timetable, or later parts would still appear. The waiting
    // callback is dropped uncalled, which happens on disabling too.
    if (!pKeepSwitchLevelEffects) {
        mSwitchParts.clear();
        mLevelReady = false;
        mOnEndStarted = nullptr;
    }
}

}  // namespace PinBall
