"""Ice, over pieces and over mermaids: blocks that freeze together."""

from kinds.parts import *

SEAMS = {1: "#c4ecff", 2: "#8fd3f5"}


def ice(hp):
    cracks = crack(30, 16, WHITE, 1) + crack(78, 60, WHITE, 0.9) if hp == 1 else ""
    return (
        flat(box(5, 5, 118, 118, 12), "#8fd9ff", 0.4 + 0.2 * min(hp, 2)),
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
    for hp, seam in SEAMS.items():
        ground(f"ice{hp}", 14)
        address = f"cells/sprite_elicell_ice{hp}"
        picture(f"{address}lr", flat("M26 3H38V125H26Z", seam, 0.9), size=(64, 128))
        picture(f"{address}ud", flat("M3 26V38H125V26Z", seam, 0.9), size=(128, 64))
        picture(f"{address}corner", flat(box(22, 22, 20, 20, 7), seam, 0.9), size=(64, 64))
