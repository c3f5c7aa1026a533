"""A diver's helmet, and the fish that live in it."""

from kinds.parts import *

BRASS = "#e6ad3c"
WINDOW = (64, 60)


def shell():
    return (
        body(box(24, 92, 80, 25, 9), "#c98f2e"),
        body(circle(18, 62, 9, 14) + circle(110, 62, 9, 14), "#c98f2e", 4),
        body(circle(64, 58, 46), BRASS),
        "".join(flat(circle(x, 105, 4), "#8a5a20") for x in (38, 55, 73, 90)),
        flat(circle(*WINDOW, 31), "#8a5a20"),
        flat(circle(*WINDOW, 26), "#1f4f73"),
        flat(circle(64, 72, 20, 10), "#2f6f96", 0.8),
        gloss(36, 26, 14, 6),
    )


def face():
    """Somebody looks out."""
    return (
        body(circle(64, 66, 22, 20), ORANGE, 3),
        flat("M47 54Q64 46 81 54L84 60Q64 51 44 60Z", WHITE),
        eyes(64, 66, 10, 7),
        smile(64, 76, 10, 4),
    )


def window():
    ring = circle(*WINDOW, 25.5)
    return stroke(ring, dark("#b87a28", 0.5), 12), stroke(ring, "#b87a28", 7), gloss(51, 47, 8, 4), gloss(77, 74, 4, 2)


def helmet(hp):
    return *shell(), *face(), *window()


# ---- The fish, its nose up

# It leaves the window in a loop.
WAY_OUT = [(0, 0), (0.4, 0.25), (0.62, 0.65), (0.5, 1.05), (0.1, 1.2), (-0.3, 1.05), (-0.4, 0.7), (-0.2, 0.45)]


def upright(*drawn):
    return turned(90, *drawn)


def tail():
    return upright(body("M98 62L124 38Q116 64 124 90Z", ORANGE, 4))


def fins():
    return upright(body("M58 28C66 8 86 12 86 32ZM58 98C66 116 84 114 86 94Z", dark(ORANGE, 0.06), 3))


def trunk():
    stripes = "M44 33C38 54 38 74 44 95L56 98C50 76 50 52 56 30ZM80 38C76 56 76 72 80 90L90 84C86 70 86 58 90 44Z"
    return upright(body("M10 64C26 22 86 22 106 64C86 106 26 106 10 64Z", ORANGE), flat(stripes, WHITE)) + eyes(
        64, 30, 15, 7
    )


def fish():
    return tail(), fins(), trunk()


KINDS = {"divinghelmet": Kind(helmet, goal=fish, debris="bubble", hue=SKY)}


def make():
    peeks = {"face": {"y": [[0, 0], [1, 0.03], [2, 0]], "x": [[0, 0], [0.6, 0.03], [1.4, -0.03], [2, 0]]}}
    away = {"face": {"scale": 0}}
    opened = {"skeletal2": {"scaleX": -0.75}}
    animation(
        "divinghelmet",
        {
            "close_idle": clip(2, {}, moves=peeks),
            "open": clip(0.2, away, opened | away),
            "open_idle": clip(0.35, opened | away),
            "close": clip(
                0.35,
                {},
                moves={
                    "skeletal2": {"scaleX": [[0, -0.75], [0.2, 1.08], [0.35, 1]]},
                    "face": {"scale": [[0, 0], [0.15, 0], [0.3, 1.1], [0.35, 1]]},
                },
            ),
        },
    )
    wag = {
        "tail": {"angle": [[0, 0], [0.08, 22], [0.24, -22], [0.32, 0]]},
        "fins": {"scaleX": [[0, 1], [0.16, 1.15], [0.32, 1]]},
    }
    sway = {"trunk": {"angle": [[0, 0], [0.08, -4], [0.24, 4], [0.32, 0]]}}
    animation(
        "clownfish",
        {
            "open": clip(0.3, {}, moves={"tail": {"angle": [[0, 0], [0.1, 30], [0.2, -30], [0.3, 0]]}}),
            "collect_fly": clip(0.32, {}, moves=wag | sway),
            "fly_idle": clip(0.32, {}, moves=wag | sway),
        },
    )
    name = "sprite_elicell_divinghelmet_"
    template(
        "cells/template_elicell_divinghelmet",
        node("shadow", Sprite=sprite()),
        node(
            "root",
            part("skeletal1", name + "shell", *shell()),
            part("face", name + "face", *face(), at=(64, 68), order=1),
            part("skeletal2", name + "window", *window(), at=(34, 60), order=2),
            Skeleton=moves_by("divinghelmet"),
        ),
    )
    name = "sprite_elicell_clownfish_"
    template(
        "cells/template_elicell_clownfish",
        node("shadow", Sprite=sprite()),
        node(
            "skeletal1",
            part("tail", name + "tail", tail(), at=(66, 100)),
            part("fins", name + "fins", fins(), order=1),
            part("trunk", name + "trunk", trunk(), order=2),
            Skeleton=moves_by("clownfish"),
        ),
        node("openanimpoints", *(node(str(i), position=list(point)) for i, point in enumerate(WAY_OUT, 1))),
    )
