"""Purple grass, which spreads from flower beds."""

from kinds.parts import *


def grass(hp):
    color = "#b48be0" if hp == 1 else "#8f5fd0"
    blades = "".join(f"M{10 + 12 * (i % 10)} {30 + 22 * (i // 10)}q2 -10 {6 if i % 2 else -6} -16" for i in range(50))
    return flat(box(2, 2, 124, 124, 14), color, 0.9), stroke(blades, light(color, 0.45), 4, 0.9)


KINDS = {"purplegrass": Kind(grass, fills=True, debris="leaf")}


def make():
    breaking("purplegrass1destroy", PURPLE, "leaf")
    breaking("purplegrass2destroy", PURPLE, "leaf")
    effect("template_effecteli_purplegrassgen", sparks(light(PURPLE), 8))
