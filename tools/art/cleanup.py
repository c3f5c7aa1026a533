"""The cleaning game: six things that want to shine, the tool, and what lies about on them."""

import math
import struct
import zlib

from effects import flash, particles, ring, smoke, sparks
from output import animation, binary, data, moves_by, node, picture, sprite, template
from style import *

FLAT = {"angles": [90, 0, 0]}  # seen from above
SIDE = 512  # pixels of a thing, which is six units of the world wide
SURFACE, OBSTACLE = "17", "18"  # layers of things that the brush feels


def around(reach, points=96):
    """A closed shape by how far it reaches at each angle."""
    angles = [2 * math.pi * i / points for i in range(points)]
    return [(256 + reach(a) * math.cos(a), 256 - reach(a) * math.sin(a)) for a in angles]


def rounded(width, height):
    return around(lambda a: 1 / ((abs(math.cos(a)) / width) ** 6 + (abs(math.sin(a)) / height) ** 6) ** (1 / 6))


def heart_points():
    points = []
    for i in range(96):
        t = 2 * math.pi * i / 96
        x = 16 * math.sin(t) ** 3
        y = 13 * math.cos(t) - 5 * math.cos(2 * t) - 2 * math.cos(3 * t) - math.cos(4 * t)
        points.append((256 + 13.6 * x, 236 - 13.6 * y))
    return points


def ringed(color, *radii):
    return "".join(stroke(circle(256, 256, r), color, 12, 0.9) for r in radii)


THINGS = [  # name, its shape, its colour, what is on it
    (
        "plate",
        around(lambda a: 228),
        "#fdfdfd",
        ringed("#5cb8ff", 196, 150)
        + body(flower(256, 256, 54, 40, 6), "#ff9ccb", 4)
        + body(circle(256, 256, 30), "#ffd83d", 4),
    ),
    (
        "rug",
        rounded(236, 176),
        "#e0574f",
        "".join(flat(box(96 + 64 * i, 120, 30, 272, 8), "#ffd27a" if i % 2 else "#ffffff", 0.85) for i in range(6)),
    ),
    (
        "cushion",
        heart_points(),
        "#ff7fa8",
        "".join(
            body(circle(x, y, 16), "#ffd0e2", 3)
            for x, y in ((170, 200), (342, 200), (256, 260), (210, 320), (302, 320))
        ),
    ),
    (
        "board",
        rounded(110, 240),
        "#39c2d7",
        stroke("M256 40V472", "#ffffff", 18)
        + body(star(256, 200, 70, 32), "#ffd83d", 5)
        + stroke("M170 360Q256 300 342 360", "#ffffff", 16),
    ),
    (
        "mat",
        around(lambda a: 190 + 42 * math.cos(5 * (a - math.pi / 2))),
        "#8d6bea",
        ringed("#ffe27a", 130, 90) + body(star(256, 262, 64, 30), "#ffffff", 4),
    ),
    (
        "window",
        rounded(220, 220),
        "#a8def5",
        flat(box(246, 40, 20, 432, 4), "#ffffff")
        + flat(box(40, 246, 432, 20, 4), "#ffffff")
        + stroke("M90 190L190 90M110 230L230 110", "#ffffff", 12, 0.7),
    ),
]


def inside(points, x, y):
    hit = False
    for (x1, y1), (x2, y2) in zip(points, points[1:] + points[:1]):
        if (y1 > y) != (y2 > y) and x < (x2 - x1) * (y - y1) / (y2 - y1) + x1:
            hit = not hit
    return hit


def area(name, points):
    """The spots that count: 128 by 128, white within the shape."""
    rows = b""
    for y in range(128):
        row = [255 if inside(points, (x + 0.5) * 4, (y + 0.5) * 4) else 0 for x in range(128)]
        rows += b"\0" + bytes(value for spot in row for value in (spot, spot, spot, 255))

    def chunk(kind, content):
        return struct.pack(">I", len(content)) + kind + content + struct.pack(">I", zlib.crc32(kind + content))

    head = struct.pack(">IIBBBBB", 128, 128, 8, 6, 0, 0, 0)
    png = b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", head) + chunk(b"IDAT", zlib.compress(rows, 9)) + chunk(b"IEND", b"")
    binary(f"GameData/Cleanup/area_{name}.png", png)


# What lies lost on a thing, below its first two pieces of litter.
LOST = {
    "ring": (
        stroke(circle(64, 78, 34), dark(YELLOW, 0.5), 20),
        stroke(circle(64, 78, 34), YELLOW, 11),
        body(polygon((64, 10), (86, 26), (64, 52), (42, 26)), "#7fdcff", 4),
    ),
    "key": (
        stroke(circle(36, 64, 22), dark(YELLOW, 0.5), 20),
        stroke("M58 64H112M92 64V86M108 64V82", dark(YELLOW, 0.5), 20),
        stroke(circle(36, 64, 22), YELLOW, 11),
        stroke("M58 64H112M92 64V86M108 64V82", YELLOW, 11),
    ),
    "shell": (
        body(circle(64, 70, 46, 40), "#ffb3c7", 5),
        stroke("M64 108L30 46M64 108L50 34M64 108L78 34M64 108L98 46", "#d9728f", 5),
    ),
}


def lost(kind, x, y):
    return node(
        "lost",
        node("picture", **FLAT, scale=0.5, Sprite=sprite(f"cleanup/sprite_cleanup_{kind}", 3)),
        position=[x, 0.2, y],
        Animator={"states": "animators/cleanuplost.json"},
        CleanupTargetController={"collectDelay": 0.3, "relatedObstacles": ["litter0", "litter1"]},
    )


def litter(number, kind, x, y, turn):
    return node(
        f"litter{number}",
        node("picture", **FLAT, scale=0.8, Sprite=sprite(f"cleanup/sprite_cleanup_{kind}", 4)),
        position=[x, 0.3, y],
        angles=[0, turn, 0],
        layer=OBSTACLE,
        Collider={"size": [0.9, 0.4, 0.9]},
        Animator={"states": "animators/cleanup.json"},
        CleanupObstacleController={},
    )


def things():
    data("materials/dirty", {"shader": "Custom/CleanGameEffect"})
    away = {
        "length": 0.5,
        "nodes": {
            "picture": {
                "y": [[0, 0], [0.5, 3]],
                "angle": [[0, 0], [0.5, 260]],
                "scale": [[0, 1], [0.5, 0.2]],
                "alpha": [[0, 1], [0.3, 1], [0.5, 0]],
            }
        },
    }
    found = {
        "length": 1.1,
        "nodes": {
            "picture": {
                "y": [[0, 0], [0.4, 0.5], [0.7, 0.5], [1.1, 5]],
                "scale": [[0, 1], [0.4, 2.4], [0.7, 2.2], [1.1, 1]],
                "alpha": [[0, 1], [0.9, 1], [1.1, 0]],
            }
        },
    }
    for name, clip in (("cleanup", away), ("cleanuplost", found)):
        animation(name, {"away": clip, "idle": {"length": 0.1, "nodes": {"picture": {"alpha": [[0, 1]]}}}})
        data(
            f"animators/{name}",
            moves_by(name, start="Idle", states={"Idle": {"clip": "idle"}, "MoveAway": {"clip": "away"}}),
        )
    places = [(-1.2, 0.8, 20), (-0.85, 0.55, 130), (1.1, -0.3, 250), (-0.4, -1.4, 70)]
    for i, (name, points, color, marks) in enumerate(THINGS):
        shape = polygon(*points)
        clip = f'<clipPath id="c"><path d="{shape}"/></clipPath>'
        inner = "translate(256 256) scale({0}) translate(-256 -256)"
        fill, definition = gradient(color, 0.5, 0.12)
        picture(
            f"cleanup/sprite_cleanup_{name}",
            clip,
            definition,
            flat(shape, dark(color, 0.5)),
            f'<path d="{shape}" fill="url(#{fill})" transform="{inner.format(0.955)}"/>',
            f'<g clip-path="url(#c)">{marks}</g>',
            stroke(shape, WHITE, 9, 0.45, transform=inner.format(0.925)),
            size=(SIDE, SIDE),
            units=round(SIDE / 6, 3),
        )
        picture(
            f"cleanup/sprite_cleanup_{name}shadow",
            flat(shape, "#4a2a10", 0.3),
            size=(SIDE, SIDE),
            units=round(SIDE / 6, 3),
        )
        area(name, points)
        kinds = ["leaf", "paper", "leaf", "paper"]
        hidden = [lost(list(LOST)[i // 2], -1.05, 0.7)] if i % 2 == 0 else []
        template(
            f"cleanup/template_cleanup_{name}",
            node(
                "picture", **FLAT, Sprite=sprite(f"cleanup/sprite_cleanup_{name}", 2, material="materials/dirty.json")
            ),
            node(
                "shadow", **FLAT, position=[0.14, -0.1, -0.2], Sprite=sprite(f"cleanup/sprite_cleanup_{name}shadow", 1)
            ),
            node("touch", **FLAT, scale=6, layer=SURFACE, Collider={"shape": "mesh", "mesh": "meshes/mesh_quad.json"}),
            *(litter(number, kind, *place) for number, (kind, place) in enumerate(zip(kinds[: 2 + i // 2], places))),
            *hidden,
        )
    data(
        "meshes/mesh_quad",
        {
            "positions": [[-0.5, -0.5], [-0.5, 0.5], [0.5, 0.5], [0.5, -0.5]],
            "uvs": [[0, 0], [0, 1], [1, 1], [1, 0]],
            "triangles": [0, 1, 2, 0, 2, 3],
        },
    )


def pictures():
    for name, parts in LOST.items():
        picture(f"cleanup/sprite_cleanup_{name}", *parts)
    picture(
        "cleanup/sprite_cleanup_leaf",
        body("M20 108C10 50 50 14 112 16C116 78 78 118 20 108Z", "#8fc94a", 4),
        stroke("M30 98L92 36", "#5d8f2c", 5),
    )
    picture(
        "cleanup/sprite_cleanup_paper",
        body(polygon((30, 24), (74, 14), (112, 44), (100, 96), (56, 114), (18, 78)), "#f4f0e4", 4),
        stroke("M40 40L70 60L58 92M70 60L98 56", "#c9c0a8", 4),
    )
    nozzle = (
        body(box(14, 20, 100, 40, 18), "#ff8a3d", 5),
        flat(box(24, 26, 80, 8, 4), WHITE, 0.5),
        body(box(48, 56, 32, 66, 10), "#5b6b85", 5),
    )
    picture("cleanup/sprite_cleanup_vacuum", *nozzle, pivot="0.5 0.7")
    sponge = (
        body(box(16, 30, 96, 70, 20), "#ffd83d", 5),
        body(box(16, 74, 96, 28, 12), "#56b83a", 3),
        *(flat(circle(x, y, 6), "#e8b21e") for x, y in ((40, 50), (70, 44), (90, 62), (56, 64))),
    )
    picture("cleanup/sprite_cleanup_sponge", *sponge)
    boards = "".join(flat(box(0, 120 * i + 3, 540, 114, 0), "#d9a066" if i % 2 else "#cf945b") for i in range(9))
    picture("cleanup/sprite_cleanup_floor", flat(box(0, 0, 540, 1080, 0), "#b57a45"), boards, size=(540, 1080))
    spray = (
        body(box(38, 46, 52, 70, 16), "#ff8fb4", 5),
        body(box(46, 26, 30, 24, 6), "#ffffff", 4),
        flat(box(48, 70, 32, 22, 6), WHITE, 0.8),
    )
    picture("ui/sprite_ui_icon_cleanup", *spray, body(star(96, 34, 18, 7, 4), "#ffe27a", 2))


def scene():
    def tool(name):
        return node(
            name, node("picture", **FLAT, scale=1.5, Sprite=sprite(f"cleanup/sprite_cleanup_{name}", 9)), active=False
        )

    def burst(name, look):
        return node(name, **FLAT, Particles=look | {"order": 12})

    always = {"rate": 34, "loop": True, "duration": 1, "bursts": [], "inWorld": True}
    bubbles = particles(
        "bubble",
        startColor=[[0, "#ffffff"], [1, "#bfeaff"]],
        radius=0.9,
        startSpeed=[0.1, 0.6],
        lifetime=[0.5, 1.1],
        startSize=[0.15, 0.55],
        gravity=[0, 0, 0.9],
        sizeOverLife=[[0, 0.2], [0.3, 1], [0.95, 1.1], [1, 0]],
    )
    dust = smoke("#d8c79a", 0, 0.6, startSize=[0.2, 0.45], radius=0.7)
    glitter = sparks("#ffffff", 0, 0.4, startSize=[0.1, 0.24], radius=0.8)
    for kind, looks in (("sponge", (bubbles, glitter)), ("vacuum", (dust, glitter))):
        template(
            f"cleanup/template_effect_cleanup_{kind}",
            *(
                node(f"part{i}", **FLAT, Particles=look | always | {"playOnWake": True, "order": 8 + i})
                for i, look in enumerate(looks)
            ),
        )
    shine = flash("#ffffff", 7, 0.6), ring("#fff3b8", 7, 0.7), sparks("#ffe27a", 40, 2.2, radius=1.5)
    data(
        "scenes/cleanup",
        node(
            "cleanup",
            node(
                "Game",
                node(
                    "3DCameraRoot",
                    node(
                        "3DCamera",
                        tag="MainCamera",
                        position=[0, 20, 0],
                        angles=[90, 0, 0],
                        Camera={
                            "size": 6.4,
                            "far": 60,
                            "background": "#b57a45",
                            "layers": ["Default", SURFACE, OBSTACLE],
                        },
                        WholeWidth={},
                    ),
                ),
                node(
                    "Floor",
                    **FLAT,
                    position=[0, -2, 0],
                    scale=[2, 1.7, 1],
                    Sprite=sprite("cleanup/sprite_cleanup_floor", -10),
                ),
                node("CleanablesRoot"),
                node(
                    "ToolsRoot",
                    node("Tools", tool("vacuum"), tool("sponge")),
                    node("CleanRayPoint", position=[0, 1, 0], angles=[90, 0, 0]),
                    node("CleanEffectTrans"),
                    position=[0, 1, -3.42],
                    SimpleVacuumEffect={"radius": 1.6, "strength": 0.8},
                ),
                node(
                    "Tra_Anim",
                    *(burst(f"part{i}", look | {"playOnWake": True}) for i, look in enumerate(shine)),
                    active=False,
                    position=[0, 2, 0],
                ),
                PhysicsWorld={},
                CleanupSceneView={"cleanRadius": 0.75},
            ),
        ),
    )


def make():
    pictures()
    things()
    scene()
