"""A box of rockets in the colours of the pieces."""

from kinds.parts import *
from pieces import COLORS


def rocket_box(hp):
    """Two by two grids. The game puts in the rockets that are left."""
    cover = (
        body(box(10, 10, 236, 236, 24), light(WOOD, 0.1), 6)
        + lines("M12 90H244M12 168H244", WOOD)
        + flat(star(128, 130, 48, 22), YELLOW)
    )
    if hp >= 5:
        return (cover,)
    return body(box(10, 10, 236, 236, 24), WOOD, 6), flat(box(26, 26, 204, 204, 14), "#7a4d28")


def small_rocket(color):
    return (
        body("M46 4C64 20 70 40 66 74H26C22 40 28 20 46 4Z", color, 4)
        + flat(circle(46, 40, 10), WHITE)
        + body(polygon((26, 56), (10, 80), (28, 76)) + polygon((66, 56), (82, 80), (64, 76)), YELLOW, 3)
    )


KINDS = {
    "rocket": Kind(
        rocket_box, grids=(2, 2), goal=lambda: scaled(1.3, moved(4, 6, small_rocket(RED)), x=0, y=0), debris="splinter"
    )
}


def make():
    for number, (hue, _) in COLORS.items():
        picture(f"cells/sprite_elicell_rocket_color{number}", moved(18, 18, small_rocket(hue)))
    breaking("rocket_04", WOOD, "splinter")
    breaking("rocketdestroy", WOOD, "splinter")
    effect("template_effecteli_rocket_01", *trail("#ffd36b"), *mist(20, inWorld=True))
    effect("template_effecteli_rocket_02", flash("#ffe9a0", 3), sparks("#fff6c8", 14, 1.4))
    effect("template_effecteli_rocket_03", *blast(0.6))
