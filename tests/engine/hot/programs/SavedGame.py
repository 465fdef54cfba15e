import hashlib
import struct

levels = [(-n, n * 1234567890123, n / 4, n % 3 == 0, "é" * (2 * n) + "😀") for n in range(40)]
saved = b""
for *numbers, name in levels:
    size = len(name.encode())
    saved += struct.pack("<hqf?", *numbers) + "€".encode() + bytes([size] if size < 128 else [size, 1]) + name.encode()
for digest in hashlib.md5, hashlib.sha1, hashlib.sha256:
    print(digest(saved).hexdigest())
for short, long, real, flag, name in levels:
    print(short, long, f"{real:g}", flag, "€", name)
