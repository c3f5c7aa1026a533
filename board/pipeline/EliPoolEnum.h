#pragma once

#include <span>
#include <string_view>

namespace Tolvar::Eliminate {

/// A pool of one class of board views or effects. Its id is 10,000 * group + 100 * block + slot: group 0 is the board's
/// surface, 1 pieces and what belongs to no element, 2 obstacles with a block for each kind.
struct EliPool {
    int Id;
    std::string_view Name;
    /// The row of the Cell table that the class is made for; of an effect, the state of the cell that it belongs to.
    int CellId = 0;
    /// An effect's template, or what it adds to the name in the cell's row when it begins with "_".
    std::string_view Source = {};
    int AddLayer = 3500;  ///< how far an effect lies above its cell; usually above all cells

    int Block() const { return Id / 100; }
};

/// The pools that code names; those of other effects follow from the cells that they belong to.
namespace EliPoolEnum {
enum : int {
    GridView = 0,
    BirdExit0View = 100,
    SlideEnterView = 200,
    SlideExitView = 201,
    Normal1View = 10100,
    Normal8View = 10800,
    RowView = 10900,
    ColView,
    FlyView = 11000,
    BombView = 11100,
    RainbowView = 11200,

    WoodboxView = 20100,
    WoodboxRedView = 22215,
    WoodboxYellowView,
    WoodboxBlueView,
    WoodboxGreenView,
    WoodboxPinkView,

    RocketTrailEffectView = 10902,
    RocketCombineEffectView,
    RocketEdgeHitEffectView,
    FlyEffectView = 11001,
    FlyBlastEffectView,
    FlyHitEffectView,
    BombEffectView = 11101,
    Bomb2EffectView = 11103,
    Bomb2CombineEffectView,
    FlyBombLineCombineEffectView,
    BombLineCombineEffectView,
    RainbowEffectView = 11201,
    RainbowLinkEffectView,
    RainbowDestroyEffectView,
    Rainbow2EffectView,
    RainbowLinkBlueEffectView,
    RainbowLinkGreenEffectView,
    RainbowLinkPurpleEffectView,
    RainbowLinkRedEffectView,
    RainbowLinkYellowEffectView,
    SparkleEffectView = 11300,
    SwapTrailEffectView,
    SwapTrailInvalidEffectView,
    GenRewardPropEffectView,
    ChargeHitEffectView = 11400,
    ChargeTrail2EffectView,
    ChargeAreaLineEffectView,
    ChargeAimEffectView,
    ClickAimEffectView = 11500,
    HammerEffectView,
    HammerHitEffectView,
    RandomPropBoxEffectView,
    RandomPropBoxHitEffectView,
    ShuffleDiceEffectView,
    ShuffleDiceHitEffectView,
    MagicRowEffectView,
    MagicRowEndEffectView,
    MagicColEffectView,
    ActivityCollectItemView = 11600,
    FivePersonCompetitionItemView = 11700,
    FivePersonCompetitionSingleItemView,
    CloudEdgeEffectView = 22003,
    CloudGrowEffectView,
    CloudTrailEffectView,
    CloudCenterEffectView = 22010,
    RocketCellTrailEffectView = 22101,
    RocketCellSplitBoomEffectView,
    RocketCellBoomEffectView,
    FootclothGenerateEffectView = 22301,
    FootclothPetalEffectView
};
}

extern const std::span<const EliPool> kViewPools;
extern const std::span<const EliPool> kEffectPools;
/// "Invalid Pool", with a line in the log, for an unknown one.
std::string_view GetPoolName(int pPoolId);

}  // namespace Tolvar::Eliminate
