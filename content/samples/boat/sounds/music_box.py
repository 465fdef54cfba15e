"""Plays tunes on a music box. The sounds beside this file are made with it."""
import math
import struct
import sys
import wave

RATE = 22050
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
            ringing = math.sin(2 * math.pi * pitch * time) + 0.3 * math.sin(6 * math.pi * pitch * time) * math.exp(-6 * time)
            samples[begin + i] += 5000 * min(time / 0.004, 1) * math.exp(-2 * time) * ringing
    with wave.open(sys.argv[1], "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(struct.pack(f"<{len(samples)}h", *(int(max(-32767, min(32767, each))) for each in samples)))
