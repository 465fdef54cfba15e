"""Foam comes out of a bottle."""
from math import exp
from random import Random

from note import write

noise = Random(1)
write(0.35, lambda t: min(1, 30 * t) * exp(-9 * t) * noise.uniform(-1, 1), volume=0.5)
