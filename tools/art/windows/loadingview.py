"""Before a level whose pieces are not all there yet."""

from windows.parts import FADES, backdrop, label, progress, window

WINDOW = window(
    backdrop("beach"),
    progress(at="bottom", y=260),
    label("Txt_Tip", "Loading …", 42, box=(900, 70), at="bottom", y=320),
    effect=FADES,
)
