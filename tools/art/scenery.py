"""The garden by the sea: what lies behind the hall, the start window and the boards."""

import random

from output import animation, picture
from pieces import starfish
from style import *

SIZE = (1080, 1920)


def vertical(name, *stops):
    return (
        f'<linearGradient id="{name}" x2="0" y2="1">'
        + "".join(f'<stop offset="{at}" stop-color="{color}"/>' for at, color in stops)
        + "</linearGradient>"
    )


def area(shape, *stops):
    name = "a" + "".join(color[1:] for _, color in stops)
    return vertical(name, *stops) + f'<path d="{shape}" fill="url(#{name})"/>'


def cloud(x, y, size, opacity=0.9):
    puffs = (
        circle(-70, 8, 42) + circle(-20, -18, 58) + circle(44, -4, 48) + circle(90, 14, 32) + box(-104, 8, 220, 42, 21)
    )
    return group(
        '<linearGradient id="cloud" x2="0" y2="1"><stop offset=".45" stop-color="#fff"/>'
        '<stop offset="1" stop-color="#c3e4f7"/></linearGradient>',
        f'<path d="{puffs}" fill="url(#cloud)"/>',
        flat(circle(-34, -32, 26, 17) + circle(36, -20, 20, 12), WHITE, 0.9),
        opacity=min(1, opacity + 0.15),
        transform=f"translate({x} {y}) scale({size})",
    )


def bush(x, y, size, color, blossoms=None):
    rnd = random.Random(x + y)
    dots = (
        "".join(flat(flower(rnd.randint(-70, 70), rnd.randint(-42, 16), 6, 6), blossoms) for _ in range(7))
        if blossoms
        else ""
    )
    return group(
        body(circle(-56, 0, 44) + circle(0, -22, 56) + circle(58, 2, 42), color, 4),
        gloss(-14, -52, 24, 9, -12, 0.3),
        dots,
        transform=f"translate({x} {y}) scale({size})",
    )


def fronds(length, line, green=GREEN):
    """A palm's leaves, which hang to both sides of the point where they grow."""
    a, b, c, d = (round(length * share) for share in (0.2, 0.7, 0.34, 0.08))
    leaf = f"M0 0C{a} {-c} {b} {-c} {length} {d}C{b} {-d} {2 * a} {-d // 2} 0 0Z"
    turns = [(-64, dark(green, 0.14)), (-30, light(green, 0.08)), (12, green)]
    return "".join(
        group(body(leaf, color, line), transform=f"scale({side} 1) rotate({turn})")
        for turn, color in turns
        for side in (-1, 1)
    )


def palm(x, y, size):
    trunk = body("M-12 0C-8 -90 -2 -150 26 -210L48 -202C26 -140 18 -80 20 0Z", WOOD, 4)
    rings = "".join(
        stroke(f"M{-8 + i * i * 1.1:.0f} {-34 - 36 * i}q12 8 24 3", dark(WOOD, 0.25), 4, 0.6) for i in range(5)
    )
    nuts = body(circle(26, -192, 12) + circle(48, -188, 12), "#9a6237", 3)
    return group(trunk, rings, moved(37, -206, fronds(136, 4)), nuts, transform=f"translate({x} {y}) scale({size})")


def house(x, y, size):
    roof = body("M-150 -150L0 -270L150 -150Z", RED, 6) + stroke("M-96 -168H96M-50 -204H50", dark(RED, 0.25), 5, 0.6)
    walls = body(box(-120, -152, 240, 152, 8), CREAM, 6)
    door = body("M-30 0V-74Q0 -108 30 -74V0Z", BLUE, 5) + flat(circle(18, -38, 5), YELLOW)
    windows = "".join(
        body(box(side - 26, -116, 52, 52, 10), SKY, 5)
        + stroke(f"M{side} -114V-66M{side - 24} -90H{side + 24}", CREAM, 4)
        for side in (-74, 74)
    )
    boxes = "".join(
        body(box(side - 32, -62, 64, 14, 5), WOOD, 3)
        + "".join(flat(circle(side - 20 + 13 * i, -66, 8), color) for i, color in enumerate([PINK, YELLOW, PINK, RED]))
        for side in (-74, 74)
    )
    return group(
        body(box(60, -262, 34, 70, 6), "#c97a5a", 5),
        walls,
        roof,
        door,
        windows,
        boxes,
        transform=f"translate({x} {y}) scale({size})",
    )


def boat(x, y, size):
    return group(
        body("M-60 0H60L40 30H-40Z", RED, 4),
        body("M-4 -8V-110L56 -14Z", WHITE, 4),
        body("M-12 -8V-90L-50 -14Z", YELLOW, 4),
        transform=f"translate({x} {y}) scale({size})",
    )


def waves(top, bottom, seed=1):
    rnd = random.Random(seed)
    lines = ""
    for _ in range(34):
        depth = rnd.random()
        y = top + 14 + (bottom - top - 20) * depth
        x, length = rnd.randint(0, 1000), 30 + 90 * depth
        lines += stroke(
            f"M{x} {y:.0f}q{length / 4:.0f} {-5 - 5 * depth:.0f} {length / 2:.0f} 0t{length / 2:.0f} 0",
            WHITE,
            round(2 + 3 * depth, 1),
            0.5,
        )
    return lines


def sky(horizon):
    return area(f"M0 0H1080V{horizon}H0Z", (0, "#6fc6f0"), (0.7, "#bfe9f7"), (1, "#fdf3d4"))


def sea(horizon, shore):
    return area(f"M0 {horizon}H1080V{shore + 60}H0Z", (0, "#4fb8dd"), (1, "#7fdad6")) + waves(horizon, shore)


# The garden's path: its left and right edge at some heights.
PATH = [(1125, 560, 630), (1330, 630, 800), (1430, 640, 860), (1560, 520, 870), (1700, 390, 800), (1920, 330, 720)]


def is_on_path(x, y):
    for (top, *above), (bottom, *below) in zip(PATH, PATH[1:]):
        if top <= y <= bottom:
            left, right = (a + (b - a) * (y - top) / (bottom - top) for a, b in zip(above, below))
            return left - 30 < x < right + 30
    return False


def flowers(top, seed, count=26):
    rnd = random.Random(seed)
    result = ""
    for y in sorted(rnd.uniform(top, 1890) for _ in range(count)):
        x, size = rnd.randint(10, 1070), 0.6 + (y - top) / (1920 - top)
        if is_on_path(x, y):
            continue
        color = rnd.choice([PINK, YELLOW, WHITE, RED, PURPLE])
        result += group(
            stroke("M0 0V26", dark(GREEN, 0.2), 4),
            flat(flower(0, 0, 9, 8), color),
            flat(circle(0, 0, 6), YELLOW if color != YELLOW else ORANGE),
            transform=f"translate({x} {y:.0f}) scale({size:.2f})",
        )
    return result


def garden():
    hill = "M0 1090C220 990 420 1000 620 1060C800 1110 960 1080 1080 1030V1920H0Z"
    path = (
        "M560 1125C480 1230 700 1300 640 1430C580 1560 380 1640 330 1920"
        "H720C760 1700 900 1580 860 1430C830 1300 580 1240 630 1125Z"
    )
    return (
        sky(760),
        glow(850, 210, 260, "#fff6c0", 0.9),
        flat(circle(850, 210, 74), SHINE),
        cloud(230, 230, 1.1),
        cloud(720, 420, 0.8, 0.8),
        cloud(80, 520, 0.6, 0.7),
        area("M0 760C160 690 300 700 420 760Z", (0, "#8fcf9d"), (1, "#6fb98e")),
        sea(755, 1000),
        area("M0 1010C300 940 700 960 1080 1000V1200H0Z", (0, "#ffedc2"), (1, SAND)),
        palm(930, 1075, 1.25),
        area(hill, (0, "#a5dc6c"), (0.4, "#7cc653"), (1, "#4fa543")),
        area(path, (0, "#ffeec6"), (1, "#e9c27c")),
        house(585, 1130, 1.15),
        bush(330, 1120, 0.9, GREEN, PINK),
        bush(830, 1150, 1.0, dark(GREEN, 0.08), YELLOW),
        bush(60, 1180, 1.3, dark(GREEN, 0.1), WHITE),
        flowers(1240, 7, 40),
    )


def beach():
    """Calm, so that the pieces stand out."""
    return (
        sky(560),
        glow(540, 180, 420, "#fffbe0", 0.7),
        cloud(160, 330, 0.9, 0.6),
        cloud(860, 250, 1.1, 0.6),
        sea(555, 1480),
        area("M0 1500C260 1430 700 1450 1080 1520V1920H0Z", (0, "#fff0cd"), (1, "#f0cf92")),
        stroke("M0 1496C260 1426 700 1446 1080 1516", WHITE, 12, 0.7),
        group(*[scaled(0.5, body(star(x, y, 40, 19), ORANGE, 4), x=x, y=y) for x, y in [(150, 1640), (900, 1760)]]),
        palm(1010, 1660, 1.1),
        bush(40, 1900, 1.3, GREEN, PINK),
        bush(1030, 1920, 1.2, dark(GREEN, 0.08), YELLOW),
    )


def windmill(x, y, size):
    sails = "".join(
        group(
            stroke("M0 0V-96", dark(WOOD, 0.3), 6), body(box(2, -94, 24, 66, 4), WHITE, 3), transform=f"rotate({turn})"
        )
        for turn in (20, 110, 200, 290)
    )
    tower = body("M-34 0L-24 -118H24L34 0Z", CREAM, 4) + body("M-30 -116Q0 -170 30 -116Z", RED, 4)
    return group(
        tower,
        body("M-12 0V-28Q0 -44 12 -28V0Z", BLUE, 3),
        moved(0, -124, sails),
        transform=f"translate({x} {y}) scale({size})",
    )


def meadow():
    """Hills inland."""
    return (
        sky(700),
        glow(820, 220, 420, "#fff6c0", 0.8),
        cloud(210, 330, 1.1, 0.7),
        cloud(560, 430, 0.7, 0.6),
        area("M0 620C180 510 380 520 560 610C740 520 920 510 1080 580V1000H0Z", (0, "#a9dcae"), (1, "#8fd0a0")),
        windmill(880, 560, 1),
        area("M0 760C260 630 520 680 700 760C860 710 980 710 1080 730V1500H0Z", (0, "#b4e08a"), (1, "#93cf74")),
        area("M0 1450C300 1350 760 1360 1080 1460V1920H0Z", (0, "#a5dc6c"), (0.5, "#7cc653"), (1, "#58ab48")),
        flowers(1500, 3, 40),
        bush(50, 1890, 1.3, GREEN, PINK),
        bush(1030, 1900, 1.3, dark(GREEN, 0.08), YELLOW),
    )


def lantern(x, y, size):
    light_above = glow(0, -238, 120, "#ffe9a0", 0.8)
    post = body("M-7 0L-5 -206H5L7 0Z", "#6a4a6e", 3) + body("M-22 -268H22L15 -208H-15Z", "#fff0a8", 4)
    return group(
        light_above,
        post,
        body("M-30 -264Q0 -300 30 -264Z", "#6a4a6e", 3),
        transform=f"translate({x} {y}) scale({size})",
    )


def evening():
    """The sun goes down behind the harbour."""
    planks = "".join(stroke(f"M0 {y}H1080", "#9a6a6c", 5, 0.7) for y in (1600, 1680, 1764, 1852))
    return (
        area("M0 0H1080V600H0Z", (0, "#8f86dc"), (0.5, "#f0a6c0"), (1, "#ffd9a0")),
        glow(540, 570, 430, "#fff0b8", 0.9),
        flat(circle(540, 570, 92), "#fff6cf"),
        cloud(190, 360, 1, 0.45),
        cloud(890, 300, 1.1, 0.4),
        area("M0 570H1080V1560H0Z", (0, "#d894c4"), (0.3, "#a892d8"), (1, "#7f9ee0")),
        waves(580, 1530, 5),
        boat(900, 605, 0.8),
        area("M0 1530H1080V1920H0Z", (0, "#d9a58c"), (1, "#b98078")),
        flat("M0 1522H1080V1540H0Z", "#8f5f66"),
        planks,
        lantern(90, 1650, 1.1),
        lantern(1000, 1650, 1.1),
    )


def coral(x, y, size, color):
    arms = (
        "M0 0C-6 -50 -4 -100 6 -150M0 -50C-30 -70 -46 -96 -50 -128M2 -84C30 -100 44 -124 48 -156M-36 -84"
        "C-56 -92 -70 -104 -76 -120"
    )
    return group(
        stroke(arms, dark(color, 0.4), 34), stroke(arms, color, 25), transform=f"translate({x} {y}) scale({size})"
    )


def fish(x, y, size, color):
    return group(
        body("M-44 0Q-10 -38 34 0L62 -24V24L34 0Q-10 38 -44 0Z", color, 4),
        stroke("M-2 -16Q10 0 -2 16", WHITE, 7, 0.8),
        flat(circle(-22, -5, 5), INK),
        transform=f"translate({x} {y}) scale({size})",
    )


def reef():
    """Down in the clear water."""
    rnd = random.Random(4)
    rays = "".join(
        flat(f"M{x} 0H{x + w}L{x + w - 330} 1500H{x - 420}Z", WHITE, 0.07)
        for x, w in [(260, 90), (520, 150), (860, 80), (1120, 170)]
    )
    bubbles = ""
    for _ in range(22):
        x, y, r = rnd.choice([rnd.randint(20, 150), rnd.randint(930, 1060)]), rnd.randint(240, 1500), rnd.randint(6, 18)
        bubbles += flat(circle(x, y, r), WHITE, 0.22) + flat(circle(x - r * 0.3, y - r * 0.3, r * 0.3), WHITE, 0.7)
    return (
        area("M0 0H1080V1920H0Z", (0, "#a8ecf2"), (0.35, "#6fd0e6"), (1, "#3f9fd6")),
        rays,
        bubbles,
        fish(170, 370, 1, ORANGE),
        fish(905, 330, 0.8, YELLOW),
        fish(820, 420, 0.6, YELLOW),
        area("M0 1560C240 1480 420 1530 640 1510C820 1490 960 1500 1080 1560V1920H0Z", (0, "#e9ddb4"), (1, "#cdb98a")),
        coral(90, 1650, 1.2, PINK),
        coral(230, 1610, 0.7, ORANGE),
        coral(1000, 1640, 1.25, "#9a7fe0"),
        coral(880, 1600, 0.7, RED),
        scaled(0.5, body(star(560, 1620, 40, 19), ORANGE, 4), x=560, y=1620),
    )


def night():
    """The island sleeps."""
    rnd = random.Random(9)
    stars = "".join(
        flat(star(rnd.randint(10, 1070), rnd.randint(250, 820), r := rnd.randint(5, 11), r * 0.4, 4), "#fff6cc", 0.8)
        for _ in range(46)
    )
    return (
        area("M0 0H1080V920H0Z", (0, "#3a4f9e"), (0.6, "#6a7fd0"), (1, "#a9a8e4")),
        stars,
        glow(850, 330, 230, "#fff6cc", 0.7),
        flat("M876 250A84 84 0 1 0 934 372A92 92 0 0 1 876 250Z", SHINE),
        cloud(230, 420, 1, 0.25),
        area("M0 905H1080V1560H0Z", (0, "#5f78cc"), (1, "#4d68b8")),
        waves(915, 1480, 8),
        area("M0 1500C260 1430 700 1450 1080 1520V1920H0Z", (0, "#b9a9cf"), (1, "#8f86bb")),
        stroke("M0 1496C260 1426 700 1446 1080 1516", WHITE, 10, 0.4),
        lantern(100, 1660, 1.15),
        palm(1000, 1670, 1.1),
        bush(1040, 1925, 1.2, "#4a8f6a", PINK),
        bush(30, 1915, 1.2, "#4a8f6a", YELLOW),
    )


def logo():
    """The game's name, in letters of one thick line; a star of the sea looks out of it."""
    letters = [  # x, y, turn, the line
        (20, 40, -8, "M10 20H146M78 20V190"),
        (190, 88, -4, circle(62, 76, 58)),
        (352, 36, 0, "M26 14V190"),
        (426, 88, 2, "M14 26L70 138L126 26"),
        (592, 84, 5, circle(62, 78, 56) + "M122 22V142"),
        (772, 92, 9, "M22 22V142M22 74Q28 20 92 26"),
    ]

    def written(color, width, drop=0, **look):
        lines = (
            stroke(line, color, width, transform=f"translate({x + 40} {y + 20 + drop}) rotate({turn} 70 90)")
            for x, y, turn, line in letters
        )
        return group(*lines, **look)

    shine = '<linearGradient id="shine" gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="0" y2="200">' + (
        '<stop stop-color="#fff6cf"/><stop offset=".5" stop-color="#ffd95a"/><stop offset="1" stop-color="#ff9d2e"/>'
        "</linearGradient>"
    )
    looks_out = scaled(1.2, *starfish(), eyes(64, 62, 15, 8.5), smile(64, 78, 16, 9))
    return (
        written(DUSK, 78, 16, opacity=0.28),
        written("#7a3a12", 76, 4),
        shine,
        written("url(#shine)", 48),
        moved(228, 118, looks_out),
    )


def icon():
    """The game in one picture, for phones and for what players share: a star of the sea before an island. Phones cut
    the corners themselves."""
    return (
        area("M0 0H512V512H0Z", (0, "#4fb0ea"), (0.6, "#bfeaf6"), (1, "#fdf3d4")),
        glow(256, 170, 250, "#fffbe0", 0.9),
        cloud(96, 96, 0.62),
        cloud(432, 140, 0.5, 0.8),
        area("M0 300H512V512H0Z", (0, "#3fa9da"), (1, "#6fd6cf")),
        stroke("M20 350q24 -10 48 0t48 0M396 368q24 -10 48 0t48 0", WHITE, 7, 0.6),
        area("M-24 366C50 284 420 262 486 372Q256 430 -24 366Z", (0, "#ffedc2"), (1, SAND)),
        palm(386, 322, 1),
        house(112, 330, 0.56),
        moved(188, 262, scaled(2.5, *starfish(), eyes(64, 62, 15, 8.5), smile(64, 78, 16, 9))),
    )


def make():
    picture("ui/sprite_icon", *icon(), size=(512, 512))
    picture("ui/sprite_logo", *logo(), size=(960, 330))
    for draw in (garden, beach, meadow, evening, reef, night):
        picture(f"scenery/sprite_scene_{draw.__name__}", *draw(), size=SIZE)
    # What moves in the garden.
    picture("ui/sprite_scene_boat", boat(70, 120, 1), size=(140, 160))
    picture("ui/sprite_scene_cloud", cloud(114, 78, 1), size=(240, 130))
    sail = {
        "x": [[0, -40], [6, 40], [12, -40]],
        "angle": [[0, -2], [1.5, 3], [3, -2], [4.5, 3], [6, -2], [9, 3], [12, -2]],
    }
    drift = {"x": [[0, -900, 30], [60, 900, 30]]}
    flutter = {
        "x": [[0, 0, 60], [2, 120], [4, 40, -60], [6, -130], [8, 0, 60]],
        "y": [[0, 0], [1, 50], [2, -10], [3.5, 90], [5, 20], [6.5, 70], [8, 0]],
        "scaleX": [[i / 10, 1 if i % 2 == 0 else 0.4] for i in range(81)],
    }
    nodes = {"Img_Boat1": sail, "Img_Boat2": sail, "Img_Cloud": drift, "Img_Butterfly": flutter}
    clips = {name: {"length": curves["x"][-1][0], "nodes": {"": curves}} for name, curves in nodes.items()}
    animation("garden", clips)
