"""Writes a sound. It is given as a function of the time in seconds, with values from -1 to 1."""
import struct
import sys
import wave
from math import tau

RATE = 22050


def write(seconds, sound):
    count = int(seconds * RATE)
    with wave.open(sys.argv[1], "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        samples = (max(-1, min(1, sound(i / RATE))) for i in range(count))
        file.writeframes(struct.pack(f"<{count}h", *(int(32000 * sample) for sample in samples)))


def glide(begin, end, seconds):
    """The angles of a tone that goes evenly from one frequency to another."""
    return lambda t: tau * (begin + (end - begin) * min(t, seconds) / seconds / 2) * t
