"""What belongs to a land: it grows or lies on the beach, or has come there with a building. Terrain.json says where."""

from scenery import fronds
from style import *
from world.buildings import parasol
from world.iso import *


def palm(lean):
    trunk = f"M0 0Q{lean * 0.3} -60 {lean} -120"
    nuts = "".join(body(circle(lean + x, -112, 8), WOOD, 2) for x in (-8, 7))
    wood = stroke(trunk, dark(WOOD, 0.4), 15) + stroke(trunk, WOOD, 9)
    return flat(circle(8, 2, 44, 12), "#8a6a30", 0.25) + wood + moved(lean, -120, fronds(74, 2.5)) + nuts


def rocks():
    stones = [(-26, -8, 26, 20), (20, -4, 22, 16), (-2, -20, 22, 20)]
    return flat(circle(2, 4, 56, 16), "#8a6a30", 0.25) + "".join(
        body(circle(*s), GREY, 3.5) + gloss(s[0] - 6, s[1] - 8, 8, 4) for s in stones
    )


def rowboat():
    hull = body("M-62 -20Q0 -66 62 -20Q50 4 0 8Q-50 4 -62 -20Z", BLUE, 4)
    return (
        flat(circle(4, 4, 66, 16), "#8a6a30", 0.25)
        + hull
        + stroke("M-56 -18Q0 -42 56 -18", WHITE, 6)
        + stroke("M-6 -52L40 14", WOOD, 7)
    )


def surfboards():
    boards = [(-26, -8, RED), (0, 0, YELLOW), (27, 9, BLUE)]
    return flat(circle(4, 2, 52, 13), "#8a6a30", 0.25) + "".join(
        group(
            body("M-13 0Q-17 -70 0 -106Q17 -70 13 0Z", color, 3.5) + stroke("M0 -6V-92", WHITE, 4, 0.8),
            transform=f"translate({x} 0) rotate({turn})",
        )
        for x, turn, color in boards
    )


def icecart():
    wheels = "".join(body(circle(x, -10, 12), IRON, 3) + flat(circle(x, -10, 4), WHITE) for x in (-24, 24))
    cart = (
        body(box(-42, -58, 84, 44, 8), PINK, 4)
        + flat(box(-36, -42, 72, 8, 3), WHITE)
        + body("M30 -84L39 -58L48 -84Z", light(WOOD, 0.25), 2.5)
        + body(circle(39, -90, 11), CREAM, 2.5)
    )
    return (
        flat(circle(4, 2, 52, 13), "#8a6a30", 0.25)
        + group(parasol(TEAL), transform="translate(-14 -38)")
        + cart
        + wheels
    )


def loungers():
    one = lambda y, color: block(-0.8, y, 0.9, y + 0.5, 6, 14, color) + block(
        -0.95, y, -0.75, y + 0.5, 6, 44, light(color, 0.2)
    )
    return one(-0.8, ORANGE) + standing(0, 0, parasol(RED)) + one(0.35, BLUE)


KINDS = {  # name: (cells to each side, height, drawing)
    "palm1": (3, 310, lambda: palm(-16)),
    "palm2": (3, 310, lambda: palm(14)),
    "rocks": (2, 60, rocks),
    "rowboat": (2, 80, rowboat),
    "surfboards": (2, 150, surfboards),
    "icecart": (2, 160, icecart),
    "loungers": (2, 110, loungers),
}


def make():
    for name, (side, height, draw) in KINDS.items():
        stand(f"terrain/sprite_world_{name}", side, height, draw())
