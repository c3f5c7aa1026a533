"""Asks a tester how hard and how interesting a level was."""

from windows.parts import BROWN, button, canvas, image, label, place, shade, window


def choice(question, number):
    toggle = image(
        "Toggle",
        "ui/sprite_ui_round_grey",
        image("Img_On", "ui/sprite_ui_round_blue", at="fill"),
        label("Txt_Number", str(number), 44, box=(70, 60)),
        touch=True,
        size=(88, 88),
        Toggle={"mark": f"{question}/group/{number}/Toggle/Img_On", "group": f"{question}/group"},
    )
    return place(str(number), toggle, size=(88, 88), x=(number - 5) * 100)


def question(name, text, y):
    choices = [choice(name, number) for number in range(1, 10)]
    return place(
        name,
        label("Txt_Question", text, 50, BROWN, False, y=90, box=(860, 70)),
        place("group", *choices, size=(900, 100), ToggleGroup={}),
        size=(900, 260),
        y=y,
    )


WINDOW = window(
    shade(),
    image("Img_Panel", "ui/sprite_ui_panel", sliced=True, touch=True, size=(1000, 860)),
    question("difficulty", "How hard was it?", 230),
    question("interest", "How interesting?", -30),
    button("Btn_Ok", "OK", y=-290),
    **canvas(10000),
)
