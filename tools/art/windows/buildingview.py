"""A building of the home world and its next stage."""

from windows.parts import BROWN, button, image, label, panel, place, shade, window

PRICE = (
    image("Img_Icon", "items/sprite_item_money", size=(74, 74), at="right", x=-190, y=6),
    label("Txt_Price", "200", 58, box=(150, 80), at="right", x=-30, y=6, align="left"),
)
WINDOW = window(
    shade(),
    panel(
        "Café",
        image("Img_Picture", "ui/sprite_ui_white", size=(720, 640), y=10, fields={"preserveAspect": True}),
        place(  # one for each stage
            "Tra_Stars",
            image("Img_Star", "items/sprite_item_star", size=(110, 110)),
            size=(800, 110),
            at="top",
            y=-70,
            LayoutGroup={"direction": "horizontal", "spacing": [20, 0], "align": [0.5, 0.5]},
        ),
        image(  # what its next stage brings
            "Img_Gift",
            "ui/sprite_ui_inset",
            image("Img_Icon", "ui/sprite_ui_white", size=(130, 110), fields={"preserveAspect": True}),
            image(
                "Img_Plus",
                "ui/sprite_ui_round_green",
                image("Img_Sign", "ui/sprite_ui_icon_plus", size=(44, 44), y=2),
                size=(60, 60),
                at="topleft",
                x=-16,
                y=16,
            ),
            sliced=True,
            size=(170, 150),
            x=310,
            y=-190,
        ),
        label("Txt_Done", "", 48, BROWN, False, box=(720, 90), at="bottom", y=90),
        button("Btn_Build", "Build", "green", (560, 150), 56, PRICE, text_x=-130, at="bottom", y=64),
        size=(860, 1010),
    ),
)
