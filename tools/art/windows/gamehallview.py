"""The hall. GameHallView.lua copies Btn_Entry into the columns for each button of its list."""

from windows.parts import button, counter, garden, label, place, round_button, window

ENTRY = round_button("Btn_Entry", "setting", size=132, active=False)
ENTRY["children"].append(label("Txt_Name", "", 32, box=(180, 44), at="bottom", y=-34))


def column(name, at, x, y):
    return place(
        name,
        at=at,
        size=(150, 1100),
        x=x,
        y=y,
        LayoutGroup={"direction": "vertical", "align": [0.5, 1], "spacing": [0, 52]},
    )


WINDOW = window(
    garden(),
    counter("Tra_Heart", "heart", "5", True, at="topleft", x=60, y=-40),
    counter("Tra_Gold", "gold", "0", True, at="top", x=20, y=-40),
    ENTRY,
    column("Tra_Left", "topleft", 24, -190),
    column("Tra_Right", "topright", -24, -22),
    button("Btn_Play", "Level 1", "green", (600, 176), 76, at="bottom", y=150),
)
