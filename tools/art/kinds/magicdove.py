"""A conjurer's dove, and the card that it throws."""

from kinds.parts import *


def dove(hp):
    bird = (
        body("M34 62C20 30 50 12 70 24C88 10 112 22 104 36C122 58 96 92 62 88C40 86 34 74 34 62Z", WHITE),
        body("M50 52C70 40 96 52 92 72C76 84 56 74 50 52Z", "#dfe9f7", 3),
        eyes(90, 36, 0, 6),
        body(polygon((104, 34), (118, 40), (104, 44)), ORANGE, 2),
    )
    top = (
        body("M20 98C18 112 110 112 108 98C108 90 20 90 20 98Z", NIGHT, 4)
        + body("M36 96L30 58C40 66 88 66 98 58L92 96Z", NIGHT, 4)
        + flat("M34 80H94L93 92H36Z", RED)
    )
    return (
        (scaled(0.9, *bird, y=30), top)
        if hp == 1
        else (
            top,
            body("M30 60C30 48 98 48 98 60C98 70 30 70 30 60Z", "#525f8a", 4),
            turned(35, body(box(58, 6, 9, 62, 4), NIGHT, 2), flat(box(58, 6, 9, 12, 3), WHITE)),
            flat(star(94, 28, 13, 5), YELLOW),
        )
    )


def card():
    return turned(
        8,
        body(box(24, 8, 80, 112, 10), WHITE, 4),
        scaled(
            0.5, flat("M64 110C-6 64 12 20 38 22C54 22 64 38 64 42C64 38 74 22 90 22C116 20 134 64 64 110Z", RED), y=62
        ),
    )


KINDS = {"magicdove": Kind(dove, debris="feather")}


def make():
    piece("poker", *card())
    breaking("template_elicell_pigeondestroy", WHITE, "feather")
    effect("template_effecteli_pokertrail", *trail("#ffc7d8"))
