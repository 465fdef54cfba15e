"""A small steamer."""
from math import exp, sin, tau

from note import write

write(0.6, lambda t: min(1, 30 * t) * exp(-4 * t) * sum(sin(tau * 196 * part * t) for part in (1, 1.25, 1.5, 2, 3)))
