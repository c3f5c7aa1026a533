"""Chains around a piece: one, two, and a lock."""

from kinds.parts import *


def links(turn, *places):
    """Of a chain from corner to corner, counted from its middle."""
    return "".join(
        group(
            body(box(-16, -9, 32, 18, 9), GREY, 3),
            flat(box(-8, -3, 16, 6, 3), IRON),
            transform=f"translate({64 + 23 * i} {64 + 23 * i * turn}) rotate({45 * turn})",
        )
        for i in places
    )


def lock():
    return (
        stroke("M50 54V44Q50 30 64 30T78 44V54", dark(IRON, 0.4), 12),
        stroke("M50 54V44Q50 30 64 30T78 44V54", GREY, 6),
        body(box(40, 50, 48, 40, 9), YELLOW, 4),
        flat(circle(64, 66, 6) + "M61 68H67L69 80H59Z", "#5a3a10"),
    )


def chain(hp):
    return links(1, -2, -1, 0, 1, 2), links(-1, -2, -1, 0, 1, 2) if hp > 1 else "", *(lock() if hp > 2 else ())


KINDS = {"chain": Kind(chain, fills=True, hue=GREY)}

GONE = {"alpha": 0}
LEVELS = {
    3: {},
    2: {"all/lock": GONE | {"y": -0.5, "angle": 50}},
    1: {
        "all/lock": GONE,
        "all/left": GONE | {"x": -0.4, "y": -0.4, "angle": 40},
        "all/right": GONE | {"x": 0.4, "y": 0.1, "angle": -40},
    },
}


def make():
    clips = {}
    tug = {
        "all": {
            "scale": [[0, 1], [0.06, 0.9], [0.16, 1.08], [0.3, 1]],
            "angle": [[0, 0], [0.08, -6], [0.18, 5], [0.3, 0]],
        }
    }
    for hp, pose in LEVELS.items():
        swing = {"all/lock": {"angle": [[0, 0], [0.5, 5], [1.5, -5], [2, 0]]}} if hp == 3 else {}
        clips[f"lv{hp}_idle"] = clip(2, pose, moves=swing)
        clips[f"lv{hp}_click"] = clip(0.3, pose, moves=tug)
        if hp > 1:
            clips[f"lv{hp}_to_lv{hp - 1}"] = clip(0.35, pose, LEVELS[hp - 1], tug)
    animation("chain", clips)

    name, margin = "sprite_elicell_chain_", 7.86
    parts = (
        part("rear", name + "rear", links(1, -2, -1, 0, 1, 2), margin=margin),
        part("left", name + "left", links(-1, -2, -1), at=(30, 98), margin=margin, order=1),
        part("right", name + "right", links(-1, 0, 1, 2), at=(87, 41), margin=margin, order=2),
        part("lock", name + "lock", *lock(), at=(64, 36), margin=margin, order=3),
    )
    template("cells/template_elicell_chain", node("skeletal", node("all", *parts), Skeleton=moves_by("chain")))
    breaking("chain3destroy", YELLOW)
