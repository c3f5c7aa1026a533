"""A question with two answers. What costs something has a picture and its price, and the window shows what the player has
of that."""

from windows.parts import BROWN, button, image, label, panel, shade, wallet, window

COIN = image("Img_Gold", "items/sprite_item_gold", size=(76, 76), at="right", x=-36, y=6, active=False)
WINDOW = window(
    shade(),
    panel(
        "",
        image(
            "Img_Item",
            "items/sprite_item_heart",
            size=(430, 230),
            at="top",
            y=-76,
            active=False,
            fields={"preserveAspect": True},
        ),
        wallet(active=False),
        label("Txt_Message", "", 48, BROWN, False, at="bottom", y=270, box=(740, 260)),
        button("Btn_Ok", "OK", x=-190, y=95, size=(340, 130), at="bottom", children=[COIN]),
        button("Btn_Cancel", "Cancel", "grey", x=190, y=95, size=(340, 130), at="bottom"),
        size=(880, 620),
        close=False,
    ),
)
