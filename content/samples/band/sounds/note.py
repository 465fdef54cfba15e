"""Writes a sound. It is given as a function of the time in seconds, with values from -1 to 1."""
import struct
import sys
import wave

RATE = 22050


def write(seconds, sound):
    count = int(seconds * RATE)
    with wave.open(sys.argv[1], "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        fades = (min(1, (count - i) / 500) for i in range(count))  # so that the end doesn't click
        samples = (fade * max(-1, min(1, sound(i / RATE))) for i, fade in enumerate(fades))
        file.writeframes(struct.pack(f"<{count}h", *(int(32000 * sample) for sample in samples)))
