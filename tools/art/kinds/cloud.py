"""Clouds that grow and mix around a whirl."""

from kinds.parts import *


def overcast(color, face=False):
    def draw(hp):
        puffs = circle(36, 74, 28) + circle(62, 48, 32) + circle(94, 70, 28) + box(20, 70, 92, 34, 17)
        return (
            body(puffs, color if hp == 1 else dark(color, 0.12), 4),
            gloss(50, 34, 14, 7, -20, 0.9),
            eyes(64, 68, 14, 6) + smile(64, 80, 12, 5)
            if face
            else stroke("M40 84q12 10 24 0t24 0", dark(color, 0.18), 4),
        )

    return draw


KINDS = {
    "cloud": Kind(
        overcast("#e8f3fb"),
        inside=inhabitant("sprite_elicell_cloud_center", order=1, scale=0.6, place=[0, -0.06]),
        debris="puff",
    )
}


def make():
    whirl = "M60 64a14 14 0 0 1 28 0a28 28 0 0 1-56 0a38 38 0 0 1 76 0"
    picture("cells/sprite_elicell_cloud_center", stroke(whirl, "#4f86b5", 19), stroke(whirl, WHITE, 8))
    effect("template_effecteli_cloudedge", smoke(WHITE, 8))
    effect("template_effecteli_cloudgrow", smoke(WHITE, 6), ring(WHITE, 2))
    effect("template_effecteli_cloudtrail", *mist(12, inWorld=True))
    for number in (1, 2, 3):
        effect(f"template_effecteli_cloudidle{number}", *mist(number + 1))
    center()


def center():
    """Turns, and thickens while the clouds mix."""
    turn = {"length": 4, "nodes": {"": {"angle": [[0, 0, 90], [4, 360, 90]]}}}
    data("animations/cloudcenter", {"clips": {"turn": turn}})
    arrow = lambda name, angle: node(
        name,
        node("skin", angles=[0, 0, angle], Sprite={"picture": "pictures/effects/arc.svg", "color": "#ffffffcc"}),
        Skeleton={"clips": "animations/cloudcenter.json", "play": "turn"},
    )
    mist = particles(
        "puff", rate=6, radius=0.5, startSpeed=0.2, lifetime=1, startSize=[0.4, 0.8], startColor="#ffffff99"
    )
    template(
        "effects/template_effecteli_cloudcenter",
        node("par", Particles=mist),
        node("paradd", Particles=mist | {"material": "materials/additive.json"}),
        arrow("anim_up", 0),
        arrow("anim_down", 180),
        ParticleComps={"Particles": ["par"]},
    )
