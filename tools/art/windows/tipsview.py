"""A short text that goes by itself: one between the board and the buttons below it, or one anywhere."""

from output import animation, data, moves_by
from windows.parts import image, label, window

COMES = {"scale": [[0, 0.8], [0.07, 1.06], [0.12, 1]]}
FADES = {"alpha": [[0, 0], [0.06, 1], [0.88, 1], [1, 0]]}


def shows(root, text, other):
    nodes = {root: COMES | FADES | {"active": [[0, 1]]}, f"{root}/{text}": FADES, other: {"active": [[0, 0]]}}
    return {"length": 1, "nodes": nodes}


animation("tips", {
    "type1": shows("TipsRoot1", "Txt_tip", "TipsRoot2"),
    "type2": shows("TipsRoot2", "Txt_tip2", "TipsRoot1"),
})
data(
    "animators/tips",
    moves_by(
        "tips",
        start="anim_ui_tipstype1show",
        states={f"anim_ui_tips{kind}show": {"clip": kind} for kind in ("type1", "type2")},
    ),
)


def plate(name, text, **layout):
    return image(
        name, "ui/sprite_ui_plate", label(text, "", 44, box=(820, 80)), sliced=True, size=(900, 98), **layout
    )


WINDOW = window(
    plate("TipsRoot1", "Txt_tip", y=-661),
    plate("TipsRoot2", "Txt_tip2"),
    SafeAreaRect={},
    Canvas={"overrideSorting": True},
    Animator={"states": "animators/tips.json"},
)
