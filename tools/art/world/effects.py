"""What is seen when something is built in the home world, or the clouds go. Like the buildings, effects face the camera."""

from effects import SHRINK, flash, particles, ring, smoke, sparks
from output import node, picture, template
from style import *

ABOVE_CLOUDS = 600
GAY = [[0, RED], [0.25, YELLOW], [0.5, GREEN], [0.75, BLUE], [1, PINK]]


def effect(name, *systems):
    """At once, in the plane of the screen."""
    parts = [
        node(f"part{i}", layer="3D", angles=[45, 0, 0], Particles=system | {"order": ABOVE_CLOUDS + i, "playOnWake": True})
        for i, system in enumerate(systems)
    ]
    template(f"world/template_world_{name}", *parts, layer="3D")


def rising(look, rate, **fields):
    """Things that drift upwards for as long as the effect is there."""
    above = {"from": "box", "emitterScale": [6, 0.2, 0.1], "rate": rate, "loop": True, "duration": 1}
    return particles(look, 0, **above) | fields


def make():
    picture("effects/confetti", body("M6 12Q32 0 58 12V40Q32 28 6 40Z", WHITE, 0), size=(64, 48))
    string = stroke("M48 112Q40 134 50 156", "#8a7a6a", 3)
    balloon = string + body("M48 8C78 8 90 34 86 58C82 86 62 104 48 108C34 104 14 86 10 58C6 34 18 8 48 8Z", "#f4f4f8", 4)
    picture("effects/balloon", balloon, gloss(32, 38, 9, 15, 20), size=(96, 160))

    effect("dust", smoke("#e8d2a8", 0, 3, rate=16, loop=True, duration=1, radius=1.6), sparks("#fff2c0", 0, 1, rate=8, loop=True, duration=1, radius=1.5))
    confetti = particles(
        "confetti", 46, radius=0.6, startSpeed=[3, 8], drag=1.4, lifetime=[1.2, 2.2], startSize=[0.2, 0.34], startAngle=[0, 360],
        spin=[-500, 500], gravity=[0, -4.5, 0], startColor=GAY, sizeOverLife=SHRINK,
    )
    effect("done", flash("#fff2b0", 7, 0.45), ring("#ffffff", 7, 0.5), sparks("#fff0a0", 26, 2.2), confetti)
    effect("firework", flash("#ffffff", 3, 0.3), sparks(GAY, 46, 1.9, drag=1.6, gravity=[0, -1.6, 0], lifetime=[0.8, 1.4]))
    balloons = rising("balloon", 2.5, startSpeed=[1.6, 2.6], lifetime=[4, 6], startSize=[0.8, 1.1], startColor=GAY, spin=[-6, 6])
    effect("balloons", balloons)
    effect("sunbeam", flash("#fff6c8", 15, 1.4))
