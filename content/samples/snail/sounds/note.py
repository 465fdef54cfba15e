"""Writes sounds, whose samples go from -1 to 1."""
import struct
import sys
import wave

RATE = 22050


def save(samples):
    with wave.open(sys.argv[1], "wb") as file:
        file.setnchannels(1)
        file.setsampwidth(2)
        file.setframerate(RATE)
        file.writeframes(struct.pack(f"<{len(samples)}h", *(int(32000 * max(-1, min(1, sample))) for sample in samples)))


def write(seconds, sound, loops=False):
    """A sound is a function of the time in seconds. Its end is faded, so that it doesn't click, unless it comes round."""
    count = int(seconds * RATE)
    save([sound(i / RATE) * (1 if loops else min(1, (count - i) / 500)) for i in range(count)])
