"""A small horn, C, which swells and dies away."""
from math import exp, sin, tau

from note import write


def horn(t):
    swell = (1 - exp(-60 * t)) * exp(-4 * t)
    return swell * sum(sin(tau * 262 * part * t) / part for part in range(1, 7))


write(0.8, horn, volume=0.6)
