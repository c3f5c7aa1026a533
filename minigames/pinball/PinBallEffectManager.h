#pragma once

#include "minigames/Common.h"
#include "ui/ConfigAsset.h"

#include <glm/gtc/quaternion.hpp>

#include <array>
#include <functional>
#include <list>
#include <string>

namespace PinBall {

enum class PinBallEffect {
    DefaultHit,
    BombExplosion,
    LineClear,
    BlockDestroy,
    PowerupForceDestroy,
    BallDestroy,
    BallHitSpike,
    SpikeDestroy,
    DoubleShot,
    Inv
};

/// While the next level loads, three effects follow each other.
struct PinBallSwitchLevelEffectConfig : Tolvar::ConfigAsset<PinBallSwitchLevelEffectConfig> {
    std::string StartEffectTemplateName = "template_effecteli_pinballtrun1_start";
    std::string LoopEffectTemplateName = "template_effecteli_pinballtrun1_loop";
    std::string EndEffectTemplateName = "template_effecteli_pinballtrun1_end";
    float LoopStartDelay = 0.2f, StartHideDelayAfterLoop = 0.2f, EndStartDelayAfterLoop = 0.4f;
    float LoopHideDelayAfterEndStart = 0.1f, EndHideDelayAfterStart = 0.4f;
    FIELDS(StartEffectTemplateName, LoopEffectTemplateName, EndEffectTemplateName, LoopStartDelay,
           StartHideDelayAfterLoop, EndStartDelayAfterLoop, LoopHideDelayAfterEndStart, EndHideDelayAfterStart)
};

/// Plays the effects of the board. Of those that could fill the screen only the newest are kept. What is static does
/// nothing when there is none of these.
class PinBallEffectManager : public Engine::Component {
public:
    static inline Engine::Handle<PinBallEffectManager> Instance;

    Engine::Handle<Engine::SceneObject> effectRoot;

    /// Plays an effect for its own time, unless there is another one. Null when there is no such effect.
    static Engine::SceneObject* Play(PinBallEffect pEffect, const glm::vec3& pPosition,
                                     const glm::quat& pRotation = glm::quat(1, 0, 0, 0), float pDuration = -1);
    /// Along a surface, which it turns its back to.
    static void PlayHitEffect(const glm::vec3& pPosition, const glm::vec3& pNormal);
    static void PlayLineClearEffect(const glm::vec3& pPosition, bool pIsColumn);
    static void PlayBlockDestroyEffect(const glm::vec3& pPosition, const glm::vec4& pColor);
    /// A duration of 0 is the usual one; it stays until it is recycled with one below that.
    static Engine::SceneObject* PlayEffect(const std::string& pTemplate, const glm::vec3& pPosition,
                                           const glm::quat& pRotation, float pDuration);

    static void PlaySwitchLevelEffect();
    /// The next level is there. Calls back when the last of the three effects has begun, too; at once without any.
    static void CompleteSwitchLevelEffect(std::function<void()> pOnEndStarted);
    static void RecycleAllEffects(bool pKeepSwitchLevelEffects);
    int GetActiveEffectCount() const { return static_cast<int>(mPlaying.size()); }

    void Describe(Engine::Fields& pFields) override;
    void OnWake() override;
    void OnUpdate() override;
    void OnDisable() override { Recycle(false); }

private:
    struct Kind {
        std::string mTemplate;
        float mDuration = 1;
    };
    struct Playing {
        std::string mTemplate;
        Engine::Handle<Engine::SceneObject> mObject;
        double mEnd;
        bool mSwitchesLevel;
    };
    Engine::SceneObject* Begin(const std::string& pTemplate, const glm::vec3& pPosition, const glm::quat& pRotation,
                               float pDuration);
    void BeginSwitch();
    void EndSwitch(std::function<void()> pOnEndStarted);
    void Recycle(bool pKeepSwitchLevelEffects);
    void MakeRoom(const std::string& pTemplate);
    static void Return(const Playing& pPlaying);
    void MoveSwitchOn();

    std::array<Kind, 10> mKinds;
    std::list<Playing> mPlaying;  // the oldest first

    std::shared_ptr<PinBallSwitchLevelEffectConfig> mSwitch;
    struct Part {
        const std::string* mTemplate;
        float mFrom, mTo;
        bool mBegun = false;
    };
    std::vector<Part> mSwitchParts;
    glm::vec3 mSwitchPosition = glm::vec3(0);
    double mSwitchStart = 0;
    bool mLevelReady = false;
    std::function<void()> mOnEndStarted;

    std::string mPortal;
    glm::vec3 mPortalPosition = {-0.41f, 1.38f, -4.95f};
};

}  // namespace PinBall
