"""Three flowers grow, each with a note: one, two, three."""
from film import film, melody

film(4, melody(("c", 0.3), ("d", 1.3), ("e", 2.3)), ("garden",),
     *[("flower", str(80 + 180 * i), f"if(lt(t,{i + 0.3}),360,max(170,360-600*(t-{i + 0.3})))") for i in range(3)])
