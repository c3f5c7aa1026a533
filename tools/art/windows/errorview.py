"""An error, for developers."""

from windows.parts import button, canvas, image, label, place, window

WINDOW = window(
    image("Img_Panel", "ui/sprite_ui_white", at="fill", touch=True, fields={"color": "#1c1a33e6"}),
    label("Txt_info", "", 28, box=(1000, 60), at="top", y=-40, outline=False),
    place(
        "SV_scroll",
        label("Txt_msg", "", 30, box=(1000, 1500), align="left", outline=False),
        size=(1000, 1500),
    ),
    button("Btn_close", "Close", at="bottom", x=-230, y=60),
    button("Btn_quit", "Quit", "red", at="bottom", x=230, y=60),
    **canvas(10000),
)
