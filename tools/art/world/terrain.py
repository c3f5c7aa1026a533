"""What belongs to a land: it grows or lies on the beach, or has come there with a building. Terrain.json says where."""

from scenery import fronds
from style import *
from world.buildings import lantern, parasol
from world.iso import *


def palm(lean, green=GREEN):
    trunk = f"M0 0Q{lean * 0.3} -60 {lean} -120"
    nuts = "".join(body(circle(lean + x, -112, 8), WOOD, 2) for x in (-8, 7))
    wood = stroke(trunk, dark(WOOD, 0.4), 15) + stroke(trunk, WOOD, 9)
    return flat(circle(8, 2, 44, 12), "#8a6a30", 0.25) + wood + moved(lean, -120, fronds(74, 2.5, green)) + nuts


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


def lilac():
    crown = circle(-34, -92, 34) + circle(30, -96, 38) + circle(-2, -128, 40)
    blossoms = [(-44, -104), (-22, -82), (-14, -140), (6, -112), (14, -150), (30, -120), (46, -94), (20, -82)]
    return (
        flat(circle(12, 2, 50, 17), DUSK, 0.3)
        + body("M-9 4Q-4 -40 -12 -76H14Q4 -40 11 4Z", "#8a6a8c", 3)
        + body(crown, "#a586e6", 4)
        + "".join(flat(flower(x, y, 5, 4.5), "#ffe3f6") for x, y in blossoms)
    )


def cypress():
    tree = "M0 -150Q34 -40 17 0H-17Q-34 -40 0 -150Z"
    return (
        flat(circle(10, 0, 56, 18), DUSK, 0.3)
        + moved(-22, -8, body(tree, "#2c7f8c", 3.5))
        + moved(20, 2, scaled(0.8, body(tree, LATE, 4), x=0, y=0))
    )


def crystals():
    """They have kept the light of stars."""

    def one(x, y, size, lean, color):
        edges = body("M-15 0L-15 -80L0 -100L15 -80L15 0L0 8Z", color, 3.5) + stroke("M0 0V-76", WHITE, 4, 0.8)
        return moved(x, y, turned(lean, scaled(size, edges, x=0, y=0), x=0, y=0))

    light_around = group(glow(0, 0, 130, "#bff0ff", 0.45), transform="scale(1 .6)") + glow(0, -60, 100, "#d8f6ff", 0.5)
    stones = one(-4, -8, 1.1, 0, "#8fdcff") + one(-30, 0, 0.66, -16, "#c9a6ff") + one(25, 2, 0.78, 13, "#ffa9dc")
    return light_around + stones


def campfire():
    seats = block(-1.9, -0.7, -1.5, 0.9, 0, 16, "#a8744e") + block(-0.7, -1.9, 0.9, -1.5, 0, 16, "#a8744e")
    logs = "".join(body(box(-34, -10, 68, 14, 7), WOOD, 3, transform=f"rotate({turn})") for turn in (18, -18))
    flame = "M0 -98Q34 -58 28 -28Q20 -4 0 -4Q-20 -4 -28 -28Q-30 -52 -12 -68Q-6 -58 -2 -56Q-8 -80 0 -98Z"
    fire = glow(0, -40, 80, SHINE, 0.7) + body(flame, ORANGE, 0) + scaled(0.6, body(flame, YELLOW, 0), x=0, y=-6)
    return group(glow(0, 0, 170, "#ffb45a", 0.75), transform="scale(1 .6)") + seats + logs + fire


def lights():
    """Paper lamps that swim."""
    one = (
        group(glow(0, 0, 62, "#ffd97a", 0.8), transform="scale(1 .6)")
        + body(circle(0, 0, 21, 8), PINK, 2.5)
        + body("M-14 -2L-17 -28H17L14 -2Z", "#ffe27a", 3)
    )
    return moved(0, -22, one) + moved(-46, 10, one) + moved(34, 22, one)


LATE = "#3a9c96"  # green in the evening
KINDS = {  # name: (cells to each side, height, drawing)
    "palm1": (3, 310, lambda: palm(-16)),
    "palm2": (3, 310, lambda: palm(14)),
    "rocks": (2, 60, rocks),
    "rowboat": (2, 80, rowboat),
    "surfboards": (2, 150, surfboards),
    "icecart": (2, 160, icecart),
    "loungers": (2, 110, loungers),
    "latepalm1": (3, 310, lambda: palm(-16, LATE)),
    "latepalm2": (3, 310, lambda: palm(14, LATE)),
    "lilac": (2, 250, lilac),
    "cypress": (2, 230, cypress),
    "crystals": (4, 240, crystals),
    "campfire": (5, 150, campfire),
    "lights": (3, 110, lights),
    "lamp": (3, 230, lantern),
}


def make():
    for name, (side, height, draw) in KINDS.items():
        stand(f"terrain/sprite_world_{name}", side, height, draw())
