"""For whoever films the game: the picture's size and the colour behind it."""

from windows.gmview import field
from windows.parts import button, canvas, image, label, place, window


def slider(part, color, y):
    name = f"Sli_{part}"
    fill = image("Img_Fill", "ui/sprite_ui_white", fields={"color": color})
    fill["rect"] = {"anchorMin": [0, 0], "anchorMax": [0.5, 1], "size": [0, 0]}
    return image(name, "ui/sprite_ui_bar", fill, sliced=True, touch=True, size=(760, 64), y=y,
                 Slider={"fill": f"{name}/Img_Fill"})


def half(node, x, y):
    node["rect"]["position"] = [x, y]
    return node


WINDOW = window(
    image("Img_Panel", "ui/sprite_ui_white", at="fill", touch=True, fields={"color": "#1c1a33e6"}),
    half(field("", "Ipt_Width", "1080", 360), -200, 420),
    label("Txt_Times", "×", 50, box=(40, 60), y=420),
    half(field("", "Ipt_Height", "1920", 360), 200, 420),
    image("Tog_Full", "ui/sprite_ui_inset", image("Img_On", "ui/sprite_ui_check", size=(56, 56)), sliced=True, touch=True,
          size=(72, 72), at="center", x=-340, y=560, Toggle={"mark": "Tog_Full/Img_On"}),
    label("Txt_Full", "Full screen", 44, align="left", box=(560, 72), x=0, y=560),
    image("Img_Col", "ui/sprite_ui_white", size=(760, 200), y=230),
    slider("r", "#e05050", 60),
    slider("g", "#50c050", -30),
    slider("b", "#5070e0", -120),
    slider("a", "#c0c0c0", -210),
    place("Tra_Buttons", button("Btn_Apply", "Apply", x=-230), button("Btn_Quit", "Close", "red", x=230), y=-420),
    **canvas(10100),
)
