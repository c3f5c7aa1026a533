/*
 * Builds the lists of how many objects the pools should hold, from the ViewPools and EffectPools
 * tables. Pools with ids below FirstObstacle go to the list common to all levels; for the other
 * views, a level's goals, new pieces and grids are counted per element. The view pools chosen that
 * way pass their counts on to the effect pools of the same block.
 */
#include "board/pipeline/PoolLists.h"

#include "board/model/BigCellShape.h"
#include "board/model/CellId.h"
#include "board/model/LevelData.h"
#include "board/pipeline/EliPoolEnum.h"

#include <map>
#include <set>

namespace Tolvar::Eliminate {

namespace {

constexpr int FirstObstacle = 20000;  // pool id
constexpr int SomeViews = 4;          // of what may still come
constexpr int MostEffects = 12;       // that are seen at a time

template <class Counts>
void Add(Counts& pCounts, const EliPool& pPool, int pCount) {
    Files::PoolCount& count = *pCounts.Add();
    count.set_key(pPool.Id);
    count.set_value(pCount);
}

}  // namespace

Files::LevelCommonResData CommonPools() {
    Files::LevelCommonResData list;
    for (const EliPool& pool : ViewPools) {
        if (pool.Id < FirstObstacle) {
            const bool isNormal = KindOf(pool.CellId) == CellType::Normal;
            // Pool 0 gets 100, a pool of normal pieces 30, and any other 2 * 4 = 8.
            Add(*list.mutable_viewdata(), pool, pool.Id == 0 ? 100 : isNormal ? 30 : 2 * SomeViews);
        }
    }
    for (const EliPool& pool : EffectPools) {
        if (pool.Id < FirstObstacle) {
            Add(*list.mutable_effectdata(), pool, pool.Source.empty() ? MostEffects : SomeViews);
        }
    }
    return list;
}

Files::LevelSpecialResData PoolsFor(const LevelData& pLevel) {
    std::map<int, int> elements;
    // A count of 0 still creates the element's entry, so its pools are listed below. An element
    // that is one goal and lies on three grids gets 4 + 3 = 7. Ids of 0 or less are skipped.
    const auto add = [&](int pCellId, int pCount) {
        if (pCellId > 0) {
            elements[ElementOf(pCellId)] += pCount;
        }
    };
    for (const GoalItem& goal : pLevel.GoalDatas) {
        add(goal.CellId, SomeViews);
    }
    for (const CreateCellDataItem& item : pLevel.CreateCellDatas) {
        add(item.CellId, SomeViews);
    }
    for (const BoardData& board : pLevel.BoardDatas) {
        for (const SpecialCreateCellData& special : board.SpecialCreateCellDatas) {
            for (const CreateCellDataItem& item : special.CreateCellDatas) {
                add(item.CellId, SomeViews);
            }
        }
        for (const auto& [position, grid] : board.GridDatas) {
            // All grids of a big cell together have one view.
            const auto addLayer = [&](int pCellId, bool pIsAnchor) {
                // A big cell over four grids with one anchor adds 0 + 0 + 0 + 1 = 1.
                const bool isPart = IsBigKind(KindOf(pCellId)) && !pIsAnchor;
                add(pCellId, isPart ? 0 : 1);
            };
            addLayer(grid.Widget, false);
            addLayer(grid.Top, grid.TopIsBigCell);
            addLayer(grid.Mid, grid.MidIsBigCell);
            addLayer(grid.Bottom, false);
            addLayer(grid.BottomCollection, grid.BottomCollectionIsBigCell);
        }
    }

    Files::LevelSpecialResData list;
    list.set_level(pLevel.Level);
    std::map<int, int> blocks;
    for (const EliPool& pool : ViewPools) {
        const auto found = elements.find(ElementOf(pool.CellId));
        if (pool.Id >= FirstObstacle && found != elements.end()) {
            // Pools that share an element each get its full count, and a block sums its pools: two
            // with 5 give its effects 10, three give 15, which is cut to 12.
            Add(*list.mutable_viewdata(), pool, found->second);
            blocks[pool.Block()] += found->second;
        }
    }
    for (const EliPool& pool : EffectPools) {
        const auto found = blocks.find(pool.Block());
        if (found != blocks.end()) {
            Add(*list.mutable_effectdata(), pool, std::min(found->second, MostEffects));
        }
    }
    return list;
}

}  // namespace Tolvar::Eliminate
