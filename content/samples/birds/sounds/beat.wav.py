"""Two bars of a soft drum, at 90 beats a minute."""
from math import exp, sin

from note import write

BEAT = 60 / 90


def drum(t):
    age = t % BEAT
    return (1 if t % (4 * BEAT) < BEAT else 0.6) * exp(-14 * age) * sin(90 * (1 - exp(-12 * age)) + 420 * age)


write(8 * BEAT, drum, volume=0.75, loops=True)
