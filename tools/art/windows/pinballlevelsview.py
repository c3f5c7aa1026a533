"""Which level of marbles to play, out of a list without an end."""

from windows.parts import BROWN, image, label, panel, place, shade, window

ROW = image(
    "Btn_Level",
    "ui/sprite_ui_inset",
    label("Txt_Name", "Level 1", 56, BROWN, False, box=(480, 80)),
    image("Img_Check", "ui/sprite_ui_check", size=(64, 64), at="right", x=-36),
    sliced=True,
    touch=True,
    size=(640, 130),
    active=False,
    Button={"pressedScale": 0.96, "disabledColor": "#ffffff80"},
)
LIST = image(
    "Tra_List",
    "ui/sprite_ui_white",
    place("Viewport", place("Content", size=(640, 100), at="top"), at="fill", RectMask={}),
    ROW,
    touch=True,
    fields={"color": "#ffffff00"},
    size=(640, 740),
    y=-40,
    ZLoopScrollView={
        "viewport": "Tra_Anim/Tra_List/Viewport",
        "content": "Tra_Anim/Tra_List/Viewport/Content",
        "template": "Tra_Anim/Tra_List/Btn_Level",
        "movementType": "unrestricted",
        "loop": True,
        "space": [0, 20],
    },
)
WINDOW = window(shade(), panel("Levels", LIST, size=(820, 980)))
