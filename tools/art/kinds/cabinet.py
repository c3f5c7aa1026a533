"""A cabinet with tins."""

from kinds.parts import *


def cabinet(hp):
    """Two by two grids; tins on three shelves, behind doors at first."""
    parts = [body(box(10, 10, 236, 236, 18), WOOD, 6), flat(box(24, 24, 208, 208, 8), "#7a4d28")]
    if hp >= 10:
        parts += [
            body(box(x, 24, 102, 208, 8), light(WOOD, 0.12), 4) + lines(box(x + 16, 40, 70, 176, 8), WOOD)
            for x in (24, 130)
        ]
        return parts + [flat(circle(116, 130, 7) + circle(140, 130, 7), YELLOW)]
    for i in range(9):
        x, y = 30 + 68 * (i % 3), 34 + 66 * (i // 3)
        parts.append(flat(box(24, y + 56, 208, 8, 2), light(WOOD, 0.2)))
        if i < hp:
            color = [RED, TEAL, ORANGE][i % 3]
            parts.append(moved(x, y, tin(color)))
    return parts


def tin(color, label=True):
    return (
        body(box(6, 4, 48, 52, 8), color, 3)
        + flat(box(6, 4, 48, 9, 4) + box(6, 47, 48, 9, 4), "#dfe6ee")
        + (flat(circle(30, 30, 11), CREAM) if label else "")
    )


KINDS = {"cabinet": Kind(cabinet, grids=(2, 2), goal=lambda: scaled(1.9, tin(RED), x=0, y=0), debris="splinter")}


def make():
    breaking("cabinetdestroy", WOOD, "splinter")
    breaking("cabinetdoordestroy", WOOD, "splinter")
    breaking("cansdestroy", RED)
    breaking("duck1destroy", RED)
    breaking("duck2destroy", GREEN)
