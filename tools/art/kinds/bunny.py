"""Rabbits that hop up. One has sunglasses, one a cap."""

from kinds.bird import glasses
from kinds.parts import *

HUES = ("#f7efe6", "#c99b6d", "#b9b4cc")


def ear(hue, side):
    """The left one, or its mirror image."""
    shape = body("M44 50C24 12 40 -4 52 8C62 20 60 40 58 50Z", hue, 4)
    inner = flat("M46 42C36 20 42 8 50 16C55 26 54 36 53 42Z", PINK, 0.8)
    return group(shape, inner, transform=f"translate(64 0) scale({side} 1) translate(-64 0)")


def head(hue):
    return (
        body(circle(64, 76, 42, 40), hue),
        flat(circle(54, 94, 12, 10) + circle(74, 94, 12, 10), light(hue, 0.7), 0.9),
        body(box(59, 98, 10, 11, 2), WHITE, 2),
        flat(circle(64, 86, 6.5, 5), "#e8607f"),
        flat(circle(36, 88, 7) + circle(92, 88, 7), PINK, 0.7),
    )


def cap():
    return body("M34 54C34 26 94 26 94 54Z", RED, 4) + body("M30 54Q64 42 98 54L112 60Q64 54 30 58Z", dark(RED, 0.1), 4)


def rabbit(hp, skin=1):
    hue = HUES[skin - 1]
    wears = ("", moved(0, 16, glasses()), cap())[skin - 1]
    return ear(hue, 1), ear(hue, -1), *head(hue), eyes(64, 72, 17, 8), wears


KINDS = {"bunny": Kind(rabbit)}


def make():
    def ears(*beats):
        """Both, by times and angles; they tilt outwards."""
        left = {"angle": [list(beat) for beat in beats]}
        return {"all/left": left, "all/right": {"angle": [[time, -angle] for time, angle in beats]}}

    def tips(part):
        """Takes it off its head, and puts it on again."""
        return {
            part: {
                "y": [[0, 0], [0.3, 0.16], [0.9, 0.16], [1.2, 0]],
                "angle": [[0, 0], [0.3, 14], [0.9, -14], [1.2, 0]],
            }
        }

    breathes = {"all": squeezed((0, 1), (0.7, 0.97), (1.4, 1))}
    perks = ears((0, 0), (0.1, 22), (0.25, -6), (0.4, 18), (0.55, 0))
    clips = {
        "idle1": clip(1.4, {}, moves=breathes | {"all/eyes": BLINK}),
        "idle2": clip(1.2, {}, moves=breathes | perks),
        "idle3": clip(
            1.4, {}, moves={"all/eyes": {"x": [[0, 0], [0.2, -0.05], [0.6, -0.05], [0.8, 0.05], [1.2, 0.05], [1.4, 0]]}}
        ),
        "idle4": clip(0.8, {}, moves={"all": hop(0.14)} | perks),
        "idle_glasses": clip(1.2, {}, moves=tips("all/wears")),
        "idle_cap": clip(1.2, {}, moves=tips("all/wears")),
        "down1": clip(
            0.3, {}, moves=ears((0, -8), (0.15, -14), (0.3, -8)) | {"all": {"scaleY": [[0, 1.05], [0.3, 1.05]]}}
        ),
        "down2": clip(0.4, {}, moves={"all": squeezed((0, 1.05), (0.1, 0.82), (0.25, 1.06), (0.4, 1))} | perks),
        "jump1": clip(0.45, {}, moves={"all": hop(0.22)} | ears((0, 0), (0.15, 35), (0.35, -8), (0.45, 0))),
        "collect_flyidle": clip(
            0.5, {}, moves={"all": {"angle": [[0, 0], [0.25, 8], [0.5, 0]]}} | ears((0, 30), (0.25, 42), (0.5, 30))
        ),
        "collect_down": clip(0.3, {}, moves={"all": squeezed((0, 1), (0.15, 1.1), (0.3, 0.85))}),
    }
    wears = ("nothing", "bunny_glasses", "bunny_cap")
    skins = {
        f"skin{i}": {
            f"all/{name}": f"pictures/cells/sprite_elicell_bunny_{name}{i}.svg" for name in ("head", "left", "right")
        }
        | {"all/wears": f"pictures/cells/sprite_elicell_{wears[i - 1]}.svg"}
        for i in (1, 2, 3)
    }
    animation(
        "bunny",
        clips,
        skins=skins,
    )
    piece("bunny_glasses", moved(0, 16, glasses()))
    piece("bunny_cap", cap())
    for i, hue in enumerate(HUES, 1):
        part("", f"sprite_elicell_bunny_head{i}", *head(hue))
        part("", f"sprite_elicell_bunny_left{i}", ear(hue, 1), at=(52, 48))
        part("", f"sprite_elicell_bunny_right{i}", ear(hue, -1), at=(76, 48))
    name = "sprite_elicell_bunny_"
    template(
        "cells/template_elicell_bunny",
        node("shadow", Sprite=sprite()),
        node(
            "skeletal",
            node(
                "all",
                part("left", name + "left1", at=(52, 48)),
                part("right", name + "right1", at=(76, 48)),
                part("head", name + "head1", order=1),
                part("eyes", name + "eyes", eyes(64, 72, 17, 8), at=(64, 72), order=2),
                node("wears", Sprite=sprite("cells/sprite_elicell_nothing", 3)),
            ),
            Skeleton=moves_by("bunny"),
        ),
    )
