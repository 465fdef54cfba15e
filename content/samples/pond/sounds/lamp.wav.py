"""A lamp is switched on or off."""
from math import exp, sin, tau

from note import write

write(0.5, lambda t: 0.8 * exp(-90 * t) * sin(tau * 1900 * t) + exp(-9 * t) * min(1, 100 * t) * sin(tau * 659 * t))
