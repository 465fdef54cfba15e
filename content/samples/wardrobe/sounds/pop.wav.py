from tones import write

write(0.2, [(0, 300, 900, 25)])
