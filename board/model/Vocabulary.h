/*
 * Defines the enumerations that the board's components use as field types, and adds a test for
 * finished levels and a compact set of hit reasons. Where no number is written, a name takes the
 * one before it plus one, so a name put in the middle shifts those after it up to the next written
 * number. New names therefore belong at the end of a run. EliminateReasonSet depends on these
 * numbers too, since it turns a reason's number into a bit position.
 */
#pragma once

#include "engine/core/NamedEnum.h"

#include <cstdint>
#include <initializer_list>

/// The words of the board: kinds, colours, reasons, states. Their numbers stand in level files, tables and records.
// clang-format off
namespace Tolvar::Eliminate {

/// The negative ones only serve to count eliminated pieces.
NAMED_ENUM(CellType,
    None, Normal, Row, Col, Fly, Bomb, Rainbow, BombSpecial, Coin, Woodbox,
    Cabinet, Camera, Bottle, Bird, Sunflower, Ice, Mermaid, Jelly, Coco, Suitcase,
    Nest, Puffer, Persiennes, Sandwich, LightBox, Crab, Dolphin, Tortoise, Cloud, Rocket,
    WoodboxColorful, Footcloth, Parterre, PurpleGrass, DivingHelmet, PopcornMachine, Popcorn, Walrus, Jewelry, NewCloud,
    Sushi, Tile, BarrelBomb, SharkCage, Stamp, StampAlbum, Bunny, JellyFish, Mole, Chain,
    MagicDove, PunchStrengthTester,
    RowColMerge = -5,
    Normal_Color1 = -9, Normal_Color2 = -19, Normal_Color3 = -29, Normal_Color4 = -39, Normal_Color5 = -49,
    Normal_Color6 = -59, Normal_Color7 = -79);

/// Colorful matches any colour.
enum class ColorType { None, Color1, Color2, Color3, Color4, Color5, Color6, RandColor, Colorful };

/// Why something is hit.
NAMED_ENUM(EliminateReason,
    None, ColorMatch, ColorCombineMatch, ColorRound, PropRound, Row, Col, Fly, Bomb, Rainbow,
    Rainbow2, Swap, DoubleClick, PropWithProp, ConvertToOtherCell, BombSpecial, RainbowLink, Mermaid, Puffer, Jelly,
    Hammer, RandomPropBox, Ice, OnLevelSuccess, Collect, SpecialCellEliminate, CloudCenter, DivingHelmet,
    AutoTriggerProp, MagicRow, MagicCol, Sushi,
    Test = 999);

/// What kind of source hits, for statistics and for knowing when a move's effects are over.
enum class EliType {
    // There is no empty value: ColorMatch is 0 and OpEffectTag starts on it, so a source that was
    // not set reads as a colour match.
    ColorMatch, ColorRound, PropRound, Prop, Input, Mermaid, Charge, Throwing, Reward, Puffer, Jelly, Ice,
    OnLevelSuccess, Collect, CloudCenter, Rocket, ParterreConvert, DivingHelmet, Sushi, StampCollect, Test
};

// Names and numbers repeat the start of CellType, from None as 0 to Rainbow as 6; a change to one
// of the two breaks that agreement.
enum class MatchType { None, Normal, Row, Col, Fly, Bomb, Rainbow };

enum class HintType {
    Trigger_Row, Trigger_Col, Trigger_Fly, Trigger_Bomb, Trigger_Rainbow, Synthetise_Normal, Synthetise_Row,
    Synthetise_Col, Synthetise_Fly, Synthetise_Bomb, Synthetise_Rainbow, Trigger_Line2, Trigger_Fly2, Trigger_Bomb2,
    Trigger_Rainbow2, Trigger_FlyLine, Trigger_FlyBomb, Trigger_LineBomb, Trigger_RainbowLine, Trigger_RainbowFly,
    Trigger_RainbowBomb, Swap_Row, Swap_Col, Swap_Fly, Swap_Bomb, Swap_Rainbow
};

enum class LevelState { None, Before, Running, Pause, Success, NoStep, Quit, DeadGame, CameraMoving, CameraAnim };
/// Won, lost or given up; who is out of moves may still buy some.
constexpr bool IsOver(LevelState pState) {
    // States not listed here answer false, Pause and the camera states among them, so a new state
    // that ends a level must be added to this test.
    return pState == LevelState::Success || pState == LevelState::NoStep || pState == LevelState::Quit ||
           pState == LevelState::DeadGame;
}

enum class LogicInputType { DoubleClick, Swap, UseMagic };
enum class MultiBoardState { None, Idle, OnLevelBegin, OnToNextBoard, OnToNextStep, Moving };

enum class GridState { None, Idle, Swapping, Eliminating, Combining, Generating, Falling };
enum class FallingStateType { FallingBegin, FallingLeft, FallingCompleted, FallDown };

/// How a piece came to be.
enum class CellGeneratingType {
    None, GenerateCreateBoard, GenerateAnywhere, GenerateAtNewPoint, GenerateByRainbow, GenerateByBomb2,
    GenerateAtSlideExit, GenerateByCharge, GenerateByPropEffectRandomPropBox, GenerateByParterreConvert
};

enum class GridLockReason {
    // Default is number 11 and RowTrigger is 0, so LockingGrid has to name Default as its initial
    // value; a zeroed field would read as a row trigger.
    RowTrigger, ColTrigger, FlyTrigger, BombTrigger, RainbowTrigger, RainbowSelected, LockAndDelayEliminate, FlyAttack,
    Charge, GenThrowing, Test, Default, PersiennesOpen, MagicRowTrigger, MagicColTrigger, StampAlbumCollectComplete,
    PunchStrengthTesterFootprintLock
};
enum class CellLockReason { Default, CabinetDoorDestroy, ToClose, CloudGrowing, SuperRainbowBombBetweenWaves };

/// The direction of a swap or of a hit.
enum class SwapDirection { None, Left, Up, Right, Down };

enum class ViewType { None, CellView, EffectView, StaticView };
/// The side from which footcloth comes to a grid.
enum class FootclothSide { Nowhere, Above, FromRight, InPlace, FromLeft, Below, InPlaceByColumn };
enum class LogicEffectType { Fly, FlyRow, FlyCol, FlyBomb, Rainbow };
// Without an empty value, a selector that was not set reads as Suitcase, which is also what
// ThrowCellData starts on.
enum class ThrowingTargetSelector { Suitcase, Nest, Sandwich, PopcornMachine, MoleSand };

// ---- Records

/// What the player does.
NAMED_ENUM(RecordableOperationDataType,
    Swap = 1, SingleClick, DoubleClick, CreatePropRow, CreatePropCol, CreatePropFly, CreatePropBomb, CreatePropRainbow,
    CreateNormal1, CreateNormal2, CreateNormal3, CreateNormal4, CreateNormal5, CreateNormal6, CreateNormalRand,
    CreateNormal8, BoardStable, ReleaseCharge, AddStep, BoosterPropRow, BoosterPropCol, BoosterPropBomb,
    BoosterPropRainbow, AddStepPropRow, AddStepPropCol, AddStepPropBomb, AddStepPropRainbow, UsePropEffectHammer,
    UsePropEffectRandomPropBox, UsePropEffectShuffleDice, BoosterPropFly, AddStepPropFly, WinStreakPropRow,
    WinStreakPropCol, WinStreakPropFly, WinStreakPropBomb, WinStreakPropRainbow, UsePropEffectMagicRow,
    UsePropEffectMagicCol, SetDDA);

/// What happens on the board.
NAMED_ENUM(EliDataItemType,
    Eliminate, CombineProp, TriggerProp,
    TriggerProp2_Line2 = 11, TriggerProp2_FlyRow, TriggerProp2_FlyCol, TriggerProp2_Fly2, TriggerProp2_BombRow,
    TriggerProp2_BombCol, TriggerProp2_BombFly, TriggerProp2_Bomb2, TriggerProp2_RainbowLine, TriggerProp2_RainbowFly,
    TriggerProp2_RainbowBomb, TriggerProp2_Rainbow2,
    TriggerMagic_Hammer = 101, TriggerMagic_RandomPropBox, TriggerMagic_ShuffleDice, TriggerMagic_Row, TriggerMagic_Col);

// ---- Skills

enum class SkillName {
    // These numbers do not carry over to other enumerations: Row is 0 here, 2 in CellType and 5 in
    // EliminateReason, so going from one to another needs a mapping, not a cast.
    Row, Col, Fly, Bomb, Rainbow, Line2, FlyRow, FlyCol, Fly2, FlyBomb, BombRow, BombCol, Bomb2, RainbowLine,
    RainbowFly, RainbowBomb, Rainbow2, FlyByRainbow, BombByFly, Hammer, RandomPropBox, ShuffleDice, LightBoxBomb,
    MagicRow, MagicCol, BarrelBomb
};
enum class SkillType { NonDirectional, Directional };
enum class SkillTriggerType { ByTime, ByCondition, SameTime };
enum class SkillAreaSelector { SinglePoint, Row, RowUp, RowDown, Col, ColLeft, ColRight, Rectangle, Circle };
enum class SkillTargetSelector {
    FlyStrategy, FlyRowStrategy, FlyColStrategy, FlyBombStrategy, FlyStrategy2, RainbowStrategy, RainbowLineStrategy,
    RainbowFlyStrategy, RainbowBombStrategy
};
NAMED_ENUM(SkillEffectType,
    Eliminate, EliminateRound, LockGrid, ConvertToOtherCell, ConvertToOtherSkillEffect, HighlightGrid);
enum class LockTimeType { StaticTime, DynamicTime };
enum class CellConvertType { Default, ConvertToRandomProp };

/// The reasons that damage a cell.
class EliminateReasonSet {
public:
    constexpr EliminateReasonSet() = default;
    // Not explicit, so a braced list can stand where a set is wanted. Row (5) and Bomb (8) give 32
    // and 256, together 288; a reason listed twice changes nothing.
    constexpr EliminateReasonSet(std::initializer_list<EliminateReason> pReasons) {
        for (EliminateReason reason : pReasons) {
            Add(reason);
        }
    }
    constexpr void Add(EliminateReason pReason) { mBits |= Bit(pReason); }
    constexpr bool Contains(EliminateReason pReason) const { return mBits & Bit(pReason); }
    // None is number 0 and takes bit 0, so a set to which None was added is not empty.
    constexpr bool Empty() const { return mBits == 0; }
    constexpr bool operator==(const EliminateReasonSet&) const = default;

private:
    // Gives the numbers 0 to 62 a bit of their own and puts the rest on bit 63: Sushi (31) gets
    // bit 31, Test (999) gets bit 63. Should a second reason fall outside that range, a set could
    // no longer tell it from Test.
    static constexpr uint64_t Bit(EliminateReason pReason) {
        const int number = static_cast<int>(pReason);
        // The one is 64 bits wide because an int is too narrow for the higher shifts. Shifting by
        // a negative number or by 64 and more is undefined, which the clamp to 63 rules out.
        return uint64_t{1} << (number >= 0 && number < 63 ? number : 63);
    }

    uint64_t mBits = 0;
};

}  // namespace Tolvar::Eliminate
