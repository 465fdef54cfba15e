"""Cloth that is moved."""
from math import pi, sin
from random import Random

from note import write

noise = Random(7)
last = 0


def cloth(t):
    global last
    last += 0.3 * (noise.uniform(-1, 1) - last)
    return last * sin(pi * t / 0.45) ** 2


write(0.45, cloth, volume=0.5)
