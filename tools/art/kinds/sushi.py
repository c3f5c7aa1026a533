"""Sushi on a plate that belongs to several."""

from kinds.parts import *
from outlines import outline, outlined

CHINA, RIM, LEAF = "#eef3fb", "#3f6fb8", "#6cab4c"


def rice():
    return body(box(24, 58, 80, 36, 18), WHITE, 4) + flat(
        "".join(circle(x, y, 3, 2) for x, y in ((36, 80), (50, 86), (78, 86), (92, 80))), "#d8e2f0"
    )


def fish():
    return body("M18 62C18 30 110 30 110 62C98 73 30 73 18 62Z", ORANGE, 4) + stroke(
        "M36 46L44 64M84 44L90 60", "#ffd9b0", 5
    )


def belt():
    return flat("M55 38Q64 36 73 38V94H55Z", "#2f4a3a") + gloss(61, 44, 3, 5, 0, 0.35)


def crumbs():
    grains = ((46, 82), (60, 88), (78, 84), (88, 90), (68, 78))
    return body("".join(circle(x, y, 4.5, 3) for x, y in grains), WHITE, 2) + body(
        flower(36, 88, 5, 4, 3), "#9fd06a", 2
    )


def sushi(hp=2):
    return (rice(), fish(), belt()) if hp > 1 else crumbs()


def leaf(left, right):
    """A strip that goes on to the one beside it or has an end."""
    start = "M0 78V108" if left else "M20 78Q4 92 20 108"
    shape = start + ("H128V78Z" if right else "H108Q124 92 108 78Z")
    return flat(shape, LEAF) + stroke(f"M{0 if left else 14} 93H{128 if right else 114}", light(LEAF), 3, 0.8)


KINDS = {"sushi": Kind(sushi, goal=sushi, debris="splinter", hue=ORANGE)}


def make():
    def tilts(*angles):
        beats = {"angle": [[0.1 * i, angle] for i, angle in enumerate((0, *angles, 0))]}
        return clip(0.1 * (len(angles) + 1), WHOLE, moves={"food": beats})

    WHOLE, EATEN = {"crumbs": {"scale": 0}}, {"food": {"scale": 0}}
    gone = {"scale": [[0, 1], [0.08, 1.18], [0.2, 0]], "y": [[0, 0], [0.08, 0.08], [0.2, 0.3]]}
    left = {"scale": [[0, 0], [0.12, 0], [0.25, 1.2], [0.35, 1]]}
    animation(
        "sushi",
        {
            "idle": clip(1.6, WHOLE, moves={"food": squeezed((0, 1), (0.8, 0.97), (1.6, 1))}),
            "shake1": tilts(9, -7, 5),
            "shake2": tilts(-9, 7, -5),
            "shake3": tilts(6, -10, 8, -4),
            "shake4": tilts(-6, 10, -8, 4),
            "broken": clip(0.35, {}, moves={"food": gone, "crumbs": left}),
            "broken_idle": clip(1, EATEN),
        },
    )
    name = "sprite_elicell_sushi_"
    template(
        "cells/template_elicell_sushi",
        node(
            "shakeRoot",
            *outlined("cells/sprite_elicell_plate", -3),
            node("line", Sprite=sprite(order=-2)),
            node(
                "sushi_root",
                node(
                    "skeletal",
                    node(
                        "food",
                        part("rice", name + "rice", rice()),
                        part("fish", name + "fish", fish(), order=1),
                        part("belt", name + "belt", belt(), order=2),
                    ),
                    part("crumbs", name + "crumbs", crumbs(), at=(64, 86), order=1),
                    Skeleton=moves_by("sushi"),
                ),
                scale=1.12,
            ),
        ),
    )
    picture("cells/sprite_elicell_plate", flat("M0 0H128V128H0Z", CHINA), pivot="0 0")
    outline(("cells/sprite_elicell_plate_", ""), -7, (RIM, SKY), (11, 4), CHINA, 26)
    for end, sides in {"l": (0, 1), "c": (1, 1), "r": (1, 0), "single": (0, 0)}.items():
        picture(f"cells/sprite_elicell_rope_{end}", leaf(*sides))
    breaking("balloon1destroy", RIM)
    breaking("balloon2destroy", ORANGE, "splinter")
