"""What can be done with a decoration that is being placed."""

from windows.parts import LEAVES, place, round_button, safe, window

WINDOW = window(
    safe(
        "Tra_Safe",
        place(
            "Tra_Bar",
            round_button("Btn_Cancel", "close", "red", 170, at="left"),
            round_button("Btn_Turn", "turn", "blue", 140, x=-85),
            round_button("Btn_Store", "box", "blue", 140, x=85),
            round_button("Btn_Ok", "done", "green", 170, at="right"),
            at="bottom",
            size=(760, 180),
            y=90,
        ),
    ),
    effect=LEAVES,
)
