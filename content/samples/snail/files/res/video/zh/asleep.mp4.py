"""The snail sleeps until somebody knocks."""
from film import WIND, film

film(2, WIND, ("garden",), ("asleep", "240", "190+2*sin(PI*t)"))
