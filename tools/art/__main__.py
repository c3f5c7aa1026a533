#!/usr/bin/env python3
"""python3 tools/art FOLDER draws the game's pictures and builds its scene objects from the descriptions in this folder.

What follows one rule is described once here; pictures and templates that stand alone can as well lie in assets/."""

import argparse
import pathlib

import activities
import board
import celebrate
import cleanup
import coinpusher
import combinations
import effects
import flights
import interface
import kinds
import output
import pieces
import pinball
import roles
import scenery
import windows
import world

GAMES = cleanup, coinpusher, pinball
WORLD = activities, scenery, world
parser = argparse.ArgumentParser(description=__doc__)
parser.add_argument("folder", type=pathlib.Path, metavar="FOLDER")
output.folder = parser.parse_args().folder
for part in (
    board,
    celebrate,
    combinations,
    effects,
    flights,
    interface,
    kinds,
    pieces,
    roles,
    *GAMES,
    *WORLD,
    windows,
):
    part.make()
output.remove_others()
