#include "board/view/EliminatePool.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/GiftView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/core/Random.h"

#include <glm/trigonometric.hpp>

namespace Tolvar::Eliminate {
namespace {

constexpr int ClownFishPool = 22601;

struct DivingHelmetLook : KindLook {
    // Of the fish, on its way out
    float FishOpenAnimTime = 0;
    Curve FishOpenMoveCurve, FishOpenHeightCurve;
    float FishOpenDistance = 0;           ///< in grids, upwards
    float FishRandomRadiusInCollect = 0;  ///< in grids; they don't all take the same way
    float RotateSpeedInCollect = 0;       ///< degrees a second, towards the goal

    void Describe(Engine::Fields& pFields) override {
        KindLook::Describe(pFields);
        LIST_FIELDS(FishOpenAnimTime, FishOpenMoveCurve, FishOpenHeightCurve, FishOpenDistance,
                    FishRandomRadiusInCollect, RotateSpeedInCollect);
        pFields.Check(FishOpenAnimTime > 0, "needs a FishOpenAnimTime above 0");
    }
};

/// Jumps out of the window and swims to the goal, its nose ahead.
class ClownFishView final : public GiftView {
public:
    ClownFishView(EliminatePool& pPool, const EliPool& pKind)
        : GiftView(pPool, pKind, "skeletal1"), mSkeleton(SkeletonAt("skeletal1")) {}

    void Leave(const ViewCmd& pFlight) {
        const DivingHelmetLook& look = Look<DivingHelmetLook>();
        const Engine::Random::Point aside = Engine::Random::InsideUnitCircle();
        mGoal = pFlight.TargetPos;
        mAngle = 0;
        PlayInTurn(mSkeleton, {"open", "collect_fly", "fly_idle"});
        ComeOut({.Duration = look.FishOpenAnimTime,
                 .Move = &look.FishOpenMoveCurve,
                 .Begin = pFlight.SelfPos,
                 .End = pFlight.SelfPos + EliSize() * (glm::vec3(aside.x, aside.y, 0) * look.FishRandomRadiusInCollect +
                                                       glm::vec3(0, look.FishOpenDistance, 0)),
                 .Height = &look.FishOpenHeightCurve},
                pFlight);
    }

protected:
    void AddTo(SkinPose& pPose, float pDeltaTime) override {
        const glm::vec3 way = mGoal - GetPos();
        const float turn = Look<DivingHelmetLook>().RotateSpeedInCollect * pDeltaTime;
        mAngle += std::clamp(-glm::degrees(std::atan2(way.x, way.y)) - mAngle, -turn, turn);
        pPose.Angle += mAngle;
    }

private:
    Engine::Skeleton* const mSkeleton;
    glm::vec3 mGoal = glm::vec3(0);
    float mAngle = 0;
};

/// Each hit opens its window for a while and lets a fish out.
class DivingHelmetView final : public CellViewBase {
public:
    DivingHelmetView(EliminatePool& pPool, const EliPool& pKind)
        : CellViewBase(pPool, pKind), mSkeleton(SkeletonAt("root")) {
        UseSkin(Find("root"));
    }

    void OnInitCompleted(const Entity&) override { PlayInTurn(mSkeleton, {"close_idle"}); }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::CollectGoal) {
            auto& fish = mPool.Spawn<ClownFishView>(ClownFishPool);
            ViewCmd flight = pCmd;
            flight.SelfPos = GetPos();
            fish.Leave(flight);
        } else if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            PlaySound(Sound::DivingHelmetOpen_01);
            PlayInTurn(mSkeleton, {"open", "open_idle", "close", "close_idle"});
            OnHit();
        } else {
            CellViewBase::ProcessViewCmd(pCmd);
        }
    }

private:
    Engine::Skeleton* const mSkeleton;
};

std::unique_ptr<CellViewBase> Create(EliminatePool& pPool, const EliPool& pKind) {
    return pKind.Id == ClownFishPool ? Make<ClownFishView>(pPool, pKind) : Make<DivingHelmetView>(pPool, pKind);
}

}  // namespace

const KindView kDivingHelmetView = {.Sounds = {.Click = Sound::DivingHelmetClick, .Break = Sound::DivingHelmetDestroy},
                                    .CollectsItself = true,
                                    .Create = Create,
                                    .Look = Make<DivingHelmetLook>};

}  // namespace Tolvar::Eliminate
