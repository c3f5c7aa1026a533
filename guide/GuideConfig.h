#pragma once

#include "board/rules/Settings.h"
#include "engine/core/NamedEnum.h"
#include "engine/scene/Vectors.h"

namespace Tolvar::Guide {

using Eliminate::GridPosition;
using Eliminate::ReadValue;  // files give enumerations by their names

/// What tutorials wait for: the beginning of a task (1000 …) or of a step (2000 …), the end of a step (3000 …) or of
/// the whole task. GuideObserver.cpp tells when each of them holds.
NAMED_ENUM(GuideCondition, None = -1, EnterLevel = 1000, FirstCharge, EnterGameHall, OpenUIView, RemainStep,
           CreateActivityItem, OpenUIViewBeforeOpenAnim, DynamicGuideInLevel, BoardStable = 2000, WaitBefore,
           ColorfulGenerate, ClickMask = 3000, ClickButton, ClickGrid, SwapGrid, Wait, ClickAnyWhere, LevelSuccess,
           ClickToggle, ClickAnyGrid, SetOff, Skip = 4000);

enum class ArrowType { None, Up, Down, Both };
NAMED_ENUM(MaskType, None, Full, Circle, Rectangle, Board, DynamicHint = 6, BetweenNodes);
enum class BoardHighlight { None, All, Grids, Obstacle };
enum class FingerAnim { None, Click, Down, Left, Right, Up };

/// The moves with special pieces that are taught while levels are played: to make one, then to swap two.
NAMED_ENUM(DynamicGuideType, CombineRowCol = 1000, CombineFly, CombineBomb, CombineRainbow, Line2, LineFly, LineBomb,
           LineRainbow, Fly2, FlyBomb, FlyRainbow, Bomb2, BombRainbow, Rainbow2);

/// One step of a tutorial: what is shown, what the player may do meanwhile, and what ends it. Places are those of the
/// overlay, from its middle; parts of the interface are called by their window and the path in it, "Level/Cav_top".
struct GuideSingleTaskConfig {
    GuideCondition ActivateCondition = GuideCondition::None;
    float AC_WaitTime = 0;  ///< seconds, for WaitBefore

    bool IsInLevelGoingGuide = false;    ///< it guides in a level: only then does it lock anything as long as it runs
    bool IsDynamicGuideInLevel = false;  ///< about the move that DynamicGuideInLevelCtrl has chosen

    // What the player and the board may not do, during the step and after it
    bool LockLevelOperation = false, LockLevelOperationAfterFinished = false;
    bool LockLevelLogic = false, LockLevelLogicAfterFinished = false;
    bool LockLevelDynamicGuide = false, LockLevelDynamicGuideAfterFinished = false;
    bool LockUIOperationInLevel = false, LockUIOperationInLevelAfterFinished = false;
    bool AllowGiveReward = false, AllowGiveRewardAfterFinished = false;
    bool HideMatchHint = false;
    bool HideSkipButton = false;
    bool AllowSetLevelStateToRunningAfterFinished = false;  ///< the level has waited for it, and begins after it

    std::string PopWnd;  ///< "pop1", or none
    std::string TxtContent;
    glm::vec2 PopWndPosition = glm::vec2(0);
    float PopWndPositionYOffset = 0;  ///< above the move of a dynamic guide, or above an obstacle

    ArrowType Arrow = ArrowType::None;
    glm::vec2 ArrowUpPosition = glm::vec2(0), ArrowDownPosition = glm::vec2(0);

    MaskType Mask = MaskType::None;
    glm::vec2 CircleMaskCenterPos = glm::vec2(0);
    float CircleMaskRadius = 0;
    glm::vec2 RectangleMaskLDPos = glm::vec2(0), RectangleMaskRUPos = glm::vec2(0);
    std::string RectangleMaskLDNodePath, RectangleMaskRUNodePath;  ///< for BetweenNodes
    bool UseMaskSmoothEdge = false;
    bool PlayMaskAnimation = false;
    BoardHighlight HighlightBoardType = BoardHighlight::None;
    std::vector<GridPosition> HighlightGrids;
    Eliminate::CellType Obstacle =
        Eliminate::CellType::None;  ///< whose grids are highlighted; the text stands above them
    bool IsFreeToPlay = false;      ///< the board may also be touched where the mask is dark
    bool IsHideMaskAfterFinish = true;

    bool IsHighlightUI = false;
    std::vector<std::string> HighlightUIPaths;

    FingerAnim FingerAnimType = FingerAnim::None;
    glm::vec2 FingerPosition = glm::vec2(0);  ///< from that node's middle where one is given below
    bool IsAutoSetFingerPosition = false;     ///< on the grid to touch
    bool IsAutoSetFingerPositionByUIPath = false;
    std::string AutoSetFingerPositionByUIPath;
    bool IsHideFingerAfterFinish = true;
    bool ShowDynamicGuide = false;  ///< the pieces of the move beckon

    GuideCondition FinishCondition = GuideCondition::None;
    std::string SingleClickBtnPath, SingleClickTogglePath;
    GridPosition SingleClickGridPos, SwapGridPosBegin, SwapGridPosEnd;
    std::vector<GridPosition> SingleClickGrids;
    float WaitTime = 0;

    void Describe(Engine::Fields& pFields);
};

/// A tutorial: when it begins, and its steps.
struct GuideTaskConfig {
    int GuideId = 0;  ///< by which players are known to have finished it; those of GuideDataType are taken

    GuideCondition ActivateCondition = GuideCondition::None;
    int LevelId = 0;  ///< 0 for any
    int ActivityId = 0;
    std::array<int, 2> LevelRange = {1, 0};  ///< any, but for a dynamic guide none, when the first is higher
    std::string UIName;
    Eliminate::CellType Obstacle = Eliminate::CellType::None;  ///< that players first meet in the level
    Guide::DynamicGuideType DynamicGuideType = DynamicGuideType::CombineRowCol;
    int DynamicGuidePriority = 0;  ///< lower ones first
    /// Who has made such a special piece, or such a swap, so many times is not taught it.
    int BeforeMaxCombinePropCount = 0, BeforeMaxProp2Count = 0;

    bool IsCanSkip = false;
    bool IsCanTriggerInOtherGuide = false;  ///< it does not wait for the end of others
    std::vector<GuideSingleTaskConfig> Tasks;

    /// What the player has to know too little of to be taught it.
    int MaxOperationCount() const {
        return DynamicGuideType < DynamicGuideType::Line2 ? BeforeMaxCombinePropCount : BeforeMaxProp2Count;
    }
    void Describe(Engine::Fields& pFields);
};

/// All tutorials; see assets/GameData/Config/GuideConfig1.json.
struct GuideConfig {
    std::vector<GuideTaskConfig> TaskCfg;

    float TriggerDynamicGuideMaxCountInLevel = 0;
    float AfterStableTime = 0;              ///< seconds that the board rests before a dynamic guide
    int DynamicGuideCoolDownStepCount = 0;  ///< moves between two of them
    /// The step of all dynamic guides that have none of their own. Its text is then called "Guide" and the type.
    GuideSingleTaskConfig DynamicGuideStep;
    GuideSingleTaskConfig ObstacleStep;  ///< the same for tasks about an obstacle

    void Describe(Engine::Fields& pFields);
};

/// Numbers that are saved in the same way as finished tutorials.
enum class GuideDataType { ChargeUseCount = 1, OneLevelFailCount };

}  // namespace Tolvar::Guide
