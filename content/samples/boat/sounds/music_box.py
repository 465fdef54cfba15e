"""Plays tunes on a music box."""
from math import exp, sin, tau

from note import RATE, save

STEPS = {"c": -9, "d": -7, "e": -5, "f": -4, "g": -2, "a": 0, "b": 2}  # half tones from the a


def play(tune, beat):
    """A tune is a list of notes such as "e5", each a beat long; "-" lets the last one ring."""
    notes = tune.split()
    samples = [0.0] * int(RATE * beat * len(notes))
    for place, note in enumerate(notes):
        if note == "-":
            continue
        pitch = 440 * 2 ** ((STEPS[note[0]] + 12 * (int(note[1]) - 4)) / 12)
        begin = int(place * beat * RATE)
        for i in range(min(int(2.5 * RATE), len(samples) - begin)):
            time = i / RATE
            ringing = sin(tau * pitch * time) + 0.3 * sin(3 * tau * pitch * time) * exp(-6 * time)
            samples[begin + i] += min(time / 0.004, 1) * exp(-2 * time) * ringing
    save(samples, 0.6)
