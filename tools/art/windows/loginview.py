"""The game's start."""

from windows.parts import LEAVES, button, label, loading, place, window

WINDOW = window(
    place("Tra_Scene", at="fill", template="templates/ui/template_ui_startview.json"),
    loading(y=236),
    label("Txt_Tip", "Loading …", 46, box=(900, 70), at="bottom", y=320),
    button("Btn_Start", "Start", at="bottom", y=380, active=False),
    effect=LEAVES,
)
