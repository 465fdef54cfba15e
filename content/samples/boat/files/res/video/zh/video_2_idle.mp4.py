"""The boat waits until somebody lights its lamp."""
from film import ROCKING, SKY, WAVES, film

film(2, SKY, ("boat", "240", ROCKING), WAVES)
