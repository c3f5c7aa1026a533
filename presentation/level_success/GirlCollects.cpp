/*
 * Chooses the clips for the girl's body, arms and jar while coins arrive. Each coin may start the
 * jar's swallowing or its change to a higher level, and two countdowns in the engine update bring
 * it back to idle. The reaction to the first coin runs beside that as a routine of its own, on the
 * other two skeletons.
 */
#include "presentation/level_success/GirlCollects.h"

#include "engine/animation/Skeleton.h"
#include "engine/async/Wait.h"
#include "ids/SoundIds.h"
#include "presentation/level_success/LSAgent.h"

namespace Tolvar::LevelSuccess {
namespace {

constexpr const char* Body = "skeletal1";
constexpr const char* Jar = "skeletal2";
constexpr const char* Arms = "skeletal3";

}  // namespace

GirlCollects::GirlCollects(LSAgent& pAgent)
    : mAgent(pAgent), mLastCoinLevel(pAgent.CalculateGirlCoinLevel(pAgent.TotalCoinCount_Really)) {}

const CoinCollectAnimConfig& GirlCollects::Anim() const {
    const int level = mAgent.CalculateGirlCoinLevel(mAgent.TotalCoinCount_Really);
    // Levels count from 1, the configurations from 0: level 3 reads entry 2.
    return mAgent.Config.TriggerBoardProp.CoinCollectAnimConfigs[static_cast<size_t>(level - 1)];
}

float GirlCollects::Play(const char* pPart, const std::string& pClip, bool pLoop, bool pReset) const {
    auto* skeleton = mAgent.Girl ? mAgent.Girl->Find<Engine::Skeleton>(pPart) : nullptr;
    // A missing girl, skeleton or clip gives 0, so a countdown set from it does not start and a
    // wait for it has no length.
    return skeleton && skeleton->Play(pClip, {.Loop = pLoop, .ResetPose = pReset}) ? skeleton->Length(pClip) : 0;
}

void GirlCollects::OnCoin() {
    const CoinCollectAnimConfig& anim = Anim();
    // The exchange clears the flag as it reads it, so the routine starts once for each object.
    if (std::exchange(mIsFirstCollectCoin, false)) {
        mRoutines.Start(FirstCollect(anim));
    }
    const int level = mAgent.CalculateGirlCoinLevel(mAgent.TotalCoinCount_Really);
    const bool isUp = level > mLastCoinLevel;
    if (isUp && !anim.CoinUpAnimName.empty()) {
        mLastCoinLevel = level;
        // Stops the swallowing countdown, which would otherwise put the jar to idle in the middle
        // of the change.
        mCoinCollectAnimTime = 0;
        mCoinUpTime = Play(Jar, anim.CoinUpAnimName, false, true);
    } else if (mCoinCollectAnimTime <= 0 && mCoinUpTime <= 0) {
        // Reached only when neither countdown runs. A higher level without a clip for the change
        // is taken over here, and the pose is then not reset; until then the old level stays, so
        // that a later coin still notices the rise.
        mLastCoinLevel = level;
        Play(Jar, anim.CollectAnimName, true, !isUp);
        mCoinCollectAnimTime = mAgent.Config.TriggerBoardProp.CoinCollectAnimTime;
    }
}

void GirlCollects::OnEngineUpdate(float pDeltaTime, bool pIsNextNear) {
    // Counts down inside the condition, so idle starts once, on crossing zero: 0.1 left and a step
    // of 0.16 give -0.06, and the next update skips this.
    if (mCoinUpTime > 0 && (mCoinUpTime -= pDeltaTime) <= 0) {
        Play(Jar, Anim().IdleAnimName, true);
    }
    if (mCoinCollectAnimTime > 0 && (mCoinCollectAnimTime -= pDeltaTime) <= 0) {
        if (pIsNextNear) {
            // The looping clip simply goes on; only its time is renewed.
            mCoinCollectAnimTime = mAgent.Config.TriggerBoardProp.CoinCollectAnimTime;
        } else {
            Play(Jar, Anim().IdleAnimName, true);
        }
    }
}

// Takes the configuration by value, as the routine goes on over several frames after OnCoin has
// returned.
Engine::Task<> GirlCollects::FirstCollect(CoinCollectAnimConfig pAnim) {
    const auto play = [this](const std::string& pClip, bool pLoop) {
        Play(Arms, pClip, pLoop, !pLoop);
        // Arms and body play the same clip, but the body's length sets the wait.
        return Play(Body, pClip, pLoop, !pLoop);
    };
    co_await Engine::Seconds(mAgent.Config.TriggerBoardProp.DelayTimePlayFirstCollectAnim);
    mAgent.Env().AudioApi->PlaySound(Sound::LevelSuccessCharacterClapping);
    co_await Engine::Seconds(play(pAnim.FirstCollectAnimName, false));
    if (pAnim.FirstCollectIdleAnimTime > 0) {
        play(pAnim.FirstCollectIdleAnimName, true);
        co_await Engine::Seconds(pAnim.FirstCollectIdleAnimTime);
    }
    play(pAnim.FirstCollectIdleAnim2Name, true);
    mAgent.Env().AudioApi->PlaySound(Sound::LevelSuccessCharacterIdle);
}

}  // namespace Tolvar::LevelSuccess
