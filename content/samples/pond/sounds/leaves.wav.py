"""Leaves that are shaken."""
from math import pi, sin
from random import Random

from note import write

noise = Random(5)
write(0.6, lambda t: noise.uniform(-1, 1) * sin(pi * t / 0.6) ** 2 * (0.6 + 0.4 * sin(60 * t)), volume=0.4)
