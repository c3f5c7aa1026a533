"""A blind over what is still to come, with a block of sheets that counts."""

from kinds.parts import *

SLATS, BAR = "#5cc4b4", WOOD


def slat(turn):
    """Half a grid high, with what overlaps the next; turned by parts of a quarter."""
    height = 66 * (1 - 0.7 * turn)
    y = (70 - height) / 2
    color = mix(SLATS, "#e9fbf4", 0.45 * turn)
    strings = "M30 0V70M98 0V70"
    return (
        body(box(4, y + 3, 120, height - 5, 9), color, 4),
        flat(box(9, y + 7, 110, height * 0.2, 5), WHITE, 0.45),
        flat(box(9, y + height * 0.68, 110, height * 0.18, 5), dark(color, 0.35), 0.25),
        stroke(strings, dark(SLATS, 0.55), 7),
        stroke(strings, CREAM, 3),
    )


def bar():
    return (
        body(box(5, 5, 118, 42, 14), BAR, 5),
        flat(box(14, 11, 100, 9, 5), WHITE, 0.4),
        body(circle(24, 28, 6), YELLOW, 3),
        body(circle(104, 28, 6), YELLOW, 3),
    )


def soft_shadow():
    return "".join(flat(box(2 * i, 2 * i, 128 - 4 * i, 128 - 4 * i, 30 - 2 * i), "#1f2a4a", 0.055) for i in range(10))


SHEET = box(6, 18, 188, 106, 10)


def block():
    """What the sheets hang from."""
    return (
        body(box(10, 26, 180, 102, 10), dark(CREAM, 0.12), 5),
        body(SHEET, "#fffaf0", 5),
        flat("M6 28Q6 18 16 18H184Q194 18 194 28V40H6Z", RED),
        stroke("M6 41H194", dark(RED, 0.3), 3),
        stroke("M50 8V30M100 8V30M150 8V30", dark(IRON, 0.4), 13),
        stroke("M50 8V30M100 8V30M150 8V30", "#e8eef5", 6),
    )


def torn(time):
    """A sheet on its way down."""
    angle, fall, curl = -46 * time, 30 * time + 90 * time * time, 1 - 0.45 * time
    place = f"translate({-70 * time:.1f} {fall:.1f}) rotate({angle:.1f} 130 100) translate(130 100) scale({curl:.2f} 1)"
    return group(
        body(box(36, 60, 188, 84, 10), "#fffaf0", 4),
        lines("M70 88H190M70 112H160", SAND, 6, 0.6),
        transform=f"{place} translate(-130 -100)",
        opacity=round(1 - time**3, 2),
    )


def small(hp):
    """In one grid."""
    return (
        *(moved(0, 22 + 24 * i, scaled(0.5, *slat(0), x=0, y=0)) for i in range(4)),
        *(moved(64, 22 + 24 * i, scaled(0.5, *slat(0), x=0, y=0)) for i in range(4)),
        body(box(2, 6, 124, 22, 9), BAR, 4),
    )


KINDS = {"persiennes": Kind(small)}


def make():
    name = "sprite_elicell_persiennes"
    for i in range(4):
        picture(f"cells/{name}_slat{i}", *slat(i / 3), size=(128, 70), border="44 0 44 0")
    for i in range(8):
        picture(f"cells/{name}_sheet{i}", torn(i / 7), size=(260, 260))
    picture(f"cells/{name}_bar", *bar(), size=(128, 52), border="40 0 40 0")
    picture(f"cells/{name}_edge", soft_shadow(), border=40)
    picture(f"cells/{name}_block", *block(), size=(200, 134))
    picture(f"cells/{name}_blockshadow", flat(box(6, 18, 188, 110, 10), WHITE), size=(200, 134))
    picture(f"cells/{name}_cord", flat("M0 0H12V40H0Z", dark(CREAM, 0.6)), flat("M3 0H9V40H3Z", CREAM), size=(12, 40))
    handle = "M17 4Q30 20 28 36Q26 46 17 46Q8 46 6 36Q4 20 17 4Z"
    picture(f"cells/{name}_handle", body(handle, RED, 4), gloss(13, 26, 3, 8, 8), size=(34, 52), pivot="0.5 0.94")
    picture(f"cells/{name}_handleshadow", flat(handle, WHITE), size=(34, 52), pivot="0.5 0.94")

    number = {
        "text": "",
        "order": 8,
        "material": "fonts/title.json",
        "style": {"size": 0.72},
    }
    template(
        "cells/template_elicell_persiennes",
        node(
            "node1",
            node("shadow", Sprite=sprite(f"cells/{name}_edge", sliced=True)),
            node("leaf", Sprite=sprite(f"cells/{name}_slat0", sliced=True, size=[1.28, 0.7]), active=False),
            node("top", Sprite=sprite(f"cells/{name}_bar", 3, sliced=True, size=[1.28, 0.52])),
            node(
                "rope",
                node("shadow", Mesh={"order": 1}),
                node("handlershadow", Sprite=sprite(f"cells/{name}_handleshadow", 1)),
                node("cord", Mesh={"order": 2}),
                node("handler", Sprite=sprite(f"cells/{name}_handle", 2)),
            ),
            node(
                "paper",
                node(
                    "sheets",
                    node(
                        "shadow", Sprite=sprite(f"cells/{name}_blockshadow", 4, color="#000000"), position=[0.05, -0.07]
                    ),
                    node(
                        "main",
                        node("cell", Sprite=sprite(order=7), position=[-0.42, -0.13], scale=0.52),
                        node("num", Text=number, position=[0.38, -0.14]),
                        Sprite=sprite(f"cells/{name}_block", 5),
                    ),
                    node("sub", Sprite=sprite(order=6), position=[0, -0.33]),
                ),
                position=[0, -0.1],
            ),
        ),
    )
    breaking("persiennestopdestroy", BAR, "splint")
    breaking("persiennesleafdestroy", SLATS)
