"""A group of puffer fish."""

from kinds.parts import *


def puffer(hp):
    reach = 26 + 5 * hp
    spikes = star(64, 66, reach + 13, reach - 2, 14)
    return (
        body(spikes, dark(YELLOW, 0.05), 4),
        body(circle(64, 66, reach), YELLOW, 3),
        flat(circle(64, 66 + reach * 0.42, reach * 0.72, reach * 0.5), CREAM),
        eyes(64, 58, 15, 8),
        smile(64, 74, 12, 6),
    )


KINDS = {"puffer": Kind(puffer, debris="bubble")}


def make():
    breaking("pufferdestroy", YELLOW, "bubble")
    breaking("puffer1destroy", SKY, "bubble")
    breaking("puffer5destroy", YELLOW, "bubble")
