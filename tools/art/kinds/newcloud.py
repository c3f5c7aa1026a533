"""Clouds with a face."""

from kinds.cloud import overcast
from kinds.parts import *


KINDS = {"newcloud": Kind(overcast("#d9cdf2", True), debris="puff")}


def make():
    effect("template_effecteli_newcloud1touch", smoke("#d9cdf2", 5))
    effect("template_effecteli_newcloud2touch", smoke("#d9cdf2", 7))
