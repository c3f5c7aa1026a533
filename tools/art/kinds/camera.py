"""A camera, and the photo that it takes."""

from kinds.parts import *


def camera(hp):
    return (
        body(box(40, 20, 46, 24, 8), IRON),
        body(box(10, 34, 108, 78, 16), RED),
        flat(box(10, 74, 108, 14, 0), WHITE, 0.85),
        body(circle(64, 72, 30), IRON, 4),
        body(circle(64, 72, 20), SKY, 3),
        gloss(56, 64, 7, 5),
        flat(circle(100, 48, 7), "#fff3b0"),
    )


def photo():
    return turned(
        -6,
        body(box(18, 12, 92, 104, 6), WHITE, 4),
        flat(box(27, 21, 74, 66, 3), SKY),
        flat("M27 87V70Q46 52 62 70Q80 60 101 74V87Z", GREEN),
        flat(circle(84, 36, 9), YELLOW),
    )


KINDS = {"camera": Kind(camera, hue=RED)}


def make():
    piece("photo", *photo())
