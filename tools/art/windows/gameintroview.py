"""What a game is about, before the first time: a film and a line."""

from windows.parts import BROWN, button, image, label, panel, place, shade, window

FILM = place("Img_Film", size=(560, 560), y=60, scale=1.17, VideoLRawImage={"clipMode": "None", "loop": True})
WINDOW = window(
    shade(),
    panel(
        "Marbles",
        image("Img_Frame", "ui/sprite_ui_inset", FILM, sliced=True, size=(600, 600), y=70),
        label("Txt_Message", "", 44, BROWN, False, box=(700, 120), y=-290),
        button("Btn_Ok", "Play", at="bottom", y=40, size=(420, 130)),
        size=(860, 1060),
        close=False,
    ),
)
FILM["rect"]["position"] = [0, 0]
