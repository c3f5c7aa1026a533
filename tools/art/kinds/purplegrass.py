"""Purple grass, which spreads from flower beds and forms one lawn."""

from kinds.parts import *

COLORS = {1: ("#e3c8fb", "#9a6cca", "#c9a4ec"), 2: ("#b77cf0", "#6b3fa6", "#d9b8fb")}  # ground, edge and blades


def blades(places, color):
    return stroke("".join(f"M{x} {y}q-1 -9 -6 -13M{x} {y}q1 -10 7 -14M{x} {y}v-16" for x, y in places), color, 4, 0.9)


def grass(hp):
    fill, line, blade = COLORS[min(hp, 2)]
    flowers = [(40, 88), (92, 46)] if hp >= 2 else []
    return (
        plate(fill, line),
        blades([(34, 50), (64, 38), (66, 76), (94, 92), (38, 104), (98, 60)], blade),
        "".join(flat(flower(x, y, 6, 4.5), "#ffe08a") + flat(circle(x, y, 3.5), ORANGE) for x, y in flowers),
    )


KINDS = {"purplegrass": Kind(grass, fills=True, debris="leaf", hue=PURPLE)}


def make():
    cover("purplegrass", ("Center", (1, 1)), ("CL", (-1, 1, 90)), ("CR", (1, 1)))
    for hp, (fill, line, blade) in COLORS.items():
        tufts = [(16, 60), (46, 92)], [(24, 44), (102, 40)]
        joints(f"sand{hp}", fill, line, strewn=[blades(places, blade) for places in tufts])
        ground(f"sand{hp}")
        picture(f"cells/sprite_elicell_sand{hp}c", flat("M0 0H64V64H0Z", fill), size=(64, 64))
        neck = "M0 38.5C12 38.5 38.5 12 38.5 0", "64 25.5C52 25.5 25.5 52 25.5 64"  # along both sides
        picture(
            f"cells/sprite_elicell_sand{hp}j",
            flat(f"{neck[0]}H64L{neck[1]}H0Z", fill),
            stroke(f"{neck[0]}M{neck[1]}", line, 5),
            size=(64, 64),
        )
    breaking("purplegrass1destroy", PURPLE, "leaf")
    breaking("purplegrass2destroy", PURPLE, "leaf")
    effect("template_effecteli_purplegrassgen", sparks(light(PURPLE), 8))
