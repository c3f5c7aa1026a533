"""A group of puffer fish, asleep in a block of ice."""

from kinds.parts import *
from outlines import outline, outlined

ICE, RIM = "#9fd8f2", "#3f7fae"


def spikes():
    return body(star(64, 66, 58, 44, 14), dark(YELLOW, 0.05), 4)


def trunk():
    return body(circle(64, 66, 46), YELLOW, 4) + flat(circle(64, 86, 32, 22), CREAM) + gloss(42, 42, 11, 6)


def fin(side):
    shape = body("M20 62L2 50Q6 66 2 82L20 74Z", ORANGE, 3)
    return group(shape, transform=f"translate(64 0) scale({side} 1) translate(-64 0)")


def lids():
    return stroke("M36 58q8 7 16 0M76 58q8 7 16 0", "#7a4a18", 4.5)


def cheeks():
    return flat(circle(34, 74, 9, 7) + circle(94, 74, 9, 7), RED, 0.6)


def mouth():
    return body(circle(64, 80, 8, 6), "#b3403a", 3)


def puffer(hp=1):
    return fin(1), fin(-1), spikes(), trunk(), eyes(64, 56, 20, 10), cheeks(), mouth()


def frost():
    """Between four grids."""
    arm = "M64 64V34M64 44L56 36M64 44L72 36"
    return flat("M0 0H128V128H0Z", ICE) + "".join(turned(60 * i, stroke(arm, WHITE, 5, 0.85)) for i in range(6))


KINDS = {"puffer": Kind(puffer, debris="bubble")}


def make():
    def level(i):
        """It grows with each, from asleep to red with anger."""
        return {
            "all": {"scale": (0.62, 0.74, 0.88, 1.02)[i - 1]},
            "all/spikes": {"scale": (0.7, 0.84, 0.94, 1)[i - 1]},
            "all/eyes": {"alpha": int(i > 1)},
            "all/lids": {"alpha": int(i == 1)},
            "all/cheeks": {"alpha": (0, 0, 0.6, 1)[i - 1]},
        }

    def breathes(i, length, depth):
        scale = level(i)["all"]["scale"]
        return {"all": {"scale": [[0, scale], [length / 2, scale * (1 + depth)], [length, scale]]}}

    def moves(part, way, *beats):
        return {f"all/{part}": {way: [list(beat) for beat in beats]}}

    paddles = moves("left", "angle", (0, 0), (0.15, 18), (0.3, 0), (0.45, 18), (0.6, 0)) | moves(
        "right", "angle", (0, 0), (0.15, -18), (0.3, 0), (0.45, -18), (0.6, 0)
    )
    blinks = {"all/eyes": BLINK | {"alpha": [[0, 1], [1, 1]]}}
    looks = {"all/eyes": {"x": [[0, 0], [0.2, -0.05], [0.6, -0.05], [0.8, 0.05], [1.2, 0]], "alpha": [[0, 1], [1, 1]]}}
    puffs = moves("mouth", "scale", (0, 1), (0.2, 1.5), (0.5, 0.7), (0.8, 1))
    idles = {
        "lv1_idle1": (1, 2, 0.05, {}),
        "lv2_idle1": (2, 1.2, 0.04, blinks),
        "lv2_idle2": (2, 1.2, 0.04, looks),
        "lv3_idle1": (3, 1, 0.04, blinks | puffs),
        "lv3_idle2": (3, 1.2, 0.03, looks),
        "lv3_idle3": (3, 0.9, 0.05, paddles),
        "lv4_idle1": (4, 0.6, 0.06, puffs),
        "lv4_idle2": (4, 0.6, 0.04, paddles),
        "lv4_idle3": (4, 0.5, 0.03, {"all/trunk": {"x": [[0, 0], [0.1, -0.02], [0.2, 0.02], [0.3, -0.02], [0.5, 0]]}}),
    }
    clips = {
        name: clip(length, level(i), moves=breathes(i, length, depth) | more)
        for name, (i, length, depth, more) in idles.items()
    }
    burst = {"scale": [[0, 1.02], [0.1, 0.9], [0.22, 1.45]], "alpha": [[0, 1], [0.2, 1], [0.22, 0]]}
    clips["die"] = clip(0.22, level(4), moves={"all": burst})
    animation("puffer", clips)
    name = "sprite_elicell_puffer_"
    template(
        "cells/template_elicell_puffer",
        node("outline", *outlined("cells/sprite_elicell_puffer", -1)),
        node(
            "skeletal",
            node(
                "all",
                part("left", name + "left", fin(1), at=(20, 68)),
                part("right", name + "right", fin(-1), at=(108, 68)),
                part("spikes", name + "spikes", spikes(), at=(64, 66), order=1),
                part("trunk", name + "trunk", trunk(), at=(64, 66), order=2),
                part("eyes", name + "eyes", eyes(64, 56, 20, 10), at=(64, 56), order=3),
                part("lids", name + "lids", lids(), at=(64, 58), order=3),
                part("cheeks", name + "cheeks", cheeks(), order=3),
                part("mouth", name + "mouth", mouth(), at=(64, 80), order=4),
            ),
            Skeleton=moves_by("puffer"),
        ),
    )
    picture("cells/sprite_elicell_puffer", frost(), pivot="0 0")
    outline(
        ("cells/sprite_elicell_puffer_", ""),
        -6,
        (RIM, WHITE),
        (10, 5),
        ICE,
        22,
        stroke("M82 106L106 82M98 110L110 98", WHITE, 5, 0.7),
    )
    breaking("pufferdestroy", YELLOW, "bubble")
    breaking("puffer1destroy", SKY, "splint")
    breaking("puffer5destroy", SKY, "splint", startSpeed=[1, 2])
