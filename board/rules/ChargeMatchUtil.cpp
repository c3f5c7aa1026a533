/*
 * Searches a colour grid for places where one colourful piece would complete a match, and takes
 * the chosen groups out of it. GetMatchResults asks the finders in a fixed order, from five in a
 * line down to three. Each finder gets one place p, ignores the colour p has now, takes the colour
 * from its neighbours and returns at most one match there.
 */
#include "board/rules/ChargeMatchUtil.h"

#include "framework/collections/CollectionsExtension.h"

#include <algorithm>
#include <utility>

using ZelFramework::Extension::Contains;

namespace Tolvar::Eliminate {

namespace {

using To = GridPosition;

using Match = std::optional<MatchResult>;

Match MakeMatch(MatchType pType, int pColor, GridPosition pCenter, std::vector<GridPosition> pPoints) {
    return MatchResult{.MatchType = pType,
                       .Color = static_cast<ColorType>(pColor),
                       .CombinePoint = pCenter,
                       .MatchedPoints = std::move(pPoints),
                       .IsColorFul = true};
}

/// How many pieces beside p, one after the other, have exactly this colour.
int Run(const ColorGrid& pColors, GridPosition p, GridPosition pStep, int pColor) {
    // p itself is not counted. The walk can run past the edge, so it relies on ColorGrid answering
    // there with something other than the colour looked for.
    int length = 0;
    while (pColors.At(p + pStep * (length + 1)) == pColor) {
        ++length;
    }
    return length;
}

Match FindSame(const ColorGrid& pColors, GridPosition p) {
    for (const GridPosition along : {To::Right, To::Up}) {
        const int color = pColors.At(p - along);
        // p has to be the middle, with two pieces of one colour on both sides: at column 4,
        // columns 2, 3, 5 and 6 must agree. Longer runs on this line add no points.
        if (color < 1 || Run(pColors, p, along, color) < 2 || Run(pColors, p, along * -1, color) < 2) {
            continue;
        }
        Match match = MakeMatch(MatchType::Rainbow, color, p, {p - along, p + along, p - along * 2, p + along * 2, p});
        match->IsHorizontal = along == To::Right;
        const GridPosition across = match->IsHorizontal ? To::Up : To::Right;
        const int forth = Run(pColors, p, across, color);
        const int back = Run(pColors, p, across * -1, color);
        if (forth + back >= 2) {
            for (int i = 1; i <= forth; ++i) {
                match->MatchedPoints.push_back(p + across * i);
            }
            for (int i = 1; i <= back; ++i) {
                match->MatchedPoints.push_back(p - across * i);
            }
        }
        return match;
    }
    return {};
}

/// Two arms of two pieces, each to one side or to both, and one piece more on each line.
Match FindBomb(const ColorGrid& pColors, GridPosition p) {
    for (const GridPosition side : {To::Left, To::Right}) {
        const int color = pColors.At(p + side);
        if (color < 1 || (pColors.At(p + To::Up) != color && pColors.At(p + To::Down) != color)) {
            continue;
        }
        std::vector<GridPosition> points, more;
        const auto addArms = [&](GridPosition pStep) {
            const int forth = Run(pColors, p, pStep, color);
            const int back = Run(pColors, p, pStep * -1, color);
            // forthArm is how many of the arm's two pieces lie forward. With 1 forward and 2 back
            // it is 0: the two back pieces form the arm, and the forward one goes to more. With 1
            // and 1 it is 1, and nothing is left over.
            const int forthArm = forth >= 2 ? 2 : forth == 1 && back == 1 ? 1 : 0;
            const GridPosition first = forthArm == 2 ? pStep : pStep * -1;
            points.insert(points.end(), {p + first, forthArm == 1 ? p + pStep : p + first * 2});
            if (forth > forthArm) {
                more.push_back(p + pStep * (forthArm + 1));
            } else if (back > 2 - forthArm) {
                more.push_back(p - pStep * (3 - forthArm));
            }
            return forth + back >= 2;
        };
        if (addArms(To::Right) && addArms(To::Up)) {
            points.push_back(p);
            points.insert(points.end(), more.rbegin(), more.rend());
            return MakeMatch(MatchType::Bomb, color, p, std::move(points));
        }
    }
    return {};
}

/// The tails of a square go all up and down or all to the sides: the first decides.
Match FindSquare(const ColorGrid& pColors, GridPosition p) {
    for (const GridPosition corner :
         {GridPosition::UpRight, GridPosition::UpLeft, GridPosition::DownRight, GridPosition::DownLeft}) {
        const int color = pColors.At({p.Row, p.Column + corner.Column});
        if (color < 1 || pColors.At({p.Row + corner.Row, p.Column}) != color || pColors.At(p + corner) != color) {
            continue;
        }
        // The lower row and the lower column give the square's base whichever corner matched: from
        // p at 4, 4 a corner of -1, 1 gives 3, 4.
        const GridPosition low = p + GridPosition{std::min(corner.Row, 0), std::min(corner.Column, 0)};
        const std::array square = {low + GridPosition::UpRight, low + To::Up, low + To::Right, low};
        std::vector<GridPosition> points(square.begin(), square.end());
        GridPosition direction = GridPosition::Zero;
        for (const GridPosition point : square) {
            for (const GridPosition step : {To::Up, To::Down, To::Right, To::Left}) {
                const GridPosition line = step == To::Up || step == To::Down ? To::Up : To::Right;
                if (direction != GridPosition::Zero && direction != line) {
                    continue;
                }
                // A tail takes colourful pieces along. Contains keeps it from stepping back into
                // the square, which would list places twice. The first place added sets direction,
                // and from then on steps along the other line are skipped.
                for (GridPosition next = point + step;
                     (pColors.At(next) == color || pColors.At(next) == ColorGrid::Colorful) && !Contains(square, next);
                     next = next + step) {
                    points.push_back(next);
                    direction = line;
                }
            }
        }
        return MakeMatch(MatchType::Fly, color, p, std::move(points));
    }
    return {};
}

Match FindLine(const ColorGrid& pColors, GridPosition p) {
    for (const GridPosition step : {To::Right, To::Up}) {
        const int color = pColors.At(p - step);
        if (color < 1 || pColors.At(p + step) != color) {
            continue;
        }
        for (const int first : {-2, -1}) {
            // p needs a piece on each side and one more beyond. If the place at -2 fits, the four
            // run from -2 to 1; otherwise the place at 2 is tried, and they run from -1 to 2.
            if (pColors.At(p + step * (first == -2 ? -2 : 2)) == color) {
                const GridPosition start = p + step * first;
                // A line to the sides gives Col, and an upright one gives Row.
                return MakeMatch(step == To::Right ? MatchType::Col : MatchType::Row, color, p,
                                 {start, start + step, start + step * 2, start + step * 3});
            }
        }
    }
    return {};
}

Match FindNormal(const ColorGrid& pColors, GridPosition p) {
    constexpr std::pair<GridPosition, GridPosition> pairs[] = {{To::Left, To::Right},      {To::Down, To::Up},
                                                               {To::Right, To::Right * 2}, {To::Left, To::Left * 2},
                                                               {To::Up, To::Up * 2},       {To::Down, To::Down * 2}};
    for (const auto& [a, b] : pairs) {
        const int color = pColors.At(p + a);
        if (color >= 1 && pColors.At(p + b) == color) {
            // b is twice a when both pieces lie on one side of p; then p begins the list,
            // otherwise it stands in the middle.
            return MakeMatch(MatchType::Normal, color, p,
                             b == a * 2 ? std::vector{p, p + a, p + b} : std::vector{p + a, p, p + b});
        }
    }
    return {};
}

}  // namespace

std::vector<MatchResult> ChargeMatchUtil::GetMatchResults(int pCount, ColorGrid& pColors,
                                                          ZelFramework::Utility::HRandom& pRand) {
    std::vector<MatchResult> groups;
    std::vector<MatchResult> candidates;
    for (int i = 0; i < pCount; ++i) {
        candidates.clear();
        // The order ranks the shapes: once a finder has candidates anywhere, the later ones are
        // not asked. The search starts afresh for each group, since taking one out can break up
        // others.
        for (const auto find : {FindSame, FindBomb, FindSquare, FindLine, FindNormal}) {
            for (int row = 0; row < pColors.Rows(); ++row) {
                for (int column = 0; column < pColors.Columns(); ++column) {
                    if (pColors.At(row, column) < 1) {
                        continue;
                    }
                    if (Match match = find(pColors, {row, column})) {
                        candidates.push_back(std::move(*match));
                    }
                }
            }
            if (!candidates.empty()) {
                break;
            }
        }
        if (candidates.empty()) {
            break;
        }
        // The scan order fixes each candidate's index, so changing it changes which group the same
        // draw picks.
        const int chosen = pRand.GetInt(0, static_cast<int>(candidates.size()));
        groups.push_back(std::move(candidates[static_cast<size_t>(chosen)]));
        for (const GridPosition point : groups.back().MatchedPoints) {
            // As -1 is below 1, later rounds neither centre on these places nor take a colour from
            // them.
            pColors.At(point) = -1;
        }
    }
    return groups;
}

}  // namespace Tolvar::Eliminate
