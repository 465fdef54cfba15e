from tones import write

write(0.3, [(0, 300, 900, 16)])
