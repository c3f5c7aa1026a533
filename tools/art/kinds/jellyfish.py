"""A tank of small jellyfish, all in the colour that they wait for."""

from kinds.parts import *
from pieces import COLORS

SIZE = (384, 384)
FLOOR = 350
SURFACE = [0, 186, 172, 130, 116, 108, 86]  # of the water, by how many are in it
SKINS = {"red": 1, "yellow": 2, "blue": 3, "green": 4, "purple": 5}
GLASS = "M24 40V350H360V40Z"


def bell(color):
    return (
        body("M10 68C4 4 124 4 118 68Q106 82 92 70Q78 84 64 71Q50 84 36 70Q22 82 10 68Z", color, 5),
        flat("M17 62Q40 76 64 65Q88 76 111 62L108 70Q98 76 92 70Q78 84 64 71Q50 84 36 70Q26 76 19 69Z", WHITE, 0.25),
        gloss(38, 30, 15, 8, -35),
        eyes(64, 50, 20, 9),
        flat(circle(30, 60, 6, 4) + circle(98, 60, 6, 4), PINK, 0.7),
        smile(64, 58, 14, 7),
    )


def arms(color):
    ways = "".join(f"M{28 + 18 * i} 60q{10 if i % 2 else -10} 16 0 30t0 {20 if i % 2 else 28}" for i in range(5))
    return stroke(ways, dark(color, 0.5), 15), stroke(ways, light(color, 0.3), 8)


def jellyfish(color=PURPLE):
    return *arms(color), *bell(color)


def inside():
    sand = "M24 308Q110 286 192 308T360 302V350H24Z"
    weed = "M64 326q-16 -34 2 -60t-4 -56M86 330q14 -28 0 -50M316 326q18 -30 0 -58t6 -44M298 330q-14 -20 -2 -42"
    return (
        stroke(GLASS, dark("#4a78b8", 0.5), 16),
        flat(GLASS, "#3f5f9e"),
        flat("M24 40H360V160Q192 210 24 150Z", "#5b7fc0", 0.7),
        stroke(weed, dark(GREEN, 0.35), 15),
        stroke(weed, GREEN, 8),
        flat(sand, dark(SAND, 0.15)),
        flat(circle(128, 336, 8, 5) + circle(250, 334, 10, 6) + circle(208, 342, 6, 4), light(SAND)),
    )


def water():
    """Full."""
    top = SURFACE[6]
    return (
        flat(f"M24 {top}H360V350H24Z", "#58c8f2", 0.5),
        flat(f"M24 {top}H360V{top + 60}Q192 {top + 100} 24 {top + 60}Z", "#c4f2ff", 0.22),
    )


def surface():
    waves = "M0 14" + "q21 -12 42 0t42 0" * 4
    return flat(waves + "V26H0Z", "#c4f2ff", 0.55), stroke(waves, WHITE, 5, 0.9)


def frame(color):
    """What holds the glass."""
    return (
        body(box(10, 10, 364, 34, 17), color, 6),
        gloss(62, 22, 34, 5, 0),
        body(box(10, 326, 364, 48, 20), color, 6),
        gloss(56, 340, 28, 5, 0),
        stroke("M22 50V322M362 50V322", dark(color, 0.5), 17),
        stroke("M22 50V322M362 50V322", color, 8),
    )


def shine():
    return flat("M48 60H84L56 250H44ZM98 60H110L80 250H72Z", WHITE, 0.25), flat(
        "M338 190V290Q338 306 326 312V190Z", WHITE, 0.18
    )


def sign():
    return body(circle(64, 64, 52), CREAM, 6), stroke(circle(64, 64, 42), SAND, 4)


KINDS = {"jellyfish": Kind(lambda hp: jellyfish(), grids=(3, 3), goal=jellyfish, debris="bubble", hue=SKY)}


def swimming():
    """Clips of one of them."""
    beat = {  # the arms follow the bell
        "bell": {"scaleX": [[0, 1], [0.3, 1.08], [0.6, 1]], "scaleY": [[0, 1], [0.3, 0.92], [0.6, 1]]},
        "arms": {"scaleY": [[0, 1], [0.3, 0.8], [0.6, 1]], "scaleX": [[0, 1], [0.3, 1.1], [0.6, 1]]},
    }
    clips = {}
    for i in range(1, 7):  # each swims in its own way
        lean, rise, time = (4 + 2 * (i % 3)) * (-1) ** i, 0.03 + 0.015 * (i % 4), 1.4 + 0.25 * i
        clips[f"idle{i}"] = clip(
            time,
            {},
            moves={
                "": {"y": [[0, 0], [time / 2, rise], [time, 0]], "angle": [[0, 0], [time / 2, lean], [time, 0]]},
                "arms": {"angle": [[0, 0], [time / 4, lean], [time * 3 / 4, -lean], [time, 0]]},
                "bell": {
                    "scaleX": [[0, 1], [time / 2, 1.05], [time, 1]],
                    "scaleY": [[0, 1], [time / 2, 0.96], [time, 1]],
                },
            },
        )
    clips["hit"] = clip(
        0.5,
        {},
        moves=HOP | {"arms": {"scaleY": [[0, 1], [0.1, 0.6], [0.25, 1.2], [0.5, 1]]}},
    )
    clips["collect_up"] = clip(0.6, {"arms": {"scaleY": 1.2}, "": {"scaleX": 0.92, "scaleY": 1.08}}, moves=beat)
    clips["collect_down"] = clip(
        0.3, {}, {"arms": {"scaleY": 0.7}}, moves={"bell": {"scaleY": [[0, 1], [0.15, 0.85], [0.3, 0.95]]}}
    )
    clips["collect_flyidle"] = clip(0.6, {}, moves=beat)
    return clips


def make():
    name = "sprite_elicell_jellyfish"
    fish_skins, front_skins = {}, {}
    for skin, color in SKINS.items():
        hue, _ = COLORS[color]
        picture(f"cells/{name}_bell{color}", *bell(hue), pivot="0.5 0.5")
        picture(f"cells/{name}_arms{color}", *arms(hue), pivot=f"0.5 {1 - 62 / 128}")
        picture(f"cells/{name}_frame{color}", *frame(hue), size=SIZE)
        fish_skins[skin] = {part: f"pictures/cells/{name}_{part}{color}.svg" for part in ("arms", "bell")}
        front_skins[skin] = {
            "frame": f"pictures/cells/{name}_frame{color}.svg",
            "sign/piece": f"pictures/cells/sprite_elicell_normal{color}.svg",
        }
    animation(
        "jellyfishsmall",
        swimming(),
        skins=fish_skins,
    )

    def level(count):
        top = SURFACE[max(count, 1)]
        return {
            "water": {"scaleY": (FLOOR - top) / (FLOOR - SURFACE[6])},
            "surface": {"y": -(top - SURFACE[6]) / 100},
        }

    def tank():
        """Clips of the water in it."""
        clips = {}
        for count in range(1, 7):
            clips[f"lv{count}"] = clip(2, level(count), moves={"surface": {"x": [[0, 0], [1, 0.06], [2, 0]]}})
        for count in range(2, 7):
            clips[f"lv{count}_to_lv{count - 1}"] = clip(
                0.5,
                level(count),
                level(count - 1),
                moves={"surface": {"angle": [[0, 0], [0.12, 3], [0.28, -2], [0.4, 1], [0.5, 0]]}},
            )
        return clips

    # What lies before them and behind them takes the same clips and skins.
    animation(
        "jellyfish",
        tank(),
        skins=front_skins,
    )
    wave = [0, (192 - SURFACE[6]) / 100]
    shared = dict(size=SIZE, margin=0)
    back = node(
        "b",
        part("inside", f"{name}_inside", *inside(), at=(192, 192), order=10, **shared),
        part("water", f"{name}_water", *water(), at=(192, FLOOR), order=11, **shared),
        scale=0.8906,
        Skeleton=moves_by("jellyfish"),
    )
    picture(f"cells/{name}_surface", *surface(), size=(336, 26))
    small = [
        node(
            f"m{i}",
            node("shadow", Sprite=sprite()),
            node(
                "skeletal",
                node("arms", Sprite=sprite(f"cells/{name}_arms1", 12), position=[0, 0.02]),
                node("bell", Sprite=sprite(f"cells/{name}_bell1", 13)),
                Skeleton=moves_by("jellyfishsmall"),
                scale=0.84,
            ),
        )
        for i in range(1, 7)
    ]
    front = node(
        "f",
        node("surface", Sprite=sprite(f"cells/{name}_surface", 14), position=wave),
        part("shine", f"{name}_shine", *shine(), at=(192, 192), order=15, **shared),
        node("frame", Sprite=sprite(f"cells/{name}_frame1", 16)),
        node(
            "sign",
            node("piece", Sprite=sprite("cells/sprite_elicell_normal1", 18), scale=0.6),
            Sprite=sprite(f"cells/{name}_sign", 17),
            position=[0, -1.5],
            scale=0.62,
        ),
        scale=0.8906,
        Skeleton=moves_by("jellyfish"),
    )
    picture(f"cells/{name}_sign", *sign())
    template("cells/template_elicell_jellyfish", node("root", back, *small, front))

    effect("template_effectui_jellyfishtrail", *trail("#d9b8ff"))
    effect(
        "template_effectli_jellyfishwatersplash",
        ring("#c4f2ff", 1.6),
        particles(
            "drop",
            12,
            **{"from": "cone"},
            spread=50,
            radius=0.3,
            startSpeed=[2, 5],
            gravity=[0, -10, 0],
            lifetime=0.7,
            startSize=[0.15, 0.35],
            startColor=SKY,
        ),
    )
    effect(
        "template_effecteli_jellyfishdestroy",
        flash("#c4f2ff", 5, 0.3),
        shards("#d8f2ff", 14, "splint", 1.8),
        particles(
            "drop",
            26,
            radius=1,
            startSpeed=[2, 6],
            gravity=[0, -12, 0],
            lifetime=0.8,
            startSize=[0.2, 0.5],
            startColor=SKY,
        ),
        smoke("#d8f2ff", 6, 2),
    )
