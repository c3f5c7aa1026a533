/*
 * Draws a piece of sushi and the plate it shares with its neighbours. A change of hit points shows
 * the food as eaten, while shake commands gather the recent hits on the plate, whose number sets
 * how strongly AddTo moves the picture. Neighbours decide which piece of the leaf is drawn, so
 * that a row looks like one strip. These commands are handled here in full, and others go on to
 * the base class.
 */
#include "board/rules/Settings.h"
#include "board/view/EliminatePool.h"
#include "board/view/OutlinedView.h"
#include "board/view/kinds/Clips.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "engine/core/Random.h"
#include "engine/render/Sprite.h"
#include "ids/SoundIds.h"

#include <array>

namespace Tolvar::Eliminate {
namespace {

struct SushiLook : KindLook {
    float ShakeAnimDuration = 0;
    Curve ShakeAnimCurveX, ShakeAnimCurveY;
    /// So many hits on the plate shake it least and most, and so strongly.
    glm::vec2 ShakeRange = {1, 2}, ShakeStrengthRange = glm::vec2(1);

    void Describe(Engine::Fields& pFields) override {
        KindLook::Describe(pFields);
        LIST_FIELDS(ShakeAnimDuration, ShakeAnimCurveX, ShakeAnimCurveY, ShakeRange, ShakeStrengthRange);
        // AddTo divides by the difference of the two ends, so equal ends would divide by zero.
        pFields.Check(ShakeRange.y > ShakeRange.x, "needs a ShakeRange that grows");
    }
};

/// The first hit eats it, and all that share its plate shake: the more, the more of them were hit just now. The plate
/// goes when it is empty.
class SushiView final : public OutlinedView {
public:
    SushiView(EliminatePool& pPool, const EliPool& pKind)
        : OutlinedView(pPool, pKind, "shakeRoot", Tiles::BetweenGrids), mSkeleton(Find<Engine::Skeleton>(FoodPath)) {
        mSkinScale = 1;
        UseSkin(Find("shakeRoot"));
        if (Engine::SceneObject* leaf = Find("shakeRoot/line")) {
            mLeaf = leaf->Get<Engine::SpriteRenderer>();
        }
        for (size_t i = 0; i < mLeaves.size(); ++i) {
            static constexpr std::array Ends = {"single", "l", "r", "c"};
            // The order has to match the index built in OnNeighboursChanged.
            mLeaves[i] = LoadSprite(std::string("sprite_elicell_rope_") + Ends[i]);
        }
    }

    void OnSpawn() override {
        OutlinedView::OnSpawn();
        mShake.Stop();
        // Hits from an earlier life would make the first shake too strong.
        mHits.clear();
    }

    void OnInitCompleted(const Entity&) override { PlayInTurn(mSkeleton, {IsEaten() ? "broken_idle" : "idle"}); }

    void OnNeighboursChanged(const Neighbours& pAround) override {
        OutlinedView::OnNeighboursChanged(pAround);
        if (mLeaf) {
            const bool left = pAround[GridPosition::Left] > 0, right = pAround[GridPosition::Right] > 0;
            // Each side adds its own bit. A neighbour only to the right gives 1, the left end "l";
            // only to the left gives 2, "r"; both give 3, the middle "c"; none gives 0, "single".
            mLeaf->Sprite = mLeaves[static_cast<size_t>(right + 2 * left)];
        }
    }

    void ProcessViewCmd(const ViewCmd& pCmd) override {
        switch (pCmd.Cmd) {
            case ViewCmdType::OnHpChanged:
                SetHp(pCmd.CurHp);
                PlaySound(Sound::BalloonHit_01);
                PlayInTurn(mSkeleton, {"broken", "broken_idle"});
                mPool.PlayEffect(EliPoolEnum::Sushi2DestroyEffectView, GetPos());
                break;
            case ViewCmdType::CellShake_Sushi:
                mShake.Start(Look<SushiLook>().ShakeAnimDuration);
                // The new hit is added first and then the outdated ones are removed. If hits
                // stayed valid for 0.5 seconds, those at 10.0 and 10.3 with a new one at 10.6
                // would leave two. Nothing is removed between shakes, so the strength does not
                // drop while one runs.
                mHits.push_back(mPool.Time());
                std::erase_if(mHits, [this](double pHit) {
                    return mPool.Time() - pHit >= Env().Settings->Cells.SushiCfg.ShakeValidTime;
                });
                // Eaten food keeps its broken clip and just moves with the plate.
                if (!IsEaten()) {
                    PlayInTurn(mSkeleton, {"shake" + std::to_string(Engine::Random::Range(1, 5)), "idle"});
                }
                break;
            case ViewCmdType::CellDestroy_Sushi:
                SetVisible(false);
                mPool.PlayEffect(EliPoolEnum::Sushi1DestroyEffectView, GetPos());
                PlaySound(Sound::BalloonframeDestroy_01);
                break;
            default: OutlinedView::ProcessViewCmd(pCmd);
        }
    }

protected:
    void AddTo(SkinPose& pPose, float pDeltaTime) override {
        if (mShake.IsRunning) {
            const SushiLook& look = Look<SushiLook>();
            const glm::vec2 range = look.ShakeRange;
            // The number of hits becomes a share from 0 to 1, held at the ends. With a range of 1
            // to 5, 3 hits give (3 - 1) / (5 - 1) = 0.5, halfway between the weakest and the
            // strongest shake, and 8 hits count as 5.
            const float share =
                (std::clamp(static_cast<float>(mHits.size()), range.x, range.y) - range.x) / (range.y - range.x);
            const float strength = glm::mix(look.ShakeStrengthRange.x, look.ShakeStrengthRange.y, share) * EliScale();
            const float time = mShake.Step(pDeltaTime);
            // Added to the offset rather than set, so what the pose already holds is kept.
            pPose.Offset +=
                strength * glm::vec3(look.ShakeAnimCurveX.Evaluate(time), look.ShakeAnimCurveY.Evaluate(time), 0);
        }
    }

private:
    static constexpr const char* FoodPath = "shakeRoot/sushi_root/skeletal";

    // The last hit point belongs to the plate, so at 1 the food is gone but the cell is still
    // there.
    bool IsEaten() const { return Scheme().Hp == 1; }

    Engine::Skeleton* const mSkeleton;
    Engine::SpriteRenderer* mLeaf = nullptr;                 // under it and its neighbours in the row
    std::array<std::shared_ptr<Engine::Sprite>, 4> mLeaves;  // 1 for one that goes on to the right, 2 to the left
    ViewTimer mShake;
    std::vector<double> mHits;  // on its plate, shortly before the last of them
};

}  // namespace

const KindView SushiKindView = {.IsCollected = Collected::ByView, .Create = Make<SushiView>, .Look = Make<SushiLook>};

}  // namespace Tolvar::Eliminate
