"""A sticker is pressed onto the meadow, and stars fly."""
from math import exp, sin, tau

from note import write


def star(t, pitch):
    return exp(-9 * t) * min(1, 300 * t) * sin(tau * pitch * t) if t > 0 else 0


write(0.8, lambda t: exp(-30 * t) * sin(tau * (250 * t + 1500 * t * t))
      + 0.3 * (star(t - 0.08, 1047) + star(t - 0.16, 1319) + star(t - 0.24, 1568)))
