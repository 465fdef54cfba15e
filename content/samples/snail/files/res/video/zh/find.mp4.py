"""The snail finds a book."""
from film import WIND, film

film(3, WIND, ("garden",), ("book", "440", "220"), ("snail", "240+25*t", "190"))
