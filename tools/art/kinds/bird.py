"""Chicks in four colours on their way to their basket. Some have sunglasses."""

from kinds.parts import *

HUES = (YELLOW, "#6cc3f2", "#f79ac0", "#9bd866")


def trunk(hue):
    return (
        stroke("M58 22Q56 10 64 8M68 22Q74 10 80 14", dark(hue, 0.4), 5),
        body(circle(64, 68, 46), hue),
        flat(circle(64, 84, 27, 24), light(hue, 0.6), 0.7),
        flat(circle(34, 74, 7) + circle(94, 74, 7), "#ff7d7d", 0.6),
    )


def wing(hue, side):
    """The left one, or its mirror image."""
    shape = body("M26 70C6 64 10 92 30 92Z", dark(hue, 0.08), 4)
    return group(shape, transform=f"translate(64 0) scale({side} 1) translate(-64 0)")


def feet():
    return body("M46 108L38 119M82 108L90 119", ORANGE, 2) + stroke("M46 108L40 118M82 108L88 118", ORANGE, 6)


def beak():
    return body(polygon((54, 68), (74, 68), (64, 82)), ORANGE, 3)


def glasses():
    frames = box(36, 26, 24, 17, 7) + box(68, 26, 24, 17, 7)
    return stroke("M58 32H70M36 32L26 28M92 32L102 28", NIGHT, 5) + body(frames, NIGHT, 3) + gloss(43, 31, 5, 2.5)


def chick(hp, skin=1):
    hue = HUES[skin - 1]
    return (
        feet(),
        *trunk(hue),
        wing(hue, 1),
        wing(hue, -1),
        eyes(64, 56, 17, 8),
        beak(),
        glasses() if skin > 2 else "",
    )


KINDS = {"bird": Kind(chick, debris="feather")}


FEET, EYES, BEAK, GLASSES = (64, 64), (64, 56), (64, 72), (64, 34)


def moving(order=0):
    """What a node needs that is such a chick; it takes five orders."""
    name = "sprite_elicell_bird_"
    chick_parts = node(
        "all",
        part("feet", name + "feet", at=FEET, order=order),
        part("trunk", name + "trunk1", order=order + 1),
        part("left", name + "left1", at=(28, 74), order=order + 2),
        part("right", name + "right1", at=(100, 74), order=order + 2),
        part("eyes", name + "eyes", at=EYES, order=order + 3),
        part("beak", name + "beak", at=BEAK, order=order + 3),
        part("glasses", name + "glasses", at=GLASSES, order=order + 4),
    )
    return {"children": [chick_parts], "Skeleton": moves_by("bird")}


def make():
    def flap(*beats):
        """Both wings, by times and angles."""
        left = {"angle": [[time, -angle] for time, angle in beats]}
        return {"all/left": left, "all/right": {"angle": [list(beat) for beat in beats]}}

    def looks(*beats):
        return {f"all/{part}": {"x": [list(beat) for beat in beats]} for part in ("eyes", "beak")}

    breathes = {"all": squeezed((0, 1), (0.6, 0.97), (1.2, 1))}
    blinks = {"all/eyes": BLINK}
    shades = {"all/glasses": {"y": [[0, 0], [0.25, -0.19], [1.5, -0.19], [1.8, 0]]}}
    nod = {"all": {"angle": [[0, 0], [0.5, 0], [0.7, 7], [0.9, -7], [1.1, 7], [1.4, 0], [1.8, 0]]}}
    flutter = flap((0, 0), (0.06, 60), (0.12, 5), (0.18, 60), (0.24, 0))
    animation(
        "bird",
        {
            "idle1": clip(1, {}, moves={"all": squeezed((0, 1), (0.5, 0.97), (1, 1))} | blinks),
            "idle2": clip(1.2, {}, moves=breathes | flap((0, 0), (0.1, 50), (0.2, 5), (0.3, 50), (0.4, 0))),
            "idle3": clip(1.6, {}, moves=looks((0, 0), (0.2, -0.06), (0.7, -0.06), (0.9, 0.06), (1.4, 0.06), (1.6, 0))),
            "idle4": clip(0.8, {}, moves={"all": hop(0.16)} | flutter),
            "idle5": clip(1.2, {}, moves=breathes),
            "idle_glasses": clip(1.8, {}, moves=shades | nod),
            "down1": clip(0.24, {}, moves=flutter | {"all": {"scaleY": [[0, 1.05], [0.24, 1.05]]}}),
            "down2": clip(0.4, {}, moves={"all": squeezed((0, 1.05), (0.1, 0.82), (0.25, 1.06), (0.4, 1))}),
            "fly_down": clip(0.14, {}, moves={"all": squeezed((0, 1), (0.14, 0.8))}),
            "fly": clip(0.24, {}, moves=flutter | {"all": {"angle": [[0, -4], [0.12, 4], [0.24, -4]]}}),
        },
        skins={
            f"skin{i}": {
                f"all/{name}": f"pictures/cells/sprite_elicell_bird_{name}{i}.svg"
                for name in ("trunk", "left", "right")
            }
            | {"all/glasses": f"pictures/cells/sprite_elicell_{'bird_glasses' if i > 2 else 'nothing'}.svg"}
            for i in range(1, 5)
        },
    )
    piece("nothing")
    for i, hue in enumerate(HUES, 1):
        piece(f"bird{i}", *chick(1, i))
        part("", f"sprite_elicell_bird_trunk{i}", *trunk(hue))
        part("", f"sprite_elicell_bird_left{i}", wing(hue, 1), at=(28, 74))
        part("", f"sprite_elicell_bird_right{i}", wing(hue, -1), at=(100, 74))
    name = "sprite_elicell_bird_"
    part("", name + "feet", feet(), at=FEET)
    part("", name + "eyes", eyes(64, 56, 17, 8), at=EYES)
    part("", name + "beak", beak(), at=BEAK)
    part("", name + "glasses", glasses(), at=GLASSES)
    template("cells/template_elicell_bird", node("shadow", Sprite=sprite()), node("skeletal", **moving()))
