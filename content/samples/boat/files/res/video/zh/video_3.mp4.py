"""By the light of its lamp the boat finds an island. But there are no stars yet."""
from film import SKY, WAVES, film, lit_boat

film(4, SKY, ("island", "640-200*min(t/3,1)", "170"), *lit_boat("240+40*t-30*sin(PI*t/4)"), WAVES)
