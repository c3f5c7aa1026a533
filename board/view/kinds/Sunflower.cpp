/*
 * Draws a machine that pulls in a rod of ice piece by piece until the animal at its end comes
 * free. Commands change only the target count or the goal; AddTo compares that count with the
 * pieces still seen and starts one cut at a time, and each finished cut leads to the next, to
 * rest, or to the end. When no piece is left, the cutter is crushed and Break sends the animal to
 * the stored goal or lets it shrink away. StayFor keeps the view alive while the picture catches
 * up with the rules.
 */
#include "board/model/components/Cells.h"
#include "board/rules/RuntimeEliLogicCfg.h"
#include "board/view/BigCellViewBase.h"
#include "board/view/EffectView.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/core/Random.h"
#include "engine/render/Particles.h"
#include "engine/render/Sprite.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

/// An animal at the end of a rod of ice, which a machine pulls in and cuts, a grid for each hit. At last the machine
/// breaks, and the animal is free.
class SunflowerView final : public BigCellViewBase {
public:
    SunflowerView(EliminatePool& pPool, const EliPool& pKind)
        : BigCellViewBase(pPool, pKind),
          mRod(Find<Engine::Skeleton>("rotateRoot/rodRoot/skeletal")),
          mCutter(Find<Engine::Skeleton>("cutterRoot/skeletalCutter")) {
        mSkinScale = 1;
        UseSkin(Find("rotateRoot/rodRoot"));
        UseParts(Go());
    }

    void OnSpawn() override {
        BigCellViewBase::OnSpawn();
        mIsCutting = false;
        mTurning = {};
        // A goal left over from an earlier life would make Break fly there.
        mGoal = {ViewCmdType::CollectGoal};
        if (mCutter) {
            // Break switches the cutter off, so a reused view has to switch it on again.
            mCutter->Owner().SetActive(true);
        }
    }

    void OnInitCompleted(const Entity& pEntity) override {
        struct Pose {
            glm::vec3 Way;
            float Rod;
            glm::vec3 Cutter;
        };
        // Indexed by direction: 0 up, 1 right, 2 down, and 3 left, which also takes any other
        // value. Direction 1, for example, gives the way (1, 0, 0) and turns the rod by -90
        // degrees.
        static const std::array<Pose, 4> sPoses = {{{{0, 1, 0}, 0, {0, 0, 0}},
                                                    {{1, 0, 0}, -90, {0, 180, 90}},
                                                    {{0, -1, 0}, 180, {0, 0, 180}},
                                                    {{-1, 0, 0}, 90, {0, 0, 90}}}};
        static const std::array<const char*, 3> sHeads = {"bear", "elephant", "penguin"};
        if (!mRod || !mCutter) {
            return;
        }
        const BigCellSize& size = pEntity.Get<BigCellSize>();
        const Pose& pose = sPoses[size.Value2 >= 0 && size.Value2 <= 2 ? static_cast<size_t>(size.Value2) : 3];
        mWay = pose.Way;
        mAngle = pose.Rod;
        Find("rotateRoot")->SetLocalAngles({0, 0, pose.Rod});
        Find("cutterRoot")->SetLocalAngles(pose.Cutter);
        // The tens digit picks the head: 20 gives 2 and so "elephant". A result outside 1 to 3,
        // such as 0 from the value 5, leaves the choice to chance.
        const int head = size.Value1 / 10;
        const std::string name =
            sHeads[static_cast<size_t>(head >= 1 && head <= 3 ? head - 1 : Engine::Random::Range(0, 3))];
        mRod->SetSkin(name);
        Find<Engine::SpriteRenderer>("shadow")->Sprite = LoadSprite("sprite_elicell_sunflower_" + name);
        Hold(mMist, EliPoolEnum::TwistIceIdleEffectView, GetPos(), pose.Rod);
        // Equal counts mean that there is nothing to cut yet.
        mCount = mShown = pEntity.Get<Hp>().Value;
        Rest();
    }

    /// It only remembers how short the rod must become, and cuts in its own time.
    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            mCount = pCmd.CurHp;
        } else if (pCmd.Cmd == ViewCmdType::CellDestroy) {
            // With nothing left to keep, AddTo goes on cutting until the last piece is gone.
            mCount = 0;
            StayFor(EndTime);
        } else if (pCmd.Cmd == ViewCmdType::CollectGoal) {
            // Kept for Break, as the animal cannot fly before the cuts are done. The extra EndTime
            // covers the wait before its flight.
            mGoal = pCmd;
            StayFor(pCmd.Duration + EndTime);
        } else {
            BigCellViewBase::ProcessViewCmd(pCmd);
        }
    }

protected:
    void OnClick() override {}

    void OnRecovered(const Entity& pEntity) override {
        // The picture jumps to the recovered count, and cuts that were still to come are dropped.
        mCount = mShown = pEntity.Get<Hp>().Value;
        mIsCutting = false;
        Rest();
    }

    void AddTo(SkinPose& pPose, float pDeltaTime) override {
        // One cut at a time, even when several hits have come in. From 3 shown and 1 left, cut03
        // runs at speed 2, then cut02 at speed 1, and then the rod rests at idle01.
        if (mCount < mShown && !mIsCutting) {
            Cut();
        }
        if (mTurning.Total > 0) {  // upright, whatever way it lay
            // Takes away the turn the rod was given at the start: with an angle of 90, a step of
            // 0.5 takes off 45 degrees, and a step of 1 leaves the animal upright.
            pPose.Angle -= mAngle * mTurning.Step(pDeltaTime);
        }
    }

private:
    static constexpr float EndTime = 3;  // for the last cuts, and what comes then

    void Rest() {
        PlayInTurn(mRod, {"idle0" + std::to_string(mShown)});
        PlayInTurn(mCutter, {"idle"});
        ShapeMist();
    }

    /// It lies along the ice, and thins out with it.
    void ShapeMist() {
        if (mMist) {
            const auto length = static_cast<float>(mShown);
            // The ice begins one grid from the machine, so its middle is (length + 1) / 2 grids
            // away: 3 pieces fill grids 1 to 3, with the middle at 2.
            mMist->SetPos(GetPos() + mWay * EliSize() * (length + 1) * 0.5f);
            mMist->SetScale3({1, length, 1});
            // Three pieces give an alpha of 0.44, one piece gives 0.30.
            mMist->Go()->GetInChildren<Engine::ParticleSystem>()->Tint.a = 0.23f + 0.07f * length;
        }
    }

    /// The animal is free, and flies to the goal if one waits for it.
    void Break() {
        mPool.PlayEffect(EliPoolEnum::SunflowerCutterDestroyEffectView, GetPos());
        PlaySound(Sound::TwistingIceGet);
        End(mMist);
        mTurning.Start(0.4f);
        mCutter->Owner().SetActive(false);
        mRod->Play("collect", true);
        // No goal is waiting, so the animal shrinks where it is.
        if (mGoal.GoalId == 0) {
            Start({.Duration = 0.5f, .Scales = &Cfg().CellDestroy});
            return;
        }
        SetScreenLayer(Scheme().ScreenLayer + EliminateConst::MinGoalCollectionLayer + mGoal.AddOrderInLayer);
        // Without ice the animal sits one grid from the machine, and the flight starts there
        // rather than at the view's own place.
        FlyAway(Cfg().GetCollectGoal(CellType::Sunflower), GetPos() + mWay * EliSize(), mGoal.TargetPos, mGoal.Duration,
                0, [this] {
                    // The goal counts down on arrival, in step with what the player sees.
                    Env().ViewApi->RefreshGoal(mGoal.GoalId, -1);
                    SetVisible(false);
                });
    }

    void Cut() {
        if (!mRod || !mCutter) {
            return;
        }
        mIsCutting = true;
        PlaySound(Sound::TwistingIce_01);
        mPool.PlayEffect(EliPoolEnum::SunflowerCut0EffectView, GetPos() + mWay * EliSize() * 0.5f);
        PlayInTurn(mCutter, {"cut1", "cut2"});
        // The cutter hurries after many hits at once.
        mRod->Play("cut0" + std::to_string(mShown),
                   {.Speed = static_cast<float>(mShown - mCount), .OnComplete = [this] {
                        // Stays true once the last piece is gone, so that AddTo starts no further
                        // cut while the machine breaks.
                        mIsCutting = mShown == 0;
                        if (mIsCutting) {
                            // The zero delay takes Break out of the cutter's own completion
                            // callback, since Break switches that cutter off.
                            mCutter->Play("crush",
                                          {.OnComplete = [this] { mPool.After(0, InThisLife([this] { Break(); })); }});
                        } else if (mShown == mCount) {
                            Rest();
                        }
                    }});
        // Lowered after the clip name and the speed were taken from the old count; the completion
        // callback then sees the new one.
        --mShown;
    }

    Engine::Skeleton* const mRod;
    Engine::Skeleton* const mCutter;
    EffectViewBase* mMist = nullptr;
    ViewCmd mGoal = {ViewCmdType::CollectGoal};  // where it will fly
    int mCount = 0;                              // pieces of ice that are left
    int mShown = 0;                              // that can still be seen
    bool mIsCutting = false;
    glm::vec3 mWay = glm::vec3(0);
    float mAngle = 0;
    ViewTimer mTurning;
};

}  // namespace

const KindView SunflowerKindView = {.IsCollected = Collected::ByView, .Create = Make<SunflowerView>};

}  // namespace Tolvar::Eliminate
