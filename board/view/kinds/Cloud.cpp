/*
 * Shows one cell of a group of clouds: its joints to neighbouring clouds, its drift, its growth
 * out of another cloud and its end. Commands arrive in CloudView::ProcessViewCmd, which starts
 * timed animations with the curves of CloudLook or plays an effect on the border between two
 * cells. The cell that is the group's centre also holds an effect wrapped in a CloudCenter, which
 * is created in OnInitCompleted and dropped in OnDespawn. AddTo does the work that takes time: it
 * moves the trail and the centre effect along with the cell and steps the fades that Show has
 * started.
 */
#include "board/model/components/Obstacles.h"
#include "board/view/CellViewBase.h"
#include "board/view/EdgeController.h"
#include "board/view/EffectView.h"
#include "board/view/EliminatePool.h"
#include "board/view/kinds/KindView.h"
#include "engine/render/Particles.h"
#include "engine/render/Sprite.h"
#include "framework/logging/HLog.h"
#include "ids/SoundIds.h"

#include <glm/geometric.hpp>

using ZelFramework::HLog;

namespace Tolvar::Eliminate {
namespace {

struct CloudLook : KindLook {
    // While it drifts
    float ChangeTime_OnMoving = 0;
    Curve Scale_OnMoving, Alpha_OnMovingAnimCurve;
    // When it comes out of another one
    Curve GrowMoveAnimCurve, GrowScaleAnimCurve, GrowAlphaAnimCurve;
    // The joints between clouds come and go
    float EdgeShowAnimTime = 0, EdgeHideAnimTime = 0;
    ScaleCurves CloudCenterDestroyScale;
    Curve CloudCenterDestroyAlphaAnimCurve;
    OVERRIDE_FIELDS_AND(KindLook, ChangeTime_OnMoving, Scale_OnMoving, Alpha_OnMovingAnimCurve, GrowMoveAnimCurve,
                        GrowScaleAnimCurve, GrowAlphaAnimCurve, EdgeShowAnimTime, EdgeHideAnimTime,
                        CloudCenterDestroyScale, CloudCenterDestroyAlphaAnimCurve)
};

/// What turns in the middle of a group, and thickens while clouds drift towards it.
class CloudCenter {
public:
    explicit CloudCenter(EffectViewBase& pEffect)
        : mEffect(pEffect), mMain(Find("par")), mAdd(Find("paradd")), mUp(Node("anim_up")), mDown(Node("anim_down")) {
        // The tints come before PlayAnimDown, which takes the present alpha of mAdd as the
        // thickness to fade from; here that is 0, so nothing is seen to fade.
        Tint(mMain, 1);
        Tint(mAdd, 0);
        PlayAnimDown();
    }

    // Stops a fade that is still running, since Step would otherwise overwrite the 0.5 in the next
    // frame.
    void PlayAnimUp() {
        Turn(true);
        mFadeAdd.Stop();
        Tint(mAdd, 0.5f);
    }
    void PlayAnimDown(float pFadeTime = 3) {
        Turn(false);
        // Fades from whatever alpha is there now, so a change of mind halfway doesn't jump. From
        // 0.5, a timer share of 0.5 leaves 0.5 * (1 - 0.5) = 0.25. Without the particle system the
        // thickness is 0.
        mThickness = mAdd ? mAdd->Tint.a : 0;
        mFadeAdd.Start(pFadeTime);
    }
    // Both layers fade over the same two seconds, the added one from its present thickness and the
    // main one from 1.
    void PlayAnimDestroy() {
        PlayAnimDown(2);
        mFadeMain.Start(2);
    }

    void Step(float pDeltaTime, const glm::vec3& pPosition) {
        mEffect.SetPos(pPosition);
        if (mFadeMain.IsRunning) {
            Tint(mMain, 1 - mFadeMain.Step(pDeltaTime));
        }
        if (mFadeAdd.IsRunning) {
            Tint(mAdd, mThickness * (1 - mFadeAdd.Step(pDeltaTime)));
        }
    }

private:
    Engine::SceneObject* Node(const char* pName) const { return mEffect.Go()->Find(pName); }
    Engine::ParticleSystem* Find(const char* pName) const { return mEffect.Go()->Find<Engine::ParticleSystem>(pName); }
    static void Tint(Engine::ParticleSystem* pSystem, float pAlpha) {
        if (pSystem) {
            pSystem->Tint = {1, 1, 1, pAlpha};
        }
    }
    // Shows exactly one of the two nodes, the fast or the slow one; a node that the effect lacks
    // is skipped.
    void Turn(bool pFast) const {
        for (const auto& [node, isShown] : {std::pair(mUp, pFast), {mDown, !pFast}}) {
            if (node) {
                node->SetActive(isShown);
            }
        }
    }

    // Stays the first member: the initialisers of the four pointers below look their nodes up
    // through it, and members are initialised in the order of their declaration.
    EffectViewBase& mEffect;
    Engine::ParticleSystem* mMain;
    Engine::ParticleSystem* mAdd;
    Engine::SceneObject* mUp;
    Engine::SceneObject* mDown;
    ViewTimer mFadeMain, mFadeAdd;
    float mThickness = 0;  // that fades
};

/// One cell of a group of clouds. They drift towards their centre, and grow out of each other there.
class CloudView final : public CellViewBase {
public:
    CloudView(EliminatePool& pPool, const EliPool& pKind)
        : CellViewBase(pPool, pKind), mRight(FindJoint("right")), mUp(FindJoint("up")) {}

    void OnSpawn() override {
        // A view is used again and again, so a joint or a running fade left from its last use is
        // cleared before the base class spawns the cell.
        for (Joint* joint : {&mRight, &mUp}) {
            Show(*joint, {});
            joint->Fade.Stop();
        }
        // OnInitCompleted may have switched this view to "skin2" as a centre in an earlier use.
        if (Skin() != Find("skin1")) {
            UseSkin(Find("skin1"));
        }
        CellViewBase::OnSpawn();
        ShowSkins();
        for (Joint* joint : {&mRight, &mUp}) {
            if (joint->Skin) {
                joint->Skin->Masking = Engine::MaskInteraction::Inside;
            }
        }
        SetInsideBoard(true);
    }

    void OnDespawn() override {
        // CloudCenter keeps a reference to the held effect, so it goes before the base class
        // cleans up.
        mCenter.reset();
        CellViewBase::OnDespawn();
    }

    void OnInitCompleted(const Entity& pEntity) override {
        // Only the centre goes on from here; a cell without CloudCellData counts as an ordinary
        // cloud, and Has guards the Get after it.
        if (!pEntity.Has<CloudCellData>() || !pEntity.Get<CloudCellData>().IsCenter) {
            return;
        }
        UseSkin(Find("skin2"));
        SetInsideBoard(true);
        ShowSkins();
        Hold(mCenterEffect, EliPoolEnum::CloudCenterEffectView, GetPos());
        // Hold may leave the pointer null. Then mCenter stays empty, and each later use of it is
        // skipped.
        if (mCenterEffect) {
            mCenter.emplace(*mCenterEffect);
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        const auto& look = Look<CloudLook>();
        switch (pCmd.Cmd) {
            case ViewCmdType::CloudMoving:
                // With no neighbours given, both joints fade out, as a drifting cloud no longer
                // touches the others.
                OnNeighboursChanged({});
                Start({.Duration = look.ChangeTime_OnMoving,
                       .Scale = &look.Scale_OnMoving,
                       .Alpha = &look.Alpha_OnMovingAnimCurve});
                Hold(mTrail, EliPoolEnum::CloudTrailEffectView, GetPos());
                PlaySound(Sound::CloudMoving);
                break;
            case ViewCmdType::CloudMix:
                End(mTrail);
                // Equal positions give no direction to play the effect in. That is only logged;
                // the trail has ended by then all the same.
                if (!PlayBetween(EliPoolEnum::CloudEdgeEffectView, pCmd.TargetPos, pCmd.Vec3Arg)) {
                    HLog::Warning("CloudMix warning, fromPos == toPos : {0}", GetGridPos().ToString());
                }
                break;
            case ViewCmdType::CloudGrow:
                if (!PlayBetween(EliPoolEnum::CloudGrowEffectView, pCmd.SelfPos, pCmd.TargetPos)) {
                    HLog::Error("CloudGrow error, fromPos == toPos");
                }
                // Grows from the border to its own place: with SelfPos at x = 2 and TargetPos at x
                // = 0 it begins at x = 1 and ends at x = 2.
                Start({.Duration = pCmd.Duration,
                       .Move = &look.GrowMoveAnimCurve,
                       .Begin = (pCmd.SelfPos + pCmd.TargetPos) * 0.5f,
                       .End = pCmd.SelfPos,
                       .Scale = &look.GrowScaleAnimCurve,
                       .Alpha = &look.GrowAlphaAnimCurve});
                break;
            case ViewCmdType::CloudCenterRotateAccelerate:
                if (mCenter) {
                    mCenter->PlayAnimUp();
                }
                break;
            case ViewCmdType::CloudCenterRotateDecelerate:
                if (mCenter) {
                    mCenter->PlayAnimDown();
                }
                break;
            case ViewCmdType::CellDestroy:
                // The joints go first for every cloud. A centre then shrinks and fades by its own
                // curves and skips the base class, while an ordinary cloud falls through to the
                // base class's handling.
                OnNeighboursChanged({});
                if (mCenter) {
                    mCenter->PlayAnimDestroy();
                    Start({.Duration = pCmd.Duration,
                           .Scales = &look.CloudCenterDestroyScale,
                           .Alpha = &look.CloudCenterDestroyAlphaAnimCurve});
                    break;
                }
                [[fallthrough]];
            default: CellViewBase::ProcessViewCmd(pCmd); break;
        }
    }

    bool IsJoined() const override { return true; }

    /// Each has the joints to its right and above.
    void OnNeighboursChanged(const Neighbours& pAround) override {
        using P = GridPosition;
        // True when both cells of a pair beside the joint are clouds, so that the group goes on
        // past that end of it.
        const auto has = [&](P pFirst, P pSecond) { return pAround[pFirst] > 0 && pAround[pSecond] > 0; };
        // Gives the ending of the picture's name: "c" when the group goes on at both ends, nothing
        // when at neither, else the letter of the open end. With clouds to the right, above and
        // above right but none below, the right joint gets "v" + "d". The bool serves as the
        // string's length, 0 or 1.
        const auto part = [](bool pBefore, bool pAfter, const char* pNames) {
            return pBefore && pAfter ? "c" : pBefore ? std::string(1, pNames[0]) : std::string(pAfter, pNames[1]);
        };
        const bool right = pAround[P::Right] > 0, up = pAround[P::Up] > 0;
        Show(mRight, right ? "v" + part(has(P::Up, P::UpRight), has(P::Down, P::DownRight), "du") : "");
        Show(mUp, up ? "h" + part(has(P::Left, P::UpLeft), has(P::Right, P::UpRight), "rl") : "");
    }

    void OnHit() override {}

protected:
    void AddTo(SkinPose& pPose, float pDeltaTime) override {
        CellViewBase::AddTo(pPose, pDeltaTime);
        if (mTrail) {
            mTrail->SetPos(GetPos());
        }
        if (mCenter) {
            mCenter->Step(pDeltaTime, GetPos());
        }
        // Skin needs no check here: Show is what starts a fade, and it returns early for a joint
        // without a renderer.
        for (Joint* joint : {&mRight, &mUp}) {
            if (joint->Fade.IsRunning) {
                const float share = joint->Fade.Step(pDeltaTime);
                joint->Skin->Color.a = joint->IsShown ? share : 1 - share;
                // A joint that fades out is switched off once its share reaches 1; one that fades
                // in stays on.
                joint->Skin->SetEnabled(joint->IsShown || share < 1);
            }
        }
    }

private:
    struct Joint {
        Engine::SpriteRenderer* Skin;
        bool IsShown = false;
        ViewTimer Fade;
    };
    Joint FindJoint(const char* pNode) const { return {Find<Engine::SpriteRenderer>(pNode), false, {}}; }

    /// Shows a joint's look by its name; none hides it.
    void Show(Joint& pJoint, const std::string& pLook) const {
        if (!pJoint.Skin) {
            return;
        }
        // An empty look leaves the old picture in place, so that there is still something to see
        // while it fades out.
        if (!pLook.empty()) {
            pJoint.Skin->Sprite = LoadSprite("sprite_elicell_cloudedge_" + pLook);
        }
        if (!HasSpawn()) {
            pJoint.IsShown = false;
            pJoint.Skin->SetEnabled(false);
        } else if (pJoint.IsShown == pLook.empty()) {
            // Reached only when the joint changes between hidden and shown. A joint that stays
            // shown just gets its new picture above, without a fade.
            const auto& look = Look<CloudLook>();
            pJoint.IsShown = !pLook.empty();
            pJoint.Fade.Start(pJoint.IsShown ? look.EdgeShowAnimTime : look.EdgeHideAnimTime);
            pJoint.Skin->Color.a = pJoint.IsShown ? 0 : 1;
            pJoint.Skin->SetEnabled(true);
        }
    }

    /// The centre is no cloud to look at.
    void ShowSkins() const {
        // Runs after each choice of skin, because it compares the nodes with Skin(): the matching
        // one is switched on and the other off.
        for (const char* name : {"skin1", "skin2"}) {
            if (Engine::SceneObject* node = Find(name)) {
                node->SetActive(node == Skin());
            }
        }
    }

    /// The effect plays on the side that two grids share. False when they are the same.
    bool PlayBetween(int pEffect, const glm::vec3& pFrom, const glm::vec3& pTo) {
        const glm::vec3 way = pTo - pFrom;
        // Only neighbours in a row or column share a side. For a slanting way nothing plays, yet
        // the result is still true, since the two places differ.
        if (way != glm::vec3(0) && (way.x == 0 || way.y == 0)) {
            // Half a cell from pFrom towards pTo is the shared side. The angle is counted from the
            // right: a way straight up gives 90 degrees, one to the left 180.
            const glm::vec3 side = pFrom + glm::normalize(way) * (EliSize() / 2);
            mPool.PlayEffect(pEffect, side, glm::degrees(std::atan2(way.y, way.x)));
        }
        return way != glm::vec3(0);
    }

    Joint mRight, mUp;
    EffectViewBase* mTrail = nullptr;  // while it drifts
    EffectViewBase* mCenterEffect = nullptr;
    std::optional<CloudCenter> mCenter;
};

}  // namespace

const KindView CloudKindView = {.Create = Make<CloudView>, .Look = Make<CloudLook>};

}  // namespace Tolvar::Eliminate
