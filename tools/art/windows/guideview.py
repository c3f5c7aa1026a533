"""What lies over the game while something is taught; see guide/GuideView.h."""

from output import animation, moves_by
from windows.parts import BROWN, button, canvas, image, label, place, safe, window

DARK = "#0c1440a0"
LIGHTER = "#0c144070"  # for the mask over windows, which darken the rest themselves
ABOVE = 7999  # what is raised out of the darkness

# The finger touches, or comes from a neighbouring grid's middle, or goes there.
GRID = 112
PRESS = {"scale": [[0, 1], [0.25, 0.86], [0.5, 1], [0.9, 1]]}
SLIDES = {"down": ("y", 0, -GRID), "left": ("x", 0, -GRID), "rihgt": ("x", -GRID, 0), "up": ("y", -GRID, 0)}


def slide(axis, start, end):
    return {
        axis: [[0, start], [0.25, start], [0.8, end], [1.2, end]],
        "scale": [[0, 1], [0.2, 0.86], [0.8, 0.86], [1, 1]],
        "alpha": [[0, 0], [0.15, 1], [1, 1], [1.2, 0]],
    }


animation("finger", {"clik": {"length": 0.9, "nodes": {"Img_Finger": PRESS}}}
| {name: {"length": 1.2, "nodes": {"Img_Finger": slide(*way)}} for name, way in SLIDES.items()})


def mask(name, component, **fields):
    return place(name, at="fill", active=False, **{component: {"color": DARK, "raycastTarget": True} | fields})


def arrow(name, turn):
    return image(
        name, "ui/sprite_common_icon_arrow0" + turn, size=(110, 130), active=False, **canvas(ABOVE)
    )


def half(name, x, turned):
    """Of the window's frame; it follows its height."""
    part = image(name, "ui/sprite_common_panel06", sliced=True, size=(440, 220), x=x)
    return part | ({"scale": [-1, 1, 1]} if turned else {})


POP = place(
    "pop1",
    half("ImgBgL", -220, False),
    half("ImgBgR", 220, True),
    place(
        "ImgBg",
        label("TxtInfo", "", 48, BROWN, False, x=92, y=4, box=(620, 170)),
        image("Img_Mara", "roles/mara_portrait", size=(216, 200), x=-322, y=14),
        size=(880, 220),
    ),
    size=(880, 220),
    active=False,
    **canvas(ABOVE),
)
SKIP = button("BtnSkip", "Skip", "blue", (220, 100), 40, at="topright", x=-24, y=-24, active=False, **canvas(ABOVE))
SKIP["children"][0]["Localize"] = {"term": "Skip"}
WINDOW = window(
    place(  # over the bars of the level, but not over the board
        "UIMaskInLevel",
        place("Top", at="top-wide", size=(0, 420), TouchArea={}),
        place("Bottom", at="bottom-wide", size=(0, 300), TouchArea={}),
        at="fill",
        active=False,
    ),
    mask("FullMask", "FullMask", color=LIGHTER),
    mask("CircleHollowedMask", "HollowedMask"),
    mask("RectangleHollowedMask", "HollowedMask"),
    mask("BoardHollowedMask", "BoardHollowedMask"),
    arrow("ArrowUp", "1"),
    arrow("ArrowDown", "2"),
    POP,
    place(
        "Finger",
        image("Img_Finger", "ui/sprite_ui_finger", size=(190, 190)),
        Skeleton=moves_by("finger"),
        **canvas(ABOVE + 1),
    ),
    safe("Tra_Safe", SKIP),
    GuideView={
        "UIMaskInLevel": "UIMaskInLevel",
        "ArrowUp": "ArrowUp",
        "ArrowDown": "ArrowDown",
        "BtnSkip": "Tra_Safe/BtnSkip",
        "FullMask": "FullMask",
        "CircleHollowedMask": "CircleHollowedMask",
        "RectangleHollowedMask": "RectangleHollowedMask",
        "BoardHollowedMask": "BoardHollowedMask",
        "Finger": "Finger",
    },
    CanvasGroup={},
)
