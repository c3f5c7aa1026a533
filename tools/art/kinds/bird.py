"""A chick on its way to its basket."""

from kinds.parts import *


def chick(hp):
    return (
        body("M30 108L22 118M98 108L106 118", ORANGE, 2),
        body(circle(64, 68, 46), YELLOW),
        body("M26 70C6 64 10 92 30 92Z", dark(YELLOW, 0.08), 4),
        body("M102 70C122 64 118 92 98 92Z", dark(YELLOW, 0.08), 4),
        stroke("M58 22Q56 10 64 8M68 22Q74 10 80 14", dark(YELLOW, 0.4), 5),
        eyes(64, 56, 17, 8),
        body(polygon((54, 68), (74, 68), (64, 82)), ORANGE, 3),
        flat(circle(36, 72, 7) + circle(92, 72, 7), PINK, 0.7),
    )


KINDS = {"bird": Kind(chick, debris="feather")}
