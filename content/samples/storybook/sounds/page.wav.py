"""A page that turns."""
from math import pi, sin
from random import Random

from note import write

noise = Random(1)
last = 0


def paper(t):
    global last
    last += (0.15 + 0.5 * t) * (noise.uniform(-1, 1) - last)
    return last * sin(pi * t / 0.6) ** 3


write(0.6, paper, volume=0.7)
