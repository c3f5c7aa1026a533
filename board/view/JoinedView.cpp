/*
 * Draws covers that lie side by side as one surface. Each cover has pieces for its gaps and
 * corners, and whenever its neighbours change, LevelOf picks how strong each piece looks, Show
 * sets the picture, and the screen layer is applied again because orders depend on the levels.
 * mPieces and the look's Pieces run in parallel, so one index serves both.
 */
#include "board/view/JoinedView.h"

#include "config/tables/Board.h"
#include "engine/render/Sprite.h"

namespace Tolvar::Eliminate {

// Straight gaps are closed only to the left and below, as the neighbour on the other side closes
// the rest with its own piece. A corner piece needs both sides but not the diagonal; with "skinLD"
// a cover at DownLeft hides it.
JoinedLook RoundJoints(const std::string& pPicture, const std::string& pMiddle, const std::vector<JoinedPiece>& pMore) {
    using P = GridPosition;
    JoinedLook look = {.Shadow = pPicture + "_shadow",
                       .BodyOrders = {42, 50},
                       .ShadowOrders = {41, 49},
                       .Levels = 2,
                       .IsStaggered = true,
                       .Pieces = {{"skinL", pPicture + "lr", 44, {P::Left}},
                                  {"skinD", pPicture + "ud", 44, {P::Down}},
                                  {"skinLD", pPicture + "ld", 46, {P::Left, P::Down}, {P::DownLeft}},
                                  {"skinRD", pPicture + "rd", 46, {P::Right, P::Down}, {P::DownRight}},
                                  {"skinLU", pPicture + "lu", 46, {P::Left, P::Up}, {P::UpLeft}},
                                  {"skinRU", pPicture + "ru", 46, {P::Right, P::Up}, {P::UpRight}},
                                  {"skinCenter", pMiddle, 47, {P::Right, P::Up, P::UpRight}}}};
    look.Pieces.insert(look.Pieces.end(), pMore.begin(), pMore.end());
    return look;
}

JoinedView::JoinedView(EliminatePool& pPool, const EliPool& pKind, const JoinedLook& pLook)
    : CellViewBase(pPool, pKind), mLook(pLook), mGround(MakePiece("skinShadow", pLook.Shadow)) {
    for (const JoinedPiece& piece : pLook.Pieces) {
        mPieces.push_back(MakePiece(piece.Node, piece.Picture));
    }
    // Comes after the pieces are made, because it ends in SetScreenLayer, which gives them their
    // orders.
    UseParts(Go());
}

JoinedView::Piece JoinedView::MakePiece(const char* pNode, const std::string& pPicture) {
    Piece piece = {Find<Engine::SpriteRenderer>(pNode), {}};
    for (int level = 1; level <= 2; ++level) {
        std::string name = pPicture;
        if (const size_t mark = name.find('#'); mark != std::string::npos) {
            // With only one level in the look, both entries get the picture of level 1, so Show
            // can index by level in any case.
            name.replace(mark, 1, std::to_string(std::min(level, mLook.Levels)));
        }
        piece.Sprites[static_cast<size_t>(level - 1)] = LoadSprite(name);
    }
    return piece;
}

void JoinedView::Show(Piece& pPiece, int pLevel) {
    pPiece.Level = pLevel;
    if (pPiece.Renderer) {
        pPiece.Renderer->SetEnabled(pLevel > 0);
        if (pLevel > 0) {
            pPiece.Renderer->Sprite = pPiece.Sprites[static_cast<size_t>(pLevel - 1)];
        }
    }
}

void JoinedView::OnSpawn() {
    for (Piece& piece : mPieces) {
        Show(piece, 0);
    }
    CellViewBase::OnSpawn();
}

void JoinedView::SetHp(int pHp) {
    // The ground stays visible even at 0 hit points; it is hidden by destruction or collection
    // instead.
    Show(mGround, std::clamp(pHp, 1, 2));
    CellViewBase::SetHp(pHp);
}

int JoinedView::OwnScreenLayer() const {
    const GridPosition place = GetGridPos();
    // Column 3 in row 2 adds 1, column 4 in row 2 adds 2, and column 3 in row 1 also 2.
    return CellViewBase::OwnScreenLayer() + (mLook.IsStaggered ? place.Column - place.Row : 0);
}

void JoinedView::SetScreenLayer(int pLayer) {
    // Pieces rise as far as the body does from one hit point to two. For RoundJoints that is 8: a
    // piece of order 44 stands at 52 in level 2, still above the body at 50.
    const int levelOrder = mLook.BodyOrders[1] - mLook.BodyOrders[0];
    // The base goes first, so that the orders by hit points set below are the ones that last.
    CellViewBase::SetScreenLayer(pLayer);
    const size_t hp = mGround.Level > 1;
    if (auto* body = Skin() ? Skin()->Get<Engine::SpriteRenderer>() : nullptr) {
        body->Order = pLayer + mLook.BodyOrders[hp];
    }
    if (mGround.Renderer) {
        mGround.Renderer->Order = pLayer + mLook.ShadowOrders[hp];
    }
    for (size_t i = 0; i < mPieces.size(); ++i) {
        if (mPieces[i].Renderer) {
            mPieces[i].Renderer->Order =
                pLayer + mLook.Pieces[i].Order + levelOrder * std::max(mPieces[i].Level - 1, 0);
        }
    }
}

int JoinedView::LevelOf(size_t pPiece, const Neighbours& pAround) const {
    const JoinedPiece& piece = mLook.Pieces[pPiece];
    // Starts at the cover's own strength and goes down until the neighbours fit. A cover of 2
    // beside a left one of 1 fails at 2 and shows "skinL" in level 1; with nothing to the left it
    // ends at 0, hidden. Without is tested at the same level, so a weaker diagonal does not hide a
    // corner of level 2.
    int level = std::min(pAround[GridPosition::Zero], mLook.Levels);
    const auto has = [&](GridPosition pStep) { return pAround[pStep] >= level; };
    while (level > 0 && (!std::ranges::all_of(piece.With, has) || std::ranges::any_of(piece.Without, has))) {
        --level;
    }
    return level;
}

void JoinedView::OnNeighboursChanged(const Neighbours& pAround) {
    for (size_t i = 0; i < mPieces.size(); ++i) {
        Show(mPieces[i], LevelOf(i, pAround));
    }
    ResetScreenLayer();
}

void JoinedView::ProcessViewCmd(const ViewCmd& pCmd) {
    CellViewBase::ProcessViewCmd(pCmd);
    if (pCmd.Cmd == ViewCmdType::CellDestroy) {
        OnNeighboursChanged({});
        // Needs its own call, since a change of neighbours touches only the pieces.
        Show(mGround, 0);
    }
}

void JoinedView::OnCollectGoalBegin() {
    Show(mGround, 0);
}

}  // namespace Tolvar::Eliminate
