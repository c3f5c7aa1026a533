"""A short message that goes by itself."""

from windows.parts import image, label, window

WINDOW = window(
    image(
        "Img_Tip",
        "ui/sprite_ui_plate",
        label("Txt_tip", "", 44, box=(820, 90)),
        sliced=True,
        size=(900, 120),
        at="top",
        y=-330,
    ),
)
