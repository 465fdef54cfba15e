"""Writes the sound of a touch: a short, soft tone that falls a little."""
import math
import struct
import sys
import wave

RATE, SECONDS = 22050, 0.09

samples, phase = [], 0.0
for i in range(int(RATE * SECONDS)):
    time = i / RATE
    phase += 2 * math.pi * (1100 - 4000 * time) / RATE
    loudness = min(time / 0.002, 1) * math.exp(-45 * time)
    samples.append(int(18000 * loudness * (math.sin(phase) + 0.3 * math.sin(2 * phase))))

with wave.open(sys.argv[1], "wb") as file:
    file.setnchannels(1)
    file.setsampwidth(2)
    file.setframerate(RATE)
    file.writeframes(struct.pack(f"<{len(samples)}h", *samples))
