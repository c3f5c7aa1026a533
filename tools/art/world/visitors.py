"""Who walks about in the home world: round figures of parts that hang on each other, and the clips that move them."""

import json
import pathlib

from meshes import ball, mesh
from output import animation, data, moves_by, node, picture, sprite, template
from style import *
from windows.parts import image, place

TABLE = pathlib.Path(__file__).parents[3] / "assets/GameData/Scheme/Json/Vistor.json"
SKIN, DARKSKIN = "#ffd3ae", "#b87a4e"


def figure(name, *parts):
    mesh(f"world/figures/{name}", *parts)


def limb(length, radius, color, end):
    """It hangs down; the hand or foot is at its end."""
    return (
        ball((0, -length / 2, 0), (radius, length / 2 + radius, radius), color),
        ball((0, -length, 0), (radius * 1.35, radius * 1.2, radius * 1.35), end),
    )


def face(skin):
    """It looks up to the player, who sees everybody from above."""
    eyes = [ball((x, 0.058, 0.126), (0.034, 0.046, 0.024), INK, 6, 12) for x in (-0.062, 0.062)]
    cheeks = [ball((x, 0.005, 0.124), (0.04, 0.026, 0.016), mix(skin, RED, 0.4), 6, 12) for x in (-0.1, 0.1)]
    return [ball((0, 0, 0), (0.175, 0.165, 0.165), skin, 14, 24), *eyes, *cheeks]


def hair(color, long=0.0):
    back = [ball((0, -0.04 - long / 2, -0.07), (0.15, 0.13 + long, 0.115), color)] if long else []
    return [ball((0, 0.04, -0.065), (0.182, 0.155, 0.145), color, 12, 20), *back]


VISITORS = {  # skin, clothes, trousers, shoes, what is on the head
    "girl": (
        SKIN,
        PINK,
        PURPLE,
        RED,
        hair("#8a4a22", 0.08) + [ball((x, 0.1, -0.06), (0.06, 0.06, 0.06), "#8a4a22") for x in (-0.17, 0.17)],
    ),
    "boy": (
        DARKSKIN,
        BLUE,
        "#c9a060",
        CREAM,
        hair("#33241c")
        + [ball((0, 0.11, -0.07), (0.165, 0.1, 0.14), RED, 10, 20), ball((0, 0.07, -0.21), (0.1, 0.02, 0.07), RED)],
    ),
    "granny": (SKIN, TEAL, "#7a6a9a", WOOD, hair("#e6e2ee") + [ball((0, 0.18, -0.11), (0.08, 0.07, 0.08), "#e6e2ee")]),
    "sailor": (
        "#f0b88a",
        WHITE,
        BLUE,
        NIGHT,
        hair("#d9822b")
        + [
            ball((0, 0.17, -0.07), (0.155, 0.06, 0.14), WHITE, 10, 20),
            ball((0, 0.125, -0.06), (0.172, 0.036, 0.14), BLUE, 8, 20),
        ],
    ),
    "robot": (
        "#c3cede",
        ORANGE,
        IRON,
        IRON,
        [ball((0, 0.2, -0.05), (0.015, 0.07, 0.015), IRON), ball((0, 0.28, -0.05), (0.035, 0.035, 0.035), YELLOW)],
    ),
}
SIZE = 0.92


SHADOW = node(
    "Shadow",
    layer="3D",
    position=[0, 0.01, 0],
    angles=[90, 0, 0],
    scale=0.5,
    Sprite=sprite("world/sprite_world_shadow", -5),
)


def part(name, figure, *children, **members):
    look = {"mesh": f"world/figures/{figure}.json", "material": "world/figure.json"}
    return node(name, *children, layer="3D", Mesh=look, **members)


def bubble():
    """What somebody thinks, above the head."""
    picture(
        "world/sprite_world_bubble",
        body(box(8, 6, 96, 84, 38) + "M70 84L56 108L44 84Z", WHITE, 4),
        size=(112, 116),
        pivot="0.5 0",
    )
    pop = {"scale": [[0, 0], [0.18, 1.15], [0.28, 1], [1, 1], [1.15, 0]]}
    animation("bubble", {"Pop": {"length": 1.2, "nodes": {"": pop}}})
    cloud = image(
        "Img_Bubble",
        "world/sprite_world_bubble",
        image("Img_Icon", "items/sprite_item_heart", size=(62, 62), y=10, layer="UI"),
        size=(104, 108),
        y=-64,
        layer="UI",
        Skeleton=moves_by("bubble", "Pop", loop=False),
    )
    template(
        "world/template_ui_visitorbubble",
        place("Tra_Zoom", cloud, layer="UI", UIStateListener={}),
        layer="UI",
        rect={},
        UISceneObjectPosUpdater={
            "sceneObjectPosUpdaterType": "VisitorBubble",
            "visitorChildNodeStateListeners": ["Tra_Zoom"],
        },
    )


def make():
    bubble()
    data("GameData/Config/Build/ORCAConfig", {"Map": [f"template_visitor_{name}" for name in VISITORS]})
    figure("capsule", ball((0, 0, 0), (0.5, 1, 0.5), ORANGE))  # where developers mark a place
    for name, (skin, shirt, trousers, shoes, top) in VISITORS.items():
        figure(f"{name}_head", *face(skin), *top)
        figure(
            f"{name}_body",
            ball((0, 0.09, 0), (0.115, 0.15, 0.095), shirt, 8, 14),
            ball((0, -0.01, 0), (0.1, 0.07, 0.088), trousers),
        )
        figure(f"{name}_arm", *limb(0.15, 0.034, shirt, skin))
        figure(f"{name}_leg", *limb(0.17, 0.044, trousers, shoes))
        # Arms and legs swing about their own z axis, which points sideways.
        arms = [
            part(side, f"{name}_arm", position=[x, 0.17, 0], angles=[0, 90, 0])
            for side, x in (("ArmL", -0.125), ("ArmR", 0.125))
        ]
        legs = [
            part(side, f"{name}_leg", position=[x, 0.2, 0], angles=[0, 90, 0])
            for side, x in (("LegL", -0.055), ("LegR", 0.055))
        ]
        body = part(
            "Body", f"{name}_body", part("Head", f"{name}_head", position=[0, 0.35, 0]), *arms, position=[0, 0.22, 0]
        )
        places = ["Root/Body/Head", "Root", "Root/LegR", "Root/LegL", "Root/Body/ArmL", "Root/Body/ArmR"]
        template(
            f"world/template_visitor_{name}",
            SHADOW,
            node("Root", body, *legs, scale=SIZE, Animator={"states": f"animators/visitor_{name}.json"}),
            tag="Player",
            layer="3D",
            Collider={"size": [0.5, 1.8, 0.5]},
            PathAgent={},
            EntityView={
                "mRendererList": [place for place in places if place != "Root"] + ["Root/Body"],
                "mSkeletonList": places,
            },
        )
        template(  # the same, moved by the graphics device
            f"world/template_visitor_{name}_gpu",
            SHADOW,
            node("Root", layer="3D", scale=SIZE, GPUAnimationComponent={"source": f"template_visitor_{name}"}),
            tag="Player",
            layer="3D",
            Collider={"size": [0.5, 1.8, 0.5]},
            PathAgent={},
            EntityView={"mRendererList": ["Root"]},
        )
    swing = lambda reach, seconds: [[0, 0], [seconds / 4, reach], [seconds * 3 / 4, -reach], [seconds, 0]]
    walk = {
        "LegL": {"angle": swing(34, 0.6)},
        "LegR": {"angle": swing(-34, 0.6)},
        "Body/ArmL": {"angle": swing(-30, 0.6)},
        "Body/ArmR": {"angle": swing(30, 0.6)},
        "Body": {"y": [[0, 0], [0.15, 0.02], [0.3, 0], [0.45, 0.02], [0.6, 0]]},
    }
    idle = {
        "Body": {"scaleY": [[0, 1], [0.8, 1.025], [1.6, 1]]},
        "Body/Head": {"angle": [[0, -3], [0.8, 3], [1.6, -3]]},
    }
    greet = {
        "Body/ArmR": {"angle": [[0, 0], [0.25, 165], [0.5, 135], [0.75, 165], [1, 135], [1.25, 165], [1.6, 0]]},
        "Body/Head": {"angle": [[0, 0], [0.4, 8], [1.2, 8], [1.6, 0]]},
    }
    arms_up = [[0, 0], [0.2, 170], [1.3, 170], [1.5, 0]]
    celebrate = {
        "": {"y": [[0, 0], [0.25, 0.16], [0.5, 0], [0.75, 0.16], [1, 0], [1.25, 0.1], [1.5, 0]]},
        "Body/ArmL": {"angle": arms_up},
        "Body/ArmR": {"angle": arms_up},
    }
    seated = {
        "": [-0.07, "y"],
        "LegL": [-82, "angle"],
        "LegR": [-82, "angle"],
        "Body/ArmL": [-38, "angle"],
        "Body/ArmR": [-38, "angle"],
    }
    sit_down = {path: {curve: [[0, 0], [0.35, value]]} for path, (value, curve) in seated.items()}
    sit = {path: {curve: [[0, value], [2, value]]} for path, (value, curve) in seated.items()}
    sit["Body/Head"] = {"angle": [[0, 0], [0.5, 7], [1.5, -7], [2, 0]]}
    sit["Body/ArmR"] = {"angle": [[0, -38], [0.5, -38], [0.8, -105], [1.2, -105], [1.5, -38], [2, -38]]}  # drinks
    clips = {
        "SitDown": (0.35, sit_down),
        "SitIdleLoop": (2, sit),
        "Walk": (0.6, walk),
        "Idle": (1.6, idle),
        "Greet": (1.6, greet),
        "Celebrate": (1.5, celebrate),
    }
    states = {name: {"clip": name, "loop": name in ("Walk", "Idle", "SitIdleLoop")} for name in clips}
    for visitor in json.loads(TABLE.read_text())["VistorList"]:
        name, pace = visitor["Name"], 0.87 * SIZE / visitor["Speed"]  # steps fit the speed, so that feet do not slide
        steps = {
            path: {curve: [[time * pace, value] for time, value in keys] for curve, keys in node.items()}
            for path, node in walk.items()
        }
        own = {
            clip: {"length": seconds, "nodes": nodes}
            for clip, (seconds, nodes) in (clips | {"Walk": (0.6 * pace, steps)}).items()
        }
        animation(f"visitor_{name}", own)
        data(f"animators/visitor_{name}", moves_by(f"visitor_{name}", start="Idle", states=states))
    template(
        "world/template_visitor_boat",
        node("Root", node("Picture", layer="3D", angles=[45, 0, 0], scale=0.95, Sprite=sprite("ui/sprite_scene_boat"))),
        EntityView={},
    )
