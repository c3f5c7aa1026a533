"""A box of bulbs in the colours of the pieces."""

import math

from kinds.parts import *
from pieces import COLORS


def light_box(hp):
    """Two by two grids. The game puts in the bulbs that still burn."""
    angles = [math.radians(45 * i) for i in range(8)]
    sockets = "".join(
        body(circle(128 + 86 * math.sin(a), 128 - 86 * math.cos(a), 15), "#5b6680", 4) for a in angles
    )
    return (
        body(box(10, 10, 236, 236, 40), PURPLE, 6),
        flat(box(24, 24, 208, 208, 30), dark(PURPLE, 0.45)),
        sockets,
        body(star(128, 132, 44, 20), YELLOW, 4),
    )


def bulb(color):
    return (glow(64, 64, 34, color, 0.8), body(circle(64, 64, 17), light(color, 0.2), 4), gloss(59, 58, 6, 4))


KINDS = {
    "lightbox": Kind(
        light_box,
        grids=(2, 2),
        goal=lambda: (glow(64, 64, 62, YELLOW), body(circle(64, 64, 34), YELLOW), gloss(54, 52, 12, 7)),
        debris="splint",
    )
}


def make():
    for number, (hue, _) in COLORS.items():
        picture(f"cells/sprite_elicell_lightbox_color{number}", *bulb(hue))
    for number, hue in enumerate([PURPLE, RED, YELLOW, BLUE, GREEN]):
        breaking(f"lightbox{number}destroy", hue, "splint")
    effect("template_effecteli_lightboxbomb", *blast(1.2))
