"""A tortoise that hides in its shell every other move."""

from kinds.parts import *

SKIN = "#a3d66a"


def shell():
    dome = "M8 94C8 26 104 26 104 94Q56 106 8 94Z"
    return (
        body(dome, "#4f9a5b"),
        flat("M34 58L56 46L78 58V80L56 89L34 80Z", "#7cc47a", 0.9),
        flat(
            "M28 60L24 84Q18 86 14 85Q14 66 28 60ZM84 60L88 84Q94 86 98 85Q98 66 84 60ZM50 40L31 51L26 50Q38 40 50 40Z",
            "#7cc47a",
            0.55,
        ),
        stroke(
            "M34 58L56 46L78 58V80L56 89L34 80ZM56 46V41M34 58L22 62M78 58L90 62M34 80L27 92M78 80L85 92",
            dark(GREEN, 0.4),
            4,
            0.8,
        ),
        body("M4 90Q56 108 108 90Q110 102 100 103Q56 114 12 103Q2 102 4 90Z", "#e0c57a", 4),
        gloss(40, 42, 12, 5, -25, 0.5),
    )


def foot(x):
    return body(circle(x, 104, 14, 13), SKIN, 4)


def tail():
    return body("M14 96L-2 104L16 106Z", SKIN, 3)


def head():
    return (
        body("M84 96C84 78 88 70 90 62C90 44 126 42 128 66C129 82 116 88 106 86Q104 98 96 100Z", SKIN),
        flat(circle(117, 74, 6, 4), PINK, 0.6),
        smile(118, 70, 12, 6),
    )


def look_out():
    """Two eyes in the dark of the shell."""
    return flat(circle(88, 88, 17, 11), "#2a4a35"), eyes(88, 86, 7, 5)


def tortoise(hp):
    if hp > 1:
        return *shell(), *look_out()
    return tail(), foot(30), foot(80), *head(), eyes(108, 62, 8, 7), *shell()


KINDS = {"tortoise": Kind(tortoise, hue=GREEN)}

SHUT = {
    "all/head": {"x": -0.25, "scale": 0.2},
    "all/tail": {"scale": 0},
    "all/left": {"y": 0.14, "scale": 0.4},
    "all/right": {"y": 0.14, "scale": 0.4},
    "all": {"y": -0.05},
}
OUT = {"all/dark": {"scale": 0}}


def make():
    def steps(*beats):
        """Its feet, one after the other."""
        return {
            "all/left": {"y": [[time, max(height, 0)] for time, height in beats]},
            "all/right": {"y": [[time, max(-height, 0)] for time, height in beats]},
        }

    def turns(part, *beats):
        return {part: {"angle": [list(beat) for beat in beats]}}

    breathes = {"all/shell": {"scaleY": [[0, 1], [0.7, 1.03], [1.4, 1]]}}
    blinks = {"all/head/eyes": BLINK}
    paddles = turns("all/left", (0, 0), (0.15, 40), (0.3, 0)) | turns("all/right", (0, 0), (0.15, -40), (0.3, 0))
    lands = {"all": squeezed((0, 1.05), (0.1, 0.85), (0.25, 1.05), (0.4, 1))}
    hides = clip(0.25, OUT, SHUT)
    shows = clip(0.25, SHUT, OUT)
    peeks = {"all/dark/look": {"x": [[0, 0], [0.3, -0.05], [0.8, -0.05], [1.1, 0.04], [1.5, 0]]}}
    flung = {"all": {"y": [[0, 0], [0.12, 0.15], [0.25, 0]], "angle": [[0, 0], [0.08, 12], [0.17, -12], [0.25, 0]]}}
    spin = {"all": {"angle": [[0, 0], [0.5, -360]]}}
    animation(
        "tortoise",
        {
            "lv2_idle": clip(1.4, OUT, moves=breathes | blinks),
            "lv2_idle2": clip(
                1.4, OUT, moves=turns("all/head", (0, 0), (0.3, 12), (0.9, 12), (1.2, 0), (1.4, 0)) | blinks
            ),
            "lv2_idle3": clip(
                1.2, OUT, moves=steps((0, 0), (0.2, 0.08), (0.4, 0), (0.6, -0.08), (0.8, 0), (1.2, 0)) | blinks
            ),
            "lv2_idle4": clip(
                1.2, OUT, moves=turns("all/head", (0, 0), (0.2, -10), (0.4, 8), (0.6, -10), (0.8, 0), (1.2, 0))
            ),
            "lv1_idle1": clip(
                1.5, SHUT, moves={"all/dark/look": {"scaleY": [[0, 1], [0.8, 1], [0.87, 0.1], [0.95, 1], [1.5, 1]]}}
            ),
            "lv1_idle2": clip(1.5, SHUT, moves=peeks),
            "extend": shows,
            "retract": hides,
            "lv2_down": clip(0.4, OUT, moves=lands),
            "lv1_down": clip(0.4, SHUT, moves=lands),
            "lv2_hit": clip(0.25, OUT, moves=flung),
            "lv1_hit": clip(0.25, SHUT, moves=flung),
            "lv2_click": clip(0.5, OUT, moves=turns("all/head", (0, 0), (0.1, 14), (0.25, -8), (0.4, 10), (0.5, 0))),
            "collect1": clip(0.2, OUT, moves={"all": {"angle": [[0, 0], [0.2, 18]]}}),
            "collect1_fly": clip(0.3, OUT | {"all": {"angle": 18}}, moves=paddles),
            "collect2": clip(0.2, OUT, SHUT),
            "collect2_fly": clip(0.5, SHUT, moves=spin),
        },
    )
    name = "sprite_elicell_tortoise_"
    dark_at = (88, 88)
    piece("tortoise_look", eyes(64, 64, 7, 5))
    template(
        "cells/template_elicell_tortoise",
        node("shadow", Sprite=sprite()),
        node(
            "skeletal1",
            node(
                "all",
                part("tail", name + "tail", tail(), at=(14, 98)),
                part("left", name + "left", foot(30), at=(30, 96)),
                part("right", name + "right", foot(80), at=(80, 96)),
                part(
                    "head",
                    name + "head",
                    *head(),
                    at=(90, 92),
                    order=1,
                    children=[
                        part("eyes", name + "eyes", eyes(108, 62, 8, 7), at=(108, 62), order=2, position=[0.15, 0.25])
                    ],
                ),
                part("shell", name + "shell", *shell(), at=(56, 98), order=3),
                part(
                    "dark",
                    name + "dark",
                    flat(circle(88, 88, 17, 11), "#2a4a35"),
                    at=dark_at,
                    order=4,
                    children=[node("look", Sprite=sprite("cells/sprite_elicell_tortoise_look", 5))],
                ),
            ),
            Skeleton=moves_by("tortoise"),
        ),
    )
