"""Ducks in a cabinet behind a curtain."""

from kinds.parts import *

SIZE = (256, 256)
DUCKS = [YELLOW, "#5fc3f0", "#ff8fb8", "#9fd45a"]


def shelves(hp):
    """Two by two grids."""
    return (
        body(box(10, 10, 236, 236, 18), WOOD, 6),
        flat(box(24, 24, 208, 208, 8), "#7a4d28"),
        flat(box(24, 24, 208, 26, 8), "#4f2f18", 0.6),
        body(box(20, 122, 216, 13, 4), light(WOOD, 0.25), 3),
        body(box(20, 223, 216, 13, 4), light(WOOD, 0.25), 3),
    )


def duck(color=YELLOW):
    return (
        body(
            "M14 74C16 66 26 72 34 74C40 66 52 64 60 66C50 56 46 44 50 32C56 10 92 8 100 30C106 46 100 58 96 64"
            "C112 76 112 116 66 116C24 116 12 96 14 74Z",
            color,
        ),
        body("M98 34C112 30 122 36 120 42C114 50 104 50 98 48Z", ORANGE, 3),
        stroke("M40 86C48 102 70 104 80 90", dark(color, 0.3), 5, 0.8),
        flat(circle(82, 32, 7.5), INK),
        flat(circle(80, 29, 2.8), WHITE),
        gloss(60, 26, 7, 5),
    )


KINDS = {"cabinet": Kind(shelves, grids=(2, 2), goal=duck, debris="splinter")}


def curtain(name, x, edge):
    """One half, which hangs from its outer edge."""
    folds = "".join(f"M{x + 17 + 22 * i} 42Q{x + 22 + 22 * i} 130 {x + 15 + 22 * i} 214" for i in range(5))
    cloth = f"M{x} 30H{x + 108}V222q-9 10 -18 0t-18 0t-18 0t-18 0t-18 0t-18 0Z"
    drawn = body(cloth, RED, 4), stroke(folds, dark(RED, 0.3), 6, 0.6)
    return part(name, f"sprite_elicell_cabinet_{name}", *drawn, at=(edge, 30), size=SIZE, margin=0, order=3)


def make():
    closed, opened = {}, {"left": {"scaleX": 0.17}, "right": {"scaleX": 0.17}}
    wide = {"left": {"scaleX": 0.12}, "right": {"scaleX": 0.12}}
    sway = {
        half: {"angle": [[0, 0], [0.08, 3 * way], [0.2, -2 * way], [0.3, 0]]}
        for half, way in (("left", -1), ("right", 1))
    }
    animation(
        "cabinet",
        {
            "idle": clip(1, closed),
            "click": clip(0.3, closed, moves=sway),
            "open": clip(0.3, closed, wide),
            "open_idle": clip(1, opened),
        },
    )
    moves = {}
    for i in range(4):  # each sort in its own way
        lean, pace = (3 + i) * (-1) ** i, 1.5 + 0.35 * i
        moves[f"idle{i + 1}"] = clip(
            pace, {}, moves={"body": {"angle": [[0, 0], [pace / 4, lean], [pace * 3 / 4, -lean], [pace, 0]]}}
        )
        jump = {
            "y": [[0, 0], [0.12, 0.1 + 0.04 * i], [0.25, 0], [0.32, 0.03], [0.4, 0]],
            "angle": [[0, 0], [0.12, 3 * lean], [0.4, 0]],
        }
        moves[f"hit{i + 1}"] = clip(0.4, {}, moves={"body": jump})
    animation("duck", moves)

    birds = []
    for i in range(8):
        shape = f"sprite_elicell_duck{i % 4 + 1}"
        drawn = duck(DUCKS[i]) if i < 4 else ()
        standing = part("body", shape, *drawn, at=(64, 116), margin=0, order=2 - i % 2, position=[0, 0])
        place = offset((54 + 46 * (i % 4), (126 if i < 4 else 227) - (5 if i % 2 else 0)), SIZE, 0)
        birds.append(node(f"duck{i}", standing, Skeleton=moves_by("duck"), position=place, scale=0.57))
    rail = body(box(14, 14, 228, 22, 10), YELLOW, 4), stroke("M30 22H226", WHITE, 4, 0.6)
    template(
        "cells/template_elicell_cabinet",
        node(
            "root",
            node(
                "bg",
                part("bottom", "sprite_elicell_cabinet_bottom", *shelves(1), size=SIZE, margin=0),
                node(
                    "front",
                    curtain("left", 22, 22),
                    curtain("right", 126, 234),
                    part("rail", "sprite_elicell_cabinet_rail", *rail, size=SIZE, margin=0, order=4),
                    Skeleton=moves_by("cabinet"),
                ),
            ),
            node("ducks", *birds),
        ),
    )
    breaking("cabinetdestroy", WOOD, "splinter")
    breaking("cabinetdoordestroy", WOOD, "splinter")
    breaking("cansdestroy", RED)
    breaking("duck1destroy", YELLOW, "feather")
    breaking("duck2destroy", "#5fc3f0", "feather")
