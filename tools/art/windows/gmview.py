"""The developers' panel."""

from windows.parts import BROWN, button, canvas, image, label, place, window

LINE = (420, 84)


def tool(name, text, *children):
    return button(name, text, "grey", LINE, 34, children=children)


def field(within, name, hint, width=420, **layout):
    path = f"{within}{name}"
    return image(
        name,
        "ui/sprite_ui_inset",
        label("Txt_Value", "", 38, BROWN, False, box=(width - 40, 64)),
        label("Txt_None", hint, 38, "#b09070", False, box=(width - 40, 64)),
        sliced=True,
        touch=True,
        size=(width, LINE[1]),
        InputField={"text": f"{path}/Txt_Value", "placeholder": f"{path}/Txt_None"},
        **layout,
    )


def slider(within, name, color, size, **layout):
    fill = image("Img_Fill", "ui/sprite_ui_white", fields={"color": color})
    fill["rect"] = {"anchorMin": [0, 0], "anchorMax": [0.5, 1], "size": [0, 0]}
    return image(
        name,
        "ui/sprite_ui_bar",
        fill,
        sliced=True,
        touch=True,
        size=size,
        Slider={"fill": f"{within}{name}/Img_Fill"},
        **layout,
    )


def beside(name, size, *children, **members):
    """What a button opens, to its right."""
    return image(
        name,
        "ui/sprite_ui_white",
        *children,
        at="topleft",
        x=LINE[0] + 16,
        size=size,
        active=False,
        touch=True,
        fields={"color": "#1c1a33d0"},
        **members,
    )


RECORDS = "Group/Btn_OpenReshowView/ReshowGroup"
RECORD = image(
    "Btn_ReshowItem",
    "ui/sprite_ui_white",
    label("Text", "", 28, outline=False, box=(490, 60)),
    touch=True,
    size=(500, 64),
    active=False,
    fields={"color": "#4a4780"},
    Button={},
)
COLUMN = {"direction": "vertical", "align": [0, 1], "spacing": [0, 10]}

WINDOW = window(
    place("EliRoot", at="fill"),
    image(
        "Btn_Switch",
        "ui/sprite_ui_round_grey",
        label("Txt_Name", "GM", 40, box=(80, 60)),
        at="left",
        size=(100, 100),
        touch=True,
        Button={},
    ),
    place(
        "Group",
        tool(
            "Btn_OpenJumpLevelView",
            "Go to level …",
            beside(
                "JumpLevelView",
                (440, 190),
                field("Group/Btn_OpenJumpLevelView/JumpLevelView/", "Ipt_Level", "12, r3 …"),
                tool("Btn_JumpLevel", "Go"),
                LayoutGroup=COLUMN,
            ),
        ),
        tool(
            "Btn_OpenReshowView",
            "Show a level again …",
            beside(
                "ReshowGroup",
                (520, 900),
                place(
                    "Viewport",
                    place("Content", RECORD, size=(500, 100), at="top", LayoutGroup=COLUMN, SizeFitter={}),
                    at="fill",
                    RectMask={},
                ),
                ScrollArea={"content": f"{RECORDS}/Viewport/Content", "vertical": True},
            ),
        ),
        tool(
            "Btn_OpenPhoneView",
            "Phone …",
            beside(
                "PhoneView",
                (520, 900),
                *(tool(f"Btn_{name}", name) for name in ("Friends", "Avatars", "Mail", "Tags", "Web")),
                place(
                    "Tra_Pictures",
                    *(place(f"Img_{i}", size=(140, 140), RawPicture={}) for i in range(1, 4)),
                    size=(500, 150),
                    LayoutGroup={"direction": "horizontal", "spacing": [16, 0], "align": [0, 0.5]},
                ),
                label("Txt_Answer", "", 26, outline=False, align="left", box=(500, 240)),
                LayoutGroup=COLUMN,
            ),
        ),
        tool("Btn_AddStep5", "+5 moves"),
        tool("Btn_Shuffle", "Shuffle"),
        tool("Btn_SwitchSuperProp", "Strong props"),
        tool("Btn_ParticleShadowSwitch", "Shadows"),
        tool("Btn_ClearGuideData", "Teach again"),
        tool("Btn_TestVideo", "Film"),
        tool("Btn_AutoTestSwitch", "Play for me"),
        tool(
            "Btn_AutoTestLogicSwitch",
            "Try the level",
            slider(
                "Group/Btn_AutoTestLogicSwitch/", "Sli_AutoTestLogicProgress", "#50c050", (360, 12), at="bottom", y=6
            ),
        ),
        tool(
            "Btn_AutoTestLogicManyTimes",
            "Try it … times",
            field(
                "Group/Btn_AutoTestLogicManyTimes/",
                "Ipt_AutoTestLogicManyTimes",
                "1",
                140,
                at="topleft",
                x=LINE[0] + 16,
            ),
        ),
        tool("Btn_BackToHall", "Home"),
        field("Group/", "Ipt_Command", "abtest, levelmax …"),
        tool("Btn_Command", "Run"),
        image(
            "CommandResult",
            "ui/sprite_ui_white",
            label("Txt_CommandResult", "", 30, outline=False, box=(680, 240)),
            size=(700, 260),
            active=False,
            fields={"color": "#1c1a33d0"},
        ),
        at="left",
        x=116,
        size=(420, 1600),
        active=False,
        LayoutGroup=COLUMN | {"align": [0, 0.5]},
    ),
    **canvas(10000),
)
