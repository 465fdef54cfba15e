import base64
import hashlib
import sys
import zlib

sys.stdout.reconfigure(encoding="utf-8")
for message in ["", "f", "fo", "abc", "123456789", "Grüße, 世界 😀", "~" * 130]:
    data = message.encode()
    print(base64.encodebytes(data).decode().strip())
    print(f"{message} {zlib.crc32(data):08X} {zlib.crc32(data):032b} {hashlib.sha256(data).hexdigest()}")
