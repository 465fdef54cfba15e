"""What birds sing: notes that glide upwards or downwards."""
from math import sin, tau

from note import write


def sing(*notes):
    """A note is its length, and the frequencies at its begin and its end. Without these it's a rest."""
    ends = [sum(note[0] for note in notes[: i + 1]) for i in range(len(notes))]

    def bird(t):
        i = next((i for i, end in enumerate(ends) if t < end), len(notes) - 1)
        length, *frequencies = notes[i]
        if not frequencies:
            return 0
        age = t - ends[i] + length
        begin, end = frequencies
        return min(1, age / 0.01, (length - age) / 0.02) * sin(tau * (begin + (end - begin) * age / length / 2) * age)

    write(ends[-1], bird, volume=0.55)
