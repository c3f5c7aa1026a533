#pragma once

#include "world/map/CellPoint.h"

#include <atomic>
#include <cstdint>
#include <string_view>
#include <vector>

namespace Tolvar::Build {

/// Where visitors of a land can walk. It never changes, so any thread may search it; a changed land gets a new one.
class PathGrid {
public:
    enum Walker : uint8_t { Visitor = 1, SpecialVisitor = 2 };

    /// Reads a land's text; see BuildMapMgr::OnGetLandCells.
    PathGrid(int pScope, std::string_view pCells);

    /// The cells where the shortest way turns, with both ends; empty when there is none. Where the ends cannot be walked
    /// on, the nearest cells that can count instead. Gives up when pCancelled becomes true.
    std::vector<CellPoint> Find(CellPoint pFrom, CellPoint pTo, Walker pWalker = Visitor,
                                const std::atomic<bool>* pCancelled = nullptr) const;
    bool CanWalk(CellPoint pPoint, Walker pWalker = Visitor) const;

private:
    int Nearest(CellPoint pPoint, Walker pWalker) const;

    int mScope;
    std::vector<uint8_t> mWalkers;  // who can walk on each cell
};

}  // namespace Tolvar::Build
