"""A walrus in the ice."""

from kinds.parts import *


def walrus(hp):
    ice = "".join(body(box(8 + 29 * i, 94 - 12 * (i % 2), 30, 28, 6), "#bfe9fb", 3) for i in range(4)) if hp > 1 else ""
    shell = (
        flat(box(10, 12, 108, 100, 26), "#c9eeff", 0.16 * hp) + stroke(box(10, 12, 108, 100, 26), "#6fbfe3", 3 + hp)
        if hp > 2
        else ""
    )
    return (
        body("M18 112C6 40 38 14 64 14C90 14 122 40 110 112Z", "#b58468"),
        eyes(64, 46, 18, 7),
        body(circle(48, 72, 20, 16) + circle(80, 72, 20, 16), "#e0b99c", 3),
        flat(circle(64, 60, 9, 7), "#5a3a30"),
        body("M46 84L44 112L56 88Z" + "M82 84L84 112L72 88Z", WHITE, 2),
        ice,
        shell,
    )


KINDS = {"walrus": Kind(walrus, debris="splint", hue="#c9eeff")}
