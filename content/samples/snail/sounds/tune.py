"""Writes notes that fade away, as of plucked strings. A note is its frequency, and the second at which it begins."""
import math
import struct
import sys
import wave

RATE = 22050


def write(seconds, notes, loudness):
    samples = [0.0] * int(seconds * RATE)
    for frequency, begin in notes:
        for i in range(RATE):
            time = i / RATE
            place = (int(begin * RATE) + i) % len(samples)  # the last notes are heard into the next round
            samples[place] += loudness * math.exp(-5 * time) * math.sin(2 * math.pi * frequency * time)
    with wave.open(sys.argv[1], "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(struct.pack(f"<{len(samples)}h", *(int(32000 * max(-1, min(1, s))) for s in samples)))
