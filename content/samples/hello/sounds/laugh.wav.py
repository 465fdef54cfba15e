import math, struct, sys, wave

with wave.open(sys.argv[1], "wb") as file:
    file.setnchannels(1)
    file.setsampwidth(2)
    file.setframerate(22050)
    for i in range(13230):                                # 0.6 seconds: three short notes, each higher than the last
        note, age = divmod(i, 4410)
        tone = math.sin(age * (0.15 + 0.04 * note)) * (1 - age / 4410)
        file.writeframesraw(struct.pack("<h", int(8000 * tone)))
