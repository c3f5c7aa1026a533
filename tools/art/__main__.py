#!/usr/bin/env python3
"""python3 tools/art FOLDER draws the game's pictures and builds its scene objects from the descriptions in this folder.

What follows one rule is described once here; pictures and templates that stand alone can as well lie in assets/."""

import pathlib
import sys

import output

output.folder = pathlib.Path(sys.argv[1])
import activities  # noqa: E402
import board  # noqa: E402
import celebrate  # noqa: E402
import cleanup  # noqa: E402
import coinpusher  # noqa: E402
import combinations  # noqa: E402
import effects  # noqa: E402
import flights  # noqa: E402
import interface  # noqa: E402
import kinds  # noqa: E402
import pieces  # noqa: E402
import pinball  # noqa: E402
import roles  # noqa: E402
import scenery  # noqa: E402
import windows  # noqa: E402
import world  # noqa: E402

GAMES = cleanup, coinpusher, pinball
WORLD = activities, scenery, world
for part in (board, celebrate, combinations, effects, flights, interface, kinds, pieces, roles, *GAMES, *WORLD, windows):
    part.make()
output.remove_others()
