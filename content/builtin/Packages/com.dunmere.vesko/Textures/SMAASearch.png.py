"""How many of two pixels an edge still covers, as half of red, when both were read at once: the nearer one counts three
times as much, so there are four sums."""
import sys

import picture

picture.write(sys.argv[1], 4, 1, lambda x, y: [[0, 0, 0.5, 1][x]] * 3)
