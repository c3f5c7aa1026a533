"""Clouds that drift towards a whirl, and hang together around it."""

from kinds.parts import *

FILL, SHADE, RIM = "#d9e9f9", "#a9c8e4", "#86aed2"
EDGE = {"inset": 3, "bump": 10}


def cloud(hp):
    """What is drawn lies in the middle: the joints go over its edges."""
    heap = circle(45, 69, 13) + circle(64, 56, 20) + circle(84, 67, 14) + box(36, 62, 58, 20, 10)
    thick = dark(SHADE, 0.25) if hp >= 2 else SHADE
    swirl = "M55 66q0 -14 12 -14q10 0 10 9q0 8 -9 8q-6 0 -6 -5"
    return plate(FILL, RIM, **EDGE), moved(0, 6, flat(heap, thick)), flat(heap, WHITE), stroke(swirl, thick, 3 + 2 * hp)


KINDS = {"cloud": Kind(cloud, fills=True, debris="puff", hue="#dcebf7")}


def edges():
    """Between neighbours, by the sides where the cloud ends; u is the upper end."""
    address = "cells/sprite_elicell_cloudedge_"
    for upright, lying, top, bottom in (("v", "h", 1, 1), ("vu", "hl", 1, 0), ("vc", "hc", 0, 0), ("vd", "hr", 0, 1)):
        parts = joint(FILL, RIM, **EDGE, top=top, bottom=bottom)
        picture(address + upright, *parts, size=(64, 128))
        picture(address + lying, group(*parts, transform="matrix(0 1 1 0 0 0)"), size=(128, 64))


def make():
    whirl = "M60 64a14 14 0 0 1 28 0a28 28 0 0 1-56 0a38 38 0 0 1 76 0"
    piece(
        "cloud_center",
        plate(FILL, RIM, **EDGE),
        scaled(0.58, stroke(whirl, "#4f86b5", 19), stroke(whirl, WHITE, 8)),
        margin=7.86,
    )
    edges()
    template(
        "cells/template_elicell_cloud",
        node("shadow", Sprite=sprite()),
        node("skin1", Sprite=sprite()),
        node("skin2", Sprite=sprite("cells/sprite_elicell_cloud_center")),
        node("right", Sprite=sprite(order=321), position=[0.64, 0]),
        node("up", Sprite=sprite(order=322), position=[0, 0.64]),
    )
    effect("template_effecteli_cloudedge", smoke(WHITE, 8))
    effect("template_effecteli_cloudgrow", smoke(WHITE, 6), ring(WHITE, 2))
    effect("template_effecteli_cloudtrail", *mist(12, inWorld=True))
    for number in (1, 2, 3):
        effect(f"template_effecteli_cloudidle{number}", *mist(number + 1))
    center()


def center():
    """Turns, and thickens while the clouds mix."""
    turn = {"length": 4, "nodes": {"": {"angle": [[0, 0, 90], [4, 360, 90]]}}}
    animation("cloudcenter", {"turn": turn})

    def arrow(name, angle):
        return node(
            name,
            node("skin", angles=[0, 0, angle], Sprite={"picture": "pictures/effects/arc.svg", "color": "#ffffffcc"}),
            Skeleton=moves_by("cloudcenter", "turn"),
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
