"""A barrel of gunpowder, with a lamp for each hit that it still takes."""

from kinds.parts import *

LAMPS = [(31, 29), (53, 29), (75, 29), (97, 29)]


def barrel(color):
    return (
        body("M28 14H100C114 46 114 82 100 116H28C14 82 14 46 28 14Z", color),
        lines("M46 44C42 60 42 78 46 92M82 44C86 60 86 78 82 92", color),
        body("M21 18H107L110 41H18Z", IRON, 3) + body("M19 92H109L106 105H22Z", IRON, 3),
        flat(circle(64, 67, 22), CREAM),
        flat("M64 49C76 59 79 69 74 78C71 86 57 86 54 78C50 69 61 64 64 49Z", RED),
    )


def lamp(x, y):
    return flat(circle(x, y, 9.5), "#4a2a10") + flat(circle(x, y, 7.5), YELLOW) + flat(circle(x - 2, y - 2, 3), WHITE)


def bomb(hp):
    return *barrel(RED if hp == 1 else WOOD), *(lamp(*place) for place in LAMPS[:hp])


KINDS = {"barrelbomb": Kind(bomb, debris="splinter")}


def pose(hp):
    """The lamps that have gone out lie above it."""
    gone = {f"all/lamp{i}": {"alpha": 0, "y": 0.4, "scale": 1.8} for i in range(hp + 1, 5)}
    return gone | {"all/red": {"alpha": int(hp == 1)}}


def make():
    hop = {
        "all": {
            "scaleX": [[0, 1], [0.08, 1.12], [0.2, 0.94], [0.3, 1]],
            "scaleY": [[0, 1], [0.08, 0.86], [0.2, 1.08], [0.3, 1]],
        }
    }
    # The last one doesn't stand still.
    ticks = {"all": {"scale": [[0, 1], [0.3, 1.05], [0.6, 1]], "angle": [[0, 0], [0.15, 2], [0.45, -2], [0.6, 0]]}}
    clips = {f"lv{hp}_idle": clip(0.6, pose(hp), moves=ticks if hp == 1 else {}) for hp in (1, 2, 3, 4)}
    clips |= {f"lv{hp}_to_lv{hp - 1}": clip(0.3, pose(hp), pose(hp - 1), hop) for hp in (2, 3, 4)}
    clips["crush"] = clip(0.15, pose(1), pose(0) | pose(1), {"all": {"scale": [[0, 1], [0.05, 0.85], [0.15, 1.25]]}})
    clips["crush_idle"] = clip(
        0.08,
        pose(0) | pose(1),
        moves={
            "all": {
                "scale": [[0, 1.25], [0.04, 1.32], [0.08, 1.25]],
                "angle": [[0, 0], [0.02, 5], [0.06, -5], [0.08, 0]],
            }
        },
    )
    animation("barrelbomb", clips)

    name = "sprite_elicell_barrelbomb_"
    picture_of = {i: lamp(*place) for i, place in enumerate(LAMPS, 1)}
    parts = (
        part("wood", name + "wood", *barrel(WOOD)),
        part("red", name + "red", *barrel(RED), order=1),
        *(part(f"lamp{i}", f"{name}lamp{i}", drawn, at=LAMPS[i - 1], order=2) for i, drawn in picture_of.items()),
    )
    template(
        "cells/template_elicell_barrelbomb",
        node("shadow", Sprite=sprite()),
        node("skeletal1", node("all", *parts), Skeleton=moves_by("barrelbomb")),
    )
    for hp in (2, 3, 4):
        breaking(f"barrelbomb{hp}destroy", YELLOW, "splinter")
    effect(
        "template_effecteli_barrelbomb1destroy",
        flash("#ffd27a", 3),
        ring("#ff9a3c", 3),
        smoke("#8a7a70", 8, 1.3),
        shards(WOOD, 10, "splinter", 1.3),
        sparks(SHINE, 8, 1.2),
    )
