/*
 * Draws ice whose neighbouring cells join into one sheet, and swaps in the mermaid picture when a
 * cell above a bottom collection is down to one hit point. IceJoints lists the joining pieces;
 * LevelOf settles the thickness of the two corner pieces and leaves the sides to JoinedView. The
 * mermaid flag is read from the grid once the entity is ready, and looked at again whenever the
 * hit points change.
 */
#include "board/model/components/Grids.h"
#include "board/rules/LogicApi.h"
#include "board/view/JoinedView.h"
#include "board/view/kinds/KindView.h"
#include "config/tables/Board.h"
#include "ids/SoundIds.h"

namespace Tolvar::Eliminate {
namespace {

// Indices into the Pieces of IceJoints, so both must keep the same order.
enum Piece { Left, Down, LeftDown, RightUp };

const JoinedLook& IceJoints() {
    using P = GridPosition;
    static const JoinedLook sLook = {.Shadow = "sprite_elicell_ice#_shadow",
                                     .BodyOrders = {45, 50},
                                     .ShadowOrders = {42, 47},
                                     .Levels = 2,
                                     .IsStaggered = true,
                                     .Pieces = {{"skinL", "sprite_elicell_ice#lr", 43, {P::Left}},
                                                {"skinD", "sprite_elicell_ice#ud", 43, {P::Down}},
                                                {"skinLD", "sprite_elicell_ice#corner", 43, {}},
                                                {"skinRU", "sprite_elicell_ice#corner", 43, {}}}};
    return sLook;
}

class IceView final : public JoinedView {
public:
    IceView(EliminatePool& pPool, const EliPool& pKind) : JoinedView(pPool, pKind, IceJoints()) {}

    void OnSpawn() override {
        // Cleared before the base runs, so that a mermaid from an earlier life can't show through.
        mHasMermaid = false;
        JoinedView::OnSpawn();
    }

    void OnInitCompleted(const Entity& pEntity) override {
        const Entity* grid = Env().LogicApi->GetGrid(pEntity.Get<GridPos>().Value);
        mHasMermaid = grid && grid->CellIn<BottomCollection>();
        ShowMermaid();
    }

    void SetHp(int pHp) override {
        JoinedView::SetHp(pHp);
        ShowMermaid();
    }

protected:
    /// Where three of four meet, the corner is filled. It belongs to the upper right one, or, where that is missing, to
    /// the lower left one.
    int LevelOf(size_t pPiece, const Neighbours& pAround) const override {
        using P = GridPosition;
        if (pPiece < LeftDown) {
            return JoinedView::LevelOf(pPiece, pAround);
        }
        const bool isLower = pPiece == LeftDown;
        const int way = isLower ? -1 : 1;
        const int across = pAround[P(way, way)];
        // With a cell across, that cell's LeftDown fills the corner, so RightUp stays empty and
        // nothing is drawn twice.
        if (pAround[P::Zero] == 0 || (!isLower && across > 0)) {
            return 0;
        }
        const int corner[] = {pAround[P::Zero], pAround[P(0, way)], pAround[P(way, 0)], across};
        // Thick ice is tried first. With 2, 2, 1 and 0, only two reach level 2 but three reach
        // level 1, so the corner is 1. Four at the same level need no filling here.
        for (int level = 2; level > 0; --level) {
            if (std::ranges::count_if(corner, [=](int pHp) { return pHp >= level; }) == 3) {
                return level;
            }
        }
        return 0;
    }

private:
    /// It can be seen under thin ice.
    void ShowMermaid() {
        if (mHasMermaid && Scheme().Hp == 1) {
            SetSprite("sprite_elicell_ice1_hasmermaid");
        }
    }

    bool mHasMermaid = false;
};

}  // namespace

const KindView IceKindView = {.Sounds = {.Hit = Sound::Icelayer2Destroy, .Break = Sound::Icelayer1Destroy},
                              .Create = Make<IceView>};

}  // namespace Tolvar::Eliminate
