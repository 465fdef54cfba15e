"""A clock ticks."""
from math import exp, sin, tau

from note import write


def tick(t, pitch):
    return exp(-35 * t) * sin(tau * pitch * t) if t > 0 else 0


write(0.5, lambda t: tick(t, 1300) + tick(t - 0.2, 980))
