"""The game's start."""

from windows.parts import LEAVES, button, garden, image, label, progress, window

LOGO = image("Img_Logo", "ui/sprite_logo", size=(960, 330))
LOGO["rect"] |= {"anchorMin": [0.5, 0.79], "anchorMax": [0.5, 0.79]}
WINDOW = window(
    garden(),
    LOGO,
    progress(at="bottom", y=260),
    label("Txt_Tip", "Loading …", 46, box=(900, 70), at="bottom", y=320),
    button("Btn_Start", "Start", at="bottom", y=380, active=False),
    effect=LEAVES,
)
