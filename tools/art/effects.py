"""What flies, flashes and glows: effects are made of particles only, which keep their order among the pieces."""

from output import animation, data, moves_by, node, picture, template
from style import *

# Fills a picture from white above to nothing below.
FADING = (
    '<linearGradient id="s" x2="0" y2="1"><stop stop-color="#fff"/>'
    '<stop offset="1" stop-color="#fff" stop-opacity="0"/></linearGradient>'
)
FADE = [[0, WHITE], [0.6, WHITE], [1, "#ffffff00"]]
GROW_OUT = [[0, 0.3], [0.3, 0.9], [1, 1.1]]
SHRINK = [[0, 1], [0.5, 0.9], [1, 0]]


def particles(look, count=0, **fields):
    """A system that throws its particles at once, or a rate of them for as long as it plays."""
    once = {"bursts": [{"count": count}], "rate": 0, "loop": False, "duration": 0.1} if count else {}
    return (
        {"picture": f"pictures/effects/{look}.svg", "playOnWake": False, "from": "disc", "colorOverLife": FADE}
        | once
        | fields
    )


def flash(color, size=2.2, time=0.25, **fields):
    return (
        particles(
            "glow",
            1,
            radius=0,
            startSpeed=0,
            lifetime=time,
            startSize=size,
            startColor=color,
            sizeOverLife=GROW_OUT,
        )
        | fields
    )


def ring(color, size=2.4, time=0.35, **fields):
    return (
        particles(
            "ring", 1, radius=0, startSpeed=0, lifetime=time, startSize=size, startColor=color, sizeOverLife=GROW_OUT
        )
        | fields
    )


def sparks(color, count=10, reach=1, **fields):
    """Little stars that fly outwards and go out."""
    return (
        particles(
            "spark",
            count,
            radius=0.2,
            startSpeed=[1.5 * reach, 4 * reach],
            drag=3,
            lifetime=[0.35, 0.7],
            startSize=[0.2, 0.45],
            startColor=color,
            spin=[-200, 200],
            sizeOverLife=SHRINK,
        )
        | fields
    )


def shards(color, count=8, look="shard", reach=1, **fields):
    """Pieces of something that broke."""
    return (
        particles(
            look,
            count,
            radius=0.3,
            startSpeed=[2 * reach, 4.5 * reach],
            lifetime=[0.5, 0.8],
            startSize=[0.25, 0.5],
            startAngle=[0, 360],
            spin=[-400, 400],
            gravity=[0, -12, 0],
            startColor=color,
            sizeOverLife=SHRINK,
        )
        | fields
    )


def smoke(color=WHITE, count=6, reach=1, **fields):
    return (
        particles(
            "puff",
            count,
            radius=0.3 * reach,
            startSpeed=[0.4 * reach, 1.2 * reach],
            drag=1,
            lifetime=[0.4, 0.8],
            startSize=[0.5 * reach, 0.9 * reach],
            startAngle=[0, 360],
            startColor=color + "cc",
            sizeOverLife=GROW_OUT,
        )
        | fields
    )


SHADOW = {
    "Duration": 0.7,
    "ShadowPosOffset": [0.1, -0.2, 0],
    "ShadowPosOffsetCurve": [[0, 0.2], [0.4, 1], [1, 0.4]],
    "ShadowSizeCurve": [[0, 1], [1, 1]],
}


def group_of(name, *systems, children=(), shadows=False, within="", **members):
    """A template, or a child of one, whose systems play as one; they lie above each other in this order. What breaks
    may throw shadows on the board. Within is the path to the child's parent, with its slash."""
    parts, group = [], {"Particles": [], "ParticleShadows": []}
    for i, system in enumerate(systems):
        look = system["picture"].split("/")[-1][:-4]
        part = f"{look}{i}"
        path = f"{within}{name}/{part}" if name else part
        below, fields = [], {"Particles": system | {"order": i}}
        if shadows and look in ("shard", "leaf"):
            below = [node(f"{part}_shadow", Particles=system | {"order": -1, "startColor": "#14203c59"})]
            fields["ParticleShadow"] = SHADOW | {"Main": path}
        group["ParticleShadows" if below else "Particles"].append(path)
        parts.append(node(part, *below, **fields))
    return node(name, *parts, *children, ParticleComps=group, **members)


def effect(name, *systems, children=(), folder="effects", **members):
    shadows = "effecteli" in name
    data(f"templates/{folder}/{name}", group_of("", *systems, children=children, shadows=shadows, **members))


def force(level, reach, strength, delay=0.05):
    return node(
        "force",
        ParticleForceField={"enabled": False, "reach": reach, "force": -strength},
        ParticleForceFieldComp={"Level": level, "DelayTime": delay, "InfluenceFrame": 8},
    )


def comet(angle, color, speed=26):
    """One half of what a rocket sends along its line."""
    return particles(
        "comet",
        1,
        along=True,
        **{"from": "cone"},
        radius=0,
        spread=0,
        emitterAngles=[0, 0, angle],
        lifetime=0.6,
        startSpeed=speed,
        startSize=0.9,
        startColor=color,
    )


HOT = ["#fff6c8", "#ffb13d", "#f0483e"]


def blast(size):
    return (
        flash("#ff8a1e", 6 * size, 0.4),
        flash("#fff6d0", 3.6 * size, 0.22),
        ring("#ffb13d", 6.4 * size, 0.45),
        ring(WHITE, 5 * size, 0.3),
        smoke("#ffcf9a", 5, 1.2 * size),
        shards([[0, HOT[1]], [1, HOT[2]]], 14, reach=2 * size),
        sparks(HOT[0], 18, 2 * size),
    )


def pictures():
    picture("effects/glow", glow(64, 64, 64, WHITE, 0.9))
    picture("effects/spark", glow(32, 32, 30, WHITE, 0.5), flat(star(32, 32, 30, 6, 4), WHITE), size=(64, 64))
    ring = stroke(circle(64, 64, 54), WHITE, 7, 0.9), stroke(circle(64, 64, 50), WHITE, 14, 0.25)
    picture("effects/ring", scaled(4, *ring, x=0, y=0), size=(512, 512))
    picture(
        "effects/shard",
        body("M10 44C8 20 26 6 40 12C58 18 60 44 44 54C30 60 12 58 10 44Z", WHITE, 2.5),
        gloss(28, 24, 8, 4),
        size=(64, 64),
    )
    picture(
        "effects/splinter",
        body(polygon((6, 20), (52, 8), (60, 24), (50, 30), (58, 42), (12, 50), (16, 36)), "#e6e6ee", 3),
        size=(64, 64),
    )
    picture(
        "effects/splint",
        body(polygon((30, 4), (58, 34), (40, 60), (8, 40)), "#f4f8ff", 3),
        flat(polygon((30, 8), (40, 32), (12, 39)), WHITE),
        size=(64, 64),
    )
    picture("effects/puff", glow(32, 32, 31, WHITE, 0.8), flat(flower(32, 32, 11, 11, 6), WHITE, 0.55), size=(64, 64))
    picture(
        "effects/bubble",
        flat(circle(32, 32, 27), WHITE, 0.25),
        stroke(circle(32, 32, 27), WHITE, 3.5, 0.9),
        gloss(22, 22, 8, 5, -40, 0.9),
        size=(64, 64),
    )
    picture(
        "effects/leaf",
        body("M54 8C60 34 48 58 24 58C8 56 4 40 12 26C20 12 38 6 54 8Z", "#e6e6ee", 3),
        stroke("M46 16L18 48", "#b8b8c4", 3),
        size=(64, 64),
    )
    picture(
        "effects/feather",
        body("M54 6C58 30 40 54 14 56C12 34 26 10 54 6Z", WHITE, 2.5),
        stroke("M52 10L8 60", "#b8c4d4", 3),
        size=(64, 64),
    )
    picture(
        "effects/drop",
        body("M32 6C40 20 52 30 52 42C52 54 42 60 32 60C22 60 12 54 12 42C12 30 24 20 32 6Z", "#d8ecff", 3),
        gloss(24, 38, 4, 8, 20),
        size=(64, 64),
    )
    picture(
        "effects/streak",
        FADING,
        '<path d="M32 2C40 2 46 10 44 24L34 190H30L20 24C18 10 24 2 32 2Z" fill="url(#s)"/>',
        size=(64, 192),
    )
    picture(
        "effects/comet",
        FADING,
        '<path d="M20 60H108L76 500H52Z" fill="url(#s)"/>',
        glow(64, 64, 62, WHITE, 0.8),
        body("M64 6C84 20 94 42 92 74H36C34 42 44 20 64 6Z", "#f2f2f6", 4),
        body(polygon((36, 54), (16, 86), (40, 80)) + polygon((92, 54), (112, 86), (88, 80)), "#e2e2ea", 3),
        gloss(53, 34, 5, 12, 15),
        size=(128, 512),
    )
    picture(
        "effects/arc",
        stroke("M22 64A42 42 0 0 1 100 42", WHITE, 9) + flat(polygon((86, 44), (112, 52), (104, 26)), WHITE),
    )
    picture(
        "board/sprite_elienv_clickaim",
        *(
            stroke(circle(64, 64, 46) + "M64 6V26M64 102V122M6 64H26M102 64H122", color, width)
            for color, width in [("#c8641e", 14), (SHINE, 7)]
        ),
    )
    picture(
        "board/sprite_elienv_chargeaim",
        stroke(circle(64, 64, 46), RED, 8),
        stroke("M64 6V36M64 92V122M6 64H36M92 64H122", RED, 8),
        flat(circle(64, 64, 7), RED),
    )
    data("materials/additive", {"shader": "Additive"})


# Everything with a name of its own; the effects of what breaks follow from the table of cells.
def specials():
    trails = (comet(90, light(BLUE)), comet(-90, light(RED)))
    effects = {
        "rockettrail_last01": (flash(SHINE, 2.4), *trails, sparks(HOT[0], 10)),
        "rockettrail_last02": (
            flash(SHINE, 1.6),
            particles(
                "spark",
                9,
                radius=0.1,
                **{"from": "cone"},
                spread=60,
                startSpeed=[2, 6],
                drag=3,
                lifetime=[0.3, 0.6],
                startSize=[0.2, 0.5],
                startColor=HOT[0],
                sizeOverLife=SHRINK,
            ),
        ),
        "bomb_last01": blast(1),
        "bomb2_last01": blast(1.7),
        "flyblast": (flash("#ffd0ea", 2), smoke(WHITE, 6), sparks("#ff9fd0", 8)),
        "flyhit": (flash("#ffd0ea", 2.4), ring("#ffd0ea"), sparks("#ff9fd0", 12)),
        "daojuchuxian": (flash(SHINE, 2), ring(SHINE, 2), smoke("#fff1d4", 6)),
        "basicsparkle": (flash(SHINE, 2), sparks(SHINE, 10)),
        "swaptrail": (
            particles(
                "streak",
                1,
                along=True,
                **{"from": "cone"},
                radius=0,
                spread=0,
                emitterAngles=[0, 0, -90],
                startSpeed=3,
                lifetime=0.2,
                startSize=0.4,
                startColor="#ffffff99",
            ),
        ),
        "swaptrailinvalid": (smoke(WHITE, 3, 0.6),),
        "chargehit": (flash("#ffd0ea", 2.4), ring(WHITE), sparks(SHINE, 14)),
        "chargearealine": (
            particles(
                "glow",
                rate=20,
                **{"from": "box"},
                emitterScale=[0.1, 1.28, 1],
                startSpeed=0.2,
                lifetime=0.5,
                startSize=0.3,
                startColor=SHINE,
            ),
        ),
        "chargetrail2": (
            particles(
                "spark",
                rate=50,
                inWorld=True,
                radius=0.1,
                startSpeed=0.3,
                lifetime=[0.3, 0.6],
                startSize=[0.2, 0.5],
                startColor="#ffd0ea",
                sizeOverLife=SHRINK,
            ),
        ),
        "chargepop": (flash("#ffd0ea"), sparks(SHINE, 8)),
        "rainbowdestroy01": (sparks([[0, RED], [0.3, YELLOW], [0.6, GREEN], [1, BLUE]], 20, 1.5),),
        "rainbowdestroy02": (
            flash(WHITE, 4),
            ring(WHITE, 4),
            sparks([[0, RED], [0.3, YELLOW], [0.6, GREEN], [1, PURPLE]], 24, 2),
        ),
        "particledissipation": (smoke(WHITE, 6), sparks(SHINE, 6)),
        "itemreward": (flash(SHINE, 3), sparks(SHINE, 14, 1.5)),
    }
    # Some blow away what flies around them, where the settings let them.
    forces = {"bomb_last01": (1, 3, 40), "bomb2_last01": (1, 5, 60), "rockettrail_last01": (3, 2, 30)}
    for name, systems in effects.items():
        effect(f"template_effecteli_{name}", *systems, children=[force(*forces[name])] if name in forces else ())
    # Some have names of other kinds.
    for name, systems in {
        "template_effectui_coinbomb": (flash(SHINE, 3), sparks(SHINE, 16, 1.5)),
        "template_effectui_sparkle": (sparks("#ffb52e", 10),),  # seen on light panels, too
        "template_effectui_goalcomplete": (flash("#d8ffc0", 2.4), sparks("#d8ffc0", 12)),
        "template_effectui_skip_01": (
            particles(  # twinkles along the text
                "spark",
                rate=7,
                **{"from": "box"},
                emitterScale=[4.2, 0.7, 1],
                startSpeed=0,
                lifetime=[0.5, 0.9],
                startSize=[0.2, 0.45],
                startColor=SHINE,
                spin=[-90, 90],
                sizeOverLife=[[0, 0], [0.4, 1], [1, 0]],
            ),
        ),
        "template_effectui_skip_02": (flash(SHINE, 8, 0.4), sparks(SHINE, 24, 3)),
        "template_effectui_confetti": tuple(
            particles(
                "confetti",
                16,
                **{"from": "cone"},
                radius=2,
                spread=40,
                emitterAngles=[0, 0, 0],
                startSpeed=[9, 19],
                drag=1.1,
                gravity=[0, -9, 0],
                lifetime=[1.8, 3.2],
                startSize=[0.3, 0.55],
                startAngle=[0, 360],
                spin=[-420, 420],
                startColor=color,
                sizeOverLife=SHRINK,
            )
            for color in (RED, YELLOW, BLUE, GREEN, PINK)
        ),
        "template_effectui_welldone": tuple(
            shards(color, 18, "leaf", 3) | {"lifetime": [1.2, 2.2], "gravity": [0, -6, 0], "drag": 1.2}
            for color in (RED, YELLOW, BLUE, GREEN)
        ),
    }.items():
        effect(name, *systems)
    markers()


def markers():
    """Where a finger or a charge aims, and what is counted."""
    for name in ("clickaim", "chargeaim"):
        template(
            f"effects/template_effecteli_{name}",
            node("skin", Sprite={"picture": f"pictures/board/sprite_elienv_{name}.svg"}),
        )

    def count(name):
        return node(
            name,
            position=[0.4, -0.35],
            Text={"text": "+1", "material": "fonts/title.json", "order": 2, "style": {"size": 0.5}},
        )

    template(
        "effects/template_eliactivity_collectitem",
        node("glow", Sprite={"picture": "pictures/items/sprite_eliactivity_item_glow.svg"}),
        node("skin", Sprite={"picture": "pictures/items/sprite_eliactivity_item.svg", "order": 1}),
        count("text"),
    )
    template(
        "effects/template_eliactivity_fivepersoncompetitionitem",
        node("skin", Sprite={"picture": "pictures/items/sprite_eliactivity_item.svg"}),
        count("text"),
    )
    states = moves_by(
        "competition",
        start="Idle",
        states={"Idle": {"clip": "idle"}, "Begin": {"clip": "begin"}, "End": {"clip": "end"}},
        transitions=[{"to": "Begin", "trigger": "ToBegin"}, {"to": "End", "trigger": "ToEnd"}],
    )
    animation(
        "competition",
        {
            "idle": {"length": 1, "nodes": {}},
            "begin": {"length": 0.3, "nodes": {"skinRoot": {"scale": [[0, 0], [0.2, 1.2], [0.3, 1]]}}},
            "end": {
                "length": 0.3,
                "nodes": {"skinRoot": {"scale": [[0, 1], [0.3, 0]]}, "textRoot": {"scale": [[0, 1], [0.3, 0]]}},
            },
        },
    )
    data("animators/competition", states)
    template(
        "effects/template_eliactivity_fivepersoncompetitionsingleitem",
        node("skinRoot", node("skin", Sprite={"picture": "pictures/items/sprite_eliactivity_item.svg"})),
        node("textRoot", count("text")),
        Animator={"states": "animators/competition.json"},
    )


def make():
    pictures()
    specials()
