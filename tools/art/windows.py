"""The templates of windows. Scripts find what they fill and listen to by the names here: Btn_ is a button, Txt_ a
label, Img_ a picture, Tra_ a mere place, Cav_ a canvas whose order can be changed."""

from output import data, node
from style import CREAM, WHITE

BROWN = "#6b4226"
# Where a rectangle is held in that of its parent; its own point there is its pivot.
HOLDS = {
    "center": (0.5, 0.5),
    "top": (0.5, 1),
    "bottom": (0.5, 0),
    "left": (0, 0.5),
    "right": (1, 0.5),
    "topleft": (0, 1),
    "topright": (1, 1),
    "bottomleft": (0, 0),
    "bottomright": (1, 0),
}


def place(name, *children, at="center", size=(100, 100), x=0, y=0, **members):
    """An object of the interface. "fill" covers its parent, "top-wide" and "bottom-wide" its whole width; the size is
    then what is added."""
    if at == "fill":
        rect = {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [0, 0]}
    elif at.endswith("-wide"):
        hold = HOLDS[at[:-5]][1]
        rect = {
            "anchorMin": [0, hold],
            "anchorMax": [1, hold],
            "pivot": [0.5, hold],
            "size": [0, size[1]],
            "position": [x, y],
        }
    else:
        hold = list(HOLDS[at])
        rect = {"anchorMin": hold, "anchorMax": hold, "pivot": hold, "size": list(size), "position": [x, y]}
    return node(name, *children, rect=rect, **members)


def image(name, picture, *children, sliced=False, touch=False, fields=None, **layout):
    look = (
        {"picture": f"pictures/{picture}.svg", "raycastTarget": touch}
        | ({"type": "sliced"} if sliced else {})
        | (fields or {})
    )
    return place(name, *children, Picture=look, **layout)


def label(name, text, size=44, color=WHITE, outline=True, align="center", box=(400, 80), **layout):
    style = {"size": size, "color": color, "horizontal": align, "autoSize": True, "minSize": size * 0.5}
    look = {"text": text, "style": style, "raycastTarget": False} | (
        {"material": "fonts/title.json"} if outline else {}
    )
    return place(name, Label=look, size=box, **layout)


def button(name, text, color="green", size=(420, 138), text_size=54, children=(), **layout):
    return image(
        name,
        f"ui/sprite_ui_button_{color}",
        label("Txt_Name", text, text_size, box=(size[0] - 60, size[1] - 40), y=6),
        *children,
        sliced=True,
        touch=True,
        size=size,
        Button={"pressedScale": 0.94},
        **layout,
    )


def round_button(name, icon, color="blue", size=112, **layout):
    return image(
        name,
        f"ui/sprite_ui_round_{color}",
        image("Img_Icon", f"ui/sprite_ui_icon_{icon}", size=(size * 0.72,) * 2, y=size * 0.03),
        touch=True,
        size=(size, size),
        Button={"pressedScale": 0.92},
        **layout,
    )


def canvas(order):
    return {"Canvas": {"overrideSorting": True, "order": order}}


def window(name, *children, **members):
    data(f"templates/ui/template_ui_{name}", place("", *children, at="fill", **members))


def shade():
    """Darkens what is behind a window, and takes its touches."""
    return image("Img_Shade", "ui/sprite_ui_white", at="fill", touch=True, fields={"color": "#1c1a33b0"})


def panel(title, *children, size=(880, 1000), close=True):
    """A window's middle, which Lua may move and scale to open it."""
    top = size[1] / 2
    extra = [round_button("Btn_Close", "close", "red", 104, x=size[0] / 2 - 30, y=top - 34)] if close else []
    return place(
        "Tra_Anim",
        image("Img_Panel", "ui/sprite_ui_panel", sliced=True, touch=True, size=size),
        image(
            "Img_Title",
            "ui/sprite_ui_ribbon",
            label("Txt_Title", title, 60, box=(500, 90), y=10),
            sliced=True,
            size=(760, 136),
            y=top - 4,
        ),
        *children,
        *extra,
        size=size,
        CanvasGroup={},
    )


def counter(name, icon, text, plus=False, **layout):
    """How much of something there is: Img_Icon, Txt_Count, and a button to get more."""
    extra = [round_button("Btn_Add", "plus", "green", 60, at="right", x=12)] if plus else []
    return image(
        name,
        "ui/sprite_ui_plate",
        image("Img_Icon", f"items/sprite_item_{icon}", size=(92, 92), at="left", x=-28),
        label("Txt_Count", text, 42, box=(150, 64), x=16),
        *extra,
        sliced=True,
        size=(250, 76),
        **layout,
    )


# ---- The level


def goal(number):
    return place(
        f"Tra_Goal{number}",
        image("Img_Goal", "goals/sprite_ui_goal_normal1", size=(108, 108), y=18),
        label("Txt_GoalCount", "10", 42, box=(110, 54), y=-46),
        image(
            f"Img_GoalCheck{number}",
            "ui/sprite_ui_check",
            size=(64, 64),
            x=28,
            y=-34,
            active=False,
            LevelGoalCompleteCheckAnim={"Duration": 0.4, "ScaleCurve": [[0, 0.2], [0.5, 1.6], [1, 1]]},
            **canvas(2011),
        ),
        size=(122, 150),
    )


def steps(kind, text):
    """The moves of a level that is so hard."""
    plate = "ui/sprite_ui_plate" + ("" if kind == "normal" else f"_{kind}")
    return place(
        f"step_{kind}",
        image("Img_Plate", plate, sliced=True, size=(230, 190)),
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
        place("Item", icon, count, size=(150, 150)),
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


def level():
    goals = place(
        "Goals",
        place(
            "HorGrp_Goals",
            *(goal(i) for i in range(1, 5)),
            at="fill",
            LayoutGroup={"direction": "horizontal", "align": [0.5, 0.5], "spacing": [6, 0]},
        ),
        size=(540, 160),
        x=130,
        y=4,
    )
    counts = place(
        "Steps",
        steps("normal", "Text_Steps"),
        steps("hard", "Text_StepsHard"),
        steps("superhard", "Text_StepsSuperHard"),
        label("Txt_Moves", "Moves", 36, box=(190, 46), y=58),
        size=(200, 180),
        x=-300,
        y=4,
    )
    top = place(
        "Cav_top",
        image("Img_Bar", "ui/sprite_ui_panel", sliced=True, size=(980, 300), y=40, at="top"),
        image("Img_Goals", "ui/sprite_ui_inset", sliced=True, size=(580, 180), x=130, y=4),
        counts,
        goals,
        at="top",
        size=(1000, 250),
        **canvas(2010),
    )
    boosters = place(
        "MagicGroup",
        booster(1, "hammer"),
        booster(2, "box"),
        booster(3, "dice"),
        at="fill",
        LayoutGroup={"direction": "horizontal", "align": [0.5, 0.5], "spacing": [44, 0]},
    )
    success = place(
        "Tra_Success",
        label("txtprocoin", "", 96, box=(300, 120), y=-850, **canvas(2021)),
        place("coinend2", y=-690),
        at="fill",
        **canvas(2020),
    )
    window(
        "levelview",
        top,
        place("Tra_Bottom", boosters, at="bottom", size=(700, 210)),
        place(
            "Btn_Setting",
            image(
                "Img_Round",
                "ui/sprite_ui_round_blue",
                image("Img_Icon", "ui/sprite_ui_icon_setting", size=(80, 80), y=4),
                size=(112, 112),
                touch=True,
            ),
            at="bottomleft",
            size=(160, 210),
            Button={"pressedScale": 0.92, "target": "Btn_Setting/Img_Round"},
        ),
        image(
            "Cav_mask", "ui/sprite_ui_white", at="fill", fields={"color": "#1c1a33b0", "enabled": False}, **canvas(2005)
        ),
        success,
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
            label("txt", "Tap to skip", 50, box=(600, 90), at="top", y=-296),
            at="fill",
            TouchArea={},
            Button={},
            active=False,
            **canvas(2030),
        ),
        place(
            "Btn_continue",
            label("txt", "Tap to continue", 50, box=(600, 90), at="bottom", y=240),
            at="fill",
            TouchArea={},
            Button={},
            active=False,
            **canvas(2031),
        ),
    )


# ---- Around it


def backdrop(name):
    return image("Img_Scene", f"scenery/sprite_scene_{name}", at="fill", touch=True, fields={"cover": True})


def garden():
    """The garden with what moves in it."""

    def moving(name, picture, **layout):
        return image(name, picture, **layout, Skeleton={"clips": "animations/garden.json", "play": name})

    scene = backdrop("garden")
    scene["children"] = [
        moving("Img_Cloud", "ui/sprite_scene_cloud", size=(240, 130), y=640),
        moving("Img_Boat2", "ui/sprite_scene_boat", size=(56, 64), x=-90, y=200),
        moving("Img_Boat1", "ui/sprite_scene_boat", size=(126, 144), x=-330, y=110),
        moving("Img_Butterfly", "cells/sprite_elicell_fly", size=(70, 70), x=-260, y=-330),
    ]
    return scene


def progress(**layout):
    fill = image("Img_Fill", "ui/sprite_ui_barfill", sliced=True, fields={"color": WHITE})
    fill["rect"] = {"anchorMin": [0, 0], "anchorMax": [0.5, 1], "size": [-8, -8]}
    return image(
        "Sld_Progress",
        "ui/sprite_ui_bar",
        fill,
        sliced=True,
        size=(720, 44),
        Slider={"fill": "Sld_Progress/Img_Fill", "value": 0.5, "interactable": False},
        **layout,
    )


def switch(name, icon, text, y):
    return place(
        name,
        image("Img_Row", "ui/sprite_ui_inset", sliced=True, size=(700, 124)),
        round_button("Btn_Switch", icon, "green", 96, at="right", x=-24),
        label("Txt_Name", text, 48, BROWN, False, "left", (460, 80), at="left", x=40),
        size=(700, 124),
        y=y,
    )


def make():
    level()
    window(
        "loginview",
        garden(),
        label("Txt_Title", "Tolvar", 190, "#fff0b8", box=(1000, 260), at="top", y=-190),
        progress(at="bottom", y=260),
        label("Txt_Tip", "Loading …", 42, box=(900, 70), at="bottom", y=320),
        button("Btn_Start", "Start", at="bottom", y=380, active=False),
    )
    window(
        "gamehallview",
        garden(),
        counter("Tra_Heart", "heart", "5", True, at="topleft", x=60, y=-40),
        counter("Tra_Gold", "gold", "0", True, at="top", x=20, y=-40),
        round_button("Btn_Setting", "setting", at="topright", x=-30, y=-22),
        button("Btn_Play", "Level 1", "green", (600, 176), 76, at="bottom", y=150),
    )
    window(
        "levelrewardview",
        shade(),
        panel(
            "Well done!",
            image("Img_Star1", "items/sprite_item_star", size=(190, 190), x=-220, y=220),
            image("Img_Star2", "items/sprite_item_star", size=(250, 250), y=260),
            image("Img_Star3", "items/sprite_item_star", size=(190, 190), x=220, y=220),
            image(
                "Img_Reward",
                "ui/sprite_ui_inset",
                image("Img_Icon", "items/sprite_item_gold", size=(120, 120), x=-100),
                label("Txt_Count", "50", 80, box=(240, 110), x=70),
                sliced=True,
                size=(560, 190),
                y=-30,
            ),
            button("Btn_Continue", "Continue", y=-280, size=(480, 150)),
            close=False,
        ),
    )
    window(
        "levelfailview",
        shade(),
        panel(
            "Out of moves",
            label("Txt_Message", "So close! Try again?", 52, BROWN, False, y=290, box=(740, 90)),
            place(
                "HorGrp_Goals",
                *(goal(i) for i in range(1, 5)),
                size=(640, 170),
                y=150,
                LayoutGroup={"direction": "horizontal", "align": [0.5, 0.5], "spacing": [24, 0]},
            ),
            button(
                "Btn_More",
                "+5 moves",
                "orange",
                y=-30,
                size=(560, 140),
                children=[image("Img_Icon", "items/sprite_item_gold", size=(80, 80), at="right", x=-24, y=6)],
            ),
            button("Btn_Again", "Try again", y=-190, size=(560, 140)),
            button("Btn_Quit", "Home", "blue", y=-350, size=(560, 140)),
        ),
    )
    window(
        "settingview",
        shade(),
        panel(
            "Settings",
            switch("Tra_Sound", "sound", "Sound", 260),
            switch("Tra_Music", "music", "Music", 90),
            switch("Tra_Language", "globe", "English", -80),
            button("Btn_Again", "Try again", "orange", (340, 130), 46, x=-180, y=-330),
            button("Btn_Quit", "Home", "blue", (340, 130), 46, x=180, y=-330),
        ),
    )
    window(
        "messageview",
        shade(),
        panel(
            "",
            label("Txt_Message", "", 48, BROWN, False, y=90, box=(740, 260)),
            button("Btn_Ok", "OK", x=-190, y=-150, size=(340, 130)),
            button("Btn_Cancel", "Cancel", "grey", x=190, y=-150, size=(340, 130)),
            size=(880, 620),
            close=False,
        ),
    )
    window(
        "tipsview",
        image(
            "Img_Tip",
            "ui/sprite_ui_plate",
            label("Txt_tip", "", 44, box=(820, 90)),
            sliced=True,
            size=(900, 120),
            at="top",
            y=-330,
        ),
    )
    window(
        "guideview",
        place("BoardHollowedMask", at="fill", active=False, BoardHollowedMask={"color": "#0a0d26"}),
        image(
            "pop1",
            "ui/sprite_ui_panel",
            label("TxtInfo", "", 46, BROWN, False, y=8, box=(760, 130)),
            sliced=True,
            at="top",
            size=(880, 220),
            y=-300,
            active=False,
        ),
        image("Finger", "ui/sprite_ui_finger", size=(150, 150), active=False),
    )
    tool = lambda name, text: button(name, text, "grey", (400, 96), 36)
    window(
        "gmview",
        image(
            "Btn_Switch",
            "ui/sprite_ui_round_grey",
            label("Txt_Fps", "60", 40, box=(80, 60)),
            at="left",
            size=(100, 100),
            touch=True,
            Button={},
        ),
        place(
            "Group",
            image(
                "Ipt_Level",
                "ui/sprite_ui_inset",
                label("Txt_Level", "", 44, BROWN, False, box=(340, 70)),
                label("Txt_None", "12, r3 …", 44, "#b09070", False, box=(340, 70)),
                sliced=True,
                touch=True,
                size=(400, 96),
                InputField={"text": "Group/Ipt_Level/Txt_Level", "placeholder": "Group/Ipt_Level/Txt_None"},
            ),
            tool("Btn_JumpLevel", "Go to level"),
            tool("Btn_Reshow", "Show the last one"),
            tool("Btn_AddStep5", "+5 moves"),
            tool("Btn_Shuffle", "Shuffle"),
            tool("Btn_ParticleShadowSwitch", "Shadows"),
            tool("Btn_ClearGuideData", "Teach again"),
            tool("Btn_BackToHall", "Home"),
            at="left",
            x=120,
            size=(400, 900),
            active=False,
            LayoutGroup={"direction": "vertical", "align": [0, 0.5], "spacing": [0, 12]},
        ),
        **canvas(10000),
    )
    window(
        "errorview",
        image("Img_Panel", "ui/sprite_ui_white", at="fill", touch=True, fields={"color": "#1c1a33e6"}),
        label("Txt_info", "", 28, box=(1000, 60), at="top", y=-40, outline=False),
        place(
            "SV_scroll",
            label("Txt_msg", "", 30, box=(1000, 1500), align="left", outline=False),
            size=(1000, 1500),
        ),
        button("Btn_close", "Close", at="bottom", x=-230, y=60),
        button("Btn_quit", "Quit", "red", at="bottom", x=230, y=60),
        **canvas(10000),
    )
    window(
        "loadingview",
        backdrop("beach"),
        progress(at="bottom", y=260),
        label("Txt_Tip", "Loading …", 42, box=(900, 70), at="bottom", y=320),
    )
    window("backloadingview", garden(), label("Txt_Tip", "", 42, box=(900, 70), at="bottom", y=320))
