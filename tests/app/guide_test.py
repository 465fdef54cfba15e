#!/usr/bin/python3
"""guide_test.py BUILD: follows the guide to a first game. BUILD is the folder of the programs' build.

The sample consists of what the guide shows, line for line. Packed and offered from a plain web server, as the guide says,
it is downloaded, and keeps its score."""

import functools
import http.server
import os
import re
import shutil
import sys
import threading

from playing import Playing, read

SAMPLE = "content/samples/hello"


def check_code():
    """Each piece of code in the guide stands in the sample, perhaps with more between and at the ends of its lines. Together
    they are all of it."""
    files = {os.path.join(folder, name): [] for folder, _, names in os.walk(SAMPLE) for name in names}
    for block in re.findall(r"```\w+\n(.*?)```", read("docs/first-game.md"), re.DOTALL):
        lines = block.splitlines()
        for path, shown in files.items():
            rest = iter(read(path).splitlines())
            if all(any(written.startswith(line.rstrip("}],")) for written in rest) for line in lines):
                shown += lines
                break
        else:
            raise AssertionError(f"No file of {SAMPLE} has these lines:\n{block}")
    for path, shown in files.items():
        hidden = set(read(path).splitlines()) - set(shown)
        assert not hidden, f"The guide doesn't show these lines of {path}: {hidden}"


class Quiet(http.server.SimpleHTTPRequestHandler):
    def log_message(self, *_):
        pass


def offer(folder):
    """Serves a folder as `python3 -m http.server` does, and gives the address."""
    server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), functools.partial(Quiet, directory=folder))
    threading.Thread(target=server.serve_forever, daemon=True).start()
    return f"http://127.0.0.1:{server.server_port}"


check_code()
with Playing(sys.argv[1]) as app:
    shutil.rmtree(f"{app.work}/offer", ignore_errors=True)  # the author offers nothing else
    url = offer(f"{app.work}/offer")
    app.run("tools/package.sh", app.build, f"{app.work}/plain/app.apk")
    app.pack(shutil.copytree(SAMPLE, f"{app.work}/sunny"))  # the author's own name for it
    app.play("""
        tap sunny
        tap Sky/Sun
        tap Sky/Sun
        tap Sky/Back
        see sunny/Cover
        quit""", NIMBRA_PACKAGE_SERVER=url)
    assert app.saved("hello") == {"laughs": 2}
