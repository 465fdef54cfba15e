#!/usr/bin/python3
"""readme_test.py BUILD: plays the script that README.md shows, with the options that it shows. BUILD is the folder of the
programs' build."""

import os
import re
import sys

from playing import Playing, read, write

options, name, script = re.search(r"run (.* --script (\S+).*)\n```\n\n```\n((?:.+\n)+)```", read("README.md")).groups()

with Playing(sys.argv[1]) as app:
    player = os.path.abspath("tools/play.sh")
    os.chdir(app.work)  # where its pictures go
    write(name, script)
    app.run(player, app.build, app.work, "--data", app.data, *options.split())
    for picture in re.findall(r"\S+\.png", options + script):
        assert os.path.exists(picture), f"There is no {picture}."
