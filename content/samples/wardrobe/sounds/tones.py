"""Writes short tones. Each is its begin in seconds, its pitch at the begin and at the end, and how fast it fades."""
import math
import struct
import sys
import wave

RATE = 22050


def write(seconds, tones, loudness=0.4):
    samples = [0.0] * int(seconds * RATE)
    for begin, low, high, fading in tones:
        turn = 0.0
        for place in range(int(begin * RATE), len(samples)):
            time = place / RATE - begin
            turn += (low + (high - low) * min(time / 0.08, 1)) / RATE
            samples[place] += loudness * min(time / 0.004, 1) * math.exp(-fading * time) * math.sin(math.tau * turn)
    with wave.open(sys.argv[1], "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(struct.pack(f"<{len(samples)}h", *(int(32000 * max(-1, min(1, each))) for each in samples)))
