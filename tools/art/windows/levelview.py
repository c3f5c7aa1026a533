"""The level's screen."""

from windows.parts import add, canvas, counter, goal, image, label, place, safe, window


def steps(kind, text):
    """The moves of a level that is so hard."""
    return place(
        f"step_{kind}",
        image("Img_Plate", f"ui/sprite_ui_steps_{kind}", sliced=True, size=(230, 190)),
        label(text, "20", 84, box=(190, 100), y=-16),
        size=(230, 190),
        active=kind == "normal",
    )


def booster(number, item):
    icon = image("Img_Magic", f"items/sprite_item_{item}", size=(106, 106), y=10)
    count = image(
        "Img_Count", "ui/sprite_ui_badge", label("Txt_Count", "3", 32, box=(50, 44)), size=(58, 58), x=50, y=-44
    )
    return image(
        f"Btn_Magic{number}",
        "ui/sprite_ui_round_blue",
        place("Item", icon, count, add(64, x=50, y=-44, active=False), size=(150, 150)),
        touch=True,
        size=(150, 150),
        Button={"pressedScale": 0.94},
    )


def praise(number, color, depth, order):
    """One layer of a text that looks solid."""
    return place(
        f"Tra_imgwelldone{number}",
        label("Txt_Name", "Well done!", 150, color, box=(1000, 220), y=-depth),
        size=(1000, 220),
        y=300,
        active=False,
        **canvas(order),
    )


def bar(name, *children, size, x):
    """A part of the bar at the top; it grows from its middle."""
    return place(name, *children, at="top", size=size, x=x, y=-122, pivot=(0.5, 0.5))


GOALS = place(
    "HorGrp_Goals",
    *(goal(i) for i in range(1, 5)),
    at="fill",
    LayoutGroup={"direction": "horizontal", "align": [0.5, 0.5], "spacing": [8, 0]},
)
COUNTS = [
    steps("normal", "Text_Steps"),
    steps("hard", "Text_StepsHard"),
    steps("superhard", "Text_StepsSuperHard"),
    label("Txt_Moves", "Moves", 40, box=(190, 50), y=58),
    image("Img_Few", "ui/sprite_ui_steps_few", sliced=True, size=(248, 208), active=False),
    place("Tra_Out", y=-135),  # where moves that are left come out, so that their number stays to be read
]
TOP = safe(
    "Cav_top",
    image("Img_Bar", "ui/sprite_ui_panel", sliced=True, size=(980, 700), y=440, at="top"),  # also behind a notch
    image("Img_Goals", "ui/sprite_ui_inset", sliced=True, size=(600, 196), x=130, y=-24, at="top"),
    bar("Steps", *COUNTS, size=(230, 190), x=-310),
    bar("Goals", GOALS, size=(580, 180), x=130),
    **canvas(2010),
)
BOOSTERS = place(
    "MagicGroup",
    booster(1, "hammer"),
    booster(2, "box"),
    booster(3, "dice"),
    at="bottom",
    size=(700, 210),
    LayoutGroup={"direction": "horizontal", "align": [0.5, 0.5], "spacing": [44, 0]},
)
SETTING = place(
    "Btn_Setting",
    image(
        "Img_Round",
        "ui/sprite_ui_round_blue",
        image("Img_Icon", "ui/sprite_ui_icon_setting", size=(86, 86), y=4),
        size=(120, 120),
    ),
    at="bottomleft",
    size=(160, 210),
    TouchArea={},
    Button={"pressedScale": 0.92, "target": "Tra_Bottom/Btn_Setting/Img_Round"},
)
SUCCESS = place(
    "Tra_Success",
    label("txtprocoin", "", 96, box=(300, 120), y=-850, **canvas(2021)),
    place("coinend2", y=-690),
    at="fill",
    **canvas(2020),
)
# It lies on the window with the reward, and the whole screen is its button.
CONTINUE = image(
    "Img_Button",
    "ui/sprite_ui_button_green",
    label("txt", "Continue", 60, box=(420, 110), y=6),
    sliced=True,
    size=(520, 160),
    y=-660,
)
WINDOW = window(
    TOP,
    safe("Tra_Bottom", BOOSTERS, SETTING),
    image(
        "Cav_mask", "ui/sprite_ui_white", at="fill", fields={"color": "#182462b0", "enabled": False}, **canvas(2005)
    ),
    SUCCESS,
    *(
        praise(*layer)
        for layer in [
            ("", "#ffe27a", 0, 2025),
            ("1", "#f7a928", 5, 2024),
            ("3", "#d97a1c", 10, 2023),
            ("2", "#a3501a", 15, 2022),
        ]
    ),
    counter("TopCoin", "gold", "0", at="topright", x=-30, y=-280, active=False, **canvas(2015)),
    place(
        "Btn_skipSuccess",
        label("txt", "Tap to skip", 50, box=(600, 90), y=628),
        at="fill",
        TouchArea={},
        Button={},
        active=False,
        **canvas(2030),
    ),
    place(
        "Btn_continue",
        CONTINUE,
        at="fill",
        TouchArea={},
        Button={},
        active=False,
        **canvas(2031),
    ),
)
