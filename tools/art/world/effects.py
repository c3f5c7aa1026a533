"""What is seen when something is built in the home world, or the clouds go. Like the buildings, effects face the
camera."""

import math

from effects import SHRINK, flash, particles, ring, smoke, sparks
from output import animation, course, data, moves_by, node, picture, sprite, template
from style import *

ABOVE_CLOUDS = 600
GAY = [[0, RED], [0.25, YELLOW], [0.5, GREEN], [0.75, BLUE], [1, PINK]]


def effect(name, *systems):
    """At once, in the plane of the screen."""
    parts = [
        node(
            f"part{i}",
            layer="3D",
            angles=[45, 0, 0],
            Particles=system | {"order": ABOVE_CLOUDS + i, "playOnWake": True},
        )
        for i, system in enumerate(systems)
    ]
    template(f"world/template_world_{name}", *parts, layer="3D")


def rising(look, rate, **fields):
    """Things that drift upwards for as long as the effect is there."""
    above = {"from": "box", "emitterScale": [6, 0.2, 0.1], "rate": rate, "loop": True, "duration": 1}
    return particles(look, 0, **above) | fields


WINGS = {"blue": (BLUE, "#bfe6ff"), "orange": (ORANGE, YELLOW), "pink": (PINK, WHITE), "white": ("#fdfdf4", "#f4e3a0")}
FLOWERS = [(-3, -4.5), (3.2, -3.8), (1.2, -9.6), (-5.5, -8.2), (6.1, -9.2), (-1.6, -13.4), (4.4, -14.5), (-6.4, -14.8)]


def butterflies():
    """A few over the flowers. They are pictures of one atlas, and drawn at once."""
    for name, (color, spot) in WINGS.items():
        wings = circle(20, 22, 15) + circle(44, 22, 15) + circle(23, 42, 11) + circle(41, 42, 11)
        picture(
            f"world/sprite_world_butterfly_{name}",
            body(wings, color, 3),
            flat(circle(18, 20, 6) + circle(46, 20, 6), spot),
            stroke("M32 12V50", "#4a3a4a", 5),
            size=(64, 60),
        )
    data(
        "world/LandLifeAtlas",
        {
            "pageSize": [256, 128],
            "padding": 2,
            "sprites": [f"pictures/world/sprite_world_butterfly_{name}.svg" for name in WINGS],
        },
    )
    seconds, beats = 9, 54
    # They fly eights.
    way = lambda reach, turns: course(lambda share: reach * math.sin(2 * math.pi * turns * share), seconds, 8 * turns)
    flap = [[i * seconds / (2 * beats), 0.35 if i % 2 else 1] for i in range(2 * beats + 1)]
    fly = {"Way": {"x": way(1.3, 1), "y": way(0.5, 2), "angle": way(14, 3)}, "Way/Wings": {"scaleX": flap}}
    animation("butterfly", {"Fly": {"length": seconds, "nodes": fly}})
    return [
        node(
            f"Butterfly{i}",
            node(
                "Way",
                node(
                    "Wings",
                    layer="3D",
                    TextureArrayQuadRendererBinder={
                        "atlas": "LandLifeAtlas",
                        "entryName": f"sprite_world_butterfly_{list(WINGS)[i % len(WINGS)]}",
                        "pixelsPerUnit": 170,
                        "order": 40,
                    },
                ),
            ),
            position=[x, 0.9, z],
            angles=[45, 0, 0],
            Skeleton=moves_by("butterfly", "Fly", speed=0.8 + 0.07 * (i % 5)),
        )
        for i, (x, z) in enumerate(FLOWERS)
    ]


def gulls():
    """Three that circle over the sea of the map."""
    wing = "M48 30Q36 2 4 10Q26 14 34 32Q44 40 48 34Z"
    bird = (
        body(wing + "M48 30Q60 2 92 10Q70 14 62 32Q52 40 48 34Z", WHITE, 3)
        + flat("M4 10Q12 6 20 9Q14 12 10 12ZM92 10Q84 6 76 9Q82 12 86 12Z", NIGHT)
        + flat("M45 33L48 42L51 33Z", ORANGE)
    )
    picture("world/sprite_world_gull", bird, size=(96, 48))
    seconds = 16
    way = {
        "x": course(lambda share: 4.2 * math.cos(2 * math.pi * share), seconds, 8),
        "y": course(lambda share: 2.4 * math.sin(2 * math.pi * share), seconds, 8),
    }
    flap = [[i * seconds / 36, 0.55 if i % 2 else 1] for i in range(37)]
    animation("gull", {"Fly": {"length": seconds, "nodes": {"Way": way, "Way/Wings": {"scaleY": flap}}}})
    template(
        "world/template_world_gulls",
        *(
            node(
                f"Gull{i}",
                node("Way", node("Wings", layer="3D", Sprite=sprite("world/sprite_world_gull", 90))),
                position=[x, 1, z],
                angles=[45, 0, 0],
                scale=size,
                Skeleton=moves_by("gull", "Fly", speed=speed),
            )
            for i, (x, z, size, speed) in enumerate([(0, 1, 0.9, 1), (1.5, -4, 0.75, 0.83), (-1, 6, 0.65, 1.2)])
        ),
    )


def make():
    gulls()
    picture("effects/confetti", body("M6 12Q32 0 58 12V40Q32 28 6 40Z", WHITE, 0), size=(64, 48))
    string = stroke("M48 112Q40 134 50 156", "#8a7a6a", 3)
    balloon = string + body(
        "M48 8C78 8 90 34 86 58C82 86 62 104 48 108C34 104 14 86 10 58C6 34 18 8 48 8Z", "#f4f4f8", 4
    )
    picture("effects/balloon", balloon, gloss(32, 38, 9, 15, 20), size=(96, 160))

    effect(
        "dust",
        smoke("#e8d2a8", 0, 3, rate=16, loop=True, duration=1, radius=1.6),
        sparks("#fff2c0", 0, 1, rate=8, loop=True, duration=1, radius=1.5),
    )
    confetti = particles(
        "confetti",
        46,
        radius=0.6,
        startSpeed=[3, 8],
        drag=1.4,
        lifetime=[1.2, 2.2],
        startSize=[0.2, 0.34],
        startAngle=[0, 360],
        spin=[-500, 500],
        gravity=[0, -4.5, 0],
        startColor=GAY,
        sizeOverLife=SHRINK,
    )
    effect("done", flash("#fff2b0", 7, 0.45), ring("#ffffff", 7, 0.5), sparks("#fff0a0", 26, 2.2), confetti)
    effect(
        "firework", flash("#ffffff", 3, 0.3), sparks(GAY, 46, 1.9, drag=1.6, gravity=[0, -1.6, 0], lifetime=[0.8, 1.4])
    )
    balloons = rising(
        "balloon", 2.5, startSpeed=[1.6, 2.6], lifetime=[4, 6], startSize=[0.8, 1.1], startColor=GAY, spin=[-6, 6]
    )
    effect("balloons", balloons)
    effect("sunbeam", flash("#fff6c8", 15, 1.4))
