from tones import write

write(1.4, [(0.12 * i, pitch, pitch, 5) for i, pitch in enumerate((523, 659, 784, 1047))])
