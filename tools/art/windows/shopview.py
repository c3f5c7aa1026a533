"""What gold costs. ShopView.lua has an offer for each row."""

from windows.parts import BROWN, button, image, label, panel, shade, window


def offer(index, coins):
    heap = [
        image(f"Img_Coin{i}", "items/sprite_item_gold", size=(96, 96), at="left", x=30 + 34 * i, y=(i % 2) * 14 - 4)
        for i in range(coins)
    ]
    return image(
        f"Img_Offer{index}",
        "ui/sprite_ui_inset",
        *heap,
        label("Txt_Gold", "500", 56, BROWN, False, "left", (220, 80), at="left", x=250),
        button("Btn_Buy", "$0.99", "green", (240, 108), 46, at="right", x=-20, y=2),
        sliced=True,
        size=(760, 150),
        at="top",
        y=-130 - 170 * (index - 1),
    )


SHADE = shade()
SHADE["rect"]["size"] = [600, 600]  # also below notches, which the window leaves free
WINDOW = window(
    SHADE, panel("Shop", *[offer(i, i) for i in range(1, 5)], size=(880, 870)), SafeAreaAdapter={"calUpdate": True}
)
