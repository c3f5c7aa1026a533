"""A dolphin in the ice."""

from kinds.parts import *


def dolphin(hp):
    """Two grids wide."""
    cracks = {3: [(112, 34, 1.7)], 2: [(26, 66, 1.1), (104, 40, 1.6), (160, 22, 1.5), (206, 60, 1.2)]}.get(hp, [])
    block = box(8, 8, 240, 112, 22 if hp > 2 else 40)
    ice = (
        flat(block, "#c9eeff", 0.2 + 0.14 * hp)
        + stroke(block, "#4fa8d6", 3 + 2 * hp)
        + "".join(crack(x, y, "#2a7fb4", size) for x, y, size in cracks)
        + stroke("M26 34Q28 24 40 22H84", WHITE, 7, 0.9)
        if hp > 1
        else ""
    )
    return (
        body("M120 40C124 14 148 8 164 10C154 20 154 36 164 48Z", BLUE, 4),
        body(
            "M10 80C16 70 34 70 46 64C58 34 104 22 146 36C176 46 196 62 208 72C212 58 226 46 244 44"
            "C244 60 238 72 228 82"
            "C238 90 244 102 242 116C226 114 212 104 206 92C176 104 112 112 78 104C60 100 50 94 44 88"
            "C32 92 14 92 10 80Z",
            BLUE,
        ),
        flat(
            "M14 82C30 84 44 80 54 80C90 96 140 98 186 92C140 106 96 108 78 101C62 97 54 91 46 85C34 89 18 89 14 82Z",
            WHITE,
        ),
        body("M100 84C92 96 94 112 106 118C118 112 126 98 126 86Z", dark(BLUE, 0.12), 4),
        flat(circle(68, 64, 8, 9), WHITE) + flat(circle(67, 65, 5.5, 6.5), INK) + flat(circle(65, 62, 2), WHITE),
        gloss(110, 42, 26, 6, -4),
        ice,
    )


KINDS = {"dolphin": Kind(dolphin, grids=(2, 1), debris="splint", hue="#c9eeff")}


def make():
    """What breaks lies as the dolphin does."""
    for hp in range(1, 5):
        for way, room in (("_v", [1, 3, 1]), ("_h", [3, 1, 1])):
            breaking(f"dolphin{hp}destroy{way}", "#c9eeff", "splint", emitterScale=room)
