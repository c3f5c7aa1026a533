"""What players put on the grass, on two or four cells a side."""

from output import picture
from style import *
from world.buildings import bush, flag, parasol
from world.iso import *


def tree(color, fruit=None):
    fruits = (
        "".join(flat(circle(x, y, 7), fruit) for x, y in [(-26, -92), (14, -112), (28, -80), (-6, -72)])
        if fruit
        else ""
    )
    crown = body(circle(-24, -84, 32) + circle(20, -88, 34) + circle(0, -116, 32), color, 4) + gloss(-14, -122, 16, 8)
    return flat(circle(8, 4, 40, 14), "#1d4a2a", 0.24) + body("M-9 4L-6 -62H8L11 4Z", WOOD, 3) + crown + fruits


def bench():
    return block(-0.9, -0.35, 0.9, 0.35, 14, 24, WOOD) + block(-0.9, -0.35, 0.9, -0.2, 24, 58, light(WOOD, 0.1))


def fountain():
    jets = "".join(stroke(f"M0 -66Q{x * 0.6} -104 {x} -34", "#dff6ff", 5, 0.9) for x in (-42, -22, 22, 42))
    basin = (
        flat(circle(0, 0, 82, 58), "#1d4a2a", 0.2)
        + body(circle(0, -4, 76, 52), GREY, 4)
        + body(circle(0, -12, 64, 42), "#6fd0ee", 3)
    )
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
        standing(
            x,
            y,
            stroke("M0 0V-12", dark(GREEN, 0.2), 4),
            flat(flower(0, -18, 6.5, 5), color),
            flat(circle(0, -18, 4), YELLOW),
        )
        for x, y in [(i * 0.55 - 0.55, j * 0.55 - 0.55) for i in range(3) for j in range(3)]
    )
    return block(-0.95, -0.95, 0.95, 0.95, 0, 10, WOOD, top="#8a5a34") + rows


def statue():
    figure = body(circle(0, -112, 17) + "M-20 -94Q0 -104 20 -94L14 -58H-14Z", light(GREY, 0.3), 3.5)
    return block(-0.55, -0.55, 0.55, 0.55, 0, 52, GREY) + standing(
        0, 0, figure + flat(star(0, -112, 8, 4), YELLOW), z=0
    )


def swing():
    frame = stroke("M-46 4L-34 -92H34L46 4M-22 4L-34 -92M22 4L34 -92", dark(RED, 0.1), 8)
    return (
        flat(circle(0, 2, 54, 18), "#1d4a2a", 0.2)
        + frame
        + stroke("M-14 -90V-26M14 -90V-26", IRON, 3.5)
        + body(box(-20, -28, 40, 9, 4), BLUE, 2.5)
    )


def sandcastle():
    towers = "".join(
        body(box(x, y, 24, 40, 3), SAND, 3) + body(f"M{x - 3} {y}L{x + 12} {y - 22}L{x + 27} {y}Z", ORANGE, 2.5)
        for x, y in [(-44, -40), (20, -40), (-12, -58)]
    )
    return flat(circle(0, 0, 66, 26), "#e0b76c", 0.8) + body(box(-38, -30, 76, 34, 5), SAND, 3) + towers


def ground(rx, ry, x=4, y=2):
    return flat(circle(x, y, rx, ry), "#1d4a2a", 0.22)


def picnic():
    cloth = "".join(
        flat(shape((x, y), (x + 0.3, y), (x + 0.3, y + 0.3), (x, y + 0.3)), RED, 0.75)
        for x, y in ((0.6 * i - 0.9 + 0.3 * (j % 2), 0.3 * j - 0.9) for i in range(3) for j in range(6))
    )
    basket = body("M-22 -8L-17 14H17L22 -8Z", WOOD, 3) + stroke("M-16 -10Q0 -42 16 -10", dark(WOOD, 0.25), 5)
    melon = body("M-18 0A18 18 0 0 0 18 0Z", RED, 3) + stroke("M-18 0A18 18 0 0 0 18 0", GREEN, 5)
    return (
        block(-0.9, -0.9, 0.9, 0.9, 0, 2, CREAM, top=WHITE)
        + cloth
        + standing(-0.3, -0.2, basket)
        + standing(0.5, 0.35, melon, size=0.9)
    )


def shell():
    ribs = "".join(
        stroke(f"M0 -6L{x} {y}", dark(PINK, 0.18), 4, 0.8)
        for x, y in [(-40, -58), (-22, -78), (0, -86), (22, -78), (40, -58)]
    )
    fan = (
        "M-12 -2Q-58 -32 -48 -66Q-38 -72 -30 -84Q-20 -86 -10 -96Q0 -92 10 -96Q20 -86 30 -84Q38 -72 48 -66Q58 -32 12 -2Z"
    )
    return ground(46, 15) + body(fan, PINK, 4) + ribs + body(circle(0, -16, 15), CREAM, 3) + gloss(-5, -22, 5, 3)


def rose_arch():
    posts = stroke("M-40 2V-70Q-40 -112 0 -112Q40 -112 40 -70V2", light(WOOD, 0.45), 11)
    places = [(-40, -16), (-42, -46), (-40, -76), (-26, -102), (0, -113), (26, -102), (40, -76), (42, -46), (40, -16)]
    leaves = body("".join(circle(x, y, 17) for x, y in places), GREEN, 3)
    roses = "".join(
        flat(flower(x + dx, y + 3, 4.5, 4), color) + flat(circle(x + dx, y + 3, 2.5), YELLOW)
        for (x, y), dx, color in zip(places, (3, -4) * 5, (RED, PINK, WHITE) * 3)
    )
    return ground(50, 14) + posts + leaves + roses


def telescope():
    legs = stroke("M0 -50L-24 4M0 -50L24 4M0 -50V10", dark(WOOD, 0.15), 7)
    tube = (
        body(box(-44, -13, 84, 26, 6), BLUE, 3.5)
        + body(box(36, -17, 16, 34, 5), YELLOW, 3)
        + body(box(-54, -9, 14, 18, 4), IRON, 3)
    )
    return ground(32, 12) + legs + group(tube, transform="translate(0 -66) rotate(-32)")


def well():
    wall = (
        body("M-42 -34V2Q0 26 42 2V-34Z", GREY, 4)
        + body(circle(0, -34, 42, 17), light(GREY, 0.3), 3.5)
        + flat(circle(0, -34, 30, 11), "#2f6f9a")
    )
    stones = stroke("M-30 -10H-12M2 -4H22M-20 6H0M14 -18H32", dark(GREY, 0.2), 4, 0.7)
    roof = body("M-56 -88L0 -132L56 -88Q28 -80 0 -80Q-28 -80 -56 -88Z", RED, 4)
    coins = "".join(flat(circle(x, y, 4, 2.5), YELLOW) for x, y in [(-10, -34), (6, -30), (14, -37)])
    return (
        ground(54, 20)
        + wall
        + stones
        + coins
        + stroke("M-38 -36V-88M38 -36V-88", WOOD, 9)
        + stroke("M0 -80V-50", CREAM, 3.5)
        + body("M-9 -54H9L7 -40H-7Z", WOOD, 2.5)
        + roof
    )


def golden_pelican():
    bird = (
        body("M-6 -84Q-24 -80 -20 -60Q-34 -36 -24 -6Q-16 10 4 8Q30 4 30 -24Q30 -46 12 -58Q16 -84 -6 -84Z", YELLOW, 4)
        + body("M-12 -72L-58 -66Q-52 -44 -28 -46Q-14 -48 -10 -58Z", light(YELLOW, 0.25), 3.5)
        + stroke("M-56 -65Q-34 -60 -12 -63M22 -34Q26 -16 8 -6M14 -38Q18 -24 4 -14", dark(YELLOW, 0.25), 4)
        + body("M-22 -80Q-4 -100 14 -82L12 -76H-20Z", light(YELLOW, 0.45), 3)
        + flat(circle(-4, -70, 3.6), "#6b3a12")
        + gloss(10, -46, 7, 4)
    )
    return block(-0.65, -0.65, 0.65, 0.65, 0, 40, NIGHT, top=light(NIGHT, 0.3)) + standing(
        0, 0, glow(0, -40, 70, "#fff3b0", 0.6), bird, z=40
    )


def hammock():
    trunk = lambda x, lean: stroke(f"M{x} 6Q{x + lean * 0.4} -60 {x + lean} -118", dark(WOOD, 0.1), 12)
    fan = lambda x: "".join(
        body(
            f"M{x} -118Q{x + dx * 0.6} {-140 + dy} {x + dx} {-112 + dy}Q{x + dx * 0.5} {-124 + dy} {x} -118Z",
            GREEN,
            2.5,
        )
        for dx, dy in [(-52, 8), (50, 8), (-40, -22), (40, -22), (4, -36)]
    )
    net = body("M-62 -58Q0 22 62 -58Q0 -22 -62 -58Z", ORANGE, 3.5) + stroke(
        "M-26 -42L-22 -27M0 -38V-21M26 -42L22 -27", WHITE, 5, 0.85
    )
    return ground(88, 24) + trunk(-78, 14) + trunk(78, -14) + net + fan(-64) + fan(64)


def pond():
    water = (
        body(circle(0, 0, 112, 74), "#c9b08a", 4)
        + body(circle(0, -2, 98, 62), "#5cc6e8", 3)
        + stroke("M-54 -22q16 -8 34 0M20 26q18 -8 36 0", WHITE, 4, 0.7)
    )
    pads = "".join(body(circle(x, y, 19, 12), GREEN, 2.5) for x, y in [(-50, 16), (-20, 34), (56, -18)])
    lily = lambda x, y: flat(flower(x, y, 6, 5), PINK) + flat(circle(x, y, 4), YELLOW)
    duck = (
        body("M-20 -4Q-22 14 2 14Q26 12 26 -8Q14 -4 6 -10Q12 -30 -4 -32Q-20 -32 -18 -16Q-18 -10 -20 -4Z", YELLOW, 3)
        + body("M-18 -22L-32 -18L-18 -14Z", ORANGE, 2)
        + flat(circle(-8, -22, 2.8), NIGHT)
    )
    return water + pads + lily(-50, 12) + lily(56, -22) + moved(8, -6, duck)


def gazebo():
    floor = block(-1.6, -1.6, 1.6, 1.6, 0, 14, light(WOOD, 0.4))
    back = "".join(
        block(x - 0.08, y - 0.08, x + 0.08, y + 0.08, 14, 110, WHITE, line=2)
        for x, y in [(-1.4, -1.4), (1.4, -1.4), (-1.4, 1.4)]
    )
    bench = block(-1.1, -1.1, 1.0, -0.7, 14, 36, TEAL, line=2)
    front = block(1.32, 1.32, 1.48, 1.48, 14, 110, WHITE, line=2)
    lamps = "".join(
        flat(circle(x, y, 6), "#fff0a0") for x, y in [(-84, -62), (-42, -36), (0, -14), (42, -36), (84, -62)]
    )
    return (
        shadow(-1.6, -1.6, 1.6, 1.6)
        + floor
        + back
        + bench
        + front
        + hip(-1.75, -1.75, 1.75, 1.75, 110, 80, TEAL, 0.06)
        + lamps
        + body(circle(*at(0, 0, 196), 9), YELLOW, 3)
    )


def windmill():
    tower = body("M-48 14L-30 -118H30L48 14Q0 40 -48 14Z", CREAM, 4) + body(
        "M-36 -114Q0 -164 36 -114Q0 -102 -36 -114Z", RED, 4
    )
    door = body("M-13 20V-10Q0 -26 13 -10V20Q0 26 -13 20Z", WOOD, 3) + body(circle(0, -62, 11), "#8fdcf5", 3)
    sails = "".join(
        group(
            stroke("M0 0V-92", dark(WOOD, 0.2), 6),
            body("M5 -24H30V-88H5Z", WHITE, 3),
            stroke("M5 -46H30M5 -68H30", GREY, 3),
            transform=f"rotate({a})",
        )
        for a in (20, 110, 200, 290)
    )
    return ground(70, 30, 10, 8) + tower + door + moved(0, -112, sails, body(circle(0, 0, 10), YELLOW, 3))


def carousel():
    def horse(x, y, color):
        figure = body(
            "M-20 0Q-24 -16 -10 -17H8Q12 -34 24 -34L30 -24L20 -20Q20 -4 14 0L16 14H10L6 2H-10L-14 14H-20Z", color, 2.5
        ) + flat(circle(22, -28, 2), NIGHT)
        return stroke(f"M{x} {y - 58}V{y + 20}", YELLOW, 5) + moved(x, y, figure)

    disc = body("M-106 0V16A106 62 0 0 0 106 16V0Z", RED, 4) + body(circle(0, 0, 106, 62), CREAM, 3)
    column = body(box(-19, -112, 38, 118, 8), light(BLUE, 0.4), 3) + stroke("M-8 -100V0M8 -100V0", YELLOW, 4)
    roof = "M-114 -100Q0 -30 114 -100L0 -186Z"
    stripes = "".join(
        flat(f"M0 -186L{a} {b}L{c} {d}Z", WHITE, 0.85)
        for a, b, c, d in [(-80, -84, -46, -73), (-14, -66, 20, -66), (52, -75, 84, -86)]
    )
    lamps = "".join(
        flat(circle(x, y, 5.5), "#fff3a0")
        for x, y in [(-100, -93), (-64, -78), (-24, -68), (20, -67), (62, -77), (100, -93)]
    )
    horses = horse(-66, -12, PINK) + horse(66, -12, TEAL) + horse(-26, 24, WHITE) + horse(36, 26, ORANGE)
    return (
        ground(120, 70, 10, 12)
        + disc
        + column
        + horses
        + body(roof, RED, 4)
        + stripes
        + lamps
        + body(circle(0, -190, 10), YELLOW, 3)
    )


def balloon():
    hull = body("M0 -292Q92 -288 88 -204Q80 -142 24 -100H-24Q-80 -142 -88 -204Q-92 -288 0 -292Z", BLUE, 5)
    stripes = flat("M-30 -287Q-66 -200 -16 -100H16Q66 -200 30 -287Q0 -296 -30 -287Z", YELLOW) + flat(
        "M-10 -292Q-22 -200 -6 -100H6Q22 -200 10 -292Z", RED
    )
    basket = (
        stroke("M-22 -100L-18 -46M22 -100L18 -46", dark(WOOD, 0.3), 3.5)
        + body("M-25 -48H25L20 -6H-20Z", WOOD, 4)
        + stroke("M-22 -34H22M-20 -20H20", dark(WOOD, 0.2), 3.5)
    )
    ropes = stroke("M-20 -10L-72 8M20 -10L72 8", CREAM, 3)
    return ground(52, 18) + ropes + hull + stripes + gloss(-44, -244, 22, 12) + basket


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
    "picnic": (2, 60, picnic),
    "shell": (2, 130, shell),
    "rosearch": (2, 180, rose_arch),
    "hammock": (4, 220, hammock),
    "telescope": (2, 160, telescope),
    "pond": (4, 60, pond),
    "well": (2, 190, well),
    "gazebo": (4, 290, gazebo),
    "windmill": (4, 300, windmill),
    "carousel": (4, 290, carousel),
    "balloon": (4, 420, balloon),
    "pelican": (2, 200, golden_pelican),
}


def make():
    for name, (side, height, draw) in DECORATIONS.items():
        stand(f"decorations/sprite_world_{name}", side, height, draw())
        icon = group(draw(), transform="translate(200 330) scale(1.8)")
        picture(f"world/decorations/sprite_icon_{name}", icon, size=(400, 480), trim=1)
