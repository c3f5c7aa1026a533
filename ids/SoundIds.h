/*
 * Gives music and sounds their numbers and declares the functions that choose among them for
 * coins, cash and cups. Those that take a count answer with a FlightSound, the number together
 * with how often to play it; the others answer with the bare number. A name without a written
 * number counts on from the one before, so putting one into the middle shifts those behind it,
 * while tables and scripts keep the old numbers. Runs such as CoinAppear_01 to CoinAppear_03 have
 * to stay together, because the pick adds to the first.
 */
#pragma once

#include "engine/core/NamedEnum.h"

/// The numbers of all music and sounds. Tables and scripts give them as numbers, too.
namespace Tolvar {

namespace Bgm {
// clang-format off
NAMED_NUMBERS(Id,
    Level1 = 0, Level2 = 1, Level3 = 2, Level4 = 3, Level5 = 4, Level6 = 5, DigtreasureBgm = 8, GameHall1 = 11001,
    Quarn_2 = 11002, WorldMap = 11003, Quarn_0 = 11004);
// clang-format on
}  // namespace Bgm

namespace Sound {
// clang-format off
NAMED_NUMBERS(Id,
    LevelSuccess = 2000, LevelFailure, BoardEnter, SwapValid, SwapInvalid, NormalMatch, PropCombine, LineTrigger,
    LineCombine, FlyFlying, FlyPropCombine, FlyAttack, BombTrigger, Bomb2Trigger, Bomb2Combine, BombLineCombine,
    RainbowActivate, RainbowLink, RainbowTrigger, GoalCollected, GoalCollectCompleted, CoinAppear, CoinCollected,
    Rainbow2, WoodboxEli1, WoodboxEli2_4, CabinetBox, CabinetDoor, CabinetDrink, CameraCut, CameraClose, BottleEli1,
    BottleEli2, BirdFly, BirdEgg, NestGate, NestPlank, NestEgg, NestBreak, JellyDestroy, JellyFishCollect,
    SunflowerLoop, SunflowerEnd, SunflowerGet, SuitcaseCharge, SuitcaseBookFly, SuitcaseClose, Coco1Destroy,
    Coco2Destroy, Icelayer1Destroy, Icelayer2Destroy, MermaidCollect, LevelComplete, LevelNoMoves, RainbowCombine,
    FlyBegin, ResourceShow, MapQuarnComplete, Hammer, MagicHat, Dice, BoosterCreate, LevelAddmoves, LotsCoinAppear,
    HammerAppear, MagicHatAppear, Gainincome, Cashcoinappear, Cashcoincollected, PersiennesTag, PersiennesLeaf,
    PersiennesPull, PersiennesDestroy, Checkin1, Checkin2, Checkin3, Checkin4, Checkin5, Checkin6, Sandwich1, Sandwich2,
    Progressgo, HFfly, LightBoxHit, LightBoxDestroy, CrabMove, CrabBroken, CrabCollect, DolphinHit, DolphinDestroy,
    TortoiseOpen, TortoiseClose, TortoiseCollect, Progresscreate, Doubleprogresscreate, Progressdone, CloudDestroy,
    CloudMoving, RocketBoxDestroy, RocketBigFlyBegin, RocketSplit, RocketSmallFly, RocketSmallAttack, BottleEli1_01,
    BottleEli1_02, BottleEli1_03, BottleEli2_01, BottleEli2_02, BottleEli2_03, CoinAppear_01, CoinAppear_02,
    CoinAppear_03, NormalMatch_01, NormalMatch_02, NormalMatch_03, NormalMatch_04, NormalMatch_05,
    PearlscreateUnknownEnumName2117, PearlsflyUnknownEnumName2118, Pearlstrytips, CoinCollected_01, CoinCollected_02,
    CoinCollected_03, StepWarning, BalloonHit_01, BalloonHit_02, DecorationPutDown, ObstaclesEnd, QuarnStarLevelUp,
    BuildAreaUnlock, WoodboxColorfulEli1, WoodboxColorfulEli2_3, ExpAdd, BuildDecorationUnlock, Sailboatstart,
    Sailboatgoforward, Sailboatrushline, Chestopen, BonusTimeBegin, AddUpCoin, CoinBombHit, SoundUIGemFly,
    SoundUIKeyFly, DecorationRewardClick, UIClickBuilding, ParterreHit, ParterreDestroy, ParterreGrass1, ParterreGrass2,
    DivingHelmetOpen, DivingHelmetDestroy, WinStreakOpenBox, WinStreakCloseBox, WinStreakCreate, WinStreakFly,
    BonusMove1, BonusMove2, BonusMove3, CoinAppearSmall, CoinAppearBig, CoinCollectedSmall, CoinCollectedBig,
    CashAppear01, CashAppear02, CashAppear03, CashCollected01, CashCollected02, CashCollected03, CashAppearSmall,
    CashAppearBig, CashCollectedSmall, CashCollectedBig, CoinAppearMid, CoinCollectedMid, BoatLongWhistle,
    UiLevelbtnHit, UiLock, UiTaskClose, UiLivebarHit, UiTaskComplete, UiActivitypasscreateUnknownEnumName2180,
    UiFormulabuy, WalrusEli1, WalrusEli2, WalrusEli3, WalrusEli4, MagicRowFly, MagicRowHit, MagicCol, JewelryEli1,
    JewelryEli2, JewelryEli3, JewelryCollect, PopcornMachineClose, PopcornMachineHit, PopcornHit, PopcornDestroy,
    PopcornFly, VipCardPackageShow, VipCardFly, VipCardChange, VipCardCompleteShow, VipCardCollection, VipCardPutAway,
    NewCloud1Destroy, NewCloud2Destroy, ActivityNinjaDrop, ActivityNinjaFall, ActivityNinjaFly, ActivityNinjaHit,
    ActivityNinjaJump, ActivityNinjaSettle, ActivityNinjaStart, SushiCollect, SushiDestroy, ShopCashBreak, ShopCashShow,
    BarrelBomb1Destroy, BarrelBomb2Destroy, BarrelBomb3Destroy, BarrelBomb4Destroy, Puffer1Destroy, Puffer2Destroy,
    DigAllBroken, PearlsPearlGenerate001, DigFireWorks, PearlsPearlGenerate002, DigFly, SailBoatGenerate,
    SailBoatCollection, DigJump, KestrunKnock, DigPickaxe, ResortPassProgressGoUnknownEnumName2233, DigPickaxeLast,
    DigStage, ResortPassStageUp, ResortPassStagePositioning, TipOpen, ChestDrop, ChestShake, MotorBoatDrivein,
    MotorBoatDriveOut, MotorBoatIdle, CommonBuySuccess, CommonCancel, GameHallBarClick, Click2,
    CascadeEventProgressShow, CascadeEventElementShow, CascadeEventElementFly, CascadeEventElementCollection,
    CascadeEventProgressUp, CascadeEventProgressUpgrade, CascadeEventNextStageCreate, LevelRewardsShow,
    LevelWinTitleFlyOut, DigPickaxe_01, DigPickaxe_02, DigPickaxe_03, GenerateReward, KeyGenerate, KeyCollection,
    PearlsPearlGenerate003, PearlsPearlCollection001, PearlsPearlCollection002, PearlsPearlCollection003,
    PearlsPearlCollection004, PearlsPearlCollection005, TipOpen4Part, DivingHelmetOpen_01, DivingHelmetOpen_02,
    DivingHelmetOpen_03, DolphinDestroy_01, DolphinDestroy_02, DolphinDestroy_03, DolphinHit_01, DolphinHit_02,
    DolphinHit_03, PopcornDestroy_01, PopcornDestroy_02, PopcornDestroy_03, PopcornHit_01, PopcornHit_02, PopcornHit_03,
    PopcornFly_01, PopcornFly_01Dul, PopcornFly_03, PopcornSettle_01, PopcornSettle_02, PopcornSettle_03,
    PopcornMachineHit_01, PopcornMachineHit_02, PopcornMachineHit_03, ParterreHit_01, ParterreHit_02, ParterreHit_03,
    ParterreDestroy_01, ParterreDestroy_02, ParterreDestroy_03, ParterreGrass1_01, ParterreGrass1_02, ParterreGrass1_03,
    ParterreGrass2_01, ParterreGrass2_02, ParterreGrass2_03, TurtleCollect_01, TurtleCollect_01Dul, TurtleCollect_03,
    CarpetSpread_01, CarpetSpread_02, TileDestroy1_01, TileDestroy1_02, TileDestroy1_03, CarpetSpread_03,
    TileDestroy2_01, TileDestroy2_02, TileDestroy2_03, TwistingIceGet, TwistingIce_01, TwistingIce_02, TwistingIce_03,
    BuildingComplete_01, BuildingComplete_02, BuildingComplete_03, BalloonHit_03, BalloonHit_04, BalloonHit_05,
    BalloonHit_06, BalloonframeDestroy_01, BalloonframeDestroy_02, BalloonframeDestroy_03, SmallbombHit_01,
    SmallbombHit_02, SmallbombHit_03, SmallbombDestroy_01, SmallbombDestroy_02, SmallbombDestroy_03, BunnyBottom,
    DancingfeverPush, PearlscollectiongPush, SharkCageInternal_01, SharkCageInternal_02, SharkCageInternal_03,
    SharkCageCollect_01, SharkCageCollect_02, SharkCageCollect_03, SharkCageLock_01, SharkCageLock_02, SharkCageLock_03,
    SharkCageShell_01, SharkCageShell_02, SharkCageShell_03, TopmatchCupappear, TopmatchCupcollect, TopmatchInto,
    SuitcaseSingleClose, KestrunPush, DigtreasurePush, Skydash1Push, Skydash2Push, Skydash3Push, SailboatracingPush,
    StampAlbumDestroy_01, StampAlbumDestroy_02, StampAlbumDestroy_03, StampCollect_01, StampCollect_02, StampCollect_03,
    StampFly_01, StampFly_02, StampFly_03, StampDestroy_01, StampDestroy_02, StampDestroy_03, StampHit_01, StampHit_02,
    StampHit_03, VipCardGroupCele, IglooSnow_01, IglooSnow_02, IglooSnow_03, IglooDoorSnow_01, IglooDoorSnow_02,
    IglooDoorSnow_03, IglooDoorBroken_01, IglooDoorBroken_02, IglooDoorBroken_03, IglooBroken_01, IglooBroken_02,
    IglooBroken_03, PenguinCollection_01, PenguinCollection_02, PenguinCollection_03, BunnyBottom_01, BunnyBottom_02,
    BunnyBottom_03, VipMailOpen, VipAirPlane, VipMailShow, DancingFeverPointer, ResortPasssFinalChest,
    TeamCookingPopupOpen, DoublePointsPopupOpen, DoublePointsIconUpGrade, DoublePointsGearUpGrade,
    DoublePointsMaxGearUpGrade, SkyDashSprint, SkyDashRise, VipCardReward, VipCardProgress, DoublePointsGearreset,
    CleanVacuumEnd01, CleanVacuumOpen01, CleanVacuumRun01, CleanWindowSqueegee_01, CleanWindowSqueegee_02,
    CleanWindowSqueegee_03, CleanWindowSqueegee_04, CleanWindowSqueegee_05, CleanWindowSqueegee_06, CleanVoiceUhoh_01,
    CleanVoiceUhoh_02, CleanVoiceUhoh_03, CleanVoiceUhoh_04, CleanVoiceUhoh_05, CleanReachTarget, CleanComplete,
    ProgressbarProgress, ProgressFly, JellyFishCrush, JellyFishFly, JellyFishDestroy, HfFlyPushUnknownEnumName2433,
    HfStarPushUnknownEnumName2434, ResortpassPushUnknownEnumName2435, MoleHit1, MoleHit2, MoleHit3, MoleHide,
    MoleSandFalling, MoleSandThrow, Chainswingmul, Chainunlockmul, Chainbreakmul, CardCollectionPopupOpen,
    VipCardGemFly, VipCardGemHit, VipCardPackageHide, VipCardWildCardFly, VipCardWildCardClaim, VipCardWildCardExchange,
    VipCardGroupComplete, VipCardCollectionComplete, VipCardCollectionChestjump, VipCardCollectionReward,
    VipCardCollectionBadge, VipCardCollectionBadgeEquip, VipCardWildCardClick2tran, VipCardNewCardDispear,
    VipCardWildCardExchangePopShow,

    Checkin = 2464, CheckinDay7, BoosterFalling, PinballComboamazing, PinballCombocool, PinballCombogreat, GameStart,
    Rainbow2LightWave, RocketCoverDestroy, WoodboxClick, CoinClick, BottleClick, CabinetClick, CameraClick, CocoClick,
    RocketClick, CombatGenClick, SandwichClick, ParterreClick, TrunkChargeClick, LightBoxClick, WalrusClick, IglooClick,
    JewelryClick, DolphinClick, DivingHelmetClick, PopcornMachineClick, SmallBombClick, SharkCageLockClick,
    SharkCageShellClick, StampClick, JellyfishClick, MoleClick, Superrainbow1st, Superrainbow2nd, SuperrainbowLoop,
    MagicDoveAppear, MagicDoveHide, MagicDoveHit, MagichatHide, ChainSwingMulClick, LevelSuccessCharacterClapping,
    LevelSuccessCharacterIdle, LevelSuccessOut, LevelSuccessSlamPiggybank, LevelRewardsShowNoSkip, LevelRewardsShowSkip,
    PunchOpenMul, PunchDownMul, PunchSpinMul, PunchWarningMul, PunchDestroyMul, PunchRecoverMul, PunchCloseClick,
    PunchOpenClick, MagicDoveAppearClick, MagicDoveHideClick, MagicDovePoker, CabinetCloseClick, CabinetOpenClick,
    PinballCombounbelievable, PinballCombowonderful, PinballMarblestachel1, PinballMarblestachel2,
    PinballMarblestachel3, DigFlytobox, BuildingComplete, CoinPusherExplainBlockers, CoinPusherExplainMain,
    CoinPusherTransition, MoreClick, Propfly1, RewardView, Boosterboxclose, Extarmoves, Progressreturn, AreaComplete,
    UfoquestCowDown, UfoquestRescueAppear, AreaUnlock, StarLevelUpChest, Unlock, Endless3move, Endless6move,
    Supercolorballbooster, Remainingmovesreminder, CombatGenClick2,

    UIClick20001 = 20001, UIPropSelect20002, UIPopup20003,

    UILevelAddMoves30001 = 30001, ChargeReady30002, ChargeShot30003, Reward30004,

    CoinPusherBomb = 40003, CoinPusherBombLand, CoinPusherBombFuse, CoinPusherPackageLand, CoinPusherCoinLand = 40008,
    CoinPusherMountain = 40017,

    PinballBlockbreaking1 = 40030, PinballBlockbreaking2, PinballBlockbreaking3, PinballBomb, PinballCombo,
    PinballComboadd, PinballLevelswitch, PinballLuckyshoot, PinballMarbledestroy, PinballMarblerebound, PinballNewstage,
    PinballRow, PinballShoot, PinballStagecompleted, PinballSupermarble);
// clang-format on

/// The sound of a flight of coins, cash or cups.
struct FlightSound {
    // One of the numbers of Id, held as int, since the random pick comes as one. It is drawn when
    // the function is called, so whoever plays it for each thing of a flight repeats the same one
    // of the three; only another call may give another.
    int Sound;
    // False for fewer than 10 coins or 15 cash, and for cups whatever their count. True goes with
    // the small, mid and big sounds: played for each thing, the one for 50 coins would start 50
    // times.
    bool Once;  ///< for the whole flight, not for each thing that flies
};
// Below 10 coins, zero included, this is CoinAppear_01, _02 or _03 with Once false. From 10 it is
// CoinAppearSmall, from 20 CoinAppearMid and from 100 CoinAppearBig, with Once true. So 9 coins
// may give 2110 and false, while 25 give CoinAppearMid and true. The names CoinAppear and
// LotsCoinAppear are sounds of their own, which this does not give.
FlightSound GetCoinAppear(int pCount);
// Has the same steps as coins that appear, at 10, 20 and 100. For few coins the pick is drawn on
// its own, so coins that appeared with the third sound may be collected with the first.
FlightSound GetCoinCollected(int pCount);
// Cash has two steps, not three: below 15 one of 2162 to 2164, from 15 CashAppearSmall and from
// 500 CashAppearBig. The count has to be an int: a bool goes to the overload below, which returns
// a bare number, and a long or a float fits both equally well, so such a call does not compile.
FlightSound GetCashAppear(int pCount);
// Steps at 15 and 500 as for cash that appears, with 2165 to 2167 for the single sounds. The steps
// of coins do not carry over: 12 cash still sound one by one, where 12 coins get one sound for
// all.
FlightSound GetCashCollected(int pCount);
// The count changes nothing here, but it gives the function the same signature as those for coins
// and cash, so one type of function pointer fits all six.
FlightSound GetCupAppear(int pCount);
// Once stays false for a large count too, so ten cups are to sound ten times, where ten coins get
// a single sound.
FlightSound GetCupCollected(int pCount);

// Sounds of a single thing.
int GetRandomCoinAppear();
// Draws 2120, 2121 or 2122 anew at each call, whatever the number of coins. Whoever plays a sound
// for each coin and wants them to vary calls this for each one, instead of keeping one
// FlightSound.
int GetRandomCoinCollected();
// Gives the same three numbers as GetCashAppear does for a count below 15, without Once.
int GetRandomCashAppear();
// Draws from 2165 to 2167. CashCollected01 has to stay directly before CashCollected02 and
// CashCollected03, or the pick runs into sounds of another kind.
int GetRandomCashCollected();
// Here the caller decides what is big, not the threshold of 500, and the three single sounds are
// not used. The argument must be a real bool: GetCashAppear(true) comes here and gives
// CashAppearBig, but GetCashAppear(1) goes to the overload with a count and gives one of the
// three.
inline int GetCashAppear(bool pIsBig) {
    return pIsBig ? CashAppearBig : CashAppearSmall;
}
// A comparison is a bool, so GetCashCollected(count >= 500) comes here and gives a bare number,
// while GetCashCollected(count) gives a FlightSound. The two results do not convert into each
// other, so a mixed-up call shows as soon as its result is stored in the other type.
inline int GetCashCollected(bool pIsBig) {
    return pIsBig ? CashCollectedBig : CashCollectedSmall;
}
// Told from the overload with a count by its empty parameter list alone: GetCupAppear() gives the
// bare number, GetCupAppear(1) the same number in a FlightSound with Once false.
inline int GetCupAppear() {
    return TopmatchCupappear;
}
// Names its sound separately from GetCupCollected(int), so the two have to be changed together;
// otherwise a single cup sounds different from a flight of cups.
inline int GetCupCollected() {
    return TopmatchCupcollect;
}

}  // namespace Sound
}  // namespace Tolvar
