"""Somebody knocks at the door."""
from math import exp, sin, tau

from note import write


def knock(t):
    return exp(-35 * t) * (sin(tau * 180 * t) + 0.4 * sin(tau * 470 * t)) if t > 0 else 0


write(0.5, lambda t: knock(t) + knock(t - 0.16))
