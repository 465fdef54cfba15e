"""A finger, a brush or a pen goes over something."""
from math import pi, sin
from random import Random

from note import write

noise = Random(1)
last = 0


def rub(t):
    global last
    last += 0.25 * (noise.uniform(-1, 1) - last)
    return last * sin(pi * t / 0.3)


write(0.3, rub, volume=0.8)
