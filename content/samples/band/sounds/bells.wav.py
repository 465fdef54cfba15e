"""A bar of a xylophone, C."""
from math import exp, sin, tau

from note import write

write(1, lambda t: 0.6 * exp(-6 * t) * sin(tau * 523 * t) + 0.25 * exp(-14 * t) * sin(tau * 4 * 523 * t), volume=0.6)
