"""An apple falls into the basket."""
from math import exp, sin, tau

from note import write

write(0.45, lambda t: exp(-12 * t) * sin(tau * (330 * t - 300 * t * t)) + 0.5 * exp(-60 * t) * sin(tau * 910 * t))
