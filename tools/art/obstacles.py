"""Everything on the board that is no piece. A function draws each kind with the hit points that it has left; pictures,
templates and effects follow from the table of cells."""

import json
import math
import pathlib
import re

from effects import effect, flash, shards, smoke, sparks
from output import node, picture, piece, sprite, template
from pieces import COLORS, coin
from style import *

TABLE = pathlib.Path(__file__).parents[2] / "assets/GameData/Scheme/Json/Cell.json"


def lines(shape, color, width=4, opacity=0.7):
    return stroke(shape, dark(color, 0.3), width, opacity)


def crack(x, y, color, size=1.0):
    look = {"transform": f"translate({x} {y}) scale({size})"}
    return stroke("M0 0L10 14L2 22L14 38M10 14L24 18", color, 3.5, **look)


# ---- Wood, glass and metal


def crate(color, hp, emblem=None):
    parts = [body(box(11, 11, 106, 106, 12), color), lines("M14 46H114M14 82H114", color)]
    if hp >= 2:
        parts.append(body("M18 30L30 18L110 98L98 110Z", light(color, 0.15), 3))
        parts.append(body("M98 18L110 30L30 110L18 98Z", light(color, 0.15), 3))
    else:
        parts.append(crack(78, 16, dark(color, 0.5), 0.8) + crack(26, 84, dark(color, 0.5), 0.6))
    if hp >= 3:
        parts += [
            body(polygon((x, y), (x + a * 34, y), (x, y + b * 34)), GREY, 3)
            for x, y, a, b in [(11, 11, 1, 1), (117, 11, -1, 1), (11, 117, 1, -1), (117, 117, -1, -1)]
        ]
    if hp >= 4:
        parts.append(
            body(box(44, 40, 40, 48, 9), YELLOW, 4) + flat(circle(64, 60, 7) + box(61, 62, 6, 16, 2), "#5a3a10")
        )
    if emblem:
        parts.append(flat(circle(64, 64, 33), CREAM) + scaled(0.42, *emblem()))
    return parts


def cabinet(hp):
    """Two by two grids; tins on three shelves, behind doors at first."""
    parts = [body(box(10, 10, 236, 236, 18), WOOD, 6), flat(box(24, 24, 208, 208, 8), "#7a4d28")]
    if hp >= 10:
        parts += [
            body(box(x, 24, 102, 208, 8), light(WOOD, 0.12), 4) + lines(box(x + 16, 40, 70, 176, 8), WOOD)
            for x in (24, 130)
        ]
        return parts + [flat(circle(116, 130, 7) + circle(140, 130, 7), YELLOW)]
    for i in range(9):
        x, y = 30 + 68 * (i % 3), 34 + 66 * (i // 3)
        parts.append(flat(box(24, y + 56, 208, 8, 2), light(WOOD, 0.2)))
        if i < hp:
            color = [RED, TEAL, ORANGE][i % 3]
            parts.append(moved(x, y, tin(color)))
    return parts


def tin(color, label=True):
    return (
        body(box(6, 4, 48, 52, 8), color, 3)
        + flat(box(6, 4, 48, 9, 4) + box(6, 47, 48, 9, 4), "#dfe6ee")
        + (flat(circle(30, 30, 11), CREAM) if label else "")
    )


def camera(hp):
    return (
        body(box(40, 20, 46, 24, 8), IRON),
        body(box(10, 34, 108, 78, 16), RED),
        flat(box(10, 74, 108, 14, 0), WHITE, 0.85),
        body(circle(64, 72, 30), IRON, 4),
        body(circle(64, 72, 20), SKY, 3),
        gloss(56, 64, 7, 5),
        flat(circle(100, 48, 7), "#fff3b0"),
    )


def photo(hp):
    return turned(
        -6,
        body(box(18, 12, 92, 104, 6), WHITE, 4),
        flat(box(27, 21, 74, 66, 3), SKY),
        flat("M27 87V70Q46 52 62 70Q80 60 101 74V87Z", GREEN),
        flat(circle(84, 36, 9), YELLOW),
    )


def bottle(hp):
    parts = [
        body("M52 14H76V40C96 48 98 58 98 70V104Q98 118 84 118H44Q30 118 30 104V70C30 58 32 48 52 40Z", TEAL),
        body(box(50, 6, 28, 16, 5), WOOD, 3),
        body(turned_paper(), CREAM, 3),
        gloss(42, 66, 5, 18, 6),
    ]
    if hp >= 2:
        parts.append(
            stroke("M31 66L97 100M31 100L97 66M31 83H97", SAND, 7)
            + stroke("M31 66L97 100M31 100L97 66M31 83H97", dark(SAND, 0.4), 2, 0.6)
        )
    return parts


def turned_paper():
    return "M50 62L80 70L74 104L44 96Z"


def suitcase(hp):
    if hp == 1:
        jewels = "".join(
            body(circle(x, 66, 10), color, 3) for x, color in [(34, RED), (54, BLUE), (76, PURPLE), (96, YELLOW)]
        )
        return (
            body("M16 60L24 18H104L112 60Z", "#9a5d33"),
            flat("M26 54L32 26H96L102 54Z", "#f3cf8e"),
            jewels,
            body(box(10, 64, 108, 50, 12), "#b5713f"),
        )
    belts = "".join(body(box(x, 34, 13, 80, 3), YELLOW, 2) for x in ([30, 85] if hp >= 3 else [57]))
    return (
        stroke("M46 36V26Q46 16 56 16H72Q82 16 82 26V36", dark(WOOD, 0.5), 9),
        body(box(10, 34, 108, 80, 16), "#b5713f"),
        lines("M14 72H114", WOOD),
        belts,
    )


def barrel(hp):
    parts = [
        body("M30 18H98C112 48 112 80 98 112H30C16 80 16 48 30 18Z", RED if hp == 1 else WOOD),
        lines("M48 20C42 50 42 80 48 110M80 20C86 50 86 80 80 110", WOOD),
        body("M24 34H104L107 46H21Z", IRON, 3) + body("M21 84H107L104 96H24Z", IRON, 3),
    ]
    parts.append(
        flat(circle(64, 64, 19), CREAM) + flat("M64 50C74 58 76 66 72 74C70 80 58 80 56 74C52 66 60 62 64 50Z", RED)
    )
    parts += [flat(circle(40 + 16 * i, 27, 5), YELLOW) for i in range(hp)]
    return parts


def helmet(hp):
    return (
        body(box(26, 92, 76, 24, 9), "#c98f2e"),
        body(circle(64, 58, 45), "#e6ad3c"),
        body(circle(64, 60, 27), "#8a5a20", 4),
        body(circle(64, 60, 21), SKY, 2),
        stroke("M64 40V80M44 60H84", "#8a5a20", 4),
        gloss(44, 28, 14, 7),
        "".join(flat(circle(x, 104, 4), "#8a5a20") for x in (40, 56, 72, 88)),
    )


def popcorn_machine(hp):
    corn = flat("".join(circle(30 + 17 * (i % 5), 76 - 12 * (i // 5), 10) for i in range(5 * hp)), "#fff3c4")
    return (
        body(box(18, 84, 92, 32, 8), RED),
        flat("M34 86H46V114H34ZM58 86H70V114H58ZM82 86H94V114H82Z", WHITE),
        flat(box(22, 30, 84, 56, 4), SKY, 0.8),
        corn,
        stroke(box(22, 30, 84, 56, 4), dark(RED, 0.3), 5),
        body("M12 34L26 10H102L116 34Z", RED, 4),
        flat(circle(64, 22, 9), YELLOW),
    )


def popcorn(hp):
    puff = flower(64, 50, 24, 18, 6) + circle(64, 50, 24)
    bag = body("M30 58H98L90 118H38Z", RED, 4) + flat("M44 60H56L58 116H48ZM72 60H84L80 116H70Z", WHITE)
    if hp >= 2:
        return body(puff, "#fff0b8", 4), gloss(54, 38, 10, 6, -30, 0.9), bag
    return moved(0, 14, scaled(1.2, body(puff, "#fff0b8", 4), y=50, x=64), gloss(50, 40, 10, 6, -30, 0.9))


def light_box(hp):
    """Two by two grids. The game puts in the bulbs that still burn."""
    sockets = "".join(
        body(circle(128 + 86 * math.sin(math.radians(45 * i)), 128 - 86 * math.cos(math.radians(45 * i)), 15), "#5b6680", 4)
        for i in range(8)
    )
    return (
        body(box(10, 10, 236, 236, 40), PURPLE, 6),
        flat(box(24, 24, 208, 208, 30), dark(PURPLE, 0.45)),
        sockets,
        body(star(128, 132, 44, 20), YELLOW, 4),
    )


def bulb(color):
    return (glow(64, 64, 34, color, 0.8), body(circle(64, 64, 17), light(color, 0.2), 4), gloss(59, 58, 6, 4))


def rocket_box(hp):
    """Two by two grids. The game puts in the rockets that are left."""
    cover = (
        body(box(10, 10, 236, 236, 24), light(WOOD, 0.1), 6)
        + lines("M12 90H244M12 168H244", WOOD)
        + flat(star(128, 130, 48, 22), YELLOW)
    )
    return (cover,) if hp >= 5 else (body(box(10, 10, 236, 236, 24), WOOD, 6), flat(box(26, 26, 204, 204, 14), "#7a4d28"))


def small_rocket(color):
    return (
        body("M46 4C64 20 70 40 66 74H26C22 40 28 20 46 4Z", color, 4)
        + flat(circle(46, 40, 10), WHITE)
        + body(polygon((26, 56), (10, 80), (28, 76)) + polygon((66, 56), (82, 80), (64, 76)), YELLOW, 3)
    )


def blind(hp):
    """Three grids wide and two high."""
    slats = "".join(flat(box(16, 36 + 27 * i, 352, 20, 6), light(TEAL, 0.35 + 0.1 * (i % 2))) for i in range(8))
    return (
        body(box(8, 8, 368, 240, 14), TEAL, 6),
        slats,
        body(box(4, 4, 376, 30, 12), WOOD, 4),
        stroke("M80 34V246M304 34V246", WHITE, 4, 0.8),
    )


def strength_tester(hp):
    """Three grids wide and two high."""
    lamps = "".join(body(circle(80 + 45 * i, 62, 17), YELLOW if i < hp else "#5b6680", 4) for i in range(6))
    return (
        body(box(10, 10, 364, 236, 34), RED, 6),
        flat(box(30, 34, 324, 58, 28), "#6f1f2a"),
        lamps,
        body(circle(192, 164, 62), CREAM, 6),
        body(circle(192, 164, 40), RED, 4),
        body(star(192, 166, 28, 13), YELLOW, 3),
        body(circle(70, 170, 30), BLUE, 5),
        body(circle(314, 170, 30), BLUE, 5),
    )


# ---- Food


def coconut(hp):
    if hp >= 2:
        return (
            body(circle(64, 66, 50), "#9a6237"),
            lines("M34 34Q48 60 40 92M64 20Q72 60 62 108M94 36Q88 70 92 94", WOOD),
            flat(circle(52, 44, 6) + circle(72, 40, 6) + circle(64, 56, 6), "#5a3418"),
        )
    return (
        body(circle(64, 66, 50), "#9a6237"),
        flat(circle(64, 66, 41), WHITE),
        flat(circle(64, 70, 29), "#e3f4fb"),
        gloss(54, 62, 12, 6, -20, 0.9),
    )


def sandwich(hp):
    bread = body("M14 56C10 24 118 24 114 56Z", "#e2a657")
    rest = [body(box(14, 92, 100, 22, 10), "#e2a657", 4)]
    if hp >= 1:
        rest += [
            flat("M10 90Q22 104 34 90T58 90T82 90T106 90L118 84H10Z", GREEN),
            body(box(12, 76, 104, 13, 6), RED, 3),
            flat(polygon((10, 74), (118, 74), (96, 88), (74, 74)), YELLOW),
        ]
    return (
        (
            *rest,
            body(box(12, 60, 104, 14, 6), "#8a4a2e", 3),
            bread,
            flat("".join(circle(x, y, 3) for x, y in [(40, 42), (60, 38), (82, 44), (52, 50)]), CREAM),
        )
        if hp >= 2
        else rest
    )


def sushi(hp):
    plate = body(circle(64, 100, 56, 15), BLUE, 4)
    if hp >= 2:
        return (
            plate,
            body("M16 94C16 30 112 30 112 94Z", "#b9c6d8"),
            body(circle(64, 38, 8), YELLOW, 3),
            gloss(42, 62, 8, 18, 30, 0.8),
        )
    return (
        plate,
        body(box(26, 62, 76, 34, 17), WHITE, 4),
        body("M20 66C20 34 108 34 108 66C96 76 32 76 20 66Z", ORANGE, 4),
        stroke("M40 48L48 68M60 44L68 66M82 46L88 64", "#ffd9b0", 5),
        flat("M56 40H72V96H56Z", "#2f4a3a"),
    )


# ---- Animals


def chick(hp):
    return (
        body("M30 108L22 118M98 108L106 118", ORANGE, 2),
        body(circle(64, 68, 46), YELLOW),
        body("M26 70C6 64 10 92 30 92Z", dark(YELLOW, 0.08), 4),
        body("M102 70C122 64 118 92 98 92Z", dark(YELLOW, 0.08), 4),
        stroke("M58 22Q56 10 64 8M68 22Q74 10 80 14", dark(YELLOW, 0.4), 5),
        eyes(64, 56, 17, 8),
        body(polygon((54, 68), (74, 68), (64, 82)), ORANGE, 3),
        flat(circle(36, 72, 7) + circle(92, 72, 7), PINK, 0.7),
    )


def rabbit(hp):
    ears = body(
        "M44 50C24 12 40 -2 52 10C62 22 60 40 58 50Z" + "M84 50C104 12 88 -2 76 10C66 22 68 40 70 50Z", "#f7efe6", 4
    )
    return (
        ears,
        flat("M46 42C36 20 42 10 50 18C55 28 54 36 53 42ZM82 42C92 20 86 10 78 18C73 28 74 36 75 42Z", PINK, 0.8),
        body(circle(64, 76, 41), "#f7efe6"),
        eyes(64, 70, 16, 8),
        flat(circle(64, 84, 6, 5), PINK),
        smile(64, 90, 14, 7),
        flat(circle(38, 86, 7) + circle(90, 86, 7), PINK, 0.6),
    )


def fish(color=ORANGE):
    return (
        body("M100 62L124 38V90Z", color, 4),
        body("M10 64C26 22 86 22 106 64C86 106 26 106 10 64Z", color),
        flat(
            "M44 33C38 54 38 74 44 95L56 98C50 76 50 52 56 30ZM80 38C76 56 76 72 80 90L90 84C86 70 86 58 90 44Z", WHITE
        ),
        eyes(30, 56, 0, 9),
        body("M60 26C66 10 84 12 84 30Z", color, 3),
    )


def puffer(hp):
    reach = 26 + 5 * hp
    spikes = star(64, 66, reach + 13, reach - 2, 14)
    return (
        body(spikes, dark(YELLOW, 0.05), 4),
        body(circle(64, 66, reach), YELLOW, 3),
        flat(circle(64, 66 + reach * 0.42, reach * 0.72, reach * 0.5), CREAM),
        eyes(64, 58, 15, 8),
        smile(64, 74, 12, 6),
    )


def nest(hp):
    """Two by two grids."""
    birds = "".join(
        group(*chick(1), transform=f"translate({x - 45} {y - 45}) scale(.72)")
        for x, y in [(84, 108), (172, 108), (104, 66), (152, 66)][: min(hp, 4)][::-1]
    )
    twigs = "".join(f"M{20 + 14 * i} {150 + 11 * (i % 3)}L{70 + 14 * i} {196 - 13 * (i % 4)}" for i in range(12))
    return (
        body(circle(128, 128, 108, 62), "#8a5a33", 6),
        birds,
        body("M14 132C20 240 236 240 242 132C210 176 46 176 14 132Z", WOOD, 6),
        stroke(twigs, dark(WOOD, 0.3), 6, 0.7),
    )


def crab():
    claws = body(
        "M20 48C2 40 6 14 26 18L22 32L36 28C40 42 32 50 20 48Z"
        + "M108 48C126 40 122 14 102 18L106 32L92 28C88 42 96 50 108 48Z",
        RED,
        4,
    )
    legs = stroke(
        "M30 92L12 104M36 102L24 116M98 92L116 104M92 102L104 116M26 60L22 46M102 60L106 46", dark(RED, 0.3), 7
    )
    return legs, claws, body(circle(64, 78, 43, 33), RED), eyes(64, 62, 15, 9), smile(64, 84, 20, 9)


def octopus():
    arms = "".join(
        stroke(f"M{30 + 17 * i} 84q{-12 if i < 2 else 12 if i > 2 else 6} 14 {-4 if i < 2 else 4} 30", color, width)
        for color, width in ((dark(PURPLE, 0.5), 21), (PURPLE, 13))
        for i in range(5)
    )
    return (
        arms,
        body("M18 62C18 8 110 8 110 62C110 84 100 94 88 92H40C28 94 18 84 18 62Z", PURPLE),
        eyes(64, 58, 18, 10),
        smile(64, 74, 14, 7),
        gloss(44, 30, 12, 7),
    )


def bubbles(hp):
    """Something may live in them."""
    around = [
        bubble(64 + 44 * math.cos(a), 64 + 44 * math.sin(a), 15)
        for a in [math.radians(40 + 360 * i / 6) for i in range(6)]
    ]
    return (
        flat(circle(64, 64, 50), "#d9f4ff", 0.3),
        stroke(circle(64, 64, 50), "#8fd3f5", 6),
        stroke(circle(64, 64, 50), WHITE, 1 + hp, 0.9),
        gloss(44, 40, 12, 8, -40, 0.9),
        "".join(around[: 2 * (hp - 1)]),
    )


def bubble(x, y, radius):
    return (
        flat(circle(round(x, 1), round(y, 1), radius), "#d9f4ff", 0.55)
        + stroke(circle(round(x, 1), round(y, 1), radius), "#5fb5dc", 3, 0.9)
        + gloss(x - radius / 3, y - radius / 3, radius / 4, radius / 6, -40, 0.9)
    )


def dolphin(hp):
    """Two grids wide."""
    ice = (
        flat(box(12, 14, 232, 102, 30), "#c9eeff", 0.25 + 0.12 * hp) + stroke(box(12, 14, 232, 102, 30), "#6fbfe3", 5)
        if hp > 1
        else ""
    )
    return (
        body("M18 70C50 22 130 10 190 52L236 26L226 70L240 104L190 82C140 112 60 108 18 78Z", BLUE),
        flat("M22 78C60 100 130 104 180 80C130 90 70 90 22 78Z", WHITE, 0.9),
        body("M104 26C112 4 134 2 138 10C132 16 132 26 134 30Z", BLUE, 4),
        eyes(62, 58, 0, 8),
        gloss(96, 40, 26, 6, -6),
        ice,
    )


def mermaid(hp):
    """Two grids wide."""
    scales = "".join(
        stroke(f"M{x} {58 + 4 * (i % 2)}q7 9 14 0", dark(TEAL, 0.25), 3, 0.7) for i, x in enumerate(range(128, 196, 16))
    )
    return (
        body("M112 48C150 38 186 52 208 62L240 28L230 66L242 104L206 76C180 92 140 92 112 84Z", TEAL),
        scales,
        body("M70 66C84 42 118 46 124 56V80C110 90 84 88 70 80Z", "#ffd6b0", 4),
        body("M22 60C14 20 70 6 88 34C98 54 84 70 92 96C70 108 26 104 22 60Z", ORANGE),
        body(circle(56, 60, 26), "#ffd6b0", 3),
        eyes(52, 58, 11, 6),
        smile(52, 70, 10, 5),
        flat(flower(76, 32, 7, 6), PINK),
    )


def tortoise(hp):
    return (
        body(circle(30, 98, 12, 14) + circle(84, 98, 12, 14), "#a3cf6a", 4),
        body(circle(106, 62, 17), "#a3cf6a", 4),
        body("M8 92C8 28 98 28 98 92Q54 104 8 92Z", "#5c9e4a"),
        stroke(
            "M30 58L54 46L78 58V80L54 88L30 80ZM54 46V40M30 58L18 62M78 58L90 62M30 80L22 92M78 80L88 92",
            dark(GREEN, 0.35),
            4,
            0.8,
        ),
        eyes(110, 58, 0, 6),
        smile(111, 70, 10, 4),
    )


def walrus(hp):
    ice = "".join(body(box(8 + 29 * i, 94 - 12 * (i % 2), 30, 28, 6), "#bfe9fb", 3) for i in range(4)) if hp > 1 else ""
    shell = (
        flat(box(10, 12, 108, 100, 26), "#c9eeff", 0.16 * hp) + stroke(box(10, 12, 108, 100, 26), "#6fbfe3", 3 + hp)
        if hp > 2
        else ""
    )
    return (
        body("M18 112C6 40 38 14 64 14C90 14 122 40 110 112Z", "#b58468"),
        eyes(64, 46, 18, 7),
        body(circle(48, 72, 20, 16) + circle(80, 72, 20, 16), "#e0b99c", 3),
        flat(circle(64, 60, 9, 7), "#5a3a30"),
        body("M46 84L44 112L56 88Z" + "M82 84L84 112L72 88Z", WHITE, 2),
        ice,
        shell,
    )


def shark(hp):
    """Two by two grids."""
    bars = "".join(body(box(x, 14, 14, 228, 6), GREY, 3) for x in [30, 74, 121, 168, 212][:hp])
    return (
        body(box(10, 10, 236, 236, 28), "#2f7fb0", 6),
        flat(box(26, 26, 204, 204, 18), "#6cc5e6"),
        body("M38 200C30 90 90 52 128 36C166 52 226 90 218 200Z", "#7f93ad"),
        flat("M62 200C66 140 190 140 194 200Z", WHITE),
        eyes(128, 112, 44, 13),
        flat("M76 164Q128 142 180 164L170 190Q128 176 86 190Z", "#7a2f3a"),
        flat("M80 163L92 178L104 158L116 175L128 154L140 175L152 158L164 178L176 163Q128 143 80 163Z", WHITE),
        bars,
    )


def jellyfish(hp):
    """Three by three grids."""
    arms = "".join(
        stroke(f"M{90 + 34 * i} 226q{16 if i % 2 else -16} 32 0 60t0 56", light(PURPLE, 0.2), 15) for i in range(7)
    )
    small = "".join(
        moved(78 + 76 * (i % 3), 104 + 62 * (i // 3), small_jellyfish(color))
        for i, color in enumerate([RED, YELLOW, BLUE, GREEN, PINK, ORANGE][:hp])
    )
    return (
        arms,
        body(
            "M30 230C20 -26 364 -26 354 230Q330 256 300 232Q270 256 246 232"
            "Q218 256 192 232Q166 256 138 232Q114 256 84 232Q54 256 30 230Z",
            PURPLE,
            6,
        ),
        gloss(130, 62, 50, 18),
        small,
    )


def small_jellyfish(color):
    return body("M0 34C0 -8 54 -8 54 34Q40 42 27 34Q14 42 0 34Z", color, 4) + eyes(27, 20, 9, 5)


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


def dove(hp):
    bird = (
        body("M34 62C20 30 50 12 70 24C88 10 112 22 104 36C122 58 96 92 62 88C40 86 34 74 34 62Z", WHITE),
        body("M50 52C70 40 96 52 92 72C76 84 56 74 50 52Z", "#dfe9f7", 3),
        eyes(90, 36, 0, 6),
        body(polygon((104, 34), (118, 40), (104, 44)), ORANGE, 2),
    )
    top = (
        body("M20 98C18 112 110 112 108 98C108 90 20 90 20 98Z", NIGHT, 4)
        + body("M36 96L30 58C40 66 88 66 98 58L92 96Z", NIGHT, 4)
        + flat("M34 80H94L93 92H36Z", RED)
    )
    return (
        (scaled(0.9, *bird, y=30), top)
        if hp == 1
        else (
            top,
            body("M30 60C30 48 98 48 98 60C98 70 30 70 30 60Z", "#525f8a", 4),
            turned(35, body(box(58, 6, 9, 62, 4), NIGHT, 2), flat(box(58, 6, 9, 12, 3), WHITE)),
            flat(star(94, 28, 13, 5), YELLOW),
        )
    )


def card(hp):
    return turned(
        8,
        body(box(24, 8, 80, 112, 10), WHITE, 4),
        scaled(
            0.5, flat("M64 110C-6 64 12 20 38 22C54 22 64 38 64 42C64 38 74 22 90 22C116 20 134 64 64 110Z", RED), y=62
        ),
    )


# ---- Plants


def sunflower(hp):
    reach = 0.62 + 0.038 * hp
    petals = "".join(
        turned(
            30 * i,
            flat("M64 6C76 20 76 34 64 44C52 34 52 20 64 6Z", YELLOW)
            + stroke("M64 6C76 20 76 34 64 44C52 34 52 20 64 6Z", dark(YELLOW, 0.45), 3),
        )
        for i in range(12)
    )
    return (
        stroke("M64 70V122", dark(GREEN, 0.2), 9),
        body("M64 110C84 92 100 96 106 104C92 116 78 116 64 110Z", GREEN, 3),
        scaled(
            reach, petals, body(circle(64, 64, 27), "#8a5a33", 4), eyes(64, 60, 10, 6), smile(64, 72, 14, 6, "#ffe9c0")
        ),
    )


def tall_sunflower(hp):
    """One grid wide and four high."""
    stem = stroke("M64 100C52 220 78 330 64 500", dark(GREEN, 0.35), 17) + stroke(
        "M64 100C52 220 78 330 64 500", GREEN, 9
    )
    leaf = body("M0 0C10 -40 40 -46 50 -34C44 -8 22 6 0 0Z", GREEN, 4)
    leaves = "".join(
        group(leaf, transform=f"translate({64 + 3 * side} {y}) scale({side} 1)")
        for side, y in [(1, 220), (-1, 290), (1, 370), (-1, 440)]
    )
    return stem, leaves, *sunflower(hp)[2:]


def flower_bed(hp):
    """Two by two grids."""
    plants = ""
    for i in range(9):
        x, y = 62 + 66 * (i % 3), 66 + 62 * (i // 3)
        color = [PINK, YELLOW, WHITE, RED, PURPLE][i % 5]
        plants += flat(circle(x, y + 8, 25, 20), dark(GREEN, 0.1)) + (
            flat(flower(x, y, 12, 10), color) + flat(circle(x, y, 8), ORANGE)
            if i < 2 * hp - 1
            else flat(circle(x, y, 8), light(GREEN, 0.3))
        )
    return body(box(10, 10, 236, 236, 30), WOOD, 6), flat(box(28, 28, 200, 200, 18), "#6b4226"), plants


def grass(hp):
    color = "#b48be0" if hp == 1 else "#8f5fd0"
    blades = "".join(f"M{10 + 12 * (i % 10)} {30 + 22 * (i // 10)}q2 -10 {6 if i % 2 else -6} -16" for i in range(50))
    return flat(box(2, 2, 124, 124, 14), color, 0.9), stroke(blades, light(color, 0.45), 4, 0.9)


def carpet(hp):
    return (
        flat(box(0, 0, 128, 128, 4), RED),
        flat(box(8, 8, 112, 112, 4), "#f6c981"),
        flat(box(14, 14, 100, 100, 3), dark(RED, 0.1)),
        flat(flower(64, 64, 20, 14, 4, 0), "#f6c981"),
        flat(circle(64, 64, 11), RED),
    )


# ---- Ice, clouds and what lies over pieces


def ice(hp):
    cracks = crack(30, 16, WHITE, 1) + crack(78, 60, WHITE, 0.9) if hp == 1 else ""
    return (
        flat(box(3, 3, 122, 122, 18), "#bfeaff", 0.42 + 0.16 * hp),
        stroke(box(6, 6, 116, 116, 16), WHITE, 3 + hp, 0.9),
        stroke("M18 40L40 18M20 62L62 20", WHITE, 6, 0.8),
        cracks,
        "".join(
            body(polygon((x, y), (x + 14, y + 6), (x + 8, y + 20), (x - 6, y + 14)), "#8fd3f5", 2)
            for x, y in [(22, 90), (96, 22), (92, 92)][: hp - 1 if hp > 1 else 0]
        ),
    )


def jelly(hp):
    bubbles = "".join(
        flat(circle(x, y, r), WHITE, 0.6)
        for x, y, r in [(30, 36, 7), (96, 28, 5), (100, 90, 8), (34, 96, 5), (64, 20, 4), (64, 108, 6)][: 2 + hp]
    )
    return (
        flat(box(4, 4, 120, 120, 34), "#ffb3da", 0.26 + 0.07 * hp),
        stroke(box(7, 7, 114, 114, 32), "#d8447f", 3 + hp, 0.85),
        stroke("M24 44Q28 24 50 20", WHITE, 7, 0.85),
        bubbles,
    )


def overcast(color, face=False):
    def draw(hp):
        puffs = circle(36, 74, 28) + circle(62, 48, 32) + circle(94, 70, 28) + box(20, 70, 92, 34, 17)
        return (
            body(puffs, color if hp == 1 else dark(color, 0.12), 4),
            gloss(50, 34, 14, 7, -20, 0.9),
            eyes(64, 68, 14, 6) + smile(64, 80, 12, 5)
            if face
            else stroke("M40 84q12 10 24 0t24 0", dark(color, 0.18), 4),
        )

    return draw


def tile(hp):
    color = "#e6c08a"
    joints = (
        lines("M64 4V124M4 64H124", color, 5)
        if hp >= 2
        else crack(40, 20, dark(color, 0.45), 1.4) + crack(80, 70, dark(color, 0.45), 1)
    )
    return body(box(5, 5, 118, 118, 12), color, 3), joints, flat(box(12, 11, 104, 9, 4), WHITE, 0.35)


def chain(hp):
    links = "".join(
        group(
            body(box(-16, -9, 32, 18, 9), GREY, 3),
            flat(box(-8, -3, 16, 6, 3), IRON),
            transform=f"translate({64 + a * d} {64 + b * d}) rotate({45 if a * b > 0 else -45})",
        )
        for a, b in ([(1, 1)] if hp == 1 else [(1, 1), (1, -1)])
        for d in (-46, -23, 0, 23, 46)
    )
    lock = (
        body(box(44, 54, 40, 34, 8), YELLOW, 4)
        + stroke("M52 54V46Q64 32 76 46V54", IRON, 7)
        + flat(circle(64, 70, 6), "#5a3a10")
        if hp >= 3
        else ""
    )
    return links, lock


def gem(hp):
    return (
        body(polygon((34, 22), (94, 22), (118, 52), (64, 116), (10, 52)), TEAL),
        flat(polygon((34, 22), (46, 52), (10, 52)), WHITE, 0.45),
        flat(polygon((46, 52), (82, 52), (64, 116)), WHITE, 0.3),
        stroke("M10 52H118M34 22L46 52L64 116L82 52L94 22M46 52L64 22L82 52", WHITE, 3, 0.7),
    )


def spinning_coin(step):
    """The nine pictures of half a turn."""
    width = max(0.14, abs(math.cos(math.pi * (step - 1) / 8)))
    return group(*coin(), transform=f"translate(64 0) scale({width:.3f} 1) translate(-64 0)")


def stamp(hp):
    teeth = "".join(circle(x, y, 7) for i in range(7) for x, y in [(16 + 16 * i, 14), (16 + 16 * i, 114)]) + "".join(
        circle(x, 14 + 16.6 * i, 7) for i in range(7) for x in (16, 112)
    )
    seal = stroke(circle(90, 40, 16) + "M70 34Q90 26 112 36M70 44Q90 36 112 46", RED, 4, 0.8) if hp >= 2 else ""
    return (
        body(box(14, 12, 100, 104, 2) + teeth, WHITE, 3),
        flat(box(24, 22, 80, 84, 4), SKY),
        flat("M24 106V78Q50 54 70 76Q88 66 104 80V106Z", GREEN),
        body("M48 74H84L76 88H56Z", RED, 3),
        body("M64 70V38L84 68Z", WHITE, 3),
        seal,
    )


def album(hp):
    return (
        flat(box(0, 0, 128, 128, 2), "#b5713f"),
        flat(box(8, 8, 112, 112, 6), CREAM),
        stroke(box(22, 22, 84, 84, 4), "#b5713f", 4, 0.6, stroke_dasharray="10 10"),
    )


DRAW = {
    "coin": lambda hp: coin(),
    "woodbox": lambda hp: crate(WOOD, hp),
    "cabinet": cabinet,
    "camera": camera,
    "bottle": bottle,
    "bird": chick,
    "sunflower": tall_sunflower,
    "ice": ice,
    "mermaid": mermaid,
    "jelly": jelly,
    "coco": coconut,
    "suitcase": suitcase,
    "nest": nest,
    "puffer": puffer,
    "persiennes": blind,
    "sandwich": sandwich,
    "lightbox": light_box,
    "crab": bubbles,
    "dolphin": dolphin,
    "tortoise": tortoise,
    "cloud": overcast("#e8f3fb"),
    "rocket": rocket_box,
    "footcloth": carpet,
    "parterre": flower_bed,
    "purplegrass": grass,
    "divinghelmet": helmet,
    "popcornmachine": popcorn_machine,
    "popcorn": popcorn,
    "walrus": walrus,
    "jewelry": gem,
    "newcloud": overcast("#d9cdf2", True),
    "sushi": sushi,
    "tile": tile,
    "barrelbomb": barrel,
    "sharkcage": shark,
    "stamp": stamp,
    "stampalbum": album,
    "bunny": rabbit,
    "jellyfish": jellyfish,
    "mole": mole,
    "chain": chain,
    "magicdove": dove,
    "punchstrengthtester": strength_tester,
}
for color, (number, hue) in {
    "red": (1, RED),
    "yellow": (2, YELLOW),
    "blue": (3, BLUE),
    "green": (4, GREEN),
    "pink": (5, PURPLE),
}.items():
    DRAW["woodbox" + color] = lambda hp, number=number, hue=hue: crate(mix(hue, WOOD, 0.25), hp, COLORS[number][1])
# Columns and rows of what covers more than one grid.
SIZES = {
    "sunflower": (1, 4),
    "cabinet": (2, 2),
    "mermaid": (2, 1),
    "nest": (2, 2),
    "persiennes": (3, 2),
    "lightbox": (2, 2),
    "dolphin": (2, 1),
    "rocket": (2, 2),
    "parterre": (2, 2),
    "sharkcage": (2, 2),
    "jellyfish": (3, 3),
    "punchstrengthtester": (3, 2),
}
# What covers its grid to the edge.
WHOLE = {"ice", "jelly", "footcloth", "purplegrass", "tile", "stampalbum", "chain"}
# What flies to a goal in place of the thing itself.
COLLECTED = {"photo": photo, "clownfish": lambda hp: fish(), "poker": card}
# What lives in some of them, and where: in the bubbles, and in a corner of the jelly, whose piece must stay seen.
INHABITANTS = {"crab": crab, "jelly": octopus}
HOMES = {
    "crab": {"order": -1, "scale": 0.78, "place": [0, 0]},
    "jelly": {"order": 1, "scale": 0.5, "place": [0.26, -0.26]},
    "cloud": {"order": 1, "scale": 0.6, "place": [0, -0.06], "picture": "sprite_elicell_cloud_center"},
}
# What a goal counts, where that is only a part of the thing.
GOALS = INHABITANTS | {
    "ice": lambda: (body(box(10, 10, 108, 108, 18), "#6fbfe8", 4), *ice(1)),
    "cabinet": lambda: scaled(1.9, tin(RED), x=0, y=0),
    "rocket": lambda: scaled(1.3, moved(4, 6, small_rocket(RED)), x=0, y=0),
    "jellyfish": lambda: scaled(2, moved(5, 14, small_jellyfish(PURPLE)), x=0, y=0),
    "lightbox": lambda: (glow(64, 64, 62, YELLOW), body(circle(64, 64, 34), YELLOW), gloss(54, 52, 12, 7)),
    "parterre": lambda: (flat(flower(64, 64, 32, 27), PINK), flat(circle(64, 64, 20), ORANGE)),
    "sunflower": lambda: sunflower(9),
    "nest": lambda: scaled(0.5, *nest(2), x=0, y=0),
}
# What is left of them: the look of the pieces, and their colour.
DEBRIS = {
    "splinter": ("woodbox", "cabinet", "suitcase", "barrelbomb", "nest", "rocket", "stamp"),
    "splint": ("ice", "dolphin", "walrus", "bottle", "jewelry", "lightbox"),
    "bubble": ("crab", "jelly", "divinghelmet", "jellyfish", "puffer"),
    "puff": ("cloud", "newcloud", "popcorn"),
    "feather": ("bird", "magicdove"),
    "leaf": ("sunflower", "parterre", "purplegrass"),
}
HUES = {
    "woodboxred": RED,
    "woodboxyellow": YELLOW,
    "woodboxblue": BLUE,
    "woodboxgreen": GREEN,
    "woodboxpink": PURPLE,
    "ice": "#c9eeff",
    "dolphin": "#c9eeff",
    "walrus": "#c9eeff",
    "jelly": PINK,
    "jewelry": TEAL,
    "bottle": TEAL,
    "camera": RED,
    "coco": "#9a6237",
    "sandwich": ORANGE,
    "tile": "#e6c08a",
    "chain": GREY,
    "sharkcage": GREY,
    "mole": "#a8713f",
    "divinghelmet": SKY,
    "crab": SKY,
    "jellyfish": PURPLE,
    "popcorn": "#fff0b8",
}


def draw(family, hp, address):
    parts = DRAW[family](hp)
    columns, rows = SIZES.get(family, (1, 1))
    if (columns, rows) != (1, 1):
        picture(
            address, *parts, size=(128 * columns, 128 * rows), pivot=f"0.5 {0.5 if columns >= rows else 0.5 / rows}"
        )
    else:
        picture(address, *parts, margin=7.86 if family in WHOLE else 12)


def icon(family, hp, address, margin):
    """The whole thing in one grid."""
    columns, rows = SIZES.get(family, (1, 1))
    if family in GOALS or (columns, rows) == (1, 1):
        picture(address, *(GOALS[family]() if family in GOALS else DRAW[family](hp)), margin=margin)
    else:
        size = 128 * columns
        picture(
            address,
            f'<svg width="128" height="128" viewBox="0 {64 * (rows - columns)} {size} {size}">',
            *DRAW[family](hp),
            "</svg>",
            margin=margin,
        )


def destroyed(family, name, hue=None):
    """What is left of something."""
    look = next((look for look, families in DEBRIS.items() if family.startswith(families)), "shard")
    color = hue or HUES.get(family, WOOD)
    effect(
        name,
        flash(light(color) + "88", 1.6),
        smoke(light(color, 0.6), 4),
        shards(light(color, 0.2), 7, look, 0.9),
        sparks("#fff3b0", 3),
    )


# Breaking parts that have effects of their own: their names, what they are like, and their colour where it differs.
PARTS = {
    "puffer": ("pufferdestroy", YELLOW),
    "puffer1": ("puffer1destroy", SKY),
    "puffer5": ("puffer5destroy", YELLOW),
    "cabinet": ("cabinetdestroy", WOOD),
    "cabinetdoor": ("cabinetdoordestroy", WOOD),
    "cans": ("cansdestroy", RED),
    "duck1": ("duck1destroy", RED),
    "duck2": ("duck2destroy", GREEN),
    "sunflower0": ("sunflowercut0", GREEN),
    "sunflower1": ("sunflowercut1", YELLOW),
    "cutter": ("sunflowercutterdestroy", GREY),
    "mermaidh": ("mermaidhdestroy", SKY),
    "mermaidv": ("mermaidvdestroy", SKY),
    **{f"nest{hp}": (f"nest{hp}destroy", WOOD) for hp in range(1, 5)},
    **{f"parterre{hp}": (f"parterre{hp}destroy", PINK) for hp in range(1, 6)},
    **{f"purplegrass{hp}": (f"purplegrass{hp}destroy", PURPLE) for hp in (1, 2)},
    "persiennes": ("persiennestopdestroy", TEAL),
    "persiennesleaf": ("persiennesleafdestroy", TEAL),
    "sushi": ("balloon1destroy", ORANGE),
    "sushi2": ("balloon2destroy", GREY),
    "rocketbox": ("rocket_04", WOOD),
    "rocket": ("rocketdestroy", WOOD),
    "punchstrengthtester": ("punchmachinedestroy1", RED),
    "punchstrengthtester2": ("punchmachinedestroy2", YELLOW),
    "lightbox0": ("lightbox0destroy", PURPLE),
    "lightbox1": ("lightbox1destroy", RED),
    "lightbox2": ("lightbox2destroy", YELLOW),
    "lightbox3": ("lightbox3destroy", BLUE),
    "lightbox4": ("lightbox4destroy", GREEN),
}


def make():
    for family, (name, hue) in PARTS.items():
        destroyed(family, f"template_effecteli_{name}", hue)
    destroyed("magicdove", "template_elicell_pigeondestroy", WHITE)
    for number, (hue, _) in COLORS.items():
        picture(f"cells/sprite_elicell_lightbox_color{number}", *bulb(hue))
        picture(f"cells/sprite_elicell_rocket_color{number}", moved(18, 18, small_rocket(hue)))
    whirl = "M60 64a14 14 0 0 1 28 0a28 28 0 0 1-56 0a38 38 0 0 1 76 0"
    picture("cells/sprite_elicell_cloud_center", stroke(whirl, "#4f86b5", 19), stroke(whirl, WHITE, 8))
    done = set()

    def once(name, action, *arguments):
        if name and name not in done:
            done.add(name)
            action(*arguments)

    for row in json.loads(TABLE.read_text())["CellList"]:
        family, hp = re.fullmatch(r"(.*?)(\d*)", row["Name"]).groups()
        if family not in DRAW:
            continue
        hp = int(hp or 1)
        once(row["SpriteName"], draw, family, hp, f"cells/{row['SpriteName']}")
        if row["GoalSprite"].removeprefix("sprite_elicell_") not in COLLECTED:
            once(row["GoalSprite"], icon, family, hp, f"cells/{row['GoalSprite']}", 12)
        once(row["GoalUISprite"], icon, family, hp, f"goals/{row['GoalUISprite']}", 3)
        inside = []
        if home := HOMES.get(family):
            inside = [
                node(
                    "inhabitant",
                    Sprite=sprite(f"cells/{home.get('picture', row['GoalSprite'])}", home["order"]),
                    position=home["place"],
                    scale=home["scale"],
                    active=False,
                )
            ]
        for name in (row["TemplateName"], row["CollectTemplateName"]):
            once(
                name,
                template,
                f"cells/{name}",
                node("shadow", Sprite=sprite()),
                node("skin1", *inside, Sprite=sprite()),
                node("goalSkin", Sprite=sprite()),
            )
        once(row["DestroyEffectName"], destroyed, family, row["DestroyEffectName"])
    for step in range(1, 10):
        piece(f"coin_0{step}", spinning_coin(step))
    for name, draw_it in COLLECTED.items():
        piece(name, *draw_it(1))
