"""A blind over what is still to come."""

from kinds.parts import *


def blind(hp):
    """Three grids wide and two high."""
    slats = "".join(flat(box(16, 36 + 27 * i, 352, 20, 6), light(TEAL, 0.35 + 0.1 * (i % 2))) for i in range(8))
    return (
        body(box(8, 8, 368, 240, 14), TEAL, 6),
        slats,
        body(box(4, 4, 376, 30, 12), WOOD, 4),
        stroke("M80 34V246M304 34V246", WHITE, 4, 0.8),
    )


KINDS = {"persiennes": Kind(blind, grids=(3, 2))}


def make():
    breaking("persiennestopdestroy", TEAL)
    breaking("persiennesleafdestroy", TEAL)
