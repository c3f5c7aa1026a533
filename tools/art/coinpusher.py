"""The coin game: a shelf with a pusher, and the coins."""

import math

from output import data, node, picture, sprite, template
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
SOLID = "materials/solid.json"


class Mesh:
    def __init__(self):
        self.positions, self.normals, self.colors, self.triangles = [], [], [], []

    def face(self, points, normals, color):
        """A flat polygon, or one that is bent as its normals say."""
        first = len(self.positions)
        for point, normal in zip(points, normals):
            self.positions.append([round(value, 4) for value in point])
            self.normals.append([round(value, 4) for value in normal])
            self.colors.append(color)
        for i in range(1, len(points) - 1):
            self.triangles += [first, first + i, first + i + 1]

    def write(self, name):
        data(f"meshes/{name}", {"positions": self.positions, "normals": self.normals, "colors": self.colors, "triangles": self.triangles})


def rounds(radius, y, count=20):
    return [(radius * math.cos(2 * math.pi * i / count), y, radius * math.sin(2 * math.pi * i / count)) for i in range(count)]


def meshes():
    for name, (size, color, mark) in COINS.items():
        mesh = Mesh()
        radius, high = WIDE * size / 2, THICK / 2
        for side in (1, -1):
            up = [(0, side, 0)] * 20
            mesh.face(rounds(radius, side * high * 0.92), up, dark(color, 0.12))
            mesh.face(rounds(radius * 0.82, side * high), up, color)
            rays = star_points(radius * 0.55, radius * 0.26)
            middle = (0, side * high * 1.04, 0)
            for i in range(10):
                a, b = rays[i], rays[(i + 1) % 10]
                mesh.face([middle, (a[0], side * high * 1.04, a[1]), (b[0], side * high * 1.04, b[1])], [(0, side, 0)] * 3, mark)
        outer = rounds(1, 0)
        for i in range(20):
            a, b = outer[i], outer[(i + 1) % 20]
            points = [(a[0] * radius, high, a[2] * radius), (b[0] * radius, high, b[2] * radius), (b[0] * radius, -high, b[2] * radius), (a[0] * radius, -high, a[2] * radius)]
            mesh.face(points, [a, b, b, a], dark(color, 0.25 if i % 2 else 0.1))
        mesh.write(f"mesh_coin_{name.lower()}")
    box_mesh = Mesh()
    for axis in range(3):
        for side in (1, -1):
            normal = [0, 0, 0]
            normal[axis] = side
            corners = []
            for u, v in ((-0.5, -0.5), (0.5, -0.5), (0.5, 0.5), (-0.5, 0.5)):
                corner = [0, 0, 0]
                corner[axis], corner[(axis + 1) % 3], corner[(axis + 2) % 3] = side * 0.5, u, v
                corners.append(corner)
            box_mesh.face(corners, [normal] * 4, "#ffffff")
    box_mesh.write("mesh_box")


def star_points(outer, inner):
    return [((inner if i % 2 else outer) * math.cos(math.pi * i / 5), (inner if i % 2 else outer) * math.sin(math.pi * i / 5)) for i in range(10)]


def coins():
    for name, (size, _, _) in COINS.items():
        bomb = {}
        children = [node("look", Mesh={"mesh": f"meshes/mesh_coin_{name.lower()}.json", "material": SOLID})]
        if name == "Bomb":
            bomb = {"BombCoinComponent": {"explosionRadius": 0.9, "explosionForce": 90}}
        template(
            f"coinpusher/template_coin_{name.lower()}",
            *children,
            tag="CoinPusherCoin",
            layer="3DCoinPusher",
            Collider={"shape": "cylinder", "size": [WIDE * size, THICK, WIDE * size], "friction": 0.45},
            Body={"mass": size * size, "angularDrag": 0.2, "drag": 0.05},
            CoinDataComponent={"PushCoinType": name, "Rigidbody": ""},
            **bomb,
        )


def places():
    """Where coins lie at first, in the mountain, and where more are dropped."""
    normal = [[-0.75 + 0.3 * x + (0.15 if z % 2 else 0), THICK / 2 + 0.001 + THICK * 1.02 * y, -0.2 + 0.3 * z]
              for y in range(3) for z in range(5 - y) for x in range(6 - (z % 2))]
    mountain = [[-0.8 + 0.32 * x, THICK / 2 + 0.001 + THICK * 1.02 * y, -0.3 + 0.32 * z]
                for y in range(5) for z in range(y // 2, 5) for x in range(6) if abs(x - 2.5) <= 3 - y * 0.5]
    pushers = [[-0.45, THICK * 3.6, 0.1], [0.45, THICK * 3.6, 0.4]]
    more = [[-0.6 + 0.3 * (i % 5), 1.0 + 0.12 * (i // 5), -0.1 - 0.25 * (i % 3)] for i in range(15)]
    return normal, pushers, mountain, more


def scene():
    def block(name, color, position, size, **members):
        return node(name, position=position, scale=size, Collider={"friction": 0.35},
                    Mesh={"mesh": "meshes/mesh_box.json", "material": SOLID, "color": color}, **members)

    def trim(name, color, position, size):
        """Only to be looked at."""
        return node(name, position=position, scale=size, Mesh={"mesh": "meshes/mesh_box.json", "material": SOLID, "color": color})

    def volume(name, does, position, size, layer="Default"):
        return node(name, position=position, layer=layer, Collider={"size": size, "trigger": True}, **({"CoinTrigger": {"does": does}} if does else {}))

    normal, pushers, mountain, more = places()
    deep, middle = FRONT - BACK + 1.2, (FRONT + BACK - 1.2) / 2
    long = 2.4  # it reaches behind the back wall wherever it stands, so that no coin falls behind it
    rest = BACK + 0.2 - long / 2

    def way(distance, duration):
        return {"StartPos": [0, 0, rest], "EndPos": [0, 0, rest + distance], "SpeedCurve": [[0, 0, 0], [1, 1, 0]], "Duration": duration}

    pusher = block("Pusher", "#7b5cf0", [0, 0.13, rest], [1.86, 0.24, long], Body={"kinematic": True, "useGravity": False},
                   PusherSync={"MovePosList": [way(0.5, 3.2), way(0.9, 3.2), way(2, 4.5)]})
    manager = {
        "MainCamera": "MainCamera", "PusherSync": "Game/Pusher", "SpawnAreaMin": [-0.75, 1.0, -0.85], "SpawnAreaMax": [0.75, 1.0, -0.4],
        "InitNormalCoinsPosList": normal, "InitPusherCoinsPosList": pushers, "InitCoinMountainPosList": mountain, "CompensationCoinsPosList": more,
    }
    types = [{"PushCoinType": name, "TemplateName": f"template_coin_{name.lower()}"} for name in COINS]
    wall = "#5b3fb8"
    data("scenes/coinpusher", node(
        "coinpusher",
        node("MainCamera", tag="MainCamera", position=[0, 3.55, 3.7], angles=[43, 180, 0],
             Camera={"orthographic": False, "fieldOfView": 44, "far": 40, "background": "#38256f",
                     "layers": ["Default", "Coin3D", "3DCoinPusher"]}),
        node(
            "Game",
            block("Floor", "#8f7bf0", [0, -0.5, middle], [2 * HALF, 1, deep]),
            block("Left", wall, [-HALF - 0.06, 0.25, -0.21], [0.12, 0.9, 1.82]),
            block("Right", wall, [HALF + 0.06, 0.25, -0.21], [0.12, 0.9, 1.82]),
            # So high that nobody sees the pusher's end behind it.
            block("Back", "#4a3399", [0, 0.83, BACK - 0.06], [2 * HALF, 1.14, 0.12]),
            node("Sign", position=[0, 1.02, BACK + 0.01], scale=0.5, Sprite=sprite("ui/sprite_ui_icon_coinpusher")),
            trim("Edge", "#ffc93a", [0, -0.03, FRONT + 0.02], [2 * HALF, 0.07, 0.05]),
            trim("LeftRail", "#8f6ff0", [-HALF - 0.06, 0.72, -0.21], [0.14, 0.05, 1.84]),
            trim("RightRail", "#8f6ff0", [HALF + 0.06, 0.72, -0.21], [0.14, 0.05, 1.84]),
            trim("Front", wall, [0, -0.52, FRONT + 0.01], [2 * HALF - 0.12, 0.8, 0.02]),
            *(trim(f"Light{i}", "#ffe58a", [0.26 * (i - 3), -0.26, FRONT + 0.03], [0.09, 0.09, 0.02]) for i in range(7)),
            trim("Tray", "#2a1b57", [0, -1.02, FRONT + 0.15], [2 * HALF + 0.1, 0.06, 0.3]),
            trim("TrayEdge", "#ffc93a", [0, -1, FRONT + 0.3], [2 * HALF + 0.1, 0.08, 0.05]),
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
    ))


def make():
    data("materials/solid", {"shader": "Custom/Solid"})
    coin = body(circle(64, 64, 46), "#ffc93a", 6) + flat(circle(64, 64, 33), "#ffe08a") + body(star(64, 66, 24, 11), "#ff9d2e", 0)
    picture("ui/sprite_ui_icon_coinpusher", coin, gloss(46, 42, 12, 7))
    meshes()
    coins()
    scene()
