"""A rubber duck that is pressed."""
from math import exp, sin

from note import write
from tone import glide

angle = glide(700, 1300, 0.18)
write(0.25, lambda t: min(1, 80 * t) * exp(-7 * t) * (sin(angle(t)) + 0.5 * sin(2 * angle(t))))
