"""A mole that throws what it has dug out: earth in which grass grows."""

from kinds.parts import *

FUR, EARTH = "#7d5f52", "#a8713f"
GROUND = (64, 108)


def hill():
    return body("M2 117C12 86 34 95 44 101C56 91 74 91 86 101C98 93 116 88 126 117Z", EARTH, 4) + flat(
        circle(30, 106, 4, 3) + circle(58, 104, 5, 3) + circle(92, 107, 4, 3), dark(EARTH, 0.25)
    )


def hole():
    return body(circle(64, 102, 44, 12), dark(EARTH, 0.55), 3)


def trunk():
    return (
        body("M28 110C20 36 44 22 64 22C84 22 108 36 100 110Z", FUR),
        flat(circle(64, 92, 22, 22), light(FUR, 0.35), 0.7),
        body(circle(64, 74, 17, 12), "#e7b79e", 3),
        flat(circle(64, 68, 9, 7), "#f0708f"),
        smile(64, 78, 12, 5),
    )


def paws():
    return body(circle(28, 94, 13, 11) + circle(100, 94, 13, 11), "#e7b79e", 4)


def hat():
    lamp = body(circle(64, 26, 10), "#fff6c0", 3)
    return (
        body("M28 42C28 4 100 4 100 42Q64 30 28 42Z", YELLOW, 4)
        + body("M22 43Q64 28 106 43Q104 50 100 49Q64 38 28 49Q24 50 22 43Z", dark(YELLOW, 0.08), 3)
        + lamp
    )


def goggles():
    lenses = circle(47, 56, 13) + circle(81, 56, 13)
    return (
        stroke("M28 52H100", NIGHT, 7)
        + flat(lenses, SKY, 0.45)
        + stroke(lenses, NIGHT, 6)
        + gloss(43, 51, 4, 2.5)
        + gloss(77, 51, 4, 2.5)
    )


def clod():
    return (
        stroke("M64 44Q60 26 46 22M64 44V18M64 44Q70 26 84 24", "#a25fe0", 8),
        body("M34 62C30 44 50 38 66 40C86 38 98 50 94 66C96 84 78 90 62 88C44 90 32 80 34 62Z", EARTH, 4),
        flat(circle(52, 60, 5, 4) + circle(76, 72, 6, 4), dark(EARTH, 0.25)),
    )


def sprout():
    leaves = "M64 96Q40 92 36 66Q60 64 64 96ZM64 96Q88 92 92 66Q68 64 64 96Z"
    return body(leaves, "#b07be8", 4) + body("M64 98Q50 74 64 50Q78 74 64 98Z", "#c99af2", 4)


def mole(hp):
    wears = (goggles() if hp > 1 else "") + (hat() if hp > 2 else "")
    return hole(), *trunk(), eyes(64, 56, 17, 8), wears, paws(), hill()


KINDS = {"mole": Kind(mole, hue=EARTH)}

LV3 = {"clod": {"scale": 0}, "sprout": {"scale": 0}}
LV2 = LV3 | {"mole/up/hat": {"y": 0.35, "scale": 0}}
LV1 = LV2 | {"mole/up/goggles": {"y": 0.35, "scale": 0}, "clod": {}}
BELOW = {"mole": {"scaleY": 0}, "clod": {"scale": 0}, "sprout": {"scale": 0}}
FINISHED = {"mole": {"scaleY": 0}, "clod": {"scale": 0}}


def make():
    def breathes(length, *more):
        moved = {"mole": {"scaleY": [[0, 1], [length / 2, 0.96], [length, 1]]}, "mole/up/eyes": BLINK}
        return moved | dict(more)

    ducks = {"mole": {"scaleY": [[0, 1], [0.1, 0.75], [0.25, 1.05], [0.35, 1]]}}
    rises = {"mole": {"scaleY": [[0, 0], [0.15, 1.12], [0.3, 1]]}}
    holds = ("clod", {"y": [[0, 0], [0.4, 0.05], [0.8, 0]]})
    throws = {"mole": {"scaleY": [[0, 1], [0.08, 0.8], [0.18, 1.15], [0.3, 1.05], [0.45, 0]]}}
    animation(
        "mole",
        {
            "lv3_idle": clip(1.4, LV3, moves=breathes(1.4)),
            "lv2_idle": clip(1.2, LV2, moves=breathes(1.2)),
            "lv1_idle": clip(0.8, LV1, moves=breathes(0.8, holds)),
            "lv3_to_lv2": clip(0.35, LV3, LV2, ducks),
            "lv2_to_lv1": clip(0.35, LV2, LV1, ducks),
            "lv1_throw_to_disappear": clip(0.45, LV2 | LV1 | {"clod": {"scale": 0}}, moves=throws),
            "lv3_to_disappear": clip(0.25, LV3, LV3 | BELOW),
            "lv2_to_disappear": clip(0.25, LV2, LV2 | BELOW),
            "lv1_to_disappear": clip(0.25, LV1, LV1 | BELOW),
            "disappear_to_lv3": clip(0.3, LV3, moves=rises),
            "disappear_to_finish": clip(0.35, FINISHED, moves={"sprout": {"scale": [[0, 0], [0.2, 1.2], [0.35, 1]]}}),
            "finish_idle": clip(2, FINISHED, moves={"sprout": {"angle": [[0, 0], [0.5, 4], [1.5, -4], [2, 0]]}}),
        },
    )
    name = "sprite_elicell_mole_"
    x, y = offset(GROUND)
    piece("mole_clod", scaled(0.75, *clod()))
    template(
        "cells/template_elicell_mole",
        node("shadow", Sprite=sprite()),
        node(
            "skeletal",
            part("hole", name + "hole", hole()),
            node(
                "mole",
                node(
                    "up",
                    part("trunk", name + "trunk", *trunk(), order=1),
                    part("eyes", name + "eyes", eyes(64, 56, 17, 8), at=(64, 56), order=2),
                    part("goggles", name + "goggles", goggles(), at=(64, 56), order=3),
                    part("hat", name + "hat", hat(), at=(64, 40), order=4),
                    position=[-x, -y],
                ),
                position=[x, y],
            ),
            part("paws", name + "paws", paws(), order=5),
            part("hill", name + "hill", hill(), order=6),
            node("clod", Sprite=sprite("cells/sprite_elicell_mole_clod", 7), position=[0, 0.42]),
            part("sprout", name + "sprout", sprout(), at=(64, 100), order=5),
            Skeleton=moves_by("mole"),
        ),
        node(
            "sand",
            *(flying(f"sand/skin{i + 1}", "sprite_elicell_mole_clod", "#c99af2", position=[0, 0.42]) for i in range(3)),
        ),
    )
    effect("template_effectui_moleasandappear", smoke("#e9c27c", 8), shards("#d8a860", 8, reach=0.7))
