"""Jelly over a piece; an octopus may live in its corner."""

from kinds.parts import *


def jelly(hp):
    bubbles = "".join(
        flat(circle(x, y, r), WHITE, 0.6)
        for x, y, r in [(30, 36, 7), (96, 28, 5), (100, 90, 8), (34, 96, 5), (64, 20, 4), (64, 108, 6)][: 2 + hp]
    )
    return (
        flat(box(4, 4, 120, 120, 34), "#ffb3da", 0.26 + 0.07 * hp),
        stroke(box(7, 7, 114, 114, 32), "#d8447f", 3 + hp, 0.85),
        stroke("M24 44Q28 24 50 20", WHITE, 7, 0.85),
        bubbles,
    )


def octopus():
    arms = "".join(
        stroke(f"M{30 + 17 * i} 84q{-12 if i < 2 else 12 if i > 2 else 6} 14 {-4 if i < 2 else 4} 30", color, width)
        for color, width in ((dark(PURPLE, 0.5), 21), (PURPLE, 13))
        for i in range(5)
    )
    return (
        arms,
        body("M18 62C18 8 110 8 110 62C110 84 100 94 88 92H40C28 94 18 84 18 62Z", PURPLE),
        eyes(64, 58, 18, 10),
        smile(64, 74, 14, 7),
        gloss(44, 30, 12, 7),
    )


KINDS = {
    "jelly": Kind(
        jelly,
        fills=True,
        goal=octopus,
        inside=inhabitant("sprite_elicell_jelly", order=1, scale=0.5, place=[0.26, -0.26]),
        debris="bubble",
        hue=PINK,
    )
}
