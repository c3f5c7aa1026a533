"""A question with two answers."""

from windows.parts import BROWN, button, label, panel, shade, window

WINDOW = window(
    shade(),
    panel(
        "",
        label("Txt_Message", "", 48, BROWN, False, y=90, box=(740, 260)),
        button("Btn_Ok", "OK", x=-190, y=-150, size=(340, 130)),
        button("Btn_Cancel", "Cancel", "grey", x=190, y=-150, size=(340, 130)),
        size=(880, 620),
        close=False,
    ),
)
