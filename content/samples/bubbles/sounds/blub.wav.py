"""What a fish says."""
from math import exp, sin, tau

from note import write


def bubble(t):
    return exp(-26 * t) * min(1, 300 * t) * sin(tau * (240 * t + 1500 * t * t)) if t > 0 else 0


write(0.5, lambda t: bubble(t) + 0.8 * bubble(t - 0.12) + 0.6 * bubble(t - 0.26))
