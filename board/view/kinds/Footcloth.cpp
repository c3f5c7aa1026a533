/*
 * Shows a cloth on a cell, which either lies there from the start or first rolls out.
 * OnInitCompleted decides which: it calls Lay at once, or waits and calls Grow, which plays the
 * roll-out clip as a separate effect and calls Lay later. Only a laid cloth is visible and counts
 * as joined. Its lower layer comes from the JoinedLook table, and the nine pieces of its upper
 * frame get their pictures in OnNeighboursChanged.
 */
#include "board/model/components/Obstacles.h"
#include "board/view/EffectView.h"
#include "board/view/EliminatePool.h"
#include "board/view/JoinedView.h"
#include "board/view/kinds/KindView.h"
#include "engine/animation/Skeleton.h"
#include "engine/render/Sprite.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

struct FootclothLook : KindLook {
    // Seconds, from when its grid is covered
    float DelayTimePlayGenerateAnim = 0;
    // Counted from the start of the roll-out, not from the covering: with 0.2 for the delay above
    // and 0.5 here, the cloth lies after 0.7 seconds.
    float GenDelayTime = 0;  ///< from there on it lies
    float DelayTimePlayPetalAnim = 0;
    float GenerateAnimSpeed = 1;
    OVERRIDE_FIELDS_AND(KindLook, DelayTimePlayGenerateAnim, GenDelayTime, DelayTimePlayPetalAnim, GenerateAnimSpeed)
};

/// The lower layer; the upper one is a frame of nine pieces.
const JoinedLook& FootclothJoints() {
    using P = GridPosition;
    // Static, so the table is built once and the reference to it stays valid for every view.
    static const JoinedLook sLook = {
        .Levels = 1,
        .Pieces = {{"bottom/skin1_r1", "sprite_elicell_footcloth1_r1", 1, {P::Right}},
                   {"bottom/skin1_r2", "sprite_elicell_footcloth1_r2", 1, {P::Right}},
                   {"bottom/skin1_u1", "sprite_elicell_footcloth1_u1", 1, {P::Up}},
                   {"bottom/skin1_u2", "sprite_elicell_footcloth1_u2", 1, {P::Up}},
                   {"bottom/skin1_1", "sprite_elicell_footcloth1_1", 2, {P::Down, P::Left}, {P::DownLeft}},
                   {"bottom/skin1_2", "sprite_elicell_footcloth1_2", 2, {P::Down, P::Right}, {P::DownRight}},
                   {"bottom/skin1_3", "sprite_elicell_footcloth1_3", 2, {P::Up, P::Left}, {P::UpLeft}},
                   {"bottom/skin1_4", "sprite_elicell_footcloth1_4", 2, {P::Up, P::Right}, {P::UpRight}},
                   {"bottom/skin1_center", "sprite_elicell_footcloth1_center", 3, {P::Up, P::Right, P::UpRight}}}};
    return sLook;
}

/// The way in which a cloth rolls out.
struct Growth {
    FootclothSide From;
    const char* Clip;
    // Points to the side that the cloth comes from, and the angle leads back from there: a cloth
    // from above has its petals one grid up, turned by -90 degrees.
    glm::vec3 PetalOffset;  // in grids
    float PetalAngle;
    bool HasPetals = true;
};
const Growth Growths[] = {
    {FootclothSide::Above, "down", {0, 1, 0}, -90},   {FootclothSide::FromRight, "left", {1, 0, 0}, 180},
    {FootclothSide::InPlace, "mid_rl", {0, 0, 0}, 0}, {FootclothSide::FromLeft, "right", {-1, 0, 0}, 0},
    {FootclothSide::Below, "up", {0, -1, 0}, 90},     {FootclothSide::InPlaceByColumn, "mid_ud", {0, 0, 0}, 0, false}};
/// Null for one that lay there from the beginning.
const Growth* GrowthOf(const Entity& pCloth) {
    const auto* type = pCloth.TryGet<FootclothGenerateType>();
    // Without the component the side is Nowhere, which has no row in the table, so the search ends
    // in null.
    const auto side = type ? static_cast<FootclothSide>(type->Value) : FootclothSide::Nowhere;
    const auto* found = std::ranges::find(Growths, side, &Growth::From);
    return found == std::end(Growths) ? nullptr : found;
}

/// It rolls out, and lies together with others from then on.
class FootclothView final : public JoinedView {
public:
    FootclothView(EliminatePool& pPool, const EliPool& pKind) : JoinedView(pPool, pKind, FootclothJoints()) {
        UseSkin(Find("bottom/skin1"));
        UseParts(Go());
        for (int i = 0; i < 9; ++i) {
            // The name holds the row and then the column, both from 1: piece 0 is "11", piece 5 is
            // "23" and piece 8 is "33".
            const std::string name = "top/skin2_" + std::to_string(i / 3 + 1) + std::to_string(i % 3 + 1);
            mTop[static_cast<size_t>(i)] = Find<Engine::SpriteRenderer>(name);
        }
    }

    void OnSpawn() override {
        JoinedView::OnSpawn();
        mIsLaid = false;
        // Stays hidden until Lay. The frame's pictures are cleared as well, so that those of an
        // earlier use don't show up again.
        SetVisible(false);
        for (Engine::SpriteRenderer* piece : mTop) {
            if (piece) {
                piece->Sprite = nullptr;
            }
        }
    }

    void OnInitCompleted(const Entity& pEntity) override {
        if (IsLinked()) {  // not the copy that flies to the goal
            PlaySound(Sound::CarpetSpread_01);
        }
        const Growth* growth = GrowthOf(pEntity);
        // A copy that flies to its goal, or a cloth without a way to roll out, lies at once and
        // plays no effects.
        if (!IsLinked() || !growth) {
            Lay();
            return;
        }
        const auto& look = Look<FootclothLook>();
        // The pointer may wait for the delayed call, since it leads into the static table.
        // InThisLife is there because the view may have gone back to the pool by then.
        mPool.After(look.DelayTimePlayGenerateAnim, InThisLife([this, growth] { Grow(*growth); }));
        if (growth->HasPetals) {
            // Captures values and the pool instead of the view, so the petals play even when the
            // cloth is already gone.
            mPool.After(look.DelayTimePlayPetalAnim, [&pool = mPool, growth, place = GetPos(), size = EliSize()] {
                pool.PlayEffect(EliPoolEnum::FootclothPetalEffectView, place + growth->PetalOffset * size,
                                growth->PetalAngle);
            });
        }
    }

    bool IsJoined() const override { return mIsLaid; }

    void OnNeighboursChanged(const Neighbours& pAround) override {
        JoinedView::OnNeighboursChanged(pAround);
        for (int row = -1; row <= 1; ++row) {
            for (int column = -1; column <= 1; ++column) {
                // Turns rows and columns from -1 to 1 into 0 to 8: the lower left piece is -3 - 1
                // + 4 = 0, the middle one 4, the upper right one 8.
                if (Engine::SpriteRenderer* piece = mTop[static_cast<size_t>(3 * row + column + 4)]) {
                    piece->Sprite = LoadSprite(TopPicture(pAround, row, column));
                }
            }
        }
    }

private:
    // Chooses by whether the cloth goes on past the piece. The upper left corner with no cloth
    // above or to the left gives "2_lu"; with one only above it gives "2_lc".
    static std::string TopPicture(const Neighbours& pAround, int pRow, int pColumn) {
        const std::string upright = pRow < 0 ? "d" : pRow > 0 ? "u" : "c";
        const std::string across = pColumn < 0 ? "l" : pColumn > 0 ? "r" : "c";
        // A piece in the middle row has no edge above or below, so it always counts as going on
        // there; the same holds for the middle column across.
        const bool goesOnUpright = pRow == 0 || pAround[{pRow, 0}] > 0;
        const bool goesOnAcross = pColumn == 0 || pAround[{0, pColumn}] > 0;
        const std::string name = "sprite_elicell_footcloth";
        if (goesOnUpright && goesOnAcross) {
            // A corner with cloth on both sides but none diagonally needs an inner corner, such as
            // "3_lu". Otherwise the plain middle "2_c" fits.
            return name + (pAround[{pRow, pColumn}] > 0 || pRow == 0 || pColumn == 0 ? "2_c" : "3_" + across + upright);
        }
        return name + "2_" + (goesOnAcross ? "c" : across) + (goesOnUpright ? "c" : upright);
    }

    void Lay() {
        mIsLaid = true;
        SetVisible(true);
    }

    void Grow(const Growth& pGrowth) {
        const auto& look = Look<FootclothLook>();
        Hold(mGrowth, EliPoolEnum::FootclothGenerateEffectView, GetPos());
        auto* skeleton = mGrowth ? mGrowth->Go()->GetInChildren<Engine::Skeleton>() : nullptr;
        // OnComplete ends the effect once the clip is over. If there is no skeleton or the clip
        // doesn't start, nothing would call it, so the effect is ended right here.
        if (!skeleton || !skeleton->Play(pGrowth.Clip, {.Speed = look.GenerateAnimSpeed,
                                                        .ResetPose = true,
                                                        .OnComplete = InThisLife([this] { End(mGrowth); })})) {
            End(mGrowth);
        }
        // Runs on its own timer and not on the clip's end, so the cloth comes to lie even when the
        // clip couldn't be played.
        mPool.After(look.GenDelayTime, InThisLife([this] { Lay(); }));
    }

    std::array<Engine::SpriteRenderer*, 9> mTop = {};  // from the lower left, row by row
    EffectViewBase* mGrowth = nullptr;                 // while it plays
    bool mIsLaid = false;
};

}  // namespace

const KindView FootclothKindView = {.Create = Make<FootclothView>, .Look = Make<FootclothLook>};

}  // namespace Tolvar::Eliminate
