#pragma once

#include "board/rules/Settings.h"
#include "engine/core/Curve.h"
#include "engine/scene/Vectors.h"
#include "ids/VibrateType.h"
#include "ui/ConfigAsset.h"

namespace Tolvar::Eliminate {

// clang-format off
/// What flies, and on which occasion. Scripts give the numbers.
NAMED_ENUM(RewardFlyAnimType,
    LevelSuccess_CollectCoin = 1, GoldFlyReward, LevelRewardKeyInHall, LevelRewardCashInHall, LevelRewardDiamondInHall,
    BuildRewardCash, PopWndRewardCash, StarProcessReward, LevelRewardGoldInHall, LevelSuccess_CollectCup,
    LevelRewardCashInLevel, LevelRewardGoldInLevel, LevelSuccess_CollectCupInLevel, BlastFlyReward = 1001,
    DiscoFlyReward, FlyerFlyReward, AliveRocketFlyReward, AliveBoomFlyReward, AliveDiscoFlyReward,
    TestFlyReward = 2001, HammerFlyReward = 3001, HatFlyReward, DiceFlyReward, MagicRowFlyReward, MagicColFlyReward,
    PVPActiveFly = 4003, PVP15ActiveFly, TicketFlyReward = 5001, MovesTicketFlyReward, HeartFlyReward,
    UnLimitHeartFlyReward, PassFlyReward, AvatarFlyReward, AvatarFlyRewardPass, LimtTimeBlastFlyReward = 10010,
    LimtTimeDiscoFlyReward = 10020, LimtTimeFlyerFlyReward = 10030, LimtTimeDoubleReward = 20010,
    BuildingRestoration = 30001, VisitorFormula, FormulaGoodsBuy, CardSplinter, VisitorSpending,
    LimtTimeHammerFlyReward = 30010, LimtTimeHatFlyReward = 30020, LimtTimeDiceFlyReward = 30030,
    LimtTimeTicketFlyReward = 50010, GoldenJourney = 5100006, GoldenMermaid = 5101024, GoldenUpid = 5102020,
    GoldenBathtub = 5103024, DigGetHummer, FivePersonCompetitionNote, SkyDash, TeamWork = 5103029, DoublePoints,
    HFTurnOver, HFBannerRedStar, HFBannerFlyerStar, HFBannerNormalRedStar, HFBannerNormalFlyerStar,
    FriendsCollaborationConsumables, PinBallConsumables, DigSkeleton = 6000001, DigChest);
NAMED_ENUM(RewardFloatingTextAnimType,
    Default, Cash, Step2CashInLevelSuccess, StarProcessRewardText, CardSplinter, PVP15ActiveFly = 4004,
    PassFlyReward = 5005, DoubleItemFlyReward);
enum class FrameAnimType { Coin, Coin1, Coin2, Coin3, Coin4, Gem, Key, Gold, Cup };
enum class RewardItemType { Sprite, FrameAnim, Skeletal, FloatingText, FlyNode, SpriteWithText };
enum class RewardFlyAnimPlayVibrateType { None, OnlyOnFirstArrived, EveryTime };
// clang-format on

/// How many things fly for so many of a reward.
struct RewardCountModifier {
    int From = 0, To = 0;  ///< both included
    int NewCount = 0;
    FIELDS(From, To, NewCount)
};

struct RewardFrameAtlasConfig {
    Eliminate::FrameAnimType FrameAnimType = Eliminate::FrameAnimType::Coin;
    std::vector<std::string> FrameSpritesAddress;
    float Weight = 1;  ///< its share of all weights is how often it is drawn
    FIELDS(FrameAnimType, FrameSpritesAddress, Weight)
};

/// How the control point of a flight is found: the one that the caller gives, or so far along and across the way, and
/// from there anywhere within parts of the way's width and height.
struct RewardCtrlPoint {
    bool AutoRandom = false;
    glm::vec2 Pos = glm::vec2(0);
    glm::vec2 Ratio = glm::vec2(0);
    void Describe(Engine::Fields& pFields) {
        pFields("auto", AutoRandom);
        pFields("pos", Pos);
        pFields("ratio", Ratio);
    }
};

/// A flight of a reward. Times are seconds, lengths those of the world.
struct RewardFlyAnimConfig {
    RewardFlyAnimType AnimType = RewardFlyAnimType::GoldFlyReward;

    // What is seen
    RewardItemType ItemType = RewardItemType::Sprite;
    std::string SpriteAddress, DoubleSpriteAddress;
    std::vector<RewardFrameAtlasConfig> FrameAnimAtlasPackages;  ///< in place of the sprite
    float FrameAnimTime = 0;
    bool useImageSkin = false;  ///< as an image of the interface
    float UISacleEffectFactor = 100;
    int OrderInLayer = 0;  ///< of the first; each further one lies below the last
    std::string EffectAddress, GenerateItemEffectAddress, CirculationItemTrailingEffectAddress;

    // How they appear
    bool UseCountModifier = false;
    std::vector<RewardCountModifier> CountModifiers;  ///< the first that fits counts
    float DelayTime = 0;                              ///< before everything
    float GenerateIntervalTime = 0;
    float RandomGenerateRadius = 0;
    /// The circle in which they appear grows: it begins with the first part in a hundred, and after every so many
    /// things the second is added.
    float RadiusInitialPercent = 100, RadiusExpandPercent = 0;
    int RadiusExpandInterval = 0;
    glm::vec2 RandomGenerateRotationRange = glm::vec2(0);  ///< degrees
    bool IsOpenFadeInAnim = false, IsOpenGenerateScaleAnim = false;
    float FadeInAnimTime = 0, GenerateScaleAnimTime = 0;
    Engine::Curve FadeInAnimCurve, GenerateAnimScaleCurve;

    // How they fly
    float DelayFlyTime = 0, DoubleItemDelayFlyTime = 0;
    float FlyTime = 0;
    Engine::Curve FlyAnimScaleCurve, FlyAnimMoveCurve, DoubleItemFlyAnimScaleCurve, DoubleItemFlyAnimMoveCurve;
    RewardCtrlPoint CtrlPoint, DoubleCtrlPoint;
    bool UseSecondCtrlPoint = false;
    glm::vec2 SecondCtrlPointOffset = glm::vec2(0);  ///< from where it begins
    bool IsLeft = false;                             ///< the side from which what doubles a reward comes
    float ItemDestroyDelayTime = 0;

    // The text with how much it is
    bool UseTextAnim = true;
    RewardFloatingTextAnimType TextAnimType = RewardFloatingTextAnimType::Default;
    int TextAnimPlayPosType = 0;  ///< 0 where they begin, 1 where they arrive
    bool SyncTextWithItemAppear = false;
    bool useUIText = false;
    int TextAnimOrderInLayer = 0;
    std::string TextMatAddress, TextDoubleMatAddress;
    float TextFontSize = 0;  ///< 0 for that of the template
    glm::vec3 TextStartPosModify = glm::vec3(0);

    // What is felt when they arrive
    RewardFlyAnimPlayVibrateType playVibrateTimeType = RewardFlyAnimPlayVibrateType::None;
    VibrateType playVibrateType = VibrateType::VibrateLightShort;

    /// How many things fly.
    int ModifyCount(int pCount) const;

    FIELDS(AnimType, ItemType, SpriteAddress, DoubleSpriteAddress, FrameAnimAtlasPackages, FrameAnimTime, useImageSkin,
           UISacleEffectFactor, OrderInLayer, EffectAddress, GenerateItemEffectAddress,
           CirculationItemTrailingEffectAddress, UseCountModifier, CountModifiers, DelayTime, GenerateIntervalTime,
           RandomGenerateRadius, RadiusInitialPercent, RadiusExpandPercent, RadiusExpandInterval,
           RandomGenerateRotationRange, IsOpenFadeInAnim, IsOpenGenerateScaleAnim, FadeInAnimTime,
           GenerateScaleAnimTime, FadeInAnimCurve, GenerateAnimScaleCurve, DelayFlyTime, DoubleItemDelayFlyTime,
           FlyTime, FlyAnimScaleCurve, FlyAnimMoveCurve, DoubleItemFlyAnimScaleCurve, DoubleItemFlyAnimMoveCurve,
           CtrlPoint, DoubleCtrlPoint, UseSecondCtrlPoint, SecondCtrlPointOffset, IsLeft, ItemDestroyDelayTime,
           UseTextAnim, TextAnimType, TextAnimPlayPosType, SyncTextWithItemAppear, useUIText, TextAnimOrderInLayer,
           TextMatAddress, TextDoubleMatAddress, TextFontSize, TextStartPosModify, playVibrateTimeType, playVibrateType)
};

/// A text that rises and fades. The curves run over its time.
struct RewardFloatingTextAnimConfig {
    RewardFloatingTextAnimType AnimType = RewardFloatingTextAnimType::Default;
    std::string SpriteAddress, EffectAddress;  ///< besides the text; may be empty
    float AnimTime = 0;
    float MoveDistance = 0;
    Engine::Curve AnimScaleCurve, AnimMoveCurve, AnimAlphaCurve;
    FIELDS(AnimType, SpriteAddress, EffectAddress, AnimTime, MoveDistance, AnimScaleCurve, AnimMoveCurve,
           AnimAlphaCurve)
};

/// How rewards fly.
struct RewardAnimsConfig : ConfigAsset<RewardAnimsConfig> {
    /// The game's, loaded at its first use.
    static RewardAnimsConfig& Get();

    std::string RewardItemTemplateAddress, RewardItemFloatingTextTemplateAddress,
        RewardItemImageWithTextTemplateAddress;
    std::vector<RewardFlyAnimConfig> FlyDatas;
    std::vector<RewardFloatingTextAnimConfig> FloatingTextDatas;
    FIELDS(RewardItemTemplateAddress, RewardItemFloatingTextTemplateAddress, RewardItemImageWithTextTemplateAddress,
           FlyDatas, FloatingTextDatas)

    /// Null, with a line in the log, for a type without settings. All flights of a type share them.
    RewardFlyAnimConfig* TryGetRewardFlyAnimCfg(RewardFlyAnimType pType);
    RewardFloatingTextAnimConfig* TryGetRewardFloatingTextAnimConfig(RewardFloatingTextAnimType pType);
};

}  // namespace Tolvar::Eliminate
