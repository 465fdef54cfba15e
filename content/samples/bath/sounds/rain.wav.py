"""A shower, for as long as it runs."""
from random import Random

from note import write

noise = Random(2)
last = 0


def rain(_):
    global last
    last += 0.35 * (noise.uniform(-1, 1) - last)
    return last


write(1.5, rain, volume=0.4, loops=True)
