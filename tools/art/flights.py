"""How rewards fly to where they are counted: the settings of each flight, and what flies."""

from effects import effect, flash, sparks
from interface import money
from output import animation, data, moves_by, picture, template
from style import *
from windows.parts import counter, image, label, place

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
        "DoublePoints": {"ItemType": "SpriteWithText", "GenerateItemEffectAddress": "template_effectui_sparkle"},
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
TEXTS = {
    "Default": {},
    "Cash": {},
    # Away from the number of moves above it, and from the next one, which comes soon.
    "Step2CashInLevelSuccess": {"AnimTime": 0.6, "MoveDistance": -2.4, "AnimMoveCurve": [[0, 0], [1, 1]]},
    "StarProcessRewardText": {},
    "CardSplinter": {},
    "PVP15ActiveFly": {},
    "PassFlyReward": {},
    "DoubleItemFlyReward": {},
}


# ---- What a won level has brought


def chest():
    """An open chest, full of money for the island."""
    heap = "".join(
        moved(x, y, turned(turn, scaled(0.95, *money())))
        for x, y, turn in [
            (14, 22, -62),
            (174, 22, 62),
            (52, -6, -80),
            (136, -6, 80),
            (30, 56, -28),
            (158, 56, 28),
            (94, 4, 90),
            (94, 62, 4),
        ]
    )
    front = box(24, 148, 272, 128, 18)
    return (
        body("M24 150C10 20 310 20 296 150Z", dark(WOOD, 0.35), 7),
        stroke("M44 138C40 46 280 46 276 138", dark(WOOD, 0.55), 10, 0.6),
        heap,
        body(front, WOOD, 7),
        flat(box(34, 156, 252, 26, 10), WHITE, 0.18),
        body(box(24, 148, 40, 128, 12) + box(256, 148, 40, 128, 12), YELLOW, 4),
        body(box(128, 138, 64, 70, 14), YELLOW, 5),
        flat(circle(160, 166, 11) + "M154 168L166 168L170 192H150Z", dark(YELLOW, 0.6)),
    )


def moving(name, parts, size, clips):
    """Something of the interface that moves: a template with a picture "part" and its clips."""
    animation(name, {clip: {"length": length, "nodes": {"part": nodes}} for clip, (length, nodes) in clips.items()})
    data(
        f"templates/celebrate/template_{name}",
        place("", image("part", parts, size=size), size=size, Skeleton=moves_by(name)),
    )


SWAY = {"scaleX": [[0, 1], [0.8, 1.03], [1.6, 1]], "scaleY": [[0, 1], [0.8, 0.97], [1.6, 1]]}
GONE = {"scale": [[0, 1], [0.08, 1.1], [0.25, 0]]}


def level_reward():
    picture("celebrate/sprite_reward_chest", *chest(), size=(320, 286))
    picture("celebrate/sprite_reward_halo", glow(256, 256, 254, "#ffe9a0", 0.9), size=(512, 512))
    picture("celebrate/sprite_reward_tag", body(star(64, 64, 60, 44), PINK, 5), size=(128, 128))
    jump = {"scale": [[0, 0], [0.2, 1.2], [0.35, 0.94], [0.5, 1]], "y": [[0, -80], [0.2, 50], [0.35, 0]]}
    moving(
        "rewardchest",
        "celebrate/sprite_reward_chest",
        (360, 322),
        {"appear": (0.5, jump), "idle": (1.6, SWAY), "disappear": (0.25, GONE)},
    )
    piles = {}
    for size in (1, 2, 3):
        look = {"sprite": [[0, f"pictures/ui/sprite_ui_cash{size}.svg"]]}
        for clip, length, nodes in [
            ("appear", 0.4, {"scale": [[0, 0], [0.2, 1.25], [0.4, 1]]}),
            ("idle", 1.6, SWAY),
            ("disappear", 0.25, GONE),
        ]:
            piles[f"lv{size}_{clip}"] = (length, nodes | look)
    moving("rewardcoins", "ui/sprite_ui_cash1", (170, 170), piles)
    for name, color in {"rewardlight": SHINE, "rewardlight_topmatch": "#e3c8ff"}.items():
        moving(
            f"effecteli_{name}",
            "celebrate/sprite_reward_halo",
            (520, 520),
            {"shine": (2, {"scale": [[0, 0.92], [1, 1.06], [2, 0.92]]})},
        )
    for name, size, y, text in [("main", 360, -214, 104), ("sub", 170, -112, 72)]:
        template(
            f"celebrate/template_ui_reward{name}",
            place("Tra_LightEffectNode"),
            place("skeletal_root"),
            image("icon", "items/sprite_item_gold", size=(size, size)),
            label("cnt", "0", text, box=(360, text * 1.5), y=y),
            rect={"size": [size, size]},
        )
    data(
        "templates/celebrate/template_levelsuccess_coinstack",
        place(
            "",
            place(
                "node",
                image("img", "ui/sprite_ui_cash3", size=(240, 240)),
                label("txt", "0", 96, box=(300, 120), y=-120),
            ),
        ),
    )
    data("templates/celebrate/template_levelsuccess_coincounter", counter("", "gold", "0"))
    template(
        "celebrate/template_ui_rewardtag",
        image("icon", "celebrate/sprite_reward_tag", size=(110, 110)),
        label("txt", "x2", 50, box=(110, 70)),
        rect={"size": [110, 110]},
    )


def make():
    level_reward()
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
            "FloatingTextDatas": [FLOAT | {"AnimType": name} | own for name, own in TEXTS.items()],
        },
    )
    template("effects/template_effectui_flynodego", rect={"size": [100, 100]})
    for name, color in {"red": RED, "bule": BLUE, "purple": PURPLE, "yellow": YELLOW}.items():
        effect(f"template_effectui_{name}crystalhit", flash(light(color), 1.8), sparks(light(color), 10))
