"""For whoever films the game: the picture's size and the colour behind it."""

from windows.gmview import field, slider
from windows.parts import button, canvas, image, label, place, window


WINDOW = window(
    image("Img_Panel", "ui/sprite_ui_white", at="fill", touch=True, fields={"color": "#1c1a33e6"}),
    field("", "Ipt_Width", "1080", 360, x=-200, y=420),
    label("Txt_Times", "×", 50, box=(40, 60), y=420),
    field("", "Ipt_Height", "1920", 360, x=200, y=420),
    image(
        "Tog_Full",
        "ui/sprite_ui_inset",
        image("Img_On", "ui/sprite_ui_check", size=(56, 56)),
        sliced=True,
        touch=True,
        size=(72, 72),
        at="center",
        x=-340,
        y=560,
        Toggle={"mark": "Tog_Full/Img_On"},
    ),
    label("Txt_Full", "Full screen", 44, align="left", box=(560, 72), x=0, y=560),
    image("Img_Col", "ui/sprite_ui_white", size=(760, 200), y=230),
    *(
        slider("", f"Sli_{part}", color, (760, 64), y=60 - 90 * i)
        for i, (part, color) in enumerate({"r": "#e05050", "g": "#50c050", "b": "#5070e0", "a": "#c0c0c0"}.items())
    ),
    place("Tra_Buttons", button("Btn_Apply", "Apply", x=-230), button("Btn_Quit", "Close", "red", x=230), y=-420),
    **canvas(10100),
)
