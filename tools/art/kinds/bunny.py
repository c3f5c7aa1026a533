"""A rabbit."""

from kinds.parts import *


def rabbit(hp):
    ears = body(
        "M44 50C24 12 40 -2 52 10C62 22 60 40 58 50Z" + "M84 50C104 12 88 -2 76 10C66 22 68 40 70 50Z", "#f7efe6", 4
    )
    return (
        ears,
        flat("M46 42C36 20 42 10 50 18C55 28 54 36 53 42ZM82 42C92 20 86 10 78 18C73 28 74 36 75 42Z", PINK, 0.8),
        body(circle(64, 76, 41), "#f7efe6"),
        eyes(64, 70, 16, 8),
        flat(circle(64, 84, 6, 5), PINK),
        smile(64, 90, 14, 7),
        flat(circle(38, 86, 7) + circle(90, 86, 7), PINK, 0.6),
    )


KINDS = {"bunny": Kind(rabbit)}
