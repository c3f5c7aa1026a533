"""What flies, flashes and glows: effects are made of particles only, which keep their order among the pieces."""

from output import picture
from style import *


def make():
    picture("effects/glow", glow(64, 64, 64, WHITE, 0.9))
    picture("effects/spark", glow(32, 32, 30, WHITE, 0.5), flat(star(32, 32, 30, 6, 4), WHITE), size=(64, 64))
