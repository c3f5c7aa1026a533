#pragma once

#include "board/rules/Settings.h"
#include "framework/OrderedMap.h"

#include <span>

namespace Tolvar::Eliminate {

class EcsEnv;
class Entity;
class LogicContext;
struct GoalLeft;
struct Hit;
struct LevelData;
struct NewCell;
struct TopBigCellParam;

/// How the parts of a big cell are hit.
struct BigForm {
    const BigCellRules* Rules = nullptr;
    EliminateReasonSet Reasons = {};  ///< what hits them; empty: as Rules say
    bool HasRecord = true;            ///< a wave counts once, however many parts it reaches
};

/// Which hits on a piece go on to what it lies on.
enum class FloorHits {
    None,
    Own,  ///< those that it takes without the piece, too
    All,
};

/// All that the rules know of one kind of cells. It stands in this folder in the file of its kind or family, and what
/// kinds have in common in Hit.h:
///
///     static bool HitNewCloud(Hit& pHit) { … }
///     constinit const KindRules NewCloudRules = {.Hit = HitNewCloud};
struct KindRules {
    // ---- Hits

    /// True when the cell leaves its layer. Null for what is never hit.
    bool (*Hit)(Eliminate::Hit& pHit) = nullptr;
    bool KnowsConversion = true;    ///< otherwise a hit that turns it into another kind is like any other
    bool CanLeave = true;           ///< otherwise the cell stays, whatever Hit says
    bool LetsSwapsThrough = false;  ///< a cover below which pieces are swapped, and matched by that
    FloorHits BelowPieces = FloorHits::None;

    // ---- A level begins, in this order

    /// Makes the manager, where the level has a use for it.
    void (*Prepare)(EcsEnv& pEnv, const LevelData& pLevel) = nullptr;
    /// A big cell, before its parts are there. pParam is null for one that is no cover.
    void (*SetUpWhole)(EcsEnv& pEnv, Entity& pWhole, const TopBigCellParam* pParam) = nullptr;
    /// Says what is in a new cell, before it is known what the cell counts for.
    void (*Inhabit)(EcsEnv& pEnv, Entity& pCell) = nullptr;
    /// A new cell, complete but for this.
    void (*SetUp)(EcsEnv& pEnv, Entity& pCell) = nullptr;
    /// How the parts of a big cell are hit; null for all others.
    BigForm (*Form)(const CellConfigs& pCells, const Entity& pWhole) = nullptr;
    /// The parts of a big cell are known.
    void (*Tie)(EcsEnv& pEnv, Entity& pWhole) = nullptr;
    /// All cells are there.
    void (*Gather)(EcsEnv& pEnv) = nullptr;

    // ---- Worth

    /// False for a cell that its goal does not ask for.
    bool (*Counts)(const Entity& pCell) = nullptr;
    /// Other hit points, another score; null for the one in the table.
    void (*Appraise)(EcsEnv& pEnv, Entity& pCell) = nullptr;
    /// What an area gains that reaches it; null for the table's word, or that on what lies below.
    int (*AreaScore)(const Entity& pCell) = nullptr;
    /// Each part of a big cell gives its share of what the whole counts for.
    bool IsSharedByParts = false;
    /// Collectors may wait for it.
    bool IsCollected = true;
    /// A level may ask for more or fewer than lie on its board: they spread, count each hit, or are one in several grids.
    bool IsEndless = false;

    // ---- How much is left to do for its goal, in layers

    /// What each hit point on the board scores; null for nothing.
    int GoalLayerCalculateConfig::*LayerScore = &GoalLayerCalculateConfig::GeneralLayerScore;
    /// What each that is still asked for scores, in place of the hit points.
    int GoalLayerCalculateConfig::*GoalScore = nullptr;
    /// Counts the layers itself, in place of both scores.
    int (*CountLayers)(EcsEnv& pEnv, const GoalLeft& pGoal) = nullptr;
    /// Counts what is left besides goals: hits until it has given all.
    int (*CountOtherLayers)(EcsEnv& pEnv) = nullptr;

    // ---- Levels played part by part

    /// A big cell that counts when its part of a field that scrolls comes into view.
    bool CountsInView = false;
    /// Another part is in view, with these goals and how many it has of each.
    void (*OnPartInView)(EcsEnv& pEnv, ZelFramework::OrderedMap<int, int>& pGoals) = nullptr;

    // ---- Turns and goals

    void (*OnMoveUsed)(EcsEnv& pEnv) = nullptr;
    void (*OnMovesAdded)(EcsEnv& pEnv) = nullptr;
    /// The board has come to rest, also after a booster.
    void (*OnRest)(EcsEnv& pEnv) = nullptr;
    /// The board has come to rest after a move; once for each move used.
    void (*OnTurnEnd)(EcsEnv& pEnv) = nullptr;
    void (*OnGoalDone)(EcsEnv& pEnv, int pGoalId) = nullptr;

    /// Whether something of this kind still moves or changes by itself: then the board is not at rest.
    bool (*IsActing)(const LogicContext& pContext) = nullptr;

    // ---- It comes while the level is played

    /// Lays it on the floor of a grid; null for what comes in place of the piece there.
    void (*LayOnFloor)(EcsEnv& pEnv, CellGeneratingType pType, const NewCell& pNew, Entity& pGrid) = nullptr;

    // ---- Its end

    /// The piece has come to an exit. Null for a kind that stays there; no match touches the others.
    void (*OnExit)(EcsEnv& pEnv, Entity& pCell) = nullptr;
    /// The time of a big cell's DestroyCell is over.
    void (*OnDestroyed)(EcsEnv& pEnv, Entity& pWhole) = nullptr;
    /// The level is over: nothing is on its way any more.
    void (*CallOff)(EcsEnv& pEnv) = nullptr;

    // ---- What others ask

    const ThrowRules* (*Throws)(const CellConfigs& pCells) = nullptr;
    /// How many more it throws, with all others of its kind, before it closes; null when the level wants none.
    int* (*LeftToThrow)(EcsEnv& pEnv) = nullptr;
    bool Closes = false;           ///< for good, once it has given all
    bool IsInTheWay = true;        ///< flies look for it
    bool HidesOthers = false;      ///< what the level asks for may lie below it
    bool LeavesFootcloth = false;  ///< where it was
    bool FillsItsGrid = false;     ///< sand lands elsewhere first
    bool Grows = false;            ///< a big cell that is shown from its first grid, not from its middle

    /// The rules of any kind. A kind without any gets empty ones.
    static const KindRules& Of(CellType pType);
    static std::span<const KindRules* const> All();
    /// Calls one of the functions above for every kind that has it.
    template <class Hook, class... Args>
    static void Each(Hook KindRules::*pHook, Args&&... pArgs) {
        for (const KindRules* kind : All()) {
            if (kind->*pHook) {
                (kind->*pHook)(pArgs...);
            }
        }
    }
};

#define KIND(TYPE) extern const KindRules TYPE##Rules;
#include "board/rules/kinds/KindRules.def"
#undef KIND

}  // namespace Tolvar::Eliminate
