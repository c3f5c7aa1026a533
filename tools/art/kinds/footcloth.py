"""A carpet that matches roll out."""

from kinds.parts import *


def carpet(hp):
    return (
        flat(box(0, 0, 128, 128, 4), RED),
        flat(box(8, 8, 112, 112, 4), "#f6c981"),
        flat(box(14, 14, 100, 100, 3), dark(RED, 0.1)),
        flat(flower(64, 64, 20, 14, 4, 0), "#f6c981"),
        flat(circle(64, 64, 11), RED),
    )


KINDS = {"footcloth": Kind(carpet, fills=True)}


def make():
    effect("template_effecteli_carpet", shards([[0, RED], [1, "#f6c981"]], 8, "leaf", 0.7))
