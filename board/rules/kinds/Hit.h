#pragma once

#include "board/rules/EliminateApi.h"
#include "board/rules/LogicApi.h"
#include "board/rules/kinds/KindRules.h"
#include "framework/collections/CollectionsExtension.h"

namespace Tolvar::Eliminate {

/// One hit as the rule of its kind sees it, and the steps that such rules share.
struct Hit {
    EcsEnv& Env;
    Entity& Cell;
    const EliData& Data;
    bool IsConvertToOtherCell;  ///< the grid's cell is turning into another one
    int EliminateFrame = 0;     ///< for how long the grid is busy

    LogicApi& Logic = *Env.LogicApi;
    const BoardSettings& Cfg = *Env.Settings;

    CellType Type() const { return Cell.Get<Eliminate::Cell>().CellType; }
    GridPosition Place() const { return Cell.Get<GridPos>().Value; }
    Entity& Grid() const { return *Logic.GetGrid(Place()); }
    int Ticks(int pMilliseconds) const { return Env.Clock.Ticks(pMilliseconds); }
    int DestroyTicks() const { return IsConvertToOtherCell ? 0 : Ticks(Cfg.Logic.DestroyCellTime); }

    // ---- Whether it counts

    /// False for a bomb too many; otherwise it is recorded and felt.
    bool Accept(bool pIsFelt = true);
    void Count(bool pIsFelt = true);
    /// True for a bomb that one rainbow has set off after pLimit others: no more of them hurt within a while.
    bool IsRefusedBomb(Entity& pCounter, int pLimit) const;
    void Record(int pHp, ColorType pColor = ColorType::None) const {
        Env.RecordEliDataItem(EliDataItemType::Eliminate, Type(), pColor, pHp);
    }

    // ---- What it does

    /// One hit point less, or all of them. True when none is left.
    bool Damage(bool pIsAll = false) const;
    /// The cell is gone: it counts, and its entity goes after a while.
    void Destroy(int pDestroyFrame, bool pIsCounted = true) const;
    /// Destroys it, as all can see. Always true. GenerateApi::LeaveBehind puts a piece in its place.
    bool Leave(int pDestroyTicks, float pSeconds = -1) const;
    void AddToFootclothFilter() const;
    /// All that happens to what lies on the floor.
    bool HitFloor();
    /// What stays counts for the goal with each hit, and its grid is busy for so long. False for a bomb too many.
    bool HitEndless(int pBusyTime);

    // ---- What is seen and felt

    void Tell(const ViewCmd& pCmd) const { Env.ViewApi->Tell(Cell, pCmd); }
    void ShowHp() const { Env.ViewApi->OnHpChanged(Cell, Cell.Get<Hp>().Value, -1); }
    /// Shows the cell that it is hit, and from where.
    void ShowHit() const;
    /// Lets its picture vanish within pDuration seconds; below 0 it takes as long as for any cell.
    void ShowDestroyed(float pDuration = -1) const;
    void Vibrate(EVibrationType pType = EVibrationType::VibrateMediumShort) const { Env.ViewApi->PlayVibration(pType); }

    // ---- What it does to others

    /// A hit of nobody, in a wave of its own.
    EliData NewHit(EliminateReason pReason, EliType pType) const {
        return {.Reason = pReason, .EliType = pType, .EliIndex = Env.EliminateApi->NextEliminateIndex()};
    }
    void HitLater(GridPosition pPlace, EliminateReason pReason, EliType pType, int pTicks) const;
    /// What a cell of the board throws when it breaks open.
    ThrowCellData Throw(Entity& pSource, const ThrowRules& pRules, ThrowingTargetSelector pSelector) const;

    // ---- Groups, in which one takes others along

    template <class Ctrl>
    Ctrl& GroupOf() const {
        return Env.Context.Find(Cell.Get<CombineCell>().Ctrl)->Get<Ctrl>();
    }
    /// Nothing flies to it any more; Release also keeps others from choosing it. It may be null.
    void FreeOfFlies(Entity* pCell) const;
    void Release(Entity* pCell) const;
    /// What is left of a group in one layer and in view, released, the nearest first.
    template <class Layer>
    std::vector<Entity*> RestOf(const std::vector<GridPosition>& pChildren) const;

    // ---- Big cells: their parts are hit, and what they are part of is damaged

    Entity& Whole() const { return *LogicApi::WholeOf(Cell); }
    /// One wave counts once, however many parts it reaches.
    bool Accept(Entity& pWhole, const BigCellRules& pRules);
    /// Returns the hit points that are left.
    int Damage(Entity& pWhole) const;
    /// What the table says of the hit points that are left holds for all parts.
    void ChangeStage(Entity& pWhole, int pHp) const;
    void ShowStage(Entity& pWhole, int pHp) const;
    void LockParts(Entity& pWhole, int pTime) const;
    /// Takes the whole off the board; its picture vanishes within pSeconds. Always true.
    bool Remove(Entity& pWhole, int pDestroyTicks, bool pIsGoal = true, float pSeconds = 0) const;
    /// Hits what only loses hit points; pRules says for how long its grids are busy. True when none is left.
    bool HitWhole(Entity& pWhole, const BigCellRules& pRules);
};

/// All that happens to boxes.
inline bool HitBox(Hit& pHit) {
    return pHit.Accept() && pHit.Damage() && pHit.Leave(pHit.DestroyTicks());
}

using ZelFramework::Extension::Contains;

template <class Layer>
std::vector<Entity*> Hit::RestOf(const std::vector<GridPosition>& pChildren) const {
    std::vector<Entity*> cells;
    for (const GridPosition place : pChildren) {
        const Entity* grid = Logic.GetGrid(place);
        if (Entity* cell = grid && grid->Is<IsShowing>() ? grid->CellIn<Layer>() : nullptr) {
            Release(cell);
            cells.push_back(cell);
        }
    }
    std::ranges::stable_sort(cells, {}, [here = Place()](const Entity* pCell) {
        const GridPosition way = pCell->Get<GridPos>().Value - here;
        return std::abs(way.Row) + std::abs(way.Column);
    });
    return cells;
}

}  // namespace Tolvar::Eliminate
