"""A popcorn machine, and what it throws."""

from kinds.parts import *

CORN = "#fff0b8"


def stand():
    return (
        flat(box(20, 28, 88, 62, 4), "#7fc4e8"),
        flat(box(26, 32, 10, 52, 4), WHITE, 0.35),
    )


def heap():
    grains = [(30 + 17 * (i % 5) + 8 * (i // 5 % 2), 80 - 12 * (i // 5)) for i in range(20) if i // 5 % 2 == 0 or i % 5 < 4]
    return body("".join(circle(x, y, 9.5) for x, y in grains), CORN, 2.5) + "".join(
        stroke(f"M{x - 4} {y - 1}q4 -5 8 0", "#e0b050", 2.5) for x, y in grains
    )


def front():
    return (
        stroke("M21 30V88M107 30V88", dark(RED, 0.3), 6),
        body(box(14, 84, 100, 34, 8), RED, 4),
        flat("M32 86H46V116H32ZM57 86H71V116H57ZM82 86H96V116H82Z", WHITE),
        body("M10 34L24 10H104L118 34Z", RED, 4),
        flat("M36 12L30 33H46L49 12ZM66 12L67 33H83L79 12Z", WHITE),
    )


def shutter():
    """Pulled down for good."""
    slats = "".join(f"M22 {y}H106" for y in range(40, 90, 10))
    return body(box(18, 30, 92, 58, 4), GREY, 3), stroke(slats, dark(GREY, 0.25), 4)


def whole(hp):
    return *stand(), heap(), *front()


def popcorn(hp):
    puff = flower(64, 50, 24, 18, 6) + circle(64, 50, 24)
    bag = body("M30 58H98L90 118H38Z", RED, 4) + flat("M44 60H56L58 116H48ZM72 60H84L80 116H70Z", WHITE)
    if hp >= 2:
        return body(puff, CORN, 4), gloss(54, 38, 10, 6, -30, 0.9), bag
    return moved(0, 14, scaled(1.2, body(puff, CORN, 4), y=50, x=64), gloss(50, 40, 10, 6, -30, 0.9))


KINDS = {"popcornmachine": Kind(whole, debris="puff"), "popcorn": Kind(popcorn, debris="puff", hue=CORN)}


def make():
    def full(level, **more):
        return {"heap": {"scaleY": [0.02, 0.36, 0.7, 1.05][level - 1]}, "shutter": {"scaleY": 0.02, "alpha": 0}} | more

    jump = {"": {"scaleX": [[0, 1], [0.08, 1.12], [0.2, 0.95], [0.3, 1]], "scaleY": [[0, 1], [0.08, 0.86], [0.2, 1.08], [0.3, 1]]}}
    clips = {}
    for level in (1, 2, 3, 4):
        clips[f"lv{level}_idle"] = clip(1.2, full(level), moves={"heap": {"y": [[0, 0], [0.1, 0.03], [0.2, 0], [1.2, 0]]}})
        if level > 1:
            clips[f"lv{level}_hit"] = clip(0.3, full(level), full(level - 1), jump)
    clips["lv1_to_lv4"] = clip(0.6, full(1), full(4))
    shut = {"heap": {"scaleY": 0.02}}
    clips["close"] = clip(0.35, full(4), shut, jump)
    clips["closed"] = clip(1, shut)
    data("animations/popcornmachine", {"clips": clips})
    name = "sprite_elicell_popcornmachine_"
    template(
        "cells/template_elicell_popcornmachine",
        node(
            "skeletal",
            part("stand", name + "stand", *stand()),
            part("heap", name + "heap", heap(), at=(64, 90), order=1),
            part("shutter", name + "shutter", *shutter(), at=(64, 30), order=2),
            part("front", name + "front", *front(), order=3),
            Skeleton={"clips": "animations/popcornmachine.json"},
        ),
    )
