"""Who speaks in the story's dialogues: figures of parts that look to the left, with the expressions that Story.lua
names. What they do when they come, go and speak is the same for all."""

from output import animation, moves_by, picture, template
from style import *
from windows.parts import image, place

SKIN, HAIR, STRAW, FEATHER, BEAK = "#ffd3ae", "#7a4326", "#f5d27a", "#fdfaf3", "#f7a43a"
LIP, THROAT = "#a8443c", "#8a2f33"


# ---- Mara, who comes back to the island


def skin(shape, line=5):
    """A shape in the colour of skin. Skin is lit evenly, unlike things."""
    return stroke(shape, "#a9643f", 2 * line) + flat(shape, SKIN)


def mara_head():
    """Mara's head without eyes and mouth."""
    hair = (
        "M64 214C50 96 352 84 350 214C350 262 372 300 346 332C316 362 280 344 268 318H126C112 344 80 354 60 330"
        "C40 302 62 262 64 214Z"
    )
    fringe = (
        "M80 222C78 140 128 112 200 112C282 112 324 146 318 226C302 210 288 186 284 158C250 184 200 188 164 162"
        "C146 200 108 220 80 222Z"
    )
    face = "M88 214C88 140 310 140 310 214C310 292 262 340 198 340C134 340 88 292 88 214Z"
    return (
        body(hair, HAIR, 6),
        skin(circle(312, 240, 20, 24)),
        skin(face),
        flat(
            "M92 236C130 232 160 200 168 176C210 200 262 194 284 170C290 198 302 222 308 228V196"
            "C300 130 100 130 90 200Z",
            "#d98a5c",
            0.35,
        ),
        flat(circle(120, 268, 22, 14) + circle(258, 268, 22, 14), "#f2857a", 0.5),
        stroke("M188 244Q180 254 190 258", "#d98a5c", 5),
        body(fringe, HAIR, 3),
        body(circle(202, 118, 186, 40), STRAW, 6),
        body("M108 114C104 14 300 14 296 114C254 134 150 134 108 114Z", STRAW, 6),
        body("M106 92C160 118 246 118 298 92L299 118C250 140 156 140 105 118Z", RED, 4),
        body(flower(276, 104, 15, 11), WHITE, 3) + flat(circle(276, 104, 10), YELLOW),
        gloss(158, 54, 30, 12, -12, 0.5),
    )


def mara():
    picture(
        "roles/mara_body",
        body("M36 344C36 220 110 176 210 176S384 220 384 344Z", TEAL, 6),
        skin(box(180, 120, 62, 92, 26)),
        flat("M181 146H241V168Q210 190 181 166Z", "#d98a5c", 0.45),
        body("M126 192C160 232 260 232 294 192L308 218C262 270 158 270 112 218Z", RED, 5),
        body("M196 244L230 244L254 318L214 300L176 320Z", RED, 5),
        body(circle(212, 244, 22, 19), RED, 5),
        size=(420, 330),
    )
    picture("roles/mara_head", *mara_head(), size=(400, 370))


# ---- Pip, a pelican who has seen everything


def pip_trunk():
    return body(circle(216, 250, 168, 190), FEATHER, 6)


def pip_scarf():
    return (
        body("M90 124C140 170 280 170 330 124L338 156C280 204 146 204 84 156Z", BLUE, 5),
        stroke("M96 146C146 190 280 188 332 146", WHITE, 6),
    )


def pip_head():
    return (
        body(circle(268, 196, 100, 104), FEATHER, 6),
        body("M250 168C180 150 80 180 14 232C80 246 170 244 244 236Z", BEAK, 5),
        flat(circle(300, 236, 22, 14), PINK, 0.45),
        body("M176 106C200 22 340 16 366 96C310 82 230 84 176 106Z", WHITE, 6),
        body("M168 116C230 84 316 80 372 104L368 124C312 106 232 108 172 136Z", "#34508a", 5),
        body(star(268, 62, 20, 9), YELLOW, 3),
    )


def pip():
    wing = body("M322 130C410 170 420 290 352 330H300C344 270 346 190 322 130Z", mix(FEATHER, GREY, 0.3), 5)
    picture("roles/pip_body", pip_trunk(), wing, *pip_scarf(), size=(420, 330))
    picture("roles/pip_head", *pip_head(), size=(400, 370))


# Eyes and mouths, by what they show. Those of Pip are his pouch.


def look(open_eyes, tilt=0):
    if open_eyes:
        return eyes(80, 40, 44, 19, (-4, 1)) + stroke(
            f"M20 {12 + tilt}L52 {12 - tilt}M108 {12 - tilt}L140 {12 + tilt}", HAIR, 6
        )
    return stroke("M20 46Q36 24 52 46M108 46Q124 24 140 46", INK, 7)


EYES = {
    "open": look(True),
    "glad": look(False),
    "worried": look(True, 7),
    "shut": stroke("M20 42H52M108 42H140", INK, 7),
}
MOUTHS = {
    "mara": {
        "closed": stroke("M34 22Q60 46 86 22", LIP, 7),
        "open": body("M32 18Q60 10 88 18Q84 62 60 62T32 18Z", THROAT, 3) + flat("M40 19Q60 14 80 19L78 29H42Z", WHITE),
        "round": body(circle(60, 34, 15, 19), THROAT, 3),
        "sad": stroke("M36 42Q60 20 84 42", LIP, 7),
    },
    "pip": {
        name: body(f"M14 6C60 18 150 16 222 8C214 {depth} 90 {depth + 14} 14 6Z", mix(BEAK, PINK, 0.35), 5)
        for name, depth in (("closed", 52), ("open", 112), ("round", 84), ("sad", 36))
    },
}
# Where they lie on the head, how large the mouth is, and how high the head sits.
FACES = {"mara": ((-6, -34), (-6, -110), (120, 72), 104), "pip": ((92, 6), (-70, -84), (236, 120), 64)}


# ---- Both from head to foot, as they stand at the start and wave. Each waves with a limb of its own, which turns about
# the shoulder.


def standing():
    legs = "M172 560V640M228 560V640"
    picture(
        "roles/mara_stands",
        stroke(legs, "#a9643f", 34) + stroke(legs, SKIN, 24),
        body(circle(160, 654, 32, 18) + circle(240, 654, 32, 18), RED, 5),
        body("M132 372C104 400 92 452 96 486L128 490C132 452 144 424 162 404Z", TEAL, 5),
        skin(circle(112, 500, 19)),
        body(
            "M146 362C180 346 220 346 254 362C278 430 300 500 312 566C240 596 160 596 88 566C100 500 122 430 146 362Z",
            TEAL,
            6,
        ),
        flat(flower(200, 500, 16, 13) + flower(130, 540, 11, 9) + flower(266, 540, 11, 9), CREAM),
        flat(circle(200, 500, 11) + circle(130, 540, 8) + circle(266, 540, 8), YELLOW),
        body("M134 358C164 386 236 386 266 358L272 378C236 412 164 412 128 378Z", RED, 5),
        *mara_head(),
        moved(114, 181, EYES["glad"]),
        moved(134, 259, MOUTHS["mara"]["open"]),
        size=(400, 680),
    )
    picture(
        "roles/mara_arm",
        skin(circle(96, 42, 10, 8) + circle(118, 36, 22, 25)),
        body("M22 150C46 150 92 108 118 62L94 46C76 84 40 112 14 118Z", TEAL, 5),
        size=(150, 170),
        pivot="0.15 0.2",
    )
    feet = "M150 436V500M240 436V500"
    picture(
        "roles/pip_stands",
        moved(
            0,
            170,
            stroke(feet, dark(BEAK, 0.5), 24) + stroke(feet, BEAK, 15),
            body(circle(138, 506, 40, 14) + circle(228, 506, 40, 14), BEAK, 5),
            pip_trunk(),
            *pip_scarf(),
        ),
        moved(10, 0, *pip_head(), moved(212, 141, EYES["open"]), moved(12, 209, MOUTHS["pip"]["open"])),
        size=(420, 710),
    )
    picture(
        "roles/pip_wing",
        body("M26 196C10 120 50 40 132 8C150 74 126 160 62 204Z", mix(FEATHER, GREY, 0.25), 5),
        size=(160, 220),
        pivot="0.25 0.12",
    )
    # A guest who hops in from below the screen.
    hop = {"y": [[0, -420, 0], [0.28, 30, 0], [0.4, 0, 0]], "scaleY": [[0, 1], [0.26, 1.08], [0.4, 1]]}
    animation("guest", {"hop": {"length": 0.4, "nodes": {"Img_Mara": hop}}})
    wave = [[0, 0], [0.25, 26], [0.5, 0], [0.75, 26], [1, 0], [2.4, 0]]
    sway = {"scaleY": [[0, 1], [0.6, 1.015], [1.2, 1], [1.8, 1.015], [2.4, 1]]}
    animation(
        "greeting",
        {
            "mara": {"length": 2.4, "nodes": {"": sway, "Img_Limb": {"angle": [[t, a - 26] for t, a in wave]}}},
            "pip": {"length": 2.4, "nodes": {"": sway, "Img_Limb": {"angle": [[t, -a] for t, a in wave]}}},
        },
    )


NOD = {"y": [[0, 0], [0.25, -8], [0.5, 0]]}
EXPRESSIONS = {  # the length, the eyes, the mouths in turn, and how the head moves
    "idle": (3.2, "open", ["closed"], {"y": [[0, 0], [1.6, -6], [3.2, 0]]}),
    "talkStart": (0.9, "open", ["open", "closed", "open", "round", "closed", "open"], NOD),
    "talkLoop": (3.2, "open", ["closed"], {"angle": [[0, 0], [1.6, 3], [3.2, 0]]}),
    "gladStart": (0.9, "glad", ["open", "closed", "open"], {"y": [[0, 0], [0.2, 26], [0.45, 0], [0.65, 12], [0.9, 0]]}),
    "gladLoop": (1.2, "glad", ["open"], {"angle": [[0, 0], [0.3, 3], [0.9, -3], [1.2, 0]]}),
    "sadStart": (0.9, "worried", ["round", "sad", "round"], {"y": [[0, 0], [0.9, -14]]}),
    "sadLoop": (2.4, "worried", ["sad"], {"y": [[0, -14], [1.2, -18], [2.4, -14]]}),
}
BLINK = 2.7


def clips(role):
    def clip(length, eye, mouths, moves):
        step = length / len(mouths)
        seen = [[0, f"pictures/roles/eyes_{eye}.svg"]]
        if eye == "open" and length > BLINK:
            seen += [[BLINK, "pictures/roles/eyes_shut.svg"], [BLINK + 0.12, seen[0][1]]]
        said = [[i * step, f"pictures/roles/{role}_{mouth}.svg"] for i, mouth in enumerate(mouths)]
        return {
            "length": length,
            "nodes": {"Img_Head": moves, "Img_Head/Img_Eyes": {"sprite": seen}, "Img_Head/Img_Mouth": {"sprite": said}},
        }

    return {name: clip(*expression) for name, expression in EXPRESSIONS.items()}


SMOOTH = [[0, 0, 0], [1, 1, 0]]
MOVE = {"duration": 0.45, "horizontalMoveCurve": SMOOTH}
GROW = [[0, 0.94, 0], [0.6, 1.03, 0], [1, 1, 0]]
SHRINK_BACK = [[0, 1, 0], [1, 0.94, 0]]


def make():
    mara()
    pip()
    standing()
    # Mara's picture beside the explanations in tutorials.
    picture(
        "roles/mara_portrait",
        *mara_head(),
        moved(114, 181, EYES["open"]),
        moved(134, 259, MOUTHS["mara"]["open"]),
        size=(400, 370),
    )
    picture(
        "roles/mara_worried",
        *mara_head(),
        moved(114, 181, EYES["worried"]),
        moved(134, 259, MOUTHS["mara"]["round"]),
        size=(400, 370),
    )
    for name, drawn in EYES.items():
        picture(f"roles/eyes_{name}", drawn, size=(160, 76))
    for role, (eye, mouth, size, height) in FACES.items():
        for name, drawn in MOUTHS[role].items():
            picture(f"roles/{role}_{name}", drawn, size=size)
        animation(f"role_{role}", clips(role))
        head = image(
            "Img_Head",
            f"roles/{role}_head",
            image("Img_Mouth", f"roles/{role}_closed", size=size, x=mouth[0], y=mouth[1]),
            image("Img_Eyes", "roles/eyes_open", size=(160, 76), x=eye[0], y=eye[1]),
            size=(400, 370),
            y=height,
        )
        template(
            f"roles/template_role_{role}",
            place(
                "Role",
                image("Img_Body", f"roles/{role}_body", size=(420, 330), y=-90),
                head,
                Skeleton=moves_by(f"role_{role}"),
            ),
            rect={"size": [420, 640]},
            GuidePlotDialogueRoleComponent={
                "role": "Role",
                "loops": [name for name in EXPRESSIONS if name.endswith("Loop")],
                "roleEnterConfig": MOVE | {"alphaChangeCurve": [[0, 0], [0.5, 1]]},
                "roleExitConfig": MOVE | {"duration": 0.35, "alphaChangeCurve": [[0.5, 1], [1, 0]]},
                "roleSpeakConfig": {
                    "duration": 0.22,
                    "horizontalScaleChangeCurve": GROW,
                    "verticalScaleChangeCurve": GROW,
                    "typeWriteSpeed": 60,
                },
                "roleStopSpeakConfig": {
                    "duration": 0.22,
                    "horizontalScaleChangeCurve": SHRINK_BACK,
                    "verticalScaleChangeCurve": SHRINK_BACK,
                },
                "rolePosChangeInSameEdgeConfig": MOVE,
                "rolePosChangeExitInDiffEdgeConfig": MOVE,
                "rolePosChangeEnterInDiffEdgeConfig": MOVE,
                "roleExpressionChangeConfig": {"duration": 0, "expressionChangeTimeNode": 0},
            },
        )
