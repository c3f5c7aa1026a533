"""The coin game: a shelf with a pusher, and the coins."""

import math

from effects import flash, ring, smoke, sparks
from meshes import face, mesh
from output import animation, data, moves_by, node, picture, sprite, template
from style import *

THICK, WIDE = 0.07, 0.3
COINS = {  # their sizes and colours: the body, and the mark on it
    "CoinNormal": (1, "#ffc93a", "#ffe58a"),
    "BigCoin": (1.7, "#ff9d2e", "#ffd07a"),
    "Bomb": (1.3, "#4a5272", "#ff6a5e"),
    "GreenCardPackage": (1.3, "#52c46a", "#d4ffd0"),
    "PusherCoin": (1.2, "#4aa8f0", "#dff2ff"),
    "ClearCoin": (1.2, "#e2559a", "#ffd8ea"),
}
HALF, BACK, FRONT = 0.95, -1.0, 1.2  # of the shelf
SOLID, BOX = "materials/solid.json", "materials/box.json"
TO_PLAYER = {"angles": [-43, 0, 0]}  # pictures that face the camera
CABINET, GOLD, FELT = "#dc3f3a", "#ffc93a", "#3f6fd6"


def rounds(radius, y, count=20):
    return [
        (radius * math.cos(2 * math.pi * i / count), y, radius * math.sin(2 * math.pi * i / count))
        for i in range(count)
    ]


def band(a, b, normals, color):
    """Joins two rounds of as many points."""
    count = len(a)
    corners = [(i, (i + 1) % count, count + i, count + (i + 1) % count) for i in range(count)]
    triangles = [corner for i, j, k, l in corners for corner in (i, k, j, j, k, l)]
    return a + b, normals * 2, [color] * 2 * count, triangles


def coin(size, color, mark):
    """Its outlines are dark rings, on both faces and around the edge."""
    radius, high, line = WIDE * size / 2, THICK / 2, dark(color, 0.55)
    at = lambda part, y: rounds(radius * part, y, 32)
    out = rounds(1, 0, 32)
    parts = [
        band(at(1, -high), at(1, -high * 0.55), out, line),
        band(at(1, -high * 0.55), at(1, high * 0.75), out, dark(color, 0.22)),
        band(at(1, high * 0.75), at(1, high), out, line),
    ]
    for side in (1, -1):
        up, y = [(0, side, 0)], side * high
        rings = ((1, 0.94, line), (0.94, 0.77, light(color, 0.3)), (0.77, 0.71, dark(color, 0.3)))
        parts += [band(at(outer, y), at(inner, y), up * 32, shade) for outer, inner, shade in rings]
        parts.append(face(at(0.71, y), up * 32, color))
        star, edge = (
            [(x, y * 1.04, z) for x, z in star_points(radius * outer, radius * inner)]
            for outer, inner in ((0.52, 0.25), (0.64, 0.32))
        )
        parts.append(band(edge, star, up * 10, dark(color, 0.35)))
        parts.append(face([(0, y * 1.04, 0), *star, star[0]], up * 12, mark))
    return parts


def meshes():
    for name, look in COINS.items():
        mesh(f"meshes/mesh_coin_{name.lower()}", *coin(*look))
    sides = []
    for axis in range(3):
        for side in (1, -1):
            normal = [0, 0, 0]
            normal[axis] = side
            corners = []
            for u, v in ((-0.5, -0.5), (0.5, -0.5), (0.5, 0.5), (-0.5, 0.5)):
                corner = [0, 0, 0]
                corner[axis], corner[(axis + 1) % 3], corner[(axis + 2) % 3] = side * 0.5, u, v
                corners.append(corner)
            sides.append(face(corners, [normal] * 4, WHITE))
    mesh("meshes/mesh_box", *sides)
    lamp = [(0.05 * math.cos(math.pi * i / 8), 0.05 * math.sin(math.pi * i / 8), 0) for i in range(16)]
    mesh("meshes/mesh_lamp", face(lamp, [(0, 0.9, 0.44)] * 16, WHITE))


def star_points(outer, inner):
    return [
        (
            (inner if i % 2 else outer) * math.cos(math.pi * i / 5),
            (inner if i % 2 else outer) * math.sin(math.pi * i / 5),
        )
        for i in range(10)
    ]


def effect(name, *systems, **members):
    """Begins when it is switched on."""
    return node(
        name,
        *(
            node(f"part{i}", Particles=system | {"playOnWake": True, "order": 12 + i})
            for i, system in enumerate(systems)
        ),
        **members,
    )


def coins():
    # After "Boom" a bomb swells for as long as it takes to push the others away.
    swelling = {"scale": [[0, 1], [0.12, 1.25], [0.24, 1.05], [0.5, 1.7]], "active": [[0, 1], [0.5, 0]]}
    animation(
        "coinbomb",
        {
            "idle": {
                "length": 0.1,
                "nodes": {
                    "look": {"scale": [[0, 1]], "active": [[0, 1]]},
                    "fuse": {"active": [[0, 1]]},
                    "boom": {"active": [[0, 0]]},
                },
            },
            "boom": {
                "length": 1.3,
                "nodes": {
                    "look": swelling,
                    "fuse": {"active": [[0, 1], [0.5, 0]]},
                    "boom": {"active": [[0, 0], [0.5, 1]]},
                },
            },
        },
    )
    data(
        "animators/coinbomb",
        moves_by("coinbomb", start="Idle", states={"Idle": {"clip": "idle"}, "Boom": {"clip": "boom"}}),
    )
    falling = sparks(
        "#fff3b8",
        0,
        0.12,
        rate=45,
        bursts=[],
        loop=False,
        duration=0.4,
        radius=0.08,
        startSize=[0.05, 0.12],
        lifetime=[0.2, 0.4],
        inWorld=True,
    )
    for name, (size, _, _) in COINS.items():
        bomb = {}
        children = [
            node("look", Mesh={"mesh": f"meshes/mesh_coin_{name.lower()}.json", "material": SOLID, "order": 2}),
            effect("appear", falling, active=False),
        ]
        if name == "Bomb":
            spark = sparks(
                [[0, "#fff3b8"], [1, "#ffb13d"]],
                0,
                0.2,
                rate=40,
                bursts=[],
                loop=True,
                duration=1,
                radius=0.02,
                startSize=[0.05, 0.14],
                lifetime=[0.15, 0.35],
            )
            boom = (
                flash("#fff0b0", 2, 0.25),
                ring("#ffd27a", 2.1, 0.35),
                sparks("#ffb13d", 16, 0.7, startSize=[0.1, 0.25]),
                smoke("#e8dccb", 7, 0.5, startSize=[0.3, 0.5]),
            )
            children += [effect("fuse", spark, position=[0, THICK, 0]), effect("boom", *boom, active=False)]
            bomb = {
                "Animator": {"states": "animators/coinbomb.json"},
                "BombCoinComponent": {"explosionRadius": 0.9, "explosionForce": 90, "anim": ""},
            }
        template(
            f"coinpusher/template_coin_{name.lower()}",
            *children,
            tag="CoinPusherCoin",
            layer="3DCoinPusher",
            Collider={"shape": "cylinder", "size": [WIDE * size, THICK, WIDE * size], "friction": 0.45},
            Body={"mass": size * size, "angularDrag": 0.2, "drag": 0.05},
            CoinDataComponent={"PushCoinType": name, "Rigidbody": "", "appearEffect": "appear"},
            **bomb,
        )


def places():
    """Where coins lie at first, in the mountain, and where more are dropped."""
    normal = [
        [-0.75 + 0.3 * x + (0.15 if z % 2 else 0), THICK / 2 + 0.001 + THICK * 1.02 * y, -0.2 + 0.3 * z]
        for y in range(3)
        for z in range(5 - y)
        for x in range(6 - (z % 2))
    ]
    mountain = [
        [-0.8 + 0.32 * x, THICK / 2 + 0.001 + THICK * 1.02 * y, -0.3 + 0.32 * z]
        for y in range(5)
        for z in range(y // 2, 5)
        for x in range(6)
        if abs(x - 2.5) <= 3 - y * 0.5
    ]
    pushers = [[-0.45, THICK * 3.6, 0.1], [0.45, THICK * 3.6, 0.4]]
    more = [[-0.6 + 0.3 * (i % 5), 1.0 + 0.12 * (i // 5), -0.1 - 0.25 * (i % 3)] for i in range(15)]
    return normal, pushers, mountain, more


def scene():
    def block(name, color, position, size, **members):
        return node(
            name,
            position=position,
            scale=size,
            Collider={"friction": 0.35},
            Mesh={"mesh": "meshes/mesh_box.json", "material": BOX, "color": color},
            **members,
        )

    def trim(name, color, position, size):
        """Only to be looked at."""
        return node(
            name,
            position=position,
            scale=size,
            Mesh={"mesh": "meshes/mesh_box.json", "material": BOX, "color": color},
        )

    def volume(name, does, position, size, layer="Default"):
        return node(
            name,
            position=position,
            layer=layer,
            Collider={"size": size, "trigger": True},
            **({"CoinTrigger": {"does": does}} if does else {}),
        )

    normal, pushers, mountain, more = places()
    deep, middle = FRONT - BACK + 1.2, (FRONT + BACK - 1.2) / 2
    long = 2.4  # it reaches behind the back wall wherever it stands, so that no coin falls behind it
    rest = BACK + 0.2 - long / 2

    def way(distance, duration):
        return {
            "StartPos": [0, 0, rest],
            "EndPos": [0, 0, rest + distance],
            "SpeedCurve": [[0, 0, 0], [1, 1, 0]],
            "Duration": duration,
        }

    pusher = block(
        "Pusher",
        "#6f97f0",
        [0, 0.13, rest],
        [1.86, 0.24, long],
        Body={"kinematic": True, "useGravity": False},
        PusherSync={"MovePosList": [way(0.5, 3.2), way(0.9, 3.2), way(2, 4.5)], "PusherExtendEffect": "Game/Clearing"},
    )
    pusher["children"] = [trim("Edge", GOLD, [0, 0.42, 0.49], [1.005, 0.2, 0.025])]

    def side_wall(side):
        """Closes the open front of the shelf, so that a push that clears it wins all coins."""
        place = [side * (HALF + 0.05), -1.6, 0.95]
        panel = trim("Panel", CABINET, [0, 0, 0], [0.08, 0.44, 0.5]), trim(
            "Rail", GOLD, [0, 0.23, 0], [0.1, 0.04, 0.52]
        )
        return node(
            f"Side{side}",
            *panel,
            position=place,
            Collider={"size": [0.08, 0.44, 0.5], "friction": 0.1},
            Body={"kinematic": True, "useGravity": False},
            CoinPusherWallManager={"bottomPoint": place, "topPoint": [place[0], 0.2, place[2]], "moveTime": 0.5},
        )

    stripes = [
        trim(f"Stripe{i}", "#e8dcc4" if i % 2 else "#c8322e", [0.18 * (i - 5), 1.33, BACK + 0.2], [0.18, 0.03, 0.46])
        | {"angles": [12, 0, 0]}
        for i in range(11)
    ]
    valance = [
        trim(f"Valance{i}", CREAM if i % 2 else CABINET, [0.18 * (i - 5), 1.15, BACK + 0.42], [0.17, 0.12, 0.02])
        for i in range(11)
    ]
    boards = [
        trim(f"Board{i}", "#e8dcc4", [0.36 * (i - 2), -2.55, FRONT + 0.31], [0.18, 3, 0.02]) for i in range(5)
    ]
    # One lamp after the other lights up.
    lamps = [
        node(
            f"Lamp{i}",
            node("off", Mesh={"mesh": "meshes/mesh_lamp.json", "material": SOLID, "color": "#8e2b2b"}),
            node(
                "on",
                position=[0, 0, 0.002],
                scale=1.15,
                Mesh={"mesh": "meshes/mesh_lamp.json", "material": SOLID, "color": "#ffe98f"},
            ),
            position=[0.26 * (i - 3), -0.26, FRONT + 0.03],
        )
        for i in range(7)
    ]
    turns = {
        f"Lamp{i}/on": {"active": [[0, int(i == 0)], [0.14 * i, 1], [0.14 * i + 0.28, 0], [1.26, int(i == 0)]]}
        for i in range(7)
    }
    tap = {"finger": {"y": [[0, 0.06], [0.25, 0], [0.6, 0.06]], "scale": [[0, 1], [0.25, 0.85], [0.6, 1]]}}
    animation("coinpusher", {"lamps": {"length": 1.26, "nodes": turns}, "tap": {"length": 0.6, "nodes": tap}})

    won = [  # a heap in the tray
        node(
            f"Won{x}{y}",
            position=[0.31 * (x + y / 2 - 2.5), -0.95 + THICK * 1.02 * y, FRONT + 0.16 + 0.02 * ((x + y) % 2)],
            angles=[0, 50 * x + 20 * y, 0],
            Mesh={"mesh": "meshes/mesh_coin_coinnormal.json", "material": SOLID, "order": 2},
        )
        for y in range(4)
        for x in range(6 - y)
    ]

    def playing(clip):
        return {"Skeleton": moves_by("coinpusher", clip)}

    glitter = sparks(
        [[0, "#fff3b8"], [1, "#ffc93a"]],
        0,
        0.4,
        **{"from": "box"},
        emitterScale=[1.8, 0.2, 0.1],
        rate=50,
        bursts=[],
        loop=True,
        duration=1,
        startSize=[0.08, 0.2],
    )
    shower = (
        flash("#fff0b0", 3.5, 0.4),
        ring("#ffe58a", 3.2, 0.5),
        sparks([[0, "#fff3b8"], [1, "#ffc93a"]], 40, 0.9, radius=0.8, startSize=[0.1, 0.24]),
    )
    landing = sparks(
        "#fff3b8",
        0,
        0.35,
        rate=0,
        bursts=[],
        loop=True,
        duration=1,
        radius=0.1,
        startSize=[0.06, 0.15],
        lifetime=[0.2, 0.4],
        inWorld=True,
    )
    floating = [
        node(
            "TapHere",
            node(
                "ring",
                Particles=ring("#ffffff", 0.6, 0.6) | {"playOnWake": True, "loop": True, "duration": 0.6, "order": 13},
            ),
            node("finger", scale=0.3, Sprite=sprite("ui/sprite_ui_finger", 14)),
            **TO_PLAYER,
            **playing("tap"),
            position=[0, 0.4, -0.55],
            active=False,
        ),
        effect("Mountain", *shower, position=[0, 0.3, 0.3], active=False),
        effect("Clearing", glitter, position=[0, 0.35, 0.6], active=False),
        node("LandingSparks", Particles=landing | {"playOnWake": True, "order": 12}),
    ]
    manager = {
        "MainCamera": "MainCamera",
        "PusherSync": "Game/Pusher",
        "TapHere": "Game/TapHere",
        "WallGo": "Game/SideWalls",
        "SpawnCoinMountainEffect": "Game/Mountain",
        "CoinLandingEffect": "Game/LandingSparks",
        "SpawnAreaMin": [-0.75, 1.0, -0.85],
        "SpawnAreaMax": [0.75, 1.0, -0.4],
        "InitNormalCoinsPosList": normal,
        "InitPusherCoinsPosList": pushers,
        "InitCoinMountainPosList": mountain,
        "CompensationCoinsPosList": more,
    }
    types = [{"PushCoinType": name, "TemplateName": f"template_coin_{name.lower()}"} for name in COINS]
    data(
        "scenes/coinpusher",
        node(
            "coinpusher",
            node(
                "MainCamera",
                tag="MainCamera",
                position=[0, 3.55, 3.7],
                angles=[43, 180, 0],
                Camera={
                    "orthographic": False,
                    "fieldOfView": 44,
                    "far": 40,
                    "background": "#3f86dc",
                    "layers": ["Default", "Coin3D", "3DCoinPusher"],
                },
                WholeWidth={},
                PostProcessingEffect={"Mat": "materials/smooth.json", "enabled": False},  # see CoinPusherView
            ),
            node(
                "Game",
                block("Floor", FELT, [0, -0.5, middle], [2 * HALF, 1, deep]),
                block("Left", CABINET, [-HALF - 0.06, 0.25, -0.21], [0.12, 0.9, 1.82]),
                block("Right", CABINET, [HALF + 0.06, 0.25, -0.21], [0.12, 0.9, 1.82]),
                # So high that nobody sees the pusher's end behind it.
                block("Back", "#2f4fa8", [0, 0.83, BACK - 0.06], [2 * HALF, 1.14, 0.12]),
                *stripes,
                *valance,
                node(
                    "Sign",
                    position=[0, 0.66, BACK + 0.01],
                    scale=0.38,
                    Sprite=sprite("ui/sprite_ui_icon_coinpusher", 1),
                ),
                trim("Edge", "#ffc93a", [0, -0.03, FRONT + 0.02], [2 * HALF, 0.07, 0.05]),
                trim("LeftRail", GOLD, [-HALF - 0.06, 0.72, -0.21], [0.14, 0.05, 1.84]),
                trim("RightRail", GOLD, [HALF + 0.06, 0.72, -0.21], [0.14, 0.05, 1.84]),
                trim("Front", CABINET, [0, -0.52, FRONT + 0.01], [2 * HALF - 0.12, 0.8, 0.02]),
                node("Lamps", *lamps, **playing("lamps")),
                node(
                    "Plate",
                    position=[0, -0.53, FRONT + 0.03],
                    Sprite=sprite("coinpusher/sprite_coinpusher_plate", 1),
                ),
                node("Won", *won),
                node("SideWalls", side_wall(-1), side_wall(1)),
                *floating,
                trim("Tray", "#7c2323", [0, -1.02, FRONT + 0.15], [2 * HALF + 0.1, 0.06, 0.3]),
                trim("TrayEdge", "#ffc93a", [0, -1, FRONT + 0.34], [2 * HALF + 0.1, 0.08, 0.09]),
                trim("Base", "#b83431", [0, -2.55, FRONT + 0.15], [2 * HALF + 0.1, 3, 0.3]),  # seen on tall screens
                *boards,
                # Higher than it looks, and down through the pusher, so that nothing is squeezed out below it.
                node("BackGuard", position=[0, 1.45, BACK - 0.06], Collider={"size": [2 * HALF, 2.9, 0.12]}),
                pusher,
                node("Coins"),
                volume("Collector", "collect", [0, -1.2, 2.3], [2.1, 1, 2.6]),
                volume("LostLeft", "remove", [-2.05, -1.2, 0.5], [2, 1, 6]),
                volume("LostRight", "remove", [2.05, -1.2, 0.5], [2, 1, 6]),
                volume("Below", "remove", [0, -4, 0], [40, 2, 40]),
                volume("Landing", "landing", [0, 0.2, 0], [2 * HALF, 0.4, 3]),
                volume("Layer", "setLayer", [0, 0.2, 0], [2 * HALF, 0.4, 3]),
                volume("Tap", None, [0, 0.6, 0], [6, 0.05, 8], "CoinPusherTapCollider"),
                PhysicsWorld={"manual": True, "parts": 1},
                CoinPusherManager=manager,
                CoinSpawnManager={"CoinTemplates": types, "CoinSpawnParent": "Game/Coins"},
            ),
        ),
    )


def plate():
    """In front, below the lamps: what falls down here is won."""
    arrows = [
        body(polygon((x - 17, y), (x, y + 13), (x + 17, y), (x + 17, y + 14), (x, y + 27), (x - 17, y + 14)), GOLD, 4)
        for x in (60, 110, 230, 280)
        for y in (16, 38)
    ]
    picture(
        "coinpusher/sprite_coinpusher_plate",
        body(box(6, 6, 328, 70, 26), "#8e2b2b", 5),
        *arrows,
        body(star(170, 43, 34, 16), SHINE, 5),
        size=(340, 82),
        units=200,
    )


def film():
    """What the film about the game is made of, see tools/films.py: the stall from in front, its pusher, a coin."""

    def lying(x, y, size=1.0):
        """A coin as the camera sees it, 80 wide."""
        at = lambda part, up=0: circle(0, up, 37 * part, 25 * part)
        line = dark(GOLD, 0.55)
        rings = ((1, line), (0.94, light(GOLD, 0.3)), (0.77, dark(GOLD, 0.3)), (0.71, GOLD))
        stars = flat(star(0, 0, 22, 11), dark(GOLD, 0.35)) + flat(star(0, 0, 17, 8), COINS["CoinNormal"][2])
        return group(
            flat(at(1, 8), line) + flat(at(0.96, 6), dark(GOLD, 0.22)),
            *(flat(at(part), color) for part, color in rings),
            group(stars, transform="scale(1 .68)"),
            transform=f"translate({x} {y}) scale({size})",
        )

    awning = "".join(body(box(30 * i, -8, 30, 60, 4), CREAM if i % 2 else CABINET, 3) for i in range(11))
    valance = "".join(body(box(30 * i + 2, 54, 26, 16, 2), CREAM if i % 2 else CABINET, 2) for i in range(11))
    lamps = "".join(flat(circle(45 + 40 * i, 244, 6, 4), "#8e2b2b" if i % 3 else "#ffe98f") for i in range(7))
    arrows = (
        body(polygon((x - 9, y), (x, y + 7), (x + 9, y), (x + 9, y + 7), (x, y + 14), (x - 9, y + 7)), GOLD, 2)
        for x in (85, 115, 215, 245)
        for y in (258, 269)
    )
    heap = ((x, 306 - 13 * row) for row in range(2) for x in range(45 + 20 * row, 300 - 20 * row, 40))
    walls = (polygon((side, 92), (inner, 66), (inner, 128), (side, 240)) for side, inner in ((0, 32), (330, 298)))
    rails = (polygon((side, 84), (inner, 60), (inner, 68), (side, 98)) for side, inner in ((0, 32), (330, 298)))
    picture(
        "coinpusher/sprite_coinpusher_stall",
        flat("M0 0H330V330H0Z", "#3f86dc"),
        body(box(32, 50, 266, 80, 0), "#2f4fa8", 3),
        body(polygon((32, 128), (298, 128), (330, 238), (0, 238)), FELT, 3),
        *(body(wall, CABINET, 3) for wall in walls),
        *(body(rail, GOLD, 3) for rail in rails),
        body(box(6, 234, 318, 90, 2), CABINET, 3),
        lamps,
        body(box(50, 252, 230, 36, 14), "#8e2b2b", 3),
        *arrows,
        body(star(165, 270, 17, 8), SHINE, 3),
        body(box(0, 230, 330, 8, 2), GOLD, 2),
        size=(330, 330),
    )
    picture(
        "coinpusher/sprite_coinpusher_front",  # coins come out behind the awning and fall behind those in the tray
        valance,
        awning,
        *(lying(x, y, 0.62) for x, y in heap),
        body(box(0, 321, 330, 12, 2), GOLD, 2),
        size=(330, 330),
    )
    picture(
        "coinpusher/sprite_coinpusher_pusher",
        body(polygon((7, 2), (263, 2), (268, 30), (2, 30)), "#7ba0f6", 3),
        body(box(2, 32, 266, 18, 0), "#5b82dc", 3),
        body(box(1, 26, 268, 8, 2), GOLD, 2),
        size=(270, 52),
    )
    picture("coinpusher/sprite_coinpusher_coin", lying(40, 28), size=(80, 62))


def make():
    film()
    plate()
    data("materials/solid", {"shader": "Custom/Solid"})
    data("materials/smooth", {"shader": "Custom/Smooth"})
    data("materials/box", {"shader": "Custom/Solid", "keywords": ["BOX"]})
    coin = (
        body(circle(64, 64, 46), "#ffc93a", 6)
        + flat(circle(64, 64, 33), "#ffe08a")
        + body(star(64, 66, 24, 11), "#ff9d2e", 0)
    )
    picture("ui/sprite_ui_icon_coinpusher", coin, gloss(46, 42, 12, 7))
    meshes()
    coins()
    scene()
