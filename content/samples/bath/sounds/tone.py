"""Tones that change while they sound."""
from math import tau


def glide(begin, end, seconds):
    """The angles of a tone that goes evenly from one frequency to another."""
    return lambda t: tau * (begin + (end - begin) * min(t, seconds) / seconds / 2) * t
