"""The moon rises, and the snail is at home in its shell."""
from film import WIND, film

film(2, WIND, ("evening",), ("moon", "470", "250-120*t"), ("asleep", "240", "190"))
