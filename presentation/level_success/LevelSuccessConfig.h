#pragma once

#include "board/model/components/Managers.h"
#include "board/rules/Settings.h"
#include "engine/core/Curve.h"
#include "engine/scene/Vectors.h"
#include "presentation/behaviour_tree/Actions.h"

namespace Tolvar::LevelSuccess {

using Eliminate::CellType;

/// What the player looks at while the screen changes. Times are seconds; places are the anchored ones of what moves.
struct LogoAppearConfig {
    std::string TemplatePath, ParentPath;
    glm::vec2 Position{0};
    std::string AppearAnimName;
    float AnimSpeed = 1;
    FIELDS(TemplatePath, ParentPath, Position, AppearAnimName, AnimSpeed)
};
struct LogoDisappearConfig {
    std::string DisappearAnimName;
    float AnimSpeed = 1;
    FIELDS(DisappearAnimName, AnimSpeed)
};
struct MaskConfig {
    float Duration = 0, BeginAlpha = 0, EndAlpha = 1;
    FIELDS(Duration, BeginAlpha, EndAlpha)
};
struct GirlAppearConfig {
    std::string TemplatePath, ParentPath;
    glm::vec2 Position{0};
    float AnimSpeed = 1;
    FIELDS(TemplatePath, ParentPath, Position, AnimSpeed)
};
struct GirlCoinTxtConfig {
    float Duration = 0, MoveY = 0;
    Engine::Curve MoveCurve, AlphaCurve;
    FIELDS(Duration, MoveY, MoveCurve, AlphaCurve)
};
struct TopUIDisappearConfig {
    float Duration = 0;
    glm::vec2 EndPos{0};
    Engine::Curve MoveCurve;
    FIELDS(Duration, EndPos, MoveCurve)
};

/// How the characters of a text come or go, one after the other.
struct TextAnimConfig {
    float Interval = 0, Duration = 0;
    Engine::Curve Scale;  ///< of one character, over its own time
    FIELDS(Interval, Duration, Scale)
};
struct PlayTextWellDoneAnimConfig {
    glm::vec2 Pos{0}, Pos_HasHF{0};
    TextAnimConfig Anim;
    float AnimDuration = 0;  ///< after which nobody waits for it any more
    FIELDS(Pos, Pos_HasHF, Anim, AnimDuration)
};
struct TextWellDoneDisappearConfig {
    TextAnimConfig Anim;
    FIELDS(Anim)
};

struct SetActiveUIObjectConfig {
    std::string UIPath;  ///< below the canvas of the interface
    bool Active = false;
    FIELDS(UIPath, Active)
};
struct DisappearProcessSkipConfig {
    float MaskAlpha = 0;
    FIELDS(MaskAlpha)
};
struct PlayAnimationConfig {
    std::string UIPath, Condition;  ///< the trigger of the animator there
    float Duration = 0;
    FIELDS(UIPath, Condition, Duration)
};
struct PlaySoundConfig {
    int SoundID = 0;
    FIELDS(SoundID)
};
struct PlayEffectConfig {
    std::string TemplatePath, UIPath;  ///< the node that it covers
    int SortingOrder = 0;
    float Duration = 0;
    BT::StateValues EffectStopConditions;  ///< end it before its time
    FIELDS(TemplatePath, UIPath, SortingOrder, Duration, EffectStopConditions)
};
struct LevelSuccessEndConfig {
    float DelayHideRewardViewTime = 0;
    FIELDS(DelayHideRewardViewTime)
};

/// A way through the air, bent upwards.
struct FlyConfig {
    float Velocity = 10, MinTime = 0.3f, MaxTime = 1;
    float CtrlPosX = 0.5f, CtrlPosY = 2;  ///< the bend: a share of the way, and how far above it
    Engine::Curve Move, Scale;
    void Describe(Engine::Fields& pFields);
};

struct PropConfig {
    CellType Prop = CellType::None;
    float Probability = 0;
    std::string TemplateName;
    FIELDS(Prop, Probability, TemplateName)
};
struct StepToPropConfig {
    std::vector<PropConfig> Props;
    FlyConfig Fly;
    float GenerateInBoardTimeRatio = 1;  ///< the share of the flight after which the board has the piece
    float IntervalTime = 0;
    std::string GenerateBeginNodePath, TrailTemplateName;
    void Describe(Engine::Fields& pFields);

    const PropConfig* Find(CellType pProp) const;
};

struct TriggerConfig {
    CellType Prop = CellType::None;
    int Priority = 0;  ///< higher ones go off first
    int RewardCoinCount = 0;
    FIELDS(Prop, Priority, RewardCoinCount)
};
struct TriggerBoardPropConfig {
    std::vector<TriggerConfig> Props;
    float IntervalTime = 0;
    float DelayTriggerTime = 0;  ///< of special pieces that come meanwhile
    float CoinGenerateIntervalTime = 0;
    std::string CoinTemplateName, CoinTrailTemplateName;
    std::vector<std::string> CoinSpriteNames;  ///< of a coin that turns
    float CoinFrameAnimTime = 0;
    float CoinGeneratePosRandomRadius = 0;
    FlyConfig CoinFly;
    float CoinCollectAnimTime = 0;  ///< how long the girl is glad about the last coin
    void Describe(Engine::Fields& pFields);

    int RewardCoinCount(CellType pProp) const;
    int Priority(CellType pProp) const;
};

/// The clips of the girl for as many coins as she has.
struct GirlAnimConfigItem {
    std::string Appear, Idle, Collecting, Disappear;
    FIELDS(Appear, Idle, Collecting, Disappear)
};

/// The show after a won level: what the board does, and by its own name each step of the tree in LSBT.cpp.
struct LevelSuccessConfig {
    float DelayResetLSAgentTime = 0;
    float MaskInRewardViewDisappearTime = 0;
    int GirlCoinLv2Threshold = 0, GirlCoinLv3Threshold = 0;  ///< the most coins of the level before
    std::array<GirlAnimConfigItem, 3> GirlAnims;
    BT::StateValues InitialSelfStates, InitialWorldStates;

    // How easy the board makes matches meanwhile; the four ratios of DDAApi.
    bool UseDDA = false;
    std::array<int, 4> DDARatio_For3Colors{}, DDARatio_For4Colors{};
    bool EnableDynamicDDARatioFor4Colors = false;
    int DynamicDDARatio_For4Colors_MinRemainStep = 0, DynamicDDARatio_For4Colors_MaxRemainStep = 0;
    std::array<int, 4> DynamicDDARatio_For4Colors_Min{}, DynamicDDARatio_For4Colors_Max{};
    bool EnableChangeCellColorOnBonusTime = false;
    int ColorCount = 0;

    LogoAppearConfig LogoAppear;
    BT::WaitTimeConfig LogoLoop;
    LogoDisappearConfig LogoDisappear;
    PlaySoundConfig PlaySoundBonusTimeBegin;
    MaskConfig MaskAppear, MaskAppearInRewardView, MaskDisappear;
    BT::WaitTimeConfig WaitGirlAppear, WaitGirlCoinTxtAppear, DisappearProcessTime, WaitStepToProp;
    GirlAppearConfig GirlAppear;
    GirlCoinTxtConfig GirlCoinTxtAppear, GirlCoinTxtDisappear;
    TopUIDisappearConfig TopUIDisappear;
    DisappearProcessSkipConfig DisappearProcessSkip;
    PlayEffectConfig PlayEffectWellDone, PlayEffectSkip;
    PlayTextWellDoneAnimConfig PlayTextWellDoneAnim;
    TextWellDoneDisappearConfig TextWellDoneDisappear;
    BT::WaitTimeConfig WaitTimeAfterContinueToEnd;
    SetActiveUIObjectConfig SetActiveBtnContinue, SetHideBtnContinue, SetActiveBtnSkip, SetHideBtnSkip;
    PlayAnimationConfig PlayAnimationBtnSkipHide, PlayAnimationBtnContinueHide;
    BT::CheckStateConfig CheckStateCoinStackFlyCompleted, CheckStateDisappearProcessCompleted, CheckStateActiveBtnSkip,
        CheckStateClickContinue, CheckStateHFIsActive;
    BT::ChangeStateConfig DisappearCompleted, SetStateActiveBtnContinue, SetStateHideBtnContinue, SetStateActiveBtnSkip,
        SetStateHideBtnSkip, SetStateStopSkip, SetStateHFRewardCompleted, SetStateLevelSuccessProcessCompleted;
    StepToPropConfig StepToProp;
    TriggerBoardPropConfig TriggerBoardProp;
    LevelSuccessEndConfig LevelSuccessEnd;

    void Describe(Engine::Fields& pFields);
    /// Null, with the reason in the log, when the file is missing or does not fit.
    static std::unique_ptr<LevelSuccessConfig> Load();
};

}  // namespace Tolvar::LevelSuccess
