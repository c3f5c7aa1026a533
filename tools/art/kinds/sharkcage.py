"""A shark behind bars."""

from kinds.parts import *


def shark(hp):
    """Two by two grids."""
    bars = "".join(body(box(x, 14, 14, 228, 6), GREY, 3) for x in [30, 74, 121, 168, 212][:hp])
    return (
        body(box(10, 10, 236, 236, 28), "#2f7fb0", 6),
        flat(box(26, 26, 204, 204, 18), "#6cc5e6"),
        body("M38 200C30 90 90 52 128 36C166 52 226 90 218 200Z", "#7f93ad"),
        flat("M62 200C66 140 190 140 194 200Z", WHITE),
        eyes(128, 112, 44, 13),
        flat("M76 164Q128 142 180 164L170 190Q128 176 86 190Z", "#7a2f3a"),
        flat("M80 163L92 178L104 158L116 175L128 154L140 175L152 158L164 178L176 163Q128 143 80 163Z", WHITE),
        bars,
    )


KINDS = {"sharkcage": Kind(shark, grids=(2, 2), hue=GREY)}
