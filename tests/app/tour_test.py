#!/usr/bin/python3
"""tour_test.py BUILD: plays the samples as a child does who comes back. BUILD is the folder of the programs' build.

The first start takes the tour of `./nimbra run`: it downloads a game, plays and comes back. The second one finds no server,
and the last ones new versions of games."""

import os
import re
import shutil
import sys

from playing import Playing, check_color, read, write

GREEN, SAND, MEADOW = (67, 184, 92), (235, 201, 127), (108, 196, 107)


def archives(app):
    """What the server has sent."""
    return sorted(re.findall(r"GET /archives/(\w+\.\w+)\.\S*zip", read(f"{app.work}/server.log")))


def publish(app, sample, file, before, after):
    """Offers a sample in a new version, with something changed in one of its files."""
    author = shutil.copytree(f"content/samples/{sample}", f"{app.work}/{sample}", symlinks=True)
    write(f"{author}/game.json", read(f"{author}/game.json").replace("{", '{"version": "1.1.0",', 1))
    changed = read(f"{author}/{file}").replace(before, after)
    assert after in changed, f"{file} has no {before}."
    write(f"{author}/{file}", changed)
    app.pack(author)


with Playing(sys.argv[1]) as app:
    app.environment["LC_ALL"] = "zh_CN.UTF-8"  # the language of the device

    pictures = app.play(None, "--shell-log", f"{app.work}/calls").split()[-5:]
    names = ["1-start.png", "2-download.png", "3-open.png", "4-touch.png", "5-back.png"]
    assert [os.path.basename(picture) for picture in pictures] == names, pictures
    check_color(pictures[1], [155], 267, GREEN)  # the begin of the ring
    check_color(pictures[2], [20, 240, 640, 1100], 700, SAND)
    check_color(pictures[4], [640], 700, MEADOW)  # under the shelf
    marks = re.findall(r'"NIMBRA_STARTUP","(\d+)"', read(f"{app.work}/calls"))
    assert [mark for mark in marks if mark not in ("25", "30", "55", "70", "71")] == "20 27 40 44 47 60 85".split(), marks
    assert archives(app) == ["bubbles.code", "bubbles.main", "bubbles.zh"], archives(app)
    assert app.saved("bubbles") == {"popped": 3}

    app.play("""
        see bubbles/Cover
        tap bubbles
        tap Bubble1
        tap Water/Back
        see bubbles/Cover
        quit""", NIMBRA_PACKAGE_SERVER="http://127.0.0.1:9")
    assert app.saved("bubbles") == {"popped": 4}

    publish(app, "bubbles", "pictures/sand.svg", "#EBC97F", "#FF0000")
    app.play(f"""
        see bubbles/Arrow
        tap bubbles
        tap Bubble1
        screenshot {app.work}/new.png
        quit""")
    check_color(f"{app.work}/new.png", [20, 240, 640, 1100], 700, (255, 0, 0))
    assert archives(app) == ["bubbles.main"], archives(app)
    assert app.saved("bubbles") == {"popped": 5}

    # The maker has offered something that is no version. Its game can still be played, and the server is asked again.
    catalog = f"{app.work}/offer/QuarvelPackage/GetQuarvelSubPackageData"
    right = read(catalog)
    write(catalog, right.replace('"subPackageVerCode": "1.1.0"', '"subPackageVerCode": "1.2.0-beta"'))
    for _ in range(2):
        app.play("""
            see apples/Cover
            pause 1
            tap bubbles
            tap Water/Back
            see bubbles/Cover
            quit""")
        questions = read(f"{app.work}/server.log").count("GetQuarvelSubPackageData")
        assert questions > 1, f"The server was asked {questions} times: not after the pause, or not at all."
    assert "1.2.0-beta" in read(catalog)
    write(catalog, right)

    publish(app, "boat", "scenes/sea.scene", '"PlayMode": "VideoPlayer"', '"PlayMode": "MediaPlayer"')
    app.play("""
        tap boat
        tap Lamp
        tap Star1
        tap Star2
        tap Star3
        tap Star4
        see boat/Cover
        quit""")
    assert app.saved("boat") == {"progress": 3}
