"""A flower bed that becomes grass."""

from kinds.parts import *

SIZE = (256, 256)
PLACES = [(62 + 66 * (i % 3), 66 + 62 * (i // 3)) for i in range(9)]
HUES = [PINK, YELLOW, WHITE, RED, PURPLE]
LEFT = {hp: max(2 * hp - 1, 0) for hp in range(6)}  # so many flowers


def bed():
    return body(box(10, 10, 236, 236, 30), WOOD, 6) + flat(box(28, 28, 200, 200, 18), "#6b4226")


def bush(x=64, y=64):
    leaves = circle(x - 14, y + 6, 13, 12) + circle(x + 14, y + 6, 13, 12) + circle(x, y + 11, 17, 12)
    return body(leaves, dark(GREEN, 0.1), 2) + flat(circle(x, y, 8), light(GREEN, 0.3))


def blossom(color, x=64, y=64):
    return body(flower(x, y, 12, 10), color, 2) + flat(circle(x, y, 8), ORANGE)


def flower_bed(hp):
    """Two by two grids."""
    plants = (bush(x, y) + (blossom(HUES[i % 5], x, y) if i < LEFT[hp] else "") for i, (x, y) in enumerate(PLACES))
    return bed(), *plants


KINDS = {
    "parterre": Kind(
        flower_bed,
        grids=(2, 2),
        goal=lambda: (flat(flower(64, 64, 32, 27), PINK), flat(circle(64, 64, 20), ORANGE)),
        debris="leaf",
    )
}


def make():
    def picked(hp):
        return {f"plant{i}/flower": {"alpha": 0} for i in range(LEFT[hp], 9)}

    def flies(i):
        """One by one, to all sides."""
        x, y = (PLACES[i][0] - 128) / 60, (128 - PLACES[i][1]) / 60
        return {
            "x": [[0, 0], [0.4, x]],
            "y": [[0, 0], [0.2, 0.5 + y / 2], [0.4, y]],
            "angle": [[0, 0], [0.4, 200 * (1 if i % 2 else -1)]],
            "scale": [[0, 1], [0.1, 1.5], [0.4, 0.8]],
            "alpha": [[0, 1], [0.25, 1], [0.4, 0]],
        }

    sways = {f"plant{i}": {"angle": [[0, 0], [0.5, 5 - i % 3], [1.5, i % 3 - 5], [2, 0]]} for i in range(9)}
    rustles = {f"plant{i}": {"scaleY": [[0, 1], [0.1, 0.7], [0.25, 1.15], [0.4, 1]]} for i in range(9)}
    clips = {f"idle{hp}": clip(2, picked(hp), moves=sways) for hp in range(1, 6)}
    for hp in range(1, 5):
        gone = {f"plant{i}/flower": flies(i) for i in range(LEFT[hp], LEFT[hp + 1])}
        clips[f"eliminate{hp}"] = clip(0.4, picked(hp + 1), moves=rustles | gone)
    spreads = {
        f"plant{i}": {
            "x": [[0, 0], [0.35, (x - 128) / 128]],
            "y": [[0, 0], [0.35, (128 - y) / 128]],
            "scale": [[0, 1], [0.35, 2.2]],
        }
        for i, (x, y) in enumerate(PLACES)
    }
    fades = {"alpha": [[0, 1], [0.2, 1], [0.4, 0]]}
    clips["eliminate0"] = clip(
        0.4,
        picked(0),
        moves=spreads
        | {"bed": {"scale": [[0, 1], [0.1, 1.08], [0.3, 0.5]], "alpha": [[0, 1], [0.1, 1], [0.3, 0]]}}
        | {f"plant{i}/bush": fades for i in range(9)},
    )
    animation("parterre", clips)
    name = "sprite_elicell_parterre_"
    picture(f"cells/{name}bush", bush())
    for i, color in enumerate(HUES):
        picture(f"cells/{name}flower{i}", blossom(color))
    template(
        "cells/template_elicell_parterre",
        node(
            "skeletal",
            part("bed", name + "bed", bed(), size=SIZE, at=(128, 128), margin=0),
            *(
                node(
                    f"plant{i}",
                    node("bush", Sprite=sprite(f"cells/{name}bush", 1)),
                    node("flower", Sprite=sprite(f"cells/{name}flower{i % 5}", 2)),
                    position=offset(place, SIZE, 0),
                )
                for i, place in enumerate(PLACES)
            ),
            Skeleton=moves_by("parterre"),
        ),
    )
    for hp in range(1, 6):
        breaking(f"parterre{hp}destroy", PINK, "leaf")
