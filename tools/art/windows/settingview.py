"""Sounds, the language, what the phone does for the game, the ways out of a level."""

from windows.parts import BROWN, button, image, label, panel, place, round_button, shade, window


def row(name, icon, text, end, y):
    """All of it can be tapped; it ends with a switch, or leads on."""
    look = {"pressedScale": 0.97}
    control = {"Button": look} if end is NEXT else {"Toggle": look | {"mark": f"Tra_Anim/Btn_{name}/Img_Off/Img_On"}}
    return image(
        f"Btn_{name}",
        "ui/sprite_ui_inset",
        image(
            "Img_Round", "ui/sprite_ui_round_blue", image("Img_Icon", f"ui/sprite_ui_icon_{icon}", size=(64, 64), y=3),
            size=(92, 92), at="left", x=24
        ),
        label("Txt_Name", text, 50, BROWN, False, "left", (380, 80), at="left", x=136),
        end,
        sliced=True,
        touch=True,
        size=(720, 140),
        at="top",
        y=y,
        **control,
    )


def switch():
    on = image("Img_On", "ui/sprite_ui_switch_on", at="fill")
    return image("Img_Off", "ui/sprite_ui_switch_off", on, size=(148, 84), at="right", x=-28)


NEXT = image("Img_Next", "ui/sprite_ui_icon_next", size=(80, 80), at="right", x=-62, fields={"color": "#c08a50"})


def service(name, icon):
    one = round_button(f"Btn_{name}", icon, size=100)
    one["children"].append(label("Txt_Name", name, 32, BROWN, False, box=(140, 44), at="bottom", y=-46))
    return one


ROWS = (
    ("Sound", "sound", "Sound", switch()),
    ("Music", "music", "Music", switch()),
    ("Vibration", "phone", "Vibration", switch()),
    ("Notifications", "bell", "Notifications", switch()),
    ("Language", "globe", "English", NEXT),
)
BELOW = 130 + 160 * len(ROWS)  # the title and them
SERVICES = place(  # those that the phone has stand side by side
    "Tra_Services",
    service("SignIn", "player"),
    service("SendLogs", "letter"),
    service("Rate", "star"),
    service("Share", "share"),
    service("Survey", "question"),
    size=(720, 150),
    at="top",
    y=-BELOW,
    LayoutGroup={"direction": "horizontal", "align": [0.5, 1], "spacing": [44, 0]},
)
WINDOW = window(
    shade(),
    panel(
        "Settings",
        *(row(*look, y=-130 - 160 * i) for i, look in enumerate(ROWS)),
        SERVICES,
        button("Btn_Again", "Try again", "orange", (345, 134), 46, at="bottom", x=-188, y=74),
        button("Btn_Quit", "Home", "blue", (345, 134), 46, at="bottom", x=188, y=74),
        size=(880, BELOW + 210),  # in a level the script makes it higher
    ),
)
