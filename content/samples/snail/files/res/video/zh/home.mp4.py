"""The moon rises, and the snail is at home in its shell."""
from film import WIND, film

film(2, WIND, ("evening",), ("moon", "470", "260-100*t"), ("asleep", "240", "190"))
