"""A cloud is blown away."""
from math import pi, sin
from random import Random

from note import write

noise = Random(3)
last = 0


def wind(t):
    global last
    last += 0.08 * (1 + 4 * sin(pi * t / 0.8)) * (noise.uniform(-1, 1) - last)
    return last * sin(pi * t / 0.8) ** 2


write(0.8, wind)
