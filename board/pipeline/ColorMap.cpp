/*
 * Gives a colour to the pieces that a level leaves open, so that the board does not start with a
 * match. PrepareLevelData seeds the random numbers, copies the level and lets InitialColors work
 * on the copy. That class lays the level's boards on one ColorMap, colours the groups first, and
 * has TrySetColorMap fill the rest; the result is written back as cell ids. Since each draw comes
 * from the same seeded source, the order of the steps and the number of tries decide which board a
 * seed gives.
 */
#include "board/pipeline/ColorMap.h"

#include "board/model/CellId.h"
#include "board/model/LevelData.h"
#include "framework/collections/CollectionsExtension.h"
#include "framework/logging/HLog.h"

#include <algorithm>
#include <array>
#include <numeric>

using ZelFramework::HLog;
using ZelFramework::Extension::Contains;
using ZelFramework::Utility::HRandom;

namespace Tolvar::Eliminate {

// Fills the Random places row by row from row 0, left to right. False means that some place had no
// colour left; the places before it keep theirs, so the map must be set up anew before another
// try.
bool ColorMap::TrySetColorMap(int pColorCount, const std::vector<int>& pColors, EliminateRand& pRand, bool pUseStrip2) {
    std::vector<int> forbidden;
    std::vector<int> unwanted;
    const auto forbidIfSame = [&](std::initializer_list<int> pNeighbours) {
        const int color = *pNeighbours.begin();
        // A colour is ruled out only if all the given neighbours have it. For neighbours 3 and 3
        // that is 3; for 3 and 5, or when they are None or Random, nothing is added. A neighbour
        // that is still Random is checked when its own turn comes.
        if (color != None && color != Random && std::ranges::count(pNeighbours, color) == std::ssize(pNeighbours) &&
            !Contains(forbidden, color)) {
            forbidden.push_back(color);
        }
    };

    for (int r = 0; r < mRows; ++r) {
        for (int c = 0; c < mColumns; ++c) {
            if (At(r, c) != Random) {
                continue;
            }
            // Places up to two steps beyond the edge are asked for here and below, so At has to
            // answer for them as well.
            const int left = At(r, c - 1);
            const int right = At(r, c + 1);
            const int below = At(r - 1, c);
            const int above = At(r + 1, c);
            forbidden.clear();
            // The first six checks prevent three in a line, with the new piece at an end or in the
            // middle; the last four prevent a square of two by two.
            forbidIfSame({left, At(r, c - 2)});
            forbidIfSame({left, right});
            forbidIfSame({right, At(r, c + 2)});
            forbidIfSame({below, At(r - 2, c)});
            forbidIfSame({below, above});
            forbidIfSame({above, At(r + 2, c)});
            forbidIfSame({left, below, At(r - 1, c - 1)});
            forbidIfSame({right, below, At(r - 1, c + 1)});
            forbidIfSame({left, above, At(r + 1, c - 1)});
            forbidIfSame({right, above, At(r + 1, c + 1)});
            if (static_cast<int>(forbidden.size()) >= pColorCount) {
                return false;
            }
            unwanted.clear();
            if (pUseStrip2) {
                // Left and below were passed earlier in this order of filling and cannot be Random
                // any more, so only None has to be left out.
                std::ranges::copy_if(std::array{left, below}, std::back_inserter(unwanted),
                                     [](int pColor) { return pColor != None; });
            }
            At(r, c) = pRand.GetRandomColor_Strips(pColors, forbidden, unwanted);
        }
    }
    return true;
}

namespace {

// Also bounds the work: four groups have 24 orders, and the number grows as a factorial.
constexpr int MaxGroups = 4;

/// All orders of the numbers from 0 to pCount - 1. Which comes when is part of what a seed means.
std::vector<std::vector<int>> GeneratePermutations(int pCount) {
    std::vector<std::vector<int>> orders;
    std::vector<int> numbers(static_cast<size_t>(pCount));
    std::iota(numbers.begin(), numbers.end(), 0);
    const auto generate = [&](const auto& pSelf, size_t pStart) -> void {
        if (pStart + 1 == numbers.size()) {
            orders.push_back(numbers);
            return;
        }
        // Each number in turn is swapped to pStart, the rest is ordered, and the swap is undone.
        // For 3 the orders come as 012, 021, 102, 120, 210, 201; another way of listing them would
        // change the boards of existing seeds.
        for (size_t i = pStart; i < numbers.size(); ++i) {
            std::swap(numbers[pStart], numbers[i]);
            pSelf(pSelf, pStart + 1);
            std::swap(numbers[pStart], numbers[i]);
        }
    };
    generate(generate, 0);
    return orders;
}

/// Chooses the colours of a level's pieces of any colour.
class InitialColors {
public:
    InitialColors(LevelData& pLevel, EliminateRand& pRand)
        : mLevel(pLevel),
          mRand(pRand),
          mRows(LevelData::BoardRows * static_cast<int>(pLevel.BoardDatas.size())),
          mMap(mRows, LevelData::BoardColumns) {
        for (const CreateCellDataItem& item : pLevel.CreateCellDatas) {
            // Only plain pieces lend their colours. Their order in the table matters, as the
            // groups pick from mColors by index.
            if (KindOf(item.CellId) == CellType::Normal) {
                mColors.push_back(static_cast<int>(ColorOf(item.CellId)));
            }
        }
        FindGroups();
    }

    void Choose() {
        const bool hasGroups = std::ranges::any_of(mGroups, [](const auto& pGroup) { return !pGroup.empty(); });
        if (!(hasGroups ? TryGroupColors() : TryColors({}))) {
            HLog::Error(hasGroups ? "PrepareLevelData error! 无法随机到合适的棋盘."
                                  : "PrepareLevelData error! 无法随机到合适的棋盘..");
        }
        // Runs after a failure too: places still open then get any colour of the level, so the
        // board is complete but may start with matches.
        ForEachGrid([&](GridPosition pPlace, GridDataItem& pGrid) {
            int& color = mMap.At(pPlace.Row, pPlace.Column);
            if (pGrid.MidIsRandomColor && (color == ColorMap::None || color == ColorMap::Random)) {
                color = mRand.GetRandomColor(mColors);
            }
            if (color != ColorMap::None) {
                pGrid.Mid = CellIdOf(CellType::Normal, static_cast<ColorType>(color));
            }
        });
    }

private:
    /// All places, row by row from the lowest board's first.
    template <class Visit>
    void ForEachGrid(const Visit& pVisit) {
        for (int row = 0; row < mRows; ++row) {
            // Row 0 belongs to the last board of the list. If BoardRows were 9, row 11 of two
            // boards would be row 2 of the first one.
            BoardData& board = *(mLevel.BoardDatas.rbegin() + row / LevelData::BoardRows);
            for (int column = 0; column < LevelData::BoardColumns; ++column) {
                pVisit(GridPosition{row, column}, board.GridDatas.At({row % LevelData::BoardRows, column}));
            }
        }
    }

    /// Grids of a group share one colour.
    void FindGroups() {
        const int most = std::min(mLevel.ColorCount, MaxGroups);
        ForEachGrid([&](GridPosition pPlace, const GridDataItem& pGrid) {
            // Up to 99 the last digit names the group, above that the last two: 23 gives 3, 203
            // gives 3, and 110 gives 10. 0 means no group.
            const int group = pGrid.MidParams % (pGrid.MidParams <= 99 ? 10 : 100);
            if (!pGrid.MidIsRandomColor || group == 0) {
                return;
            }
            if (group < 0 || group > most) {
                HLog::Error("关卡编辑问题, 随机颜色索引参数不可超过{0}! 当前是: {1}", most, group);
                // The grid stays out of the groups and is coloured like other random ones.
                return;
            }
            mGroups[static_cast<size_t>(group - 1)].push_back(pPlace);
        });
    }

    bool TryGroupColors() {
        const auto orders = GeneratePermutations(std::min(mLevel.ColorCount, MaxGroups));
        const int count = static_cast<int>(orders.size());
        int order = mRand.Rand.GetInt(0, count);
        for (int attempt = 0; attempt < count; ++attempt) {
            order = (order + attempt) % count;
            if (TryColors(orders[static_cast<size_t>(order)])) {
                return true;
            }
        }
        return false;
    }

    /// The groups take the colours in this order.
    bool TryColors(const std::vector<int>& pOrder) {
        for (const bool useStrip2 : {false, true}) {
            InitColorMap();
            // The strip rule has no influence on this, so a second round would fail in the same
            // way.
            if (!SetGroupColors(pOrder)) {
                return false;
            }
            if (mMap.TrySetColorMap(mLevel.ColorCount, mColors, mRand, useStrip2)) {
                return true;
            }
            // Only the first round warns, since a second one with the strip rule follows; if that
            // fails as well, the caller decides what comes next.
            if (!useStrip2) {
                HLog::Warning("PrepareLevelData warn! 宽松规则算法无法随机到合适的棋盘.");
            }
        }
        return false;
    }

    void InitColorMap() {
        ForEachGrid([&](GridPosition pPlace, const GridDataItem& pGrid) {
            // Fixed colours go into the map so that random pieces avoid matching them. Other kinds
            // of cell become None, which does not rule out a colour.
            const bool isNormal = KindOf(pGrid.Mid) == CellType::Normal;
            mMap.At(pPlace.Row, pPlace.Column) = pGrid.MidIsRandomColor ? ColorMap::Random
                                                 : isNormal             ? static_cast<int>(ColorOf(pGrid.Mid))
                                                                        : ColorMap::None;
        });
    }

    bool SetGroupColors(const std::vector<int>& pOrder) {
        size_t next = 0;
        for (const std::vector<GridPosition>& group : mGroups) {
            if (group.empty()) {
                continue;
            }
            // Empty groups use up no entry. With only groups 1 and 3 filled and the order 2, 0, 1,
            // 3, group 1 takes colour 2 of mColors and group 3 takes colour 0. Without groups the
            // order may be empty, as it is not read.
            const auto color = static_cast<size_t>(pOrder[next++]);
            // The orders are made from ColorCount, and the table may list fewer plain colours than
            // that.
            if (color >= mColors.size()) {
                return false;
            }
            for (GridPosition place : group) {
                mMap.At(place.Row, place.Column) = mColors[color];
            }
        }
        return true;
    }

    LevelData& mLevel;
    EliminateRand& mRand;
    // Stays declared before mMap, which is sized with it: members are initialised in the order of
    // declaration.
    const int mRows;
    ColorMap mMap;
    std::vector<int> mColors;
    std::array<std::vector<GridPosition>, MaxGroups> mGroups;
};

}  // namespace

void PrepareLevelData(EcsEnv& pEnv, const LevelData& pLevel) {
    pEnv.EliminateRand = EliminateRand(pLevel.RandSeed);
    // The colours are written into a copy, so pLevel keeps its open places and can be built again.
    auto level = std::make_shared<LevelData>(pLevel);
    InitialColors(*level, pEnv.EliminateRand).Choose();
    pEnv.InitLevelData(std::move(level));
    // Taken right after the colours are chosen, before later steps can draw more numbers.
    pEnv.UseRandCount_InitColor = pEnv.EliminateRand.Rand.LastIndex;
}

}  // namespace Tolvar::Eliminate
