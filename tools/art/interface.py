"""What windows are made of: panels and buttons that stretch, icons."""

import math

from output import animation, data, picture
from pieces import bomb, coin, pearl, rocket
from style import *

BUTTONS = {"green": "#6cc63c", "orange": "#f79a2e", "blue": "#3fa4ee", "red": "#ee5a4c", "grey": "#a4adba"}


def panel():
    return (
        flat(box(6, 12, 180, 178, 50), DUSK, 0.3),
        body(box(10, 8, 172, 168, 46), "#e3a45c", 4),
        flat(box(16, 13, 160, 150, 40), "#f6c981"),
        flat(box(24, 22, 144, 138, 34), "#fff4da"),
        flat(box(24, 22, 144, 30, 30), WHITE, 0.5),
    )


def button(color):
    return (
        flat(box(4, 12, 152, 122, 40), DUSK, 0.28),
        body(box(8, 8, 144, 116, 38), dark(color, 0.22), 4),
        body(box(8, 8, 144, 104, 38), color, 0),
        flat(box(18, 13, 124, 38, 24), WHITE, 0.32),
    )


def round_button(color):
    return (
        flat(circle(64, 70, 56), DUSK, 0.28),
        body(circle(64, 64, 54), dark(color, 0.22), 4),
        body(circle(64, 60, 51), color, 0),
        gloss(64, 34, 32, 15, 0, 0.35),
    )


def switch(is_on):
    x = 106 if is_on else 42
    return (
        body(box(6, 10, 136, 68, 34), BUTTONS["green" if is_on else "grey"], 4),
        flat(box(14, 14, 120, 20, 10), WHITE, 0.2),
        flat(circle(x, 48, 33), DUSK, 0.25),
        body(circle(x, 43, 31), WHITE, 3),
    )


def ribbon():
    tails = polygon((12, 40), (112, 40), (112, 124), (12, 124), (36, 82)) + polygon(
        (748, 40), (648, 40), (648, 124), (748, 124), (724, 82)
    )
    return (
        body(tails, dark(RED, 0.15), 4),
        body("M60 30Q380 -16 700 30V114Q380 66 60 114Z", RED, 5),
        stroke("M74 41Q380 -3 686 41", WHITE, 5, 0.45),
    )


def sign(shape, width=13):
    """White, with an edge that sets it off from its button."""
    return stroke(shape, DUSK, width + 8, 0.35) + stroke(shape, WHITE, width)


def heart(x=64, y=64):
    return (
        f"M{x} {y + 46}C{x - 70} {y} {x - 52} {y - 44} {x - 26} {y - 42}C{x - 10} {y - 42} {x} {y - 26} {x} {y - 22}"
        f"C{x} {y - 26} {x + 10} {y - 42} {x + 26} {y - 42}C{x + 52} {y - 44} {x + 70} {y} {x} {y + 46}Z"
    )


def gear():
    teeth = "M64 16V112M16 64H112M30 30L98 98M98 30L30 98"
    return (
        stroke(teeth, DUSK, 24, 0.3),
        stroke(teeth, WHITE, 17),
        flat(circle(64, 64, 36), WHITE),
        flat(circle(64, 64, 14), "#3fa4ee"),
    )


def hammer():
    return turned(
        35,
        body(box(56, 48, 16, 76, 7), WOOD, 4),
        body(box(24, 14, 80, 42, 12), "#9fb0c8", 5),
        gloss(48, 26, 18, 5, 0),
        flat(box(52, 14, 24, 42, 2), ORANGE),
    )


def gift():
    return (
        body(box(20, 52, 88, 62, 8), PURPLE, 5),
        flat("M55 52H73V112H55Z", YELLOW),
        body(box(14, 36, 100, 24, 8), light(PURPLE, 0.2), 5),
        flat("M55 36H73V60H55Z", YELLOW),
        stroke("M64 36C40 32 36 12 50 12C60 12 64 26 64 36C64 26 68 12 78 12C92 12 88 32 64 36", YELLOW, 8),
    )


def dice():
    dots = "".join(flat(circle(x, y, 8), RED) for x, y in [(42, 46), (86, 46), (64, 68), (42, 90), (86, 90)])
    return turned(-10, body(box(18, 22, 92, 92, 22), WHITE, 5), dots, flat(box(26, 28, 76, 10, 5), WHITE))


def sweep(angle):
    """A booster that clears a line."""
    arrow = "M8 64L40 34V52H88V34L120 64L88 94V76H40V94Z"
    return turned(angle, body(arrow, TEAL, 5), stroke("M34 58H94", WHITE, 5, 0.6))


def rays(count=14):
    """Light that turns behind what has been won."""
    wedges = ""
    for i in range(count):
        a, b = (math.radians(360 * (i + part) / count) for part in (0, 0.5))
        wedges += polygon((256, 256), *((256 + 256 * math.cos(x), 256 + 256 * math.sin(x)) for x in (a, b)))
    fade = "".join(f'<stop offset="{at}" stop-color="{SHINE}" stop-opacity="{o}"/>' for at, o in [(0, 0.6), (1, 0)])
    return (
        f'<radialGradient id="rays" gradientUnits="userSpaceOnUse" cx="256" cy="256" r="256">{fade}</radialGradient>'
        + (f'<path d="{wedges}" fill="url(#rays)"/>')
    )


def hat():
    return (
        body("M22 96C20 110 108 110 106 96C106 88 22 88 22 96Z", NIGHT, 5),
        body("M36 92L30 24C30 14 98 14 98 24L92 92Z", NIGHT, 5),
        flat("M34 70H94L92 86H36Z", RED),
        flat(star(64, 46, 14, 6), YELLOW),
    )


def finger():
    """A hand whose tip is in the middle of the picture."""
    hand = box(82, 92, 30, 84, 15) + box(104, 128, 26, 50, 13) + box(124, 134, 24, 44, 12) + box(82, 132, 66, 56, 20)
    thumb = "M86 150L62 134C50 128 44 142 54 150L88 182Z"
    return (
        body(thumb + hand, "#ffd9b8", 5),
        flat(box(88, 98, 10, 34, 5), WHITE, 0.5),
    )


def decorate():
    """A tree with blossoms."""
    crown = body(circle(40, 56, 24) + circle(88, 56, 24) + circle(64, 38, 27), "#7cd04a", 5)
    dots = "".join(
        flat(flower(x, y, 5, 4.5), color) + flat(circle(x, y, 3.5), YELLOW)
        for x, y, color in [(44, 58, WHITE), (66, 34, PINK), (84, 60, WHITE)]
    )
    return body("M56 70H72L76 116H52Z", WOOD, 4), crown, dots


def travel():
    return (
        body("M58 78V14L16 78Z", WHITE, 4),
        body("M68 78V24L108 78Z", YELLOW, 4),
        body("M12 84H116L98 112H30Z", RED, 5),
    )


def money():
    return (
        body(box(10, 34, 108, 62, 10), "#7cc653", 5),
        flat(box(20, 44, 88, 42, 6), "#b8e88f"),
        body(circle(64, 65, 17), YELLOW, 3),
        flat(star(64, 66, 9, 4), WHITE),
    )


SIGNS = {
    "next": "M50 34L80 64L50 94",
    "back": "M78 34L48 64L78 94",
    "close": "M42 42L86 86M86 42L42 86",
    "plus": "M64 36V92M36 64H92",
    "sound": "M30 54V76H46L66 94V34L46 54ZM82 50Q94 64 82 80M94 38Q114 64 94 92",
    "music": "M50 88V40L92 30V78M50 88A10 9 0 1 1 49 86M92 78A10 9 0 1 1 91 76",
    "phone": "M48 34H80V94H48ZM60 84H68M34 50V78M94 50V78M22 56V72M106 56V72",
    "globe": "M64 30A34 34 0 1 0 64 98A34 34 0 1 0 64 30M30 64H98M64 30Q40 64 64 98Q88 64 64 30",
    "turn": "M96 48A38 38 0 1 0 100 76M98 22V50H70",
    "box": "M24 50V102H104V50M14 26H114V50H14ZM52 70H76",
    "done": "M26 66L52 92L104 36",
    "bell": "M28 88H100C90 80 92 66 90 52C88 34 78 26 64 26C50 26 40 34 38 52C36 66 38 80 28 88ZM54 104H74",
    "player": "M64 60A20 20 0 1 1 64.1 60M26 108C28 84 42 76 64 76C86 76 100 84 102 108",
    "letter": "M20 34H108V94H20ZM22 38L64 70L106 38",
    "star": "M64 20L77 50L109 53L85 75L92 107L64 90L36 107L43 75L19 53L51 50Z",
    "share": "M84 32L40 64L84 96M92 26V26.1M34 64V64.1M92 102V102.1",
    "question": "M42 46C42 16 88 18 86 46C84 62 64 62 64 80M64 104V104.1",
}


INKS = {"green": "#2c6b14", "orange": "#9a4a06", "blue": "#0c4f9c", "red": "#8c1420", "grey": "#4b5566"}


def make():
    for name, ink in INKS.items():  # the outline of texts on buttons and ribbons
        data(
            f"fonts/title_{name}",
            {"shader": "Text", "keywords": ["SHADOW"], "_OutlineWidth": 0.07, "_OutlineColor": ink},
        )
    picture("ui/sprite_ui_panel", *panel(), size=(192, 192), border="64 70 64 64")
    picture("ui/sprite_common_panel06", *panel(), size=(96, 192), border="64 70 0 64")  # its left half
    for name, turn in (("01", 0), ("02", 180)):
        shape = polygon((64, 12), (112, 66), (82, 66), (82, 116), (46, 116), (46, 66), (16, 66))
        picture(f"ui/sprite_common_icon_arrow{name}", turned(turn, body(shape, "#ffd24a", 6)))
    picture(
        "ui/sprite_ui_inset",
        body(box(4, 4, 88, 88, 26), "#f3dcb0", 0),
        flat(box(4, 8, 88, 84, 26), "#fbebc8"),
        size=(96, 96),
        border=32,
    )
    picture(
        "ui/sprite_ui_plate",
        flat(box(3, 5, 90, 90, 30), DUSK, 0.25),
        flat(box(4, 2, 88, 88, 30), "#235c96", 0.88),
        stroke(box(8, 6, 80, 80, 26), "#8fcdf5", 3.5, 0.45),
        size=(96, 96),
        border="34 36 34 32",
    )
    for kind, color in {"normal": "#3f8fd6", "hard": "#ee8a2a", "superhard": "#c63a5c"}.items():
        picture(
            f"ui/sprite_ui_steps_{kind}",
            body(box(5, 5, 86, 86, 26), color, 4),
            flat(box(12, 10, 72, 26, 13), WHITE, 0.22),
            size=(96, 96),
            border="34 40 34 32",
        )
    rim = box(7, 7, 94, 94, 30)
    picture(
        "ui/sprite_ui_steps_few", stroke(rim, "#8a5a00", 14, 0.8), stroke(rim, "#ffe14d", 9), size=(108, 108), border=44
    )
    for rank, color in enumerate(("#ffc928", "#b9c6d8", "#dd8b4a"), 1):
        picture(
            f"ui/sprite_ui_medal{rank}",
            body(circle(48, 48, 42), color, 4),
            stroke(circle(48, 48, 33), light(color, 0.6), 4, 0.8),
            size=(96, 96),
        )
    frame = box(7, 7, 82, 82, 24)
    picture("ui/sprite_ui_frame", stroke(frame, "#a85a12", 12), stroke(frame, "#ffb83d", 7), size=(96, 96), border=34)
    animation("rays", {"turn": {"length": 40, "nodes": {"": {"angle": [[0, 0, -9], [40, -360, -9]]}}}})
    picture("ui/sprite_ui_ribbon", *ribbon(), size=(760, 136), border="130 0 130 0")
    picture(
        "ui/sprite_ui_bar",
        flat(box(0, 0, 64, 40, 20), "#8a5a33"),
        flat(box(4, 4, 56, 32, 16), "#5f3d22"),
        size=(64, 40),
        border="22 0 22 0",
    )
    picture(
        "ui/sprite_ui_bar_cream",
        flat(box(4, 8, 92, 72, 36), DUSK, 0.28),
        body(box(4, 4, 92, 68, 34), CREAM, 4),
        flat(box(13, 12, 74, 52, 26), "#7a4b2a"),
        flat(box(13, 16, 74, 48, 24), "#5f3d22"),
        size=(100, 80),
        border="42 0 42 0",
    )
    picture(
        "ui/sprite_ui_barfill",
        body(box(0, 0, 56, 32, 16), BUTTONS["green"], 0),
        flat(box(7, 5, 42, 8, 4), WHITE, 0.5),
        size=(56, 32),
        border="18 0 18 0",
    )
    picture("ui/sprite_ui_badge", body(circle(32, 32, 27), RED, 3), gloss(25, 20, 10, 5), size=(64, 64))
    picture(
        "ui/sprite_ui_check",
        stroke("M14 34L28 48L52 16", "#2c6b1e", 17),
        stroke("M14 34L28 48L52 16", "#8be04f", 9),
        size=(64, 64),
    )
    picture("ui/sprite_ui_finger", *finger(), size=(192, 192))
    picture("ui/sprite_ui_rays", scaled(2, rays(), x=0, y=0), size=(1024, 1024))
    picture("ui/sprite_ui_white", flat("M0 0H8V8H0Z", WHITE), size=(8, 8))
    for name, color in BUTTONS.items():
        picture(f"ui/sprite_ui_button_{name}", *button(color), size=(160, 138), border="60 62 60 52")
    for name, color in (BUTTONS | {"violet": "#a66bea"}).items():
        picture(f"ui/sprite_ui_round_{name}", *round_button(color))
    picture("ui/sprite_ui_switch_on", *switch(True), size=(148, 88))
    picture("ui/sprite_ui_switch_off", *switch(False), size=(148, 88))
    for name, shape in SIGNS.items():
        picture(f"ui/sprite_ui_icon_{name}", sign(shape))
    picture("ui/sprite_ui_icon_setting", *gear())
    picture("ui/sprite_ui_icon_tree", *decorate())
    picture("ui/sprite_ui_icon_travel", *travel())
    items = {
        "heart": (body(heart(), RED, 5), gloss(40, 40, 12, 7)),
        "gold": coin(),
        "money": money(),
        "hammer": hammer(),
        "hat": hat(),
        "dice": dice(),
        "box": gift(),
        "magicrow": sweep(0),
        "magiccol": sweep(90),
        "rocket": rocket(0),
        "bomb": bomb(),
        "rainbow": pearl(CREAM),
        "star": (body(star(64, 68, 56, 26), YELLOW, 6), gloss(48, 48, 10, 6)),
    }
    for count in (1, 2, 3):
        heap = [
            moved(x, y, scaled(0.62, *coin()))
            for x, y in [(0, 18), (-26, 22), (26, 22), (-14, -8), (14, -8), (0, -30)][: 2 * count]
        ]
        picture(f"ui/sprite_ui_cash{count}", *heap)
    picture("items/sprite_eliactivity_item", body(star(64, 68, 50, 24), PINK, 6), gloss(48, 48, 10, 6))
    picture("items/sprite_eliactivity_item_glow", glow(64, 64, 62, SHINE))
    for name, parts in items.items():
        picture(f"items/sprite_item_{name}", *parts, margin=6)
