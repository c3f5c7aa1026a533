"""The game's start."""

from windows.parts import LEAVES, button, garden, label, progress, window

WINDOW = window(
    garden(),
    label("Txt_Title", "Tolvar", 190, "#fff0b8", box=(1000, 260), at="top", y=-190),
    progress(at="bottom", y=260),
    label("Txt_Tip", "Loading …", 42, box=(900, 70), at="bottom", y=320),
    button("Btn_Start", "Start", at="bottom", y=380, active=False),
    effect=LEAVES,
)
