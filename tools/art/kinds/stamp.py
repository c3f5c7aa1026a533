"""Stamps, and the album that they fly to."""

from kinds.parts import *


def stamp(hp):
    teeth = "".join(circle(x, y, 7) for i in range(7) for x, y in [(16 + 16 * i, 14), (16 + 16 * i, 114)]) + "".join(
        circle(x, 14 + 16.6 * i, 7) for i in range(7) for x in (16, 112)
    )
    seal = stroke(circle(90, 40, 16) + "M70 34Q90 26 112 36M70 44Q90 36 112 46", RED, 4, 0.8) if hp >= 2 else ""
    return (
        body(box(14, 12, 100, 104, 2) + teeth, WHITE, 3),
        flat(box(24, 22, 80, 84, 4), SKY),
        flat("M24 106V78Q50 54 70 76Q88 66 104 80V106Z", GREEN),
        body("M48 74H84L76 88H56Z", RED, 3),
        body("M64 70V38L84 68Z", WHITE, 3),
        seal,
    )


def album(hp):
    return (
        flat(box(0, 0, 128, 128, 2), "#b5713f"),
        flat(box(8, 8, 112, 112, 6), CREAM),
        stroke(box(22, 22, 84, 84, 4), "#b5713f", 4, 0.6, stroke_dasharray="10 10"),
    )


KINDS = {"stamp": Kind(stamp, debris="splinter"), "stampalbum": Kind(album, fills=True, debris="splinter")}


def make():
    effect("template_effecteli_stapmpost", flash("#fff3c4"), sparks("#fff3b0", 8))
    effect("template_effecteli_stapmtrail", *trail("#fff3b0"))
