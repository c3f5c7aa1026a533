"""A shark behind bars."""

from kinds.parts import *

SIZE = (256, 256)
BARS = [38, 83, 128, 173, 218]


def tank():
    waves = "".join(f"M{20 + 54 * i} 60q13 -12 27 0t27 0" for i in range(4))
    return (
        body(box(10, 10, 236, 236, 28), "#2f7fb0", 6)
        + flat(box(26, 26, 204, 204, 18), "#6cc5e6")
        + stroke(waves, WHITE, 5, 0.6)
    )


def shark():
    return (
        body("M118 52C122 28 140 20 156 18C150 34 152 44 158 56Z", "#7f93ad")
        + body("M38 204C30 96 90 50 128 44C166 50 226 96 218 204C190 226 66 226 38 204Z", "#7f93ad")
        + flat("M62 204C66 144 190 144 194 204C170 218 86 218 62 204Z", WHITE)
        + eyes(128, 112, 44, 14)
        + stroke("M70 90L98 98M186 90L158 98", "#3d4c66", 7)
    )


def jaw():
    return (
        flat("M76 164Q128 142 180 164L170 194Q128 178 86 194Z", "#7a2f3a")
        + flat("M80 163L92 180L104 158L116 177L128 154L140 177L152 158L164 180L176 163Q128 143 80 163Z", WHITE)
        + stroke("M76 164Q128 142 180 164", "#3d4c66", 4)
    )


def bar(x):
    return body(box(x - 9, 12, 18, 232, 8), GREY, 4) + flat(box(x - 5, 18, 5, 220, 3), WHITE, 0.6)


def cage(hp):
    """Two by two grids."""
    return tank(), shark(), jaw(), *(bar(x) for x in BARS[:hp])


KINDS = {"sharkcage": Kind(cage, grids=(2, 2), hue=GREY)}


def make():
    def bars(count):
        return {f"bar{i}": {"alpha": int(i <= count)} for i in range(1, 6)} | {"shade": {"alpha": 0}}

    sway = {"shark": {"angle": [[0, 0], [0.5, 2.5], [1.5, -2.5], [2, 0]], "y": [[0, 0], [1, 0.04], [2, 0]]}}
    snap = {
        "shark": {"scale": [[0, 1], [0.2, 1.1], [0.3, 1.1], [0.5, 1]]},
        "shark/jaw": {"scaleY": [[0, 1], [0.2, 1.7], [0.3, 0.4], [0.5, 1]]},
    }
    clips = {}
    for hp in range(1, 6):
        clips[f"idle{hp}"] = clip(2, bars(hp), moves=sway)
        clips[f"snap{hp}"] = clip(0.5, bars(hp), moves=snap)
    for hp in range(1, 5):  # the next bar falls
        falls = {"y": [[0, 0], [0.45, -0.7]], "angle": [[0, 0], [0.45, 35]], "alpha": [[0, 1], [0.25, 1], [0.45, 0]]}
        clips[f"hit{hp}"] = clip(0.5, bars(hp), moves=snap | {f"bar{hp + 1}": falls})
    leaps = {
        "x": [[0, 0], [0.9, -3.4]],
        "angle": [[0, 0], [0.3, 10], [0.9, 130]],
        "scale": [[0, 1], [0.35, 1.25], [0.9, 0.8]],
    }
    clips["hit0"] = clip(
        0.9,
        bars(0),
        moves={
            "tank": {"alpha": [[0, 1], [0.15, 0]]},
            "shark": leaps
            | {
                "y": [[0, 0], [0.35, 2], [0.55, 2], [0.9, -0.6]],
                "alpha": [[0, 1], [0.7, 1], [0.9, 0]],
            },
            "shade": leaps
            | {
                "y": [[0, 0], [0.35, 1.3], [0.55, 1.3], [0.9, -0.9]],
                "alpha": [[0, 0], [0.15, 0.25], [0.7, 0.25], [0.9, 0]],
            },
            "shark/jaw": {"scaleY": [[0, 1], [0.2, 1.7], [0.9, 1.7]]},
        },
    )
    animation("sharkcage", clips)
    name = "sprite_elicell_sharkcage_"
    mouth = part("jaw", name + "jaw", jaw(), at=(128, 160), size=SIZE, margin=0, order=2)
    mouth["position"] = [0, (220 - 160) / 100]
    picture(f"cells/{name}bar", bar(128), size=SIZE)
    template(
        "cells/template_elicell_sharkcage",
        node(
            "skeletal",
            part("tank", name + "tank", tank(), size=SIZE, at=(128, 128), margin=0),
            part(
                "shade",
                name + "shark",
                size=SIZE,
                at=(128, 220),
                margin=0,
                Sprite=sprite(f"cells/{name}shark", color="#000000"),
            ),
            part("shark", name + "shark", shark(), size=SIZE, at=(128, 220), margin=0, order=1, children=[mouth]),
            *(
                node(f"bar{i + 1}", Sprite=sprite(f"cells/{name}bar", 3), position=offset((x, 128), SIZE, 0))
                for i, x in enumerate(BARS)
            ),
            Skeleton=moves_by("sharkcage"),
        ),
    )
