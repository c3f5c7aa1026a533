"""The marble game: its scene, what stands on the board, its levels, which are drawn in assets/GameData/PinBall."""

import math
import pathlib

from effects import flash, ring, shards, smoke, sparks
from meshes import mesh
from output import animation, data, moves_by, node, picture, sprite, template
from style import *

FLAT = {"angles": [90, 0, 0]}  # pictures lie on the board, which is seen from above
COLORS = {
    "r": ("red", "#ff6a5e"),
    "o": ("orange", "#ffa24a"),
    "y": ("gold", "#ffd83d"),
    "g": ("green", "#7bdc5c"),
    "t": ("teal", "#4fd9c6"),
    "b": ("blue", "#5cb8ff"),
    "p": ("purple", "#c98bff"),
    "k": ("pink", "#ff9ccb"),
}
TARGET = "y"
POWERUPS = {  # their letters, and the cells that they cover
    "D": ("double", 2, 2),
    "I": ("invincible", 2, 2),
    "S": ("spike", 2, 2),
    "H": ("hard", 2, 2),
    "B": ("bomb", 2, 2),
    "C": ("col_clear", 1, 2),
    "R": ("row_clear", 2, 1),
}
SIZE = 0.26  # of a cell, before its block is scaled to the board


# ---- Levels


def levels():
    """Each begins with "# title, hits: g2 y3", what its colours need; a dot is an empty cell."""
    file = pathlib.Path(__file__).parents[2] / "assets/GameData/PinBall/levels.txt"
    drawings = [part.strip("\n").split("\n") for part in file.read_text().split("\n\n") if part.strip()]
    entries = []
    for index, (head, *rows) in enumerate(drawings):
        title, _, hits = head.removeprefix("# ").partition(", hits: ")
        hits = {word[0]: int(word[1:]) for word in hits.split()}
        width, height = len(rows[0]), len(rows)
        assert all(len(row) == width for row in rows), f"{title}: rows of different lengths"
        cells = {(x, height - 1 - y): sign for y, row in enumerate(rows) for x, sign in enumerate(row) if sign != "."}
        blocks = []
        for x, y in sorted(cells, key=lambda cell: (cell[1], cell[0])):
            sign = cells.pop((x, y), None)
            if sign in COLORS:
                look = {"blockType": "normal", "colorId": COLORS[sign][0], "colorHex": COLORS[sign][1]}
                look |= {"hp": hits.get(sign, 1), "isTarget": sign == TARGET}
            elif sign in POWERUPS:
                name, wide, high = POWERUPS[sign]
                for cell in ((x + i, y + j) for i in range(wide) for j in range(high) if i or j):
                    assert cells.pop(cell, None) == sign, f"{title}: {name} at {x}, {y} is not whole"
                look = {"blockType": f"powerup_{name}", "hp": 1}
            elif sign == "#":
                look = {"blockType": "block", "hp": 3}
            else:
                continue  # covered by a power-up
            blocks.append({"cellId": len(blocks) + 1, "x": x, "y": y} | look)
        name = f"pinball_level_{index + 1:02}"
        palette = [{"id": key, "hex": color} for key, color in COLORS.values()]
        board = {"width": width, "height": height}
        data(
            f"GameData/PinBall/{name}",
            {"levelId": str(index + 1), "title": title, "board": board, "palette": palette, "blocks": blocks},
        )
        entries.append({"levelIndex": index, "assetpackKey": name})
    for variant in (3, 4):
        data(f"GameData/PinBall/PinBallLevelManifest{variant}", {"folderPath": "GameData/PinBall", "entries": entries})


def settings():
    kinds = ["normal", "block"] + [f"powerup_{name}" for name, _, _ in POWERUPS.values()]
    data(
        "GameData/PinBall/PinBallBlockTemplateMap",
        {"entries": [{"blockType": kind, "templateName": f"template_pinball_{kind}"} for kind in kinds]},
    )
    stages = [{"minHpRatio": ratio, "meshAssetName": f"mesh_pinball_block{i}"} for i, ratio in enumerate((1, 0.5, 0))]
    data(
        "GameData/PinBall/PinBallBlockMeshConfig",
        {"entries": [{"blockType": t, "stages": stages} for t in ("normal", "block")]},
    )
    data("GameData/PinBall/PinBallSwitchLevelEffectConfig", {})
    data("GameData/PinBall/PinBallColorCalibrationProfile", {"enabled": True})


# ---- Blocks: bodies with a bevel, all of triangles, so that a block can change its shape


def outline(size, radius, steps=4):
    """Points around a square with round corners, with the directions in which they look."""
    points = []
    for corner in range(4):
        for step in range(steps + 1):
            angle = math.radians(90 * corner + 90 * step / steps)
            middle = [side * (size / 2 - radius) for side in ((1, 1), (-1, 1), (-1, -1), (1, -1))[corner]]
            points.append((middle[0] + radius * math.cos(angle), middle[1] + radius * math.sin(angle), angle))
    return points


def block_mesh(name, cracks):
    positions, colors, triangles = [], [], []

    def add(x, z, shade, alpha=1.0, y=0.0):
        positions.append([round(x, 5), y, round(z, 5)])
        colors.append([shade] * 3 + [alpha])
        return len(positions) - 1

    # From outside: an edge that fades, the outline, the bevel, the top. Light comes from above.
    rings = [
        (0.99, 0.062, 0, 0.4),
        (0.965, 0.06, 1, 0.4),
        (0.86, 0.05, 1, 0.4),
        (0.84, 0.048, 1, None),
        (0.68, 0.034, 1, None),
        (0.66, 0.032, 1, 0.94),
    ]
    last = None
    for size, radius, alpha, fixed in rings:
        now = [add(x, z, fixed or 0.78 + 0.22 * math.sin(angle), alpha) for x, z, angle in outline(SIZE * size, radius)]
        if last:
            for i in range(len(now)):
                j = (i + 1) % len(now)
                triangles += [last[i], last[j], now[j], last[i], now[j], now[i]]
        last = now
    center = add(0, 0, 0.97)
    for i in range(len(last)):
        triangles += [last[i], last[(i + 1) % len(last)], center]
    for points in cracks:  # zigzags
        for (x1, z1), (x2, z2) in zip(points, points[1:]):
            length = math.hypot(x2 - x1, z2 - z1)
            nx, nz = (z2 - z1) / length * 0.009, (x1 - x2) / length * 0.009
            corners = [
                add(x, z, 0.42)
                for x, z in ((x1 + nx, z1 + nz), (x2 + nx, z2 + nz), (x2 - nx, z2 - nz), (x1 - nx, z1 - nz))
            ]
            triangles += [corners[0], corners[1], corners[2], corners[0], corners[2], corners[3]]
    mesh(f"meshes/{name}", (positions, [], colors, triangles))


def blocks():
    first = [(-0.11, 0.04), (-0.05, 0.015), (-0.01, 0.05), (0.035, 0.0), (0.05, 0.03)]
    second = [(0.11, -0.05), (0.06, -0.02), (0.02, -0.06), (-0.03, -0.03), (-0.06, -0.11)]
    third = [(0.035, 0.0), (0.06, -0.02)]
    block_mesh("mesh_pinball_block0", [])
    block_mesh("mesh_pinball_block1", [first])
    block_mesh("mesh_pinball_block2", [first, second, third])
    solid = {"Collider": {"size": [SIZE, 1, SIZE]}}
    mesh = {"Mesh": {"mesh": "meshes/mesh_pinball_block0.json", "order": 3}}
    for kind, color in (("normal", None), ("block", "#8f9bb3")):
        look = {"Mesh": mesh["Mesh"] | ({"color": color} if color else {})}
        shine = node("shine", **FLAT, scale=SIZE / 1.28, Sprite=sprite("pinball/sprite_pinball_shine", 4))
        template(
            f"pinball/template_pinball_{kind}",
            node("look", **look),
            shine,
            **solid,
            PinBallBlock={"meshRenderer": "look"},
        )

    for name, wide, high in POWERUPS.values():
        middle = [SIZE * (wide - 1) / 2, 0, SIZE * (high - 1) / 2]
        shape = {"size": [SIZE * wide * 0.94, 1, SIZE * high * 0.94]}
        template(
            f"pinball/template_pinball_powerup_{name}",
            node(
                "middle",
                node("picture", **FLAT, scale=SIZE / 1.28 * 2, Sprite=sprite(f"pinball/sprite_pinball_{name}", 3)),
                position=middle,
                Collider=shape,
            ),
            PinBallBlock={"centerPoint": "middle"},
        )


def interface():
    marbles = "".join(
        body(circle(x, y, 25), color, 4)
        + stroke(f"M{x - 12} {y + 8}Q{x + 2} {y + 12} {x + 13} {y - 4}", WHITE, 6, 0.7)
        + gloss(x - 8, y - 11, 7, 4)
        for x, y, color in [(64, 38, RED), (38, 82, YELLOW), (90, 82, GREEN)]
    )
    picture("ui/sprite_ui_icon_pinball", marbles)
    picture(
        "items/sprite_item_token",
        body(circle(64, 64, 52), "#7a5cf0", 6),
        flat(circle(64, 64, 38), "#9d86ff"),
        body(star(64, 66, 30, 14), "#ffe27a", 3),
        gloss(44, 36, 14, 8),
    )


def tile(color, *parts, box_of=(6, 6, 116, 116)):
    return (
        body(box(*box_of, 26), color, 5)
        + flat(box(box_of[0] + 12, box_of[1] + 8, box_of[2] - 24, 12, 6), WHITE, 0.35)
        + "".join(parts)
    )


def pictures():
    def put(name, *parts, **settings):
        picture(f"pinball/sprite_pinball_{name}", *parts, **settings)

    marble = lambda x, y, r, color: body(circle(x, y, r), color, 3) + gloss(
        x - r * 0.3, y - r * 0.4, r * 0.32, r * 0.2
    )  # noqa: E731
    put("block", tile("#f5c93a"))  # for the film
    put("double", tile("#4fc3e8", marble(46, 70, 22, WHITE), marble(80, 54, 22, "#ffe27a")))
    put("invincible", tile("#ffb52e", body(star(64, 68, 44, 20), "#fff3b8", 4), marble(64, 68, 15, "#ff7ac0")))
    put(
        "spike",
        body(star(64, 64, 60, 38, 10), "#8c6bd6", 4),
        flat(circle(64, 64, 26), "#5b3fa0"),
        marble(64, 64, 15, "#c9b4ff"),
    )
    put(
        "hard",
        tile(
            "#8a97ad",
            *(flat(circle(x, y, 8), "#5c6a82") for x in (28, 100) for y in (30, 100)),
            flat(box(40, 46, 48, 36, 8), "#6d7b93"),
        ),
    )
    put(
        "bomb",
        body(circle(60, 72, 46), "#4a5272", 5),
        gloss(44, 52, 14, 9),
        stroke("M84 34Q92 14 108 20", "#c98a4b", 8),
        body(star(110, 20, 16, 7), "#ffd23d", 2),
    )
    arrow = polygon((64, 6), (94, 38), (76, 38), (76, 90), (94, 90), (64, 122), (34, 90), (52, 90), (52, 38), (34, 38))
    put(
        "col_clear",
        body(box(36, 2, 56, 124, 24), "#ff7d9c", 4),
        group(flat(arrow, WHITE), transform="translate(64 64) scale(.72 .86) translate(-64 -64)"),
    )
    put(
        "row_clear",
        body(box(2, 36, 124, 56, 24), "#ff7d9c", 4),
        group(flat(arrow, WHITE), transform="rotate(90 64 64) translate(64 64) scale(.72 .86) translate(-64 -64)"),
    )

    put("marble", body(circle(64, 64, 54), "#f4f4fa", 5), gloss(44, 42, 18, 11, -35, 0.9), margin=6)
    rainbow = "".join(
        flat(circle(64, 64, r), color)
        for r, color in ((54, "#ff6a8a"), (46, "#ffb347"), (37, "#fff07a"), (27, "#7be495"), (17, "#6ec6ff"))
    )
    put("supermarble", body(circle(64, 64, 56), "#ffffff", 5), rainbow, gloss(44, 42, 16, 10, -35, 0.9), margin=6)
    put("filllight", body(circle(64, 64, 50), "#ffe27a", 6), gloss(46, 44, 16, 10))
    put("filldark", flat(circle(64, 64, 50), "#26315c", 0.8), stroke(circle(64, 64, 47), "#5f70ac", 6))
    put("tray", body(box(8, 8, 184, 56, 28), "#36427a", 5), size=(200, 72))
    put("shine", flat(box(30, 25, 42, 13, 6.5), WHITE, 0.65), flat(circle(84, 31.5, 6.5), WHITE, 0.65))

    bands = body(box(24, 6, 80, 38, 16), "#ffbe35", 5) + body(box(30, 94, 68, 20, 10), "#ffbe35", 4)
    put(
        "barrel",
        body(box(34, 24, 60, 140, 24), "#4a74d8", 5),
        bands,
        flat(box(46, 50, 10, 38, 5), WHITE, 0.5),
        flat(box(36, 13, 40, 8, 4), WHITE, 0.6),
        size=(128, 170),
        pivot="0.5 0.14",
    )
    put(
        "turret",
        body(circle(100, 100, 88), "#ffbe35", 7),
        body(circle(100, 100, 62), "#3f66cc", 5),
        body(star(100, 103, 40, 18), "#fff0b8", 4),
        gloss(66, 66, 20, 10),
        size=(200, 200),
    )
    # Where marbles are lost: light that rises from the lower edge.
    put(
        "gap",
        '<linearGradient id="gap" x2="0" y2="1"><stop stop-color="#ff7d6e" stop-opacity="0"/>'
        '<stop offset="1" stop-color="#ff7d6e" stop-opacity=".75"/></linearGradient>',
        '<path d="M0 0H800V90H0Z" fill="url(#gap)"/>',
        *(flat(polygon((x - 16, 52), (x + 16, 52), (x, 76)), WHITE, 0.55) for x in range(50, 800, 100)),
        size=(800, 90),
    )

    put("dash", flat(box(8, 22, 112, 20, 10), WHITE), size=(128, 64))
    put("hitdot", stroke(circle(64, 64, 44), WHITE, 14), flat(circle(64, 64, 16), WHITE))
    put("spikedot", flat(star(64, 64, 58, 24, 8), WHITE))
    put("light", glow(64, 64, 64, WHITE, 0.8))

    # The field is that of a level, in its golden frame. Above the blocks is room for the turret, up to where marbles
    # bounce.
    room = 259
    for columns, rows in ((15, 23), (18, 27), (20, 30)):
        cell = 800 / columns
        high = 60 + rows * cell
        whole = high + room
        frame = "".join(
            flat(box(inset, inset, 860 - 2 * inset, whole - 2 * inset, 46 - inset), color)
            for inset, color in (
                (0, "#8a5a33"),
                (4, SAND),
                (9, light(SAND, 0.7)),
                (14, SAND),
                (22, "#8a5a33"),
                (26, "#36427a"),
            )
        )
        field = (
            '<linearGradient id="field" x2="0" y2="1"><stop stop-color="#586aa6"/>'
            '<stop offset="1" stop-color="#43528a"/></linearGradient>'
        )
        field += f'<path d="{box(30, 32, 800, whole - 62, 20)}" fill="url(#field)"/>'
        dots = "".join(
            flat(circle(55 + 50 * x, 62 + 50 * y, 5), WHITE, 0.07)
            for x in range(16)
            for y in range(round(whole / 50) - 1)
            if (x + y) % 2
        )
        put(f"board{columns}x{rows}", frame, field, dots, size=(860, round(whole)), pivot=f"0.5 {high / 2 / whole:.4f}")
    lights = "".join(glow(97 * i % 540, 61 * i * i % 960, 14 + 7 * (i % 5), WHITE, 0.25) for i in range(1, 34))
    sky = (
        '<linearGradient id="sky" x2="0" y2="1"><stop stop-color="#4fb3ee"/><stop offset=".6" stop-color="#3f86dc"/>'
        '<stop offset="1" stop-color="#5a5fd0"/></linearGradient>'
    )
    put("sky", sky, '<rect width="540" height="960" fill="url(#sky)"/>', lights, size=(540, 960))


# ---- Effects


def effect(name, *systems):
    """Begins when it appears, on the board."""
    parts = [
        node(f"part{i}", **FLAT, Particles=system | {"playOnWake": True, "order": 12 + i})
        for i, system in enumerate(systems)
    ]
    template(f"pinball/effects/{name}", *parts)


def effects():
    small = {"startSize": [0.1, 0.22], "lifetime": [0.2, 0.4], "radius": 0.05}
    effect("template_effecteli_pinballspark", sparks("#fff3b8", 5, 0.5, **small))
    effect(
        "template_effectui_colorblockdestroy",
        flash(WHITE, 0.9, 0.2),
        shards(WHITE, 7, reach=0.6, startSize=[0.12, 0.26], radius=0.12, lifetime=[0.35, 0.6]),
    )
    line = {
        "from": "box",
        "emitterScale": [16, 0.2, 0.1],
        "startSpeed": 0,
        "startSize": [0.4, 0.7],
        "lifetime": [0.2, 0.45],
    }
    effect(
        "template_effecteli_pinball_eliminateLine",
        flash("#ffe0ec", **line | {"bursts": [{"count": 60}]}),
        sparks(WHITE, 40, 0.5, **line | {"startSpeed": [0.5, 2], "startSize": [0.1, 0.3]}),
    )
    effect(
        "template_effecteli_pinballobstacledestroy",
        flash("#d9c8ff", 1.4),
        shards("#a98ae8", 10, reach=0.8, startSize=[0.15, 0.3]),
    )
    effect(
        "template_effecteli_pinball_cutterbarhit",
        flash("#ffffff", 0.8),
        sparks("#e6dcff", 10, 0.8, startSize=[0.12, 0.25]),
    )
    effect(
        "template_effectli_pinballbomb",
        flash("#ffe9a0", 4.5, 0.3),
        ring("#fff3c4", 4.8, 0.4),
        smoke("#ffe3c0", 10, 1.1),
        sparks("#ffd27a", 18, 1.6),
    )
    effect(
        "template_effecteli_pinballnormalballcollect",
        ring("#bff0ff", 1.3),
        sparks("#ffffff", 8, 0.6, startSize=[0.12, 0.25]),
    )
    effect(
        "template_effecteli_pinballsuperballcollect",
        ring("#fff0a0", 1.6),
        sparks([[0, "#ff9ccb"], [0.5, "#ffe27a"], [1, "#8fe0ff"]], 14, 0.9, startSize=[0.15, 0.3]),
    )
    effect(
        "template_effecteli_pinballelectricdestroy",
        flash("#cfe8ff", 0.9, 0.25),
        sparks("#bfe0ff", 8, 0.8, startSize=[0.1, 0.24]),
    )
    effect("template_effecteli_pinballmuzzleshoot", flash("#fff0b0", 0.9, 0.12), smoke("#ffffff", 3, 0.35))
    effect("template_effecteli_pinballtrun1_start", flash("#d9c8ff", 16, 0.5))
    effect(
        "template_effecteli_pinballtrun1_loop",
        sparks([[0, "#ff9ccb"], [0.5, "#ffe27a"], [1, "#8fe0ff"]], 60, 3.2, radius=2.5, startSize=[0.2, 0.5]),
    )
    effect("template_effecteli_pinballtrun1_end", ring("#ffffff", 14, 0.45))


EFFECTS = {
    "defaultHit": "template_effecteli_pinballspark",
    "bombExplosion": "template_effectli_pinballbomb",
    "lineClear": "template_effecteli_pinball_eliminateLine",
    "blockDestroy": "template_effectui_colorblockdestroy",
    "powerupForceDestroy": "template_effecteli_pinballelectricdestroy",
    "ballDestroy": "template_effecteli_pinballelectricdestroy",
    "ballHitSpikeDestroy": "template_effecteli_pinball_cutterbarhit",
    "spikeDestroy": "template_effecteli_pinballobstacledestroy",
    "doubleShot": "template_effecteli_pinballnormalballcollect",
    "inv": "template_effecteli_pinballsuperballcollect",
}


# ---- The scene

RADIUS = 0.19  # of a marble
TURRET = 13.35


def objects():
    for name, look in (("marble", "marble"), ("supermarble", "supermarble")):
        template(
            f"pinball/template_pinball_{name}",
            node("picture", scale=2 * RADIUS / 1.16, Sprite=sprite(f"pinball/sprite_pinball_{look}", 6)),
            tag="PinBall",
            layer="3D",
            Collider={"shape": "sphere", "size": 2 * RADIUS, "bounciness": 1, "friction": 0},
            Body={"useGravity": False, "angularDrag": 0, "moves": [1, 0, 1], "turns": [0, 1, 0]},
            Trail={
                "lifetime": 0.16,
                "minDistance": 0.04,
                "width": 0.26,
                "widthCurve": [[0, 1], [1, 0.1]],
                "order": 5,
                "colors": [[0, "#ffffff90"], [1, "#ffffff00"]],
            },
            PinBallController={
                "rb": "",
                "meshRenderer": "picture",
                "trailRenderer": "",
                "destroyLocalYThreshold": -TURRET - 0.3,
            },
        )
    for name in ("dash", "hitdot", "spikedot"):
        light = node(
            "sprite_pinball_aim_linelight",
            active=False,
            scale=1.2,
            Sprite=sprite("pinball/sprite_pinball_light", 3, color="#ffffff60"),
        )
        template(
            f"pinball/template_pinball_{name}",
            node("sprite", Sprite=sprite(f"pinball/sprite_pinball_{name}", 4)),
            light,
            layer="3D",
        )
    template(
        "pinball/prehab_pinball_fillball",
        node("lightsprite", **FLAT, scale=0.3, Sprite=sprite("pinball/sprite_pinball_filllight", 11)),
        node("darksprite", **FLAT, scale=0.3, Sprite=sprite("pinball/sprite_pinball_filldark", 11)),
    )
    # Each shot pushes the barrel back and swells it for a moment.
    recoil = {"picture": {"z": [[0, 0], [0.04, -0.34], [0.2, 0]], "scaleX": [[0, 1], [0.04, 1.12], [0.2, 1]]}}
    animation(
        "pinball",
        {
            "shoot": {"length": 0.2, "nodes": recoil},
            "idle": {"length": 0.1, "nodes": {"picture": {"z": [[0, 0]]}}},
        },
    )
    data(
        "animators/pinball",
        moves_by(
            "pinball", start="Idle", states={"Idle": {"clip": "idle"}, "Animation_MuzzleShoot": {"clip": "shoot"}}
        ),
    )
    barrel = node(
        "Barrel",
        node("picture", **FLAT, scale=1.45, Sprite=sprite("pinball/sprite_pinball_barrel", 9)),
        node("Muzzle", position=[0, 0, 1.95]),
        Animator={"states": "animators/pinball.json"},
    )
    template(
        "pinball/effects/template_effecteli_pinballgap",
        node("light", **FLAT, Sprite=sprite("pinball/sprite_pinball_gap", -4)),
    )
    template(
        "pinball/template_pinball_launcher",
        node("Balls", **FLAT),
        node(
            "AimGuide",
            **FLAT,
            AimGuideController={
                "dotTemplateName": "template_pinball_dash",
                "hitDotTemplateName": "template_pinball_hitdot",
                "spikeHitDotTemplateName": "template_pinball_spikedot",
            },
        ),
        node("Turn", barrel, angles=[180, 0, 0]),  # it points down the board, and turns as seen from above
        node("picture", **FLAT, scale=1.05, Sprite=sprite("pinball/sprite_pinball_turret", 10)),
        TurretController={
            "turretBarrel": "Turn/Barrel",
            "spawnPoint": "Turn/Barrel/Muzzle",
            "ballRoot": "Balls",
            "aimGuide": "AimGuide",
            "turretEffectName": "template_effecteli_pinballmuzzleshoot",
            "turretAnimator": "Turn/Barrel",
            "cancelAimRadius": 1.3,
            "pinBallTypeObjStructs": ["template_pinball_marble", "template_pinball_supermarble"],
        },
    )


def scene():
    def wall(name, x, z, width, height):
        return node(name, position=[x, 0, z], Collider={"size": [width, 4, height]})

    manager = {
        "levelLoader": "Game/Board",
        "config": "GameData/PinBall/PinBallConfig.json",
        "cameras": ["MainCamera"],
        "blockSpriteRenderer": "Game/Background",
        "PinBallFillRoot": "Game/LaunchRoot/Fill",
    } | {f"levelManifest{n}": f"GameData/PinBall/PinBallLevelManifest{n or 3}.json" for n in ("", 3, 4)}
    loader = {
        "manifest": "GameData/PinBall/PinBallLevelManifest3.json",
        "blockTemplateMap": "GameData/PinBall/PinBallBlockTemplateMap.json",
        "blockMeshConfig": "GameData/PinBall/PinBallBlockMeshConfig.json",
        "boardRoot": "Game/Board",
    }
    effects = {f"{kind}EffectTemplateName": name for kind, name in EFFECTS.items()} | {
        "effectRoot": "Game/Effects",
        "switchLevelEffectConfig": "GameData/PinBall/PinBallSwitchLevelEffectConfig.json",
        "ballDestroyPortalEffectTemplateName": "template_effecteli_pinballgap",
        "ballDestroyPortalEffectLocalPosition": [0, -1.4, -6.15],
    }
    data(
        "scenes/pinball",
        node(
            "pinball",
            node(
                "MainCamera",
                tag="MainCamera",
                position=[0, 30, 6.7],
                angles=[90, 0, 0],
                Camera={"size": 8.6, "far": 60, "background": "#4fb3ee", "layers": ["Default", "3D"]},
            ),
            node(
                "Game",
                node("Board", position=[-3.68, 0, 0], PinBallLevelLoader=loader),
                node("Background", **FLAT, position=[0, -0.8, 5.8], Sprite=sprite(None, -5)),
                node("Shadows", PinBallBlockShadows={"levelLoader": "Game/Board", "order": 1}),
                node(
                    "Sky",
                    **FLAT,
                    position=[0, -2, 6.7],
                    scale=[2.6, 2.2, 1],
                    Sprite=sprite("pinball/sprite_pinball_sky", -10),
                ),
                node("Effects", position=[0, 1, 6]),
                node(
                    "LaunchRoot",
                    node("Fill", position=[2.6, 0, 0.1]),
                    node(
                        "Tray",
                        **FLAT,
                        position=[2.6, -0.1, 0.1],
                        scale=0.95,
                        Sprite=sprite("pinball/sprite_pinball_tray", 8),
                    ),
                    position=[0, 0, TURRET],
                ),
                wall("Left", -5.06, 7, 2, 20),
                wall("Right", 5.06, 7, 2, 20),
                wall("Top", 0, 15.4, 12, 2),
                node("BoardViewportBottomLeft", position=[-4.35, 0, -0.8]),
                node("BoardViewportTopRight", position=[4.35, 0, 14.4]),
                PhysicsWorld={"gravity": [0, 0, 0], "parts": 4},
                PinBallGameManager=manager,
                PinBallEffectManager=effects,
                PinBallPowerupManager={},
                PinBallShakeController={},
                PinBallDebugPanel={},
            ),
        ),
    )


def make():
    interface()
    levels()
    settings()
    pictures()
    blocks()
    effects()
    objects()
    scene()
