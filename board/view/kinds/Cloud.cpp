#include "board/model/components/Obstacles.h"
#include "board/view/EliminatePool.h"
#include "board/view/OutlinedView.h"
#include "board/view/kinds/KindView.h"
#include "engine/animation/Tween.h"

#include <glm/geometric.hpp>

using Engine::Tweens;

namespace Tolvar::Eliminate {
namespace {

/// Clouds turn around a whirl.
class CloudView final : public OutlinedView {
public:
    CloudView(EliminatePool& pPool, const EliPool& pKind) : OutlinedView(pPool, pKind, {1, 1, 1}) {}

    void OnInitCompleted(const Entity& pEntity) override {
        if (mWhirl) {
            const auto* cloud = pEntity.TryGet<CloudCellData>();
            Tweens::Kill(*mWhirl, true);
            mWhirl->SetActive(cloud && cloud->IsCenter);
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        switch (pCmd.Cmd) {
            case ViewCmdType::CloudMoving:
                mPool.PlayEffect(EliPoolEnum::CloudTrailEffectView, GetPos());
                break;
            case ViewCmdType::CloudMix:
                PlayBetween(EliPoolEnum::CloudEdgeEffectView, pCmd.Vec3Arg, pCmd.TargetPos);
                break;
            case ViewCmdType::CloudGrow:
                PlayBetween(EliPoolEnum::CloudGrowEffectView, pCmd.SelfPos, pCmd.TargetPos);
                SetPos(pCmd.SelfPos);
                Start({.Duration = pCmd.Duration, .Scales = &Cfg().GeneratingProp});
                break;
            case ViewCmdType::CloudCenterRotateAccelerate:
                Turn(10, 5);
                break;
            case ViewCmdType::CloudCenterRotateDecelerate:
                Turn(1, 1);
                break;
            default:
                OutlinedView::ProcessViewCmd(pCmd);
                break;
        }
    }

private:
    /// On the side that two grids share.
    void PlayBetween(int pEffect, const glm::vec3& pFrom, const glm::vec3& pTo) {
        if (glm::distance(pFrom, pTo) < 1.1f * EliSize()) {
            mPool.PlayEffect(pEffect, (pFrom + pTo) * 0.5f);
        }
    }

    void Turn(float pTurns, float pSeconds) {
        if (mWhirl) {
            Tweens::Kill(*mWhirl);
            Tweens::Rotate(*mWhirl, {0, 0, -360 * pTurns}, pSeconds);
        }
    }

    Engine::SceneObject* const mWhirl = Find("skin1/inhabitant");
};

}  // namespace

const KindView kCloudView = {.Sounds = {.Hit = 2097, .Break = 2097}, .Create = Make<CloudView>};

}  // namespace Tolvar::Eliminate
