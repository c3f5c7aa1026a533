#pragma once

#include "board/rules/EliminateApi.h"
#include "board/rules/LogicApi.h"

/// What each kind of cell does when it is hit. For EliminateApi alone.
namespace Tolvar::Eliminate {

/// One hit as its rule sees it, and the steps that rules share.
struct Hit {
    EcsEnv& Env;
    Entity& Cell;
    const EliData& Data;
    bool IsConvertToOtherCell;  ///< the grid's cell is turning into another one
    int EliminateFrame = 0;     ///< for how long the grid is busy

    LogicApi& Logic = *Env.LogicApi;
    const class RuntimeEliLogicCfg& Cfg = *Env.RuntimeEliLogicCfg;

    CellType Type() const { return Cell.Get<Eliminate::Cell>().CellType; }
    GridPosition Place() const { return Cell.Get<GridPos>().Value; }
    Entity& Grid() const { return *Logic.GetGrid(Place()); }
    int Ticks(int pMilliseconds) const { return Env.Clock.Ticks(pMilliseconds); }

    /// The hit of a rule that acts on others: of nobody, in a wave of its own.
    EliData NewHit(EliminateReason pReason, EliType pType) const {
        return {.Reason = pReason, .EliType = pType, .EliIndex = Env.EliminateApi->NextEliminateIndex()};
    }

    /// Of bombs that one rainbow sets off, only so many hurt within a while.
    bool IsRefusedBomb(Entity& pCounter, int pLimit) const;
    void Record(int pHp, ColorType pColor = ColorType::None) const {
        Env.RecordEliDataItem(EliDataItemType::Eliminate, Type(), pColor, pHp);
    }
    void Vibrate(EVibrationType pType = EVibrationType::VibrateMediumShort) const { Env.ViewApi->PlayVibration(pType); }
    /// Fewer hit points, with what the table says of them.
    void SetHp(int pHp) const;
    /// In so many seconds, below 0 as long as any cell.
    void ShowDestroyed(float pDuration = -1) const;
    /// The cell is gone: it counts, and its entity goes after a while.
    void Destroy(int pDestroyFrame, bool pIsCounted = true) const;
    void AddToFootclothFilter() const;
    /// What a cell of the board throws when it breaks open.
    ThrowCellData Throw(Entity& pSource, const ThrowRules& pRules, ThrowingTargetSelector pSelector) const;
    int DestroyTicks() const { return IsConvertToOtherCell ? 0 : Ticks(Cfg.Logic.DestroyCellTime); }
};

struct EliminateRule {
    bool (*Apply)(Hit& pHit);
    bool KnowsConversion = true;  ///< otherwise it takes every hit as an ordinary one
    bool CanLeave = true;         ///< otherwise the cell stays, whatever the rule says
};

/// The ice over a part of a mermaid is gone. True when it was the last part.
bool UncoverMermaid(const Hit& pHit, Entity& pPart);

/// By kind; without a function for kinds that are not hit.
EliminateRule RuleOfPiece(CellType pType);
EliminateRule RuleOfObstacle(CellType pType);
EliminateRule RuleOfBigCell(CellType pType);

}  // namespace Tolvar::Eliminate
