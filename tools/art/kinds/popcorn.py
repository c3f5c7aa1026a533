"""A popcorn machine, and what it throws."""

from kinds.parts import *

CORN = "#fff0b8"


def stand():
    return (
        flat(box(20, 28, 88, 62, 4), "#7fc4e8"),
        flat(box(26, 32, 10, 52, 4), WHITE, 0.35),
    )


def heap():
    grains = [(30 + 17 * i + 8 * (row % 2), 80 - 12 * row) for row in range(4) for i in range(5 - row % 2)]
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


def bag():
    return body("M30 58H98L90 118H38Z", RED, 4) + flat("M44 60H56L58 116H48ZM72 60H84L80 116H70Z", WHITE)


def puff():
    return body(flower(64, 50, 24, 18, 6) + circle(64, 50, 24), CORN, 4) + gloss(54, 38, 10, 6, -30, 0.9)


def popcorn(hp):
    return (puff(), bag()) if hp >= 2 else (moved(0, 14, scaled(1.2, puff(), x=64, y=50)),)


KINDS = {"popcornmachine": Kind(whole, debris="puff"), "popcorn": Kind(popcorn, debris="puff", hue=CORN)}


def make():
    def full(level, **more):
        return {"heap": {"scaleY": [0.02, 0.36, 0.7, 1.05][level - 1]}, "shutter": {"scaleY": 0.02, "alpha": 0}} | more

    clips = {}
    for level in (1, 2, 3, 4):
        pops = {"heap": {"y": [[0, 0], [0.1, 0.03], [0.2, 0], [1.2, 0]]}}
        clips[f"lv{level}_idle"] = clip(1.2, full(level), moves=pops)
        if level > 1:
            clips[f"lv{level}_hit"] = clip(0.3, full(level), full(level - 1), HOP)
    clips["lv1_to_lv4"] = clip(0.6, full(1), full(4))
    shut = {"heap": {"scaleY": 0.02}}
    clips["close"] = clip(0.35, {"shutter": {"scaleY": 0.02, "alpha": 0}}, {}, HOP)
    clips["closed"] = clip(1, shut)
    animation("popcornmachine", clips)
    name = "sprite_elicell_popcornmachine_"
    template(
        "cells/template_elicell_popcornmachine",
        node(
            "skeletal",
            part("stand", name + "stand", *stand()),
            part("heap", name + "heap", heap(), at=(64, 90), order=1),
            part("shutter", name + "shutter", *shutter(), at=(64, 30), order=2),
            part("front", name + "front", *front(), order=3),
            Skeleton=moves_by("popcornmachine"),
        ),
    )

    loose = {"bag": {"alpha": 0}, "puff": {"scale": 1.2, "y": -0.12}}
    clips = {}
    for hp, pose in ((1, loose), (2, {})):
        clips[f"popcorn_lv{hp}_idle"] = clip(1, pose)
        shakes = {"puff": {"angle": [[0, 0], [0.1, 9], [0.2, -6], [0.3, 0]]}}
        clips[f"popcorn_down_lv{hp}"] = clip(0.3, pose, moves=shakes)
    tears = {"bag": {"alpha": [[0, 1], [0.3, 0]], "y": [[0, 0], [0.3, -0.4]], "scaleX": [[0, 1], [0.3, 1.4]]}}
    clips["popcorn_lv2_hit"] = clip(0.35, {}, loose, tears)
    clips["popcorn_lv1_hit"] = clips["popcorn_down_lv1"]
    animation("popcorn", clips)
    template(
        "cells/template_elicell_popcorn",
        node("shadow", Sprite=sprite()),
        node(
            "skeletal1",
            part("puff", "sprite_elicell_popcorn_puff", puff(), at=(64, 50)),
            part("bag", "sprite_elicell_popcorn_bag", bag(), at=(64, 88), order=1),
            Skeleton=moves_by("popcorn"),
        ),
    )
