"""Wooden boxes, plain ones and those that only open for their colour."""

from kinds.parts import *
from pieces import COLORS


def crate(color, hp, emblem=None):
    parts = [body(box(11, 11, 106, 106, 12), color), lines("M14 46H114M14 82H114", color)]
    if hp >= 2:
        parts.append(body("M18 30L30 18L110 98L98 110Z", light(color, 0.15), 3))
        parts.append(body("M98 18L110 30L30 110L18 98Z", light(color, 0.15), 3))
    else:
        parts.append(crack(78, 16, dark(color, 0.5), 0.8) + crack(26, 84, dark(color, 0.5), 0.6))
    if hp >= 3:
        parts += [
            body(polygon((x, y), (x + a * 34, y), (x, y + b * 34)), GREY, 3)
            for x, y, a, b in [(11, 11, 1, 1), (117, 11, -1, 1), (11, 117, 1, -1), (117, 117, -1, -1)]
        ]
    if hp >= 4:
        parts.append(
            body(box(44, 40, 40, 48, 9), YELLOW, 4) + flat(circle(64, 60, 7) + box(61, 62, 6, 16, 2), "#5a3a10")
        )
    if emblem:
        parts.append(flat(circle(64, 64, 33), CREAM) + scaled(0.42, *emblem()))
    return parts


KINDS = {"woodbox": Kind(lambda hp: crate(WOOD, hp), debris="splinter")}
for name, number, hue in (
    ("red", 1, RED),
    ("yellow", 2, YELLOW),
    ("blue", 3, BLUE),
    ("green", 4, GREEN),
    ("pink", 5, PURPLE),
):
    KINDS[f"woodbox{name}"] = Kind(
        lambda hp, number=number, hue=hue: crate(mix(hue, WOOD, 0.25), hp, COLORS[number][1]),
        debris="splinter",
        hue=hue,
    )
