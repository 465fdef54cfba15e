"""The music while the boat sails. It goes round."""
from music_box import play

play("g4 c5 e5 - d5 c5 g4 - a4 c5 f5 - e5 d5 c5 -", 0.5)
