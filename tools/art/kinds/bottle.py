"""A letter in a bottle."""

from kinds.parts import *


def bottle(hp):
    parts = [
        body("M52 14H76V40C96 48 98 58 98 70V104Q98 118 84 118H44Q30 118 30 104V70C30 58 32 48 52 40Z", TEAL),
        body(box(50, 6, 28, 16, 5), WOOD, 3),
        body(turned_paper(), CREAM, 3),
        gloss(42, 66, 5, 18, 6),
    ]
    if hp >= 2:
        parts.append(
            stroke("M31 66L97 100M31 100L97 66M31 83H97", SAND, 7)
            + stroke("M31 66L97 100M31 100L97 66M31 83H97", dark(SAND, 0.4), 2, 0.6)
        )
    return parts


def turned_paper():
    return "M50 62L80 70L74 104L44 96Z"


KINDS = {"bottle": Kind(bottle, debris="splint", hue=TEAL)}
