#pragma once

#include "board/rules/Settings.h"

#include <span>

namespace Tolvar::Eliminate {

class EcsEnv;
class Entity;
struct Hit;
struct LevelData;
struct TopBigCellParam;

/// How the parts of a big cell are hit.
struct BigForm {
    const BigCellRules* Rules = nullptr;
    EliminateReasonSet Reasons = {};  ///< what hits them; empty: as Rules say
    bool HasRecord = true;            ///< a wave counts once, however many parts it reaches
};

/// All that the rules know of one kind of cells. It stands in this folder in the file of its kind or family, and what
/// kinds have in common in Hit.h:
///
///     static bool HitNewCloud(Hit& pHit) { … }
///     constinit const KindRules kNewCloudRules = {.Hit = HitNewCloud};
struct KindRules {
    // ---- Hits

    /// True when the cell leaves its layer. Null for what is never hit.
    bool (*Hit)(Eliminate::Hit& pHit) = nullptr;
    bool KnowsConversion = true;  ///< otherwise a hit that turns it into another kind is like any other
    bool CanLeave = true;         ///< otherwise the cell stays, whatever Hit says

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

    // ---- Turns and goals

    void (*OnMoveUsed)(EcsEnv& pEnv) = nullptr;
    void (*OnMovesAdded)(EcsEnv& pEnv) = nullptr;
    /// The board has come to rest, also after a booster.
    void (*OnRest)(EcsEnv& pEnv) = nullptr;
    /// The same, once for each move used.
    void (*OnTurnEnd)(EcsEnv& pEnv) = nullptr;
    void (*OnGoalDone)(EcsEnv& pEnv, int pGoalId) = nullptr;

    /// One that has no record is like a record in which nothing is said.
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

/// Every kind that has a record, in the order in which they are asked.
#define KIND_RULES(KIND)  \
    KIND(Normal)          \
    KIND(Row)             \
    KIND(Col)             \
    KIND(Fly)             \
    KIND(Bomb)            \
    KIND(Rainbow)         \
    KIND(BombSpecial)     \
    KIND(Suitcase)        \
    KIND(PopcornMachine)  \
    KIND(Mole)            \
    KIND(Crab)            \
    KIND(DivingHelmet)    \
    KIND(Tortoise)        \
    KIND(MagicDove)       \
    KIND(Bunny)           \
    KIND(JellyFish)       \
    KIND(Cloud)           \
    KIND(Coin)            \
    KIND(Woodbox)         \
    KIND(Cabinet)         \
    KIND(Camera)          \
    KIND(Bottle)          \
    KIND(Bird)            \
    KIND(Sunflower)       \
    KIND(Ice)             \
    KIND(Mermaid)         \
    KIND(Jelly)           \
    KIND(Coco)            \
    KIND(Nest)            \
    KIND(Puffer)          \
    KIND(Persiennes)      \
    KIND(Sandwich)        \
    KIND(LightBox)        \
    KIND(Dolphin)         \
    KIND(Rocket)          \
    KIND(WoodboxColorful) \
    KIND(Footcloth)       \
    KIND(Parterre)        \
    KIND(PurpleGrass)     \
    KIND(Popcorn)         \
    KIND(Walrus)          \
    KIND(Jewelry)         \
    KIND(NewCloud)        \
    KIND(Sushi)           \
    KIND(Tile)            \
    KIND(BarrelBomb)      \
    KIND(SharkCage)       \
    KIND(Stamp)           \
    KIND(StampAlbum)      \
    KIND(Chain)           \
    KIND(PunchStrengthTester)

#define DECLARE_KIND_RULES(TYPE) extern const KindRules k##TYPE##Rules;
KIND_RULES(DECLARE_KIND_RULES)
#undef DECLARE_KIND_RULES

}  // namespace Tolvar::Eliminate
