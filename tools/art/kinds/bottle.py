"""A letter in a bottle, tied up with ropes."""

from kinds.parts import *


def glass():
    return (
        body("M52 14H76V40C96 48 98 58 98 70V104Q98 118 84 118H44Q30 118 30 104V70C30 58 32 48 52 40Z", TEAL),
        body(box(50, 6, 28, 16, 5), WOOD, 3),
    )


def letter():
    return body("M50 62L80 70L74 104L44 96Z", CREAM, 3) + lines("M54 74L72 79M52 83L70 88", RED, 4)


def ropes():
    ways = "M30 62L98 104M30 104L98 62"
    return (
        stroke(ways, dark(SAND, 0.55), 15),
        stroke(ways, SAND, 9),
        body(circle(64, 83, 11), SAND, 4),
    )


def bottle(hp):
    return *glass(), letter(), gloss(42, 66, 5, 18, 6), *(ropes() if hp > 1 else ())


KINDS = {"bottle": Kind(bottle, debris="splint", hue=TEAL)}


def make():
    free = {"all/ropes": {"alpha": 0, "scale": 1.6, "y": -0.15}}
    sway = {
        "all": {"angle": [[0, 0], [0.6, 3], [1.8, -3], [2.4, 0]]},
        "all/letter": {"y": [[0, 0], [1.2, 0.04], [2.4, 0]]},
    }
    hop = {"all": {"y": [[0, 0], [0.12, 0.12], [0.25, 0]], "scaleX": [[0, 1], [0.08, 0.9], [0.25, 1.1], [0.35, 1]]}}
    flat_out = {"all": {"scaleX": [[0, 1], [0.15, 1.25]], "scaleY": [[0, 1], [0.15, 0.8]]}}
    animation(
        "bottle",
        {
            "lv2_idle": clip(2.4, {}, moves={"all": {"angle": [[0, 0], [2.4, 0]]}}),
            "lv1_idle": clip(2.4, free, moves=sway),
            "lv2_to_lv1": clip(0.35, {}, free, hop),
            "crush": clip(0.15, free, moves=flat_out),
        },
    )
    name = "sprite_elicell_bottle_"
    parts = (
        part("glass", name + "glass", *glass()),
        part("letter", name + "letter", letter(), at=(62, 83), order=1),
        part("gloss", name + "gloss", gloss(42, 66, 5, 18, 6), order=2),
        part("ropes", name + "ropes", *ropes(), at=(64, 83), order=3),
    )
    template(
        "cells/template_elicell_bottle",
        node("shadow", Sprite=sprite()),
        node("skeletal1", node("all", *parts), Skeleton=moves_by("bottle")),
    )
    breaking("bottle2destroy", SAND, "splinter")
