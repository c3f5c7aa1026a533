"""What any shape of grids is drawn with: a tile in each grid or between four of them, and the parts of its border."""

from output import node, picture, sprite
from style import *


def outline(address, away, colors, widths, fill=None, radius=18, corner=""):
    """The twelve parts with which any shape of grids gets its border, so far away from it; below 0 lies inside. The
    middle of a picture is a corner of grids. The first lies at the upper left corner of a tile, or at the lower left
    for the corners that the shape has inwards; the others turn clockwise. With a fill they are the shape itself, and
    between four grids it needs only a tile. A corner is drawn onto those that point outwards."""
    start, end = address
    near, far = 64 - away, 64 + away
    curve = 72 - far

    def draw(name, line, rest, turn=0, more=""):
        inside = flat(line + rest, fill) if fill else ""
        edge = "".join(
            f'<path d="{line}" fill="none" stroke="{color}" stroke-width="{width}"/>'
            for color, width in zip(colors, widths)
        )
        picture(f"{start}{name}{end}", turned(turn, inside, edge, more))

    sides = [
        (f"M0 {near}H128", "V128H0Z"),
        (f"M{far} 0V128", "H0V0Z"),
        (f"M0 {far}H128", "V0H0Z"),
        (f"M{near} 0V128", "H128V0Z"),
    ]
    for i in range(4):
        draw(f"in{i}", f"M{far} 128V72A{curve} {curve} 0 0 1 72 {far}H128", "V0H0V128Z", 90 * i)
        bend = f"M{near} 128V{near + radius}A{radius} {radius} 0 0 1 {near + radius} {near}H128"
        draw(f"out{i}", bend, "V128Z", 90 * i, corner)
        draw(f"side{i}", *sides[i])


def outlined(pictures=None, order=0, tile=None):
    """The objects that show such a shape; they get their pictures later where none are given."""
    parts = [f"{part}{i}" for part in ("in", "out", "side") for i in range(4)]
    return [
        node("skin1", Sprite=sprite(tile or pictures, order - 3)),
        *(node(f"skin_{part}", Sprite=sprite(pictures and f"{pictures}_{part}", order)) for part in parts),
    ]
