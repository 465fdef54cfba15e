"""An apple comes off its twig, and the leaves rustle."""
from math import exp, sin, tau
from random import Random

from note import write

noise = Random(3)


def pluck(t):
    twig = exp(-25 * t) * sin(tau * (700 * t - 900 * t * t))
    leaves = 0.25 * exp(-12 * t) * min(1, 20 * t) * noise.uniform(-1, 1)
    return twig + leaves


write(0.35, pluck)
