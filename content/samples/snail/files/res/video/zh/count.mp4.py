"""Three flowers grow, each with a note: one, two, three."""
from film import film, melody

film(3, melody(("c", 0.2), ("d", 0.9), ("e", 1.6)), ("garden",),
     *[("bloom", str(80 + 180 * i), f"if(lt(t,{0.7 * i + 0.2}),360,max(170,360-600*(t-{0.7 * i + 0.2})))") for i in range(3)])
