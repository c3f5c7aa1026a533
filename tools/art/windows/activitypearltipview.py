"""Before a level: a competition has begun."""

from windows.parts import FADES, image, label, window

WINDOW = window(
    image("Img_Back", "ui/sprite_ui_ribbon", label("Txt_Tip", "", 52, box=(640, 110), y=14), sliced=True,
          size=(900, 170), y=120),
    effect=FADES,
)
