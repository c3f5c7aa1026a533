"""A tortoise."""

from kinds.parts import *


def tortoise(hp):
    return (
        body(circle(30, 98, 12, 14) + circle(84, 98, 12, 14), "#a3cf6a", 4),
        body(circle(106, 62, 17), "#a3cf6a", 4),
        body("M8 92C8 28 98 28 98 92Q54 104 8 92Z", "#5c9e4a"),
        stroke(
            "M30 58L54 46L78 58V80L54 88L30 80ZM54 46V40M30 58L18 62M78 58L90 62M30 80L22 92M78 80L88 92",
            dark(GREEN, 0.35),
            4,
            0.8,
        ),
        eyes(110, 58, 0, 6),
        smile(111, 70, 10, 4),
    )


KINDS = {"tortoise": Kind(tortoise)}
