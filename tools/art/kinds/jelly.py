"""Jelly over a piece, in up to four layers; an octopus may live in its corner."""

from kinds.parts import *

COLOR, RIM = "#ffb3da", "#d8447f"
DROPS = [(28, 30), (100, 30), (28, 98), (100, 98)]


def jelly(hp):
    """A drop for each layer."""
    drops = "".join(
        flat(circle(x, y, 11), RIM, 0.9) + flat(circle(x, y, 7.5), "#ff8cc4") + gloss(x - 2, y - 3, 3.5, 2.5, -30, 0.9)
        for x, y in DROPS[:hp]
    )
    return (
        flat(box(5, 5, 118, 118, 30), COLOR, 0.28 + 0.06 * hp),
        stroke(box(8, 8, 112, 112, 28), RIM, 3 + hp, 0.85),
        stroke("M50 17Q64 14 78 17", WHITE, 6, 0.8),
        drops,
    )


def octopus():
    arms = "".join(
        stroke(f"M{30 + 17 * i} 84q{-12 if i < 2 else 12 if i > 2 else 6} 14 {-4 if i < 2 else 4} 30", color, width)
        for color, width in ((dark(PURPLE, 0.5), 21), (PURPLE, 13))
        for i in range(5)
    )
    return (
        arms,
        body("M18 62C18 8 110 8 110 62C110 84 100 94 88 92H40C28 94 18 84 18 62Z", PURPLE),
        eyes(64, 58, 18, 10),
        smile(64, 74, 14, 7),
        gloss(44, 30, 12, 7),
    )


KINDS = {"jelly": Kind(jelly, fills=True, goal=octopus, debris="bubble", hue=PINK)}


def layer_clip(length, level, has_octopus, **moves):
    """Only this layer can be seen, unless moves say more."""

    def still(value):
        return [[0, value], [length, value]]

    nodes = {f"body/lv{i}": {"alpha": still(int(i == level))} for i in (1, 2, 3, 4)}
    nodes["body/octopus"] = {"alpha": still(int(has_octopus))}
    for name, keys in moves.items():
        nodes.setdefault("body" if name == "body" else f"body/{name}", {}).update(keys)
    return {"length": length, "nodes": nodes}


def make():
    clips = {}
    for level in (1, 2, 3, 4):
        for empty in ("", "_empty"):
            sways = {"scaleX": [[0, 1], [0.6, 1.025], [1.2, 1]], "scaleY": [[0, 1], [0.6, 0.975], [1.2, 1]]}
            looks = {"angle": [[0, 0], [0.3, 6], [0.9, -6], [1.2, 0]]}
            clips[f"lv{level}_idle{empty}"] = layer_clip(1.2, level, not empty, body=sways, octopus=looks)
            burst = {"alpha": [[0, 1], [0.3, 0]], "scale": [[0, 1], [0.3, 1.3]]}
            shakes = {
                "scaleX": [[0, 1], [0.1, 1.12], [0.2, 0.94], [0.35, 1]],
                "scaleY": [[0, 1], [0.1, 0.88], [0.2, 1.06], [0.35, 1]],
            }
            startles = {"scale": [[0, 1], [0.12, 1.25], [0.35, 1]]}
            clips[f"lv{level}_hit{empty}"] = layer_clip(
                0.35, level - 1, not empty, body=shakes, octopus=startles, **{f"lv{level}": burst}
            )
    # It jumps out of its corner, as large as it is.
    out = {"x": [[0, 0], [0.25, -0.2]], "y": [[0, 0], [0.25, 0.16]]}
    clips["lv1_collect_down"] = layer_clip(
        0.25,
        0,
        True,
        octopus=out | {"scaleX": [[0, 1], [0.1, 1.5], [0.25, 1.8]], "scaleY": [[0, 1], [0.1, 0.8], [0.25, 1.8]]},
    )
    there = {"x": [[0, -0.2], [0.5, -0.2]], "y": [[0, 0.16], [0.5, 0.16]]}
    clips["lv1_collect_up"] = layer_clip(
        0.5,
        0,
        True,
        octopus=there | {"scaleX": [[0, 1.8], [0.25, 1.65], [0.5, 1.8]], "scaleY": [[0, 1.8], [0.25, 2], [0.5, 1.8]]},
    )
    animation("jelly", clips)

    address = "cells/sprite_elicell_jelly"
    band, shade = flat, "#8c2c5a"
    picture(
        f"{address}up",
        band("M22 24H106V40H22Z", COLOR, 0.75),
        stroke("M22 24V40M106 24V40", RIM, 4, 0.8),
        size=(128, 64),
    )
    picture(
        f"{address}right",
        band("M24 22V106H40V22Z", COLOR, 0.75),
        stroke("M24 22H40M24 106H40", RIM, 4, 0.8),
        size=(64, 128),
    )
    picture(f"{address}up_shadow", band("M24 28H104V44H24Z", shade, 0.18), size=(128, 64))
    picture(f"{address}right_shadow", band("M24 28V110H40V28Z", shade, 0.18), size=(64, 128))
    picture(f"{address}center_shadow", flat(box(4, 10, 120, 120, 30), shade, 0.2), size=(128, 132))
    # Where three or four meet: 0 in the middle of four, 1 and 2 beside the missing one. It fills what their round
    # corners leave, up to the bands between them.
    star = "M39 56Q43 43 56 39V25Q43 21 39 8H25Q21 21 8 25V39Q21 43 25 56Z"
    for look, shape in ((0, star), (1, circle(32, 32, 12)), (2, circle(32, 32, 12))):
        picture(f"{address}conner{look}", flat(shape, COLOR, 0.85), size=(64, 64))
        if look:
            picture(f"{address}conner{look}_shadow", flat(circle(32, 36, 12), shade, 0.18), size=(64, 64))

    places = {"skin1": (-1, 1), "skin2": (1, 1), "skinup": (0, 1), "skinright": (1, 0)}
    layers = [node(f"lv{i}", Sprite=sprite(f"{address}{i}")) for i in (1, 2, 3, 4)]
    small = node("octopus", Sprite=sprite("cells/sprite_elicell_jelly", 1), position=[0.2, -0.16], scale=0.5)
    template(
        "cells/template_elicell_jelly",
        node("shadow", Sprite=sprite()),
        node("skinShadow", Sprite=sprite()),
        node("skeletal", node("body", *layers, small), Skeleton=moves_by("jelly")),
        *(
            node(name + end, Sprite=sprite(order=0 if end else 4), position=[0.64 * x, 0.64 * y])
            for name, (x, y) in places.items()
            for end in ("", "_s")
        ),
    )
