"""What a won level has brought."""

from windows.parts import backdrop, image, label, panel, shade, window

WINDOW = window(
    backdrop("beach"),  # the level's own has gone by then
    shade(),
    image("Img_Rays", "ui/sprite_ui_rays", size=(1900, 1900), y=240),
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
        close=False,
    ),
    effect={},  # the compiled side moves it
)
