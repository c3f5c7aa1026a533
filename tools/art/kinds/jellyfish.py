"""A large jellyfish with small ones in the colours of the pieces."""

from kinds.parts import *


def jellyfish(hp):
    """Three by three grids."""
    arms = "".join(
        stroke(f"M{90 + 34 * i} 226q{16 if i % 2 else -16} 32 0 60t0 56", light(PURPLE, 0.2), 15) for i in range(7)
    )
    small = "".join(
        moved(78 + 76 * (i % 3), 104 + 62 * (i // 3), small_jellyfish(color))
        for i, color in enumerate([RED, YELLOW, BLUE, GREEN, PINK, ORANGE][:hp])
    )
    return (
        arms,
        body(
            "M30 230C20 -26 364 -26 354 230Q330 256 300 232Q270 256 246 232"
            "Q218 256 192 232Q166 256 138 232Q114 256 84 232Q54 256 30 230Z",
            PURPLE,
            6,
        ),
        gloss(130, 62, 50, 18),
        small,
    )


def small_jellyfish(color):
    return body("M0 34C0 -8 54 -8 54 34Q40 42 27 34Q14 42 0 34Z", color, 4) + eyes(27, 20, 9, 5)


KINDS = {
    "jellyfish": Kind(
        jellyfish,
        grids=(3, 3),
        goal=lambda: scaled(2, moved(5, 14, small_jellyfish(PURPLE)), x=0, y=0),
        debris="bubble",
        hue=PURPLE,
    )
}


def make():
    effect("template_effectui_jellyfishtrail", *trail("#d9b8ff"))
    effect(
        "template_effectli_jellyfishwatersplash",
        particles(
            "drop",
            12,
            **{"from": "cone"},
            spread=50,
            radius=0.3,
            startSpeed=[2, 5],
            gravity=[0, -10, 0],
            lifetime=0.7,
            startSize=[0.15, 0.35],
            startColor=SKY,
        ),
    )
