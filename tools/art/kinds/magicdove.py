"""A conjurer's dove in its hat, and the cards that it gives."""

from kinds.parts import *

HAT = "#4a5590"


def inside():
    return body(circle(64, 70, 46, 11), dark(HAT, 0.25), 4)


def hat():
    return (
        body("M24 72Q64 90 104 72L96 112Q64 124 32 112Z", HAT),
        flat("M26 82Q64 99 102 82L99 95Q64 110 29 95Z", RED),
        body("M10 64Q14 72 30 75Q64 84 98 75Q114 72 118 64Q122 76 106 82Q64 96 22 82Q6 76 10 64Z", HAT, 4),
        gloss(40, 104, 4, 7, -10, 0.35),
    )


def trunk():
    return (
        stroke("M60 16Q58 8 66 6M68 17Q74 9 80 12", dark("#dfe9f7", 0.45), 5),
        body(circle(64, 46, 30, 32), WHITE),
        flat(circle(64, 66, 19, 13), "#dfe9f7"),
        flat(circle(43, 54, 6) + circle(85, 54, 6), PINK, 0.7),
    )


def wing(side):
    """The left one, or its mirror image."""
    shape = body("M40 48C18 30 4 40 8 56C14 72 30 76 42 68Z", "#eef3fb", 4)
    feathers = lines("M14 60L26 56M22 68L32 61", "#b9c7de", 3)
    return group(shape, feathers, transform=f"translate(64 0) scale({side} 1) translate(-64 0)")


def beak():
    return body(polygon((56, 50), (72, 50), (64, 61)), ORANGE, 3)


def cloth():
    """Lies over the hat; a corner hangs down."""
    top = circle(64, 68, 51, 14)
    dots = "".join(circle(x, y, 4) for x, y in ((34, 66), (54, 61), (76, 63), (96, 68), (48, 77), (70, 79), (62, 95)))
    return (
        body(top + "M26 74L64 112L102 74Z", PURPLE, 4),
        flat(dots, "#f0d9ff"),
        stroke("M22 76Q64 92 106 76", dark(PURPLE, 0.3), 3, 0.5),
    )


def bouquet():
    flowers = ((38, 44, PINK), (90, 44, "#8fb4ff"), (64, 28, YELLOW))
    return (
        stroke("M64 74V34M60 74L40 48M68 74L88 48", GREEN, 6),
        body("M44 70Q30 66 26 54Q42 52 52 66ZM84 70Q98 66 102 54Q86 52 76 66Z", GREEN, 3),
        "".join(body(flower(x, y, 11, 9), color, 3) + flat(circle(x, y, 7), SHINE) for x, y, color in flowers),
    )


def dove(hp):
    if hp > 1:
        return inside(), *hat(), *cloth()
    return inside(), wing(1), wing(-1), *trunk(), eyes(64, 42, 12, 7), beak(), *hat()


# ---- Cards

HEART = "M64 96C22 68 30 36 48 36C58 36 64 46 64 50C64 46 70 36 80 36C98 36 106 68 64 96Z"
SUITS = {
    "heart": (HEART, RED),
    "spade": ("M64 32C98 60 100 84 82 84C74 84 68 80 66 76L74 96H54L62 76C60 80 54 84 46 84C28 84 30 60 64 32Z", NIGHT),
    "diamond": (polygon((64, 30), (90, 64), (64, 98), (38, 64)), RED),
    "club": (flower(64, 62, 15, 14, 3) + "M64 60L74 96H54Z", NIGHT),
    "star": (star(64, 66, 34, 16), ORANGE),
}


def card(suit="heart"):
    shape, color = SUITS[suit]
    small = group(flat(shape, color), transform="translate(24 8) scale(.22)")
    return (
        body(box(26, 10, 76, 108, 10), WHITE, 4),
        flat(shape, color),
        small,
        turned(180, small),
    )


def card_back():
    return (
        body(box(26, 10, 76, 108, 10), WHITE, 4),
        flat(box(33, 17, 62, 94, 6), PURPLE),
        stroke("M33 48L64 17L95 48M33 80L64 111L95 80M33 80L95 17M95 80L33 17", light(PURPLE), 3, 0.6),
        flat(star(64, 64, 20, 9), YELLOW),
    )


KINDS = {"magicdove": Kind(dove, goal=card, debris="feather")}

HIDDEN = {"dove": {"y": -0.3, "scale": 0.4}}
SHUT = HIDDEN | {"bouquet": {"scale": 0}}
OPEN = {"cloth": {"scale": 0}, "bouquet": {"scale": 0}}
DONE = HIDDEN | {"cloth": {"scale": 0}}


def make():
    def flap(*beats):
        """Both wings, by times and angles."""
        return {
            "dove/left": {"angle": [[time, -angle] for time, angle in beats]},
            "dove/right": {"angle": [list(beat) for beat in beats]},
        }

    def moves(part, way, *beats):
        return {part: {way: [list(beat) for beat in beats]}}

    blinks = {"dove/eyes": BLINK}
    breathes = moves("dove", "y", (0, 0), (0.6, 0.025), (1.2, 0))
    flutter = flap((0, 0), (0.08, 45), (0.16, 0), (0.24, 45), (0.32, 0))
    looks = moves("dove/eyes", "x", (0, 0), (0.2, -0.05), (0.6, -0.05), (0.8, 0.05), (1.1, 0.05), (1.2, 0))
    pops = moves("bouquet", "scale", (0, 0), (0.2, 0), (0.35, 1.2), (0.45, 1))
    animation(
        "magicdove",
        {
            "lv1_idle1": clip(1.2, OPEN, moves=breathes | blinks),
            "lv1_idle2": clip(1.2, OPEN, moves=breathes | flutter),
            "lv1_idle3": clip(1.2, OPEN, moves=breathes | looks),
            "lv1_idle4": clip(
                1, OPEN, moves=moves("dove", "angle", (0, 0), (0.2, 8), (0.5, -8), (0.8, 0), (1, 0)) | blinks
            ),
            "lv1_idle5": clip(
                1, OPEN, moves=moves("dove", "y", (0, 0), (0.2, -0.2), (0.5, -0.2), (0.65, 0.06), (0.8, 0), (1, 0))
            ),
            "lv2_hit": clip(
                0.45, OPEN, moves=flutter | moves("dove", "y", (0, 0), (0.12, 0.16), (0.3, -0.04), (0.45, 0))
            ),
            "lv2_open": clip(0.3, SHUT, OPEN, flutter),
            "lv2_close": clip(0.3, OPEN, SHUT),
            "lv2_closeidle": clip(1.6, SHUT, moves=moves("cloth", "scaleY", (0, 1), (0.8, 1.04), (1.6, 1))),
            "finish1": clip(0.45, OPEN, OPEN | DONE, pops),
            "finish2": clip(0.45, SHUT, OPEN | DONE, pops),
            "finish_idle": clip(
                2,
                OPEN | DONE,
                moves={"bouquet": {"angle": [[0, 0], [0.5, 2], [1.5, -2], [2, 0]], "scale": [[0, 1], [2, 1]]}},
            ),
        },
    )
    name = "sprite_elicell_magicdove_"
    template(
        "cells/template_elicell_magicdove",
        node("shadow", Sprite=sprite()),
        node(
            "skeletal",
            part("inside", name + "inside", inside()),
            node(
                "dove",
                part("left", name + "left", wing(1), at=(42, 60), order=1),
                part("right", name + "right", wing(-1), at=(86, 60), order=1),
                part("trunk", name + "trunk", *trunk(), order=2),
                part("eyes", name + "eyes", eyes(64, 42, 12, 7), at=(64, 42), order=3),
                part("beak", name + "beak", beak(), order=3),
            ),
            part("bouquet", name + "bouquet", *bouquet(), at=(64, 74), order=4),
            part("hat", name + "hat", *hat(), order=5),
            part("cloth", name + "cloth", *cloth(), at=(64, 72), order=6),
            Skeleton=moves_by("magicdove"),
        ),
    )

    for suit in SUITS:
        piece(f"poker_{suit}", *card(suit))
    piece("poker_back", *card_back())
    turn = {
        "scaleX": [[0, 0.3], [0.1, 1], [0.18, 0.05], [0.28, 1], [0.35, 1]],
        "scaleY": [[0, 0.3], [0.15, 1.1], [0.35, 1]],
    }
    animation(
        "poker",
        {"generate": clip(0.35, {}, moves={"card": turn, "card/back": {"active": [[0, 1], [0.17, 1], [0.18, 0]]}})},
        skins={suit: {"card": f"pictures/cells/sprite_elicell_poker_{suit}.svg"} for suit in SUITS},
    )
    template(
        "cells/template_elicell_poker",
        node("shadow", Sprite=sprite()),
        node(
            "skeletal",
            group_of("template_effecteli_pokertrail", *trail("#ffc7d8"), within="skeletal/"),
            node(
                "card",
                node("back", Sprite=sprite("cells/sprite_elicell_poker_back", 3)),
                Sprite=sprite("cells/sprite_elicell_poker_heart", 2),
            ),
            Skeleton=moves_by("poker"),
        ),
    )
    breaking("template_elicell_pigeondestroy", WHITE, "feather")
