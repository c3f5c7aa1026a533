"""Who lives on the lands and only idles: animals of rigid parts. All share one machine of states, whose clips are
placeholders; each has clips of its own."""

from output import animation, data, moves_by, node, sprite, template
from style import *
from world.buildings import KINDS
from world.visitors import ball, figure, part

EYE, NOSE = "#2d2540", "#e8788a"


def eyes(x, y, z, size=0.014):
    return [ball((side * x, y, z), (size, size * 1.4, size * 0.7), EYE, 5, 8) for side in (-1, 1)]


def cat(fur, belly):
    ears = [ball((side * 0.06, 0.085, -0.005), (0.032, 0.062, 0.02), fur, 5, 8) for side in (-1, 1)]
    return {
        "Body": [ball((0, 0.12, -0.02), (0.085, 0.125, 0.1), fur), ball((0, 0.1, 0.035), (0.055, 0.09, 0.06), belly)]
        + [ball((side * 0.04, 0.03, 0.075), (0.026, 0.03, 0.045), belly, 5, 8) for side in (-1, 1)],
        "Head": [
            ball((0, 0, 0), (0.092, 0.078, 0.078), fur),
            *ears,
            *eyes(0.035, 0.012, 0.072),
            ball((0, -0.015, 0.078), (0.012, 0.008, 0.008), NOSE, 5, 8),
        ],
        "Tail": [
            ball((0.09, 0, -0.02), (0.11, 0.02, 0.022), fur, 6, 8),
            ball((0.19, 0.012, 0.01), (0.036, 0.024, 0.024), belly, 6, 8),
        ],
    }


def dog(fur, belly):
    ears = [ball((side * 0.105, -0.015, -0.01), (0.026, 0.07, 0.04), belly, 6, 8) for side in (-1, 1)]
    return {
        "Body": [ball((0, 0.14, -0.02), (0.1, 0.145, 0.115), fur), ball((0, 0.13, 0.045), (0.06, 0.1, 0.06), WHITE)]
        + [ball((side * 0.05, 0.032, 0.085), (0.032, 0.032, 0.05), WHITE, 5, 8) for side in (-1, 1)],
        "Head": [
            ball((0, 0, 0), (0.1, 0.09, 0.09), fur),
            ball((0, -0.025, 0.075), (0.05, 0.042, 0.055), WHITE),
            *ears,
            *eyes(0.04, 0.025, 0.082),
            ball((0, -0.005, 0.128), (0.02, 0.015, 0.014), EYE, 5, 8),
        ],
        "Tail": [ball((0, 0.05, -0.04), (0.02, 0.07, 0.024), belly, 6, 8)],
    }


def gull():
    legs = [ball((side * 0.025, 0.03, 0), (0.007, 0.035, 0.007), ORANGE, 5, 6) for side in (-1, 1)]
    return {
        "Body": [
            ball((0, 0.11, -0.01), (0.06, 0.055, 0.1), WHITE),
            ball((0, 0.135, -0.05), (0.064, 0.04, 0.1), "#aab4c4"),
            *legs,
        ],
        "Head": [
            ball((0, 0, 0), (0.045, 0.045, 0.047), WHITE),
            *eyes(0.028, 0.01, 0.034, 0.008),
            ball((0, -0.008, 0.06), (0.012, 0.01, 0.032), ORANGE, 5, 8),
        ],
        "Tail": [ball((0, 0, -0.03), (0.03, 0.008, 0.05), "#7a8494", 5, 8)],
    }


SIT, STAND = ((0, 0.27, 0.05), (0, 0.04, -0.1)), ((0, 0.19, 0.07), (0, 0.13, -0.1))
PETS = {  # parts, and where head and tail are
    "cat": (cat("#e89a4a", "#fbe3c4"), SIT),
    "dog": (dog("#b8804a", "#7a4e2a"), ((0, 0.31, 0.06), (0, 0.08, -0.11))),
    "gull": (gull(), STAND),
}


def sway(reach, seconds, times=1):
    """To both sides and back."""
    step = seconds / (4 * times)
    keys = [[0, 0]]
    for i in range(times):
        keys += [[step * (4 * i + 1), reach], [step * (4 * i + 3), -reach]]
    return keys + [[seconds, 0]]


def nod(depth, seconds, times, rest=0):
    """There and back again."""
    step = seconds / (2 * times)
    return [[i * step, depth if i % 2 else rest] for i in range(2 * times + 1)]


# What stands for IdleLoop, IdleA and IdleB: seconds, and the curves of nodes.
CLIPS = {
    "cat": {
        "IdleLoop": (2.4, {"Body": {"scaleY": [[0, 1], [1.2, 1.03], [2.4, 1]]}, "Body/Tail": {"angle": sway(16, 2.4)}}),
        "IdleA": (2.2, {"Body/Head": {"y": nod(-0.05, 2.2, 4), "angle": [[0, 0], [0.3, 14], [1.9, 14], [2.2, 0]]}}),
        "IdleB": (
            1.8,
            {
                "Body": {"scaleY": [[0, 1], [0.5, 0.78], [1.2, 0.78], [1.8, 1]]},
                "Body/Tail": {"angle": sway(30, 1.8, 2)},
            },
        ),
    },
    "dog": {
        "IdleLoop": (
            1.6,
            {"Body": {"scaleY": [[0, 1], [0.8, 1.03], [1.6, 1]]}, "Body/Tail": {"angle": sway(18, 1.6, 2)}},
        ),
        "IdleA": (1.6, {"Body/Tail": {"angle": sway(42, 1.6, 5)}, "Body": {"y": nod(0.045, 1.6, 4)}}),
        "IdleB": (2, {"Body/Head": {"angle": [[0, 0], [0.25, 22], [0.9, 22], [1.15, -22], [1.75, -22], [2, 0]]}}),
    },
    "gull": {
        "IdleLoop": (2, {"Body/Head": {"angle": [[0, 0], [0.9, 0], [1, 10], [1.9, 10], [2, 0]]}}),
        "IdleA": (1.5, {"Body/Head": {"y": nod(-0.1, 1.5, 3), "z": nod(0.05, 1.5, 3)}}),
        "IdleB": (
            1.4,
            {
                "": {"y": [[0, 0], [0.3, 0.2], [0.7, 0.26], [1.1, 0.16], [1.4, 0]]},
                "Body": {"scaleX": nod(1.25, 1.4, 5, rest=1)},
            },
        ),
    },
}


CELL = 0.362  # from a cell's middle to its corners
AT_HOME = {"cafe": "cat", "library": "cat", "hotel": "dog", "flowers": "dog", "surf": "gull", "lighthouse": "gull"}


def ground(x, y, high=0):
    """A place before a building, in cells from its middle."""
    return [CELL * (x - y), high, CELL * (1 - x - y)]


def shadow(size):
    return node(
        "Shadow",
        layer="3D",
        position=[0, 0.01, 0],
        angles=[90, 0, 0],
        scale=size,
        Sprite=sprite("world/sprite_world_shadow", -5),
    )


def building_part(kind):
    """What can be used of a building: stools below its parasols. Somebody may live there."""
    stool = {"mesh": "world/figures/stool.json", "material": "world/figure.json"}
    seats = [(-1.3, 4.1), (4.1, -1.3)]
    pet = AT_HOME.get(kind)
    template(
        f"world/template_buildpart_{kind}",
        node(
            "Root",
            node(
                "SitNode",
                *(
                    node(f"Sit{i + 1}", shadow(0.42), layer="3D", position=ground(*seat), Mesh=stool)
                    for i, seat in enumerate(seats)
                ),
            ),
            node("DownVisitorNode", node("DownVisitorNode1")),
            node("TakeoutNode", node("Takeout1")),
            *(node(f"{unused}Node") for unused in ("Formula", "DineIn", "BuildVisitor", "Spending", "Emotion")),
            node("EffectNode", node("BuildEffectNode")),
            node("PartNode", Animator={"states": "animators/buildpart.json"}),
            *(
                [
                    {
                        "name": "Pet",
                        "template": f"templates/world/template_other_{pet}.json",
                        "position": ground(2.9, 4.4),
                        "angles": [0, 160, 0],
                    }
                ]
                if pet
                else []
            ),
        ),
        layer="3D",
        BuildPartView={},
    )


def make():
    figure(
        "stool",
        ball((0, 0.135, 0), (0.105, 0.028, 0.105), light(WOOD, 0.2), 6, 20),
        ball((0, 0.06, 0), (0.09, 0.085, 0.09), dark(WOOD, 0.1), 7, 20),
    )
    animation("buildpart", {"Idle": {"length": 1, "nodes": {"": {"y": [[0, 0], [1, 0]]}}}})
    data("animators/buildpart", moves_by("buildpart", start="Idle", states={"Idle": {"clip": "Idle", "loop": True}}))
    for kind in KINDS:
        building_part(kind)
    still = {"Body": {"y": [[0, 0], [1, 0]]}}
    animation("pet", {f"pet_{name}": {"length": 1, "nodes": still} for name in CLIPS["cat"]})
    for name, (parts, (head, tail)) in PETS.items():
        for piece, balls in parts.items():
            figure(f"{name}_{piece.lower()}", *balls)
        body = part(
            "Body",
            f"{name}_body",
            part("Head", f"{name}_head", position=list(head)),
            part("Tail", f"{name}_tail", position=list(tail)),
        )
        # Tails and heads swing about their own z axis.
        states = {state: {"clip": f"pet_{state}", "loop": state == "IdleLoop"} for state in CLIPS[name]}
        data(f"animators/{name}", moves_by("pet", start="IdleLoop", states=states))
        for state, (seconds, curves) in CLIPS[name].items():
            animation(f"pet_{name}_{state.lower()}", {state: {"length": seconds, "nodes": curves}})
        entries = [
            {
                "slotKey": f"pet_{state}",
                "statePath": f"Base/{state}",
                "extractedClipPath": f"pet_{name}_{state.lower()}",
                "clipName": state,
            }
            for state in CLIPS[name]
        ]
        data(f"animators/overrides_{name}", {"controllerName": name, "entries": entries})
        template(
            f"world/template_other_{name}",
            shadow(0.5),
            node("Root", body, scale=1.3, Animator={"states": f"animators/{name}.json"}),
            layer="3D",
            OtherView={
                "IdleLoop": "IdleLoop",
                "Idles": ["IdleA", "IdleB"],
                "IdlesAnimPlayCountLimit": [2, 1],
                "IdleSwtichTime": [3, 8],
            },
        )
    data(
        "animators/AnimatorOverrideManifestRegistry",
        {"manifests": [f"animators/overrides_{name}.json" for name in PETS]},
    )
