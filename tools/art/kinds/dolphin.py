"""A dolphin in the ice."""

from kinds.parts import *


def dolphin(hp):
    """Two grids wide."""
    ice = (
        flat(box(12, 14, 232, 102, 30), "#c9eeff", 0.25 + 0.12 * hp) + stroke(box(12, 14, 232, 102, 30), "#6fbfe3", 5)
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
