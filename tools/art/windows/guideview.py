"""What shows the player where to touch."""

from windows.parts import BROWN, image, label, place, safe, window

WINDOW = window(
    place("BoardHollowedMask", at="fill", active=False, BoardHollowedMask={"color": "#0a0d26"}),
    safe(
        "Tra_Safe",
        image(
            "pop1",
            "ui/sprite_ui_panel",
            label("TxtInfo", "", 46, BROWN, False, y=8, box=(760, 130)),
            sliced=True,
            at="top",
            size=(880, 220),
            y=-300,
            active=False,
        ),
    ),
    image("Finger", "ui/sprite_ui_finger", size=(150, 150), active=False),
)
