#!/usr/bin/env python3
"""Draws the flights of special pieces into assets/GameData/Config/FlightCurves.json. Run it after changing a shape.

A flight lifts off in a small loop, approaches its target, and lands in an arc that comes from outside. Lengths are in
grids, speeds in grids a second. Keys: see PropApi::GetFlyCurveDataKey.
"""
import argparse
import json
import math
import pathlib

argparse.ArgumentParser(description=__doc__).parse_args()

POINTS = 14


def bezier(*controls):
    """Points on the curve, from (0, 0)."""
    def at(points, t):
        while len(points) > 1:
            points = [((1 - t) * x + t * u, (1 - t) * y + t * v) for (x, y), (u, v) in zip(points, points[1:])]
        return points[0]
    return [[round(c, 4) for c in at([(0, 0), *controls], i / (POINTS - 1))] for i in range(POINTS)]


def turned(points, degrees, mirrored):
    a = math.radians(degrees)
    flip = -1 if mirrored else 1
    return [(x * flip * math.cos(a) - y * math.sin(a), x * flip * math.sin(a) + y * math.cos(a)) for x, y in points]


def path(controls, speed, height):
    return {"points": bezier(*controls), "speed": speed, "height": height}


def speeds(begin, end, count=8):
    return [round(begin + (end - begin) * i / (count - 1), 2) for i in range(count)]


paths = {}
# Up, right, down, left as the piece was swapped; two loops each, and a wider one for combined pieces.
for direction, degrees in enumerate((0, -90, 180, 90)):
    for variant in (0, 1):
        for combined in (0, 1):
            size = 1.3 if combined else 1
            loop = [(0.9 * size, 0.3 * size), (0.8 * size, 1.5 * size), (-0.4 * size, 1.2 * size)]
            key = 10 * (1000 + 10 * direction + variant) + combined
            paths[key] = path(turned(loop, degrees, variant), speeds(3, 7), [[0, 0], [1, 1]])
# Twelve sectors, clockwise from straight up; near and far; single and combined.
for sector in range(12):
    degrees = -(15 + 30 * sector)
    for far in (0, 1):
        for combined in (0, 1):
            length = 1.2 if far else 0.8
            arc = [(0.35, 0.4 * length), (0.3, 0.8 * length), (0, length)]
            key = 20000 + 10 * (10 * (sector + 1) + far) + combined
            paths[key] = path(turned(arc, degrees, sector >= 6), speeds(9, 12), [[0, 1], [1, 0]])

approach = [{"speed": speeds(6, 8 + band * 0.8)} for band in range(13)]
curves = {"paths": paths, "approach": approach, "approachCombined": approach,
          "rocket": [{"speed": speeds(4, 10 + band)} for band in range(13)]}
target = pathlib.Path(__file__).parent.parent / "assets/GameData/Config/FlightCurves.json"
lines = [f'    "{key}": {json.dumps(value)}' for key, value in paths.items()]
rest = [f'"{name}": {json.dumps(curves[name])}' for name in ("approach", "approachCombined", "rocket")]
target.write_text('{"paths": {\n' + ",\n".join(lines) + "\n},\n" + ",\n".join(rest) + "}\n")
