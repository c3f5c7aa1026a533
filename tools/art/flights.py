"""How rewards fly to where they are counted: the settings of each flight, and what flies."""

from effects import effect, flash, sparks
from output import data, template
from style import *

SWELL = [[0, 0], [0.6, 1.2], [1, 1]]
# So many things fly for so much of a reward; up to five as many as it is.
COUNTS = [
    {"From": low, "To": high, "NewCount": count}
    for low, high, count in [(6, 19, 6), (20, 99, 8), (100, 499, 11), (500, 10**9, 14)]
]
USUAL = {
    "OrderInLayer": 4960,  # above the bars, below popups
    "UseCountModifier": True,
    "CountModifiers": COUNTS,
    "GenerateIntervalTime": 0.05,
    "RandomGenerateRadius": 0.9,
    "IsOpenGenerateScaleAnim": True,
    "GenerateScaleAnimTime": 0.2,
    "GenerateAnimScaleCurve": SWELL,
    "DelayFlyTime": 0.2,
    "FlyTime": 0.6,
    "FlyAnimMoveCurve": [[0, 0, 0], [1, 1, 2]],
    "FlyAnimScaleCurve": [[0, 1], [0.6, 1.15], [1, 0.6]],
    "CtrlPoint": {"pos": [-1, 4.5], "ratio": [0.1, 0.1]},
    "CirculationItemTrailingEffectAddress": "template_effectui_cointrail",
    "TextStartPosModify": [0, 1.2, 0],
    "TextFontSize": 0.85,
    "TextMatAddress": "title",
    "playVibrateTimeType": "OnlyOnFirstArrived",
}
# One thing that is larger.
SINGLE = {
    "RandomGenerateRadius": 0,
    "GenerateIntervalTime": 0.1,
    "FlyAnimScaleCurve": [[0, 1.3], [0.5, 1.6], [1, 0.7]],
}
COINS = {
    "ItemType": "FrameAnim",
    "FrameAnimTime": 0.6,
    "FrameAnimAtlasPackages": [
        {"FrameAnimType": "Coin", "FrameSpritesAddress": [f"sprite_elicell_coin_0{i}" for i in range(1, 10)]}
    ],
}
NODE = SINGLE | {"ItemType": "FlyNode", "UseTextAnim": False, "CirculationItemTrailingEffectAddress": ""}

# What flies in each, and what is different.
FLIGHTS = {
    "gold": {
        "LevelSuccess_CollectCoin": COINS,
        "GoldFlyReward": {},
        "LevelRewardGoldInHall": COINS,
        "LevelRewardGoldInLevel": COINS,
        "TestFlyReward": {},
        "StarProcessReward": {},
        "BuildingRestoration": {},
        "VisitorSpending": {"UseTextAnim": False},
        "DoublePoints": {"ItemType": "SpriteWithText"},
    },
    "money": {
        "LevelRewardCashInHall": {},
        "LevelRewardCashInLevel": {},
        "BuildRewardCash": {},
        "PopWndRewardCash": {},
        "FormulaGoodsBuy": {},
        "VisitorFormula": SINGLE | {"UseTextAnim": False},
    },
    "star": {
        "LevelRewardKeyInHall": {},
        "LevelRewardDiamondInHall": {},
        "LevelSuccess_CollectCup": {},
        "LevelSuccess_CollectCupInLevel": {},
        "CardSplinter": {},
        "AvatarFlyReward": SINGLE,
        "PVPActiveFly": {},
        "PVP15ActiveFly": {},
        "PassFlyReward": {},
        "GoldenJourney": {},
        "GoldenMermaid": {},
        "GoldenUpid": {},
        "GoldenBathtub": {},
        "FivePersonCompetitionNote": {},
        "SkyDash": {},
        "TeamWork": {},
        "HFTurnOver": {},
        "HFBannerRedStar": {},
        "HFBannerFlyerStar": {},
        "HFBannerNormalRedStar": {},
        "HFBannerNormalFlyerStar": {},
        "FriendsCollaborationConsumables": {},
        "PinBallConsumables": {},
        "DigSkeleton": SINGLE,
        "DigChest": SINGLE,
    },
    "heart": {
        "HeartFlyReward": {
            "RandomGenerateRadius": 0.5,
            "GenerateIntervalTime": 0.12,
            "TextStartPosModify": [0, -1.6, 0],  # coins may fly at the same time
        }
    },
    "rocket": dict.fromkeys(["BlastFlyReward", "AliveRocketFlyReward", "LimtTimeBlastFlyReward"], SINGLE),
    "bomb": dict.fromkeys(
        ["AliveBoomFlyReward", "TicketFlyReward", "MovesTicketFlyReward", "LimtTimeTicketFlyReward"], SINGLE
    ),
    "rainbow": dict.fromkeys(["DiscoFlyReward", "AliveDiscoFlyReward", "LimtTimeDiscoFlyReward"], SINGLE),
    "box": dict.fromkeys(["FlyerFlyReward", "LimtTimeFlyerFlyReward", "LimtTimeDoubleReward"], SINGLE),
    "hammer": dict.fromkeys(["HammerFlyReward", "LimtTimeHammerFlyReward", "DigGetHummer"], SINGLE),
    "hat": dict.fromkeys(["HatFlyReward", "LimtTimeHatFlyReward"], SINGLE),
    "dice": dict.fromkeys(["DiceFlyReward", "LimtTimeDiceFlyReward"], SINGLE),
    "magicrow": {"MagicRowFlyReward": SINGLE},
    "magiccol": {"MagicColFlyReward": SINGLE},
    "": dict.fromkeys(["UnLimitHeartFlyReward", "AvatarFlyRewardPass"], NODE),
}
FLOAT = {
    "AnimTime": 0.9,
    "MoveDistance": 1.2,
    "AnimScaleCurve": [[0, 0.5], [0.15, 1.25], [0.3, 1]],
    "AnimMoveCurve": [[0, 0, 1.6], [1, 1, 0]],
    "AnimAlphaCurve": [[0, 1], [0.65, 1], [1, 0]],
}
TEXTS = [
    "Default",
    "Cash",
    "Step2CashInLevelSuccess",
    "StarProcessRewardText",
    "CardSplinter",
    "PVP15ActiveFly",
    "PassFlyReward",
    "DoubleItemFlyReward",
]


def make():
    data(
        "RewardAnimsConfig",
        {
            "RewardItemTemplateAddress": "template_reward_sprite",
            "RewardItemFloatingTextTemplateAddress": "template_reward_floatingtext",
            "RewardItemImageWithTextTemplateAddress": "template_reward_spritetext",
            "FlyDatas": [
                USUAL | {"AnimType": name, "SpriteAddress": f"sprite_item_{what}" if what else ""} | other
                for what, flights in FLIGHTS.items()
                for name, other in flights.items()
            ],
            "FloatingTextDatas": [FLOAT | {"AnimType": name} for name in TEXTS],
        },
    )
    template("effects/template_effectui_flynodego", rect={"size": [100, 100]})
    for name, color in {"red": RED, "bule": BLUE, "purple": PURPLE, "yellow": YELLOW}.items():
        effect(f"template_effectui_{name}crystalhit", flash(light(color), 1.8), sparks(light(color), 10))
