"""Clouds with a face, which join those beside them."""

from kinds.parts import *

COLORS = {1: ("#efe8fb", "#9d8cc4"), 2: ("#c3b3ea", "#6d5a9c")}


def cloud(hp):
    fill, line = COLORS[min(hp, 2)]
    puffs = "".join(circle(x, y, r) for x, y, r in [(44, 44, 17), (70, 36, 20), (92, 50, 14), (58, 54, 18), (80, 56, 16)])
    return (
        plate(fill, line, radius=28),
        flat(puffs, WHITE, 0.65 if hp == 1 else 0.35),
        eyes(64, 74, 16, 7),
        smile(64, 88, 14, 6) if hp == 1 else stroke("M57 92q7 -6 14 0", "#7a2f2a", 3.5),
    )


KINDS = {"newcloud": Kind(cloud, fills=True, debris="puff", hue="#d9cdf2")}


def make():
    cover("newcloud", ("Center", (1, 1)))
    for hp, (fill, line) in COLORS.items():
        joints(f"newcloud{hp}", fill, line)
        ground(f"newcloud{hp}", 30)
        picture(f"cells/sprite_elicell_newcloudcorner{hp}", flat("M0 0H64V64H0Z", fill), size=(64, 64))
    effect("template_effecteli_newcloud1touch", smoke("#d9cdf2", 5))
    effect("template_effecteli_newcloud2touch", smoke("#d9cdf2", 7))
