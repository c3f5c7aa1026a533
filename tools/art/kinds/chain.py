"""Chains around a piece."""

from kinds.parts import *


def chain(hp):
    links = "".join(
        group(
            body(box(-16, -9, 32, 18, 9), GREY, 3),
            flat(box(-8, -3, 16, 6, 3), IRON),
            transform=f"translate({64 + a * d} {64 + b * d}) rotate({45 if a * b > 0 else -45})",
        )
        for a, b in ([(1, 1)] if hp == 1 else [(1, 1), (1, -1)])
        for d in (-46, -23, 0, 23, 46)
    )
    lock = (
        body(box(44, 54, 40, 34, 8), YELLOW, 4)
        + stroke("M52 54V46Q64 32 76 46V54", IRON, 7)
        + flat(circle(64, 70, 6), "#5a3a10")
        if hp >= 3
        else ""
    )
    return links, lock


KINDS = {"chain": Kind(chain, fills=True, hue=GREY)}
