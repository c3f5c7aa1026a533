"""The decorations of the home world. The list has a copy of Btn_Decoration for each that is in sight."""

from windows.parts import image, label, panel, place, shade, window

ENTRY = image(
    "Btn_Decoration",
    "ui/sprite_ui_inset",
    image("Img_Icon", "ui/sprite_ui_white", size=(150, 132), y=28, fields={"preserveAspect": True}),
    image("Img_Cash", "items/sprite_item_money", size=(48, 48), at="bottom", x=-44, y=12),
    label("Txt_Price", "20", 40, box=(100, 52), at="bottom", x=28, y=10),
    sliced=True,
    touch=True,
    active=False,
    size=(196, 224),
    Button={"pressedScale": 0.94},
)
WINDOW = window(
    shade(),
    panel(
        "Decorate",
        ENTRY,
        image(
            "Tra_List",
            "ui/sprite_ui_white",
            place("Content"),
            touch=True,
            fields={"color": "#ffffff00"},
            at="top",
            y=-96,
            size=(830, 1064),  # half a row more, which tells that there are others below
            RectMask={},
            QsLuaGridScrollView={
                "params": {
                    "content": "Tra_Anim/Tra_List/Content",
                    "maxCellsPerGroup": 4,
                    "spacingInGroup": 12,
                    "alignInGroup": 0.5,
                    "contentSpacing": 12,
                    "defaultItemSize": 224,
                }
            },
        ),
        size=(900, 1214),
    ),
)
