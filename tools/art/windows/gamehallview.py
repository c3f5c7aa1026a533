"""The hall. GameHallView.lua copies Btn_Entry into the columns for each button of its list."""

from windows.parts import LEAVES, PULSE, add, button, counter, image, label, place, round_button, safe, window

ENTRY = round_button("Btn_Entry", "setting", size=132, active=False)
ENTRY["children"].append(label("Txt_Name", "", 38, box=(180, 52), at="bottom", y=-40))


def column(name, at, x, y):
    return place(
        name,
        at=at,
        size=(150, 1100),
        x=x,
        y=y,
        LayoutGroup={"direction": "vertical", "align": [0.5, 1], "spacing": [0, 52]},
    )


BUYS = {"fields": {"raycastPadding": [-50, -30, -20, -30]}, "Button": {"pressedScale": 0.94}}
HEARTS = image(  # how many there are stands on the heart, how long the next one takes beside it
    "Btn_Heart",
    "ui/sprite_ui_plate",
    image("Img_Icon", "items/sprite_item_heart", label("Txt_Count", "5", 54, box=(80, 70), y=4), size=(112, 112),
          at="left", x=-42, CustomScaleAnimComp=PULSE),
    label("Txt_Time", "", 44, box=(112, 64), x=4),
    add(70, at="right", x=16),
    sliced=True,
    touch=True,
    at="topleft",
    size=(250, 76),
    x=64,
    y=-40,
    **BUYS,
)
SIGN = place("Tra_Sign")  # where the price of clouds can be read
SIGN["rect"] = {"anchorMin": [0, 0], "anchorMax": [1, 1], "size": [-750, -580], "position": [3, 60]}
WINDOW = window(
    place("Tra_Bubbles", at="fill"),  # what visitors think
    safe(
        "Tra_Safe",
        SIGN,
        HEARTS,
        counter(
            "Btn_Gold", "gold", "0", add(70, at="right", x=6), box=(116, 64), text_x=2, at="top", x=-56, y=-40, **BUYS
        ),
        counter("Tra_Cash", "money", "0", at="topright", x=-170, y=-40),
        ENTRY,
        column("Tra_Left", "topleft", 30, -190),
        column("Tra_Right", "topright", -24, -22),
    ),
    button(  # boosters arrive there
        "Btn_Play",
        "Level 1",
        "green",
        (600, 176),
        76,
        at="bottom",
        y=72,
        ink=True,  # it is orange or red before hard levels
        CustomScaleAnimComp=PULSE | {"MaxScale": 1.08},
    ),
    effect=LEAVES,
    HallActivityColumnAdapter={  # on wide screens there is less room for six buttons
        "leftColumn": "Tra_Safe/Tra_Left",
        "rightColumn": "Tra_Safe/Tra_Right",
        "bottomLimit": "Btn_Play",
        "bottomPadding": 288,
        "slotHeight": 132,
    },
)
