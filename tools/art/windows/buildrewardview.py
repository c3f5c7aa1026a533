"""A decoration that the player has got."""

from windows.parts import BROWN, FADES, image, label, place, shade, window


def darkness():
    shadow = shade()
    shadow.update(name="Btn_Next", Button={"pressedScale": 1}, CanvasGroup={})
    return shadow


WINDOW = window(
    darkness(),
    place(
        "Tra_Card",
        image("Img_Rays", "ui/sprite_ui_rays", size=(980, 980), fields={"color": "#fff3b080"}),
        image("Img_Panel", "ui/sprite_ui_panel", sliced=True, at="fill"),
        image(
            "Img_Title",
            "ui/sprite_ui_ribbon",
            label("Txt_Title", "", 56, box=(460, 90), y=12),
            sliced=True,
            size=(640, 130),
            at="top",
            y=58,
        ),
        image("Img_Picture", "ui/sprite_ui_white", size=(440, 360), fields={"preserveAspect": True}),
        label("Txt_Name", "", 52, BROWN, False, box=(440, 80), at="bottom", y=50),
        size=(520, 600),
        CanvasGroup={},
    ),
    label("Txt_GoOn", "Tap to continue", 50, box=(700, 80), at="bottom", y=330, active=False),
    effect=FADES,
)
