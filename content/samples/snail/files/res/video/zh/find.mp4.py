"""The snail finds a book."""
from film import WIND, film

film(2, WIND, ("garden",), ("book", "440", "220"), ("snail", "240+35*t", "190"))
