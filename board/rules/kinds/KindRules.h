#pragma once

#include "board/model/Vocabulary.h"

namespace Tolvar::Eliminate {

struct Hit;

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

    /// One that has no record is like a record in which nothing is said.
    static const KindRules& Of(CellType pType);
};

/// Every kind that has a record.
#define KIND_RULES(KIND)  \
    KIND(Normal)          \
    KIND(Row)             \
    KIND(Col)             \
    KIND(Fly)             \
    KIND(Bomb)            \
    KIND(Rainbow)         \
    KIND(BombSpecial)     \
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
    KIND(Suitcase)        \
    KIND(Nest)            \
    KIND(Puffer)          \
    KIND(Persiennes)      \
    KIND(Sandwich)        \
    KIND(LightBox)        \
    KIND(Crab)            \
    KIND(Dolphin)         \
    KIND(Tortoise)        \
    KIND(Cloud)           \
    KIND(Rocket)          \
    KIND(WoodboxColorful) \
    KIND(Footcloth)       \
    KIND(Parterre)        \
    KIND(PurpleGrass)     \
    KIND(DivingHelmet)    \
    KIND(PopcornMachine)  \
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
    KIND(Bunny)           \
    KIND(JellyFish)       \
    KIND(Mole)            \
    KIND(Chain)           \
    KIND(MagicDove)       \
    KIND(PunchStrengthTester)

#define DECLARE_KIND_RULES(TYPE) extern const KindRules k##TYPE##Rules;
KIND_RULES(DECLARE_KIND_RULES)
#undef DECLARE_KIND_RULES

}  // namespace Tolvar::Eliminate
