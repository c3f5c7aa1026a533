"""An event of the home world: how far the player has come, or who is ahead."""

from output import moves_by
from windows.parts import BROWN, image, label, panel, place, progress, shade, window


def prize(**layout):
    """Room for three things and how many there are of each."""
    things = (
        image(
            f"Img_Prize{i + 1}",
            "items/sprite_item_gold",
            label("Txt_Count", "", 34, box=(80, 44), y=-24),
            size=(78, 78),
            at="right",
            x=-84 * i,
        )
        for i in range(3)
    )
    return place("Tra_Prize", *things, size=(250, 90), **layout)


def goal(number):
    """A number of points that pays."""
    return image(
        f"Img_Goal{number}",
        "ui/sprite_ui_inset",
        label("Txt_Goal", "", 52, BROWN, False, "left", (200, 80), at="left", x=36),
        image("Img_Check", "ui/sprite_ui_check", size=(76, 76), at="left", x=170),
        prize(at="right", x=-30),
        sliced=True,
        size=(740, 104),
        at="top",
        y=-240 - 118 * (number - 1),
    )


def rival(number):
    """Someone who takes part, the best one on top."""
    return image(
        f"Img_Rival{number}",
        "ui/sprite_ui_inset",
        *([image("Img_Medal", f"ui/sprite_ui_medal{number}", size=(84, 84), at="left", x=17)] if number < 4 else []),
        label("Txt_Rank", str(number), 52, BROWN, False, box=(70, 80), at="left", x=24),
        label("Txt_Name", "", 46, BROWN, False, "left", (186, 80), at="left", x=118),
        prize(at="right", x=-180),
        label("Txt_Score", "", 50, BROWN, False, "right", (130, 80), at="right", x=-30),
        image("Img_Own", "ui/sprite_ui_frame", sliced=True, at="fill", active=False),
        sliced=True,
        size=(740, 104),
        at="top",
        y=-118 * (number - 1),
    )


HEAD = place(  # what it is about, in front of slow rays
    "Tra_Head",
    image("Img_Rays", "ui/sprite_ui_rays", size=(760, 760), Skeleton=moves_by("rays", "turn")),
    image("Img_Head", "ui/sprite_ui_icon_race", size=(300, 300)),
    at="top",
    y=250,
)
WINDOW = window(
    shade(),
    panel(
        "",
        label("Txt_About", "", 42, BROWN, False, box=(740, 130), at="top", y=-110),
        place(
            "Tra_Points",
            progress("Tra_Anim/Tra_Points/", at="top", y=-60),
            label("Txt_Points", "", 56, BROWN, False, box=(500, 90), at="top", y=-130),
            *(goal(number) for number in range(1, 4)),
            size=(760, 600),
            at="top",
            y=-240,
        ),
        place("Tra_Rivals", *(rival(number) for number in range(1, 6)), size=(760, 600), at="top", y=-260),
        label("Txt_Time", "", 40, BROWN, False, box=(700, 60), at="bottom", y=50),
        size=(880, 1000),
        behind=[HEAD],
    ),
)
