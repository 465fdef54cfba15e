from tones import write

write(1.3, [(begin, 260, 120, 22) for begin in (0, 0.5, 1)])
