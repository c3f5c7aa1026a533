/*
 * Shows a helmet that opens its window at each hit, and the fish that leave it for the goal. On
 * CollectGoal, DivingHelmetView spawns a ClownFishView at its own place and hands it the flight
 * through Leave. The fish first follows the points of an OpenAnimCurve out of the window; when
 * that is over, AddTo sets off the flight to the goal and turns the fish towards it. Both views
 * are made by CreateDivingHelmet and share one KindView.
 */
#include "board/view/EliminatePool.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/GiftView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/core/Random.h"
#include "ids/SoundIds.h"

#include <glm/trigonometric.hpp>

#include <algorithm>

namespace Tolvar::Eliminate {
namespace {

struct DivingHelmetLook : KindLook {
    // The fish on its way out
    float FishOpenAnimTime = 0;
    Curve FishOpenMoveCurve, FishOpenHeightCurve;
    float FishSortingOrderChangeDelayTime = 0;  ///< until it is above everything
    float FishRandomRadiusInCollect = 0;        ///< in grids; they don't all take the same way
    float RotateSpeedInCollect = 0;             ///< degrees a second, towards the goal

    void Describe(Engine::Fields& pFields) override {
        KindLook::Describe(pFields);
        LIST_FIELDS(FishOpenAnimTime, FishOpenMoveCurve, FishOpenHeightCurve, FishSortingOrderChangeDelayTime,
                    FishRandomRadiusInCollect, RotateSpeedInCollect);
        // The flight begins in the step that ends the opening, so the opening has to take some
        // time.
        pFields.Check(FishOpenAnimTime > 0, "needs a FishOpenAnimTime above 0");
    }
};

/// Leads from point to point, all at the same speed.
class OpenAnimCurve {
public:
    /// Through the children "1" to pCount of an object.
    OpenAnimCurve(const Engine::SceneObject* pRoot, int pCount) {
        // Without a root there are no points, and GetPos then gives zero. With one, all children
        // from "1" to pCount must exist. Way adds up the distances: points at (0,0), (3,0) and
        // (3,4) get 0, 3 and 7.
        for (int i = 1; pRoot && i <= pCount; ++i) {
            const glm::vec3 point = pRoot->Find(std::to_string(i))->LocalPosition();
            const float way = mPoints.empty() ? 0 : mPoints.back().Way + glm::distance(mPoints.back().Place, point);
            mPoints.push_back({point, way});
        }
    }

    glm::vec3 GetPos(float pShare) const {
        if (mPoints.empty()) {
            return glm::vec3(0);
        }
        // The share is one of length, not of points. With ways 0, 3 and 7, a share of 0.5 means
        // 3.5, which lies (3.5 - 3) / (7 - 3) = 0.125 into the second stretch.
        const float way = std::clamp(pShare, 0.0f, 1.0f) * mPoints.back().Way;
        const auto next = std::ranges::upper_bound(mPoints, way, {}, &Point::Way);
        // A share of 1, or points that all lie in one place, finds nothing further along and gives
        // the last point. Past this check next->Way is greater than last.Way, so the division
        // below never meets a 0.
        if (next == mPoints.begin() || next == mPoints.end()) {
            return mPoints.back().Place;
        }
        const Point& last = *std::prev(next);
        return glm::mix(last.Place, next->Place, (way - last.Way) / (next->Way - last.Way));
    }

private:
    struct Point {
        glm::vec3 Place;
        float Way;  // from the first one
    };
    std::vector<Point> mPoints;
};

/// Jumps out of the window and swims to the goal, its nose ahead.
class ClownFishView final : public GiftView {
public:
    ClownFishView(EliminatePool& pPool, const EliPool& pKind)
        : GiftView(pPool, pKind, "skeletal1"),
          mSkeleton(Find<Engine::Skeleton>("skeletal1")),
          mWayOut(Find("openanimpoints"), 8) {}

    void OnSpawn() override {
        GiftView::OnSpawn();
        mOpening.Stop();
        mAngle = 0;
    }

    // Must be called after each spawn: it stores the flight and starts the opening, without which
    // AddTo has no goal to turn to.
    void Leave(const ViewCmd& pFlight) {
        const DivingHelmetLook& look = Look<DivingHelmetLook>();
        const Engine::Random::Point aside = Engine::Random::InsideUnitCircle();
        mFlight = pFlight;
        // The start is moved aside at random, so that fish from one helmet spread out. A radius of
        // 1 in the look shifts it by up to a quarter of EliSize().
        mFlight.SelfPos += glm::vec3(aside.x, aside.y, 0) * (look.FishRandomRadiusInCollect * EliSize() / 4);
        mOpening.Start(look.FishOpenAnimTime);
        SetPos(mFlight.SelfPos);
        LeaveBoard();
        PlayInTurn(mSkeleton, {"open", "collect_fly", "fly_idle"});
        // The fish comes above the UI only after this delay. It may have gone back to the pool by
        // then, hence InThisLife.
        mPool.After(look.FishSortingOrderChangeDelayTime, InThisLife([this] {
                        FlyAboveUi();
                        SetScreenLayer(Scheme().ScreenLayer + EliminateConst::MinGoalCollectionLayer);
                    }));
    }

protected:
    // The square root evens out long and short flights: 4 seconds become 2, while a quarter of a
    // second becomes half a second.
    float FlyTime(float pSeconds) const override { return std::sqrt(pSeconds); }

    void AddTo(SkinPose& pPose, float pDeltaTime) override {
        const DivingHelmetLook& look = Look<DivingHelmetLook>();
        if (mOpening.IsRunning) {
            const float time = mOpening.Step(pDeltaTime);
            // The points are offsets from the start, scaled with the board. The move curve says
            // how far along them the fish is; its height comes on top of that.
            SetPos(mFlight.SelfPos + mWayOut.GetPos(look.FishOpenMoveCurve.Evaluate(time)) * EliScale());
            pPose.Height += look.FishOpenHeightCurve.Evaluate(time);
            if (!mOpening.IsRunning) {
                FlyOn(mFlight);
            }
            // The fish doesn't turn before it is out; its angle stays 0 until the opening has
            // ended.
            return;
        }
        const glm::vec3 way = mFlight.TargetPos - GetPos();
        const float turn = look.RotateSpeedInCollect * pDeltaTime;
        // The angle is counted from straight up: a goal to the right asks for -90 degrees, one to
        // the left for 90. A frame changes it by no more than the turn allowed: at 180 degrees a
        // second, 0.1 seconds give at most 18.
        mAngle += std::clamp(-glm::degrees(std::atan2(way.x, way.y)) - mAngle, -turn, turn);
        pPose.Angle += mAngle;
    }

private:
    Engine::Skeleton* const mSkeleton;
    const OpenAnimCurve mWayOut;
    ViewTimer mOpening;
    ViewCmd mFlight = {ViewCmdType::CollectGoal};
    float mAngle = 0;
};

/// Each hit opens its window for a while and lets a fish out.
class DivingHelmetView final : public CellViewBase {
public:
    DivingHelmetView(EliminatePool& pPool, const EliPool& pKind)
        : CellViewBase(pPool, pKind), mSkeleton(UseSkeleton("root")) {}

    void OnInitCompleted(const Entity&) override { PlayInTurn(mSkeleton, {"close_idle"}); }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        if (pCmd.Cmd == ViewCmdType::CollectGoal) {
            auto& fish = mPool.Spawn<ClownFishView>(EliPoolEnum::ClownFishView);
            // The command isn't passed to the base class, so the helmet stays where it is and only
            // the fish flies, starting from the helmet's own place.
            ViewCmd flight = pCmd;
            flight.SelfPos = GetPos();
            fish.Leave(flight);
        } else if (pCmd.Cmd == ViewCmdType::OnHpChanged) {
            PlaySound(Sound::DivingHelmetOpen_01);
            // A further hit while the window is open starts the series again from "open", because
            // a new clip ends the old series.
            PlayInTurn(mSkeleton, {"open", "open_idle", "close", "close_idle"});
            OnHit();
        } else {
            CellViewBase::ProcessViewCmd(pCmd);
        }
    }

private:
    Engine::Skeleton* const mSkeleton;
};

// One KindView serves two kinds in the pool, and the id tells which view to build.
std::unique_ptr<CellViewBase> CreateDivingHelmet(EliminatePool& pPool, const EliPool& pKind) {
    return pKind.Id == EliPoolEnum::ClownFishView ? Make<ClownFishView>(pPool, pKind)
                                                  : Make<DivingHelmetView>(pPool, pKind);
}

}  // namespace

const KindView DivingHelmetKindView = {
    .Sounds = {.Click = Sound::DivingHelmetClick, .Break = Sound::DivingHelmetDestroy},
    .IsCollected = Collected::ByView,
    .Create = CreateDivingHelmet,
    .Look = Make<DivingHelmetLook>};

}  // namespace Tolvar::Eliminate
