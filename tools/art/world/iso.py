"""Things that stand on the ground, seen by the home world's camera: a corner of them points to the viewer. Places are
(x, y) in cells, x to the lower right and y to the lower left, and a height in pixels; the origin is the middle of what
they stand on."""

import math

from meshes import face, mesh
from output import node, picture, template
from style import *

WIDE, HIGH = 36.203869, 25.6  # from a cell's middle to its corners


def at(x, y, z=0):
    return (WIDE * (x - y), HIGH * (x + y) - 0.7071 * z)


def shape(*points):
    return polygon(*(at(*point) for point in points))


def way(*points):
    """Open, from one place to the next."""
    return "M" + "L".join("{:.1f} {:.1f}".format(*at(*point)) for point in points)


def flat_on(x, y, *parts, z=0):
    """A drawing that lies there, 51 units to a cell, its x axis along that of the cells."""
    ox, oy = at(x, y, z)
    return group(*parts, transform=f"matrix(.7071 .5 -.7071 .5 {ox:.1f} {oy:.1f})")


def on_left(x, y, *parts, z=0):
    """A drawing on a wall along x, beginning at its left end; its y grows downwards."""
    ox, oy = at(x, y, z)
    return group(*parts, transform=f"matrix(.7071 .5 0 .7071 {ox:.1f} {oy:.1f})")


def on_right(x, y, *parts, z=0):
    """The same for a wall along y, beginning at the corner that points to the viewer."""
    ox, oy = at(x, y, z)
    return group(*parts, transform=f"matrix(.7071 -.5 0 .7071 {ox:.1f} {oy:.1f})")


def standing(x, y, *parts, z=0, size=1):
    """A drawing that faces the viewer."""
    ox, oy = at(x, y, z)
    return group(*parts, transform=f"translate({ox:.1f} {oy:.1f}) scale({size})")


def block(x0, y0, x1, y1, z0, z1, color, top=None, line=3):
    """A box: its outline, both walls and its top."""
    left = shape((x0, y1, z0), (x1, y1, z0), (x1, y1, z1), (x0, y1, z1))
    right = shape((x1, y1, z0), (x1, y0, z0), (x1, y0, z1), (x1, y1, z1))
    lid = shape((x0, y0, z1), (x1, y0, z1), (x1, y1, z1), (x0, y1, z1))
    return (
        stroke(left + right + lid, dark(color, 0.5), 2 * line)
        + flat(left, light(color, 0.12))
        + flat(right, dark(color, 0.14))
        + flat(lid, top or light(color, 0.4))
    )


def hip(x0, y0, x1, y1, z, height, color, flat_part=0.3, line=3):
    """A roof whose four sides lean to the middle."""
    cx, cy = (x0 + x1) / 2, (y0 + y1) / 2
    dx, dy = (x1 - x0) / 2 * flat_part, (y1 - y0) / 2 * flat_part
    a, b, c, d = (cx - dx, cy - dy), (cx + dx, cy - dy), (cx + dx, cy + dy), (cx - dx, cy + dy)
    top = z + height
    left = shape((x0, y1, z), (x1, y1, z), (*c, top), (*d, top))
    right = shape((x1, y1, z), (x1, y0, z), (*b, top), (*c, top))
    back = shape((x0, y0, z), (x1, y0, z), (*b, top), (*a, top)) + shape((x0, y0, z), (x0, y1, z), (*d, top), (*a, top))
    lid = shape(*((*point, top) for point in (a, b, c, d)))
    rows = ""
    for share in (0.28, 0.56, 0.82):
        mix2 = lambda p, q: (p[0] + (q[0] - p[0]) * share, p[1] + (q[1] - p[1]) * share, z + height * share)
        points = [mix2(p, q) for p, q in (((x0, y1), d), ((x1, y1), c), ((x1, y0), b))]
        rows += stroke(way(*points), dark(color, 0.3), 2.5, 0.55)
    return (
        stroke(left + right + back + lid, dark(color, 0.5), 2 * line)
        + flat(back, dark(color, 0.2))
        + flat(left, light(color, 0.15))
        + flat(right, dark(color, 0.12))
        + rows
        + flat(lid, light(color, 0.4))
    )


def gable(x0, y0, x1, y1, z, height, color, end, steps=2):
    """A roof along y, whose end shows to the lower left: it is pointed, or round with more steps."""
    turns = [math.pi * i / steps for i in range(steps + 1)]
    edge = [((x0 + x1) / 2 - (x1 - x0) / 2 * math.cos(turn), z + height * math.sin(turn)) for turn in turns]
    strips = [shape((a, y0, p), (a, y1, p), (b, y1, q), (b, y0, q)) for (a, p), (b, q) in zip(edge, edge[1:])]
    front = shape(*((x, y1, top) for x, top in edge))
    shades = [mix(light(color, 0.35), dark(color, 0.16), i / (steps - 1)) for i in range(steps)]
    return (
        stroke("".join(strips) + front, dark(color, 0.5), 6)
        + "".join(flat(strip, shade, stroke=shade) for strip, shade in zip(strips, shades))
        + stroke(front, light(color, 0.15), 7)
        + flat(front, end)
    )


def shadow(x0, y0, x1, y1):
    """On the ground, towards the right."""
    return flat(shape((x0, y0), (x1 + 0.5, y0 - 0.5), (x1 + 0.9, y1 - 0.2), (x1, y1), (x0, y1)), "#1d4a2a", 0.22)


def stand(name, side, height, *parts, folder="world"):
    """The picture of something on a square of cells, held in the middle of that."""
    width = round(2 * WIDE * side + 48)
    below, above = HIGH * side + 24, max(height * 0.7071 + 24, HIGH * side + 24)
    picture(
        f"{folder}/{name}",
        group(*parts, transform=f"translate({width / 2} {above:.0f})"),
        size=(width, round(above + below)),
        pivot=f"0.5 {below / (above + below):.4f}",
    )


def touch_shape(name, *corners):
    """What can be touched of a standing picture: a polygon in units of 100 pixels, nearer to the camera than the ground
    before it."""
    mesh(f"world/touched/{name}", face([(x, y, 0) for x, y in corners], [], WHITE))
    template(
        f"world/template_build_box{name}",
        node(
            "mesh",
            tag="BuildBoxCollider",
            layer="3D",
            position=[0, 0, -1.5],
            Collider={"shape": "mesh", "mesh": f"world/touched/{name}.json"},
        ),
    )
