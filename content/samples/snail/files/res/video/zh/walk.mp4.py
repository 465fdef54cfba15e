"""A snail comes into the garden."""
from film import WIND, film

film(3, WIND, ("garden",), ("snail", "-180+140*t+6*sin(4*PI*t)", "190"))
