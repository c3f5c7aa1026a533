#pragma once

#include "board/model/GridPosition.h"
#include "board/model/Vocabulary.h"

namespace Engine {
class Curve;
}

namespace Tolvar::Eliminate {

/// What views can show. Each command uses the fields that its sender fills in.
enum class ViewCmdType {
    // Cells
    CellClick,
    OnCellClickEnd,
    CellSwap,
    CellEasySwap,
    CellSwapPingPong,
    CellSwapBlocked,
    PropSwapToProp,
    CellGenerating,
    CellCombine,
    CellDestroy,
    CellEliminate,
    OnHpChanged,
    ToClose,
    OnCellUp,
    CellFallBegin,
    CellFalling,
    CellFallCompleted,
    CellDestroyAtSlideEnter,
    CellGeneratingAtSlideExit,
    ThroughTopCell,
    CellWave,
    CollectGoal,
    HintAnim,
    HintCancel,
    ShuffleFly,
    Recovered,  // the level has been restored: it may look otherwise now
    ThrowingCell,
    ThrowCellCompleted,
    FlyCellOnLevelSuccess,
    DestroyColor,
    ChangeColor,
    ChargeItemFly,
    // Special pieces
    RowTrigger,
    ColTrigger,
    BombTrigger,
    Line2Trigger,
    BombRowTrigger,
    BombColTrigger,
    Bomb2Trigger,
    GenRewardProp,
    BeSelectedByRainbow,
    CancelBeSelectedByRainbow,
    FlyFlyingBegin,
    FlyFlying,
    PropFlyPosSync,
    VirtualHeightSync,
    RainbowLink,
    RainbowExplode,
    DestroyRainbowLink,
    // The board's surface
    HighlightGrid,
    ThroughSlide,
    ArrivedExit,
    // Single obstacles
    CellDestroy_Puffer,
    CellDestroy_Sushi,
    CellShake_Sushi,
    CellDestroy_StampAlbum,  // TargetPos: its middle; BoolArg: the first of its parts
    CrabMove,                // BoolArg: from TargetPos to here, or away
    CloudMoving,
    CloudMix,   // from Vec3Arg with the cloud at TargetPos
    CloudGrow,  // out of the cloud at TargetPos
    CloudCenterRotateAccelerate,
    CloudCenterRotateDecelerate,
    EliminateBigRocket,
    FlyTo,
    PunchStrengthTesterDeathTwinkle
};

enum class CombineAnimType : int { Center, Center_Match3, Horizontal, Vertical, Bevel };

/// What a cell, an effect or a part of the board is to show: the rules hand it to ViewApi::Tell. The entity's view gets
/// it as a ViewCmd, whose fields have the same names; there, places are those of the world, and SelfPos and GPosArg say
/// where the entity is. Times are seconds.
struct Cue {
    ViewCmdType Cmd;
    float Duration = 0;
    float Delay = 0;
    HMath::HVector3 TargetPos = {};
    HMath::HVector3 Vec3Arg = {};
    bool BoolArg = false;
    int IntArg = 0;
    float FloatArg = 0;

    bool IsSwapBegin = false;
    int SwapDir = 0;
    int EliDir = 0;  ///< where a hit comes from, as a SwapDir
    CombineAnimType CombineAnim = CombineAnimType::Center;
    ColorType TargetColor = ColorType::None;
    const Engine::Curve* AnimCurve = nullptr;  ///< a curve of the settings
};

}  // namespace Tolvar::Eliminate
