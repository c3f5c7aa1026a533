"""The ground of each land, drawn from its text in assets/GameData/Lands: ~ sea, . beach, , grass, ; meadows where
nothing is built, # paths, = piers. The same text becomes the digits that the game reads."""

import pathlib
import random

from output import data, picture
from style import *
from world.iso import HIGH, WIDE

LANDS = pathlib.Path(__file__).parents[3] / "assets/GameData/Lands"
DIGITS = {"~": "0", ".": "0", ",": "2", ";": "0", "#": "1", "=": "1"}
HALF = (1250, 1500)  # of what is drawn, in pixels of the map
SCALE = 0.68
DAY = {
    "water": ["#8fe3e0", "#b4f0e6", WHITE],
    "sand": ["#e3bd77", "#ffe9b8"],
    "lawn": ["#5da83f", "#8fd25a", "#a2de69"],  # its edge, the grass, and that in every other strip
    "steps": ["#c99a55", "#4f9a35"],  # from the lawns down to the paths
    "path": "#f4d79c",
    "stones": ["#d9ab66", "#e3ba78", "#fff1cc"],
    "tufts": dark(GREEN, 0.08),
    "flowers": [PINK, WHITE, YELLOW, PURPLE, RED],
}
EVENING = {
    "water": ["#5f83e0", "#8ea8f4", "#dfe4ff"],
    "sand": ["#a58ac6", "#e6cdea"],
    "lawn": ["#2c7a7c", "#48a08f", "#55ae99"],
    "steps": ["#8270b8", "#26686c"],
    "path": "#c6b6ea",
    "stones": ["#a797d8", "#b6a6e2", "#e4dafa"],
    "tufts": "#2c7a7c",
    "flowers": ["#ffd0ec", WHITE, "#fff0a0", "#c9f4ff"],
}
LOOKS = {"101": EVENING}


def corner(x, y, side):
    return WIDE * (x - y), HIGH * (x + y - side)


def runs(rows, kinds):
    """The cells of some kinds as one shape, a strip for each row."""
    path = ""
    for y, row in enumerate(rows):
        x = 0
        while x < len(row):
            begin = x
            while x < len(row) and row[x] in kinds:
                x += 1
            if x > begin:
                ends = [(begin, y), (x, y), (x, y + 1), (begin, y + 1)]
                path += polygon(*(corner(*end, len(rows)) for end in ends))
            x = max(x, begin + 1)
    return path


def coast(rows, kinds):
    """The edge around cells of some kinds, without its steps."""
    inside = lambda x, y: 0 <= y < len(rows) and 0 <= x < len(rows) and rows[y][x] in kinds
    steps = {}  # each side of a cell that ends there leads on, with the cells to its right
    for y, row in enumerate(rows):
        for x in range(len(row)):
            if inside(x, y):
                sides = [
                    ((x, y), (x + 1, y), (x, y - 1)),
                    ((x + 1, y), (x + 1, y + 1), (x + 1, y)),
                    ((x + 1, y + 1), (x, y + 1), (x, y + 1)),
                    ((x, y + 1), (x, y), (x - 1, y)),
                ]
                steps |= {begin: end for begin, end, other in sides if not inside(*other)}
    path = ""
    while steps:
        loop = [next(iter(steps))]
        while loop[-1] in steps:
            loop.append(steps.pop(loop[-1]))
        points = [corner(*point, len(rows)) for point in loop[:-1]]
        reach = min(6, len(points) // 4)
        near = lambda i: [points[(i + j) % len(points)] for j in range(-reach, reach + 1)]
        path += polygon(*(tuple(sum(axis) / len(axis) for axis in zip(*near(i))) for i in range(0, len(points), 2)))
    return path


def off_sea(rows):
    """A digit for each cell, 0 for the sea. Ponds count as land: clouds cover them, too."""
    side, sea, found = len(rows), set(), [(0, 0)]
    while found:
        x, y = found.pop()
        if 0 <= x < side and 0 <= y < side and rows[y][x] == "~" and (x, y) not in sea:
            sea.add((x, y))
            found += [(x + 1, y), (x - 1, y), (x, y + 1), (x, y - 1)]
    return "".join("10"[(x, y) in sea] for y in range(side) for x in range(side))


def led_on(rows):
    """Paths that go on over the beach, and lawns everywhere else: both end where the grass does, and not in steps."""

    def leads(x, y):
        kind = lambda i, j: rows[j][i] if 0 <= i < len(rows) and 0 <= j < len(rows) else ""
        ways = [(1, 0), (-1, 0), (0, 1), (0, -1)]
        return any(
            all(kind(x + i * dx, y + i * dy) == "#" for i in range(far, far + 4))
            for dx, dy in ways
            for far in range(1, 7)
            if any(kind(x - i * dx, y - i * dy) == "." for i in range(7))  # the beach lies ahead
        )

    return [
        "".join("#" if kind == "#" or kind in ".," and leads(x, y) else "," for x, kind in enumerate(row))
        for y, row in enumerate(rows)
    ]


def area(cells, color, reach, opacity=1):
    """Cells with a round edge around them."""
    return group(flat(cells, color) + stroke(cells, color, 2 * reach), opacity=opacity)


def tuft(rnd, look):
    kind = rnd.random()
    if kind < 0.55:
        return stroke("M-7 0l-4 -9M0 0v-13M7 0l4 -9", look["tufts"], 3, 0.55)
    color = rnd.choice(look["flowers"])
    return (
        stroke("M0 0v-8", dark(GREEN, 0.2), 2.5)
        + flat(flower(0, -13, 4.5, 3.6), color)
        + flat(circle(0, -13, 2.8), YELLOW)
    )


def details(rows, rnd, look):
    """What grows there, the farthest first."""
    side, found = len(rows), []
    kinds = lambda x, y: {rows[y + j][x + i] for i in (-1, 0, 1) for j in (-1, 0, 1)}
    for y in range(1, side - 1):
        for x in range(1, side - 1):
            place = corner(x + rnd.random(), y + rnd.random(), side)
            if rows[y][x] == "," and kinds(x, y) <= {",", ";"} and rnd.random() < 0.33 or rows[y][x] == ";":
                found.append((place, tuft(rnd, look)))
            elif rows[y][x] == "." and rnd.random() < 0.13 and kinds(x, y) == {"."}:
                found.append((place, scaled(0.3, body(star(0, 0, 40, 19), ORANGE, 6), x=0, y=0)))
    return "".join(
        group(part, transform=f"translate({x:.0f} {y:.0f})") for (x, y), part in sorted(found, key=lambda f: f[0][1])
    )


def mown(rows):
    """Every other strip of the lawns, four cells wide."""
    return runs(
        ["".join("," if kind == "," and (x // 4) % 2 else "." for x, kind in enumerate(row)) for row in rows], ","
    )


def flagstones(rows, rnd, look):
    stones = ""
    for y, row in enumerate(rows):
        for x, kind in enumerate(row):
            if kind == "#" and rnd.random() < 0.4:
                px, py = corner(x + rnd.uniform(0.3, 0.7), y + rnd.uniform(0.3, 0.7), len(rows))
                stones += flat(
                    circle(round(px), round(py), rnd.randint(10, 19), rnd.randint(6, 11)),
                    rnd.choice(look["stones"]),
                    0.95,
                )
    return stones


def ground(rows, seed, look):
    rnd = random.Random(seed)
    dry, green, parts = coast(rows, ".,;#"), coast(rows, ",;#"), led_on(rows)
    paths, lawns, (edge, grass, mown_grass) = runs(parts, "#"), runs(parts, ","), look["lawn"]
    piers = runs(rows, "=")
    boards = [(x, y) for y, row in enumerate(rows) for x, kind in enumerate(row) if kind == "="]
    length, width = (max(axis) - min(axis) for axis in zip(*boards))
    along_x, along_y = (0, 1) if length > width else (1, 0)  # they lie across the pier
    planks = "".join(
        stroke(
            "M{:.0f} {:.0f}L{:.0f} {:.0f}".format(
                *corner(x, y, len(rows)), *corner(x + along_x, y + along_y, len(rows))
            ),
            dark(WOOD, 0.35),
            3,
        )
        for x, y in boards
    )
    return (
        area(dry + piers, look["water"][0], 104, 0.35)
        + area(dry + piers, look["water"][1], 66, 0.55)
        + area(dry, look["water"][2], 42, 0.75)
        + area(dry, look["sand"][0], 34)
        + area(dry, look["sand"][1], 28)
        + area(green, edge, 22)
        + area(green, grass, 15)
        + f'<clipPath id="green"><path d="{green}"/></clipPath>'
        + f'<clipPath id="paths"><path d="{paths}"/></clipPath>'
        + f'<mask id="between">{area(paths, WHITE, 2)}{area(lawns, "#000000", 13)}</mask>'
        + group(flat(green, look["path"]), stroke(green, look["sand"][1], 48), mask="url(#between)")
        + group(flagstones(rows, rnd, look), clip_path="url(#green)")
        + group(
            group(
                group(area(lawns, look["steps"][0], 15), transform="translate(0 14)"),
                group(area(lawns, look["steps"][1], 13), transform="translate(0 8)"),
                clip_path="url(#paths)",
            ),
            area(lawns, grass, 13),
            flat(mown(parts), mown_grass, 0.75),
            area(coast(rows, ";"), mix(grass, edge, 0.45), 10),
            clip_path="url(#green)",
        )
        + area(piers, dark(WOOD, 0.5), 7)
        + area(piers, light(WOOD, 0.15), 2)
        + planks
        + details(rows, rnd, look)
    )


def make():
    for file in sorted(LANDS.glob("*.txt")):
        rows = file.read_text().split()
        assert all(len(row) == len(rows) for row in rows), f"{file.name} is no square"
        data(
            f"GameData/Lands/land_{file.stem}",
            {
                "scope": len(rows),
                "cells": "".join(DIGITS[c] for row in rows for c in row),
                "dry": off_sea(rows),
            },
        )
        size = [round(2 * half * SCALE) for half in HALF]
        drawing = ground(rows, int(file.stem), LOOKS.get(file.stem, DAY))
        picture(
            f"world/lands/sprite_world_land{file.stem}",
            group(drawing, transform=f"scale({SCALE}) translate({HALF[0]} {HALF[1]})"),
            size=size,
            units=100 * SCALE,
        )
