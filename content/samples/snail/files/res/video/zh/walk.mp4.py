"""A snail comes into the garden."""
from film import WIND, film

film(4, WIND, ("garden",), ("snail", "-180+105*t+6*sin(4*PI*t)", "190"))
