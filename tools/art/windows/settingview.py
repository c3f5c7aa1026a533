"""Sounds, the language, the ways out of a level."""

from windows.parts import BROWN, button, image, label, panel, place, round_button, shade, window


def switch(name, icon, text, y):
    return place(
        name,
        image("Img_Row", "ui/sprite_ui_inset", sliced=True, size=(700, 124)),
        round_button("Btn_Switch", icon, "green", 96, at="right", x=-24),
        label("Txt_Name", text, 48, BROWN, False, "left", (460, 80), at="left", x=40),
        size=(700, 124),
        y=y,
    )


WINDOW = window(
    shade(),
    panel(
        "Settings",
        switch("Tra_Sound", "sound", "Sound", 260),
        switch("Tra_Music", "music", "Music", 90),
        switch("Tra_Language", "globe", "English", -80),
        button("Btn_Again", "Try again", "orange", (340, 130), 46, x=-180, y=-330),
        button("Btn_Quit", "Home", "blue", (340, 130), 46, x=180, y=-330),
    ),
)
