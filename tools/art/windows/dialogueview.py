"""A dialogue of the story: the roles come to Tra_Stage, the text lies before them. A touch anywhere goes on."""

from output import animation, moves_by
from windows.parts import BROWN, FADES, button, image, label, place, safe, window

animation("next", {"Bob": {"length": 0.9, "nodes": {"Img_Next": {"y": [[0, 0], [0.45, 12], [0.9, 0]]}}}})
ABOVE_ROLES = {"UIDepth": {"IsUI": True, "Order": 20}}
SKIP = button("Btn_Skip", "Skip", "blue", (220, 100), 40, at="topright", x=-24, y=-24, **ABOVE_ROLES)
WINDOW = window(
    image(
        "Btn_Next",
        "ui/sprite_ui_white",
        at="fill",
        touch=True,
        fields={"color": "#18246238"},
        Button={"pressedScale": 1},
    ),
    place("Tra_Stage", at="bottom", size=(1080, 0), y=670),
    image(
        "Img_Panel",
        "ui/sprite_ui_panel",
        label("Txt_Speak", "", 50, BROWN, False, y=2, box=(860, 210)),
        image(
            "Img_Name",
            "ui/sprite_ui_plate",
            label("Txt_Name", "", 44, box=(260, 60)),
            sliced=True,
            size=(300, 80),
            at="topleft",
            x=50,
            y=44,
        ),
        place(
            "Tra_Next",
            image("Img_Next", "ui/sprite_common_icon_arrow02", size=(56, 66)),
            at="bottomright",
            size=(56, 66),
            x=-22,
            y=34,
            Skeleton=moves_by("next", "Bob"),
        ),
        sliced=True,
        at="bottom",
        size=(1000, 320),
        y=130,
        **ABOVE_ROLES,
    ),
    safe("Tra_Safe", SKIP),
    effect=FADES,
)
