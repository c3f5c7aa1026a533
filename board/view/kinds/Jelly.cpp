/*
 * Draws jelly that joins its neighbours and plays skeleton clips for its hit points, with other
 * clips when no octopus sits in it. SetHp compares the new hit points with the last ones and plays
 * a hit when they fall, while destroying and collecting arrive as view commands. Seams and corners
 * follow the neighbours: JoinedView gets the seams from JellyJoints, and OnNeighboursChanged picks
 * the corner pictures itself.
 */
#include "board/model/components/Obstacles.h"
#include "board/view/JoinedView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/animation/Skeleton.h"
#include "engine/render/Sprite.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

const JoinedLook& JellyJoints() {
    using P = GridPosition;
    // Only the upper and right seams are listed: the lower or left cell of a pair draws the seam
    // for both.
    static const JoinedLook sLook = {.Shadow = "sprite_elicell_jellycenter_shadow",
                                     .BodyOrders = {1, 1},
                                     .Levels = 1,
                                     .Pieces = {{"skinup", "sprite_elicell_jellyup", 2, {P::Up}},
                                                {"skinright", "sprite_elicell_jellyright", 3, {P::Right}},
                                                {"skinup_s", "sprite_elicell_jellyup_shadow", 0, {P::Up}},
                                                {"skinright_s", "sprite_elicell_jellyright_shadow", 0, {P::Right}}}};
    return sLook;
}

/// Its clips show how much of it is left, and whether an octopus sits in it.
class JellyView final : public JoinedView {
public:
    JellyView(EliminatePool& pPool, const EliPool& pKind)
        : JoinedView(pPool, pKind, JellyJoints()),
          mSkeleton(UseSkeleton("skeletal")),
          mCorners{FindCorner("skin1"), FindCorner("skin2")} {
        UseParts(Go());
    }

    void OnSpawn() override {
        JoinedView::OnSpawn();
        // From 0, the first SetHp of a life can't count as a loss, so no hit is played for it.
        mHp = 0;
        for (const Corner& corner : mCorners) {
            Show(corner, -1, false);
        }
    }

    void OnInitCompleted(const Entity& pEntity) override {
        // Must be known before Play, because Clip chooses the clip by it.
        mHasOctopus = pEntity.Is<IsHasOctopus>();
        Play("idle", true);
    }

    void SetHp(int pHp) override {
        JoinedView::SetHp(pHp);
        // From 2 to 1 this plays the hit of level 2; mHp is already 1 by then, so the idle that
        // follows is that of level 1. Equal or rising hit points play nothing.
        if (const int before = std::exchange(mHp, pHp); before > pHp) {
            PlayHit(before);
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        JoinedView::ProcessViewCmd(pCmd);
        if (pCmd.Cmd == ViewCmdType::CellDestroy) {
            Start({});  // it bursts instead of shrinking
            // Cleared before PlayHit, so that the last hit uses the clip without an octopus where
            // there is one.
            mHasOctopus = false;
            PlayHit(1);
        } else if (pCmd.Cmd == ViewCmdType::CollectGoal && mSkeleton) {
            JoinedView::OnCollectGoalBegin();  // at once: the octopus has left the jelly that breaks below it
            mSkeleton->Play(
                "lv1_collect_down",
                {.ResetPose = true, .OnComplete = InThisLife([this] { mSkeleton->Play("lv1_collect_up", true); })});
        }
    }

    void OnNeighboursChanged(const Neighbours& pAround) override {
        using P = GridPosition;
        JoinedView::OnNeighboursChanged(pAround);
        // Each corner point is drawn by the cell at its lower left, as that cell's upper right
        // corner. Only where that cell is missing does the lower right one draw it, as its upper
        // left corner; hence the test for no left neighbour.
        const bool up = pAround[P::Up], right = pAround[P::Right], upRight = pAround[P::UpRight];
        Show(mCorners[0], !pAround[P::Left] && up && pAround[P::UpLeft] ? 1 : -1, true);
        const int count = up + right + upRight;
        // Counts the other three cells around the upper right point. All three give the filled
        // middle, look 0; fewer than two give nothing. Right with the diagonal gives look 2, up
        // with the diagonal look 1, and up with right, the diagonal missing, look 2 mirrored.
        Show(mCorners[1], count == 3 ? 0 : count < 2 ? -1 : right ? 2 : 1, up && right && !upRight);
    }

protected:
    // Only the sound, since ProcessViewCmd has already called the base version when the command
    // came.
    void OnCollectGoalBegin() override { PlaySound(Sound::JellyFishCollect); }

private:
    struct Corner {
        Engine::SpriteRenderer* Skin;
        Engine::SpriteRenderer* Shadow;
    };
    Corner FindCorner(const std::string& pNode) const {
        return {Find<Engine::SpriteRenderer>(pNode), Find<Engine::SpriteRenderer>(pNode + "_s")};
    }

    /// A look of its three, or none; the middle of four needs no shadow.
    static void Show(const Corner& pCorner, int pLook, bool pIsMirrored) {
        const std::string name = "sprite_elicell_jellyconner" + std::to_string(pLook);
        for (const auto& [renderer, picture, isShown] :
             {std::tuple(pCorner.Skin, name, pLook >= 0), {pCorner.Shadow, name + "_shadow", pLook > 0}}) {
            if (renderer) {
                renderer->SetEnabled(isShown);
                renderer->FlipX = pIsMirrored;
                if (isShown) {
                    renderer->Sprite = LoadSprite(picture);
                }
            }
        }
    }

    /// The clip for its hit points; some are the same with and without an octopus.
    std::string Clip(int pHp, const char* pAction) const {
        // Level 1 and "idle" give "lv1_idle", or "lv1_idle_empty" without an octopus if the
        // skeleton has that clip. Callers must have checked mSkeleton.
        const std::string clip = "lv" + std::to_string(pHp) + "_" + pAction;
        const std::string empty = clip + "_empty";
        return !mHasOctopus && mSkeleton->Has(empty) ? empty : clip;
    }
    void Play(const char* pAction, bool pReset) {
        if (mSkeleton) {
            // At least 1, as mHp is 0 until the first SetHp.
            mSkeleton->Play(Clip(std::max(mHp, 1), pAction), {.Loop = true, .ResetPose = pReset});
        }
    }
    /// It breaks down from a level, and idles in the next one.
    void PlayHit(int pFrom) {
        if (mSkeleton) {
            mSkeleton->Play(Clip(pFrom, "hit"), {.ResetPose = true, .OnComplete = InThisLife([this, pFrom] {
                                                                        // After the hit from level 1 nothing is left to
                                                                        // idle.
                                                                        if (pFrom > 1) {
                                                                            Play("idle", false);
                                                                        }
                                                                    })});
        }
    }

    Engine::Skeleton* const mSkeleton;
    const std::array<Corner, 2> mCorners;  // upper left and upper right
    bool mHasOctopus = false;
    int mHp = 0;
};

}  // namespace

const KindView JellyKindView = {
    .Sounds = {.Hit = Sound::JellyDestroy, .Break = Sound::JellyDestroy, .Goal = Sound::GoalCollected},
    .Create = Make<JellyView>,
    .Look = Make<KindLook>};

}  // namespace Tolvar::Eliminate
