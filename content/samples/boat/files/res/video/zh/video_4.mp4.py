"""The stars shine, the moon rises, and the boat sleeps."""
from film import SKY, WAVES, film, lit_boat

film(5, SKY, ("constellation", "0", "0"), ("moon", "222", "300-250*(1-pow(1-min(t/4,1),2))"), ("island", "440", "170"),
     *lit_boat("400"), WAVES)
