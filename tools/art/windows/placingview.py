"""What can be done with a decoration that is being placed."""

from windows.parts import LEAVES, place, round_button, safe, window

WINDOW = window(
    safe(
        "Tra_Safe",
        place(
            "Tra_Bar",
            round_button("Btn_Back", "close", "red", 170),
            round_button("Btn_Turn", "turn", "blue", 140),
            round_button("Btn_Store", "box", "blue", 140),
            round_button("Btn_Ok", "done", "green", 170),
            at="bottom",
            size=(800, 180),
            y=90,
            LayoutGroup={"direction": "horizontal", "align": [0.5, 0.5], "spacing": [50, 0]},
        ),
    ),
    effect=LEAVES,
)
