"""What windows are made of. Names begin with what scripts find there: Btn_ a button, Txt_ a label, Img_ a picture, Tra_
a mere place, Cav_ a canvas whose order can be changed."""

from output import moves_by, node
from style import WHITE

BROWN = "#5f371c"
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


def place(name, *children, at="center", size=(100, 100), x=0, y=0, pivot=None, **members):
    """An object of the interface. "fill" covers its parent, "top-wide" and "bottom-wide" its whole width; the size is
    then what is added. The pivot is where it is held and grows from; without one, the point that "at" names."""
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
        rect = {"anchorMin": hold, "anchorMax": hold, "pivot": list(pivot or hold)}
        rect |= {"size": list(size), "position": [x, y]}
    return node(name, *children, rect=rect, **members)


def safe(name, *children, **members):
    """The part of the screen that no notch covers; straight below the window."""
    return place(name, *children, at="fill", SafeAreaRect={}, **members)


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
        {"material": f"fonts/title{outline if isinstance(outline, str) else ''}.json"} if outline else {}
    )
    return place(name, Label=look, size=box, **layout)


def button(name, text, color="green", size=(420, 138), text_size=54, children=(), text_x=0, ink=None, **layout):
    """Ink is the outline of its text: the colour's own, or that of all others where scripts change the colour."""
    return image(
        name,
        f"ui/sprite_ui_button_{color}",
        label(
            "Txt_Name",
            text,
            text_size,
            outline=ink or f"_{color}",
            box=(size[0] - 60 - 2 * abs(text_x), size[1] - 40),
            x=text_x,
            y=6,
        ),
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


def effects(**animations):
    """What a window does when it opens and closes: each a time and its effects."""
    return {
        "UIWindowEffect": {"useAnimFramework": "QsAnimController"},
        "QsAnimItemController": {
            "animList": [
                {"animName": name, "animDuration": seconds, "effects": changes}
                for name, (seconds, *changes) in animations.items()
            ]
        },
    }


def alpha(*keys):
    """Keys are [time, alpha, slope]."""
    return {"type": "CanvasGroup", "curve": list(keys)}


def scale(node, *keys):
    """Keys are [time, scale, slope]."""
    curves = {f"{axis}ScaleCurve": list(keys) for axis in "xyz"}
    ends = {"startScale": keys[0][1], "endScale": keys[-1][1]}
    return {"type": "Scale", "isSelf": False, "otherNode": node} | ends | curves


# For windows with a middle, see panel(); they do it unless something else is said.
JUMPS = effects(
    Open=(0.3, alpha([0, 0, 0], [0.5, 1, 0]), scale("Tra_Anim", [0, 0.7, 1], [0.55, 1.05, 0], [1, 1, 0])),
    Close=(0.16, alpha([0, 1, 0], [1, 0, 0]), scale("Tra_Anim", [0, 1, 0], [1, 0.85, -0.3])),
)
# For those that cover the whole screen, and for those that others fade away from.
FADES = effects(Open=(0.2, alpha([0, 0, 0], [1, 1, 0])), Close=(0.3, alpha([0, 1, 0], [1, 0, 0])))
LEAVES = effects(Close=(0.3, alpha([0, 1, 0], [1, 0, 0])))


def window(*children, effect=None, **members):
    """The object that a window's file describes; it opens and closes with an effect, or with none: {}."""
    if effect is None:
        effect = JUMPS if any(child["name"] == "Tra_Anim" for child in children) else {}
    return place("", *children, at="fill", **effect, **members)


def shade():
    """Darkens what is behind a window, and takes its touches."""
    return image(
        "Img_Shade", "ui/sprite_ui_white", at="fill", touch=True, fields={"color": "#182462b0"}, WindowShade={}
    )


# As the ribbon is.
BENT = {"m_baseRadius": 2130, "m_centerOffset": [0, -2151], "m_anglePerWidth": -0.0269, "m_startAngle": 90}


def guest(role):
    """Looks over a panel from behind."""
    return image("Img_Guest", f"roles/{role}", size=(440, 407), at="top", y=415)


def panel(title, *children, size=(880, 1000), close=True, behind=()):
    """A window's middle, which Lua may move and scale to open it. Its frame follows its size; what is behind it looks
    out above."""
    extra = [round_button("Btn_Close", "close", "red", 120, at="topright", x=24, y=34)] if close else []
    return place(
        "Tra_Anim",
        *behind,
        image("Img_Panel", "ui/sprite_ui_panel", sliced=True, touch=True, at="fill"),
        image(
            "Img_Title",
            "ui/sprite_ui_ribbon",
            label("Txt_Title", title, 60, outline="_red", box=(500, 90), y=17, TextCurvedTextEffect=BENT),
            sliced=True,
            size=(760, 136),
            at="top",
            y=64,
        ),
        *children,
        *extra,
        size=size,
        CanvasGroup={},
    )


PULSE = {"Enable": True, "Delay": 0.2, "Duration": 0.5, "MaxScale": 1.35, "ScaleCurve": [[0, 0], [0.4, 1], [1, 0]]}


def counter(name, icon, text, *children, box=(150, 64), text_x=16, **layout):
    """How much of something there is: Img_Icon and Txt_Count."""
    return image(
        name,
        "ui/sprite_ui_plate",
        image("Img_Icon", f"items/sprite_item_{icon}", size=(92, 92), at="left", x=-28, CustomScaleAnimComp=PULSE),
        label("Txt_Count", text, 46, box=box, x=text_x),
        *children,
        sliced=True,
        touch=True,  # or what lies behind is tapped
        size=(250, 76),
        **layout,
    )


def add(size, **layout):
    """More can be had here."""
    plus = image("Img_Plus", "ui/sprite_ui_icon_plus", size=(size * 0.74,) * 2, y=2)
    return image("Img_Add", "ui/sprite_ui_round_green", plus, size=(size, size), **layout)


def wallet(**layout):
    """The player's gold, on the upper edge of a panel in which it is spent."""
    return counter("Img_Gold", "gold", "0", at="top", **({"y": 38} | layout))


def goal(number):
    return place(
        f"Tra_Goal{number}",
        image("Img_Goal", "goals/sprite_ui_goal_normal1", size=(112, 112), y=26),
        label("Txt_GoalCount", "10", 56, BROWN, False, box=(126, 64), y=-54),
        image(
            f"Img_GoalCheck{number}",
            "ui/sprite_ui_check",
            size=(76, 76),
            y=-50,
            active=False,
            LevelGoalCompleteCheckAnim={"Duration": 0.4, "ScaleCurve": [[0, 0.2], [0.5, 1.6], [1, 1]]},
            **canvas(2011),
        ),
        size=(130, 170),
    )


def backdrop(name):
    return image("Img_Scene", f"scenery/sprite_scene_{name}", at="fill", touch=True, fields={"cover": True})


def garden(*guests):
    """The garden with what moves in it; guests stand on its path."""

    def moving(name, picture, **layout):
        return image(name, picture, **layout, Skeleton=moves_by("garden", name))

    scene = backdrop("garden")
    scene["children"] = [
        moving("Img_Cloud", "ui/sprite_scene_cloud", size=(240, 130), y=640),
        moving("Img_Boat2", "ui/sprite_scene_boat", size=(56, 64), x=-90, y=200),
        moving("Img_Boat1", "ui/sprite_scene_boat", size=(126, 144), x=-330, y=110),
        moving("Img_Butterfly", "cells/sprite_elicell_fly", size=(70, 70), x=40, y=-330),
        *guests,
    ]
    return scene


SHOULDERS = {"mara": (0.15, 0.2), "pip": (0.25, 0.12)}  # in the pictures of their limbs


def greeter(role, limb, size, **layout):
    """Stands there and waves with a limb, which is a picture, its size and the place of its shoulder from the
    middle."""
    picture, limb_size, x, y = limb
    return place(
        f"Tra_{role.capitalize()}",
        image("Img_Limb", f"roles/{role}_{picture}", size=limb_size, x=x, y=y, pivot=SHOULDERS[role]),
        image("Img_Figure", f"roles/{role}_stands", size=size),
        size=size,
        Skeleton=moves_by("greeting", role),
        **layout,
    )


def progress(within="", look="bar", rim=4, size=(720, 44), **layout):
    """A bar; `within` is the path from the window to what it lies in, with a slash."""
    fill = image("Img_Fill", "ui/sprite_ui_barfill", sliced=True, fields={"color": WHITE})
    fill["rect"] = {"anchorMin": [0, 0], "anchorMax": [0.5, 1], "size": [-2 * rim, -2 * rim]}
    return image(
        "Sld_Progress",
        f"ui/sprite_ui_{look}",
        fill,
        sliced=True,
        size=size,
        Slider={"fill": f"{within}Sld_Progress/Img_Fill", "value": 0, "interactable": False},
        **layout,
    )


def loading(**layout):
    """The large bar of windows in which the player waits."""
    return progress(look="bar_cream", rim=13, size=(840, 70), at="bottom", **layout)
