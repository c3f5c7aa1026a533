"""Gold for money, and boosters for gold. ShopView.lua has an offer for each row; what gold buys comes below them in the same
list, which has a copy of Img_Goods for each that is in sight."""

from windows.parts import BROWN, button, image, label, panel, place, shade, wallet, window

OFFERS, OFFER_STEP = 4, 170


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
        y=-OFFER_STEP * (index - 1),
    )


GOODS = image(
    "Img_Goods",
    "ui/sprite_ui_inset",
    place(
        "Tra_Pieces",
        image(
            "Img_Piece",
            "items/sprite_item_hammer",
            label("Txt_Count", "", 40, box=(100, 50), x=40, y=-42),
            size=(130, 130),
            active=False,
        ),
        at="top",
        size=(200, 130),
        y=-12,
    ),
    label("Txt_Owned", "", 32, BROWN, False, at="top", y=-140, box=(216, 40)),
    button(
        "Btn_Buy",
        "60",
        "green",
        (204, 100),
        46,
        at="bottom",
        y=14,
        text_x=-24,
        children=[image("Img_Gold", "items/sprite_item_gold", size=(60, 60), at="right", x=-22, y=5)],
    ),
    sliced=True,
    size=(240, 300),
    active=False,
)
LIST = image(
    "Tra_List",
    "ui/sprite_ui_white",
    place(
        "Content",
        place(
            "Tra_Offers",
            *[offer(i, i) for i in range(1, OFFERS + 1)],
            size=(760, OFFER_STEP * OFFERS),
            ContentDecorator={"list": "Tra_Anim/Tra_List"},
        ),
    ),
    touch=True,
    fields={"color": "#ffffff00"},
    at="top",
    y=-190,
    size=(800, 1000),
    RectMask={},
    CanvasGroup={},
    QsLuaGridScrollView={
        "params": {
            "content": "Tra_Anim/Tra_List/Content",
            "maxCellsPerGroup": 3,
            "spacingInGroup": 20,
            "alignInGroup": 0.5,
            "contentSpacing": 20,
            "defaultItemSize": 300,
        }
    },
)
SHADE = shade()
SHADE["rect"]["size"] = [600, 600]  # also below notches, which the window leaves free
WINDOW = window(
    SHADE,
    panel(
        "Shop",
        wallet(y=-84),
        label("Txt_Closed", "", 40, BROWN, False, at="top", y=-180, box=(740, 80)),
        GOODS,
        LIST,
    ),
    SafeAreaAdapter={"calUpdate": True},
)
