from tones import write

write(1.5, [(begin, 200, 340, 30) for begin in (0, 0.5, 1)], 0.6)
