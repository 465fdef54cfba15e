"""A drum: a low tone that sinks, and the hit of the stick."""
from math import exp, sin
from random import Random

from note import write

noise = Random(1)
write(0.5, lambda t: 0.9 * exp(-9 * t) * sin(90 * (1 - exp(-12 * t)) + 500 * t) + 0.3 * exp(-90 * t) * noise.uniform(-1, 1), volume=0.6)
