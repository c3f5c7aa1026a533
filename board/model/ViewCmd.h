#pragma once

#include "board/model/GridPosition.h"
#include "board/model/Vocabulary.h"

#include <glm/vec3.hpp>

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

class Entity;
struct EliminateRocketDatas;

/// What a cell, an effect or a part of the board is to show. Each command uses the fields that its sender fills in; what
/// they point to holds for the call. Places are those of the world, times are seconds.
struct ViewCmd {
    ViewCmdType Cmd;
    float Duration = 0;
    float Delay = 0;
    glm::vec3 SelfPos = glm::vec3(0);  ///< where the entity is; ViewApi::Tell fills it in, and GPosArg
    glm::vec3 TargetPos = glm::vec3(0);
    glm::vec3 Vec3Arg = glm::vec3(0);
    GridPosition GPosArg;
    bool BoolArg = false;
    int IntArg = 0;
    float FloatArg = 0;

    bool IsSwapBegin = false;
    SwapDirection SwapDir = SwapDirection::None;
    CellType FromCell = CellType::None;
    int CurHp = 0;
    int PreHp = 0;                               ///< before the hit
    SwapDirection EliDir = SwapDirection::None;  ///< of a hit
    CombineAnimType CombineAnim = CombineAnimType::Center;
    ColorType TargetColor = ColorType::None;
    bool IsBySuper = false;
    bool IsRainbowCreateProp = false;
    bool IsThrown = false;  ///< an obstacle gives the reward
    int AddOrderInLayer = 0;
    int GoalId = 0;  ///< to be counted when it arrives; 0 for none
    Entity* TargetCell = nullptr;
    const EliminateRocketDatas* Rocket = nullptr;
    const Engine::Curve* AnimCurve = nullptr;  ///< of the settings
};

}  // namespace Tolvar::Eliminate
