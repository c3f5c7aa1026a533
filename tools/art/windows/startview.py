"""What is behind both windows of the game's start: the one that looks for news, and the one that loads."""

from windows.parts import garden, greeter, image, place

LOGO = image("Img_Logo", "ui/sprite_logo", size=(960, 330))
LOGO["rect"] |= {"anchorMin": [0.5, 0.79], "anchorMax": [0.5, 0.79]}
GREETERS = (  # on both sides of the path, so that the door is free on every screen
    greeter("pip", ("wing", (84, 116), 74, 6), (221, 373), at="bottom", x=336, y=430),
    greeter("mara", ("arm", (108, 122), 44, -10), (256, 435), at="bottom", x=-240, y=400),
)
WINDOW = place("", garden(*GREETERS), LOGO, at="fill")
