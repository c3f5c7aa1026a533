"""Tiles over what lies below."""

from kinds.parts import *

COLOR = "#e6c08a"
CRACKS = [[(40, 20, 1.4), (80, 70, 1)], [(84, 14, 1.2), (34, 64, 1.3)], [(58, 44, 1.7)]]


def tile(hp, cracks=0):
    if hp >= 2:
        inlay = polygon((64, 30), (98, 64), (64, 98), (30, 64))
        marks = body(inlay, "#c9783f", 3), lines("M64 12V26M64 102V116M12 64H26M102 64H116", COLOR, 5)
    else:
        marks = [crack(x, y, dark(COLOR, 0.45), size) for x, y, size in CRACKS[cracks]]
    return body(box(7, 7, 114, 112, 14), COLOR, 4), *marks, flat(box(15, 12, 98, 7, 3), WHITE, 0.4)


KINDS = {"tile": Kind(tile, fills=True, hue=COLOR)}


def make():
    cover("tile", ("C", (1, 1)))
    ground("tile", 16)
    joints("tile_", dark(COLOR, 0.5), dark(COLOR, 0.6), inset=14)
    picture("cells/sprite_elicell_tile_c", flat("M0 0H64V64H0Z", dark(COLOR, 0.5)), size=(64, 64))
    for number, name in ((1, "tile1b"), (2, "tile1c")):
        piece(name, *tile(1, number), margin=7.86)
