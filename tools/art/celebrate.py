"""What is shown when a level is won, and what boosters look like while they act."""

from effects import SHRINK, effect, flash, particles, ring, smoke, sparks
from output import animation, data, moves_by, node, picture, sprite, template
from pieces import skeleton
from roles import EYES, MOUTHS, mara_head, skin
from style import *
from windows.parts import canvas, image, label, place

# ---- Mara, who gathers the coins of the bonus


def gardener():
    # Higher screens show her whole, others down to the dress.
    legs = skin(box(158, 680, 42, 110, 16) + box(240, 680, 42, 110, 16))
    boots = body(box(140, 764, 72, 60, 24) + box(228, 764, 72, 60, 24), RED, 5)
    dress = body("M160 330C110 400 92 470 84 700H356C348 470 330 400 280 330Z", TEAL, 6)
    apron = (
        body("M176 372C150 430 140 500 138 684H302C300 500 290 430 264 372Z", CREAM, 4)
        + flat(flower(220, 470, 16, 14), PINK)
        + flat(circle(220, 470, 12), YELLOW)
    )
    scarf = body("M150 330C180 366 260 366 290 330L298 350C262 392 178 392 142 350Z", RED, 5)
    face = (moved(126, 175, EYES["open"]), moved(146, 259, MOUTHS["mara"]["open"]))
    return legs, boots, dress, apron, skin(box(194, 300, 52, 50, 18)), scarf, moved(22, -2, *mara_head(), *face)


def jar(coins):
    """Of glass, with as many layers of coins."""
    heap = "".join(
        moved(
            34 + 46 * (i % 3) + 14 * (i // 3 % 2),
            196 - 34 * (i // 3),
            body(circle(24, 24, 21), YELLOW, 3) + flat(star(24, 25, 10, 5), SHINE),
        )
        for i in range(3 * coins)
    )
    return (
        flat(box(20, 46, 180, 204, 44), "#dff5ff", 0.55),
        heap,
        stroke(box(20, 46, 180, 204, 44), "#5fa9cf", 7),
        body(box(40, 26, 140, 28, 10), WOOD, 5),
        stroke("M44 90V190", WHITE, 12, 0.8),
    )


def arms():
    return (
        body(
            "M30 14C0 60 0 130 40 158L66 134C44 108 50 60 66 34Z"
            + "M270 14C300 60 300 130 260 158L234 134C256 108 250 60 234 34Z",
            TEAL,
            5,
        ),
        skin(circle(58, 150, 24) + circle(242, 150, 24)),
    )


def girl():
    """Three skeletons, so that coins can fall behind the jar's front: herself, the jar, her arms."""
    sway = {"y": [[0, 0], [0.8, 8], [1.6, 0]]}
    parts = {
        "skeletal1": ("gardener", (440, 840), 0, -140),
        "skeletal2": ("jar", (220, 260), 0, -160),
        "skeletal3": ("arms", (300, 180), 0, -130),
    }
    picture("celebrate/sprite_girl_gardener", *gardener(), size=(440, 840))
    picture("celebrate/sprite_girl_arms", *arms(), size=(300, 180))
    for coins in range(1, 4):
        picture(f"celebrate/sprite_girl_jar{coins}", *jar(2 * coins - 1), size=(220, 260))
    clips = {}
    for coins in range(1, 4):
        fill = {"sprite": [[0, f"pictures/celebrate/sprite_girl_jar{coins}.svg"]]}
        for name, length, nodes in [
            ("Appear", 0.6, {"part": {"y": [[0, -900], [0.45, 30], [0.6, 0]]} | fill}),
            ("Idle", 1.6, {"part": sway | fill}),
            ("Collecting", 0.4, {"part": {"scaleY": [[0, 1], [0.12, 0.95], [0.26, 1.04], [0.4, 1]]} | fill}),
            ("CoinUp", 0.5, {"part": {"scale": [[0, 1], [0.1, 0.85], [0.28, 1.2], [0.5, 1]]} | fill}),
            ("Disappear", 0.5, {"part": {"y": [[0, 0], [0.12, 40], [0.5, -1000]]} | fill}),
        ]:
            clips[f"{name}{coins}"] = {"length": length, "nodes": nodes}
    animation("girljar", clips)
    for name, length, y in [
        ("FirstCollect", 0.6, [[0, 0], [0.12, -14], [0.32, 60], [0.5, -6], [0.6, 0]]),
        ("Glad", 0.6, [[0, 0], [0.3, 16], [0.6, 0]]),
    ]:
        clips[name] = {"length": length, "nodes": {"part": {"y": y}}}
    animation(
        "girl",
        {
            name: clip
            | {"nodes": {"part": {way: curve for way, curve in clip["nodes"]["part"].items() if way != "sprite"}}}
            for name, clip in clips.items()
        },
    )
    children = [
        place(
            name,
            image("part", f"celebrate/sprite_girl_{'jar1' if look == 'jar' else look}", size=size),
            x=x,
            y=y,
            Skeleton=moves_by(f"girl{'jar' if look == 'jar' else ''}"),
            **(canvas(2022) if look == "jar" else {}),
        )
        for name, (look, size, x, y) in parts.items()
    ]
    data("templates/celebrate/template_levelsuccess_girl", place("", *children, size=(440, 560)))


def logo():
    picture(
        "celebrate/sprite_logo_sun",
        glow(256, 256, 254, SHINE, 0.9),
        *(
            turned(30 * i, flat("M256 30C276 70 290 120 292 170H220C222 120 236 70 256 30Z", "#ffd95e"), x=256, y=256)
            for i in range(12)
        ),
        body(circle(256, 256, 132), "#ffe27a", 5),
        size=(512, 512),
    )
    animation(
        "logo",
        {
            "appear": {
                "length": 0.6,
                "nodes": {
                    "sun": {"scale": [[0, 0], [0.4, 1.1], [0.6, 1]]},
                    "text": {"scale": [[0, 0], [0.15, 0], [0.45, 1.2], [0.6, 1]]},
                },
            },
            "loop": {
                "length": 2,
                "nodes": {
                    "sun": {"angle": [[0, 0, 30], [2, 60, 30]]},
                    "text": {"scale": [[0, 1], [1, 1.05], [2, 1]]},
                },
            },
            "disappear": {
                "length": 0.35,
                "nodes": {
                    "sun": {"scale": [[0, 1], [0.35, 0]]},
                    "text": {"scale": [[0, 1], [0.1, 1.15], [0.35, 0]]},
                },
            },
        },
    )
    data(
        "templates/celebrate/template_levelsuccess_logo",
        place(
            "",
            image("sun", "celebrate/sprite_logo_sun", size=(900, 900)),
            label("text", "Bonus time!", 150, outline="_red", box=(1000, 220), Localize={"term": "BonusTime"}),
            size=(900, 900),
            Skeleton=moves_by("logo"),
        ),
    )


# ---- Boosters


def booster(name, clips, *systems):
    """Flies from its button to the board and strikes there: a moving picture and the effect of its hit."""
    animation(
        f"booster_{name}",
        {clip: {"length": length, "nodes": {"part": nodes}} for clip, (length, nodes) in clips.items()},
    )
    template(
        f"effects/template_effecteli_{name}",
        node(
            "skeletal1",
            node("part", Sprite=sprite(f"items/sprite_item_{name}")),
            Skeleton=moves_by(f"booster_{name}"),
        ),
    )
    effect(f"template_effecteli_{name}hit", *systems)


def boosters():
    grow = {"scale": [[0, 0.8], [0.35, 1.5]]}
    booster(
        "hammer",
        {
            "appear": (
                0.35,
                {
                    "scale": [[0, 0.8], [0.35, 2.2]],
                    "angle": [[0, 0], [0.35, 40]],
                    "x": [[0, 0], [0.35, -0.74]],
                    "y": [[0, 0], [0.35, 0.59]],
                },
            ),
            "hit": (
                0.4,
                {
                    "scale": [[0, 2.2]],
                    "x": [[0, -0.74]],
                    "y": [[0, 0.59]],
                    "angle": [[0, 40], [0.15, 60], [0.25, -60], [0.4, -45]],
                    "alpha": [[0, 1], [0.3, 1], [0.4, 0]],
                },
            ),
        },
        flash("#ffe9a0", 3),
        ring(SHINE, 2.6),
        sparks(SHINE, 14, 1.3),
    )
    booster(
        "box",
        {
            "appear": (0.35, grow),
            "hit": (
                0.4,
                {
                    "scaleX": [[0, 1.5], [0.1, 1.6], [0.25, 1.3], [0.4, 0]],
                    "scaleY": [[0, 1.5], [0.1, 1], [0.25, 1.7], [0.4, 0]],
                },
            ),
        },
        flash("#e3c8ff", 3),
        smoke(WHITE, 8),
        sparks("#ffd0ea", 14, 1.3),
    )
    booster(
        "dice",
        {
            "appear": (0.35, grow | {"angle": [[0, 0], [0.35, 180]]}),
            "hit": (0.5, {"angle": [[0, 180], [0.5, 540]], "scale": [[0, 1.5], [0.15, 2], [0.35, 1.6], [0.5, 0]]}),
        },
        flash(WHITE, 4),
        sparks("#b8e0ff", 18, 2),
    )
    for way, angle in (("row", -90), ("col", 180)):
        wave = particles(
            "spark",
            rate=70,
            inWorld=True,
            radius=0.5,
            startSpeed=0.6,
            lifetime=[0.3, 0.6],
            startSize=[0.2, 0.5],
            startColor="#c8fff2",
            sizeOverLife=SHRINK,
        )
        head = particles(
            "comet",
            rate=0,
            bursts=[{"count": 1}],
            duration=10,
            loop=False,
            along=True,
            **{"from": "cone"},
            radius=0,
            spread=0,
            emitterAngles=[0, 0, angle],
            startSpeed=0.001,
            lifetime=10,
            startSize=1.3,
            startColor="#7fe8d4",
        )
        effect(f"template_effecteli_magic{way}", head, wave)
    effect("template_effecteli_magicrow_end", flash("#c8fff2", 3), sparks("#c8fff2", 14, 1.4))


# ---- What the player gets


def rewards():
    def count(name, **fields):
        return node(
            name,
            position=[0, -0.45],
            Text={"text": "", "material": "fonts/title.json", "order": 1, "style": {"size": 0.45}} | fields,
        )

    ui = {"layer": "UI"}
    skins = [
        node("skin", Sprite=sprite("items/sprite_item_gold"), **ui),
        image("imageskin", "items/sprite_item_gold", active=False),
    ]
    template("celebrate/template_reward_sprite", *skins)
    template("celebrate/template_reward_spritetext", *skins, count("text", **{}), count("doubleText"))
    template(
        "celebrate/template_reward_floatingtext",
        node("skin", Sprite=sprite(), **ui),
        count("text"),
        label("uitext", "", 60),
    )
    template(
        "effects/template_effectui_coin",
        node("skin", Sprite=sprite("items/sprite_item_gold")),
    )
    shadow = node("shadow", Sprite=sprite("cells/sprite_elicell_coinshadow", -1, color="#ffffff4d"))
    template(
        "celebrate/template_levelsuccess_coin", node("skin1", Sprite=sprite("cells/sprite_elicell_coin_01")), shadow
    )
    for piece, clip in {"row": "idle2", "col": "idle1", "bomb": "idle", "fly": "idle"}.items():
        flying = skeleton("skeletal1", piece)
        flying["Skeleton"]["play"] = clip
        template(f"celebrate/template_levelsuccess_{piece}", flying, shadow)
    for name, color in {"golden": YELLOW, "red": RED, "green": GREEN, "universal": WHITE, "universal2": PINK}.items():
        effect(f"template_effecteli_assetscollect_{name}", flash(light(color), 1.3), sparks(light(color), 4))
    effect(
        "template_effectui_cointrail",
        particles(
            "spark",
            rate=45,
            inWorld=True,
            radius=0.1,
            startSpeed=0.3,
            lifetime=[0.25, 0.5],
            startSize=[0.15, 0.35],
            startColor=SHINE,
            sizeOverLife=SHRINK,
        ),
    )


def make():
    girl()
    logo()
    boosters()
    rewards()
