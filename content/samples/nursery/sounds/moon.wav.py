"""The moon rises."""
from math import exp, sin, tau

from note import write

TUNE = [523, 659, 784, 1047, 784, 659, 523]


def bell(t, pitch):
    return exp(-3 * t) * min(1, 300 * t) * sin(tau * pitch * t) if t > 0 else 0


write(4, lambda t: sum(bell(t - 0.35 * i, pitch) for i, pitch in enumerate(TUNE)))
