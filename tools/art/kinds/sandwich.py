"""A sandwich that flies apart."""

from kinds.parts import *


def sandwich(hp):
    bread = body("M14 56C10 24 118 24 114 56Z", "#e2a657")
    rest = [body(box(14, 92, 100, 22, 10), "#e2a657", 4)]
    if hp >= 1:
        rest += [
            flat("M10 90Q22 104 34 90T58 90T82 90T106 90L118 84H10Z", GREEN),
            body(box(12, 76, 104, 13, 6), RED, 3),
            flat(polygon((10, 74), (118, 74), (96, 88), (74, 74)), YELLOW),
        ]
    return (
        (
            *rest,
            body(box(12, 60, 104, 14, 6), "#8a4a2e", 3),
            bread,
            flat("".join(circle(x, y, 3) for x, y in [(40, 42), (60, 38), (82, 44), (52, 50)]), CREAM),
        )
        if hp >= 2
        else rest
    )


KINDS = {"sandwich": Kind(sandwich, hue=ORANGE)}
