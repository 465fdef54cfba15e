"""The brush is dipped into paint."""
from tones import write

write(0.25, [(0, 420, 260, 30), (0.07, 380, 760, 24)])
