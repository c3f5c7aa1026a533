/*
 * Finds ways over a square grid with an A* search in eight directions. The constructor turns a
 * land's text into a bit mask for each cell, which CanWalk tests for the other methods. Find first
 * moves both ends to walkable cells, then keeps costs and predecessors in a Scratch of its own
 * thread, and at last follows the predecessors back from the target. Searches only read the grid,
 * so they can run side by side.
 */
#include "world/map/PathGrid.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>
#include <queue>
#include <utility>

namespace Tolvar::Build {
namespace {

// Lengths count in tenths of a cell.
constexpr int Straight = 10, Diagonal = 14;

struct Way {
    int x, y;
};
constexpr std::array<Way, 8> Ways = {{{1, 0}, {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}}};

/// What a search knows of each cell; kept by its thread for the next one.
struct Scratch {
    struct Cell {
        uint32_t Search = 0;  // in which this was written
        int Cost;
        int From;
        bool Closed;
    };
    std::vector<Cell> Cells;
    uint32_t Search = 0;

    Cell& At(int pIndex) {
        Cell& cell = Cells[static_cast<size_t>(pIndex)];
        // A cell with an older number is left over from an earlier search and starts afresh here,
        // which spares clearing the whole array for each search.
        if (cell.Search != Search) {
            cell = {Search, std::numeric_limits<int>::max(), -1, false};
        }
        return cell;
    }
};

}  // namespace

PathGrid::PathGrid(int pScope, std::string_view pCells)
    : mScope(pScope), mWalkers(static_cast<size_t>(pScope) * static_cast<size_t>(pScope)) {
    // Cells beyond the end of a short text stay 0, so nobody walks there.
    for (size_t i = 0; i < std::min(mWalkers.size(), pCells.size()); ++i) {
        const char digit = pCells[i];
        mWalkers[i] = digit == '1' || digit == '3' || digit == '6' ? Visitor | SpecialVisitor
                      : digit == '4'                               ? SpecialVisitor
                                                                   : 0;
    }
}

bool PathGrid::CanWalk(CellPoint pPoint, Walker pWalker) const {
    // The bounds come first: x = mScope would otherwise read the first cell of the next row.
    return pPoint.x >= 0 && pPoint.y >= 0 && pPoint.x < mScope && pPoint.y < mScope &&
           mWalkers[static_cast<size_t>(pPoint.OnIndex(mScope))] & pWalker;
}

/// Searches in growing squares around the point; -1 for a land without any.
int PathGrid::Nearest(CellPoint pPoint, Walker pWalker) const {
    pPoint = {std::clamp(pPoint.x, 0, mScope - 1), std::clamp(pPoint.y, 0, mScope - 1)};
    for (int reach = 0; reach < mScope; ++reach) {
        int best = -1, distance = std::numeric_limits<int>::max();
        for (int y = -reach; y <= reach; ++y) {
            const bool isEdge = std::abs(y) == reach;
            // Rows between the edges visit just their two ends, as smaller squares have covered
            // the inside: at reach 3 and y = 1, x is -3 and then 3.
            for (int x = -reach; x <= reach; x += isEdge || reach == 0 ? 1 : 2 * reach) {
                const CellPoint cell = {pPoint.x + x, pPoint.y + y};
                if (x * x + y * y < distance && CanWalk(cell, pWalker)) {
                    best = cell.OnIndex(mScope);
                    distance = x * x + y * y;
                }
            }
        }
        if (best >= 0) {
            return best;
        }
    }
    return -1;
}

std::vector<CellPoint> PathGrid::Find(CellPoint pFrom, CellPoint pTo, Walker pWalker,
                                      const std::atomic<bool>* pCancelled) const {
    const int from = Nearest(pFrom, pWalker), to = Nearest(pTo, pWalker);
    if (from < 0 || to < 0) {
        return {};
    }
    const auto pointOf = [&](int pIndex) { return CellPoint{pIndex % mScope, pIndex / mScope}; };
    const CellPoint target = pointOf(to);
    // The least cost that can remain, with no obstacles: for differences of 5 and 2 it is 10 * 5 +
    // 4 * 2 = 58, two diagonal steps and three straight ones. As it never exceeds the real cost,
    // the target is reached by a shortest way once it tops the queue.
    const auto rest = [&](CellPoint pPoint) {
        const int x = std::abs(pPoint.x - target.x), y = std::abs(pPoint.y - target.y);
        return Straight * std::max(x, y) + (Diagonal - Straight) * std::min(x, y);
    };

    thread_local Scratch sScratch;
    // Only grows, so that one thread can search lands of different sizes in turn.
    sScratch.Cells.resize(std::max(sScratch.Cells.size(), mWalkers.size()));
    ++sScratch.Search;
    using Open = std::pair<int, int>;  // the least length through a cell, and the cell
    std::priority_queue<Open, std::vector<Open>, std::greater<>> open;
    sScratch.At(from).Cost = 0;
    open.emplace(rest(pointOf(from)), from);
    while (!open.empty() && open.top().second != to) {
        if (pCancelled && *pCancelled) {
            return {};
        }
        const int index = open.top().second;
        open.pop();
        Scratch::Cell& cell = sScratch.At(index);
        // A cell is queued again whenever a shorter way to it turns up; its older entries are
        // dropped here.
        if (std::exchange(cell.Closed, true)) {
            continue;
        }
        const CellPoint point = pointOf(index);
        for (const Way& way : Ways) {
            const CellPoint next = {point.x + way.x, point.y + way.y};
            const bool isDiagonal = way.x != 0 && way.y != 0;
            // A diagonal step needs both cells beside it free, or ways would cut the corners of
            // obstacles.
            if (!CanWalk(next, pWalker) ||
                (isDiagonal && (!CanWalk({next.x, point.y}, pWalker) || !CanWalk({point.x, next.y}, pWalker)))) {
                continue;
            }
            const int cost = cell.Cost + (isDiagonal ? Diagonal : Straight);
            Scratch::Cell& other = sScratch.At(next.OnIndex(mScope));
            if (cost < other.Cost) {
                other.Cost = cost;
                other.From = index;
                open.emplace(cost + rest(next), next.OnIndex(mScope));
            }
        }
    }
    if (open.empty()) {
        return {};
    }
    std::vector<CellPoint> path;
    const auto sign = [](int pValue) { return (pValue > 0) - (pValue < 0); };
    // The start keeps From = -1, which ends the walk back.
    for (int index = to; index >= 0; index = sScratch.At(index).From) {
        const CellPoint point = pointOf(index);
        if (path.size() >= 2) {
            const CellPoint &last = path.back(), &before = path[path.size() - 2];
            // The last point goes when the way runs straight through it. From (5, 2) over (3, 2)
            // to (2, 2), the sign of -2 equals the step of -1, so (3, 2) is dropped. The sign is
            // needed because the point before may be many cells away.
            if (sign(last.x - before.x) == point.x - last.x && sign(last.y - before.y) == point.y - last.y) {
                path.pop_back();
            }
        }
        path.push_back(point);
    }
    std::ranges::reverse(path);
    return path;
}

}  // namespace Tolvar::Build
