"""Makes a film whose pictures show their number, and whose sound is a pure tone: film.py OUT OPTIONS.

The lower quarter of each picture is a row of 16 blocks: a white one, a black one, and the number's 14 bits, the highest
first. Above that stand its digits.
"""

import argparse
import os
import subprocess

DIGITS = {
    "0": "###,#.#,#.#,#.#,###", "1": ".#.,##.,.#.,.#.,###", "2": "###,..#,###,#..,###", "3": "###,..#,###,..#,###",
    "4": "#.#,#.#,###,..#,..#", "5": "###,#..,###,..#,###", "6": "###,#..,###,#.#,###", "7": "###,..#,..#,..#,..#",
    "8": "###,#.#,###,#.#,###", "9": "###,#.#,###,..#,###",
}

parser = argparse.ArgumentParser()
parser.add_argument("out")
parser.add_argument("--pictures", type=int, default=50)
parser.add_argument("--rate", type=int, default=25)
parser.add_argument("--size", default="160x96")
parser.add_argument("--color", default="204,51,51", help="behind the digits")
parser.add_argument("--pitches", default="480", help="one for each track, and none for a silent film")
parser.add_argument("--beeps", action="store_true", help="sound only in the first tenth of each second")
parser.add_argument("--alpha", action="store_true",
                    help="adds a right half with the alpha: only the row of blocks is opaque")
parser.add_argument("--more", default="", help="options of ffmpeg")
parser.add_argument("--copy", default="", help="more of them, for copying the finished film")
options = parser.parse_args()

width, height = map(int, options.size.split("x"))
back = bytes(map(int, options.color.split(",")))
seconds = options.pictures / options.rate


def picture(number):
    bits = [1, 0] + [number >> bit & 1 for bit in range(13, -1, -1)]
    edges = [width * i // 16 for i in range(17)]
    blocks = b"".join((b"\xff" if bit else b"\0") * 3 * (b - a) for bit, a, b in zip(bits, edges, edges[1:]))
    strip = height // 4
    dot = max((height - strip) // 9, 1)
    digits = []
    for row in range(5):
        line = ".".join(DIGITS[digit].split(",")[row] for digit in str(number))
        pixels = b"".join((b"\xff\xff\xff" if mark == "#" else back) * dot for mark in line)
        digits += [(back * 2 * dot + pixels + back * width)[:3 * width]] * dot
    plain = [back * width]
    above = plain * (2 * dot) + digits
    rows = above + plain * (height - strip - len(above)) + [blocks] * strip
    if options.alpha:
        rows = [row + (b"\0" if y < height - strip else b"\xff") * 3 * width for y, row in enumerate(rows)]
    return b"".join(rows)


pitches = [pitch for pitch in options.pitches.split(",") if pitch]
command = ["ffmpeg", "-loglevel", "error", "-y", "-f", "rawvideo", "-pix_fmt", "rgb24", "-s", f"{width * (2 if options.alpha else 1)}x{height}",
           "-r", str(options.rate), "-i", "-"]
for pitch in pitches:
    beeps = "*lt(mod(t,1),0.1)" if options.beeps else ""
    command += ["-f", "lavfi", "-i", f"aevalsrc='0.5*sin(2*PI*{pitch}*t){beeps}':s=48000:d={seconds}"]
for stream in range(len(pitches) + 1):
    command += ["-map", str(stream)]
if options.out.endswith(".webm"):
    command += ["-c:v", "libvpx", "-deadline", "realtime", "-b:v", "2M", "-c:a", "libvorbis"]
else:
    command += ["-c:v", "libx264", "-preset", "veryfast", "-crf", "18", "-pix_fmt", "yuv420p", "-c:a", "aac",
                "-movflags", "+faststart"]
first = options.out + ".first" + os.path.splitext(options.out)[1] if options.copy else options.out
encoder = subprocess.Popen(command + options.more.split() + [first], stdin=subprocess.PIPE)
for number in range(options.pictures):
    encoder.stdin.write(picture(number))
encoder.stdin.close()
result = encoder.wait()
if options.copy:
    copying = ["ffmpeg", "-loglevel", "error", "-y", "-i", first, "-map", "0", "-c", "copy"]
    result = result or subprocess.call(copying + options.copy.split() + [options.out])
    os.remove(first)
raise SystemExit(result)
