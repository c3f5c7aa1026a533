"""Out of moves."""

from windows.parts import BROWN, button, goal, guest, image, label, panel, place, shade, window

WINDOW = window(
    shade(),
    panel(
        "Out of moves",
        label("Txt_Message", "So close! Try again?", 52, BROWN, False, y=290, box=(740, 90)),
        place(
            "HorGrp_Goals",
            *(goal(i) for i in range(1, 5)),
            size=(640, 170),
            y=150,
            LayoutGroup={"direction": "horizontal", "align": [0.5, 0.5], "spacing": [24, 0]},
        ),
        button(
            "Btn_More",
            "+5 moves",
            "orange",
            y=-30,
            size=(560, 140),
            text_x=-36,
            children=[image("Img_Icon", "items/sprite_item_gold", size=(84, 84), at="right", x=-36, y=6)],
        ),
        button("Btn_Again", "Try again", y=-190, size=(560, 140)),
        button("Btn_Quit", "Home", "blue", y=-350, size=(560, 140)),
        behind=[guest("mara_worried")],
    ),
)
