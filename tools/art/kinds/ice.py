"""Ice, over pieces and over mermaids: blocks that freeze together."""

from kinds.parts import *

COLOR = "#8fd9ff"
# From one block to the next, as far as their round corners leave room; the tips of four meet where four blocks do.
SEAM = "M15 5Q27 5 27 17V111Q27 123 15 123H27L31 128H33L37 123H49Q37 123 37 111V17Q37 5 49 5H37L33 0H31L27 5Z"


def strength(hp):
    return 0.4 + 0.2 * min(hp, 2)


def ice(hp):
    cracks = crack(30, 16, WHITE, 1) + crack(78, 60, WHITE, 0.9) if hp == 1 else ""
    return (
        flat(box(5, 5, 118, 118, 12), COLOR, strength(hp)),
        stroke(box(8, 8, 112, 112, 10), WHITE, 3 + hp, 0.9),
        stroke("M18 40L40 18M20 62L62 20", WHITE, 6, 0.8),
        cracks,
        "".join(
            body(polygon((x, y), (x + 14, y + 6), (x + 8, y + 20), (x - 6, y + 14)), "#8fd3f5", 2)
            for x, y in [(22, 90), (96, 22), (92, 92)][: hp if hp > 1 else 0]
        ),
    )


KINDS = {
    "ice": Kind(
        ice,
        fills=True,
        goal=lambda: (body(box(10, 10, 108, 108, 18), "#6fbfe8", 4), *ice(1)),
        debris="splint",
        hue="#c9eeff",
    )
}


def make():
    cover("ice")
    piece("ice1_hasmermaid", *ice(1), flat(circle(64, 64, 40), WHITE, 0.18), margin=7.86)
    for hp in (1, 2):
        ground(f"ice{hp}", 14)
        address = f"cells/sprite_elicell_ice{hp}"
        seam = flat(SEAM, COLOR, strength(hp))
        picture(f"{address}lr", seam, size=(64, 128))
        picture(f"{address}ud", group(seam, transform="matrix(0 1 1 0 0 0)"), size=(128, 64))
        picture(f"{address}corner", flat(box(27, 27, 10, 10, 3), COLOR, strength(hp)), size=(64, 64))
