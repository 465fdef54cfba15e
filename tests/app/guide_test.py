#!/usr/bin/env python3
"""guide_test.py BUILD: follows the guide to a first game. BUILD is the folder of the programs' build.

The sample consists of what the guide shows, line for line. Packed and offered from a plain web server, as the guide says,
it is downloaded, and keeps its score."""

import functools
import http.server
import json
import os
import re
import shutil
import subprocess
import sys
import tempfile
import threading

build = os.path.abspath(sys.argv[1])
work = tempfile.mkdtemp()
sample = "content/samples/hello"


def read(path):
    with open(path, encoding="utf-8") as file:
        return file.read()


def check_code():
    """Each piece of code in the guide stands in the sample, perhaps with more between and at the ends of
    its lines. Together they are all of it."""
    files = {os.path.join(folder, name): [] for folder, _, names in os.walk(sample) for name in names}
    for block in re.findall(r"```\w+\n(.*?)```", read("docs/first-game.md"), re.DOTALL):
        lines = block.splitlines()
        for path, shown in files.items():
            rest = iter(read(path).splitlines())
            if all(any(written.startswith(line.rstrip("}],")) for written in rest) for line in lines):
                shown += lines
                break
        else:
            raise AssertionError(f"No file of {sample} has these lines:\n{block}")
    for path, shown in files.items():
        hidden = set(read(path).splitlines()) - set(shown)
        assert not hidden, f"The guide doesn't show these lines of {path}: {hidden}"


class Quiet(http.server.SimpleHTTPRequestHandler):
    def log_message(self, *_):
        pass


def offer():
    """Serves a folder as `python3 -m http.server` does, and gives the address."""
    server = http.server.ThreadingHTTPServer(
        ("127.0.0.1", 0), functools.partial(Quiet, directory=f"{work}/offer"))
    threading.Thread(target=server.serve_forever, daemon=True).start()
    return f"http://127.0.0.1:{server.server_port}"


def run(*command, **environment):
    done = subprocess.run(command, env=os.environ | environment, stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True)
    assert done.returncode == 0, f"{command} gives {done.returncode}:\n{done.stdout}"


try:
    check_code()

    leaks, script = f"{work}/leaks", f"{work}/script"
    with open(leaks, "w", encoding="utf-8") as file:  # as for all tests: these libraries keep what they have until the end
        file.write("leak:libfontconfig\nleak:libdbus\nleak:swrast_dri\n")
    with open(script, "w", encoding="utf-8") as file:
        file.write("tap Shelf/hello\ntap Sky/Sun\ntap Sky/Sun\ntap Sky/Back\nsee Shelf/hello\nquit")

    url = offer()
    run("tools/package.sh", build, f"{work}/plain/app.apk")
    run(f"{build}/bin/nimbra-packer", sample, f"{work}/offer", "--reference", f"{build}/Nimbra.Reference.dll",
        "--package", f"{work}/plain/app.apk", "--with", "content/hotfix", "--url", url)
    run("tools/play.sh", build, work, "--data", f"{work}/data", "--script", script, NIMBRA_PACKAGE_SERVER=url,
        LSAN_OPTIONS=f"suppressions={leaks}:print_suppressions=0")
    score = json.loads(read(f"{work}/data/appdata/hello.kmsf"))
    assert score == {"laughs": 2}, f"The score is {score}."
finally:
    shutil.rmtree(work)
