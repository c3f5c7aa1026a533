"""Sushi under a cover."""

from kinds.parts import *


def sushi(hp):
    plate = body(circle(64, 100, 56, 15), BLUE, 4)
    if hp >= 2:
        return (
            plate,
            body("M16 94C16 30 112 30 112 94Z", "#b9c6d8"),
            body(circle(64, 38, 8), YELLOW, 3),
            gloss(42, 62, 8, 18, 30, 0.8),
        )
    return (
        plate,
        body(box(26, 62, 76, 34, 17), WHITE, 4),
        body("M20 66C20 34 108 34 108 66C96 76 32 76 20 66Z", ORANGE, 4),
        stroke("M40 48L48 68M60 44L68 66M82 46L88 64", "#ffd9b0", 5),
        flat("M56 40H72V96H56Z", "#2f4a3a"),
    )


KINDS = {"sushi": Kind(sushi)}


def make():
    breaking("balloon1destroy", ORANGE)
    breaking("balloon2destroy", GREY)
