"""How much of a pixel lies beyond the line that a stepped edge stands for.

There is a square of 32 by 32 for each way in which the edge can begin and end: 0 it just stops, 1 it turns up, 2 it turns
down, 3 both. In it stands, for the distances to the two ends, the part above the edge in red and the part below in green.
"""
import sys

import picture


def height_at(place, length, begin, end):
    """The line starts half a pixel up or down where the edge turns, and meets the edge in the middle."""
    starts = {0: 0.0, 1: 0.5, 2: -0.5, 3: 0.0}
    middle = length / 2
    return starts[begin] * (1 - place / middle) if place < middle else starts[end] * (place / middle - 1)


def area(x, y):
    begin, end, back, ahead = x // 32, y // 32, x % 32, y % 32
    heights = [height_at(back + (i + 0.5) / 32, back + ahead + 1, begin, end) for i in range(32)]
    return [sum(max(h, 0) for h in heights) / 32, sum(max(-h, 0) for h in heights) / 32, 0]


picture.write(sys.argv[1], 128, 128, area)
