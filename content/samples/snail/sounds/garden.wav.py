"""The garden's tune, which comes round every eight seconds."""
from tune import write

STEP = 2 ** (1 / 12)
NOTES = [0, 4, 7, 12, 9, 7, 4, 2, 0, 4, 7, 9, 7, 4, 2, -5]
write(8, [(392 * STEP**note, i / 2) for i, note in enumerate(NOTES)], volume=0.5, loops=True)
