"""Stamps, and the album that they fly to."""

from kinds.parts import *
from outlines import outline, outlined

LEATHER, PAGE, BRASS, KRAFT = "#a8623a", "#fbeccb", "#f2c14e", "#dcb27c"


def paper(*scene, sky=SKY):
    """A stamp with a little picture."""
    teeth = "".join(circle(x, y, 7) for i in range(7) for x, y in [(16 + 16 * i, 14), (16 + 16 * i, 114)])
    sides = "".join(circle(x, 14 + 16.6 * i, 7) for i in range(7) for x in (16, 112))
    window = '<clipPath id="w"><path d="M24 22H104V106H24Z"/></clipPath>'
    return (
        body(box(14, 12, 100, 104, 2) + teeth + sides, WHITE, 3),
        window,
        flat(box(24, 22, 80, 84, 4), sky),
        group(*scene, clip_path="url(#w)"),
    )


SCENES = (
    paper(
        flat("M20 84Q50 76 64 84T108 84V110H20Z", BLUE),
        body("M44 78H86L78 92H52Z", RED, 3),
        body("M64 74V36L86 70Z", WHITE, 3),
    ),
    paper(
        flat(circle(82, 46, 13), YELLOW),
        body("M16 106L50 50L74 84L86 70L112 106Z", "#7f93c9", 3),
        flat("M50 50L40 66L50 62L58 64Z", WHITE),
        sky="#ffd7b0",
    ),
    paper(
        stroke("M64 104V66M64 92Q48 90 44 78M64 96Q80 92 84 82", GREEN, 6),
        body(flower(64, 54, 17, 13), PINK, 3),
        flat(circle(64, 54, 10), YELLOW),
        sky="#e6f7c8",
    ),
    paper(
        body("M34 64Q56 40 80 62L98 48V82L80 68Q56 90 34 64Z", ORANGE, 3),
        flat(circle(50, 62, 4.5), NIGHT),
        stroke("M64 54Q70 64 64 76", WHITE, 4),
        sky="#7fd6d0",
    ),
    paper(
        flat(circle(46, 44, 14), SHINE),
        flat(circle(52, 40, 12), "#5a5fae"),
        body(star(78, 74, 18, 8), YELLOW, 3),
        flat(star(44, 84, 8, 4), WHITE),
        sky="#5a5fae",
    ),
    paper(
        body("M64 62C50 34 26 40 34 60C26 74 44 88 64 68C84 88 102 74 94 60C102 40 78 34 64 62Z", PURPLE, 3),
        stroke("M64 56V84M64 56Q58 46 54 44M64 56Q70 46 74 44", NIGHT, 4),
        sky="#ffe6f0",
    ),
)


def envelope():
    return (
        body("M4 52L64 88L124 52V112Q124 120 116 120H12Q4 120 4 112Z", KRAFT, 4)
        + stroke("M8 116L50 82M120 116L78 82", dark(KRAFT, 0.25), 4, 0.8)
        + body(flower(64, 88, 10, 8, 7), RED, 3)
        + stroke("M58 88H70M64 82V94", dark(RED, 0.3), 4)
    )


def stamp(hp):
    return *SCENES[0], envelope() if hp > 1 else ""


def pocket():
    return (
        flat(box(20, 18, 88, 92, 4), "#e9d09c")
        + stroke(box(20, 18, 88, 92, 4), "#b98f52", 4, 0.9, stroke_dasharray="9 9")
        + stroke("M46 64H82M64 46V82", "#b98f52", 5, 0.35)
    )


def album(hp=0):
    return flat(box(4, 4, 120, 120, 6), PAGE), stroke(box(8, 8, 112, 112, 6), LEATHER, 12), pocket()


KINDS = {"stamp": Kind(stamp, debris="splinter", hue=KRAFT), "stampalbum": Kind(album, fills=True)}

SEALED, OPEN = {}, {"all/envelope": {"alpha": 0}}
PASTED = OPEN | {"all": {"scale": 0.82}}


def make():
    def moves(part, way, *beats):
        return {part: {way: [list(beat) for beat in beats]}}

    def turns(side):
        """It flutters like paper, to the side where it flies."""
        return clip(
            0.6,
            OPEN,
            moves={
                "all": {
                    "angle": [[0, 0], [0.15, -24 * side], [0.3, 0], [0.45, 20 * side], [0.6, 0]],
                    "scaleX": [[0, 1], [0.15, 0.72], [0.3, 1], [0.45, 0.78], [0.6, 1]],
                }
            },
        )

    def lands(side):
        return clip(
            0.3,
            OPEN,
            moves={
                "all": {"scale": [[0, 1], [0.12, 0.7], [0.22, 0.88], [0.3, 0.82]], "angle": [[0, 12 * side], [0.2, 0]]}
            },
        )

    torn = {
        "all/envelope": {
            "y": [[0, 0], [0.1, 0.08], [0.35, -0.7]],
            "angle": [[0, 0], [0.35, -35]],
            "alpha": [[0, 1], [0.2, 1], [0.35, 0]],
        }
    }
    shadow_turns = {
        f"flyrotation{i}": {"length": 0.6, "nodes": {"turning": turns(side)["nodes"]["all"]}}
        for i, side in ((1, 1), (2, -1))
    }
    animation(
        "stamp",
        {
            "lv2_idle": clip(2, SEALED, moves=moves("all", "angle", (0, 0), (0.5, 2), (1.5, -2), (2, 0))),
            "lv2_to_lv1": clip(0.35, SEALED, moves=torn | moves("all", "scale", (0, 1), (0.12, 1.12), (0.3, 1))),
            "lv1_idle": clip(2, OPEN, moves=moves("all", "angle", (0, 0), (0.5, 3), (1.5, -3), (2, 0))),
            "collect": clip(
                0.3,
                OPEN,
                moves=moves("all", "scale", (0, 1), (0.1, 0.85), (0.3, 1.25)) | moves("all", "angle", (0, 0), (0.3, 0)),
            ),
            "fly": clip(0.6, OPEN, moves=moves("all", "scale", (0, 1), (0.3, 1.05), (0.6, 1))),
            "flyrotation1": turns(1),
            "flyrotation2": turns(-1),
            "paste1": lands(1),
            "paste2": lands(-1),
            "paste_idle": clip(1, PASTED),
        },
        skins={
            f"stamp{i}": {"all": f"pictures/cells/sprite_elicell_stamp_scene{i}.svg"} for i in range(1, len(SCENES) + 1)
        },
    )
    animation("stampshadow", shadow_turns | {"fly": clip(0.6, {}, moves=moves("turning", "scale", (0, 1), (0.6, 1)))})
    for i, scene in enumerate(SCENES, 1):
        piece(f"stamp_scene{i}", *scene)
    name = "sprite_elicell_stamp_"
    template(
        "cells/template_elicell_stamp",
        node(
            "shadow",
            node("turning", node("picture", Sprite=sprite(f"cells/{name}scene1"))),
            Skeleton=moves_by("stampshadow"),
        ),
        node(
            "skeletal1",
            node(
                "all",
                part("envelope", name + "envelope", envelope(), order=1),
                Sprite=sprite(f"cells/{name}scene1"),
            ),
            group_of("template_effecteli_stapmtrail", *trail(SHINE), within="skeletal1/"),
            Skeleton=moves_by("stamp"),
        ),
    )

    # The album
    picture(f"cells/{name}mid", flat("M0 0H128V128H0Z", PAGE))
    picture(f"cells/{name}front", pocket())
    brass = body("M64 64H90Q84 84 64 90Z", BRASS, 3) + flat(circle(72, 72, 3), dark(BRASS, 0.3))
    outline((f"cells/{name}", ""), -7, (dark(LEATHER, 0.4), LEATHER), (17, 11), radius=3, corner=brass)
    glitter = sparks(SHINE, 4, 0.6)
    places = [("mid", (0, 0))] + [
        (f"{family}{i}", (0.64 * x, 0.64 * y))
        for family, corners in {
            "in": ((-1, -1), (1, -1), (1, 1), (-1, 1)),
            "out": ((-1, 1), (1, 1), (1, -1), (-1, -1)),
            "side": ((1, 1), (1, 1), (1, -1), (-1, 1)),
        }.items()
        for i, (x, y) in enumerate(corners)
    ]
    template(
        "cells/template_elicell_stampalbum",
        node(
            "root",
            *outlined(f"cells/{name[:-1]}", -1, f"cells/{name}mid"),
            node("skin_center", Sprite=sprite(f"cells/{name}front")),
        ),
        *(group_of(f"template_effecteli_stamp{where}", glitter, position=list(place)) for where, place in places),
        group_of("template_effecteli_particledissipation", smoke(PAGE, 4), sparks("#ffe08a", 5)),
    )
    effect("template_effecteli_stapmpost", flash(SHINE), ring("#ffe9a0"), sparks(SHINE, 8))
