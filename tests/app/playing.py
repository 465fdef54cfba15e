"""What tests that play the app have in common: the app in a folder of its own, the shelf, and looks at pictures and saves."""

import json
import os
import re
import shutil
import subprocess
import tempfile
import zlib


def read(path):
    with open(path, encoding="utf-8") as file:
        return file.read()


def write(path, text):
    with open(path, "w", encoding="utf-8") as file:
        file.write(text)
    return path


SHELF = json.loads(re.search(r'"games": (\[.*?\])', read("content/samples/main/scenes/shelf.scene"))[1])


def place_of(game):
    """How often the shelf is dragged on from its begin, by three cards each time, until the game is on the screen."""
    return max(0, (SHELF.index(game) - 1) // 3)


def way_to(game, last=SHELF[0]):
    """The lines of a script that scroll the shelf on to a game. The shelf still is where the game before was opened."""
    way = [f"drag {SHELF[3 * i + 3]} to {SHELF[3 * i]}" for i in range(place_of(last), place_of(game))]
    return way + ["wait 1", f"see {game}/Cover"]  # beyond its end the shelf springs back first


def packed_samples(build):
    """A new folder for a test. It begins with the samples as the test `samples` has packed them, if that was run."""
    work = tempfile.mkdtemp()
    if os.path.exists(f"{build}/samples"):
        shutil.copytree(f"{build}/samples", work, dirs_exist_ok=True)
    return work


# Scripts and looks at pictures count the pixels of a screen of 1280 by 720. The app draws a quarter of them, since the
# software driver takes long for each.
SCALE = 2
SIZE = "--size", f"{1280 // SCALE}x{720 // SCALE}"


class Playing:
    """A folder for one test, with the app's data in it. `build` is the folder of the programs' build."""

    def __init__(self, build):
        self.build = os.path.abspath(build)
        self.work = packed_samples(build)
        self.data = f"{self.work}/data"
        self.errors = ""
        self.environment = {name: value for name, value in os.environ.items() if name not in ("DISPLAY", "WAYLAND_DISPLAY")}
        # As for all tests: these libraries keep what they have until the end.
        leaks = write(f"{self.work}/leaks", "leak:libfontconfig\nleak:libdbus\nleak:swrast_dri\n")
        self.environment["LSAN_OPTIONS"] = f"suppressions={leaks}:print_suppressions=0"

    def __enter__(self):
        return self

    def __exit__(self, *_):
        shutil.rmtree(self.work)

    def run(self, *command, **more):
        """Gives what the command says, and keeps its errors."""
        done = subprocess.run(command, env=self.environment | more, stdout=subprocess.PIPE, stderr=subprocess.PIPE, text=True)
        assert done.returncode == 0, f"{command} gives {done.returncode}:\n{done.stdout}\n{done.stderr}"
        self.errors = done.stderr
        return done.stdout

    def check_errors(self):
        """The last command has told none but the one by which the crash reporter tries itself."""
        trial = r"\S*NullReferenceException: test\n--- Begin StackTrace ---.*?--- End StackTrace ---\n"
        errors, trials = re.subn(trial, "", self.errors, flags=re.DOTALL)
        assert trials == 1 and not errors.strip(), self.errors

    def script(self, lines):
        """The app's options for playing by these lines."""
        lines = re.sub(r"\b(\d+) (\d+)\b", lambda point: f"{int(point[1]) // SCALE} {int(point[2]) // SCALE}", lines)
        return *SIZE, "--script", write(f"{self.work}/script", lines)

    def play(self, script=None, *options, **more):
        """Plays the samples by the lines of a script, or else takes the short tour."""
        options += self.script(script) if script else SIZE
        return self.run("tools/play.sh", self.build, self.work, "--data", self.data, *options, **more)

    def pack(self, game, *options):
        """Offers a game, once the app has its package."""
        self.run(f"{self.build}/bin/nimbra-packer", game, f"{self.work}/offer",
                 "--reference", f"{self.build}/Nimbra.Reference.dll", "--package", f"{self.work}/plain/app.apk",
                 "--with", "content/hotfix", *options)

    def saved(self, game):
        return json.loads(read(f"{self.data}/appdata/{game}.kmsf"))


def colors_at(picture, places, y):
    """Of a PNG file with three or four bytes a pixel. To read one takes seconds."""
    with open(picture, "rb") as file:
        content = file.read()
    width, colors = int.from_bytes(content[16:20], "big"), {2: 3, 6: 4}[content[25]]
    packed, place = b"", 8
    while place < len(content):
        length = int.from_bytes(content[place : place + 4], "big")
        if content[place + 4 : place + 8] == b"IDAT":
            packed += content[place + 8 : place + 8 + length]
        place += length + 12
    rows, above = zlib.decompress(packed), bytearray(width * colors)
    for top in range(0, (y + 1) * (width * colors + 1), width * colors + 1):
        kind, row = rows[top], bytearray(rows[top + 1 : top + 1 + width * colors])
        for i, value in enumerate(row):
            left, up, corner = (row[i - colors], above[i], above[i - colors]) if i >= colors else (0, above[i], 0)
            nearest = min((left, up, corner), key=lambda near: abs(left + up - corner - near))
            row[i] = (value + (0, left, up, (left + up) // 2, nearest)[kind]) % 256
        above = row
    return [tuple(above[x * colors : x * colors + 3]) for x in places]


def check_color(picture, places, y, expected):
    """In one of the places at least: a bubble may cover another."""
    found = colors_at(picture, [place // SCALE for place in places], y // SCALE)
    matches = [all(abs(a - b) < 12 for a, b in zip(color, expected)) for color in found]
    assert any(matches), f"{picture} has {found} at {places}, {y}, and nowhere {expected}"
