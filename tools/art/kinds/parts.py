"""What the files of the kinds share."""

from dataclasses import dataclass
from typing import Callable

from effects import blast, effect, flash, group_of, particles, ring, shards, smoke, sparks, SHRINK
from output import animation, data, moves_by, node, picture, piece, sprite, template
from style import *


@dataclass
class Kind:
    """How something on the board looks. Each of its rows in the table of cells gets from this its pictures, its
    template and the effect of its breaking, unless its file has made them itself."""

    draw: Callable  # its picture, with the hit points that it has left
    grids: tuple = (1, 1)  # columns and rows that it covers
    fills: bool = False  # covers its grid to the edge
    goal: Callable | None = None  # what a goal counts, where that is only a part of it
    debris: str = "shard"  # what flies off: the look of the pieces, and their colour
    hue: str = WOOD


# ---- Moving parts


def part(name, picture_name, *drawn, at=(64, 64), size=(128, 128), margin=4, order=0, children=(), **members):
    """A node with a picture, drawn within the whole, which turns and grows about a point of it. What covers several
    grids has no margin."""
    place = [(at[i] + margin) / (size[i] + 2 * margin) for i in (0, 1)]
    if drawn:
        picture(f"cells/{picture_name}", *drawn, size=size, margin=margin, pivot=f"{place[0]:.4f} {1 - place[1]:.4f}")
    members = {"Sprite": sprite(f"cells/{picture_name}", order), "position": offset(at, size, margin)} | members
    return node(name, *children, **members)


def offset(at, size=(128, 128), margin=4):
    """From the middle of the whole to a point of it, in the game's units."""
    scale = size[0] / (size[0] + 2 * margin) / 100
    return [(at[0] - size[0] / 2) * scale, (size[1] / 2 - at[1]) * scale]


def clip(length, before, after=None, moves=None):
    """From one pose to another, or one that is held. A pose has for each node in what it differs from the template, in
    the words of clips; moves are what happens besides."""
    after = before if after is None else after
    nodes = {}
    for name in sorted({*before, *after}):
        ways = sorted({*before.get(name, {}), *after.get(name, {})})
        for way in ways:
            rest = 0 if way in ("x", "y", "angle") else 1
            values = [pose.get(name, {}).get(way, rest) for pose in (before, after)]
            nodes.setdefault(name, {})[way] = [[0, values[0]], [length, values[1]]]
    for name, keys in (moves or {}).items():
        nodes[name] = nodes.get(name, {}) | keys
    return {"length": length, "nodes": nodes}


def flying(path, shown=None, color=None, clips=None, **members):
    """What leaves a view by itself, with a trail of a colour; clips play on its picture. Its path is that in the
    template."""
    address = shown and f"cells/{shown}"
    skin = node("skin", Sprite=sprite(address, FLYING))
    if clips:
        skin = node("skin", node("picture", Sprite=sprite(address, FLYING)), Skeleton=clips)
    return node(
        path.split("/")[-1],
        node("shadow", Sprite=sprite(address, FLYING - 1)),
        skin,
        *([group_of("trail", *trail(color), within=f"{path}/")] if color else []),
        **members,
    )


# The whole thing is squeezed for a moment, when something has hit it.
HOP = {
    "": {
        "scaleX": [[0, 1], [0.08, 1.11], [0.2, 0.95], [0.3, 1]],
        "scaleY": [[0, 1], [0.08, 0.87], [0.2, 1.07], [0.3, 1]],
    }
}
BLINK = {"scaleY": [[0, 1], [0.4, 1], [0.47, 0.1], [0.55, 1], [1, 1]]}


def squeezed(*beats):
    """It stands on its ground and becomes lower and broader; beats are times and heights."""
    return {
        "scaleX": [[time, 1 + 0.6 * (1 - height)] for time, height in beats],
        "scaleY": [list(beat) for beat in beats],
        "y": [[time, 0.45 * (height - 1)] for time, height in beats],
    }


def hop(height):
    """Up and down again, in less than half a second."""
    beats = squeezed((0, 1), (0.1, 0.85), (0.2, 1.08), (0.35, 0.88), (0.45, 1))
    beats["y"] = [[0, 0], [0.1, -0.07], [0.22, height], [0.35, -0.05], [0.45, 0]]
    return beats


FLYING = 3700  # the order of what flies above the board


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
        sparks(SHINE, 3),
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


# ---- Covers that form one surface


def cover(name, *others):
    """The object for covers that are joined: itself, and what closes the gaps to those beside it. Others are its
    further parts, by their names: to which side they lie, and how they are turned."""
    sides = {"L": (-1, 0), "D": (0, -1), "LD": (-1, -1), "RD": (1, -1), "LU": (-1, 1), "RU": (1, 1)} | dict(others)
    template(
        f"cells/template_elicell_{name}",
        *(node(part, Sprite=sprite()) for part in ("shadow", "skinShadow", "skin1")),
        *(
            node(f"skin{side}", Sprite=sprite(), position=[0.64 * x, 0.64 * y], angles=[0, 0, sum(turn)])
            for side, (x, y, *turn) in sides.items()
        ),
    )


def joints(name, fill, line, inset=4, width=5, fillet=14, bump=0, strewn=("", "")):
    """Their pictures: between two covers, in the corner of three, and in the middle of four. They have the edge of the
    cover, which begins so far from its grid's and may have bumps. What is strewn lies between two beside each other,
    and between two above each other."""
    address = f"cells/sprite_elicell_{name}"
    across = joint(fill, line, inset, width, bump)
    picture(f"{address}lr", *across, strewn[0], size=(64, 128))
    picture(f"{address}ud", group(*across, transform="matrix(0 1 1 0 0 0)"), strewn[1], size=(128, 64))
    edge = inset + width / 2
    x, y = 32 + edge, 32 - edge
    bend = f"V{y + fillet}Q{x} {y} {x - fillet} {y}H"
    for corner, turn in {"ld": "1 1", "rd": "-1 1", "lu": "1 -1", "ru": "-1 -1"}.items():
        picture(
            f"{address}{corner}",
            group(
                flat(f"M0 0H64V64H{x}{bend}0Z", fill),
                stroke(f"M{x} 73{bend}-9", line, width),
                transform=f"translate(32 32) scale({turn}) translate(-32 -32)",
            ),
            size=(64, 64),
        )


def joint(fill, line, inset=4, width=5, bump=0, top=True, bottom=True):
    """Between a cover and the one on its right; it may go on above or below."""
    edge = inset + width / 2
    upper = f"0 {edge}q16 {-bump} 32 0q16 {-bump} 32 0" if top else "0 0H64"
    lower = f"64 {128 - edge}q-16 {bump} -32 0q-16 {bump} -32 0" if bottom else "64 128H0"
    rims = (f"M{upper}" if top else "") + (f"M{lower}" if bottom else "")
    return flat(f"M{upper}L{lower}Z", fill), stroke(rims, line, width) if rims else ""


def plate(fill, line, inset=4, width=5, radius=26, bump=0):
    """A cover alone."""
    e, f = inset + width / 2, 128 - inset - width / 2
    if not bump:
        shape = box(e, e, f - e, f - e, radius)
    else:
        sides = [
            f"M32 {e}q16 {-bump} 32 0q16 {-bump} 32 0Q{f} {e} {f} 32",
            f"q{bump} 16 0 32q{bump} 16 0 32Q{f} {f} 96 {f}",
            f"q-16 {bump} -32 0q-16 {bump} -32 0Q{e} {f} {e} 96",
            f"q{-bump} -16 0 -32q{-bump} -16 0 -32Q{e} {e} 32 {e}Z",
        ]
        shape = "".join(sides)
    return flat(shape, fill) + stroke(shape, line, width)


def ground(name, radius=26):
    """The shadow of a cover."""
    picture(f"cells/sprite_elicell_{name}_shadow", flat(box(2, 8, 124, 122, radius), DUSK, 0.28), size=(128, 132))
