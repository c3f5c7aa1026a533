"""What players put on the grass, on two or four cells a side."""

from output import picture
from style import *
from world.buildings import bush, flag, parasol
from world.iso import *


def tree(color, fruit=None):
    fruits = "".join(flat(circle(x, y, 7), fruit) for x, y in [(-26, -92), (14, -112), (28, -80), (-6, -72)]) if fruit else ""
    crown = body(circle(-24, -84, 32) + circle(20, -88, 34) + circle(0, -116, 32), color, 4) + gloss(-14, -122, 16, 8)
    return flat(circle(8, 4, 40, 14), "#1d4a2a", 0.24) + body("M-9 4L-6 -62H8L11 4Z", WOOD, 3) + crown + fruits


def bench():
    return block(-0.9, -0.35, 0.9, 0.35, 14, 24, WOOD) + block(-0.9, -0.35, 0.9, -0.2, 24, 58, light(WOOD, 0.1))


def fountain():
    jets = "".join(stroke(f"M0 -66Q{x * 0.6} -104 {x} -34", "#dff6ff", 5, 0.9) for x in (-42, -22, 22, 42))
    basin = flat(circle(0, 0, 82, 58), "#1d4a2a", 0.2) + body(circle(0, -4, 76, 52), GREY, 4) + body(circle(0, -12, 64, 42), "#6fd0ee", 3)
    return basin + body("M-10 -12L-6 -54H6L10 -12Z", GREY, 3) + body(circle(0, -56, 24, 11), light(GREY, 0.2), 3) + jets


def lantern():
    return (
        flat(circle(4, 2, 20, 7), "#1d4a2a", 0.24)
        + stroke("M0 0V-84", NIGHT, 7)
        + glow(0, -98, 46, "#fff1a0", 0.9)
        + body("M-13 -112H13L9 -82H-9Z", "#fff0a0", 3.5)
        + body("M-17 -110Q0 -130 17 -110Z", NIGHT, 2.5)
    )


def bed(color):
    rows = "".join(
        standing(x, y, stroke("M0 0V-12", dark(GREEN, 0.2), 4), flat(flower(0, -18, 6.5, 5), color), flat(circle(0, -18, 4), YELLOW))
        for x, y in [(i * 0.55 - 0.55, j * 0.55 - 0.55) for i in range(3) for j in range(3)]
    )
    return block(-0.95, -0.95, 0.95, 0.95, 0, 10, WOOD, top="#8a5a34") + rows


def statue():
    figure = body(circle(0, -112, 17) + "M-20 -94Q0 -104 20 -94L14 -58H-14Z", light(GREY, 0.3), 3.5)
    return block(-0.55, -0.55, 0.55, 0.55, 0, 52, GREY) + standing(0, 0, figure + flat(star(0, -112, 8, 4), YELLOW), z=0)


def swing():
    frame = stroke("M-46 4L-34 -92H34L46 4M-22 4L-34 -92M22 4L34 -92", dark(RED, 0.1), 8)
    return flat(circle(0, 2, 54, 18), "#1d4a2a", 0.2) + frame + stroke("M-14 -90V-26M14 -90V-26", IRON, 3.5) + body(box(-20, -28, 40, 9, 4), BLUE, 2.5)


def sandcastle():
    towers = "".join(body(box(x, y, 24, 40, 3), SAND, 3) + body(f"M{x - 3} {y}L{x + 12} {y - 22}L{x + 27} {y}Z", ORANGE, 2.5) for x, y in [(-44, -40), (20, -40), (-12, -58)])
    return flat(circle(0, 0, 66, 26), "#e0b76c", 0.8) + body(box(-38, -30, 76, 34, 5), SAND, 3) + towers


DECORATIONS = {  # name: (cells a side, height, drawing)
    "tree": (2, 215, lambda: tree(GREEN)),
    "appletree": (2, 215, lambda: tree(dark(GREEN, 0.08), RED)),
    "blossomtree": (2, 215, lambda: tree(PINK)),
    "bush": (2, 60, lambda: bush(GREEN, PINK)),
    "bench": (2, 80, bench),
    "lantern": (2, 170, lantern),
    "flowerbed": (2, 60, lambda: bed(RED)),
    "tulips": (2, 60, lambda: bed(PURPLE)),
    "parasol": (2, 120, lambda: parasol(ORANGE)),
    "flag": (2, 90, lambda: flag(BLUE)),
    "statue": (2, 200, statue),
    "swing": (4, 140, swing),
    "sandcastle": (4, 120, sandcastle),
    "fountain": (4, 160, fountain),
}


def make():
    for name, (side, height, draw) in DECORATIONS.items():
        stand(f"decorations/sprite_world_{name}", side, height, draw())
        icon = group(draw(), transform="translate(200 330) scale(1.8)")
        picture(f"world/decorations/sprite_icon_{name}", icon, size=(400, 480), trim=1)
