"""Everything on the board that is no piece, in a file for each kind or family. Its KINDS say how rows of the table of
cells look, by their names without hit points; its make(), if it has one, makes what else belongs to them."""

import importlib
import json
import pathlib
import re

from kinds.parts import breaking
from output import has, node, picture, sprite, template

FOLDER = pathlib.Path(__file__).parent
TABLE = FOLDER.parents[2] / "assets/GameData/Scheme/Json/Cell.json"


def draw(kind, hp, address):
    columns, rows = kind.grids
    if kind.grids == (1, 1):
        picture(address, *kind.draw(hp), margin=7.86 if kind.fills else 4)
    else:
        pivot = f"0.5 {0.5 if columns >= rows else 0.5 / rows}"
        picture(address, *kind.draw(hp), size=(128 * columns, 128 * rows), pivot=pivot)


def icon(kind, hp, address, margin):
    """The whole thing in one grid."""
    columns, rows = kind.grids
    if kind.goal or kind.grids == (1, 1):
        picture(address, *(kind.goal() if kind.goal else kind.draw(hp)), margin=margin)
    else:
        size = 128 * columns
        frame = f'<svg width="128" height="128" viewBox="0 {64 * (rows - columns)} {size} {size}">'
        picture(address, frame, *kind.draw(hp), "</svg>", margin=margin)


def make():
    kinds = {}
    for file in sorted(FOLDER.glob("[a-z]*.py")):
        module = importlib.import_module(f"kinds.{file.stem}")
        kinds |= getattr(module, "KINDS", {})
        getattr(module, "make", lambda: None)()

    for row in json.loads(TABLE.read_text())["CellList"]:
        family, hp = re.fullmatch(r"(.*?)(\d*)", row["Name"]).groups()
        if not (kind := kinds.get(family)):
            continue
        hp = int(hp or 1)

        def missing(folder, name):
            return name and not has(f"{folder}/{name}")

        if missing("pictures/cells", name := row["SpriteName"]):
            draw(kind, hp, f"cells/{name}")
        if missing("pictures/cells", name := row["GoalSprite"]):
            icon(kind, hp, f"cells/{name}", 12)
        if missing("pictures/goals", name := row["GoalUISprite"]):
            icon(kind, hp, f"goals/{name}", 3)
        for name in (row["TemplateName"], row["CollectTemplateName"]):
            if missing("templates/cells", name):
                template(
                    f"cells/{name}",
                    node("shadow", Sprite=sprite()),
                    node("skin1", Sprite=sprite()),
                    node("goalSkin", Sprite=sprite()),
                )
        if missing("templates/effects", name := row["DestroyEffectName"]):
            breaking(name, kind.hue, kind.debris)
