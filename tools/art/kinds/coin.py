"""A coin."""

import math

from kinds.parts import *
from pieces import coin


def spinning_coin(step):
    """The nine pictures of half a turn."""
    width = max(0.14, abs(math.cos(math.pi * (step - 1) / 8)))
    return group(*coin(), transform=f"translate(64 0) scale({width:.3f} 1) translate(-64 0)")


KINDS = {"coin": Kind(lambda hp: coin())}


def make():
    for step in range(1, 10):
        piece(f"coin_0{step}", spinning_coin(step))
