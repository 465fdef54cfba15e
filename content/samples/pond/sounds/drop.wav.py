"""Something falls into the pond."""
from math import exp, sin, tau

from note import write


def drop(t):
    return exp(-14 * t) * min(1, 300 * t) * sin(tau * (420 * t + 1500 * t * t)) if t > 0 else 0


write(0.5, lambda t: drop(t) + 0.5 * drop(t - 0.14))
