"""An owl who laughs."""
from math import pi, sin, tau

from note import write


def hoot(t, length):
    return sin(pi * t / length) * sin(tau * (390 * t + 1.5 * sin(pi * t / length))) if 0 < t < length else 0


write(0.9, lambda t: hoot(t, 0.16) + hoot(t - 0.22, 0.16) + hoot(t - 0.44, 0.4))
