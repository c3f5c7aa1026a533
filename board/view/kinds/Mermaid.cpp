/*
 * Animates a long piece that wakes, shakes and then flies to the goal. CollectGoal is passed on to
 * BigCellViewBase with the current position, while AddTo() lays scale and angle over the pose.
 * Three timers make the sequence: the command starts mWaking, AddTo() starts mShaking once that
 * has run out, and OnCollectGoalBegin() swaps shaking for mFlying.
 */
#include "board/model/components/Cells.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EffectView.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/KindView.h"
#include "ids/SoundIds.h"

#include <cmath>

namespace Tolvar::Eliminate {
namespace {

struct MermaidLook : KindLook {
    float Collect1AnimTime = 0.3f;
    Curve Collect1ScaleAnimCurve;
    float DelayPlayDestroyEffectTime = 0;
    // Then she shakes until she flies
    float ShakeDuration = 0.2f;  ///< once to both sides
    float ShakeStrength = 0;
    Curve ShakeAnimCurve;
    float Collect2EndSize = 1;           ///< in grids, when she arrives
    float DelayAdjustSizeTimeRatio = 0;  ///< of her flight, in which she keeps her size
    OVERRIDE_FIELDS_AND(KindLook, Collect1AnimTime, Collect1ScaleAnimCurve, DelayPlayDestroyEffectTime, ShakeDuration,
                        ShakeStrength, ShakeAnimCurve, Collect2EndSize, DelayAdjustSizeTimeRatio)
};

/// She lies below ice. Without it she wakes, shakes it off and flies to her goal.
class MermaidView final : public BigCellViewBase {
public:
    using BigCellViewBase::BigCellViewBase;

    void OnSpawn() override {
        BigCellViewBase::OnSpawn();
        mWaking = mShaking = mFlying = {};
    }

    void OnInitCompleted(const Entity& pEntity) override {
        BigCellViewBase::OnInitCompleted(pEntity);
        const BigCellSize& size = pEntity.Get<BigCellSize>();
        // Value1 is half the length, so 2 means four grids.
        mLength = 2 * static_cast<float>(size.Value1);
        mIsUpright = size.Value2 == 0;
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        // Her end is shown by CollectGoal, so the base must not react to the destruction as it
        // does for other cells.
        if (pCmd.Cmd == ViewCmdType::CellDestroy) {
            return;
        }
        if (pCmd.Cmd != ViewCmdType::CollectGoal) {
            BigCellViewBase::ProcessViewCmd(pCmd);
            return;
        }
        ViewCmd flight = pCmd;
        flight.SelfPos = GetPos();
        BigCellViewBase::ProcessViewCmd(flight);
        // The flight alone takes Duration; the 2 seconds on top leave time for waking and shaking.
        StayFor(pCmd.Duration + 2);
        const MermaidLook& look = Look<MermaidLook>();
        mWaking.Start(look.Collect1AnimTime);
        // Only stored here. The timer must not run yet, and OnCollectGoalBegin() starts it with
        // this value.
        mFlying.Total = pCmd.Duration;
        if (look.DelayPlayDestroyEffectTime > 0) {
            mPool.After(look.DelayPlayDestroyEffectTime, InThisLife([this] { PlayWakingEffect(); }));
        } else {
            PlayWakingEffect();
        }
    }

protected:
    void OnCollectGoalBegin() override {
        // Shaking never runs out by itself, and AddTo() looks at it before mFlying, so the flight
        // would not change her size if it went on.
        mShaking.Stop();
        mFlying.Start(mFlying.Total);
    }
    void OnReadyReach() override {}

    void AddTo(SkinPose& pPose, float pDeltaTime) override {
        const MermaidLook& look = Look<MermaidLook>();
        if (mWaking.IsRunning) {
            pPose.Scale *= look.Collect1ScaleAnimCurve.Evaluate(mWaking.Step(pDeltaTime), 1);
            if (!mWaking.IsRunning) {
                mShaking.Start(look.ShakeDuration);
            }
        } else if (mShaking.IsRunning) {
            pPose.Angle += look.ShakeAnimCurve.Evaluate(mShaking.Step(pDeltaTime)) * look.ShakeStrength;
            mShaking.IsRunning = true;  // again and again
            // Keeps the rhythm by carrying the rest over: 0.23 of 0.2 seconds goes on at 0.03.
            // ShakeDuration has to be above 0 for that.
            mShaking.Current = std::fmod(mShaking.Current, mShaking.Total);
        } else if (mFlying.IsRunning) {
            const float from = look.DelayAdjustSizeTimeRatio;
            // With a ratio of 0.4, a step of 0.7 gives (0.7 - 0.4) / 0.6 = 0.5. For a length of 4
            // and an end size of 1 the scale is then 1 - 0.75 * 0.5 = 0.625, and 0.25 on arrival.
            // The ratio must stay below 1.
            const float share = std::max((mFlying.Step(pDeltaTime) - from) / (1 - from), 0.0f);
            pPose.Scale *= 1 + (look.Collect2EndSize / mLength - 1) * share;
        }
    }

private:
    void PlayWakingEffect() {
        if (auto* effect = mPool.PlayEffect(
                mIsUpright ? EliPoolEnum::MermaidVDestroyEffectView : EliPoolEnum::MermaidHDestroyEffectView,
                GetPos())) {
            // The effect has its plain size for two grids, so a length of 4 doubles it.
            effect->SetScale(mLength / 2);
        }
        PlaySound(Sound::MermaidCollect);
    }

    float mLength = 2;  // in grids
    bool mIsUpright = false;
    ViewTimer mWaking, mShaking, mFlying;
};

}  // namespace

const KindView MermaidKindView = {
    .IsCollected = Collected::ByView, .Create = Make<MermaidView>, .Look = Make<MermaidLook>};

}  // namespace Tolvar::Eliminate
