"""Tall sunflowers that are cut one after the other."""

from kinds.parts import *


def sunflower(hp):
    reach = 0.62 + 0.038 * hp
    petals = "".join(
        turned(
            30 * i,
            flat("M64 6C76 20 76 34 64 44C52 34 52 20 64 6Z", YELLOW)
            + stroke("M64 6C76 20 76 34 64 44C52 34 52 20 64 6Z", dark(YELLOW, 0.45), 3),
        )
        for i in range(12)
    )
    return (
        stroke("M64 70V122", dark(GREEN, 0.2), 9),
        body("M64 110C84 92 100 96 106 104C92 116 78 116 64 110Z", GREEN, 3),
        scaled(
            reach, petals, body(circle(64, 64, 27), "#8a5a33", 4), eyes(64, 60, 10, 6), smile(64, 72, 14, 6, "#ffe9c0")
        ),
    )


def tall_sunflower(hp):
    """One grid wide and four high."""
    stem = stroke("M64 100C52 220 78 330 64 500", dark(GREEN, 0.35), 17) + stroke(
        "M64 100C52 220 78 330 64 500", GREEN, 9
    )
    leaf = body("M0 0C10 -40 40 -46 50 -34C44 -8 22 6 0 0Z", GREEN, 4)
    leaves = "".join(
        group(leaf, transform=f"translate({64 + 3 * side} {y}) scale({side} 1)")
        for side, y in [(1, 220), (-1, 290), (1, 370), (-1, 440)]
    )
    return stem, leaves, *sunflower(hp)[2:]


KINDS = {"sunflower": Kind(tall_sunflower, grids=(1, 4), goal=lambda: sunflower(9), debris="leaf")}


def make():
    breaking("sunflowercut0", GREEN, "leaf")
    breaking("sunflowercut1", YELLOW, "leaf")
    breaking("sunflowercutterdestroy", GREY)
    effect("template_effecteli_twisticeidle", *mist(1))
