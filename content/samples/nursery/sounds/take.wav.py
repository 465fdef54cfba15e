"""Something is taken."""
from math import exp, sin, tau

from note import write

write(0.2, lambda t: exp(-24 * t) * min(1, 200 * t) * sin(tau * (280 * t + 1600 * t * t)), volume=0.8)
