"""A camera, and the photos that come out of it at once."""

from kinds.bird import chick
from kinds.parts import *

RAINBOW = (RED, ORANGE, YELLOW, GREEN, BLUE)
IMAGE = (27, 19, 74, 66)  # of a photo


# ---- Photos


def card():
    return body(box(18, 10, 92, 108, 6), WHITE, 4)


def image(*drawn):
    frame = box(*IMAGE, 3)
    return f'<clipPath id="i"><path d="{frame}"/></clipPath>', group(*drawn, clip_path="url(#i)")


def sky(top, bottom):
    stops = f'<stop stop-color="{top}"/><stop offset="1" stop-color="{bottom}"/>'
    return f'<linearGradient id="s" x2="0" y2="1">{stops}</linearGradient><path d="{box(*IMAGE, 0)}" fill="url(#s)"/>'


def hills():
    return (
        sky("#7cc9f2", "#d8f3ff"),
        flat(circle(82, 36, 9), YELLOW),
        flat("M20 70Q44 40 68 66T110 62V90H20Z", light(GREEN)),
        flat("M20 78Q50 60 76 76T110 74V90H20Z", GREEN),
    )


def sea():
    return (
        sky("#ff9f6b", "#ffe3a3"),
        flat(circle(64, 58, 15), SHINE),
        flat("M20 58H110V90H20Z", BLUE),
        stroke("M52 65H76M56 72H72M34 78H46M80 80H94", SHINE, 3),
        flat(polygon((84, 30), (84, 56), (64, 56)), WHITE),
        flat("M60 58H94L88 66H66Z", WOOD),
    )


def island():
    return (
        sky("#63c4ef", "#c9f0ff"),
        flat("M20 66H110V90H20Z", TEAL),
        flat(circle(62, 72, 28, 11), SAND),
        stroke("M62 70Q60 52 68 40", WOOD, 5),
        stroke("M68 40Q54 30 46 42M68 40Q84 28 90 42M68 40Q62 26 52 28M68 40Q76 24 86 28", GREEN, 5),
    )


def blossom():
    return (
        sky("#c9e88f", "#eef9cf"),
        stroke("M64 60V92", GREEN, 6),
        flat(flower(64, 50, 14, 11), PINK),
        flat(circle(64, 50, 9), YELLOW),
    )


def portrait():
    return sky("#8f7be0", "#d9cfff"), moved(8, 20, scaled(0.85, *chick(1)))


IMAGES = {"hills": hills, "sea": sea, "island": island, "flower": blossom, "chick": portrait}


def photo():
    return turned(-6, card(), *image(*hills()))


# ---- The camera


def back():
    return body(box(16, 40, 96, 40, 10), IRON) + flat(box(24, 46, 80, 12, 4), "#2d3350")


def button():
    return body(box(92, 30, 16, 18, 5), YELLOW, 4)


def front():
    stripes = "".join(flat(box(58, 88 + 4.4 * i, 52, 4.6, 0), color) for i, color in enumerate(RAINBOW))
    return (
        body(box(8, 50, 112, 66, 15), CREAM),
        f'<clipPath id="f"><path d="{box(8, 50, 112, 66, 15)}"/></clipPath>',
        group(flat(box(8, 84, 112, 40, 0), RED), stripes, clip_path="url(#f)"),
        body(box(90, 57, 22, 15, 5), "#fff9c4", 3),
        body(circle(50, 84, 26), IRON, 4),
        body(circle(50, 84, 17), "#2d3350", 2),
        flat(circle(50, 84, 12), SKY, 0.75),
        gloss(45, 78, 6, 4),
    )


def camera(hp):
    return (back(), button(), *front())


def case():
    """Where it is put away."""
    leather = "#8a5a3a"
    seam = '<path d="{}" fill="none" stroke="{}" stroke-width="3" stroke-dasharray="7 5"/>'
    return (
        body(box(8, 42, 112, 74, 17), leather),
        body("M8 60Q8 42 25 42H103Q120 42 120 60V72Q64 96 8 72Z", light(leather, 0.14), 4),
        seam.format("M16 66Q64 88 112 66M18 106H110", "#e6bd86"),
        body(circle(64, 84, 9), YELLOW, 3),
    )


def turning(frame):
    """It turns round: from its front to the case on its back."""
    side = math.cos(math.radians(30 * frame))
    width = max(abs(side), 0.14)
    drawn = camera(1) if side > 0.01 else case()
    return group(*drawn, transform=f"translate(64 0) scale({width:.3f} 1) translate(-64 0)")


KINDS = {"camera": Kind(camera, goal=photo, hue=WHITE)}


def make():
    piece("photo_card", card())
    for name, draw in IMAGES.items():
        piece(f"photo_{name}", *image(*draw()))
    gates = [f"sprite_elicell_camera_gate{frame + 1}" for frame in range(7)]
    for frame, name in enumerate(gates):
        piece(name.removeprefix("sprite_elicell_"), turning(frame))

    card_at = "photo/bgSkin"
    press = {"btnSkin": {"y": [[0, 0], [0.05, -0.07], [0.2, 0]]}}
    turn = [[0.05 * frame, f"pictures/cells/{name}.svg"] for frame, name in enumerate(gates)]
    animation(
        "camera",
        {
            "idle": clip(1, {card_at: {"y": 0}}),
            "shoot": clip(
                0.75,
                {},
                moves=press
                | {card_at: {"y": [[0, -0.5], [0.4, -0.5], [0.6, 0.08], [0.75, 0]], "active": [[0.39, 0], [0.4, 1]]}},
            ),
            "empty": clip(0.2, {}, moves=press | {card_at: {"active": [[0, 0]]}}),
            "close": clip(
                0.65,
                {},
                moves={
                    "gate": {"active": [[0.29, 0], [0.3, 1]], "sprite": [[0.3 + time, name] for time, name in turn]},
                    card_at: {"y": [[0, 0], [0.2, -0.5]]},
                }
                | {part: {"active": [[0.29, 1], [0.3, 0]]} for part in ("camSkin1", "photo", "btnSkin", "camSkin")},
            ),
        },
    )
    name = "sprite_elicell_camera_"
    photo_parts = node(
        "bgSkin",
        node("skin", Sprite=sprite(order=1)),
        Sprite=sprite("cells/sprite_elicell_photo_card"),
    )
    template(
        "cells/template_elicell_camera",
        node(
            "camera",
            part("camSkin1", name + "back", back()),
            node("photo", photo_parts, position=offset((50, 50)), scale=0.62),
            part("btnSkin", name + "button", button(), order=3),
            part("camSkin", name + "front", *front(), order=3),
            node("gate", Sprite=sprite(f"cells/{gates[0]}", 3), active=False),
            Skeleton=moves_by("camera"),
        ),
    )
    template("cells/template_elicell_photo", node("shadow", Sprite=sprite()), node("photo", photo_parts))
    effect(
        "template_effecteli_cameradestroy",
        flash("#fffbe0", 3.2, 0.25),
        flash(WHITE, 1.8, 0.15),
        sparks(SHINE, 7, 1.1),
    )
