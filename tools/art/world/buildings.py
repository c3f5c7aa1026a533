"""Buildings in three sizes, each larger than the last, and the places where they will stand."""

import math

from style import *
from world.iso import *

INK = "#5a3a26"
LIT = "#ffe27a"  # windows in the evening


def window(x, y, width=30, height=34, color="#bfe9ff"):
    frame = body(box(x, y, width, height, 6), color, 3.5)
    cross = stroke(f"M{x + width / 2} {y + 2}v{height - 4}M{x + 2} {y + height / 2}h{width - 4}", CREAM, 3)
    return frame + cross


def door(x, color, height=62):
    return body(f"M{x - 18} 0V{-height + 16}Q{x} {-height - 4} {x + 18} {-height + 16}V0Z", color, 3.5) + flat(
        circle(x + 10, -height * 0.42, 3), YELLOW
    )


def awning(x, y, width, color):
    count = max(3, round(width / 16))
    strips = "".join(
        flat(box(x + i * width / count, y, width / count, 24, 4), color if i % 2 == 0 else WHITE) for i in range(count)
    )
    return stroke(box(x, y, width, 24, 4), dark(color, 0.5), 5) + strips


def flower_box(x, y, width=40):
    blossoms = "".join(
        flat(circle(x + 5 + i * 8, y - 4, 5), [PINK, YELLOW, RED][i % 3]) for i in range(int(width // 8))
    )
    return body(box(x, y, width, 11, 4), WOOD, 2.5) + blossoms


def parasol(color):
    return (
        flat(circle(4, 2, 26, 9), "#1d4a2a", 0.22)
        + stroke("M0 0V-58", dark(WOOD, 0.2), 5)
        + body(circle(0, -14, 20, 8), light(WOOD, 0.2), 3)
        + body("M-36 -50Q0 -92 36 -50Q24 -44 12 -50Q0 -44 -12 -50Q-24 -44 -36 -50Z", color, 3)
        + stroke("M0 -74Q-10 -62 -12 -50M0 -74Q10 -62 12 -50", WHITE, 4, 0.8)
    )


def bush(color=GREEN, blossoms=None):
    dots = (
        "".join(flat(circle(x, y, 4), blossoms) for x, y in [(-14, -12), (2, -22), (15, -10), (-3, -6)])
        if blossoms
        else ""
    )
    return (
        flat(circle(4, 4, 26, 8), "#1d4a2a", 0.22)
        + body(circle(-13, -8, 14) + circle(2, -17, 17) + circle(16, -7, 13), color, 3)
        + dots
    )


def flag(color):
    return stroke("M0 0V-46", dark(WOOD, 0.3), 4.5) + body("M2 -46Q14 -52 34 -40Q16 -34 2 -28Z", color, 2.5)


def landmark(icon, size):
    """What the house is for, as large as its roof: it tells the houses apart from far away."""
    return flat(circle(10, 0, 48 * size, 20 * size), "#5a2a1a", 0.16) + group(
        icon, transform=f"scale({size}) translate(-64 -106)"
    )


def yard(color="#ecdda6", edge="#d5b273"):
    """What a building stands on."""
    square = shape((-3.9, -3.9), (3.9, -3.9), (3.9, 3.9), (-3.9, 3.9))
    return flat(square, color) + stroke(square, edge, 5, 0.8)


def behind(shade):
    """The yard with a building's shadow, and what grows farther away."""
    return [yard(), shade, standing(-3.2, -1.5, bush()), standing(1.5, -3.2, bush(dark(GREEN, 0.1)))]


def before(kind, has_tables):
    tables = [standing(-1.6, 3.4, parasol(kind["trim"])), standing(3.4, -1.6, parasol(kind["roof"]))]
    bushes = [standing(3.4, 3.2, bush(GREEN, kind["trim"])), standing(1.4, 3.6, bush(light(GREEN, 0.1), PINK))]
    return (tables if has_tables else []) + bushes


def ground_floor(reach, height, kind):
    wide = reach * 102
    front = window(20, -94) + door(wide / 2, kind["door"], 76) + window(wide - 50, -94)
    side = window(26, -94) + window(wide - 56, -94)
    return (
        block(-reach, -reach, reach, reach, 0, height, kind["wall"])
        + on_left(-reach, reach, flat(box(3, -14, wide - 6, 14, 0), dark(kind["wall"], 0.2), 0.5), front)
        + on_right(reach, reach, flat(box(3, -14, wide - 6, 14, 0), dark(kind["wall"], 0.3), 0.5), side)
    )


def cafe(kind, level):
    """Tables stand before it; level 1 is a cottage, level 2 a larger house, level 3 adds a floor."""
    reach, wall, roof = 2.1 if level == 1 else 2.5, kind["wall"], kind["roof"]
    wide, height = reach * 102, 150
    parts = [*behind(shadow(-reach, -reach, reach, reach)), ground_floor(reach, height, kind)]
    if level > 1:
        parts += [
            on_left(-reach, reach, flower_box(15, -58), flower_box(wide - 55, -58)),
            on_right(reach, reach, flower_box(21, -58), flower_box(wide - 61, -58)),
        ]
    upper = reach
    if level < 3:
        parts += [
            on_left(-reach, reach, awning(6, -126, wide - 12, roof)),
            on_right(reach, reach, awning(6, -126, wide - 12, roof)),
        ]
    else:
        upper = 1.9
        parts += [
            block(-reach - 0.15, -reach - 0.15, reach + 0.15, reach + 0.15, height, height + 12, roof),
            on_left(-reach - 0.15, reach + 0.15, awning(8, 12, wide, roof), z=height),
            on_right(reach + 0.15, reach + 0.15, awning(8, 12, wide, roof), z=height),
            block(-upper, -upper, upper, upper, height + 12, height + 122, light(wall, 0.3)),
            on_left(-upper, upper, window(22, -78), window(upper * 102 - 52, -78), flower_box(17, -42), z=height + 12),
            on_right(upper, upper, window(22, -78), window(upper * 102 - 52, -78), flower_box(17, -42), z=height + 12),
        ]
        height += 122
    eaves, size = upper + 0.26, (1.0, 1.3, 1.45)[level - 1]
    parts += [
        standing(-1.2, -1.6, body(box(-11, -76, 22, 66, 4), "#c97a5a", 3), z=height) if level > 1 else "",
        hip(-eaves, -eaves, eaves, eaves, height, 62, roof, 0.5),
        standing(0, 0.25, landmark(kind["icon"], size), z=height + 62),
    ]
    if level == 3:
        parts += [standing(-upper, upper, flag(YELLOW), z=height), standing(upper, -upper, flag(PINK), z=height)]
    return parts + before(kind, True), height + 75 + 150 * size


def bakery(kind, level):
    """Its roof is a loaf, cut open in front; smoke comes from the oven."""
    x, y, height, arch = 1.5 + 0.2 * level, 1.9 + 0.2 * level, (104, 112, 200)[level - 1], 84 + 12 * level
    wide, deep, top = 102 * x, 102 * y, height + arch
    crumb, chimney = "#fff0cf", -0.7071 * top - 74

    def cut(place):
        ways = [(math.cos(turn), math.sin(turn)) for turn in (1, 1.3, 1.6, 1.9, 2.2)]
        return stroke(way(*((-0.9 * x * a, place * y - 0.4 * a, height + arch * b) for a, b in ways)), crumb, 11)

    oven = body(box(-22, chimney, 44, -chimney, 4) + box(-28, chimney, 56, 16, 5), "#c97a5a", 3.5)
    smoke = flat(circle(8, chimney - 18, 15) + circle(24, chimney - 42, 20) + circle(50, chimney - 62, 13), WHITE, 0.8)
    upstairs = on_left(-x, y, window(30, -172), window(wide - 60, -172), awning(8, -108, wide - 16, kind["trim"]))
    parts = [
        *behind(shadow(-x, -y, x, y)),
        standing(x - 0.1, -y, smoke, oven),
        block(-x, -y, x, y, 0, height, kind["wall"]),
        on_left(-x, y, window(14, -84), door(wide / 2, kind["door"], 76), window(wide - 44, -84)),
        on_right(x, y, *(window(deep * share - 15, 28 - height) for share in (0.2, 0.5, 0.8))),
        upstairs if level > 2 else "",
        gable(-x - 0.2, -y - 0.2, x + 0.2, y + 0.2, height, arch, kind["roof"], crumb, 12),
        *(cut(place) for place in (-0.75, -0.3, 0.15, 0.6)),
    ]
    return parts + before(kind, level > 1), top + 200


def glasshouse(kind, level):
    """Flowers grow behind its panes; level 3 has a second roof above the first."""
    x, y, height = 1.5 + 0.2 * level, 1.9 + 0.2 * level, 110 + 8 * level
    glass, wide, deep = "#a9e6dc", 102 * x, 102 * y

    def panes(width):
        plants = "".join(
            flat(circle(px, -44 - 14 * (i % 3), 20, 30), dark(GREEN, 0.12 * (i % 3)))
            + flat(flower(px, -60 - 14 * (i % 3), 9, 8), (PINK, YELLOW, WHITE, RED)[i % 4])
            for i, px in enumerate(range(22, round(width) - 12, 26))
        )
        posts = "".join(f"M{width * i / 4:.0f} -24V{-height}" for i in range(1, 4))
        return plants + flat(box(0, -24, width, 24, 0), kind["roof"]) + stroke(posts, WHITE, 5)

    def roof(x, y, z, rise):
        bars = "".join(way((-x, y * i / 2, z), (0, y * i / 2, z + rise), (x, y * i / 2, z)) for i in range(-2, 3))
        ridge = stroke(way((0, -y, z + rise), (0, y, z + rise)), kind["roof"], 9)
        return gable(-x, -y, x, y, z, rise, glass, light(glass, 0.4)) + stroke(bars, WHITE, 5) + ridge

    parts = [
        *behind(shadow(-x, -y, x, y)),
        block(-x, -y, x, y, 0, height, glass),
        on_left(-x, y, panes(wide), door(wide / 2, kind["door"], 84)),
        on_right(x, y, panes(deep)),
        roof(x + 0.15, y + 0.15, height, 84),
    ]
    if level > 2:
        parts += [block(-0.8, -1.2, 0.8, 1.2, height + 40, height + 116, glass), roof(0.95, 1.35, height + 116, 50)]
    return parts + before(kind, level > 1), height + 204


def library(kind, level):
    """A temple with columns on steps; level 3 has a dome."""
    x, y, height, stone, roof = 1.7 + 0.2 * level, 1.5 + 0.2 * level, 140 + 10 * level, kind["wall"], kind["roof"]
    wide, deep, top, high = 102 * x, 102 * y, height + 24, 0.7071 * height
    column = body(box(-9, 24 - high, 18, high - 24, 2), light(stone, 0.5), 3)
    column += body(box(-13, 17 - high, 26, 11, 3) + box(-13, -7, 26, 11, 3), light(stone, 0.4), 3)
    dome = drum(66, 0, 44, stone) + body("M-70 -31A70 76 0 0 1 70 -31A70 49 0 0 1 -70 -31Z", roof, 3.5)
    rows = "".join(
        way((share * (x + 0.2), -y - 0.2, top + 84 * (1 - share)), (share * (x + 0.2), y + 0.9, top + 84 * (1 - share)))
        for share in (0.25, 0.5, 0.75)
    )
    parts = [
        *behind(shadow(-x, -y, x, y)),
        block(-x - 0.3, -y - 0.3, x + 0.3, y + 1.1, 0, 12, stone),
        block(-x - 0.1, -y - 0.1, x + 0.1, y + 0.85, 12, 24, stone),
        block(-x, -y, x, y, 24, top, dark(stone, 0.06)),
        on_left(-x, y, door(wide / 2, kind["door"], 90), z=24),
        on_right(x, y, window(deep * 0.25 - 16, -104, 32, 62), window(deep * 0.7 - 16, -104, 32, 62), z=24),
        *(standing(-x + 0.25 + i * (2 * x - 0.5) / (level + 2), y + 0.55, column, z=24) for i in range(level + 3)),
        gable(-x - 0.2, -y - 0.2, x + 0.2, y + 0.9, top, 84, roof, light(stone, 0.4)),
        stroke(rows, dark(roof, 0.3), 2.5, 0.55),
        on_left(-x - 0.2, y + 0.9, moved(wide / 2 - 54, -92, scaled(0.5, kind["icon"])), z=top),
        standing(0, -0.5, dome, body(circle(0, -110, 9), YELLOW, 3), z=top + 52) if level > 2 else "",
    ]
    return parts + before(kind, False), top + 260


def hotel(kind, level):
    """Storeys with balconies, one more with each size, and a terrace on top."""
    reach, storey, roof = 1.95, 88, kind["roof"]
    wide, top, parts = 102 * reach, storey * (level + 1), behind(shadow(-reach, -reach, reach, reach))
    panes = window(wide * 0.2 - 17, -74, 34, 60) + window(wide * 0.8 - 17, -74, 34, 60)
    for z in range(0, top, storey):
        parts += [
            block(-reach, -reach, reach, reach, z, z + storey, kind["wall"]),
            on_left(-reach, reach, panes, "" if z else door(wide / 2, kind["door"], 74), z=z),
            on_right(reach, reach, panes, z=z),
        ]
        if z:
            parts += [
                block(-1.5, reach, 1.5, reach + 0.4, z, z + 26, roof),
                block(reach, -1.5, reach + 0.4, 1.5, z, z + 26, roof),
            ]
    parts += [
        block(-reach - 0.15, -reach - 0.15, reach + 0.15, reach + 0.15, top, top + 16, roof, "#f7d9b8"),
        standing(1.3, -1.3, parasol(kind["trim"]), z=top + 16),
        standing(-0.2, 0.2, landmark(kind["icon"], 1.15), z=top + 16),
    ]
    return parts + before(kind, level > 1), top + 190


def drum(radius, z0, z1, color, top=None):
    """A round wall; the radius counts in pixels."""
    a, b = -0.7071 * z0, -0.7071 * z1
    flatness = radius * 0.7071
    side = f"M{-radius} {b:.1f}V{a:.1f}A{radius} {flatness:.1f} 0 0 0 {radius} {a:.1f}V{b:.1f}Z"
    lid = circle(0, round(b, 1), radius, round(flatness, 1))
    return (
        stroke(side + lid, dark(color, 0.5), 6)
        + body(side, color, 0)
        + flat(
            f"M{radius * 0.35:.1f} {b:.1f}V{a + flatness * 0.93:.1f}A{radius} {flatness:.1f} 0 0 0 {radius} {a:.1f}"
            f"V{b:.1f}Z",
            dark(color, 0.35),
            0.22,
        )
        + flat(lid, top or light(color, 0.45))
    )


def round_floor(radius, height, kind, pane="#bfe9ff"):
    """A door between windows; high walls have two rows of those."""
    places = [(x * radius, 0.53 * radius - z) for z in range(0, max(1, height - 110), 60) for x in (-0.62, 0.62)]
    return (
        drum(radius, 0, height, kind["wall"])
        + "".join(moved(round(x), round(y), window(-16, -46, 32, 36, pane)) for x, y in places)
        + moved(0, round(0.7071 * radius), door(0, kind["door"], 72))
    )


def parlour(kind, level):
    """Round as a wafer, under a scoop of ice cream for each size."""
    radius, height = 88 + 8 * level, 120
    scoops, top = "", -0.7071 * height

    def scoop(size, color):
        edge = [(math.cos(math.pi * i / 7), math.sin(math.pi * i / 7), 0.27 + 0.06 * (i % 2)) for i in range(8)]
        drops = [[round(size * part) for part in (0.88 * x, 0.36 * y - 0.04, 0.2, drop)] for x, y, drop in edge]
        ball = f"M{-size:.0f} 0A{size:.0f} {size:.0f} 0 0 1 {size:.0f} 0Q0 {size * 0.7:.0f} {-size:.0f} 0Z"
        shine = gloss(-0.45 * size, -0.55 * size, 0.2 * size, 0.11 * size, -40)
        return body(ball + "".join(circle(*drop) for drop in drops), color, 4) + shine

    for share, color in zip((1.12, 0.84, 0.6), (PINK, "#fff0c4", "#8fdcc0")[:level]):
        scoops += moved(0, round(top), scoop(radius * share, color))
        top -= radius * share * 0.82
    cherry = stroke("M0 -20q4 -20 20 -26", dark(GREEN, 0.3), 5) + body(circle(0, -10, 17), RED, 4)
    parts = [
        *behind(flat(circle(34, 8, radius + 20, 78), "#1d4a2a", 0.2)),
        round_floor(radius, height, kind),
        scoops,
        moved(0, round(top), cherry),
    ]
    return parts + before(kind, level > 1), 70 - top / 0.7071


def lighthouse(kind, level):
    height = 150 + 50 * level
    stripes = [drum(64 - 5 * i, i * height / 5, (i + 1) * height / 5, (kind["roof"], CREAM)[i % 2]) for i in range(5)]
    lamp = drum(50, height, height + 12, INK) + drum(30, height + 12, height + 62, "#fff0a0")
    cap = body(
        f"M-40 {-0.7071 * (height + 60):.0f}Q0 {-0.7071 * (height + 150):.0f} 40 {-0.7071 * (height + 60):.0f}"
        f"Q0 {-0.7071 * (height + 36):.0f} -40 {-0.7071 * (height + 60):.0f}Z",
        kind["roof"],
        3,
    )
    parts = [
        yard(),
        standing(-3, -1, bush()),
        flat(circle(34, 6, 96, 50), "#1d4a2a", 0.2),
        drum(92, 0, 18, GREY),
        group(
            *stripes,
            standing(0, 0, body("M-17 20V-24Q0 -44 17 -24V20Z", kind["door"], 3.5)),
            transform="translate(0 -13)",
        ),
        group(glow(0, -0.7071 * (height + 38), 90, "#fff3a8", 0.9), lamp, cap, transform="translate(0 -13)"),
        standing(3.1, 2.9, bush(GREEN, PINK)),
        standing(-0.4, 3.5, parasol(kind["trim"])) if level > 1 else "",
        standing(3.5, -0.4, parasol(BLUE)) if level > 2 else "",
    ]
    return parts, height + 200


def long_house(kind, level):
    """One long floor behind a veranda, with boards that lean on it; level 3 has a lookout on its roof."""
    x, y, floor = (2.5, 3.1, 3.1)[level - 1], 1.45, 14
    wall, roof, top = kind["wall"], kind["roof"], 124
    wide = 2 * x * 51
    boards = "".join(
        standing(
            at_x,
            y + 1.05,
            body(circle(0, -50, 12, 50), color, 3, transform="rotate(-8)") + stroke("M7 -96L-7 -4", WHITE, 3.5, 0.8),
            z=floor,
        )
        for at_x, color in zip((x - 0.3, -x + 0.3, x - 0.8), (ORANGE, PINK, TEAL)[:level])
    )
    doors = on_left(-x, y, window(16, -88, 40), door(wide / 2, kind["door"], 78), window(wide - 118, -88, 40), z=floor)

    def strip(begin, end):
        left, right = ((2 * x + 0.6) * share - x - 0.3 for share in (begin, end))
        return shape((left, y, top), (right, y, top), (right, y + 0.62, top - 22), (left, y + 0.62, top - 22))

    awning_shape = strip(0, 1)
    size = (0.95, 1.15, 1.15)[level - 1]
    parts = [
        yard(),
        standing(-2.4, -2.9, bush()) + standing(0.6, -3.1, bush(dark(GREEN, 0.1), PINK)),
        shadow(-x - 0.2, -y - 0.2, x + 0.2, y + 1.2),
        block(-x - 0.2, -y - 0.2, x + 0.2, y + 1.2, 0, floor, light(WOOD, 0.15)),
        block(-x, -y, x, y, floor, top, wall),
        doors,
        on_right(x, y, window(40, -88), z=floor),
        stroke(awning_shape, dark(roof, 0.5), 6),
        flat(awning_shape, light(roof, 0.2)),
        *(flat(strip(i / 8, i / 8 + 0.0625), WHITE, 0.9) for i in range(8)),
        boards,
        hip(-x - 0.3, -y - 0.3, x + 0.3, y + 0.3, top, 66, roof, 0.4),
    ]
    height = top + 66
    if level == 3:
        parts += [
            block(-1.1, -0.55, 1.1, 0.55, height - 4, height + 66, light(wall, 0.3)),
            on_left(-1.1, 0.55, window(14, -58), window(66, -58), z=height - 4),
            hip(-1.4, -0.85, 1.4, 0.85, height + 66, 40, roof, 0.3),
        ]
        height += 106
    parts += [standing(0, 0.1, landmark(kind["icon"], size), z=height)]
    if level > 1:
        parts += [standing(-2.7, 3.4, parasol(kind["trim"])), standing(3.6, 2.9, flag(YELLOW))]
    parts += [standing(0.4, 3.5, bush(GREEN, kind["trim"]))]
    return parts, height + 150 * size


def tower(kind, level):
    """Round, under a pointed roof; level 2 brings a gate with shop windows, level 3 a second tower."""

    def turret(x, radius, height, rows):
        foot, top = 0.7071 * radius, -0.7071 * height
        panes = "".join(
            window(px - 13, top * share + foot * 0.85 - 20, 26, 32)
            for share in rows
            for px in ((-radius * 0.45, radius * 0.45) if radius > 80 else (0,))
        )
        ring = drum(radius + 7, height - 16, height, kind["trim"])
        reach = radius + 20
        roof = body(
            f"M{-reach} {top:.0f}Q0 {top + 0.95 * reach:.0f} {reach} {top:.0f}L0 {top - 1.5 * reach:.0f}Z",
            kind["roof"],
            4,
        )
        shade = flat(
            f"M{reach * 0.2:.0f} {top + reach * 0.46:.0f}"
            f"Q{reach * 0.7:.0f} {top + reach * 0.36:.0f} {reach} {top:.0f}L0 {top - 1.5 * reach:.0f}Z",
            dark(kind["roof"], 0.35),
            0.25,
        )
        stripes = stroke(
            f"M{-reach * 0.45:.0f} {top + reach * 0.36:.0f}L0 {top - 1.5 * reach:.0f}"
            f"L{reach * 0.45:.0f} {top + reach * 0.36:.0f}",
            WHITE,
            6,
            0.7,
        )
        return (
            group(
                drum(radius, 0, height, kind["wall"]), panes, ring, roof, shade, stripes, transform=f"translate({x} 0)"
            ),
            0.7071 * height + 1.5 * reach,
        )

    main, height = turret(0, 92, (150, 190, 230)[level - 1], ((0.62,), (0.66,), (0.4, 0.8))[level - 1])
    gate = door(0, kind["door"], 74)
    parts = [
        yard(),
        standing(-3.2, -0.6, bush()) + standing(-0.6, -3.3, bush(dark(GREEN, 0.1))),
        flat(circle(34, 8, 122, 78), "#1d4a2a", 0.2),
        group(turret(98, 46, 170, (0.45, 0.8))[0], transform="translate(0 -22)") if level > 2 else "",
        main,
    ]
    if level > 1:
        parts += [
            block(-0.4, 1.0, 2.7, 2.7, 0, 84, light(kind["wall"], 0.2)),
            on_left(-0.4, 2.7, door(38, kind["door"], 64), window(72, -66, 70, 46), awning(2, -84, 152, kind["door"])),
            on_right(2.7, 2.7, window(18, -66, 52, 46)),
            hip(-0.5, 0.9, 2.8, 2.8, 84, 24, kind["trim"], 0.5),
        ]
    else:
        parts += [standing(0, 0, group(gate, transform="translate(0 66)"))]
    parts += [
        standing(0, 0, group(landmark(kind["icon"], 0.8), transform=f"translate(0 {14 - height:.0f})")),
        standing(3.5, 0.4, bush(GREEN, kind["trim"]))
        + standing(-2.2, 3.3, parasol(kind["trim"]) if level > 1 else bush(GREEN, PINK)),
        standing(-3.4, 1.6, flag(RED)) if level > 2 else "",
    ]
    return parts, height / 0.7071 + 110


def lantern():
    """Lit, with its light on the ground."""
    pool = group(glow(0, 0, 100, "#ffd97a", 0.55), transform="scale(1 .6)")
    return pool + stroke("M0 0V-84", NIGHT, 7) + glow(0, -98, 62, SHINE, 0.9) + body(circle(0, -98, 15), LIT, 3)


def in_evening(radius, kind, level, *parts):
    """What is built where it is late: round, between lamps."""
    return [
        yard("#9b9ccc", "#8270b8"),
        standing(-3.3, -1, bush("#3d9a8c")) + standing(-0.8, -3.4, bush("#35877f")),
        flat(circle(30, 8, radius + 18, 0.75 * radius), "#1b1f52", 0.3),
        *parts,
        standing(-2.4, 3.3, lantern()),
        standing(3.3, -2.4, lantern()) if level > 1 else "",
        standing(1.4, 3.4, bush("#3d9a8c", kind["trim"])),
    ]


def observatory(kind, level):
    """A dome that is open for the telescope."""
    radius, height, trim = 92 + 8 * level, 70 + 44 * level, kind["trim"]
    dome = f"M{-radius} 0A{radius} {radius} 0 0 1 {radius} 0A{radius} {0.7071 * radius:.0f} 0 0 1 {-radius} 0Z"
    slit = "M-30 60Q-36 -70 -6 -100H22Q14 -60 14 66Z"
    tube = body(box(-20, -118, 40, 120, 6), CREAM, 4) + body(box(-25, -134, 50, 22, 6), trim, 4)
    top = (
        body(dome, kind["roof"], 4)
        + scaled(radius / 100, body(slit, "#2a2f66", 3), x=0, y=0)
        + moved(-8, -0.2 * radius, turned(-24, tube, flat(box(-20, -60, 40, 10, 0), trim), x=0, y=0))
        + gloss(0.5 * radius, -0.5 * radius, 12, 26, -30, 0.3)
    )
    rooms = round_floor(radius, height, kind, LIT) + drum(radius + 8, height - 12, height, trim)
    return in_evening(radius, kind, level, rooms, moved(0, -0.7071 * height, top)), height + 330


def aquarium(kind, level):
    """A bowl of glass above its entrance, with one more fish for each size."""
    size, height = 0.88 + 0.1 * level, 84
    middle = -0.7071 * height - 62 * size
    fish = [(-50, -55, 0.72), (0, 0, 0.55), (-72, 12, 0.42)][:level]
    bowl = (
        body(circle(0, 0, 100), "#7fd6f4", 4)
        + stroke("M-48 80q-12 -22 0 -40t0 -36M36 80q-12 -22 0 -40t0 -36M58 76q-12 -22 0 -40t0 -36", GREEN, 9)
        + "".join(moved(x, y, scaled(part, kind["icon"], x=0, y=0)) for x, y, part in fish)
        + body(circle(0, -86, 56, 20), "#d8f6ff", 4)
        + flat(circle(0, -82, 46, 13), "#49b4e6")
        + gloss(-62, -30, 9, 30, 24, 0.7)
    )
    rooms = round_floor(96, height, kind, LIT)
    return in_evening(100 * size, kind, level, rooms, moved(0, middle, scaled(size, bowl, x=0, y=0))), 400


def stage(kind, level):
    """A shell that is open to the front, with lamps along its edge."""
    size, roof, trim = 0.92 + 0.1 * level, kind["roof"], kind["trim"]
    arch = lambda reach: f"M{-reach} 0A{reach} {1.25 * reach} 0 0 1 {reach} 0Z"
    colors = {100: roof, 80: light(roof, 0.3), 60: trim, 40: light(trim, 0.5)}
    turns = [math.pi * i / 8 for i in range(1, 8)]
    lamps = [(round(-90 * math.cos(turn)), round(-112 * math.sin(turn))) for turn in turns]
    shell = (
        (moved(-70, -82, flag(PINK)) + moved(70, -82, flag(YELLOW)) if level > 2 else "")
        + "".join(body(arch(reach), color, 3) for reach, color in colors.items())
        + "".join(glow(x, y, 20, SHINE, 0.9) + flat(circle(x, y, 6), SHINE) for x, y in lamps)
        + moved(-64, -98, kind["icon"])
        + (body(star(0, -140, 30, 14), YELLOW, 4) if level > 1 else "")
    )
    floor = drum(100 * size + 12, 0, 30, WOOD)
    return in_evening(100 * size, kind, level, floor, moved(0, -27, scaled(size, shell, x=0, y=0))), 360


CUP = (
    body("M34 50H84V84Q84 100 66 100H52Q34 100 34 84Z", WHITE, 5)
    + stroke("M84 58q20 0 16 16q-4 12 -18 10", dark(GREY, 0.3), 7)
    + stroke("M50 40q-6 -10 0 -18M68 40q-6 -10 0 -18", GREY, 5)
)
BALL = body(circle(64, 64, 38), RED, 5) + stroke("M30 50Q64 70 98 50M64 26V102", WHITE, 8)
BOOK = body("M22 38Q44 28 64 42Q84 28 106 38V96Q84 86 64 98Q44 86 22 96Z", BLUE, 5) + stroke(
    "M64 42V96M34 54h18M76 54h18M34 68h18M76 68h18", WHITE, 5
)
MOON = body("M78 22A44 44 0 1 0 106 92A50 50 0 0 1 78 22Z", YELLOW, 5) + flat(star(92, 44, 14, 6), PURPLE)
FISH = body("M18 64Q48 28 84 60L108 40V88L84 68Q48 100 18 64Z", ORANGE, 5) + flat(circle(42, 58, 6), INK)
NOTE = stroke("M50 92V34L94 24V82", INK, 9) + body(circle(40, 94, 14, 11) + circle(84, 84, 14, 11), INK, 3)
BOARD = body(circle(64, 64, 18, 46), TEAL, 5, transform="rotate(24 64 64)") + stroke("M50 100L78 28", WHITE, 5)

KINDS = {
    "cafe": dict(make=cafe, wall="#ffe7bd", roof=RED, door=TEAL, trim=YELLOW, icon=CUP),
    "bakery": dict(make=bakery, wall="#ffd9c2", roof="#e09a48", door=BLUE, trim=RED),
    "icecream": dict(make=parlour, wall="#eebb70", roof=TEAL, door=PURPLE, trim=PINK),
    "flowers": dict(make=glasshouse, wall="#e6f3c8", roof=PURPLE, door=GREEN, trim=PINK),
    "toys": dict(make=tower, wall="#cfe9fb", roof=YELLOW, door=RED, trim=BLUE, icon=BALL),
    "library": dict(make=library, wall="#f0e0cf", roof=BLUE, door=WOOD, trim=ORANGE, icon=BOOK),
    "hotel": dict(make=hotel, wall="#fff3df", roof=PINK, door=PURPLE, trim=TEAL, icon=MOON),
    "lighthouse": dict(make=lighthouse, wall=CREAM, roof=RED, door=BLUE, trim=YELLOW, icon=""),
    "aquarium": dict(make=aquarium, wall="#cdeef6", roof=BLUE, door=TEAL, trim=ORANGE, icon=FISH),
    "music": dict(make=stage, wall="#ffe9c9", roof=PURPLE, door=RED, trim=YELLOW, icon=NOTE),
    "surf": dict(make=long_house, wall="#e9c58d", roof=GREEN, door=ORANGE, trim=TEAL, icon=BOARD),
    "observatory": dict(make=observatory, wall="#e4e2f4", roof="#6f7fd0", door=ORANGE, trim=PURPLE),
}


def plot(in_work, earth="#d9b27a", edge="#b98b52"):
    """Where something will stand, and where it is being built."""
    post = lambda x, y: standing(x, y, body(box(-6, -34, 12, 36, 4), WOOD, 2.5))
    rails = lambda *ends: stroke(
        "M" + "L".join(f"{px:.1f} {py - 20:.1f}" for px, py in (at(*end) for end in ends)), dark(WOOD, 0.1), 7
    )
    corners = [(-3.6, -3.6), (3.6, -3.6), (3.6, 3.6), (-3.6, 3.6)]
    parts = [
        flat(shape(*corners), earth),
        stroke(shape(*corners), edge, 6),
        *(standing(x, y, flat(circle(0, 0, 15, 7), edge, 0.6)) for x, y in [(-2, 1), (1, -2), (2, 2), (-1, -1)]),
        rails(corners[3], corners[0], corners[1]),
        "".join(post(x, -3.6) for x in (-3.6, -1.2, 1.2, 3.6)) + "".join(post(-3.6, y) for y in (-1.2, 1.2, 3.6)),
    ]
    if in_work:
        parts += [
            block(-2.4, -2.4, 2.4, 2.4, 0, 54, "#e7cfa4"),
            *(
                standing(x, y, stroke("M0 0V-150", dark(WOOD, 0.15), 8))
                for x, y in [(-2.6, 2.6), (0, 2.6), (2.6, 2.6), (2.6, 0), (2.6, -2.6)]
            ),
            *(
                stroke(way((-2.8, 2.6, z), (2.6, 2.6, z), (2.6, -2.8, z)), light(WOOD, 0.1), 9)
                for z in (90, 180)
            ),
        ]
    else:
        board = body(box(-46, -86, 92, 56, 10), CREAM, 4) + stroke("M-14 -44L14 -72M4 -78L22 -60", "#c97a5a", 9)
        parts.append(standing(0, 0.4, stroke("M-28 4V-40M28 4V-40", dark(WOOD, 0.2), 8), board))
    return parts


def show(name, height, *parts):
    """A picture, and what can be touched of it: the plot, and a house that narrows towards its top. Decorations that are
    seen beside its roof are not covered."""
    stand(f"buildings/sprite_world_{name}", 8, height, *parts)
    top = max(height * 0.00707, 2.05)
    touch_shape(name, (-2.8, 0), (0, -1.95), (2.8, 0), (0.4, top), (-0.4, top))


def make():
    for name, kind in KINDS.items():
        for level in (1, 2, 3):
            parts, height = kind["make"](kind, level)
            show(f"{name}{level}", height, *parts)
    for time, earth in (("", ()), ("late", ("#a594c8", "#7d69ad"))):
        show(f"{time}todo", 120, *plot(False, *earth))
        stand(f"buildings/sprite_world_{time}doing", 8, 280, *plot(True, *earth))
