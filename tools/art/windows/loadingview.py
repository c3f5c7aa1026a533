"""Before a level whose pieces are not all there yet."""

from windows.parts import FADES, backdrop, label, loading, window

WINDOW = window(
    backdrop("beach"),
    loading(y=236),
    label("Txt_Tip", "Loading …", 42, box=(900, 70), at="bottom", y=320),
    effect=FADES,
)
