/*
 * Draws a tile with its shadow and grout, which JoinedView gets from the table in TileJoints. At
 * one hp the view swaps its sprite for a random one from TileLook. TileKindView has to name
 * TileLook as its look, since SetHp takes the sprites from there.
 */
#include "board/view/JoinedView.h"
#include "board/view/kinds/KindView.h"
#include "engine/core/Random.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

struct TileLook : KindLook {
    std::vector<std::string> SkinSprite_1_array;  ///< of a tile that has been hit; one of them

    void Describe(Engine::Fields& pFields) override {
        KindLook::Describe(pFields);
        LIST_FIELDS(SkinSprite_1_array);
        // SetHp draws from this list with no check of its own, so an empty one must be caught
        // here.
        pFields.Check(!SkinSprite_1_array.empty(), "needs at least one SkinSprite_1_array");
    }
};

/// The grout lies below the tiles: each has it towards its left and lower neighbour.
const JoinedLook& TileJoints() {
    using P = GridPosition;
    // Built on the first call, then shared. The orders climb from the shadow at -5 over sides,
    // corners and centre to the body at -1.
    static const JoinedLook sLook = {
        .Shadow = "sprite_elicell_tile_shadow",
        .BodyOrders = {-1, 0},
        .ShadowOrders = {-5, -5},
        .Levels = 1,
        .Pieces = {{"skinL", "sprite_elicell_tile_lr", -4, {P::Left}},
                   {"skinD", "sprite_elicell_tile_ud", -4, {P::Down}},
                   {"skinLD", "sprite_elicell_tile_ld", -3, {P::Left, P::Down}, {P::DownLeft}},
                   {"skinLU", "sprite_elicell_tile_lu", -3, {P::Left, P::Up}, {P::UpLeft}},
                   {"skinRD", "sprite_elicell_tile_rd", -3, {P::Right, P::Down}, {P::DownRight}},
                   {"skinRU", "sprite_elicell_tile_ru", -3, {P::Right, P::Up}, {P::UpRight}},
                   {"skinC", "sprite_elicell_tile_c", -2, {P::Right, P::Up, P::UpRight}}}};
    return sLook;
}

class TileView final : public JoinedView {
public:
    TileView(EliminatePool& pPool, const EliPool& pKind) : JoinedView(pPool, pKind, TileJoints()) {}

    void SetHp(int pHp) override {
        JoinedView::SetHp(pHp);
        // Follows the base call, so this sprite is the last one set. Three names give index 0, 1
        // or 2.
        if (pHp == 1) {
            const auto& names = Look<TileLook>().SkinSprite_1_array;
            SetSprite(names[static_cast<size_t>(Engine::Random::Range(0, static_cast<int>(names.size())))]);
        }
    }
};

}  // namespace

const KindView TileKindView = {.Sounds = {.Hit = Sound::TileDestroy2_01, .Break = Sound::TileDestroy1_01},
                               .Create = Make<TileView>,
                               .Look = Make<TileLook>};

}  // namespace Tolvar::Eliminate
