"""Writes sounds, all equally loud, so that no game is louder than another. Each game has a copy of this file."""
import struct
import sys
import wave
from math import sqrt

RATE = 22050
MOMENT = 2 * RATE // 5  # so many samples an ear hears as one loudness


def save(samples, volume=1):
    loudness = max(sqrt(sum(x * x for x in samples[i : i + MOMENT]) / MOMENT) for i in range(0, len(samples), MOMENT // 4))
    scale = volume * min(0.15 / loudness, 0.49 / max(map(abs, samples)))  # two of them never go over full scale
    with wave.open(sys.argv[1], "wb") as file:
        file.setparams((1, 2, RATE, 0, "NONE", ""))
        file.writeframes(struct.pack(f"<{len(samples)}h", *(int(32767 * scale * sample) for sample in samples)))


def write(seconds, sound, volume=1, loops=False):
    """A sound is a function of the time in seconds. Its end is faded, so that it doesn't click, unless it comes round."""
    count = int(seconds * RATE)
    save([sound(i / RATE) * (1 if loops else min(1, (count - i) / 500)) for i in range(count)], volume)
