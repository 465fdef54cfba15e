"""The music of the night. It can be faded in at any moment of the day's, since both keep the same time."""
from tune import play

play([0, None, 4, None, 7, None, 4, None, -3, None, 0, None, 4, None, 2, None], softness=2.5)
