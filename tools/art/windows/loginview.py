"""The game's start."""

from windows.parts import LEAVES, button, garden, image, label, progress, window

WINDOW = window(
    garden(),
    image("Img_Logo", "ui/sprite_logo", size=(960, 330), y=560),
    progress(at="bottom", y=260),
    label("Txt_Tip", "Loading …", 46, box=(900, 70), at="bottom", y=320),
    button("Btn_Start", "Start", at="bottom", y=380, active=False),
    effect=LEAVES,
)
