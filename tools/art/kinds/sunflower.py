"""Animals at the end of a rod of ice, and the machine that cuts it."""

from kinds.parts import *

ICE = "#9fdcf7"
GRID = 1.28


def bear():
    return (
        body(circle(26, 34, 18) + circle(102, 34, 18), "#a8713f"),
        body(circle(64, 68, 48, 45), "#a8713f"),
        flat(circle(64, 84, 25, 19), CREAM),
        eyes(64, 60, 20, 8),
        flat(circle(64, 76, 9, 6), "#4a2c1c"),
        smile(64, 88, 18, 7),
    )


def elephant():
    return (
        body(circle(24, 62, 24, 32) + circle(104, 62, 24, 32), "#8fa8d6"),
        flat(circle(23, 64, 12, 19) + circle(105, 64, 12, 19), PINK, 0.8),
        body(circle(64, 60, 40, 42), "#8fa8d6"),
        body("M50 74C50 92 48 112 66 118C80 122 88 112 82 106C74 108 76 90 78 74Z", "#8fa8d6", 4),
        lines("M54 88H74M54 99H71", "#8fa8d6", 3),
        eyes(64, 56, 20, 8),
    )


def penguin():
    return (
        body(circle(64, 66, 50, 48), NIGHT),
        flat(circle(46, 66, 22, 25) + circle(82, 66, 22, 25) + circle(64, 88, 28, 20), WHITE),
        eyes(64, 60, 17, 8),
        body(polygon((48, 74), (80, 74), (64, 92)), ORANGE, 4),
        flat(circle(36, 84, 7) + circle(92, 84, 7), PINK, 0.7),
    )


def twisted():
    """A grid of the rod."""
    turns = "".join(f"M36 {y + 26}L92 {y}" for y in range(-12, 140, 25))
    column = "M36 -2H92V130H36Z"
    return (
        stroke("M36 -2V130M92 -2V130", dark(ICE, 0.45), 10),
        flat(column, ICE),
        f'<clipPath id="t"><path d="{column}"/></clipPath>',
        group(stroke(turns, "#5fb5dc", 8), clip_path="url(#t)"),
        flat("M43 0H52V128H43Z", WHITE, 0.6),
    )


def machine():
    stripes = "".join(f"M{x} 58L{x + 14} 40H{x + 25}L{x + 11} 58Z" for x in range(14, 100, 24))
    return (
        body(box(8, 34, 112, 84, 16), RED, 5),
        flat(box(14, 40, 100, 18, 4), "#3a3550"),
        flat(stripes, YELLOW),
        body(circle(64, 88, 21), GREY, 4),
        flat(circle(64, 88, 8), "#3a3550"),
        gloss(24, 72, 5, 10, 10, 0.5),
    )


def blade():
    return (
        body(star(64, 64, 40, 30, 12), "#dfe6ee", 4),
        stroke("M64 40V88M40 64H88", dark(GREY, 0.2), 5),
        flat(circle(64, 64, 9), IRON),
    )


def whole(hp):
    """In one grid: the animal in its ice."""
    return flat(box(6, 8, 116, 114, 26), ICE, 0.9), stroke(box(6, 8, 116, 114, 26), "#5fb5dc", 6), scaled(0.86, *bear())


KINDS = {"sunflower": Kind(whole, debris="splint", hue=ICE)}


def make():
    clips = {}
    bob = {"segments/head": {"angle": [[0, 0], [0.5, 4], [1.5, -4], [2, 0]]}}

    def rod(count):
        """So many pieces of ice, and the head after them."""
        pose = {f"segments/ice{i}": {"alpha": int(i <= count)} for i in range(1, 10)}
        return pose | {"segments/head": {"y": GRID * (count + 1)}}

    for count in range(1, 10):
        pulled = {"segments": {"y": [[0, 0], [0.2, -GRID]]}}
        clips[f"idle0{count}"] = clip(2, rod(count))
        clips[f"idle0{count}"]["nodes"]["segments/head"] |= bob["segments/head"]
        clips[f"cut0{count}"] = clip(0.2, rod(count), moves=pulled)
    cheers = {"segments": {"scale": [[0, 1], [0.25, 1.06], [0.5, 1]]}}
    clips["collect"] = clip(0.5, rod(-1) | {"segments/head/stick": {"alpha": 0}}, moves=cheers)
    heads = {"bear": bear, "elephant": elephant, "penguin": penguin}
    skins = {}
    for name, draw in heads.items():
        piece(f"sunflower_{name}", *draw(), margin=6)
        skins[name] = {"segments/head": f"pictures/cells/sprite_elicell_sunflower_{name}.svg"}
    animation(
        "sunflower",
        clips,
        skins=skins,
    )

    spin = {"blade": {"angle": [[0, 0], [0.25, -360]]}}
    shake = {"": {"x": [[0, 0], [0.06, 0.03], [0.18, -0.03], [0.25, 0]]}}
    animation(
        "sunflowercutter",
        {
            "idle": clip(1, {}),
            "cut1": clip(0.25, {}, moves=spin | shake),
            "cut2": clip(0.25, {}, moves=spin | shake),
            "crush": clip(
                0.25,
                {},
                moves={
                    "": {
                        "scaleX": [[0, 1], [0.08, 1.2], [0.16, 0.9], [0.25, 1.15]],
                        "scaleY": [[0, 1], [0.08, 0.75], [0.16, 1.1], [0.25, 0.7]],
                        "angle": [[0, 0], [0.08, 8], [0.16, -8], [0.25, 5]],
                    }
                },
            ),
        },
    )
    picture("cells/sprite_elicell_sunflower_ice", *twisted())
    stick = node("stick", Sprite=sprite("cells/sprite_elicell_sunflower_stick"), position=[0, -0.4])
    picture("cells/sprite_elicell_sunflower_stick", *twisted(), size=(128, 48))
    segments = [
        node(f"ice{i}", Sprite=sprite("cells/sprite_elicell_sunflower_ice"), position=[0, GRID * i])
        for i in range(1, 10)
    ]
    rod_root = node(
        "rodRoot",
        node(
            "skeletal",
            node("segments", *segments, node("head", stick, Sprite=sprite("cells/sprite_elicell_sunflower_bear", 1))),
            Skeleton=moves_by("sunflower"),
        ),
    )
    template(
        "cells/template_elicell_sunflower",
        node("shadow", Sprite=sprite()),
        node("rotateRoot", rod_root),
        node(
            "cutterRoot",
            node(
                "skeletalCutter",
                part("blade", "sprite_elicell_sunflower_blade", *blade(), margin=0, order=2, position=[0, 0.42]),
                part("machine", "sprite_elicell_sunflower_machine", *machine(), margin=0, order=3),
                Skeleton=moves_by("sunflowercutter"),
            ),
        ),
    )
    breaking("sunflowercut0", ICE, "splint")
    breaking("sunflowercut1", ICE, "splint")
    breaking("sunflowercutterdestroy", RED)
    cold = mist(3, startSize=[0.5, 0.9], startColor="#ffffffb0", emitterScale=[0.5, 1, 1])
    glitter = sparks(WHITE, 0, 0.2) | {
        "rate": 3,
        "loop": True,
        "duration": 1,
        "bursts": [],
        "emitterScale": [0.5, 1, 1],
    }
    effect("template_effecteli_twisticeidle", *cold, glitter)
