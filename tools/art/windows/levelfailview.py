"""Out of moves."""

from windows.parts import BROWN, button, goal, guest, image, label, panel, place, shade, window

WINDOW = window(
    shade(),
    panel(
        "Out of moves",
        label("Txt_Message", "So close! Try again?", 52, BROWN, False, y=350, box=(740, 90)),
        place(
            "HorGrp_Goals",
            *(goal(i) for i in range(1, 5)),
            size=(640, 170),
            y=210,
            LayoutGroup={"direction": "horizontal", "align": [0.5, 0.5], "spacing": [24, 0]},
        ),
        button(
            "Btn_More",
            "+5 moves",
            "orange",
            y=30,
            size=(560, 140),
            text_x=-36,
            children=[image("Img_Icon", "items/sprite_item_gold", size=(84, 84), at="right", x=-36, y=6)],
        ),
        button("Btn_Again", "Try again", y=-130, size=(560, 140)),
        button("Btn_Quit", "Home", "blue", y=-290, size=(560, 140)),
        image(
            "Img_Heart",
            "items/sprite_item_heart",
            label("Txt_Count", "5", 50, box=(74, 66), y=4),
            label("Txt_Costs", "Leaving costs a heart", 44, BROWN, False, "left", (500, 70), x=320),
            size=(104, 104),
            x=-250,
            y=-445,
        ),
        size=(880, 1120),
        behind=[guest("mara_worried")],
    ),
)
