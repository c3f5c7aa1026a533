"""A flower bed that becomes grass."""

from kinds.parts import *


def flower_bed(hp):
    """Two by two grids."""
    plants = ""
    for i in range(9):
        x, y = 62 + 66 * (i % 3), 66 + 62 * (i // 3)
        color = [PINK, YELLOW, WHITE, RED, PURPLE][i % 5]
        plants += flat(circle(x, y + 8, 25, 20), dark(GREEN, 0.1)) + (
            flat(flower(x, y, 12, 10), color) + flat(circle(x, y, 8), ORANGE)
            if i < 2 * hp - 1
            else flat(circle(x, y, 8), light(GREEN, 0.3))
        )
    return body(box(10, 10, 236, 236, 30), WOOD, 6), flat(box(28, 28, 200, 200, 18), "#6b4226"), plants


KINDS = {
    "parterre": Kind(
        flower_bed,
        grids=(2, 2),
        goal=lambda: (flat(flower(64, 64, 32, 27), PINK), flat(circle(64, 64, 20), ORANGE)),
        debris="leaf",
    )
}


def make():
    for hp in range(1, 6):
        breaking(f"parterre{hp}destroy", PINK, "leaf")
