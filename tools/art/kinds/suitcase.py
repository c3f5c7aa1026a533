"""A suitcase that throws its books."""

from kinds.parts import *


def suitcase(hp):
    if hp == 1:
        jewels = "".join(
            body(circle(x, 66, 10), color, 3) for x, color in [(34, RED), (54, BLUE), (76, PURPLE), (96, YELLOW)]
        )
        return (
            body("M16 60L24 18H104L112 60Z", "#9a5d33"),
            flat("M26 54L32 26H96L102 54Z", "#f3cf8e"),
            jewels,
            body(box(10, 64, 108, 50, 12), "#b5713f"),
        )
    belts = "".join(body(box(x, 34, 13, 80, 3), YELLOW, 2) for x in ([30, 85] if hp >= 3 else [57]))
    return (
        stroke("M46 36V26Q46 16 56 16H72Q82 16 82 26V36", dark(WOOD, 0.5), 9),
        body(box(10, 34, 108, 80, 16), "#b5713f"),
        lines("M14 72H114", WOOD),
        belts,
    )


KINDS = {"suitcase": Kind(suitcase, debris="splinter")}


def make():
    effect("template_effecteli_booktrail", *trail("#b8e0ff"))
