"""Birds in a house of ice."""

from kinds.bird import chick, moving
from kinds.parts import *

SIZE = (256, 256)
ICE = "#bfe9fb"
SEATS = [(86, 104), (170, 104), (66, 164), (190, 164)]


def wall(top):
    """The front of the house, up to a jagged edge; below 0 it is whole."""
    roof = (
        "C14 40 60 12 128 12S242 40 242 150"
        if top < 0
        else (
            f"V{top + 20}L44 {top}L70 {top + 26}L98 {top + 4}L128 {top + 24}"
            f"L160 {top}L186 {top + 26}L214 {top + 2}L242 {top + 22}"
        )
    )
    shape = f"M14 236V150{roof}V236Q128 250 14 236Z" if top < 0 else f"M14 236{roof}V236Q128 250 14 236Z"
    rows = [y for y in (60, 104, 148, 192) if y > top + 26]
    bricks = "".join(f"M{26 if y > 100 else 46} {y}Q128 {y + 8} {230 if y > 100 else 210} {y}" for y in rows)
    joints = "".join(
        f"M{x} {y + 4}v40" for i, y in enumerate(rows) for x in ((70, 128, 186) if i % 2 else (98, 158)) if y > 60
    )
    return body(shape, ICE, 5) + stroke(bricks + joints, "#7cc3e2", 4.5, 0.9)


def house(hp):
    """Two by two grids; with 1 left there is only its floor."""
    if hp == 0:
        return body("M18 236V196Q128 168 238 196V236Q128 250 18 236Z", dark(ICE, 0.25), 5)
    if hp < 4:
        return wall({3: 74, 2: 126, 1: 182}[hp])
    door = body("M84 240V190C84 134 172 134 172 190V240Q128 246 84 240Z", "#3f7fa6", 4)
    look = group(eyes(128, 196, 17, 10), body(polygon((118, 208), (138, 208), (128, 222)), ORANGE, 3))
    return wall(-1) + door + look + gloss(70, 60, 24, 10, -38, 0.8)


def whole(hp):
    birds = "".join(
        group(*chick(1, i), transform=f"translate({x - 45} {y - 45}) scale(.7)") for i, (x, y) in enumerate(SEATS, 1)
    )
    return house(0), birds, house(max(hp, 1))


KINDS = {"nest": Kind(whole, grids=(2, 2), debris="splint", hue=ICE)}


def make():
    orders = [0, 21, 22, 23, 24]
    skins = [
        part(f"skin{hp}", f"sprite_elicell_nest_house{hp}", house(hp), size=SIZE, at=(128, 128), margin=0, order=order)
        for hp, order in enumerate(orders)
    ]
    template(
        "cells/template_elicell_nest",
        node(
            "root",
            node("houseRoot", *skins),
            node(
                "birdRoot",
                *(
                    node(
                        f"birdRoot{i}",
                        position=offset(at, SIZE, 0),
                        scale=0.85,
                        **moving(1 + 5 * i),
                    )
                    for i, at in enumerate(SEATS)
                ),
            ),
        ),
        node("flights", *(flying(f"flights/birdRoot{i}", f"sprite_elicell_bird{i + 1}", WHITE) for i in range(4))),
    )
    for hp in range(1, 5):
        breaking(f"nest{hp}destroy", ICE, "splint")
