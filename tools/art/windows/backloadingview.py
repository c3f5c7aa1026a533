"""On the way back to the hall."""

from windows.parts import FADES, garden, label, window

WINDOW = window(garden(), label("Txt_Tip", "", 42, box=(900, 70), at="bottom", y=320), effect=FADES)
