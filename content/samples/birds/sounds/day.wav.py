"""The music of the day."""
from tune import play

play([0, 4, 7, 12, 9, 7, 4, 7, 5, 9, 12, 9, 7, 4, 2, 7], softness=6)
