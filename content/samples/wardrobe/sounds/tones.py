"""Writes short tones. Each is its begin in seconds, its pitch at the begin and at the end, and how fast it fades."""
from math import exp, sin, tau

import note

GLIDE = 0.08  # seconds from the first pitch to the second


def tone(time, low, high, fading):
    gliding = min(time, GLIDE)
    turns = low * gliding + (high - low) * gliding**2 / GLIDE / 2 + high * (time - gliding)
    return min(time / 0.004, 1) * exp(-fading * time) * sin(tau * turns)


def write(seconds, tones, volume=1):
    note.write(seconds, lambda t: sum(tone(t - begin, *rest) for begin, *rest in tones if t >= begin), volume)
