"""Writes notes that fade away, as of plucked strings. A note is its frequency, and the second at which it begins."""
from math import exp, sin, tau

from note import RATE, save


def write(seconds, notes, volume=1, loops=False):
    """A tune that comes round is heard into the next round."""
    count = int(seconds * RATE)
    samples = [0.0] * (count + RATE)
    for frequency, begin in notes:
        for i in range(RATE):
            time = i / RATE
            samples[int(begin * RATE) + i] += min(1, time / 0.003) * exp(-5 * time) * sin(tau * frequency * time)
    if loops:
        samples = [sample + rest for sample, rest in zip(samples, samples[count:] + [0] * (count - RATE))]
    save(samples, volume)
