"""The end of the story."""
from music_box import play

play("e5 d5 c5 - g4 - c5 - - -", 0.6)
