"""The panel of what plays by itself: records again, and the level that is open."""

from windows.parts import BROWN, button, canvas, image, label, place, progress, window

LINE = (560, 84)


def tool(name, text, **layout):
    return button(name, text, "grey", (LINE[0] // 2 - 8, LINE[1]), 34, **layout)


def field(name, hint):
    return image(
        name,
        "ui/sprite_ui_inset",
        label("Txt_Value", "", 36, BROWN, False, box=(LINE[0] - 40, 64)),
        label("Txt_None", hint, 36, "#b09070", False, box=(LINE[0] - 40, 64)),
        sliced=True,
        touch=True,
        size=LINE,
        InputField={"text": f"Group/{name}/Txt_Value", "placeholder": f"Group/{name}/Txt_None"},
    )


def pair(name, *children):
    return place(
        name, *children, size=LINE, LayoutGroup={"direction": "horizontal", "align": [0.5, 0.5], "spacing": [16, 0]}
    )


BAR = progress("Group/Bar/")
BAR["rect"]["size"] = [LINE[0], 44]

WINDOW = window(
    image(
        "Btn_Switch",
        "ui/sprite_ui_round_grey",
        label("Txt_Name", "Auto", 34, box=(90, 60)),
        at="right",
        size=(100, 100),
        touch=True,
        Button={},
    ),
    image(
        "Group",
        "ui/sprite_ui_white",
        label("Txt_Title", "Records", 40, box=LINE),
        field("IF_ReadFolder", "Records, or a single one"),
        field("IF_OutFolder", "Output folder"),
        field("IF_OutFolderSub", "and a name in it"),
        pair("Run", tool("Btn_Run", "Replay"), tool("Btn_Stop", "Stop")),
        place("Bar", BAR, size=(LINE[0], 70)),
        label("Txt_Progress", "", 32, box=(LINE[0], 40)),
        label("Txt_Success", "", 32, box=(LINE[0], 40)),
        label("Txt_Fail", "", 32, box=(LINE[0], 40)),
        label("Txt_Level", "This level", 40, box=LINE),
        pair("Players", tool("Btn_PlayModel", "Model"), tool("Btn_PlayTree", "Search")),
        tool("Btn_StopPlaying", "Stop"),
        at="right",
        x=-120,
        size=(600, 1120),
        active=False,
        touch=True,
        fields={"color": "#1c1a33d0"},
        LayoutGroup={"direction": "vertical", "align": [0.5, 0.5], "spacing": [0, 10]},
    ),
    **canvas(10000),
)
