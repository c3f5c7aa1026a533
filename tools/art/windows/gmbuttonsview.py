"""The buttons below the developers' console; each is called as what it does."""

from windows.parts import button, canvas, place, window

BUTTONS = {
    "OnClickHeartBtn": "♥ 1000",
    "OnClickGoldBtn": "Gold 1000",
    "OnClickMoneyBtn": "Money 1000",
    "OnClickLevelBeforeBtn": "Prop before",
    "OnClickLevelInBtn": "Prop in level",
    "OnClickLimitPropInBtn": "Timed prop",
    "ExecuteCommand": "Run",
    "ClickLastCommandBtn": "Last line",
    "ClickNextCommandBtn": "Next line",
    "SpeedDown": "Speed 0.2",
    "SpeedRestore": "Speed 1",
    "SpeedUp4": "Speed 4",
    "SpeedUp16": "Speed 16",
    "ClickScaleFactor1": "Sharper",
    "ClickScaleFactor2": "Coarser",
    "ManualGC": "Collect bit",
    "ForceHardGC": "Collect all",
    "SwtichEnabledGC": "GC",
    "GetFirebaseMessageTag": "Tags?",
    "AddFirebaseMessageTag": "Tag: add",
    "UpdateFirebaseMessageTag": "Tags: change",
    "DeleteFirebaseMessageTag": "Tag: remove",
    "UploadLogFile": "Send logs",
    "UploadFile": "Send saves",
    "ClickButtonVibrateConfig": "Free storage",
    "SetHapticLevel": "Felt level",
    "VibrationDebug": "Felt remote",
} | {
    f"ClickVibrate{clip}": f"~ {text}"
    for clip, text in {
        "Build": "Build",
        "Combine": "Combine",
        "CombineShort": "Comb. short",
        "DiscoCombine": "Disco",
        "HeavyShort": "Heavy short",
        "LightLong": "Light long",
        "LightShort": "Light short",
        "MediumLong": "Medium long",
    }.items()
}


def grid(buttons, columns, cell, **layout):
    made = [button(name, text, "grey", cell, 32) for name, text in buttons.items()]
    for one in made:
        one["children"][0]["name"] = "Txt_Text"
    return place(
        "Root",
        *made,
        LayoutGroup={
            "direction": "grid", "cellSize": list(cell), "columns": columns, "spacing": [8, 8], "align": [0.5, 1]
        },
        **layout,
    )


WINDOW = window(grid(BUTTONS, 4, (256, 84), at="bottom", y=20, size=(1060, 828)), **canvas(10050))
