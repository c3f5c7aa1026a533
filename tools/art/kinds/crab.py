"""Bubbles, in which a crab may live."""

from kinds.parts import *

SMALL = [(106, 104), (22, 104), (106, 24)]  # one for each further hit


def large():
    return (
        flat(circle(64, 64, 54), "#bdeaff", 0.3),
        stroke(circle(64, 64, 54), "#57b6e8", 6),
        stroke(circle(64, 64, 49), WHITE, 3, 0.9),
        gloss(40, 34, 12, 7, -40, 0.9),
    )


def small(x, y):
    return (
        flat(circle(x, y, 17), "#c4efff", 0.85)
        + stroke(circle(x, y, 17), "#3f9fd0", 5)
        + gloss(x - 6, y - 6, 5, 3.5, -40, 0.95)
    )


def bubbles(hp):
    return *large(), *(small(*place) for place in SMALL[: hp - 1])


def claw(turn):
    """The left one, or its mirror image."""
    shape = body("M20 48C2 40 6 14 26 18L22 32L36 28C40 42 32 50 20 48Z", RED, 4)
    arm = stroke("M28 66L24 46", dark(RED, 0.3), 7)
    return group(arm, shape, transform=f"translate(64 0) scale({turn} 1) translate(-64 0)")


def trunk():
    legs = stroke("M30 92L12 104M36 102L24 116M98 92L116 104M92 102L104 116", dark(RED, 0.3), 7)
    return legs, body(circle(64, 78, 43, 33), RED), smile(64, 84, 20, 9)


def crab():
    return claw(1), claw(-1), *trunk(), eyes(64, 62, 15, 9)


KINDS = {"crab": Kind(bubbles, goal=crab, debris="bubble", hue=SKY)}


def make():
    sway = {"all": {"scaleX": [[0, 1], [0.5, 1.03], [1, 1]], "scaleY": [[0, 1], [0.5, 0.97], [1, 1]]}}
    snap = {"angle": [[0, 0], [0.2, -16], [0.35, 6], [0.5, -16], [0.7, 0], [1, 0]]}
    snap_back = {"angle": [[time, -angle] for time, angle in snap["angle"]]}
    wave = {"angle": [[0, 0], [0.15, -25], [0.3, 10], [0.45, -25], [0.6, 0]]}
    wave_back = {"angle": [[time, -angle] for time, angle in wave["angle"]]}
    free = {"all": {"scale": 1.3}}
    animation(
        "crab",
        {
            "idle1": clip(1, {}, moves=sway | {"all/eyes": BLINK}),
            "idle2": clip(1, {}, moves=sway | {"all/left": snap, "all/right": snap_back}),
            "appear": clip(
                0.3,
                {},
                moves={"all": {"scale": [[0, 0], [0.18, 1.2], [0.3, 1]], "y": [[0, -0.2], [0.18, 0.1], [0.3, 0]]}},
            ),
            "disappear": clip(
                0.2, {}, moves={"all": {"scale": [[0, 1], [0.06, 1.1], [0.2, 0]], "angle": [[0, 0], [0.2, 60]]}}
            ),
            "eliminate": clip(
                0.1,
                {},
                free,
                {"all/left": {"angle": [[0, 0], [0.1, -25]]}, "all/right": {"angle": [[0, 0], [0.1, 25]]}},
            ),
            "fly_idle": clip(0.6, free, moves={"all/left": wave, "all/right": wave_back}),
        },
    )

    def floating(i):
        return {"y": [[0, 0], [0.5 + 0.2 * i, 0.04], [2, 0]]}

    animation(
        "crabshell",
        {
            f"idle_shell{hp}": clip(
                2, {}, moves={f"small{i}": floating(i) | {"alpha": [[0, int(i < hp)]]} for i in (1, 2, 3)}
            )
            for hp in (1, 2, 3, 4)
        },
    )
    name = "sprite_elicell_crab_"
    parts = (
        part("left", name + "left", claw(1), at=(28, 66)),
        part("right", name + "right", claw(-1), at=(100, 66)),
        part("trunk", name + "trunk", *trunk(), order=1),
        part("eyes", name + "eyes", eyes(64, 62, 15, 9), at=(64, 62), order=2),
    )
    shell = (
        part("large", name + "large", *large(), order=3),
        *(part(f"small{i}", f"{name}small{i}", small(*place), at=place, order=4) for i, place in enumerate(SMALL, 1)),
    )
    foam = particles("bubble", rate=3, radius=0.4, startSpeed=[0.1, 0.4], lifetime=1, startSize=[0.1, 0.25], order=5)
    template(
        "cells/template_elicell_crab",
        node("shadow", Sprite=sprite()),
        node(
            "skin1",
            node("crab", node("all", *parts), Skeleton=moves_by("crab"), scale=0.76),
            node("shell", *shell, Skeleton=moves_by("crabshell")),
            node("foam", Particles=foam | {"playOnWake": True}),
        ),
    )
