"""What a won level has brought: a chest in its light, and below it the coins and the items."""

from output import moves_by
from windows.parts import BENT, backdrop, image, label, place, shade, window

SWELL = [[0, 0.2], [0.5, 1.15], [1, 1]]
APPEAR = [[0, 0], [0.4, 1], [1, 1]]
COUNTS = {"Duration_CountTextAnim": 0.7, "CountTextCurve": [[0, 0, 0], [1, 1, 0]]}
TEXTS = {"LevelTypeTextMatConfig": ["title"] * 3, "LevelTypeTextBeHitMatConfig": ["bonus"] * 3}
# A multiplier comes down from above and stays at the upper corner.
TAG = {
    "BeginPosOffset": [0, 420],
    "CtrlPosOffset": [160, 300],
    "EndPosOffset": [72, 56],
    "Delay": 0.9,
    "Duration": 0.4,
    "ScaleCurve": [[0, 2], [1, 1]],
    "AlphaCurve": [[0, 0], [0.3, 1], [1, 1]],
}


def item(delay):
    return {
        "Delay_Show": delay,
        "Duration_Show": 0.35,
        "ScaleCurve_Show": SWELL,
        "AlphaCurve_Show": APPEAR,
        "Duration_BeHit": 0.3,
        "ScaleCurve_BeHit": [[0, 1], [0.35, 1.3], [1, 1]],
        "Delay_CountTextAnim": delay,
        "TagConfigs": [TAG, TAG | {"EndPosOffset": [-72, 56], "Delay": 1.2}],
        "DelayChangeTextMatTime": 1.3 - delay,
        "IconSize": [150, 150],
        "DelayPlayEffectTime": -1,
    } | COUNTS | TEXTS


REWARD = {
    "SkeletalTemplatePath": "template_rewardchest",
    "AppearAnimName": "appear",
    "IdleAnimName": "idle",
    "DisappearAnimName": "disappear",
    "LightTemplatePath": "template_effecteli_rewardlight",
}
WINDOW = window(
    backdrop("beach"),  # the level's own has gone by then
    shade(),
    image("Img_Halo", "celebrate/sprite_reward_halo", size=(1700, 1700), y=180, fields={"color": "#ffffffb0"}),
    image("Img_Rays", "ui/sprite_ui_rays", size=(2000, 2000), y=180),
    place(
        "Tra_Mara",
        place(
            "Img_Mara",
            image("Img_Body", "roles/mara_body", size=(420, 330), y=-184),
            image("Img_Head", "roles/mara_portrait", size=(400, 370), y=-20, angles=[0, 0, -10]),
            size=(400, 370),
            pivot=(0.5, 0),
        ),
        at="bottomleft",
        size=(400, 370),
        x=-76,
        y=-130,
        active=False,
        Skeleton=moves_by("guest", "hop", loop=False),
    ),
    place(
        "Tra_Anim",
        image(
            "Img_Title",
            "ui/sprite_ui_ribbon",
            label("Txt_Title", "Level", 60, box=(500, 90), y=17, TextCurvedTextEffect=BENT),
            sliced=True,
            size=(760, 136),
            y=490,
        ),
        place("Tra_Main", y=190),
        place("Tra_Sub", y=-240),
        label("Txt_Events", "", 46, box=(800, 170), y=-487),
    ),
    effect={},  # the compiled side moves it
    CanvasGroup={},
    LevelRewardView={
        "MainRewardItemTemplateAddress": "template_ui_rewardmain",
        "SubRewardItemTemplateAddress": "template_ui_rewardsub",
        "RewardItemTagTemplateAddress": "template_ui_rewardtag",
        "RectMain": "Tra_Anim/Tra_Main",
        "RectSub": "Tra_Anim/Tra_Sub",
        "MainReward": REWARD,
        "MainRewardInTopLevels": REWARD | {"LightTemplatePath": "template_effecteli_rewardlight_topmatch"},
        "MainRewardConfig": item(0) | {"DelayPlayEffectTime": 0.2},
        "LayoutConfigs": [
            {"Scale": 1, "IntervalDistance": 0},
            {"Scale": 1, "IntervalDistance": 300},
            {"Scale": 0.95, "IntervalDistance": 270},
            {"Scale": 0.85, "IntervalDistance": 230},
        ],
        "SubRewardConfigs": [item(0.35), item(0.5), item(0.65), item(0.8)],
        "CoinSkeletalTemplatePath": "template_rewardcoins",
        "CoinSkeletalLv1CountThreshold": 20,
        "CoinSkeletalLv2CountThreshold": 60,
        "Guest": "Tra_Mara",
        "CheerTemplateAddress": "template_effectui_confetti",
    },
)
