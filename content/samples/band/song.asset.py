"""Writes the song, an old round about a monk who sleeps while his bells ring. The duck comes in one line after the frog."""
import json
import sys

BEAT = 0.45  # in seconds
# Each note has its length in beats, and how many half tones it lies above the instrument's sound. Each line is sung twice.
LINES = [
    [(1, 0), (1, 2), (1, 4), (1, 0)],
    [(1, 4), (1, 5), (2, 7)],
    [(0.5, 7), (0.5, 9), (0.5, 7), (0.5, 5), (1, 4), (1, 0)],
    [(1, 0), (1, -5), (2, 0)],
]
VOICE = [note for line in LINES for note in line + line]
DRUM = [(1, 0), (1, 7)] * 19 + [(1, 0)]


def track(name, notes, beat=0):
    markers = []
    for length, tone in notes:
        markers.append({"type": "Lumora.Nimbra.Timeline.EventMarker", "time": beat * BEAT,
                        "executeEventType": "Action", "stringKey": str(tone)})
        beat += length
    return {"type": "Lumora.Nimbra.Timeline.EventMarkerTrack", "name": name, "markers": markers}


with open(sys.argv[1], "w") as file:
    json.dump({"type": "TimelineAsset", "tracks": [track("Cat", DRUM), track("Frog", VOICE), track("Duck", VOICE, 8)]}, file)
