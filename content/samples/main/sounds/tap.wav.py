"""A card is touched."""
from math import exp, sin, tau

from note import write

write(0.3, lambda t: exp(-16 * t) * sin(tau * 587 * t) + 0.4 * exp(-40 * t) * sin(tau * 2348 * t))
