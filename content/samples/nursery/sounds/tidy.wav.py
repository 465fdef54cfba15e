"""Something is in its place."""
from math import exp, sin, tau

from note import write


def bar(t, pitch):
    return exp(-8 * t) * min(1, 400 * t) * (sin(tau * pitch * t) + 0.3 * exp(-20 * t) * sin(tau * 4 * pitch * t)) if t > 0 else 0


write(0.8, lambda t: bar(t, 523) + bar(t - 0.12, 784))
