#pragma once

#include "board/view/CellViewBase.h"
#include "board/view/EdgeController.h"

namespace Tolvar::Eliminate {

/// A picture that closes a gap between covers. It looks as strong as the weakest of those that it joins: it has a level
/// when the cover and all With have so many hit points, and none of Without has.
struct JoinedPiece {
    const char* Node;
    std::string Picture;  ///< with "#" for the level
    int Order;            ///< above the layer, in level 1
    std::vector<GridPosition> With, Without = {};
};

struct JoinedLook {
    std::string Shadow;  ///< as Picture of a piece; none for a cover without
    // Orders above the layer, by hit points
    std::array<int, 2> BodyOrders = {}, ShadowOrders = {};
    int Levels;                ///< of the pieces
    bool IsStaggered = false;  ///< covers further right and further down lie above others
    std::vector<JoinedPiece> Pieces;
};

/// Covers with round corners on all sides, by the beginning of their pictures' names; pMiddle closes the hole between
/// four of them. More pieces may follow.
JoinedLook RoundJoints(const std::string& pPicture, const std::string& pMiddle,
                       const std::vector<JoinedPiece>& pMore = {});

/// A cover with one or two hit points that forms one surface with those beside it. Its template has the nodes "skin1",
/// "skinShadow", and one for each piece.
class JoinedView : public CellViewBase {
public:
    JoinedView(EliminatePool& pPool, const EliPool& pKind, const JoinedLook& pLook);

    void OnSpawn() override;
    void ProcessViewCmd(const ViewCmd& pCmd) override;
    void SetHp(int pHp) override;
    void SetScreenLayer(int pLayer) override;
    bool IsJoined() const override { return true; }
    void OnNeighboursChanged(const Neighbours& pAround) override;

protected:
    /// How strong a piece looks; 0 for hidden.
    virtual int LevelOf(size_t pPiece, const Neighbours& pAround) const;
    int OwnScreenLayer() const override;
    void OnHit() override {}
    void OnCollectGoalBegin() override;

private:
    struct Piece {
        Engine::SpriteRenderer* Renderer;
        std::array<std::shared_ptr<Engine::Sprite>, 2> Sprites;  // by level
        int Level = 0;                                           // 0 while it is hidden
    };
    Piece MakePiece(const char* pNode, const std::string& pPicture);
    static void Show(Piece& pPiece, int pLevel);

    const JoinedLook& mLook;
    std::vector<Piece> mPieces;
    Piece mGround;
};

}  // namespace Tolvar::Eliminate
