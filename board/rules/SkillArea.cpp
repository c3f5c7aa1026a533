/*
 * Works out which grids a skill hits and which ones its splash reaches, with the tick for each.
 * The constructor does it all: it picks a filler by the area selector, and the filler walks a line
 * or square rings outwards from the centre. Direct hits go to Hits and splashes to Splash, and a
 * grid may be in both. LastTick grows while the hits are filled in and then times the splash
 * around a rectangle, so the hits must come first.
 */
#include "board/rules/SkillArea.h"

#include "board/model/LevelData.h"
#include "board/rules/LogicApi.h"

#include <algorithm>
#include <cmath>

namespace Tolvar::Eliminate {

namespace {

/// Calls pVisit(row offset, column offset) for the square ring of a centre, which is ring 1 itself; corners come last.
template <class Visit>
void EachOfRing(int pRing, bool pWithCorners, Visit&& pVisit) {
    // Offsets run from -far to far. Ring 2 has far = 1, with 4 sides and 4 corners; ring 3 has far
    // = 2, with 12 grids on its sides and 4 corners. SplashRing relies on the corners coming last.
    const int far = pRing - 1;
    for (int i = 1 - far; i < far; ++i) {
        pVisit(i, far);
        pVisit(i, -far);
    }
    for (int i = 1 - far; i < far; ++i) {
        pVisit(far, i);
        pVisit(-far, i);
    }
    if (pWithCorners) {
        pVisit(-far, -far);
        pVisit(-far, far);
        pVisit(far, -far);
        pVisit(far, far);
    }
}

bool HasGrid(const std::vector<SkillArea::Hit>& pHits, const Entity* pGrid) {
    // Whoever adds a grid first sets its tick and source; a later find is dropped even if its tick
    // is earlier.
    return std::ranges::find(pHits, pGrid, &SkillArea::Hit::Grid) != pHits.end();
}

}  // namespace

SkillArea::SkillArea(EcsEnv& pEnv, const SkillSequence& pSequence, GridPosition pCenter)
    : mEnv(pEnv), mSequence(pSequence), mShape(pSequence.NonDirData), mCenter(pCenter) {
    using enum SkillAreaSelector;
    switch (mShape.AreaSelector) {
        case SinglePoint:
            // The tick is set even if there is no grid here. The centre is hit whatever
            // IsEffectCenter says, and without the IsShowing test that Add makes.
            LastTick = TickOf(1, 1);
            if (Entity* grid = mEnv.LogicApi->GetGrid(mCenter)) {
                Hits.push_back({grid, LastTick});
            }
            if (mShape.NeedCenterPropRound) {
                SplashAround(mCenter, LastTick);
            }
            break;
        case Row: FillLine(mCenter, GridPosition::Left); break;
        // The centre itself is shifted, so distances and ticks count from the shifted place. One
        // side is enough, as FillLine also walks the opposite one.
        case RowUp: FillLine(mCenter + GridPosition::Up, GridPosition::Left); break;
        case RowDown: FillLine(mCenter + GridPosition::Down, GridPosition::Left); break;
        case Col: FillLine(mCenter, GridPosition::Down); break;
        case ColLeft: FillLine(mCenter + GridPosition::Left, GridPosition::Down); break;
        case ColRight: FillLine(mCenter + GridPosition::Right, GridPosition::Down); break;
        case Rectangle: FillRectangle(); break;
        case Circle: FillCircle(); break;
    }
}

int SkillArea::TickOf(int pRow, int pColumn) const {
    // Rows and columns count from 1: the centre is (1, 1) and its direct neighbour in a line is
    // (1, 2).
    return mEnv.RuntimeEliLogicCfg->GetSkillTriggerFrame(mSequence, pRow, pColumn);
}

void SkillArea::Add(GridPosition pPosition, int pTick) {
    Entity* grid = mEnv.LogicApi->GetGrid(pPosition);
    // Places without a grid, grids not shown and repeats are left out, and they do not move
    // LastTick either.
    if (grid && grid->Is<IsShowing>() && !HasGrid(Hits, grid)) {
        Hits.push_back({grid, pTick});
        LastTick = std::max(LastTick, pTick);
    }
}

void SkillArea::AddSplash(GridPosition pPosition, int pTick, Entity* pSource) {
    Entity* grid = mEnv.LogicApi->GetGrid(pPosition);
    // Compared with other splashes only, so a grid that is hit directly can still get a splash.
    // LastTick stays as it is.
    if (grid && grid->Is<IsShowing>() && !HasGrid(Splash, grid)) {
        Splash.push_back({grid, pTick, pSource});
    }
}

/// Covers and obstacles stop a splash.
bool SkillArea::CheckIsValidPropRoundPoint(GridPosition pPosition) const {
    const Entity* grid = mEnv.LogicApi->GetGrid(pPosition);
    return grid && !grid->CellIn<Top>() && !LogicApi::CheckMidIsObstacle(*grid);
}

void SkillArea::SplashAround(GridPosition pPosition, int pTick) {
    if (!CheckIsValidPropRoundPoint(pPosition)) {
        return;
    }
    // The check above has ruled out a missing grid. The source may still be null, if nothing lies
    // in Mid.
    Entity* source = mEnv.LogicApi->GetGrid(pPosition)->CellIn<Mid>();
    // NeedApplyPropRound stands for all four sides, the other flags for one side each. If both ask
    // for the same side, AddSplash drops the second.
    const std::pair<bool, GridPosition> sides[] = {
        {mShape.NeedApplyPropRound, GridPosition::Up},       {mShape.NeedApplyPropRound, GridPosition::Right},
        {mShape.NeedApplyPropRound, GridPosition::Down},     {mShape.NeedApplyPropRound, GridPosition::Left},
        {mShape.NeedApplyPropRoundUp, GridPosition::Up},     {mShape.NeedApplyPropRoundDown, GridPosition::Down},
        {mShape.NeedApplyPropRoundLeft, GridPosition::Left}, {mShape.NeedApplyPropRoundRight, GridPosition::Right}};
    for (const auto& [isWanted, side] : sides) {
        if (isWanted) {
            AddSplash(pPosition + side, pTick, source);
        }
    }
}

void SkillArea::AddCenter() {
    Entity* grid = mEnv.LogicApi->GetGrid(mCenter);
    if (mShape.IsEffectCenter || mShape.NeedCenterPropRound) {
        LastTick = std::max(LastTick, TickOf(1, 1));
    }
    if (mShape.IsEffectCenter && grid) {
        // Pushed without a search for repeats, so this must run before anything else has filled
        // Hits.
        Hits.push_back({grid, TickOf(1, 1)});
    }
    if (mShape.NeedCenterPropRound) {
        SplashAround(mCenter, TickOf(1, 1));
    }
}

/// Lines go to both sides, up to the edge of the board or of what is shown. Holes take their time.
void SkillArea::FillLine(GridPosition pCenter, GridPosition pFirstSide) {
    mCenter = pCenter;
    if (mEnv.LogicApi->CheckIsValidGridPos(mCenter)) {
        AddCenter();
    }
    for (GridPosition side : {pFirstSide, pFirstSide * -1}) {
        GridPosition position = mCenter + side;
        // The centre counts as 1, so its neighbour has distance 2. With a hole at distance 3, the
        // grid behind it still gets the tick of 4. A grid that is not shown ends this side
        // altogether.
        for (int distance = 2; mEnv.LogicApi->CheckIsValidGridPos(position); ++distance, position = position + side) {
            const Entity* grid = mEnv.LogicApi->GetGrid(position);
            if (grid && !grid->Is<IsShowing>()) {
                break;
            }
            if (grid) {
                Add(position, TickOf(1, distance));
                SplashAround(position, TickOf(1, distance));
            }
        }
    }
}

void SkillArea::FillRectangle() {
    constexpr int MostRings = 9;
    AddCenter();
    // A range of 3 fills rings 2 and 3, which makes a square of 5 by 5 with the centre.
    for (int ring = 2; ring <= std::min(mShape.AreaRange, MostRings); ++ring) {
        FillRing(ring, true, false);
    }
    if (mShape.NeedApplyPropRound) {
        // One ring further out than the range, and after the loop, so that LastTick already holds
        // the tick of the outermost ring.
        SplashRing(mShape.AreaRange + 1, false);
    }
}

/// The last ring has no corners; beyond the diagonal of the board there is nothing to splash.
void SkillArea::FillCircle() {
    AddCenter();
    const LevelData& level = *mEnv.CurLevelData;
    const auto square = [](int pValue) { return static_cast<float>(pValue * pValue); };
    // A board of 9 by 9 gives the root of 162, about 12.7, rounded to 13. A larger AreaRange is
    // cut down to that.
    const int diagonal =
        static_cast<int>(std::nearbyint(std::sqrt(square(level.SingleBoardHeight) + square(level.SingleBoardWidth))));
    constexpr int MostRings = 21;
    const int range = std::min(mShape.AreaRange, diagonal);
    // A circle of range 1 is the centre alone, so its splash starts there instead of from a ring.
    if (range == 1) {
        SplashAround(mCenter, LastTick);
    }
    for (int ring = 2; ring <= std::min(range, MostRings); ++ring) {
        // Range 3 takes ring 2 whole and ring 3 without corners: 1 + 8 + 12 = 21 grids.
        FillRing(ring, ring < range, true);
    }
    if (range >= 2 && range < MostRings) {
        SplashRing(range, true);
    }
}

void SkillArea::FillRing(int pRing, bool pWithCorners, bool pIsCircle) {
    if (!pIsCircle) {
        // A rectangle's ring shares one tick, which counts for LastTick even if the ring adds no
        // grid. In a circle the tick depends on the offset: (-2, 1) asks for TickOf(3, 2).
        LastTick = std::max(LastTick, TickOf(1, pRing));
    }
    EachOfRing(pRing, pWithCorners, [&](int pRow, int pColumn) {
        const int tick = pIsCircle ? TickOf(std::abs(pRow) + 1, std::abs(pColumn) + 1) : TickOf(1, pRing);
        Add(mCenter + GridPosition{pRow, pColumn}, tick);
    });
}

/// The blast goes from the inside outwards, where nothing stops it: to a ring around a rectangle; for a circle, which
/// has no corners, to those and to what lies beyond its sides.
void SkillArea::SplashRing(int pRing, bool pIsCircle) {
    // The splash of a ring names the centre's Mid piece as its source, so without a centre grid
    // there is none.
    const Entity* center = mEnv.LogicApi->GetGrid(mCenter);
    if (!center) {
        return;
    }
    // Gives 1 on the far positive edge, -1 on the far negative one and 0 between. For ring 4 an
    // offset of 3 gives 1, -3 gives -1 and 2 gives 0.
    const auto outwards = [&](int pOffset) { return (pOffset == pRing - 1) - (pOffset == 1 - pRing); };
    int lastTick = -1;
    EachOfRing(pRing, true, [&](int pRow, int pColumn) {
        const GridPosition row{outwards(pRow), 0};
        const GridPosition column{0, outwards(pColumn)};
        const bool isCorner = row != GridPosition::Zero && column != GridPosition::Zero;
        GridPosition position = mCenter + GridPosition{pRow, pColumn};
        // The sides of a circle's last ring were hit already, so the splash moves one step out: in
        // ring 3, offset (1, 2) becomes (1, 3). The corners were left out of the circle and are
        // splashed where they are.
        if (pIsCircle && !isCorner) {
            position = position + row + column;
        }
        // The blast arrives from the neighbour one step inwards. A side has one such neighbour, a
        // corner has two, and one open neighbour is enough.
        if ((row == GridPosition::Zero || !CheckIsValidPropRoundPoint(position - row)) &&
            (column == GridPosition::Zero || !CheckIsValidPropRoundPoint(position - column))) {
            return;
        }
        int tick = LastTick;
        if (pIsCircle) {
            // A corner takes the latest tick among the sides that let the blast through. It passes
            // the check above only if a side next to it did, so lastTick has been set by then.
            tick = isCorner ? lastTick : TickOf(std::abs(pRow) + 1, std::abs(pColumn) + 1);
            lastTick = std::max(lastTick, tick);
        }
        AddSplash(position, tick, center->CellIn<Mid>());
    });
}

}  // namespace Tolvar::Eliminate
