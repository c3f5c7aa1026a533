"""What lies under the pieces: the tiles of the grid with their border, and the scenery."""

from effects import SHRINK, effect, particles
from outlines import outline, outlined
from output import animation, moves_by, node, picture, sprite, template
from style import *

TILE = "#4c5c92"
# Around the board, by the middle of a part's name and its end: the colours of the edge and of its outline.
EDGES = {("grid_", ""): (SAND, "#8a5a33"), ("grid2_", ""): (WHITE, "#4f7396"), ("grid_", "_g"): (WHITE, WHITE)}


def tile(color):
    return (
        flat("M0 0H128V128H0Z", "#36427a"),
        flat(box(3, 3, 122, 122, 20), "#6173ae"),
        flat(box(3, 3, 122, 119, 20), "#3f4d86"),
        flat(box(3, 6, 122, 116, 20), color),
    )


# What a hinted move would match, drawn in grids around the picture's middle: the outline of each shape.
HINTS = {
    "rowcol": ["****"],
    "fly": ["**", "**"],
    "bomb01": ["***", ".*.", ".*."],
    "bomb02": ["*..", "*..", "***"],
    "rainbow": ["*****"],
    "combine": ["**"],
}


def hint(rows):
    grids = {(x, y) for y, row in enumerate(rows) for x, mark in enumerate(row) if mark == "*"}
    # Boxes that reach into their neighbours melt into one shape.
    shape = "".join(
        box(14 + 128 * x, 14 + 128 * y, 100 + 128 * ((x + 1, y) in grids), 100, 26)
        + box(14 + 128 * x, 14 + 128 * y, 100, 100 + 128 * ((x, y + 1) in grids), 26)
        for x, y in sorted(grids)
    )
    if rows == ["**", "**"]:
        shape = box(14, 14, 228, 228, 26)
    size = (128 * len(rows[0]), 128 * len(rows))
    hole = f'<mask id="m"><path d="M0 0H{size[0]}V{size[1]}H0Z" fill="#fff"/><path d="{shape}" fill="#000"/></mask>'
    return size, (hole, group(stroke(shape, "#e0762a", 20), stroke(shape, SHINE, 11), mask="url(#m)"))


def portal(color):
    """The hole that pieces sink into, and the rim in front of them."""
    back = body(circle(64, 64, 58, 20), dark(color, 0.2), 4) + flat(circle(64, 64, 46, 13), "#2a3358")
    front = body("M6 64C10 96 118 96 122 64C112 82 16 82 6 64Z", color, 4) + stroke(
        "M26 82Q64 92 100 82", light(color, 0.6), 4, 0.8
    )
    return back, front


def basket():
    weave = "".join(f"M{24 + 14 * i} 66l5 30" for i in range(6))
    return (
        body("M8 54H120L104 106Q102 112 94 112H34Q26 112 24 106Z", WOOD),
        stroke(weave, dark(WOOD, 0.25), 4, 0.7),
        body(box(4, 46, 120, 18, 9), light(WOOD, 0.15), 4),
    )


# What the parts of the ground do when something passes.
DIP = {
    "length": 0.3,
    "nodes": {"": {"scaleX": [[0, 1], [0.1, 1.12], [0.3, 1]], "scaleY": [[0, 1], [0.1, 0.85], [0.3, 1]]}},
}
REST = {"length": 1, "nodes": {"": {"scale": [[0, 1], [1, 1]]}}}


def make():
    animation("ground", {"rebound": DIP, "idle": REST})
    for name, color in (("enter", BLUE), ("exit", ORANGE)):
        # The game turns the entrance upside down.
        turn = {"transform": "matrix(1 0 0 -1 0 128)"} if name == "enter" else {}
        for part, drawn in zip(("back", "front"), portal(color)):
            picture(f"board/sprite_elienv_slide{name}_{part}", group(drawn, **turn))
        bubbles = particles(
            "spark",
            rate=5,
            radius=0.4,
            startSpeed=0.25,
            lifetime=[0.6, 1.1],
            startSize=[0.1, 0.25],
            startColor=light(color, 0.6),
            sizeOverLife=SHRINK,
        )
        effect(f"template_effecteli_slide{name}", bubbles)
    skins = node("skin1", Sprite=sprite(order=305)), node("skin2", Sprite=sprite(order=190))
    template("board/template_elienv_slide", node("skinRoot", *skins))
    # Where a carpet spreads to, by the side that it comes from.
    comes = {
        "down": ("y", 1.28),
        "up": ("y", -1.28),
        "left": ("x", 1.28),
        "right": ("x", -1.28),
        "mid_rl": ("scaleX", 0),
        "mid_ud": ("scaleY", 0),
    }
    animation(
        "carpet",
        {
            name: {
                "length": 0.4,
                "nodes": {
                    "skin": {way: [[0, start], [0.4, 1 if way.startswith("s") else 0]], "alpha": [[0, 0], [0.2, 1]]}
                },
            }
            for name, (way, start) in comes.items()
        },
    )
    template(
        "effects/template_effecteli_footcloth_generate",
        node(
            "skeletal",
            node("skin", Sprite=sprite("cells/sprite_elicell_footcloth")),
            Skeleton=moves_by("carpet"),
        ),
    )
    picture("board/sprite_elienv_birdexit", *basket())
    template(
        "board/template_elienv_birdexit0",
        node(
            "skeletal",
            node("skin", Sprite=sprite("board/sprite_elienv_birdexit", 198)),
            Skeleton=moves_by("ground"),
        ),
    )
    animation("hint", {"pulse": {"length": 1, "nodes": {"RNode/skin": {"alpha": [[0, 0.3], [0.5, 1], [1, 0.3]]}}}})
    for name, rows in HINTS.items():
        size, parts = hint(rows)
        picture(f"effects/sprite_effecteli_wireframe_{name}", *parts, size=size)
        template(
            f"effects/template_effecteli_wireframe_{name}",
            node("RNode", node("skin", Sprite=sprite(f"effects/sprite_effecteli_wireframe_{name}", 195))),
            Skeleton=moves_by("hint", "pulse"),
        )
    picture("board/sprite_elienv_grid", *tile(TILE))
    picture("board/sprite_elienv_grid_g", flat("M0 0H128V128H0Z", WHITE))
    for (start, end), (edge, line) in EDGES.items():
        shine = edge if edge == line else light(edge, 0.7)  # boards for films have one colour
        outline((f"board/sprite_elienv_{start}", end), 3, (line, edge, shine), (14, 8, 3))
    template("board/template_elienv_grid", *outlined())
    outline(("board/sprite_elienv_maskgrid_", ""), 4, ("#e0762a", SHINE), (14, 8))
