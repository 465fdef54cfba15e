"""Something falls into the water."""
from math import exp, sin

from note import write
from tone import glide

angle = glide(260, 900, 0.16)
write(0.25, lambda t: exp(-16 * t) * min(1, 200 * t) * sin(angle(t)))
