"""Jelly that wobbles."""
from math import exp, sin, tau

from note import write

write(0.7, lambda t: min(1, 100 * t) * exp(-5 * t) * sin(tau * 190 * t + 5 * exp(-3 * t) * sin(tau * 9 * t)))
