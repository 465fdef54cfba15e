"""A star, or a lamp, begins to shine."""
from math import exp, sin, tau

from note import write

write(1.2, lambda t: exp(-4 * t) * sin(tau * 784 * t) + 0.3 * exp(-8 * t) * sin(tau * 3 * 784 * t))
