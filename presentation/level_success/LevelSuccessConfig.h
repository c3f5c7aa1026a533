#pragma once

#include "board/model/components/Managers.h"
#include "board/rules/Settings.h"
#include "board/view/FlyBev2.h"
#include "engine/core/Curve.h"
#include "engine/scene/Vectors.h"
#include "presentation/behaviour_tree/Actions.h"
#include "ui/text/AnimConfig.h"

namespace ZelFramework::Core {
class SchemeMgr;
}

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
struct GirlDisappearConfig {
    float AnimSpeed = 1;
    FIELDS(AnimSpeed)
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

struct PlayTextWellDoneAnimConfig {
    glm::vec2 Pos{0}, Pos_HasHF{0};
    std::shared_ptr<TextAnimationLib::AnimConfig> Anim;
    float AnimDuration = 0;  ///< after which nobody waits for it any more
    FIELDS(Pos, Pos_HasHF, Anim, AnimDuration)
};
struct TextWellDoneDisappearConfig {
    glm::vec2 EndPos{0};
    std::shared_ptr<TextAnimationLib::AnimConfig> Anim;
    FIELDS(EndPos, Anim)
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
    std::string TemplatePath;
    int SortingOrder = 0;
    std::string ParentNodePath, WorldPosByUIPath;  ///< below the canvas of the interface, or ""
    /// Where it is: at the node WorldPosByUIPath, or at Position in the world or the parent.
    bool IsWorldPosByUIPath = false, IsWorldPos = false;
    glm::vec2 Position{0};
    glm::vec3 Scale{1};
    float Duration = 0;
    /// An effect that loops ends when the agent has the states EffectStopConditions, and at the latest after
    /// EffectStopDuration.
    bool IsLoop = false;
    BT::StateValues EffectStopConditions;
    float EffectStopDuration = 0;
    FIELDS(TemplatePath, SortingOrder, ParentNodePath, WorldPosByUIPath, IsWorldPosByUIPath, IsWorldPos, Position,
           Scale, Duration, IsLoop, EffectStopConditions, EffectStopDuration)
};
struct LevelSuccessEndConfig {
    float DelayHideRewardViewTime = 0;
    FIELDS(DelayHideRewardViewTime)
};

struct PropConfig {
    CellType Prop = CellType::None;
    float Probability = 0;  ///< in parts of all
    std::string TemplateName;
    bool IsShowProp = true;  ///< else only its trail is seen
    FIELDS(Prop, Probability, TemplateName, IsShowProp)
};
struct StepToPropConfig {
    std::vector<PropConfig> Props;
    Eliminate::FlyBev2Config FlyConfig;
    float GenerateInBoardTimeRatio = 1;  ///< the share of the flight after which the board has the piece
    float IntervalTime = 0;
    std::string GenerateBeginNodePath, TrailTemplateName;
    void Describe(Engine::Fields& pFields);
};

struct TriggerConfig {
    CellType Prop = CellType::None;
    int TriggerPriority = 0;  ///< higher ones go off first
    int RewardCoinCount = 0;
    FIELDS(Prop, TriggerPriority, RewardCoinCount)
};
/// What the girl does when coins come, for as many as she has. The first ones please her; the jar takes them all.
struct CoinCollectAnimConfig {
    std::string IdleAnimName, CollectAnimName, CoinUpAnimName;
    std::string FirstCollectAnimName, FirstCollectIdleAnimName, FirstCollectIdleAnim2Name;
    float FirstCollectIdleAnimTime = 0;
    FIELDS(IdleAnimName, CollectAnimName, CoinUpAnimName, FirstCollectAnimName, FirstCollectIdleAnimName,
           FirstCollectIdleAnim2Name, FirstCollectIdleAnimTime)
};
struct TriggerBoardPropConfig {
    std::vector<TriggerConfig> Props;
    float IntervalTime = 0;
    float DelayTriggerTime = 0;  ///< of special pieces that come meanwhile
    float CoinGenerateIntervalTime = 0;
    std::string CoinTemplateName, CoinTrailTemplateName;
    float CoinScale = 1, CoinEndScale = 1;
    std::vector<std::vector<std::string>> CoinSpriteNamesGroup;  ///< each are the pictures of one turn
    float CoinFrameAnimTime = 0;
    float CoinGeneratePosRandomRadius = 0;     ///< in pieces
    float CoinChangeSortingOrderFlyRatio = 0;  ///< after this share of its flight it is above the screen's parts
    Eliminate::FlyBev2Config CoinFlyConfig;
    float CoinFlyToGirlTimeRatio = 1;        ///< after this share of its time a coin counts
    float NextCoinArrivedTimeThreshold = 0;  ///< so long before its end the girl waits for it
    float CoinCollectAnimTime = 0;
    float DelayTimePlayFirstCollectAnim = 0;
    std::array<CoinCollectAnimConfig, 3> CoinCollectAnimConfigs;
    void Describe(Engine::Fields& pFields);

    int RewardCoinCount(CellType pProp) const;
    int TriggerPriority(CellType pProp) const;
};

/// What a remaining move is worth in coins: more with each, up to the last one that counts.
struct StepWorth {
    int StepOne = 0;
    float StepMultiple = 0;
    int MaxStep = 1;

    /// Reads what the tables give for the player's stored level of cash; the first move has pLevelStepEarn more.
    static StepWorth Read(const ZelFramework::Core::SchemeMgr& pTables, int pLevelStepEarn);

    int Of(int pMove) const;
    int OfAll(int pMoves) const;
};

/// Coins that fly over the screen in the other forms of the show.
struct CoinFlightConfig {
    float FlyTime = 0, IntervalTime = 0, RotateAnimTime = 0;
    float RandomRadius = 0;      ///< within which they begin
    glm::vec2 CtrlPosOffset{0};  ///< from the middle of their way
    Engine::Curve ScaleCurve, MoveCurve;
    FIELDS(FlyTime, IntervalTime, RotateAnimTime, RandomRadius, CtrlPosOffset, ScaleCurve, MoveCurve)
};
struct CoinStackConfig {
    std::string TemplatePath;  ///< with the child "node" that moves, and in that the text "txt" and the picture "img"
    std::string TrailTemplatePath;  ///< of its flight
    glm::vec2 Position{0};
    float ShowTime = 0, HitTime = 0, FlyTime = 0, GirlCoinChangeTime = 0;
    Engine::Curve ShowScaleCurve, HitScaleCurve, FlyScaleCurve, FlyMoveCurve;
    Engine::Curve HitMoveCurve;                      ///< how far a hit lifts it, in parts of HitMoveDisYCurve
    Engine::Curve HitScaleCurve2, HitMoveDisYCurve;  ///< by how many have landed, 1 from BeHitMaxCount on
    int BeHitMaxCount = 1;
    glm::vec2 FlyCtrlOffset{0};
    Engine::Curve IntervalTimeCurve;  ///< seconds to the next coin, by the moves so far in parts of the next number
    int IntervalTimeMaxRemainStep = 1;
    FIELDS(TemplatePath, TrailTemplatePath, Position, ShowTime, HitTime, FlyTime, GirlCoinChangeTime, ShowScaleCurve,
           HitScaleCurve, FlyScaleCurve, FlyMoveCurve, HitMoveCurve, HitScaleCurve2, HitMoveDisYCurve, BeHitMaxCount,
           FlyCtrlOffset, IntervalTimeCurve, IntervalTimeMaxRemainStep)
};
struct CoinCountersConfig {
    std::string TemplatePath;  ///< with the text "Txt_Count"
    glm::vec2 Offset{0};       ///< from what it stands for
    int MaxCoinViewCount = 1;
    float CoinTxtAnimTime = 0;
    float CoinBombRadius = 0;                           ///< how far the player's coins burst apart
    Engine::Curve BombVelocityCurve, FlyVelocityCurve;  ///< then, and on their way to the player's others
    FIELDS(TemplatePath, Offset, MaxCoinViewCount, CoinTxtAnimTime, CoinBombRadius, BombVelocityCurve, FlyVelocityCurve)
};
struct ClearBoardConfig {
    int LockTime = 0, AnimTime = 0;  ///< milliseconds
    FIELDS(LockTime, AnimTime)
};

/// The clips of the girl for as many coins as she has.
struct GirlAnimConfigItem {
    std::string Appear, Idle, Disappear;
    FIELDS(Appear, Idle, Disappear)
};

/// The show after a won level: what the board does, and by its own name each step of the tree in LSBT.cpp.
struct LevelSuccessConfig {
    int DelayResetLSAgentTime = 0;  ///< milliseconds between the end of the show and that of its screen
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
    GirlDisappearConfig GirlDisappear;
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
    ClearBoardConfig ClearBoard;
    CoinFlightConfig CoinFlight;
    CoinStackConfig CoinStack;
    CoinCountersConfig CoinCounters;
    LevelSuccessEndConfig LevelSuccessEnd;

    void Describe(Engine::Fields& pFields);
    /// Null, with the reason in the log, when the file is missing or does not fit.
    static std::unique_ptr<LevelSuccessConfig> Load();
};

}  // namespace Tolvar::LevelSuccess
