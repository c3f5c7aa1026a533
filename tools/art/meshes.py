"""Meshes, joined from parts: the places, normals and colours of their corners, and triangles of those."""

import math

from output import data
from style import dark


def face(points, normals, color):
    """A flat polygon, or one that is bent as its normals say."""
    fan = [corner for i in range(1, len(points) - 1) for corner in (0, i, i + 1)]
    return points, normals, [color] * len(points), fan


def ball(place, radii, color, rows=7, columns=12):
    """A round body."""
    corners, normals = [], []
    for row in range(rows + 1):
        up = math.pi * row / rows
        for column in range(columns):
            around = 2 * math.pi * column / columns
            way = (math.sin(up) * math.cos(around), math.cos(up), math.sin(up) * math.sin(around))
            corners.append([p + r * w for p, r, w in zip(place, radii, way)])
            length = math.sqrt(sum((w / r) ** 2 for w, r in zip(way, radii)))
            normals.append([w / r / length for w, r in zip(way, radii)])
    triangles = []
    for row in range(rows):
        for column in range(columns):
            a, b = row * columns + column, row * columns + (column + 1) % columns
            triangles += [a, a + columns, b, b, a + columns, b + columns]
    return corners, normals, [color] * len(corners), triangles


def cuboid(wide, high, deep, color):
    """The faces of one that stands on the ground; its walls are darker than its top."""
    corners = [(x, y, z) for x in (-wide, wide) for y in (0, high) for z in (-deep, deep)]
    faces = []
    for i, around in enumerate([(0, 1, 3, 2), (4, 6, 7, 5), (0, 4, 5, 1), (2, 3, 7, 6), (0, 2, 6, 4), (1, 5, 7, 3)]):
        way = [0, 0, 0]
        way[i // 2] = -1 if i % 2 == 0 else 1
        faces.append(
            face([corners[corner] for corner in around], [way] * 4, color if way[1] > 0 else dark(color, 0.42))
        )
    return faces


def mesh(address, *parts):
    """Writes one; its parts may do without normals."""
    whole = {"positions": [], "normals": [], "colors": [], "triangles": []}
    for positions, normals, colors, triangles in parts:
        first = len(whole["positions"])
        whole["positions"] += positions
        whole["normals"] += normals
        whole["colors"] += colors
        whole["triangles"] += [first + corner for corner in triangles]
    data(address, {name: values for name, values in whole.items() if values})
