"""A jewel."""

from kinds.parts import *


def gem(hp):
    return (
        body(polygon((34, 22), (94, 22), (118, 52), (64, 116), (10, 52)), TEAL),
        flat(polygon((34, 22), (46, 52), (10, 52)), WHITE, 0.45),
        flat(polygon((46, 52), (82, 52), (64, 116)), WHITE, 0.3),
        stroke("M10 52H118M34 22L46 52L64 116L82 52L94 22M46 52L64 22L82 52", WHITE, 3, 0.7),
    )


KINDS = {"jewelry": Kind(gem, debris="splint", hue=TEAL)}
