"""Buildings in three sizes, each larger than the last, and the places where they will stand."""

from style import *
from world.iso import *

INK = "#5a3a26"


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


def sign(icon, color=CREAM):
    """A round board with what the house is for."""
    return body(circle(0, 0, 33), color, 4) + group(icon, transform="scale(.44) translate(-64 -64)")


def ground_floor(reach, height, kind):
    wide = reach * 102
    front = window(20, -94) + door(wide / 2, kind["door"], 76) + window(wide - 50, -94)
    side = window(26, -94) + window(wide - 56, -94)
    return (
        block(-reach, -reach, reach, reach, 0, height, kind["wall"])
        + on_left(-reach, reach, flat(box(3, -14, wide - 6, 14, 0), dark(kind["wall"], 0.2), 0.5), front)
        + on_right(reach, reach, flat(box(3, -14, wide - 6, 14, 0), dark(kind["wall"], 0.3), 0.5), side)
    )


def house(kind, level):
    """Level 1 is a cottage, level 2 a larger house with things around it, level 3 adds a floor."""
    reach, wall, roof = 2.1 if level == 1 else 2.5, kind["wall"], kind["roof"]
    wide, height = reach * 102, 150
    parts = [
        flat(shape((-3.9, -3.9), (3.9, -3.9), (3.9, 3.9), (-3.9, 3.9)), "#f3dfae", 0.85),
        stroke(shape((-3.9, -3.9), (3.9, -3.9), (3.9, 3.9), (-3.9, 3.9)), "#d5b273", 5, 0.8),
        shadow(-reach, -reach, reach, reach),
        standing(-3.2, -1.5, bush()),
        standing(1.5, -3.2, bush(dark(GREEN, 0.1))),
        ground_floor(reach, height, kind),
    ]
    if level > 1:
        parts += [
            on_left(-reach, reach, flower_box(15, -58), flower_box(wide - 55, -58)),
            on_right(reach, reach, flower_box(21, -58), flower_box(wide - 61, -58)),
        ]
    upper = reach
    if level == 3:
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
    if level > 1:
        parts += [standing(-1.6, 3.4, parasol(kind["trim"])), standing(3.4, -1.6, parasol(roof))]
    parts += [standing(3.4, 3.2, bush(GREEN, kind["trim"])), standing(1.4, 3.6, bush(light(GREEN, 0.1), PINK))]
    return parts, height + 75 + 150 * size


def drum(radius, z0, z1, color, line=3, top=None):
    """A round wall; the radius counts in pixels."""
    a, b = -0.7071 * z0, -0.7071 * z1
    flatness = radius * 0.7071
    side = f"M{-radius} {b:.1f}V{a:.1f}A{radius} {flatness:.1f} 0 0 0 {radius} {a:.1f}V{b:.1f}Z"
    lid = circle(0, round(b, 1), radius, round(flatness, 1))
    return (
        stroke(side + lid, dark(color, 0.5), 2 * line)
        + body(side, color, 0)
        + flat(
            f"M{radius * 0.35:.1f} {b:.1f}V{a + flatness * 0.93:.1f}A{radius} {flatness:.1f} 0 0 0 {radius} {a:.1f}"
            f"V{b:.1f}Z",
            dark(color, 0.35),
            0.22,
        )
        + flat(lid, top or light(color, 0.45))
    )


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
        flat(shape((-3.9, -3.9), (3.9, -3.9), (3.9, 3.9), (-3.9, 3.9)), "#f3dfae", 0.85),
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
        flat(shape((-3.9, -3.9), (3.9, -3.9), (3.9, 3.9), (-3.9, 3.9)), "#f3dfae", 0.85),
        stroke(shape((-3.9, -3.9), (3.9, -3.9), (3.9, 3.9), (-3.9, 3.9)), "#d5b273", 5, 0.8),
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
        flat(shape((-3.9, -3.9), (3.9, -3.9), (3.9, 3.9), (-3.9, 3.9)), "#f3dfae", 0.85),
        stroke(shape((-3.9, -3.9), (3.9, -3.9), (3.9, 3.9), (-3.9, 3.9)), "#d5b273", 5, 0.8),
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


def dome(kind, level):
    height = 84 + 26 * level
    top = -0.7071 * height
    roof = f"M-112 {top:.0f}A112 {100 + 10 * level} 0 0 1 112 {top:.0f}A112 79 0 0 1 -112 {top:.0f}Z"
    ribs = "".join(
        stroke(
            f"M{x} {top + (1 - abs(x) / 112) * 74:.0f}Q{x * 0.7:.0f} {top - 70} 0 {top - 99 - 10 * level}",
            WHITE,
            3.5,
            0.6,
        )
        for x in (-64, 0, 64)
    )
    doors = standing(0, 0, group(door(0, kind["door"], 70), transform="translate(0 82)"))
    parts = [
        flat(shape((-3.9, -3.9), (3.9, -3.9), (3.9, 3.9), (-3.9, 3.9)), "#f3dfae", 0.85),
        standing(-3.3, -1, bush()),
        standing(-0.8, -3.4, bush(dark(GREEN, 0.1))),
        flat(circle(30, 8, 130, 88), "#1d4a2a", 0.2),
        drum(112, 0, height, kind["wall"]),
        "".join(standing(0, 0, group(window(-15, 0), transform=f"translate({x} {y})")) for x, y in [(-74, 4), (74, 4)]),
        doors,
        body(roof, kind["roof"], 3.5) + ribs + gloss(-46, top - 52, 30, 13, -35, 0.35),
        standing(0, 0, group(sign(kind["icon"]), transform=f"translate(0 {top - 132 - 10 * level})")),
        standing(3.5, 2.2, bush(GREEN, kind["trim"])),
        standing(-1.8, 3.6, parasol(kind["trim"])) if level > 1 else "",
        standing(3.6, -1.8, flag(RED)) + standing(1.0, 3.8, flag(YELLOW)) if level > 2 else "",
    ]
    return parts, height + 260


CUP = (
    body("M34 50H84V84Q84 100 66 100H52Q34 100 34 84Z", WHITE, 5)
    + stroke("M84 58q20 0 16 16q-4 12 -18 10", dark(GREY, 0.3), 7)
    + stroke("M50 40q-6 -10 0 -18M68 40q-6 -10 0 -18", GREY, 5)
)
BREAD = body("M24 78Q20 44 64 42Q108 44 104 78Q84 92 64 90Q44 92 24 78Z", "#e0a050", 5) + stroke(
    "M44 56l8 18M62 52l8 20M80 54l6 16", "#fff0d0", 6
)
CONE = body("M40 62H88L64 112Z", "#e0a050", 5) + body(
    circle(52, 50, 20) + circle(76, 50, 20) + circle(64, 34, 20), PINK, 5
)
BLOSSOM = stroke("M64 70V112", GREEN, 8) + body(flower(64, 52, 22, 16), PURPLE, 5) + flat(circle(64, 52, 12), YELLOW)
BALL = body(circle(64, 64, 38), RED, 5) + stroke("M30 50Q64 70 98 50M64 26V102", WHITE, 8)
BOOK = body("M22 38Q44 28 64 42Q84 28 106 38V96Q84 86 64 98Q44 86 22 96Z", BLUE, 5) + stroke(
    "M64 42V96M34 54h18M76 54h18M34 68h18M76 68h18", WHITE, 5
)
MOON = body("M78 22A44 44 0 1 0 106 92A50 50 0 0 1 78 22Z", YELLOW, 5) + flat(star(92, 44, 14, 6), PURPLE)
FISH = body("M18 64Q48 28 84 60L108 40V88L84 68Q48 100 18 64Z", ORANGE, 5) + flat(circle(42, 58, 6), INK)
NOTE = stroke("M50 92V34L94 24V82", INK, 9) + body(circle(40, 94, 14, 11) + circle(84, 84, 14, 11), INK, 3)
BOARD = body(circle(64, 64, 18, 46), TEAL, 5, transform="rotate(24 64 64)") + stroke("M50 100L78 28", WHITE, 5)
STAR = body(star(64, 66, 42, 20), YELLOW, 5)

KINDS = {
    "cafe": dict(make=house, wall="#ffe7bd", roof=RED, door=TEAL, trim=YELLOW, icon=CUP),
    "bakery": dict(make=house, wall="#ffd9c2", roof=ORANGE, door=BLUE, trim=RED, icon=BREAD),
    "icecream": dict(make=house, wall="#fbd3e4", roof=TEAL, door=PURPLE, trim=PINK, icon=CONE),
    "flowers": dict(make=house, wall="#e6f3c8", roof=PURPLE, door=GREEN, trim=PINK, icon=BLOSSOM),
    "toys": dict(make=tower, wall="#cfe9fb", roof=YELLOW, door=RED, trim=BLUE, icon=BALL),
    "library": dict(make=house, wall="#f0e0cf", roof=BLUE, door=WOOD, trim=ORANGE, icon=BOOK),
    "hotel": dict(make=house, wall="#fff3df", roof=PINK, door=PURPLE, trim=TEAL, icon=MOON),
    "lighthouse": dict(make=lighthouse, wall=CREAM, roof=RED, door=BLUE, trim=YELLOW, icon=""),
    "aquarium": dict(make=dome, wall="#cdeef6", roof=BLUE, door=TEAL, trim=ORANGE, icon=FISH),
    "music": dict(make=dome, wall="#ffe9c9", roof=PURPLE, door=RED, trim=YELLOW, icon=NOTE),
    "surf": dict(make=long_house, wall="#e9c58d", roof=GREEN, door=ORANGE, trim=TEAL, icon=BOARD),
    "observatory": dict(make=dome, wall="#e4e2f4", roof="#6f7fd0", door=ORANGE, trim=PURPLE, icon=STAR),
}


def plot(in_work):
    """Where something will stand, and where it is being built."""
    post = lambda x, y: standing(x, y, body(box(-6, -34, 12, 36, 4), WOOD, 2.5))
    rails = lambda *ends: stroke(
        "M" + "L".join(f"{px:.1f} {py - 20:.1f}" for px, py in (at(*end) for end in ends)), dark(WOOD, 0.1), 7
    )
    corners = [(-3.6, -3.6), (3.6, -3.6), (3.6, 3.6), (-3.6, 3.6)]
    parts = [
        flat(shape(*corners), "#d9b27a"),
        stroke(shape(*corners), "#b98b52", 6),
        *(standing(x, y, flat(circle(0, 0, 15, 7), "#b98b52", 0.6)) for x, y in [(-2, 1), (1, -2), (2, 2), (-1, -1)]),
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
                stroke(
                    "M"
                    + "L".join(
                        f"{px:.1f} {py:.1f}" for px, py in (at(-2.8, 2.6, z), at(2.6, 2.6, z), at(2.6, -2.8, z))
                    ),
                    light(WOOD, 0.1),
                    9,
                )
                for z in (90, 180)
            ),
        ]
    else:
        board = body(box(-46, -86, 92, 56, 10), CREAM, 4) + stroke("M-14 -44L14 -72M4 -78L22 -60", "#c97a5a", 9)
        parts.append(standing(0, 0.4, stroke("M-28 4V-40M28 4V-40", dark(WOOD, 0.2), 8), board))
    return parts


def make():
    for name, kind in KINDS.items():
        for level in (1, 2, 3):
            parts, height = kind["make"](kind, level)
            stand(f"buildings/sprite_world_{name}{level}", 8, height, *parts)
    stand("buildings/sprite_world_todo", 8, 120, *plot(False))
    stand("buildings/sprite_world_doing", 8, 280, *plot(True))
