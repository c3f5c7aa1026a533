"""A sandwich that is cut, and whose halves fly off."""

from kinds.parts import *

BREAD = "#e2a657"


def big():
    seeds = [(36, 36), (58, 28), (82, 34), (50, 44), (96, 44), (74, 44)]
    return (
        body(box(10, 96, 108, 22, 10), BREAD, 4),
        flat("M6 92Q18 108 30 92T54 92T78 92T102 92L122 92L118 84H10Z", GREEN),
        body(box(12, 76, 104, 13, 6), RED, 3),
        flat(polygon((10, 72), (118, 72), (98, 88), (76, 72)), YELLOW),
        body(box(12, 58, 104, 15, 7), "#8a4a2e", 3),
        body("M10 54C6 8 122 8 118 54Z", BREAD),
        flat("".join(circle(x, y, 3.5, 2.5) for x, y in seeds), CREAM),
        gloss(34, 28, 12, 5, -28),
    )


def small():
    """A half: a triangle with its filling to the front."""
    return (
        body(polygon((14, 44), (114, 44), (64, 16)), light(BREAD, 0.3), 5),
        body(box(12, 44, 104, 15, 5), BREAD, 4),
        flat("M10 60Q20 74 32 62T56 62T80 62T104 62L118 60Z", GREEN),
        body(box(14, 68, 100, 11, 5), RED, 3),
        flat(polygon((12, 79), (116, 79), (92, 92), (60, 80), (34, 90)), YELLOW),
        body(box(12, 90, 104, 17, 6), BREAD, 4),
        gloss(58, 34, 14, 4, 0, 0.5),
    )


def sandwich(hp):
    return big() if hp >= 2 else small()


KINDS = {"sandwich": Kind(sandwich, goal=small, hue=ORANGE)}


def make():
    half = "sprite_elicell_sandwich1"
    animation(
        "sandwich",
        {
            f"cut_fly_{side}": {"length": 0.6, "nodes": {"picture": {"angle": [[0, 0], [0.3, lean], [0.6, 0]]}}}
            for side, lean in (("L", 35), ("R", -35))
        },
    )

    def tumble(side):
        return moves_by("sandwich", f"cut_fly_{side}")

    whole, half_left = {"small": {"alpha": 0}}, {"big": {"alpha": 0}}

    def lands(part, pose):
        return clip(0.4, pose, moves={part: squeezed((0, 1.05), (0.1, 0.82), (0.25, 1.06), (0.4, 1))})

    def wobbles(part, pose):
        return clip(2.4, pose, moves={part: squeezed((0, 1), (0.25, 0.94), (0.5, 1.02), (0.7, 1), (2.4, 1))})

    animation(
        "sandwichidle",
        {
            "big_idle": wobbles("big", whole),
            "small_idle": wobbles("small", half_left),
            "big_down": lands("big", whole),
            "small_down": lands("small", half_left),
        },
    )
    template(
        "cells/template_elicell_sandwich",
        node("shadow", Sprite=sprite()),
        node(
            "skeletal1",
            part("big", "sprite_elicell_sandwich_big", *big()),
            part("small", "sprite_elicell_sandwich_small", *small()),
            Skeleton=moves_by("sandwichidle"),
        ),
        flying("l", half, "#ffe9b0", tumble("L"), position=[-0.3, 0]),
        flying("r", half, "#ffe9b0", tumble("R"), position=[0.3, 0]),
    )
