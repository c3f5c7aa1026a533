"""Vibrations to be tried, by the names of their clips."""

from windows.gmbuttonsview import grid
from windows.parts import canvas, panel, window

CLIPS = [
    "ButtonVibrateConfig",
    "VibrateBuild",
    "VibrateCombine",
    "VibrateCombineShort",
    "VibrateDiscoCombine",
    "VibrateHeavyShort",
    "VibrateLightShort",
    "VibrateMediumLong",
    "VibrateMediumShort",
]

WINDOW = window(
    panel(
        "Vibrations",
        grid({clip: clip.removeprefix("Vibrate") for clip in CLIPS}, 2, (380, 110), y=-40, size=(780, 640)),
        size=(880, 860),
    ),
    **canvas(10100),
)
