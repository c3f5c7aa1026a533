"""The marble game: what is left to break, what a shot costs; the board itself is a scene behind it."""

from windows.parts import FADES, button, counter, place, progress, round_button, safe, window

BAR = progress(
    "Tra_Safe/",
    at="top",
    x=-24,
    y=-44,
    size=(420, 44),
    SegmentCustomProgress={
        "Slider": "Tra_Safe/Sld_Progress",
        "NotFullDurationTime": 0.3,
        "IsPlayProgressAudio": False,
    },
)
WINDOW = window(
    safe(
        "Tra_Safe",
        round_button("Btn_Back", "close", "red", 120, at="topleft", x=24, y=-24),
        BAR,
        counter(
            "Tra_Tokens",
            "token",
            "0",
            at="topright",
            x=-30,
            y=-34,
            Button={},
            fields={"raycastTarget": True, "raycastPadding": [-20, -24, -20, -24]},
        ),
        button("Btn_Levels", "Level 1", "blue", (300, 120), 40, at="top", y=-100),
        place("Tra_Board", at="fill"),
    ),
    effect=FADES,
)
WINDOW["children"][0]["children"][-1]["rect"] |= {"size": [0, -220], "position": [0, -110]}  # below the bar
