"""A small house shakes, and its tiles rattle."""
from math import exp, sin, tau

from note import write

TILES = [(0, 310), (0.09, 420), (0.16, 360), (0.27, 450), (0.36, 330)]


def tile(t, pitch):
    return exp(-40 * t) * (sin(tau * pitch * t) + 0.5 * sin(tau * 2.7 * pitch * t)) if t > 0 else 0


write(0.6, lambda t: sum((1 - begin) * tile(t - begin, pitch) for begin, pitch in TILES))
