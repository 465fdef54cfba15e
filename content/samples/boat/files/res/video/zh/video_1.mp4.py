"""The boat comes, and its lamp is dark."""
from film import ROCKING, SKY, WAVES, film

film(4, SKY, ("boat", "240-410*pow(1-t/4,2)", ROCKING), WAVES)
