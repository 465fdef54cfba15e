#!/usr/bin/env python3
"""tour_test.py BUILD: plays the samples as a child does. BUILD is the folder of the programs' build.

The first start takes the tour of `./nimbra run`: it downloads a game, plays and comes back. The second one plays two more
games. The third one finds no server, and the last one a new version of the game."""

import json
import os
import re
import shutil
import subprocess
import sys
import tempfile
import zlib

build = os.path.abspath(sys.argv[1])
work = tempfile.mkdtemp()
data = f"{work}/data"
environment = {name: value for name, value in os.environ.items() if name not in ("DISPLAY", "WAYLAND_DISPLAY")}
environment["LC_ALL"] = "zh_CN.UTF-8"  # the language of the device


def read(path):
    with open(path, encoding="utf-8") as file:
        return file.read()


def write(path, text):
    with open(path, "w", encoding="utf-8") as file:
        file.write(text)
    return path


def run(*command, **more):
    """Gives what the command says."""
    done = subprocess.run(command, env=environment | more, stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True)
    assert done.returncode == 0, f"{command} gives {done.returncode}:\n{done.stdout}"
    return done.stdout


def play(*options):
    return run("tools/play.sh", build, work, "--data", data, *options)


def color_at(picture, x, y):
    """Of a PNG file with three or four bytes a pixel."""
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
    return tuple(above[x * colors : x * colors + 3])


def check_color(picture, places, y, expected):
    """In one of the places at least: a bubble may cover another."""
    found = [color_at(picture, x, y) for x in places]
    matches = [all(abs(a - b) < 12 for a, b in zip(color, expected)) for color in found]
    assert any(matches), f"{picture} has {found} at {places}, {y}, and nowhere {expected}"


def check_score(expected):
    score = json.loads(read(f"{data}/appdata/bubbles.kmsf"))
    assert score == {"popped": expected}, f"The score is {score}, not {expected}."


def archives():
    """What the server has sent."""
    return sorted(re.findall(r"GET /archives/(\w+\.\w+)\.\S*zip", read(f"{work}/server.log")))


def publish(sample, file, before, after):
    """Offers a sample in a new version, with something changed in one of its files."""
    author = shutil.copytree(f"content/samples/{sample}", f"{work}/{sample}", symlinks=True)
    write(f"{author}/game.json", read(f"{author}/game.json").replace("{", '{"version": "1.1.0",', 1))
    changed = read(f"{author}/{file}").replace(before, after)
    assert after in changed, f"{file} has no {before}."
    write(f"{author}/{file}", changed)
    run(f"{build}/bin/nimbra-packer", author, f"{work}/offer", "--reference", f"{build}/Nimbra.Reference.dll",
        "--package", f"{work}/plain/app.apk", "--with", "content/hotfix")


def hear_story():
    """Goes through the story of the boat to its end, which leads back to the shelf."""
    stars = "\n".join(f"tap Star{i}" for i in range(1, 5))
    write(script, f"""
        see Shelf/boat/Arrow
        tap Shelf/boat
        tap Lamp
        wait 1
        screenshot {work}/boat.png
        {stars}
        see Shelf/boat/Cover
        quit""")
    play("--script", script)
    check_color(f"{work}/boat.png", [580, 640, 700], 544, (201, 88, 75))
    progress = json.loads(read(f"{data}/appdata/boat.kmsf"))
    assert progress == {"progress": 3}, f"The story is at {progress}."


def wake_snail():
    """Plays the story of the snail, with each kind of interaction and a lesson."""
    write(script, f"""
        drag Shelf/storybook to Shelf/bubbles
        drag Shelf/nursery to Shelf/storybook
        see Shelf/snail/Arrow
        tap Shelf/snail
        tap Cloud1
        tap Cloud2
        tap Cloud3
        tap Garden/Shell
        see Table/Arrow
        screenshot {work}/book.png
        tap Table/Arrow
        tap Table/Arrow
        see Garden/Flower
        see Shelf/bubbles/Cover
        quit""")
    play("--script", script)
    check_color(f"{work}/book.png", [150], 600, (107, 74, 50))  # the table on which the book lies
    saved = json.loads(read(f"{data}/appdata/snail.kmsf"))
    assert saved["snail故事完成"] and saved["snailscenes/rain.scene"] and saved["snailscenes/book.scene"], saved


def play_toys():
    """Lets each pipeline draw the pond, and makes some music."""
    write(script, f"""
        drag Shelf/storybook to Shelf/bubbles
        drag Shelf/nursery to Shelf/storybook
        see Shelf/pond/Arrow
        tap Shelf/pond
        tap Screen/Star
        tap Screen/Brush
        wait 1
        tap Screen/Brush
        wait 1
        screenshot {work}/pond.png
        tap Screen/Back
        drag Shelf/storybook to Shelf/bubbles
        drag Shelf/nursery to Shelf/storybook
        see Shelf/band/Arrow
        tap Shelf/band
        tap Stage/Duck
        tap Stage/Song
        wait 1
        tap Stage/Back
        see Shelf/bubbles/Cover
        quit""")
    play("--script", script)
    check_color(f"{work}/pond.png", [450], 300, (209, 175, 127))  # the wall of the house


def take_bath():
    """Splashes about, and draws on the wall with foam, which the shower washes off."""
    write(script, f"""
        drag Shelf/storybook to Shelf/bubbles
        drag Shelf/nursery to Shelf/storybook
        drag Shelf/band to Shelf/nursery
        see Shelf/bath/Arrow
        tap Shelf/bath
        tap 640 600
        tap Octopus
        drag Duck to Boat
        drag 400 150 to 700 150
        wait 1
        screenshot {work}/foam.png
        tap Star
        wait 2
        screenshot {work}/bath.png
        tap Screen/Back
        see Shelf/bubbles/Cover
        quit""")
    play("--script", script)
    check_color(f"{work}/foam.png", [500, 550, 600], 150, (255, 255, 255))
    check_color(f"{work}/bath.png", [500], 150, (124, 203, 192))
    saved = json.loads(read(f"{data}/appdata/bath.kmsf"))
    assert "Duck.x" in saved and "drawing" not in saved, saved


WATER, SAND, GREEN = (61, 177, 227), (235, 201, 127), (67, 184, 92)

try:
    # As for all tests: these libraries keep what they have until the end.
    leaks = write(f"{work}/leaks", "leak:libfontconfig\nleak:libdbus\nleak:swrast_dri\n")
    environment["LSAN_OPTIONS"] = f"suppressions={leaks}:print_suppressions=0"

    pictures = play("--shell-log", f"{work}/calls").split()[-5:]
    names = ["1-start.png", "2-download.png", "3-open.png", "4-touch.png", "5-back.png"]
    assert [os.path.basename(picture) for picture in pictures] == names, pictures
    check_color(pictures[1], [155], 267, GREEN)  # the begin of the ring
    check_color(pictures[2], [20, 240, 640, 1100], 700, SAND)
    check_color(pictures[4], [640], 700, (108, 196, 107))  # the meadow under the shelf
    marks = re.findall(r'"NIMBRA_STARTUP","(\d+)"', read(f"{work}/calls"))
    assert [mark for mark in marks if mark not in ("25", "30", "55", "70", "71")] == "20 27 40 44 47 60 85".split(), marks
    assert archives() == ["bubbles.code", "bubbles.main", "bubbles.zh"], archives()
    check_score(3)

    script = write(f"{work}/script", f"""
        drag Shelf/storybook to Shelf/bubbles
        see Shelf/stickers/Arrow
        tap Shelf/stickers
        tap ClickArea
        see Places/Place1/Stars
        tap Stickers/ScrollItem2
        drag Stickers/ScrollItem3 to Stickers/ScrollItem1
        tap Stickers/ScrollItem1
        tap Stickers/ScrollItem2
        tap Stickers/ScrollItem1
        see Night
        screenshot {work}/night.png
        tap Board/Back
        drag Shelf/storybook to Shelf/bubbles
        wait 1
        tap Shelf/nursery
        drag Ball to Basket
        tap Wall/Back
        see Shelf/bubbles/Cover
        quit""")
    play("--script", script)
    check_color(f"{work}/night.png", [640], 700, (47, 98, 87))
    pictures = set(re.findall(r"GET /archives/stickers/(\w+)", read(f"{work}/server.log")))
    assert pictures > {"cat", "frog", "duck", "bee"}, pictures

    write(script, """
        see Shelf/bubbles/Cover
        tap Shelf/bubbles
        tap Bubble1
        tap Water/Back
        see Shelf/bubbles/Cover
        quit""")
    run(f"{build}/bin/nimbra-app", "--package", f"{work}/samples/app.apk", "--data", data, "--script", script,
        NIMBRA_PACKAGE_SERVER="http://127.0.0.1:9")
    check_score(4)

    publish("bubbles", "pictures/sea.svg", "#EBC97F", "#FF0000")
    write(script, f"""
        see Shelf/bubbles/Arrow
        tap Shelf/bubbles
        tap Bubble1
        screenshot {work}/new.png
        quit""")
    play("--script", script)
    check_color(f"{work}/new.png", [640], 700, (255, 0, 0))
    assert archives() == ["bubbles.main"], archives()
    check_score(5)

    hear_story()  # with the films behind all that a camera sees, and then on a widget
    publish("boat", "scenes/sea.scene", '"PlayMode": "VideoPlayer"', '"PlayMode": "MediaPlayer"')
    hear_story()
    wake_snail()
    play_toys()
    take_bath()
finally:
    shutil.rmtree(work)
