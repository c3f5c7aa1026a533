"""A barrel of gunpowder."""

from kinds.parts import *


def barrel(hp):
    parts = [
        body("M30 18H98C112 48 112 80 98 112H30C16 80 16 48 30 18Z", RED if hp == 1 else WOOD),
        lines("M48 20C42 50 42 80 48 110M80 20C86 50 86 80 80 110", WOOD),
        body("M24 34H104L107 46H21Z", IRON, 3) + body("M21 84H107L104 96H24Z", IRON, 3),
    ]
    parts.append(
        flat(circle(64, 64, 19), CREAM) + flat("M64 50C74 58 76 66 72 74C70 80 58 80 56 74C52 66 60 62 64 50Z", RED)
    )
    parts += [flat(circle(40 + 16 * i, 27, 5), YELLOW) for i in range(hp)]
    return parts


KINDS = {"barrelbomb": Kind(barrel, debris="splinter")}
