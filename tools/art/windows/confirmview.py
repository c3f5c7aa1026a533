"""A question that can be asked before there are windows."""

from windows.parts import BROWN, button, canvas, image, label, place, shade, window


def answer(name, color):
    made = button(name, "", color, size=(340, 130))
    made["children"][0]["name"] = "Text"
    return made


WINDOW = window(
    shade(),
    image("Img_Panel", "ui/sprite_ui_panel", sliced=True, size=(880, 620)),
    label("Txt_Message", "", 48, BROWN, False, y=90, box=(740, 260)),
    place(
        "Grid",
        answer("Btn_Cancel", "grey"),
        answer("Btn_Confirm", "green"),
        size=(780, 140),
        y=-170,
        LayoutGroup={"direction": "horizontal", "spacing": [40, 0], "align": [0.5, 0.5]},
    ),
    **canvas(3333),
)
