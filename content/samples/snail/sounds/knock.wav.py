"""Somebody knocks at the shell."""
from math import exp, sin, tau

from note import write


def knock(t):
    return exp(-40 * t) * (sin(tau * 420 * t) + 0.5 * sin(tau * 1010 * t)) if t > 0 else 0


write(0.4, lambda t: knock(t) + knock(t - 0.14))
