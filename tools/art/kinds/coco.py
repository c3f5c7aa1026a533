"""A coconut."""

from kinds.parts import *


def coconut(hp):
    if hp >= 2:
        return (
            body(circle(64, 66, 50), "#9a6237"),
            lines("M34 34Q48 60 40 92M64 20Q72 60 62 108M94 36Q88 70 92 94", WOOD),
            flat(circle(52, 44, 6) + circle(72, 40, 6) + circle(64, 56, 6), "#5a3418"),
        )
    return (
        body(circle(64, 66, 50), "#9a6237"),
        flat(circle(64, 66, 41), WHITE),
        flat(circle(64, 70, 29), "#e3f4fb"),
        gloss(54, 62, 12, 6, -20, 0.9),
    )


KINDS = {"coco": Kind(coconut, hue="#9a6237")}
