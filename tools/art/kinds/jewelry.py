"""A jewel, which may be in a rock."""

from kinds.parts import *

ROCK = "#9a8fa8"


def gem(hp):
    return (
        body(polygon((34, 22), (94, 22), (118, 52), (64, 116), (10, 52)), TEAL),
        flat(polygon((34, 22), (46, 52), (10, 52)), WHITE, 0.45),
        flat(polygon((46, 52), (82, 52), (64, 116)), WHITE, 0.3),
        stroke("M10 52H118M34 22L46 52L64 116L82 52L94 22M46 52L64 22L82 52", WHITE, 3, 0.7),
    )


def lower():
    return body("M10 66L30 74L46 62L66 78L88 64L118 70L112 104L86 120H38L14 104Z", ROCK) + lines(
        "M34 88L50 96L46 110M84 82L94 98", ROCK
    )


def upper():
    return (
        body("M10 66L14 30L40 10H84L112 28L118 70L88 64L66 78L46 62L30 74Z", light(ROCK, 0.12)),
        body(polygon((50, 24), (82, 24), (92, 38), (66, 64), (40, 38)), TEAL, 4),
        stroke("M40 38H92M56 38L66 62L76 38", WHITE, 2.5, 0.7),
    )


def jewelry(hp):
    return *gem(hp), lower() if hp > 1 else "", *(upper() if hp > 2 else ())


KINDS = {"jewelry": Kind(jewelry, debris="splint", hue=TEAL)}


def make():
    lv2 = {"all/upper": {"alpha": 0, "y": 0.4, "angle": 30}}
    lv1 = lv2 | {"all/lower": {"alpha": 0, "y": -0.4, "angle": -20}}
    dull, bright = {"alpha": [[0, 0], [2.4, 0]]}, {
        "alpha": [[0, 0], [1.7, 0], [1.9, 1], [2.2, 0], [2.4, 0]],
        "angle": [[0, 0], [1.7, 0], [2.2, 90], [2.4, 90]],
        "scale": [[0, 0.4], [1.7, 0.4], [1.95, 1.1], [2.2, 0.4], [2.4, 0.4]],
    }
    hop = {"all": {"scale": [[0, 1], [0.08, 0.85], [0.2, 1.1], [0.3, 1]]}, "all/glint": dull}
    flash_by = {
        "all/glint": {
            "alpha": [[0, 0], [0.1, 1], [0.35, 0], [0.4, 0]],
            "angle": [[0, 0], [0.4, 90]],
            "scale": [[0, 0.5], [0.15, 1.5], [0.4, 0.5]],
        },
        "all": {"scaleX": [[0, 1], [0.2, 0.86], [0.4, 1]]},
    }
    animation(
        "jewelry",
        {
            "lv3_idle": clip(2.4, {}, moves={"all/glint": dull}),
            "lv3_hit": clip(0.3, {}, lv2, hop),
            "lv2_idle": clip(2.4, lv2, moves={"all/glint": dull}),
            "lv2_hit": clip(0.3, lv2, lv1, hop),
            "lv1_idle": clip(2.4, lv1, moves={"all/glint": bright}),
            "lv1_collect": clip(0.4, lv1, moves=flash_by),
        },
    )
    name = "sprite_elicell_jewelry_"
    parts = (
        part("gem", name + "gem", *gem(1)),
        part("lower", name + "lower", lower(), at=(64, 92), order=1),
        part("upper", name + "upper", *upper(), at=(64, 40), order=2),
        part("glint", name + "glint", flat(star(40, 38, 26, 6, 4), WHITE), at=(40, 38), order=3),
    )
    template(
        "cells/template_elicell_jewelry",
        node("shadow", Sprite=sprite()),
        node("skeletal", node("all", *parts), Skeleton=moves_by("jewelry")),
    )
