"""What a game is about, before the first time: a film, a line, and the first tokens."""

from windows.parts import BROWN, button, image, label, panel, place, shade, window

FILM = place("Img_Film", size=(560, 560), y=60, scale=1.17, VideoLRawImage={"clipMode": "None", "loop": True})
WINDOW = window(
    shade(),
    panel(
        "Marbles",
        image("Img_Frame", "ui/sprite_ui_inset", FILM, sliced=True, size=(600, 600), y=120),
        label("Txt_Message", "", 44, BROWN, False, box=(700, 120), y=-250),
        place(
            "Tra_Tokens",
            image("Img_Icon", "items/sprite_item_token", size=(76, 76)),
            label("Txt_Count", "", 40, BROWN, False, box=(620, 60), SizeFitter={"vertical": False}),
            size=(720, 76),
            y=-346,
            LayoutGroup={"direction": "horizontal", "spacing": [16, 0], "align": [0.5, 0.5]},
        ),
        button("Btn_Close", "Play", at="bottom", y=40, size=(420, 130)),
        size=(860, 1160),
        close=False,
    ),
)
FILM["rect"]["position"] = [0, 0]
