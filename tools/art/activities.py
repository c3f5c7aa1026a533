"""What events of the home world bring into a level."""

from output import animation, moves_by, node, picture, sprite, template
from pieces import starfish, strawberry
from style import *


def make():
    picture(
        "items/sprite_eliactivity_box",
        body(box(16, 50, 96, 68, 10), PURPLE),
        flat(box(54, 50, 20, 68, 0), YELLOW),
        flat(box(16, 50, 96, 12, 4), dark(PURPLE, 0.25), 0.6),
        gloss(32, 84, 6, 14, 0),
    )
    picture(
        "items/sprite_eliactivity_boxlid",
        body(circle(48, 40, 16, 11) + circle(80, 40, 16, 11), YELLOW, 4),
        body(box(8, 48, 112, 26, 8), light(PURPLE, 0.2)),
        flat(box(54, 48, 20, 26, 0), YELLOW),
    )
    # It falls onto the board, opens while the pieces show and leave, and goes.

    def for_stage(end):
        return {
            "length": end,
            "nodes": {
                "chest": {
                    "scaleY": [[0, 0], [0.2, 1.2], [0.35, 0.85], [0.5, 1], [end - 0.25, 1], [end, 0]],
                    "scaleX": [[0, 0], [0.2, 0.85], [0.35, 1.15], [0.5, 1], [end - 0.25, 1], [end, 0]],
                },
                "chest/lid": {
                    "x": [[0, 0], [0.45, 0], [0.65, 0.6], [end, 0.6]],
                    "y": [[0, 0.35], [0.45, 0.35], [0.55, 0.8], [0.65, 0.2], [end, 0.2]],
                    "angle": [[0, 0], [0.45, 0], [0.65, -70], [end, -70]],
                },
                "chest/glow": {"scale": [[0, 0], [0.45, 0], [0.65, 2.6], [end - 0.3, 2.6], [end, 0]]},
            },
        }

    animation("winstreakbox", {f"stage{i}": for_stage(1.5 + 0.2 * i) for i in (1, 2, 3)})
    # The pieces of a stage stand in an arc above the box.
    stages = [
        node(
            f"stage{stage}",
            *(
                node(f"slot{slot + 1}", position=[(slot - stage / 2) * 0.95, 1.3 - 0.15 * abs(slot - stage / 2)])
                for slot in range(stage + 1)
            ),
        )
        for stage in (1, 2, 3)
    ]
    template(
        "effects/template_eliactivity_winstreakbox",
        node("slotgroup", *stages),
        node(
            "skeletal1",
            node(
                "chest",
                node("glow", Sprite=sprite("effects/glow", 4199, color=SHINE)),
                node("box", Sprite=sprite("items/sprite_eliactivity_box", 4200)),
                node("lid", Sprite=sprite("items/sprite_eliactivity_boxlid", 4201), position=[0, 0.35]),
            ),
            Skeleton=moves_by("winstreakbox"),
        ),
    )
    # The activities' buttons in the hall.
    picture("ui/sprite_ui_icon_strawberries", scaled(0.92, *strawberry()))
    picture("ui/sprite_ui_icon_starfish", scaled(0.92, *starfish()))
    handles = stroke("M34 34C10 32 14 66 40 66M94 34C118 32 114 66 88 66", dark(YELLOW, 0.5), 17) + stroke(
        "M34 34C10 32 14 66 40 66M94 34C118 32 114 66 88 66", YELLOW, 8
    )
    cup = body("M32 20H96V44C96 70 80 82 70 86V96H84V110H44V96H58V86C48 82 32 70 32 44Z", YELLOW, 5)
    picture("ui/sprite_ui_icon_race", handles, cup, flat(star(64, 46, 17, 8), WHITE), gloss(44, 34, 4, 10, 0))
