#pragma once

#include "board/model/Vocabulary.h"
#include "board/view/LightSimulator.h"
#include "board/view/ParticleConfig.h"
#include "engine/core/Curve.h"
#include "engine/core/Data.h"
#include "engine/scene/Vectors.h"

#include <functional>
#include <map>
#include <memory>

/// How the board looks and moves; nothing here changes what happens on it. Times are seconds, distances grids where
/// nothing else is said, curves run from 0 to 1.
namespace Tolvar::Eliminate {

using Engine::Curve;
struct KindLook;

/// Scales along the axes.
struct ScaleCurves {
    Curve X, Y;
    FIELDS(X, Y)
    glm::vec3 At(float pTime) const { return {X.Evaluate(pTime, 1), Y.Evaluate(pTime, 1), 1}; }
};

struct SwapLook {
    Curve Move, ScaleUp, ScaleDown;  ///< the piece that began the swap comes forward
    FIELDS(Move, ScaleUp, ScaleDown)
};

/// Pieces that come or go where they are.
struct AppearLook {
    float Time = 0;
    ScaleCurves Scale;
    Curve Alpha;
    FIELDS(Time, Scale, Alpha)
};

/// Pieces that become a special one, by CombineAnimType.
struct CombineLook {
    Curve Move;
    ScaleCurves Center, Horizontal, Vertical, Bevel;
    Curve Height;  ///< in grids
    LightSimulatorConfig Light;
    FIELDS(Move, Center, Horizontal, Vertical, Bevel, Height, Light)
};

/// What a chosen piece does until it goes.
struct RainbowTargetLook {
    float Time = 0;
    glm::vec2 Offset = glm::vec2(0);
    float VirtualHeight = 0;
    Curve Move;
    float ShakeTime = 0;
    float ShakeAngle = 0;
    Curve Shake;
    bool IsEnableRainbowLinkTargetShakeRandom = true;  ///< it begins to either side; else all turn alike
    LightSimulatorConfig Light;
    FIELDS(Time, Offset, VirtualHeight, Move, ShakeTime, ShakeAngle, Shake, IsEnableRainbowLinkTargetShakeRandom, Light)
};

struct HintLook {
    float Time = 0;
    float Distance = 0, PropDistance = 0;
    bool PropsMoveUp = false;
    Curve Move, Scale, Highlight;
    Curve PropMove, PropHeight;
    LightSimulatorConfig Light;
    FIELDS(Time, Distance, PropDistance, PropsMoveUp, Move, Scale, Highlight, PropMove, PropHeight, Light)
};

/// An outline around the piece that a hinted move would make.
struct HintEffectCfg {
    std::string Effect;
    float Duration = 0;
    glm::vec2 PosOffset = glm::vec2(0);
    float RotateZ = 0;
    float Scale = 1;
    FIELDS(Effect, Duration, PosOffset, RotateZ, Scale)
};

// ---- Small answers of single cells, see CellAnims.h

struct Shake {
    float Duration = 0;
    float Angle = 0;
    Curve Rotation;
    FIELDS(Duration, Angle, Rotation)
};
struct ColorPulse {
    float Duration = 0;
    float RecoverTime = 0;
    glm::vec4 TargetColor = glm::vec4(1);
    Curve Color;
    FIELDS(Duration, RecoverTime, TargetColor, Color)
};
struct Nudge {
    float Duration = 0;
    float MoveMaxDistance = 0;
    Curve Move, Scale;
    FIELDS(Duration, MoveMaxDistance, Move, Scale)
};
/// A value drawn between two, along a curve.
struct Sway {
    glm::vec2 Amount = glm::vec2(0);
    Curve Course;
    FIELDS(Amount, Course)
};
struct Hit {
    float Duration = 0;
    Sway PosX, PosY, Rotation, ScaleX, ScaleY;
    FIELDS(Duration, PosX, PosY, Rotation, ScaleX, ScaleY)
};
/// Swings so many times a second. Each amount is drawn between two.
struct Shiver {
    float Duration = 0;
    float Frequency = 0;
    float PosY_FrequencyRatio = 1;
    Curve Envelope;
    glm::vec2 PosX = glm::vec2(0), PosY = glm::vec2(0), Rotation = glm::vec2(0), ScaleX = glm::vec2(0),
              ScaleY = glm::vec2(0);
    FIELDS(Duration, Frequency, PosY_FrequencyRatio, Envelope, PosX, PosY, Rotation, ScaleX, ScaleY)
};

// ---- Flights

/// A flight to the icon of a goal, to what collects on the board, or from the charge bar. How long it takes, the rules'
/// settings say.
struct GoalFlight {
    float IntervalTime = 0;
    float ReadyReach = 0;  ///< so long before it arrives it gets ready to land; 0 for never
    Curve Move;
    float MaxHeight = 0;
    Curve Height;
    float CtrlPointYOffset = 0;
    float Angle = 0;  ///< it turns as far
    Curve Rotation;
    LightSimulatorConfig Light;
    FIELDS(IntervalTime, ReadyReach, Move, MaxHeight, Height, CtrlPointYOffset, Angle, Rotation, Light)
};
/// Settings that a kind may have of its own.
template <class T>
void ReadValue(const Engine::DataNode& pNode, std::optional<T>& pValue) {
    pValue = pNode.As<T>();
}

/// Off the board, when the level is won. Places are units of the board from where the piece was.
struct PerColFlyConfig {
    float LeftProbability = 0.5f;
    struct Way {
        glm::vec2 Ctrl = glm::vec2(0), End = glm::vec2(0);
        float CtrlRadius = 0, EndRadius = 0;
        FIELDS(Ctrl, End, CtrlRadius, EndRadius)
    };
    Way Left, Right;
    FIELDS(LeftProbability, Left, Right)
};
struct LevelSuccessFlight {
    std::vector<PerColFlyConfig> CellFlyConfig;  ///< by the distance from the middle column
    Curve Move, Scale, Rotation;
    float MaxScale = 1;
    float Angle = 0;
    void Describe(Engine::Fields& pFields);
};

/// How something flies over the board; curves run over its time, 0 to 1.
struct FlyBev1Config {
    Curve FlyAnimCurve;  ///< the share of the way
    float FlyMaxHeight = 0;
    Curve FlyHeightCurve;
    LightSimulatorConfig LightSimulatorCfg;
    FIELDS(FlyAnimCurve, FlyMaxHeight, FlyHeightCurve, LightSimulatorCfg)
};
struct ThrowBevConfig : FlyBev1Config {
    float FlyCtrlPointYOffset = 0;  ///< how far above its beginning the way bends
    FIELDS_AND(FlyBev1Config, FlyCtrlPointYOffset)
};

/// Rewards, from somewhere onto the board.
struct RewardFlight {
    float Time = 0;
    Curve Course;
    Curve Height;  ///< in grids
    FIELDS(Time, Course, Height)
};

// ---- Camera

struct CameraShakeItemCfg {
    float Delay = 0;
    float Duration = 0;
    float PosRatio = 1;
    bool UseRandom = false;
    Curve PosX, PosY;
    void Describe(Engine::Fields& pFields);
};
struct EliCameraConfig {
    std::map<std::string, std::vector<CameraShakeItemCfg>> Shakes;  ///< by the names of ShakeType
    float MultiShakeCountLimit = 1;
    Curve Move;  ///< to the next board
    float Size = 11;
    float ExtraShowScaleX = 0, ExtraShowScaleY = 0;  ///< how many grids are seen around the board in play
    FIELDS(Shakes, MultiShakeCountLimit, Move, Size, ExtraShowScaleX, ExtraShowScaleY)
};

/// A bomb's shock wave, over the distance in grids from it.
struct BombWave {
    Curve Duration, Strength;
    Curve Course;
    FIELDS(Duration, Strength, Course)
};

/// Portals that pieces sink into and come out of.
struct SlideConfig {
    std::string TemplateName;
    // An entry for each look; entrances have look 1, exits 3
    std::vector<std::string> FrontSpriteNameList, BackSpriteNameList;
    std::vector<std::string> EnterEffectNameList, ExitEffectNameList;
    float AnimTime = 0;  ///< when something passes
    Curve ScaleX_AnimCurve, ScaleY_AnimCurve, MoveY_AnimCurve;
    float MoveYMaxDis = 0;  ///< downwards
    void Describe(Engine::Fields& pFields);
};

struct ViewSettings {
    SwapLook Swap, SwapPingPong;
    Curve SwapEasyMove;
    AppearLook GeneratingAtNew, GeneratingAtSlideExit, DestroyAtSlideEnter;
    ScaleCurves GeneratingProp;
    float SlideEnterDistance = 0;
    SlideConfig SlideCfg;
    CombineLook Combine, Combine_Colorful;
    ScaleCurves CellDestroy;
    Curve CellDestroyPosY;
    ScaleCurves CellFallCompleted;
    Curve CellFallCompletedMove;
    Curve ShuffleFlyMove, ShuffleFlyScale;
    Curve Highlight;  ///< of a grid's tile

    Shake Click;
    ColorPulse NormalClick;
    Nudge SwapBlocked;
    Eliminate::Hit Hit;
    Shiver QuickShaking;

    HintLook Hint;
    std::map<std::string, HintEffectCfg> HintEffects;

    RainbowTargetLook RainbowTarget, RainbowTarget_Prop;
    float LineGenerateAnimSpeed = 1;
    /// Times from a special piece's trigger to its blast, by its command; rockets with a bomb have one for each line.
    std::map<std::string, std::vector<float>> TriggerDelays;
    Curve LineDisTime;  ///< when a rocket reaches the edge, over its distance in units of the board
    float FlyBeginAnimSpeed = 1, FlyWindingSpeed = 1;
    LightSimulatorConfig FlyLight;
    BombWave Bomb, Bomb2;

    GoalFlight CollectGoal, Charge;
    LevelSuccessFlight LevelSuccess;
    RewardFlight Reward;
    ThrowBevConfig ThrowCellCfg;  ///< by obstacles, onto the board

    EliCameraConfig Camera;
    ParticleConfig Particles;
    /// How long effects stay, by their names; "" for all others.
    std::map<std::string, float> EffectTimes;

    /// What kinds of cells add, from files of their own; see kinds/KindView.h.
    std::map<CellType, std::shared_ptr<const KindLook>> Kinds;
    // A kind's own, or those of all others.
    const GoalFlight& GetCollectGoal(CellType pKind) const;
    const Shake& GetClick(CellType pKind) const;
    const Eliminate::Hit& GetHit(CellType pKind) const;
    const ThrowBevConfig& GetThrow(CellType pKind) const;

    void Describe(Engine::Fields& pFields);
    /// pReadFile gives the text of a file below GameData/Config. Throws Engine::DataError when one does not fit.
    static std::shared_ptr<const ViewSettings> Read(const std::function<std::string(const std::string&)>& pReadFile);
};

}  // namespace Tolvar::Eliminate
