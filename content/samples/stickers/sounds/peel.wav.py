"""A sticker comes off."""
from math import exp, sin, tau

from note import write

write(0.2, lambda t: exp(-24 * t) * min(1, 200 * t) * sin(tau * (300 * t + 2400 * t * t)), volume=0.8)
