"""The cleaning game: how clean the thing is, what cleaning costs; the thing itself is a scene behind it."""

from windows.parts import FADES, button, counter, image, progress, round_button, safe, window

BAR = progress(
    "Tra_Safe/",
    at="top",
    x=-24,
    y=-48,
    size=(420, 48),
    CustomProgress={"Slider": "Tra_Safe/Sld_Progress", "IsPlayProgressAudio": False},
)
TOKEN = image("Img_Icon", "items/sprite_item_token", size=(84, 84), at="right", x=-40, y=6)
WINDOW = window(
    safe(
        "Tra_Safe",
        round_button("Btn_Back", "close", "red", 120, at="topleft", x=24, y=-24),
        BAR,
        counter("Tra_Tokens", "token", "0", at="topright", x=-30, y=-34),
    ),
    button("Btn_Start", "Clean", size=(560, 150), text_x=-36, children=[TOKEN], at="bottom", y=90),
    effect=FADES,
)
