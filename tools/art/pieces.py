"""The pieces of the board that every level has: those of a colour and the special ones."""

from effects import effect, flash, group_of, particles, shards, sparks
from output import animation, moves_by, node, picture, piece, sprite, template
from style import *

FLAME = "#ffb13d"


def strawberry():
    seeds = "".join(
        flat(circle(x, y, 3, 4.5), "#ffe08a") for x, y in [(40, 58), (64, 54), (88, 58), (52, 76), (76, 76), (64, 96)]
    )
    leaves = polygon((64, 34), (30, 42), (40, 22), (58, 24), (64, 10), (70, 24), (88, 22), (98, 42))
    return (
        body(
            "M64 118C44 114 16 80 16 54C16 34 32 24 46 26C56 27 60 31 64 32C68 31 72 27 82 26C96 24 112 34 112 54"
            "C112 80 84 114 64 118Z",
            RED,
        ),
        seeds,
        gloss(34, 50, 7, 14, 20),
        body(leaves, GREEN, 3.5),
    )


def starfish():
    arms = (
        "M64 10C72 10 75 32 82 40C90 44 114 42 117 50C120 58 100 70 96 80C94 90 102 110 95 115"
        "C87 120 73 102 64 102C55 102 41 120 33 115C26 110 34 90 32 80C28 70 8 58 11 50C14 42 38 44 46 40"
        "C53 32 56 10 64 10Z"
    )
    dots = "".join(
        flat(circle(x, y, 4.5), "#ffefad", 0.9) for x, y in [(64, 34), (94, 56), (82, 92), (46, 92), (34, 56)]
    )
    return body(arms, YELLOW), dots, flat(circle(64, 68, 9), "#ffe27a"), gloss(52, 42, 5, 12, 20)


def drop():
    return (
        body("M64 8C74 28 108 52 108 80C108 104 88 119 64 119C40 119 20 104 20 80C20 52 54 28 64 8Z", BLUE),
        stroke("M92 82C91 96 80 104 68 105", light(BLUE, 0.6), 7, 0.7),
        gloss(46, 66, 9, 19, 28),
    )


def leaf():
    return (
        body("M112 14C118 60 104 110 60 114C34 116 14 96 16 70C20 28 66 12 112 14Z", GREEN),
        stroke("M98 28C76 44 48 70 30 100M66 56L64 36M66 56L88 58M46 76L42 58M46 76L68 82", dark(GREEN, 0.28), 5, 0.8),
        gloss(46, 40, 17, 7, -32),
    )


def shell():
    ribs = "M64 108L64 26M56 106L36 34M72 106L92 34M50 104L18 58M78 104L110 58"
    return (
        body("M50 100L44 118H84L78 100Z", dark(PURPLE, 0.1)),
        body(
            "M64 112C50 112 14 84 10 60C8 44 20 38 28 40C28 26 42 18 50 24C54 12 74 12 78 24C86 18 100 26 100 40"
            "C108 38 120 44 118 60C114 84 78 112 64 112Z",
            PURPLE,
        ),
        stroke(ribs, dark(PURPLE, 0.25), 4, 0.6),
        gloss(36, 50, 7, 13, 25),
    )


def coin():
    return (
        body(circle(64, 64, 49), YELLOW),
        stroke(circle(64, 64, 37), dark(YELLOW, 0.2), 5, 0.7),
        flat(star(64, 66, 25, 12), SHINE),
        gloss(42, 38, 13, 7),
    )


def candy():
    """Takes part in matches of every colour."""
    slices = "".join(
        flat(f"M64 64L{x1} {y1}L{x2} {y2}Z", color)
        for color, (x1, y1), (x2, y2) in zip(
            [RED, ORANGE, YELLOW, GREEN, BLUE, PURPLE],
            [(64, 4), (116, 34), (116, 94), (64, 124), (12, 94), (12, 34)],
            [(116, 34), (116, 94), (64, 124), (12, 94), (12, 34), (64, 4)],
        )
    )
    return (
        body(circle(64, 64, 51), "#8a5a9e"),
        f'<clipPath id="c"><path d="{circle(64, 64, 50)}"/></clipPath>',
        group(slices, clip_path="url(#c)"),
        glow(64, 64, 46, WHITE, 0.9),
        body(star(64, 66, 24, 12), WHITE, 3),
        gloss(42, 34, 16, 8),
    )


COLORS = {
    1: (RED, strawberry),
    2: (YELLOW, starfish),
    3: (BLUE, drop),
    4: (GREEN, leaf),
    5: (PURPLE, shell),
    8: ("#f7b6d8", candy),
}


def rocket(angle):
    """Flies both ways."""

    def half(color):
        return (
            body("M64 -2C86 12 98 34 98 62H30C30 34 42 12 64 -2Z", color),
            flat("M31 46H97L98 56H30Z", WHITE, 0.9),
            gloss(52, 26, 6, 14, 22),
        )

    fins = body(polygon((36, 40), (8, 64), (36, 88)) + polygon((92, 40), (120, 64), (92, 88)), YELLOW, 4)
    band = body(box(26, 53, 76, 22, 9), ORANGE, 4)
    return scaled(
        0.93, turned(angle, fins, *half(RED), turned(180, *half(BLUE)), band, flat(star(64, 64, 10, 5), WHITE))
    )


def bomb():
    return (
        stroke("M78 30C80 14 96 10 106 18", dark(WOOD, 0.4), 11),
        stroke("M78 30C80 14 96 10 106 18", SAND, 5),
        flat(circle(60, 72, 55), "#7a3d12"),
        flat(circle(60, 72, 51), "#ffd34d"),
        body(circle(60, 72, 43), "#39415e", 0),
        stroke(circle(60, 72, 43), "#7a3d12", 3),
        body(turned_box(), IRON, 4),
        stroke("M27 82C34 102 52 108 68 107", "#a9baf0", 7, 0.7),
        gloss(42, 52, 14, 8),
        flat(star(60, 76, 20, 9), YELLOW),
        glow(108, 20, 20, FLAME),
        flat(star(108, 20, 13, 5, 6), SHINE),
    )


def turned_box():
    return "M64 30L78 20L94 38L80 48Z"


def wing(color):
    """The right half of a pair."""
    return (
        body("M66 62C76 22 112 14 118 32C122 50 100 68 70 68Z", color, 4),
        body("M68 68C92 66 108 80 102 96C96 110 74 100 66 76Z", light(color, 0.2), 4),
        flat(circle(100, 36, 8), WHITE, 0.8),
        flat(circle(90, 86, 6), WHITE, 0.7),
    )


def bug():
    return (
        stroke("M60 34C56 20 48 16 44 18M68 34C72 20 80 16 84 18", "#5a3a22", 4),
        body("M64 122C50 110 42 96 42 80C42 60 86 60 86 80C86 96 78 110 64 122Z", YELLOW, 5),
        flat("M43 76H85L85.5 86H42.5ZM45 95H83L79 104H49Z", "#6b4420", 0.9),
        body(circle(64, 46, 25, 23), YELLOW, 5),
        flat(circle(48, 53, 5, 3.5) + circle(80, 53, 5, 3.5), "#f2857a", 0.7),
        eyes(64, 43, 10, 7.5),
        smile(64, 54, 12, 6),
    )


def pearl(outer):
    petals = [RED, ORANGE, YELLOW, GREEN, BLUE, PURPLE]
    ring = "".join(turned(60 * i, body(circle(64, 30, 21), color, 4)) for i, color in enumerate(petals))
    return ring, body(circle(64, 64, 30), outer, 4), gloss(54, 52, 11, 7)


def body_parts(name):
    """The pictures of a special piece, from back to front: a part's name, its file, what is drawn."""
    return {
        "row": [("body", "row", [rocket(90)])],
        "col": [("body", "col", [rocket(0)])],
        "bomb": [("body", "bomb", bomb())],
        "bombspecial": [("body", "bombspecial", [*bomb(), stroke(circle(60, 72, 45), YELLOW, 5)])],
        "fly": [("left", "flywing", wing("#ff8fc4")), ("right", "flywing", None), ("body", "flybody", bug())],
        "rainbow": [("body", "rainbow", pearl(CREAM))],
        "superrainbow": [("body", "superrainbow", [*pearl(YELLOW), flat(star(64, 64, 22, 10), WHITE)])],
    }[name]


# How special pieces move, whatever they look like. Curves are over seconds.
LAND = {
    "length": 0.3,
    "nodes": {
        "body": {
            "scaleY": [[0, 1], [0.08, 0.84], [0.18, 1.06], [0.3, 1]],
            "scaleX": [[0, 1], [0.08, 1.12], [0.18, 0.96], [0.3, 1]],
        }
    },
}
APPEAR = {
    "length": 0.4,
    "nodes": {
        "body": {"scale": [[0, 0.3], [0.18, 1.25], [0.3, 0.94], [0.4, 1]], "angle": [[0, -40], [0.3, 5], [0.4, 0]]}
    },
}
BREATHE = {"length": 1.6, "nodes": {"body": {"scale": [[0, 1], [0.8, 1.04], [1.6, 1]]}}}
SWELL = {"length": 0.25, "nodes": {"body": {"scale": [[0, 1], [0.1, 0.85], [0.25, 1.3]]}}}
WAKE = {"length": 0.4, "nodes": {"body": {"scale": [[0, 1], [0.1, 0.85], [0.25, 1.25], [0.4, 1]]}}}
SPIN = {"length": 3, "nodes": {"body": {"angle": [[0, 0, 120], [3, 360, 120]], "scale": [[0, 1], [1.5, 1.05], [3, 1]]}}}


def with_wings(clip, beat):
    """The same, while the wings beat: one beat takes about so long."""
    length = clip["length"]
    beats = max(1, round(length / beat))
    keys = [[length * i / (2 * beats), 1 if i % 2 == 0 else 0.45] for i in range(2 * beats + 1)]
    return {"length": length, "nodes": clip["nodes"] | {"left": {"scaleX": keys}, "right": {"scaleX": keys}}}


def rename(clips, suffix):
    return {name + suffix: clip for name, clip in clips.items()}


CLIPS = {
    "row": rename({"down": LAND, "generate": APPEAR, "idle": BREATHE, "trigger": SWELL}, "2"),
    "col": rename({"down": LAND, "generate": APPEAR, "idle": BREATHE, "trigger": SWELL}, "1"),
    "bomb": {"dwon": LAND, "generate": APPEAR, "idle": BREATHE, "trigger": SWELL},
    "fly": {
        "down": with_wings(LAND, 0.15),
        "generate": with_wings(APPEAR, 0.2),
        "idle": with_wings(BREATHE, 0.8),
        "fly": with_wings(SWELL, 0.12),
        "fly_idle": with_wings(BREATHE, 0.16),
    },
    "rainbow": {"down": LAND, "generate": APPEAR, "idle": SPIN, "trigger": WAKE, "trigger_idle": SPIN},
}


def look_of(piece, order=0, **fields):
    """The objects that show a special piece."""
    parts = []
    for i, (part, file, _) in enumerate(body_parts(piece)):
        mirrored = {"scale": [-1, 1, 1]} if part == "left" else {}
        parts.append(node(part, **mirrored, Sprite=sprite(f"cells/sprite_elicell_{file}", order + i, **fields)))
    return parts


def skeleton(name, piece, clips=None, **members):
    """A moving part of a template, made of a special piece's pictures."""
    return node(name, *look_of(piece), Skeleton=moves_by(clips or piece), **members)


def sparkle(color, rate=12, look="spark", **fields):
    """Goes on for as long as it plays."""
    return (
        particles(
            look,
            rate=rate,
            radius=0.5,
            lifetime=[0.4, 0.8],
            startSpeed=[0.1, 0.5],
            startSize=[0.15, 0.35],
            startColor=color,
            spin=[-180, 180],
            sizeOverLife=[[0, 0], [0.3, 1], [1, 0]],
        )
        | fields
    )


def make():
    for color, (hue, draw) in COLORS.items():
        name = f"normal{color}"
        piece(name, *draw(), margin=1)
        picture(f"goals/sprite_ui_goal_{name}", scaled(0.94, *draw()))
        extra = (
            [
                group_of(
                    "template_effecteli_chargetrail1",
                    sparkle(SHINE, 120, inWorld=True, startSize=[0.3, 0.8], lifetime=[0.25, 0.45]),
                )
            ]
            if color == 8
            else []
        )
        template(
            f"cells/template_elicell_{name}",
            node("shadow", Sprite=sprite()),
            node("skin1", Sprite=sprite()),
            node("goalSkin", Sprite=sprite()),
            node(
                f"template_effecteli_{name}rainbow",
                node("sprite_glow", Sprite=sprite("effects/glow", color=light(hue) + "cc")),
                node("sparks", Particles=sparkle(light(hue, 0.5))),
            ),
            *extra,
        )
        colors = hue if color != 8 else [[0, RED], [0.3, YELLOW], [0.6, GREEN], [1, BLUE]]
        effect(
            f"template_effecteli_{name}destroy",
            flash(light(hue) + "99", 1.7),
            shards(colors, 6, {3: "drop", 4: "leaf"}.get(color, "shard"), reach=1.2, lifetime=[0.35, 0.6]),
            sparks(light(hue, 0.6), 4),
        )

    piece("coinshadow", flat(circle(64, 70, 46, 42), "#20304a", 0.9))
    for name in ("row", "col", "bomb", "bombspecial", "fly", "rainbow", "superrainbow"):
        for part, file, parts in body_parts(name):
            if parts:
                piece(file, *parts, margin=8 if file in ("row", "col") else 1)
    # Shown where one picture must do: in the interface, and as a fly's shadow.
    piece(
        "fly",
        group(*wing("#ff8fc4")),
        group(*wing("#ff8fc4"), transform="translate(128 0) scale(-1 1)"),
        *bug(),
        margin=1,
    )

    for name, clips in CLIPS.items():
        animation(name, clips)
    for name in ("row", "col", "bomb", "bombspecial", "fly", "rainbow"):
        clips = "bomb" if name == "bombspecial" else None
        looks = [skeleton("skeletal1", name, clips)]
        if name == "rainbow":
            looks.append(skeleton("superskeletal", "superrainbow", "rainbow"))
        template(
            f"cells/template_elicell_{name}",
            node("shadow", Sprite=sprite()),
            *looks,
            node("RainbowEffect", node("sparks", Particles=sparkle(SHINE, 20))),
            group_of(
                "template_effecteli_ltemdelivery_tail_blue",
                sparkle("#5cc8ff", 60, look="glow", inWorld=True, radius=0.1, startSize=[0.6, 1], lifetime=0.4),
                sparkle(WHITE, 70, inWorld=True, startSize=[0.3, 0.6]),
            ),
        )
