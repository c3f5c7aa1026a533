"""A box of rockets in the colours of the pieces."""

from kinds.parts import *
from pieces import COLORS

SIZE = (256, 256)


def rocket_box(hp):
    """Two by two grids: covered, with a bolt for a second cover, or open. The rockets stand between its boards."""
    if hp <= 4:
        return body(box(10, 10, 236, 236, 24), WOOD, 6), flat(box(26, 24, 204, 204, 14), "#7a4d28")
    bolts = (
        stroke("M40 40L216 216M216 40L40 216", dark(IRON, 0.45), 30) + stroke("M40 40L216 216M216 40L40 216", GREY, 20)
        if hp >= 6
        else "".join(crack(x, y, dark(WOOD, 0.45), 2) for x, y in ((30, 30), (190, 160)))
    )
    return (
        body(box(10, 10, 236, 236, 24), light(WOOD, 0.1), 6),
        lines("M12 90H244M12 168H244", WOOD),
        bolts,
        body(circle(128, 128, 54), NIGHT, 5),
        scaled(0.92, moved(82, 80, small_rocket(RED)), x=128, y=128),
    )


def small_rocket(color):
    return (
        flat("M32 74Q46 112 60 74Z", "#ffb13d")
        + flat("M38 74Q46 96 54 74Z", SHINE)
        + body("M46 4C64 20 70 40 66 74H26C22 40 28 20 46 4Z", color, 4)
        + flat(circle(46, 40, 10), WHITE)
        + body(polygon((26, 56), (10, 80), (28, 76)) + polygon((66, 56), (82, 80), (64, 76)), YELLOW, 3)
    )


KINDS = {
    "rocket": Kind(
        rocket_box, grids=(2, 2), goal=lambda: scaled(1.3, moved(4, 2, small_rocket(RED)), x=0, y=0), debris="splinter"
    )
}


def board(name, top, height, order):
    """One of the boards that hold the rockets."""
    drawn = body(box(18, top, 220, height, 10), light(WOOD, 0.15), 5), lines(f"M40 {top + height / 2}H216", WOOD, 4)
    return part(name, f"sprite_elicell_rocket_{name}", *drawn, size=SIZE, margin=0, order=order)


def make():
    for number, (hue, _) in COLORS.items():
        picture(f"cells/sprite_elicell_rocket_color{number}", moved(18, 14, small_rocket(hue)))
    places = {1: (76, 66), 2: (180, 66), 3: (76, 166), 4: (180, 166)}
    rockets = [
        node(str(i), Sprite=sprite(order=1 if i < 3 else 3), position=offset(at, SIZE, 0), scale=1.05)
        for i, at in places.items()
    ]
    parts = ("big", "small0", "small1", "small2")
    template(
        "cells/template_elicell_rocket",
        node(
            "root",
            node("back", Sprite=sprite()),
            *rockets,
            board("front1", 104, 36, 2),
            board("front2", 204, 40, 4),
        ),
        node(
            "flights",
            *(node(str(i), *(flying(f"flights/{i}/{name}", color="#ffd36b") for name in parts)) for i in places),
        ),
    )
    breaking("rocket_04", WOOD, "splinter")
    breaking("rocketdestroy", WOOD, "splinter")
    effect("template_effecteli_rocket_01", *trail("#ffd36b"), *mist(20, inWorld=True))
    effect("template_effecteli_rocket_02", flash("#ffe9a0", 3), sparks("#fff6c8", 14, 1.4))
    effect("template_effecteli_rocket_03", *blast(0.6))
