"""A mermaid below the ice."""

from kinds.parts import *


def mermaid(hp):
    """Two grids wide."""
    scales = "".join(
        stroke(f"M{x} {58 + 4 * (i % 2)}q7 9 14 0", dark(TEAL, 0.25), 3, 0.7) for i, x in enumerate(range(128, 196, 16))
    )
    return (
        body("M112 48C150 38 186 52 208 62L240 28L230 66L242 104L206 76C180 92 140 92 112 84Z", TEAL),
        scales,
        body("M70 66C84 42 118 46 124 56V80C110 90 84 88 70 80Z", "#ffd6b0", 4),
        body("M22 60C14 20 70 6 88 34C98 54 84 70 92 96C70 108 26 104 22 60Z", ORANGE),
        body(circle(56, 60, 26), "#ffd6b0", 3),
        eyes(52, 58, 11, 6),
        smile(52, 70, 10, 5),
        flat(flower(76, 32, 7, 6), PINK),
    )


KINDS = {"mermaid": Kind(mermaid, grids=(2, 1))}


def make():
    breaking("mermaidhdestroy", SKY)
    breaking("mermaidvdestroy", SKY)
