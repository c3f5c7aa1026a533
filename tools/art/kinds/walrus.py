"""A walrus in a block of ice, of which each hit breaks the upper part."""

from kinds.parts import *

FUR, ICE = "#b58468", "#9fdcf7"
TOPS = {2: 88, 3: 50}  # where the rest of the ice ends


def animal():
    return (
        body("M22 92C0 92 2 116 20 116H36ZM106 92C128 92 126 116 108 116H92Z", dark(FUR, 0.1), 4),
        body("M20 114C10 44 38 16 64 16C90 16 118 44 108 114Q64 122 20 114Z", FUR),
        flat(circle(64, 104, 28, 12), light(FUR, 0.3), 0.7),
        eyes(64, 46, 18, 8),
        body("M50 82L46 108L58 88Z" + "M78 82L82 108L70 88Z", WHITE, 3),
        body(circle(48, 72, 20, 15) + circle(80, 72, 20, 15), "#e8c6ab", 3),
        flat(circle(64, 60, 10, 7), "#5a3a30"),
        flat(
            "".join(circle(x, y, 2) for x, y in ((40, 70), (48, 76), (36, 76), (88, 70), (80, 76), (92, 76))), "#7a5544"
        ),
    )


def block(hp):
    if hp == 4:
        shape = box(4, 4, 120, 118, 18)
        edge = shape
    else:
        top = TOPS[hp]
        edge = (
            f"M4 {top + 10}L20 {top - 4}L36 {top + 12}L54 {top - 6}L72 {top + 12}L90 {top - 2}L106 {top + 12}L124 {top}"
        )
        shape = f"{edge}V106Q124 122 108 122H20Q4 122 4 106Z"
    shine = "M16 112V98M26 112V90" if hp == 2 else "M16 100V66M28 92V62" if hp == 3 else "M18 58V22M18 22H50M32 62V36"
    return (
        flat(shape, ICE, 0.72),
        stroke(shape, "#4d9fc7", 6),
        stroke(shine, WHITE, 6, 0.8),
        stroke("M96 108L104 96L98 88M70 112L76 102", WHITE, 4, 0.7) if hp < 4 else "",
    )


def walrus(hp):
    return (*animal(), *(block(hp) if hp > 1 else ()))


KINDS = {"walrus": Kind(walrus, debris="splint", hue="#c9eeff")}
