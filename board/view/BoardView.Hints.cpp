/*
 * Shows a hinted move on the board. HintAnim sends a command to a cell and, for the one at the
 * current position, also starts an outline effect. ShapeOf picks the outline's name and the grid
 * it is laid upon; PlayHintEffect looks that name up in the settings and takes the effect from its
 * pool. Running effects are kept by cell in mHintEffects, and each takes out its own entry when it
 * despawns.
 */
#include "board/view/BoardView.h"
#include "board/rules/LogicApi.h"
#include "board/view/EffectView.h"
#include "framework/collections/CollectionsExtension.h"

using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

namespace {

// Both ends are included. It relies on the order in which HintType lists its values.
bool IsBetween(HintType pType, HintType pFirst, HintType pLast) {
    return pType >= pFirst && pType <= pLast;
}

/// The outline of a hinted shape, and the grid that it is laid upon.
struct Shape {
    std::string Name;
    GridPosition Anchor;
};

/// Two arms of three pieces that leave the centre, or three.
Shape BombShape(GridPosition pCenter, const std::vector<GridPosition>& pGrids) {
    using P = GridPosition;
    struct Row {
        std::array<bool, 4> Arms;  // up, right, down, left
        const char* Name;
        GridPosition Anchor;  // from the centre
    };
    static const Row sRows[] = {
        {{true, true, false, false}, "Bomb2ur", P::Zero},     {{false, true, true, false}, "Bomb2dr", P::Down * 2},
        {{true, false, false, true}, "Bomb2ul", P::Left * 2}, {{false, false, true, true}, "Bomb2dl", P::Left * 2},
        {{true, true, true, false}, "Bomb1r", P::Down},       {{true, true, false, true}, "Bomb1u", P::Left},
        {{true, false, true, true}, "Bomb1l", P::Left * 2},   {{false, true, true, true}, "Bomb1d", P::Left}};
    std::array<bool, 4> arms{};
    for (size_t i = 0; i < 4; ++i) {
        // FourNeighbours has to run up, right, down, left, like the Arms in the table.
        arms[i] = Contains(pGrids, pCenter + P::FourNeighbours[i]);
    }
    for (const Row& row : sRows) {
        // The arms have to match exactly, so a straight pair such as up and down finds no row.
        if (row.Arms == arms) {
            return {row.Name, pCenter + row.Anchor};
        }
    }
    return {};
}

/// The shape of a square of four; pCenter is its lower left grid.
Shape FlyShape(GridPosition pCenter, const std::vector<GridPosition>& pGrids) {
    using P = GridPosition;
    // The diagonal grid that is found tells which corner of the square pCenter is, and the anchor
    // leads from there to the lower left grid. With a match at down right, pCenter is the upper
    // left corner and the anchor lies one below it.
    const std::pair<GridPosition, GridPosition> corners[] = {
        {P::UpRight, P::Zero}, {P::DownRight, P::Down}, {P::DownLeft, P::DownLeft}, {P::UpLeft, P::Left}};
    for (const auto& [corner, anchor] : corners) {
        if (Contains(pGrids, pCenter + corner)) {
            return {"Fly", pCenter + anchor};
        }
    }
    return {};
}

Shape ShapeOf(const HintData& pHint) {
    const GridPosition center = pHint.CurPos + pHint.Dir;
    std::vector<GridPosition> grids = pHint.Points;
    // The centre is the grid the piece moves to; it is added so that it takes part in the search
    // for the first grid.
    grids.push_back(center);
    const GridPosition first = std::ranges::min(grids);  // the lowest of the leftmost ones
    switch (pHint.HintType) {
        case HintType::Synthetise_Row: return {"Row", first};
        case HintType::Synthetise_Col: return {"Col", first};
        case HintType::Synthetise_Fly: return FlyShape(center, grids);
        case HintType::Synthetise_Bomb: return BombShape(center, grids);
        case HintType::Synthetise_Rainbow:
            // A row needs two pieces on both sides of the centre; anything else is taken for a
            // column, laid from two grids below.
            if (Contains(grids, center + GridPosition::Left * 2) && Contains(grids, center + GridPosition::Right * 2)) {
                return {"RainbowRow", first};
            }
            return {"RainbowCol", center + GridPosition::Down * 2};
        default: break;
    }
    if (!IsBetween(pHint.HintType, HintType::Trigger_Line2, HintType::Trigger_RainbowBomb)) {
        return {};
    }
    // Picks the lower or left one of the two grids: a move to the right starts at CurPos, a move
    // to the left at the centre.
    const bool isForward = pHint.Dir.Row + pHint.Dir.Column > 0;
    return {pHint.Dir.Row == 0 ? "Prop2Horizontal" : "Prop2Vertical", isForward ? pHint.CurPos : center};
}

}  // namespace

void BoardView::HintAnim(Entity& pCell, const HintData& pHint, bool pIsCurPos) {
    if (!mEnv.AllowHintAnim) {
        return;
    }
    const GridPosition place = pCell.Get<GridPos>().Value;
    const Entity* grid = mEnv.LogicApi->GetGrid(place);
    ViewCmd cmd{.Cmd = ViewCmdType::HintAnim,
                .Vec3Arg = glm::vec3(pHint.Dir.Column, pHint.Dir.Row, 0),
                .GPosArg = place,
                .BoolArg = grid && LogicApi::CheckHasChain(*grid)};
    if (pHint.HintType <= HintType::Trigger_Rainbow) {  // a special piece to be set off
        cmd.IntArg = 1;
        cmd.Vec3Arg = glm::vec3(0, 1, 0);
    } else if (IsBetween(pHint.HintType, HintType::Trigger_Line2, HintType::Trigger_RainbowBomb)) {
        cmd.IntArg = 1;
        if (mPool.Settings->Hint.PropsMoveUp) {
            cmd.Vec3Arg = glm::vec3(0, 1, 0);
        } else if (!pIsCurPos) {
            // The partner moves the opposite way, so that the two pieces go towards each other.
            cmd.Vec3Arg = -cmd.Vec3Arg;
        }
    } else if (!pIsCurPos) {
        cmd.Vec3Arg = glm::vec3(0);
    }
    if (pIsCurPos) {
        // The old effect goes first, because its despawn event erases the entry for this cell and
        // would otherwise take out the new one.
        CancelHintEffect(pCell);
        PlayHintEffect(pCell, pHint);
    }
    Send(&pCell, cmd);
}

void BoardView::PlayHintEffect(Entity& pCell, const HintData& pHint) {
    const Shape shape = ShapeOf(pHint);
    const auto cfg = mPool.Settings->HintEffects.find(shape.Name);
    if (cfg == mPool.Settings->HintEffects.end()) {
        // A shape without settings simply shows no outline; the cell still gets its command.
        return;
    }
    const HintEffectCfg& look = cfg->second;
    const auto pool = std::ranges::find(EffectPools, look.Effect, &EliPool::Name);
    const glm::vec3 offset = glm::vec3(look.PosOffset, 0) * mEnv.RuntimeEliLogicCfg->EliSize.RawFloat();
    if (pool == EffectPools.end()) {
        return;
    }
    if (auto* effect = mPool.PlayEffect(pool->Id, PlaceOf(shape.Anchor) + offset, look.RotateZ)) {
        effect->SetScale(look.Scale);
        effect->DelayDestroy(look.Duration);
        // Holds the cell as an EntityRef, not by the reference passed in, as the event comes long
        // after this call. The view itself has to outlive the effect.
        effect->OnDespawnEvent = [this, cell = EntityRef(pCell)] { mHintEffects.erase(cell); };
        mHintEffects[pCell] = effect;
    }
}

void BoardView::CancelHintEffect(Entity& pCell) {
    if (const auto found = mHintEffects.find(pCell); found != mHintEffects.end()) {
        // The despawn event erases this entry, so the iterator must not be used afterwards.
        found->second->DespawnSelf();
    }
}

void BoardView::HintCancel(Entity& pCell) {
    Send(&pCell, {ViewCmdType::HintCancel});
    CancelHintEffect(pCell);
}

}  // namespace Tolvar::Eliminate
