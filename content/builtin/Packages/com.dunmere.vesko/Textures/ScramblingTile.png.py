"""Random numbers for sampling."""
import sys

import picture

picture.write(sys.argv[1], 128, 128, picture.noise(35))
