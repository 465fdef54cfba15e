"""An apple falls onto the grass."""
from math import exp, sin, tau

from note import write

write(0.35, lambda t: exp(-18 * t) * min(1, 200 * t) * sin(tau * (150 * t - 120 * t * t)), volume=0.7)
