"""The developers' panel."""

from windows.parts import BROWN, button, canvas, image, label, place, window


def tool(name, text):
    return button(name, text, "grey", (400, 96), 36)


WINDOW = window(
    image(
        "Btn_Switch",
        "ui/sprite_ui_round_grey",
        label("Txt_Fps", "60", 40, box=(80, 60)),
        label("Txt_Difficulty", "", 26, align="left", box=(420, 70), x=270, y=-90),
        at="left",
        size=(100, 100),
        touch=True,
        Button={},
    ),
    place(
        "Group",
        image(
            "Ipt_Level",
            "ui/sprite_ui_inset",
            label("Txt_Level", "", 44, BROWN, False, box=(340, 70)),
            label("Txt_None", "12, r3 …", 44, "#b09070", False, box=(340, 70)),
            sliced=True,
            touch=True,
            size=(400, 96),
            InputField={"text": "Group/Ipt_Level/Txt_Level", "placeholder": "Group/Ipt_Level/Txt_None"},
        ),
        tool("Btn_JumpLevel", "Go to level"),
        tool("Btn_Reshow", "Show the last one"),
        tool("Btn_AddStep5", "+5 moves"),
        tool("Btn_Shuffle", "Shuffle"),
        tool("Btn_ParticleShadowSwitch", "Shadows"),
        tool("Btn_ClearGuideData", "Teach again"),
        tool("Btn_EasyLevels", "Easy levels"),
        tool("Btn_BackToHall", "Home"),
        at="left",
        x=120,
        size=(400, 1000),
        active=False,
        LayoutGroup={"direction": "vertical", "align": [0, 0.5], "spacing": [0, 12]},
    ),
    **canvas(10000),
)
