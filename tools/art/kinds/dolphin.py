"""A dolphin in the ice."""

from kinds.parts import *


def dolphin(hp):
    """Two grids wide."""
    cracks = {4: (), 3: ((60, 30, 1.5),), 2: ((34, 24, 1.3), (100, 56, 1.4), (160, 22, 1.5), (206, 60, 1.2)), 1: ()}[hp]
    block = box(8, 8, 240, 112, 22 if hp > 2 else 40)
    ice = (
        flat(block, "#c9eeff", 0.2 + 0.14 * hp)
        + stroke(block, "#4fa8d6", 3 + 2 * hp)
        + "".join(crack(x, y, "#2a7fb4", size) for x, y, size in cracks)
        + stroke("M26 34Q28 24 40 22H84", WHITE, 7, 0.9)
        if hp > 1
        else ""
    )
    return (
        body("M18 70C50 22 130 10 190 52L236 26L226 70L240 104L190 82C140 112 60 108 18 78Z", BLUE),
        flat("M22 78C60 100 130 104 180 80C130 90 70 90 22 78Z", WHITE, 0.9),
        body("M104 26C112 4 134 2 138 10C132 16 132 26 134 30Z", BLUE, 4),
        eyes(62, 58, 0, 8),
        gloss(96, 40, 26, 6, -6),
        ice,
    )


KINDS = {"dolphin": Kind(dolphin, grids=(2, 1), debris="splint", hue="#c9eeff")}


def make():
    """What breaks lies as the dolphin does."""
    for hp in range(1, 5):
        for way, room in (("_v", [1, 3, 1]), ("_h", [3, 1, 1])):
            breaking(f"dolphin{hp}destroy{way}", "#c9eeff", "splint", emitterScale=room)
