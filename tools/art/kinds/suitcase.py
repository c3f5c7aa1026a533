"""A suitcase that throws its jewels."""

from kinds.jewelry import gem
from kinds.parts import *

LEATHER = "#b5713f"


def closed(hp):
    """The whole, as pictures of it outside the board show it."""
    return handle(), bottom(), lid(), belt(30), belt(85)


def handle():
    return stroke("M46 40V28Q46 18 56 18H72Q82 18 82 28V40", dark(WOOD, 0.5), 9)


def bottom():
    return body("M10 70H118V100Q118 114 104 114H24Q10 114 10 100Z", LEATHER) + lines("M22 100H106", WOOD, 4, 0.4)


def lid():
    return body("M10 74V52Q10 36 26 36H102Q118 36 118 52V74Z", LEATHER) + gloss(34, 48, 14, 5, 0, 0.35)


def belt(x):
    return body(box(x, 33, 13, 82, 3), YELLOW, 2.5) + body(box(x - 2, 66, 17, 14, 3), SHINE, 2.5)


def inside():
    lining = flat("M24 70L32 18H96L104 70Z", "#7b3fa8")
    return body("M12 74L22 14Q23 8 30 8H98Q105 8 106 14L116 74Z", dark(LEATHER, 0.1)) + lining


KINDS = {"suitcase": Kind(closed, debris="splinter")}

SHUT = {"inside": {"alpha": 0}, "lock": {"alpha": 0}}
AJAR = {"inside": {"alpha": 0}, "lock": {"alpha": 0}, "belts": {"alpha": 0}, "lid": {"angle": 19, "y": 0.05}}
OPEN = {"lock": {"alpha": 0}, "belts": {"alpha": 0}, "lid": {"alpha": 0, "angle": 19}, "jewels": {"y": 0.1}}
EMPTY = OPEN | {"jewels": {"y": -0.2, "scale": 0.5}}
LOCKED = {"inside": {"alpha": 0}}


def make():
    shine = {"jewels": {"scale": [[0, 1], [0.5, 1.06], [1, 1]]}}
    glint = {"jewels": {"y": [[0, 0.1], [1, 0.1]], "scale": [[0, 1], [0.5, 1.08], [1, 1]]}}
    animation(
        "suitcase",
        {
            "idle_close": clip(1, SHUT),
            "opne1": clip(0.3, SHUT, AJAR, HOP),
            "opne1_idle": clip(1, AJAR, moves=shine),
            "opne2": clip(0.3, AJAR, OPEN, HOP),
            "opne2_idle": clip(1, OPEN, moves=glint),
            "generate": clip(0.25, OPEN, EMPTY),
            "close1": clip(0.3, AJAR, SHUT, HOP),
            "close2": clip(0.3, OPEN, SHUT, HOP),
            "close3": clip(0.3, SHUT, moves=HOP),
            "close1_seal": clip(0.3, AJAR, LOCKED, HOP),
            "close2_seal": clip(0.3, OPEN, LOCKED, HOP),
            "close3_seal": clip(0.3, SHUT, LOCKED, HOP),
            "idle_close2": clip(1, LOCKED),
        },
    )
    animation(
        "suitcasebook", {"flip": {"length": 0.4, "nodes": {"picture": {"scaleX": [[0, 1], [0.2, -1], [0.4, 1]]}}}}
    )
    name = "sprite_elicell_suitcase_"
    jewels = "".join(
        group(*gem(1), transform=f"translate({x} {y}) scale(.3)")
        for x, y in ((14, 50), (42, 44), (70, 50), (30, 58), (58, 60))
    )
    bow = "M52 66V56Q52 44 64 44T76 56V66"
    padlock = (
        stroke(bow, dark(IRON, 0.4), 13) + stroke(bow, GREY, 6),
        body(box(42, 62, 44, 36, 8), YELLOW, 4),
        flat(circle(64, 76, 6) + "M61 78H67L69 90H59Z", "#5a3418"),
    )
    skeletal = node(
        "skeletal",
        part("handle", name + "handle", handle()),
        part("inside", name + "inside", inside(), at=(64, 74), order=1),
        part("jewels", name + "jewels", jewels, at=(64, 74), order=2),
        part("bottom", name + "bottom", bottom(), order=3),
        part("lid", name + "lid", lid(), at=(12, 74), order=4),
        part("belts", name + "belts", belt(30), belt(85), order=5),
        part("lock", name + "lock", *padlock, order=6),
        Skeleton=moves_by("suitcase"),
    )
    piece("suitcase_book", scaled(0.59, *gem(1)))
    template(
        "cells/template_elicell_suitcase",
        node("suitcase", skeletal),
        node(
            "books",
            *(
                flying(
                    f"books/skin{i + 1}",
                    "sprite_elicell_suitcase_book",
                    "#b8ffe8",
                    moves_by("suitcasebook", "flip"),
                    position=offset((36 + 28 * i, 62)),
                )
                for i in range(3)
            ),
        ),
    )
    effect("template_effecteli_booktrail", *trail("#b8e0ff"))
