"""Writes notes that fade away, as of plucked strings. A note is its frequency, and the second at which it begins."""
from math import exp, sin, tau

from note import RATE, save


def write(seconds, notes, loudness):
    samples = [0.0] * int(seconds * RATE)
    for frequency, begin in notes:
        for i in range(RATE):
            time = i / RATE
            place = (int(begin * RATE) + i) % len(samples)  # the last notes are heard into the next round
            samples[place] += loudness * exp(-5 * time) * sin(tau * frequency * time)
    save(samples)
