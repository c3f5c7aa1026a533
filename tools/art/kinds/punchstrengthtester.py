"""A strength tester, which gives a prize."""

from kinds.parts import *


def strength_tester(hp):
    """Three grids wide and two high."""
    lamps = "".join(body(circle(80 + 45 * i, 62, 17), YELLOW if i < hp else "#5b6680", 4) for i in range(6))
    return (
        body(box(10, 10, 364, 236, 34), RED, 6),
        flat(box(30, 34, 324, 58, 28), "#6f1f2a"),
        lamps,
        body(circle(192, 164, 62), CREAM, 6),
        body(circle(192, 164, 40), RED, 4),
        body(star(192, 166, 28, 13), YELLOW, 3),
        body(circle(70, 170, 30), BLUE, 5),
        body(circle(314, 170, 30), BLUE, 5),
    )


KINDS = {"punchstrengthtester": Kind(strength_tester, grids=(3, 2))}


def make():
    breaking("punchmachinedestroy1", RED)
    breaking("punchmachinedestroy2", YELLOW)
