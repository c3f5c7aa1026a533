"""Bubbles, in which a crab may live."""

import math

from kinds.parts import *


def bubbles(hp):
    """Something may live in them."""
    around = [
        bubble(64 + 44 * math.cos(a), 64 + 44 * math.sin(a), 15)
        for a in [math.radians(40 + 360 * i / 6) for i in range(6)]
    ]
    return (
        flat(circle(64, 64, 50), "#8fdcff", 0.36),
        stroke(circle(64, 64, 51), "#3f9fd0", 6),
        stroke(circle(64, 64, 46), WHITE, 1 + hp, 0.9),
        gloss(44, 40, 12, 8, -40, 0.9),
        "".join(around[: 2 * (hp - 1)]),
    )


def bubble(x, y, radius):
    return (
        flat(circle(round(x, 1), round(y, 1), radius), "#d9f4ff", 0.55)
        + stroke(circle(round(x, 1), round(y, 1), radius), "#5fb5dc", 3, 0.9)
        + gloss(x - radius / 3, y - radius / 3, radius / 4, radius / 6, -40, 0.9)
    )


def crab():
    claws = body(
        "M20 48C2 40 6 14 26 18L22 32L36 28C40 42 32 50 20 48Z"
        + "M108 48C126 40 122 14 102 18L106 32L92 28C88 42 96 50 108 48Z",
        RED,
        4,
    )
    legs = stroke(
        "M30 92L12 104M36 102L24 116M98 92L116 104M92 102L104 116M26 60L22 46M102 60L106 46", dark(RED, 0.3), 7
    )
    return legs, claws, body(circle(64, 78, 43, 33), RED), eyes(64, 62, 15, 9), smile(64, 84, 20, 9)


KINDS = {
    "crab": Kind(
        bubbles, goal=crab, inside=inhabitant("sprite_elicell_crab", order=-1, scale=0.78), debris="bubble", hue=SKY
    )
}


def make():
    effect(
        "template_effecteli_crab4bubbleidle",
        particles("bubble", rate=3, radius=0.4, startSpeed=[0.1, 0.4], lifetime=1, startSize=[0.1, 0.25]),
    )
