"""A machine with three targets behind a cover; each that is hit shows the prize."""

from kinds.parts import *

SIZE = (384, 256)
COLUMNS = [80, 192, 304]
FLOOR = 212  # where the targets stand
PRIZES = {"bomb": "bomb", "fly": "fly", "rainbow": "rainbow", "rowncol": "row", "superrainbow": "superrainbow"}


def back():
    niches = "".join(box(x - 50, 84, 100, 134, 14) for x in COLUMNS)
    return (
        body(box(10, 10, 364, 236, 32), RED, 6),
        stroke(box(22, 21, 340, 214, 24), YELLOW, 4, 0.9),
        flat(box(36, 28, 312, 46, 18), NIGHT),
        flat(niches, dark(RED, 0.65)),
    )


def front():
    bolts = "".join(circle(x, 226, 5) for x in (40, 136, 248, 344))
    return body(box(18, 208, 348, 34, 14), YELLOW, 5), flat(bolts, dark(YELLOW, 0.35)), gloss(90, 216, 44, 3, 0)


def target():
    """On its foot, in a picture of 112 × 128."""
    return (
        body(box(48, 88, 16, 40, 4), IRON, 4),
        body(circle(56, 52, 46), WHITE, 5),
        flat(circle(56, 52, 38), RED),
        flat(circle(56, 52, 25), WHITE),
        flat(circle(56, 52, 12), RED),
        gloss(36, 26, 12, 6),
    )


def screen():
    return body(box(4, 4, 92, 116, 14), "#8fe0ff", 4), flat(box(12, 12, 76, 40, 10), WHITE, 0.45)


def sleeping():
    return stroke("M62 51H322", "#6b78a8", 6, 0.8, stroke_dasharray="2 22")


def lit():
    stars = "".join(star(72 + 60 * i, 52, 19, 9) for i in range(5))
    return flat(box(36, 28, 312, 46, 18), "#ffe27a"), body(stars, ORANGE, 3)


def cover():
    """Over the targets."""
    boards = "".join(f"M34 {y}H350" for y in (118, 152, 186))
    glove = (
        "M160 138C158 108 184 98 204 102C228 104 238 120 234 142L228 170H176L172 160C152 164 144 148 152 136"
        "C156 130 162 132 164 140Z"
    )
    return (
        body(box(22, 80, 340, 136, 18), BLUE, 6),
        lines(boards, BLUE),
        body(glove, RED, 5),
        body(box(172, 168, 60, 22, 8), WHITE, 4),
        stroke("M176 146Q190 152 196 138", dark(RED, 0.35), 5),
        gloss(206, 114, 12, 6),
        body(star(76, 148, 24, 11) + star(308, 148, 24, 11), YELLOW, 4),
    )


def strength_tester(hp):
    """Three grids wide and two high."""
    standing = [moved(x - 56, FLOOR - 128, *target()) for x in COLUMNS]
    return *back(), *standing, *front()


KINDS = {"punchstrengthtester": Kind(strength_tester, grids=(3, 2), hue=RED)}


def make():
    name = "sprite_elicell_punchstrengthtester"

    def whole(part_name, drawn, order):
        """A part that fills the machine."""
        address = f"{name}_{part_name}"
        return part(part_name, address, *drawn, at=(192, 128), size=SIZE, margin=0, order=order)

    dark_screen, bright = {"lit": {"alpha": 0}}, {"lit": {"alpha": 1}}
    blink = {"lit": {"alpha": [[0, 0], [0.08, 1], [0.14, 0.2], [0.22, 1], [0.4, 1]]}}
    animation(
        "punchscreen",
        {
            "close_idle": clip(1, dark_screen),
            "appear": clip(0.4, {}, moves=blink),
            "show_idle": clip(0.8, {}, moves={"lit": {"alpha": [[0, 1], [0.4, 0.75], [0.8, 1]]}}),
            "disappear": clip(0.25, bright, dark_screen),
        },
    )
    flat_target = {"": {"scaleY": 0.08}}
    animation(
        "punchtarget",
        {
            "up_idle": clip(1.6, {}, moves={"": {"angle": [[0, 0], [0.4, 1.5], [1.2, -1.5], [1.6, 0]]}}),
            "down_idle": clip(1, flat_target),
            "up": clip(0.35, {}, moves={"": {"scaleY": [[0, 0.08], [0.2, 1.15], [0.35, 1]]}}),
            "down": clip(0.25, {}, moves={"": {"scaleY": [[0, 1], [0.06, 1.08], [0.2, 0.05], [0.25, 0.08]]}}),
        },
    )
    shown, hidden = {"": {"scaleY": 1}}, {"": {"scaleY": 0}}
    animation(
        "punchprize",
        {
            "appear": clip(
                0.4,
                {},
                moves={
                    "": {"scaleY": [[0, 0], [0.12, 0], [0.3, 1.06], [0.4, 1]]},
                    "prize": {"scale": [[0, 0], [0.2, 0], [0.33, 1.25], [0.4, 1]]},
                },
            ),
            "idle": clip(1.4, {}, moves={"prize": {"scale": [[0, 1], [0.7, 1.08], [1.4, 1]]}}),
            "disappear": clip(0.2, shown, hidden),
            "twinkle": clip(
                0.15,
                {},
                moves={
                    "prize": {"scale": [[0, 1], [0.07, 1.3], [0.15, 1]]},
                    "shine": {"alpha": [[0, 0], [0.07, 1], [0.15, 0]]},
                },
            ),
        },
        skins={skin: {"prize": f"pictures/cells/sprite_elicell_{prize}.svg"} for skin, prize in PRIZES.items()},
    )
    picture(f"cells/{name}_screen", *screen(), size=(100, 124))
    picture(f"cells/{name}_target", *target(), size=(112, 128), pivot="0.5 0")
    shine = node("shine", Sprite=sprite("effects/glow", 5, color="#ffffff00"), scale=1.1)
    columns = [
        node(
            f"target{i + 1}",
            node(
                "scene",
                node("prize", Sprite=sprite("cells/sprite_elicell_bomb", 4), scale=0.72),
                shine,
                Sprite=sprite(f"cells/{name}_screen", 3),
                Skeleton=moves_by("punchprize"),
                position=offset((x, 148), SIZE, 0),
            ),
            node(
                "target",
                Sprite=sprite(f"cells/{name}_target", 6),
                Skeleton=moves_by("punchtarget"),
                position=offset((x, FLOOR), SIZE, 0),
            ),
        )
        for i, x in enumerate(COLUMNS)
    ]
    template(
        "cells/template_elicell_punchstrengthtester",
        node(
            "root",
            whole("back", back(), 0),
            node(
                "scene",
                whole("sleeping", sleeping(), 1),
                whole("lit", lit(), 2),
                Skeleton=moves_by("punchscreen"),
            ),
            *columns,
            whole("frontbottom", front(), 7),
            whole("cover", cover(), 8),
        ),
    )
    effect(
        "template_effecteli_punchmachinedestroy1",
        flash(SHINE, 4.5, 0.3),
        shards(RED, 14, "splinter", 1.6, radius=1.4),
        shards(YELLOW, 8, "shard", 1.6, radius=1.4),
        smoke("#ffe3c0", 10, 1.8, radius=1.4),
        sparks(SHINE, 16, 1.6),
    )
    effect(
        "template_effecteli_punchmachinedestroy2",
        flash("#d8ecff", 4, 0.3),
        shards(BLUE, 14, "splinter", 1.6, radius=1.2),
        smoke("#d8ecff", 6, 1.6),
        sparks(SHINE, 10, 1.4),
    )
