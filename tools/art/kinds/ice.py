"""Ice, over pieces and over mermaids."""

from kinds.parts import *


def ice(hp):
    cracks = crack(30, 16, WHITE, 1) + crack(78, 60, WHITE, 0.9) if hp == 1 else ""
    return (
        flat(box(3, 3, 122, 122, 18), "#8fd9ff", 0.46 + 0.14 * hp),
        stroke(box(6, 6, 116, 116, 16), WHITE, 3 + hp, 0.9),
        stroke("M18 40L40 18M20 62L62 20", WHITE, 6, 0.8),
        cracks,
        "".join(
            body(polygon((x, y), (x + 14, y + 6), (x + 8, y + 20), (x - 6, y + 14)), "#8fd3f5", 2)
            for x, y in [(22, 90), (96, 22), (92, 92)][: hp - 1 if hp > 1 else 0]
        ),
    )


KINDS = {
    "ice": Kind(
        ice,
        fills=True,
        goal=lambda: (body(box(10, 10, 108, 108, 18), "#6fbfe8", 4), *ice(1)),
        debris="splint",
        hue="#c9eeff",
    )
}
