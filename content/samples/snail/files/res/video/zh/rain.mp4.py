"""A cloud comes, and it begins to rain."""
from film import WIND, film

film(2, WIND.replace("0.03", "0.08"), ("garden",), ("snail", "240", "190"), ("cloud", "640-225*t", "20"))
