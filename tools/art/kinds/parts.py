"""What the files of the kinds share."""

from dataclasses import dataclass
from typing import Callable

from effects import blast, effect, flash, particles, ring, shards, smoke, sparks, SHRINK
from output import data, node, picture, piece, sprite, template
from style import *


@dataclass
class Kind:
    """How something on the board looks. Each of its rows in the table of cells gets from this its pictures, its template
    and the effect of its breaking, unless its file has made them itself."""

    draw: Callable  # its picture, with the hit points that it has left
    grids: tuple = (1, 1)  # columns and rows that it covers
    fills: bool = False  # covers its grid to the edge
    goal: Callable | None = None  # what a goal counts, where that is only a part of it
    inside: dict | None = None  # a node of its template
    debris: str = "shard"  # what flies off: the look of the pieces, and their colour
    hue: str = WOOD


def inhabitant(picture, order, scale, place=(0, 0)):
    """What lives in some of them, and where. The game shows it."""
    return node(
        "inhabitant", Sprite=sprite(f"cells/{picture}", order), position=list(place), scale=scale, active=False
    )


# ---- Drawing


def lines(shape, color, width=4, opacity=0.7):
    return stroke(shape, dark(color, 0.3), width, opacity)


def crack(x, y, color, size=1.0):
    look = {"transform": f"translate({x} {y}) scale({size})"}
    return stroke("M0 0L10 14L2 22L14 38M10 14L24 18", color, 3.5, **look)


# ---- Effects


def breaking(name, color, debris="shard", **fields):
    """What is left of something; fields are those of its particles."""
    effect(
        name if name.startswith("template_") else f"template_effecteli_{name}",
        flash(light(color) + "88", 1.6),
        smoke(light(color, 0.6), 4, **fields),
        shards(light(color, 0.2), 7, debris, 0.9, **fields),
        sparks("#fff3b0", 3),
    )


def mist(rate, **fields):
    """Hangs around something as long as it plays."""
    return (smoke("#f2f8ff", 0, 0.8) | {"rate": rate, "loop": True, "duration": 1, "bursts": []} | fields,)


def trail(color):
    """Stays behind what flies."""
    return (
        particles(
            "spark",
            rate=40,
            inWorld=True,
            radius=0.15,
            startSpeed=0.3,
            lifetime=[0.3, 0.7],
            startSize=[0.15, 0.4],
            startColor=color,
            sizeOverLife=SHRINK,
        ),
    )
