"""A bubble that pops."""
from math import exp, sin, tau

from note import write

write(0.2, lambda t: exp(-22 * t) * sin(tau * (380 * t + 3200 * t * t)))
