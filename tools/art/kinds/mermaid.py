"""A mermaid below the ice."""

from kinds.parts import *


SKIN, SHELL = "#ffd6b0", PINK


def mermaid(hp):
    """Two grids wide: she lies on her front, rests on her arms and looks at the player."""
    scales = "".join(
        stroke(f"M{x} {y}q6 8 12 0", dark(TEAL, 0.3), 3, 0.6)
        for x, y in ((138, 82), (152, 76), (166, 80), (180, 74), (146, 94), (160, 92), (174, 90), (190, 86))
    )
    tail = (
        "M118 74C140 58 176 60 196 66C210 68 218 58 222 44C214 34 206 22 206 8C220 10 229 18 233 28"
        "C238 18 245 15 249 17C249 34 242 46 234 52C234 82 214 100 188 104C158 108 130 108 112 102Z"
    )
    return (
        body("M84 30C112 34 128 62 126 92C120 110 98 114 76 112H22C6 100 8 80 16 64Z", ORANGE),  # hair behind her
        body(tail, TEAL),
        scales,
        stroke("M214 18Q226 28 230 44M244 25Q237 34 232 46", light(TEAL, 0.5), 4),
        body("M78 82C98 72 122 76 130 88C134 100 128 108 116 109H78Z", SKIN, 4),
        body("M94 78Q112 74 118 88Q112 100 96 98Z", SHELL, 3)
        + stroke("M97 88H115M98 82L114 84M98 94L113 92", dark(SHELL, 0.25), 2.5),
        body(circle(54, 64, 36, 33), SKIN, 4),
        body(
            "M16 66C8 22 44 10 62 14C92 18 100 50 92 72C86 60 80 48 74 40C60 52 34 50 26 46C22 54 20 60 16 66Z",
            ORANGE,
            4,
        ),
        flat(circle(34, 78, 6, 4) + circle(74, 78, 6, 4), PINK, 0.6),
        eyes(54, 66, 14, 7.5),
        smile(54, 80, 12, 6),
        body("M26 106Q40 94 56 100T86 104Q88 114 76 115H34Q24 114 26 106Z", SKIN, 4),
        flat(star(84, 30, 13, 6), YELLOW) + flat(circle(84, 30, 3), ORANGE),
    )


KINDS = {"mermaid": Kind(mermaid, grids=(2, 1))}


def make():
    breaking("mermaidhdestroy", SKY)
    breaking("mermaidvdestroy", SKY)
