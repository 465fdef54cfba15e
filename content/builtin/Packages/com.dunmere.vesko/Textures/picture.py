"""Writes PNG files, for the scripts beside it."""
import struct
import zlib


def write(path, width, height, pixel):
    """`pixel(x, y)` gives red, green and blue from 0 to 1. Rows are counted from the lowest."""
    rows = bytearray()
    for y in reversed(range(height)):
        rows.append(0)
        for x in range(width):
            rows += bytes(min(255, max(0, round(part * 255))) for part in pixel(x, y))

    def chunk(kind, data):
        return struct.pack(">I", len(data)) + kind + data + struct.pack(">I", zlib.crc32(kind + data))

    with open(path, "wb") as file:
        file.write(b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", struct.pack(">IIBBBBB", width, height, 8, 2, 0, 0, 0))
                   + chunk(b"IDAT", zlib.compress(bytes(rows))) + chunk(b"IEND", b""))


def noise(seed):
    """Evenly spread numbers that don't repeat for long, the same ones in each run."""
    state = seed

    def next_number(x, y):
        nonlocal state
        state = (state * 1103515245 + 12345) & 0x7FFFFFFF
        return [state / 0x7FFFFFFF] * 3

    return next_number
