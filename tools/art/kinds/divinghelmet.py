"""A diver's helmet, and the fish that lives in it."""

from kinds.parts import *


def helmet(hp):
    return (
        body(box(26, 92, 76, 24, 9), "#c98f2e"),
        body(circle(64, 58, 45), "#e6ad3c"),
        body(circle(64, 60, 27), "#8a5a20", 4),
        body(circle(64, 60, 21), SKY, 2),
        stroke("M64 40V80M44 60H84", "#8a5a20", 4),
        gloss(44, 28, 14, 7),
        "".join(flat(circle(x, 104, 4), "#8a5a20") for x in (40, 56, 72, 88)),
    )


def fish():
    return (
        body("M100 62L124 38V90Z", ORANGE, 4),
        body("M10 64C26 22 86 22 106 64C86 106 26 106 10 64Z", ORANGE),
        flat(
            "M44 33C38 54 38 74 44 95L56 98C50 76 50 52 56 30ZM80 38C76 56 76 72 80 90L90 84C86 70 86 58 90 44Z", WHITE
        ),
        eyes(30, 56, 0, 9),
        body("M60 26C66 10 84 12 84 30Z", ORANGE, 3),
    )


KINDS = {"divinghelmet": Kind(helmet, debris="bubble", hue=SKY)}


def make():
    piece("clownfish", *fish())
