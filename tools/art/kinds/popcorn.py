"""A popcorn machine, and what it throws."""

from kinds.parts import *


def popcorn_machine(hp):
    corn = flat("".join(circle(30 + 17 * (i % 5), 76 - 12 * (i // 5), 10) for i in range(5 * hp)), "#fff3c4")
    return (
        body(box(18, 84, 92, 32, 8), RED),
        flat("M34 86H46V114H34ZM58 86H70V114H58ZM82 86H94V114H82Z", WHITE),
        flat(box(22, 30, 84, 56, 4), SKY, 0.8),
        corn,
        stroke(box(22, 30, 84, 56, 4), dark(RED, 0.3), 5),
        body("M12 34L26 10H102L116 34Z", RED, 4),
        flat(circle(64, 22, 9), YELLOW),
    )


def popcorn(hp):
    puff = flower(64, 50, 24, 18, 6) + circle(64, 50, 24)
    bag = body("M30 58H98L90 118H38Z", RED, 4) + flat("M44 60H56L58 116H48ZM72 60H84L80 116H70Z", WHITE)
    if hp >= 2:
        return body(puff, "#fff0b8", 4), gloss(54, 38, 10, 6, -30, 0.9), bag
    return moved(0, 14, scaled(1.2, body(puff, "#fff0b8", 4), y=50, x=64), gloss(50, 40, 10, 6, -30, 0.9))


KINDS = {
    "popcornmachine": Kind(popcorn_machine, debris="puff"),
    "popcorn": Kind(popcorn, debris="puff", hue="#fff0b8"),
}
