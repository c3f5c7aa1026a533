"""What a won level has brought."""

from windows.parts import button, image, label, panel, shade, window

WINDOW = window(
    shade(),
    panel(
        "Well done!",
        image("Img_Star1", "items/sprite_item_star", size=(190, 190), x=-220, y=220),
        image("Img_Star2", "items/sprite_item_star", size=(250, 250), y=260),
        image("Img_Star3", "items/sprite_item_star", size=(190, 190), x=220, y=220),
        image(
            "Img_Reward",
            "ui/sprite_ui_inset",
            image("Img_Icon", "items/sprite_item_gold", size=(120, 120), x=-100),
            label("Txt_Count", "50", 80, box=(240, 110), x=70),
            sliced=True,
            size=(560, 190),
            y=-30,
        ),
        button("Btn_Continue", "Continue", y=-280, size=(480, 150)),
        close=False,
    ),
    effect={},  # the compiled side moves it
)
