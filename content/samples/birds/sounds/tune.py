"""Plays a tune of bells, two bars long at 90 beats a minute: a number for each half beat, in half tones above C."""
from math import exp, sin, tau

from note import write

HALF_BEAT = 60 / 90 / 2


def play(tune, softness):
    def bells(t):
        sound = 0
        for i in range(4):  # earlier bells still ring, those of the end at the begin
            step = int(t / HALF_BEAT) - i
            half_tones = tune[step % len(tune)]
            if half_tones is not None:
                age = t - step * HALF_BEAT
                sound += exp(-softness * age) * sin(tau * 262 * 2 ** (half_tones / 12) * age)
        return sound

    write(len(tune) * HALF_BEAT, bells, volume=0.75, loops=True)
