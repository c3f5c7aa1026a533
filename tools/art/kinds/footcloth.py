"""A carpet that matches roll out: an edge, and a frame of nine pieces over it."""

from kinds.parts import *

EDGE, FIELD, GOLD = "#5c1a3c", "#93305c", "#f6c981"  # no piece is as dark
THIRD = 43
# By what lies outside of a piece: the field's shape there, and the line around it.
FRAMES = {
    "2_ld": ("M43 0H11V22Q11 32 21 32H43Z", "M13 -5V22Q13 30 21 30H48"),
    "2_lc": ("M43 0H11V43H43Z", "M13 -5V48"),
    "2_cd": ("M0 0H43V32H0Z", "M-5 30H48"),
    "3_ld": ("M0 0H43V43H11V32H0Z", "M-5 30H13V48"),
}


def carpet(hp):
    return (
        plate(FIELD, EDGE, inset=3, width=8, radius=14),
        stroke(box(13, 13, 102, 102, 8), GOLD, 4),
        flat(flower(64, 64, 20, 14, 4, 0), GOLD),
        flat(circle(64, 64, 11), EDGE),
    )


KINDS = {"footcloth": Kind(carpet, fills=True)}


def frame(name, shape, line):
    """The piece on the left or below, and those that mirror it."""
    address = "cells/sprite_elicell_footcloth"
    flips = {"": "1 1"}
    if "l" in name:
        flips["l"] = "-1 1"
    if "d" in name:
        flips["d"] = "1 -1"
    if name.endswith("ld"):
        flips["ld"] = "-1 -1"
    for flipped, scale in flips.items():
        other = name.replace("l", "r") if "l" in flipped else name
        other = other.replace("d", "u") if "d" in flipped else other
        parts = group(
            flat(shape, FIELD),
            stroke(line, GOLD, 4),
            transform=f"translate(21.5 21.5) scale({scale}) translate(-21.5 -21.5)",
        )
        picture(address + other, parts, size=(THIRD, THIRD))


def make():
    for name, (shape, line) in FRAMES.items():
        frame(name, shape, line)
    star_ = flat(polygon((21.5, 13), (30, 21.5), (21.5, 30), (13, 21.5)), GOLD)
    picture("cells/sprite_elicell_footcloth2_c", flat(f"M0 0H{THIRD}V{THIRD}H0Z", FIELD), star_, size=(THIRD, THIRD))

    address = "cells/sprite_elicell_footcloth1_"
    for name, size in {"r1": (64, 64), "r2": (64, 64), "u1": (64, 64), "u2": (64, 64)}.items():
        picture(address + name, flat("M0 3H64V61H0Z" if name[0] == "r" else "M3 0V64H61V0Z", EDGE), size=size)
    for name in ("1", "2", "3", "4", "center"):
        picture(
            address + name, flat("M0 0H64V64H0Z" if name == "center" else box(26, 26, 12, 12, 2), EDGE), size=(64, 64)
        )

    def at(name, x, y):
        return node(name, Sprite=sprite(), position=[x, y])

    corners = {"1": (-1, -1), "2": (1, -1), "3": (-1, 1), "4": (1, 1), "center": (1, 1)}
    template(
        "cells/template_elicell_footcloth",
        node(
            "bottom",
            node("skin1", Sprite=sprite()),
            at("skin1_r1", 0.64, 0.32),
            at("skin1_r2", 0.64, -0.32),
            at("skin1_u1", -0.32, 0.64),
            at("skin1_u2", 0.32, 0.64),
            *(at(f"skin1_{name}", 0.64 * x, 0.64 * y) for name, (x, y) in corners.items()),
        ),
        node(
            "top",
            *(
                node(
                    f"skin2_{row}{column}", Sprite=sprite(order=4), position=[0.4267 * (column - 2), 0.4267 * (row - 2)]
                )
                for row in (1, 2, 3)
                for column in (1, 2, 3)
            ),
        ),
        node("shadow", Sprite=sprite()),
    )
    effect("template_effecteli_carpet", shards([[0, FIELD], [1, GOLD]], 8, "leaf", 0.7))
