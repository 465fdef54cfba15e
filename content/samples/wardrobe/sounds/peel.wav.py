"""An orange loses its skin."""
from math import exp
from random import Random

from note import write

noise = Random(4)
write(0.3, lambda t: exp(-60 * (t % 0.03)) * noise.uniform(-1, 1), volume=0.6)
