"""What special pieces become on their way: flying, and two of them joined."""

import math

from effects import flash, force, group_of, particles, ring
from output import animation, course, moves_by, node, sprite, template
from pieces import look_of, skeleton
from style import *

GRID = 1.28
# Where the piece comes from that was moved onto the other, by the direction of the swap.
SIDES = {1: (GRID, 0), 2: (0, -GRID), 3: (-GRID, 0), 4: (0, GRID)}
# The names of clips end with one of these, by the direction; the effects were given theirs one after the other.
LINE = {1: "_lr1", 2: "_ud2", 3: "_lr2", 4: "_ud1"}
BOMB_LINE = {1: "_lr2", 2: "_ud1", 3: "_lr1", 4: "_ud2"}
BOMB2 = {1: "left_right2", 2: "up_down1", 3: "left_right1", 4: "up_down2"}
WINDING = {1: "_winding_lr1", 2: "_winding_ud1", 3: "_winding_lr2", 4: "_winding_ud2"}
SHORT = {"row": "rocketH", "col": "rocketS", "bomb": "bomb", "fly": "fly"}

MEET = 0.18  # seconds until both are in one place


def join(own, other, side):
    """One piece moves into another, and both swell until they go off."""
    x, y = SIDES[side]
    swell = [[0, 1], [MEET, 1.1], [0.23, 0.95], [0.33, 1.4]]
    return {
        "length": 0.33,
        "nodes": {
            own: {"active": [[0, 1]], "scale": swell},
            other: {"active": [[0, 1]], "scale": swell, "x": [[0, x], [MEET, 0]], "y": [[0, y], [MEET, 0]]},
        },
    }


def strike(own, other, side):
    """Two that lie on each other already part a little, strike, and swell."""
    x, y = (way / GRID for way in SIDES[side])

    def half(sign):
        return {
            "active": [[0, 1]],
            "scale": [[0, 1], [0.12, 0.92], [0.22, 1.05], [0.33, 1.4]],
            "x": [[0, 0], [0.12, 0.3 * sign * x], [0.22, 0]],
            "y": [[0, 0], [0.12, 0.3 * sign * y], [0.22, 0]],
        }

    return {"length": 0.33, "nodes": {own: half(-1), other: half(1)}}


def wind(own, other, side):
    """Both leave the place where they met, turn around each other, and meet again, as long as they fly."""
    x, y = SIDES[side]
    start = math.atan2(y, x)
    length, steps, reach = 1.2, 12, 0.45

    def way(turn):
        def at(share):
            angle = start + turn + 4 * math.pi * share
            distance = reach * min(1, 2.5 * math.sin(math.pi * share))
            return distance * math.cos(angle), distance * math.sin(angle)

        return {
            "active": [[0, 1]],
            "scale": [[0, 1], [0.15, 0.8], [length - 0.15, 0.8], [length, 1]],
            "x": course(lambda share: at(share)[0], length, steps),
            "y": course(lambda share: at(share)[1], length, steps),
        }

    return {"length": length, "nodes": {own: way(math.pi), other: way(0)}}


def pair(name, clips, looks, **members):
    """A skeleton with several pieces, of which each clip shows those that it is about."""
    parts = [node(look, *look_of(look.rstrip("2"), 10 * i, **members), active=False) for i, look in enumerate(looks)]
    return node(name, *parts, Skeleton=moves_by(clips))


def bursts(name, colors):
    """What shoots out along the way that the piece was moved, for each of the two ways."""

    def way(suffix, angle):
        sides = [
            particles(
                "streak",
                5,
                along=True,
                **{"from": "cone"},
                radius=0.3,
                spread=14,
                emitterAngles=[0, 0, angle + turn],
                startSpeed=[5, 9],
                drag=4,
                lifetime=[0.25, 0.4],
                startSize=[0.15, 0.3],
                startColor=colors,
            )
            for turn in (90, -90)
        ]
        return group_of(f"template_effecteli_{name}_{suffix}", flash(light(colors), 2.6), *sides)

    return [way("lr", 0), way("ud", 90)]


def clips_of(ends, pairs, motion, name):
    return {
        name(own, other) + ends[side]: motion(own, other + "2" * (own == other), side)
        for own, other in pairs
        for side in SIDES
    }


def make():
    lines = ("row", "col")
    animation(
        "line2",
        clips_of(LINE, [(a, b) for a in lines for b in lines], join, lambda own, other: f"{SHORT[own]}_{SHORT[other]}"),
    )
    animation(
        "bombline",
        clips_of(
            BOMB_LINE,
            [("bomb", a) for a in lines] + [(a, "bomb") for a in lines],
            join,
            lambda own, other: SHORT[own] + SHORT[other],
        ),
    )
    animation("bomb2", clips_of(BOMB2, [("bomb", "bomb")], strike, lambda own, other: ""))
    animation(
        "flypair",
        clips_of(
            WINDING,
            [(a, "fly") for a in ("row", "col", "bomb")] + [("fly", a) for a in ("row", "col", "bomb")],
            wind,
            winding_name,
        ),
    )

    template(
        "effects/template_effecteli_rocketcombine",
        pair("skeletal1", "line2", ["row", "row2", "col", "col2"]),
        *bursts("line2", YELLOW),
    )
    template(
        "effects/template_effecteli_bomblinecombine",
        pair("skeletal1", "bombline", ["bomb", "row", "col"]),
        *bursts("bombline", ORANGE),
    )
    template(
        "effects/template_effecteli_bomb2combine",
        pair("skeletal1", "bomb2", ["bomb", "bomb2"]),
        *bursts("bomb2", ORANGE),
    )

    shade = {"color": "#00000040"}
    carried = ["row", "col", "bomb", "fly"]
    template(
        "effects/template_effecteli_flybomblinecombine",
        pair("shadow", "flypair", carried, **shade),
        pair("skeletal1", "flypair", carried),
    )
    template(
        "effects/template_effecteli_fly",
        node("shadow", Sprite=sprite("cells/sprite_elicell_fly", -1)),
        skeleton("skeletal1", "fly"),
    )
    rainbows()


def winding_name(own, other):
    """A rocket's name ends with its way, wherever it stands."""
    way = next((SHORT[one][-1] for one in (own, other) if one in ("row", "col")), "")
    return "".join(SHORT[one].rstrip("HS") for one in (own, other)) + way


def rainbows():
    colors = [[0, RED], [0.25, YELLOW], [0.5, GREEN], [0.75, BLUE], [1, PURPLE]]
    shine = particles(
        "glow",
        rate=8,
        radius=0.2,
        startSpeed=0.1,
        lifetime=0.6,
        startSize=[1.2, 1.8],
        startColor="#ffe9a066",
        sizeOverLife=[[0, 0], [0.4, 1], [1, 0]],
        material="materials/additive.json",
    )
    gather = particles(
        "spark", rate=30, radius=1.6, startSpeed=[-3, -2], lifetime=0.55, startSize=[0.2, 0.4], startColor=colors
    )

    template(
        "effects/template_effecteli_rainbow",
        skeleton("skeletal1", "rainbow"),
        skeleton("superskeletal", "superrainbow", "rainbow", active=False),
        group_of("template_effecteli_rainbowdestroy01", shine, gather),
    )

    # Two of them go off with a wave, which comes over the board as fast as it clears that; super ones send a second.
    first, second = 0.6, 1.4
    for name, end in (("rainbow2", first), ("superrainbow2", second)):
        swell = {"scale": [[0, 1], [0.1, 0.85], [end - 0.06, 1.4], [end, 0]], "angle": [[0, 0], [end, 360 * end]]}
        gone = {"length": 1, "nodes": {"body": {"scale": [[0, 0]]}}}
        trigger = {"length": end, "nodes": {"body": swell}}
        animation(name, {"trigger": trigger, "trigger_idle": gone})

    def wave(delay):
        colors = SHINE, "#ff9fd0aa", "#9fd8ffaa"
        grow = {"sizeOverLife": [[0, 0], [0.5, 0.42], [1, 1]]}
        rings = [ring(color, 29, 0.56, delay=delay + 0.05 + 0.03 * i, **grow) for i, color in enumerate(colors)]
        return flash(SHINE, 8, 0.35, delay=delay), *rings

    def before(end):
        return [look | {"loop": False, "duration": end - 0.2} for look in (shine, gather)]

    template(
        "effects/template_effecteli_rainbow2",
        skeleton("skeletal1", "rainbow", "rainbow2"),
        skeleton("skeletal2", "superrainbow", "superrainbow2", active=False),
        group_of("template_effecteli_rainbow2col01", *before(first), *wave(first)),
        group_of("template_effecteli_rainbow2col_super", *before(second), *wave(first), *wave(second)),
        force(2, 8, 50, 0.55),
    )
    beams = {"": "#ffd35c", "_bule": BLUE, "_green": GREEN, "_purple": PURPLE, "_red": RED, "_yellow": YELLOW}
    for end, color in beams.items():
        ends = [[0, light(color, 0.2)], [1, color + "66"]]
        template(
            f"effects/template_effecteli_rainbowlink{end}",
            node("trail", Trail={"width": 0.17, "lifetime": 2.4, "colors": ends, "order": 700}),
            node("core", Trail={"width": 0.05, "lifetime": 2.4, "colors": WHITE, "order": 701}),
        )
