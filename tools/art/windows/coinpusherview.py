"""The coin game: how far the next goal is, what a coin costs; the shelf itself is a scene behind it."""

from windows.parts import FADES, counter, label, progress, round_button, safe, window

BAR = progress(
    "Tra_Safe/",
    at="top",
    y=-104,
    size=(480, 44),
    MultiStageCustomProgress={
        "Slider": "Tra_Safe/Sld_Progress",
        "NotFullDurationTime": 0.3,
        "IsPlayProgressAudio": False,
    },
)
WINDOW = window(
    safe(
        "Tra_Safe",
        round_button("Btn_Back", "close", "red", 120, at="topleft", x=24, y=-24),
        label("Txt_Stage", "Goal 1", 52, at="top", y=-26),
        BAR,
        label("Txt_Score", "0 / 20", 34, at="top", y=-86),
        counter("Tra_Tokens", "token", "0", at="topright", x=-30, y=-34),
    ),
    effect=FADES,
)
