"""A box of light bulbs in the colours of the pieces, a short one before each long one."""

from kinds.parts import *
from pieces import COLORS

SIZE = (256, 256)
COLUMNS = [50, 102, 154, 206]
BASE = 196  # where they are screwed in
HEIGHTS = {"short": 92, "long": 166}
SKINS = {"red": 1, "yellow": 2, "blue": 3, "green": 4}


def back():
    return (
        body(box(10, 10, 236, 236, 34), PURPLE, 6),
        flat(box(24, 22, 208, 190, 24), dark(PURPLE, 0.62)),
        flat(box(24, 22, 208, 70, 24), PURPLE, 0.25),
    )


def front():
    knobs = "".join(circle(x, 226, 6) for x in (36, 60, 84, 172, 196, 220))
    return (
        body(box(10, 194, 236, 52, 22), PURPLE, 6),
        gloss(52, 206, 28, 4, 0),
        flat(knobs, SHINE),
        body(star(128, 220, 25, 12), YELLOW, 4),
    )


def bulb(color, height):
    """It stands on the lower edge of a picture of 64 × 192."""
    top = 190 - height
    glass = f"M12 178V{top + 20}Q12 {top} 32 {top}Q52 {top} 52 {top + 20}V178Z"
    return (
        stroke(glass, color, 14, 0.3),
        body(glass, color, 4),
        flat(f"M20 176V{top + 24}Q20 {top + 9} 32 {top + 9}Q44 {top + 9} 44 {top + 24}V176Z", light(color, 0.55), 0.75),
        stroke(f"M32 176V{top + 34}", "#fffbe6", 6, 0.95),
        gloss(22, top + 24, 4, 10, 10, 0.9),
    )


def stub(height):
    """What is left of one."""
    top = 190 - height / 2.6
    rest = f"M14 178V{top}L22 {top + 14}L30 {top - 6}L38 {top + 12}L46 {top + 2}L50 {top + 16}V178Z"
    return body(rest, "#6b6f8e", 3), stroke(f"M32 176V{top + 20}", NIGHT, 4)


def light_box(hp):
    """Two by two grids."""
    rows = [
        moved(x - 32, BASE - 186, *bulb(COLORS[color][0], HEIGHTS[length]))
        for length in ("long", "short")
        for x, color in zip(COLUMNS, (1, 3, 4, 2))
    ]
    return *back(), *rows, *front()


KINDS = {"lightbox": Kind(light_box, grids=(2, 2), debris="splint", hue=PURPLE)}


def glowing(length, reach):
    """Clips of a bulb, whose names begin with its length."""
    rock = [[0, 0], [0.07, reach], [0.17, -reach], [0.27, reach / 2], [0.35, 0]]
    shaking = {"glass": {"angle": rock}}
    return {
        f"{length}_idle": clip(1.6, {}, moves={"glass": {"scaleX": [[0, 1], [0.8, 1.05], [1.6, 1]]}}),
        f"{length}_shake": clip(0.35, {}, moves=shaking),
        f"{length}_broken": clip(
            0.12, {}, moves={"glass": {"scaleX": [[0, 1], [0.12, 1.35]], "scaleY": [[0, 1], [0.12, 1.1]]}}
        ),
        f"{length}_broken_idle": clip(1, {}),
    }


def make():
    name = "sprite_elicell_lightbox"
    for length, height in HEIGHTS.items():
        looks = {skin: bulb(COLORS[color][0], height) for skin, color in SKINS.items()} | {"default": stub(height)}
        skins = {}
        for skin, drawn in looks.items():
            picture(f"cells/{name}_{length}_{skin}", *drawn, size=(64, 192), pivot="0.5 0.04")
            skins[skin] = {"glass": f"pictures/cells/{name}_{length}_{skin}.svg"}
        clips = glowing(length, 9 if length == "short" else 5)
        animation(
            f"lightbox{length}",
            clips,
            skins=skins,
        )
    swell = {"": {"scaleX": [[0, 1], [0.06, 1.06], [0.12, 0.98]], "scaleY": [[0, 1], [0.06, 0.95], [0.12, 1.03]]}}
    animation(
        "lightbox",
        {
            "idle": clip(1, {}),
            "shake": clip(0.15, {}, moves={"": {"angle": [[0, 0], [0.04, 2.5], [0.1, -2.5], [0.15, 0]]}}),
            "boom": clip(0.12, {}, moves=swell),
        },
    )

    def side(which, drawn, order):
        shown = part("box", f"{name}_{which}", *drawn, at=(128, 128), size=SIZE, margin=0, order=order)
        return node(which, shown, Skeleton=moves_by("lightbox"))

    def bulbs(length, first, order):
        return [
            node(
                str(first + i),
                node("glass", Sprite=sprite(f"cells/{name}_{length}_red", order)),
                node("effect", position=[0, HEIGHTS[length] * 0.0075]),
                Skeleton=moves_by(f"lightbox{length}"),
                position=offset((x, BASE), SIZE, 0),
            )
            for i, x in enumerate(COLUMNS)
        ]

    template(
        "cells/template_elicell_lightbox",
        node(
            "root",
            side("back", back(), 0),
            *bulbs("long", 5, 1),
            *bulbs("short", 1, 2),
            side("front", front(), 3),
        ),
    )
    for number, hue in enumerate([PURPLE, RED, YELLOW, BLUE, GREEN]):
        breaking(f"lightbox{number}destroy", hue, "splint")
    effect("template_effecteli_lightboxbomb", *blast(1.2))
