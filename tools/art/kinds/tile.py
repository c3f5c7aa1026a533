"""Tiles over what lies below."""

from kinds.parts import *


def tile(hp):
    color = "#e6c08a"
    joints = (
        lines("M64 4V124M4 64H124", color, 5)
        if hp >= 2
        else crack(40, 20, dark(color, 0.45), 1.4) + crack(80, 70, dark(color, 0.45), 1)
    )
    return body(box(5, 5, 118, 118, 12), color, 3), joints, flat(box(12, 11, 104, 9, 4), WHITE, 0.35)


KINDS = {"tile": Kind(tile, fills=True, hue="#e6c08a")}
