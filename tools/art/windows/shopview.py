"""Gold for money, and boosters for gold. ShopView.lua has an offer for each row, and goods for each column."""

from windows.parts import BROWN, button, image, label, panel, shade, wallet, window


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
        y=-190 - 170 * (index - 1),
    )


def goods(index):
    coin = image("Img_Gold", "items/sprite_item_gold", size=(60, 60), at="right", x=-22, y=5)
    count = image(
        "Img_Count", "ui/sprite_ui_badge", label("Txt_Count", "3", 34, box=(54, 46)), size=(64, 64), x=62, y=8
    )
    return image(
        f"Img_Goods{index}",
        "ui/sprite_ui_inset",
        image("Img_Item", "items/sprite_item_hammer", size=(140, 140), at="top", y=-16),
        count,
        button("Btn_Buy", "60", "green", (204, 100), 46, at="bottom", y=18, text_x=-24, children=[coin]),
        sliced=True,
        size=(240, 290),
        at="bottom",
        x=260 * (index - 2),
        y=62,
    )


SHADE = shade()
SHADE["rect"]["size"] = [600, 600]  # also below notches, which the window leaves free
WINDOW = window(
    SHADE,
    panel(
        "Shop",
        wallet(y=-84),
        label("Txt_Closed", "", 40, BROWN, False, at="top", y=-180, box=(740, 100)),
        *[offer(i, i) for i in range(1, 5)],
        *[goods(i) for i in range(1, 4)],
    ),
    SafeAreaAdapter={"calUpdate": True},
)
