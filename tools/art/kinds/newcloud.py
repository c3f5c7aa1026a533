"""Clouds with a face, which join those beside them."""

from kinds.parts import *

COLORS = {1: ("#efe8fb", "#9d8cc4"), 2: ("#c3b3ea", "#6d5a9c")}
EDGE = {"inset": 3, "bump": 7}


def cloud(hp):
    """Its face and what shines are in the middle: the joints go over its edges."""
    fill, line = COLORS[min(hp, 2)]
    puffs = circle(50, 52, 12) + circle(66, 46, 15) + circle(80, 54, 11) + box(42, 50, 46, 14, 7)
    return (
        plate(fill, line, **EDGE),
        flat(puffs, WHITE, 0.7 if hp == 1 else 0.4),
        eyes(64, 72, 13, 7),
        smile(64, 84, 12, 6) if hp == 1 else stroke("M58 87q6 -5 12 0", "#7a2f2a", 3.5),
    )


KINDS = {"newcloud": Kind(cloud, fills=True, debris="puff", hue="#d9cdf2")}


def make():
    cover("newcloud", ("Center", (1, 1)))
    for hp, (fill, line) in COLORS.items():
        joints(f"newcloud{hp}", fill, line, **EDGE)
        ground(f"newcloud{hp}", 30)
        picture(f"cells/sprite_elicell_newcloudcorner{hp}", flat("M0 0H64V64H0Z", fill), size=(64, 64))
    effect("template_effecteli_newcloud1touch", smoke("#d9cdf2", 5))
    effect("template_effecteli_newcloud2touch", smoke("#d9cdf2", 7))
