"""A mole that throws sand."""

from kinds.parts import *


def mole(hp):
    helmet = body("M30 46C30 10 98 10 98 46Z", YELLOW, 4) + flat(circle(64, 30, 9), "#fff8d0") if hp >= 2 else ""
    goggles = stroke(circle(48, 58, 12) + circle(80, 58, 12), IRON, 5) if hp >= 3 else ""
    return (
        body("M26 100C20 34 46 20 64 20C82 20 108 34 102 100Z", "#7d5f52"),
        eyes(64, 58, 16, 7),
        flat(circle(64, 74, 11, 8), PINK),
        helmet,
        goggles,
        body(circle(30, 92, 13) + circle(98, 92, 13), "#e7b79e", 3),
        body("M4 116C14 88 34 96 44 100C58 92 74 92 86 100C98 94 114 90 124 116Z", "#a8713f", 4),
    )


KINDS = {"mole": Kind(mole, hue="#a8713f")}


def make():
    effect("template_effectui_moleasandappear", smoke("#e9c27c", 8), shards("#d8a860", 8, reach=0.7))
    effect("template_effectui_molesandtrail", *trail("#e9c27c"))
