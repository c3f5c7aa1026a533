"""A nest of birds."""

from kinds.bird import chick
from kinds.parts import *


def nest(hp):
    """Two by two grids."""
    birds = "".join(
        group(*chick(1), transform=f"translate({x - 45} {y - 45}) scale(.72)")
        for x, y in [(84, 108), (172, 108), (104, 66), (152, 66)][: min(hp, 4)][::-1]
    )
    twigs = "".join(f"M{20 + 14 * i} {150 + 11 * (i % 3)}L{70 + 14 * i} {196 - 13 * (i % 4)}" for i in range(12))
    return (
        body(circle(128, 128, 108, 62), "#8a5a33", 6),
        birds,
        body("M14 132C20 240 236 240 242 132C210 176 46 176 14 132Z", WOOD, 6),
        stroke(twigs, dark(WOOD, 0.3), 6, 0.7),
    )


KINDS = {"nest": Kind(nest, grids=(2, 2), goal=lambda: scaled(0.5, *nest(2), x=0, y=0), debris="splinter")}


def make():
    for hp in range(1, 5):
        breaking(f"nest{hp}destroy", WOOD, "splinter")
