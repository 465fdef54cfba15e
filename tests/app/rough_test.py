#!/usr/bin/python3
"""rough_test.py BUILD [MINUTES] [SEED]: a child who taps and drags anywhere, presses Back, puts the app away and switches it
off, while the network comes and goes. BUILD is the folder of the programs' build. Each SEED is another child.

Back, pressed often enough, leads out of everything, and at last out of the app. Nothing that was saved gets lost."""

import contextlib
import http.server
import json
import os
import random
import signal
import subprocess
import sys
import threading
import time

from playing import SHELF, Playing, read, way_to

minutes = float(sys.argv[2]) if len(sys.argv) > 2 else 1
seed = int(sys.argv[3]) if len(sys.argv) > 3 else 1
child = random.Random(seed)


class Network(http.server.SimpleHTTPRequestHandler):
    """The way to the server, which breaks off in the middle of an answer when it's cut."""

    is_cut = False

    def copyfile(self, source, target):
        with contextlib.suppress(ConnectionError):  # the app is gone
            while (piece := source.read(1 << 16)) and not Network.is_cut:
                target.write(piece)

    def do_GET(self):
        if not Network.is_cut:
            super().do_GET()

    do_HEAD = do_GET

    def log_message(self, *_):
        pass


def place():
    return f"{child.randrange(1280)} {child.randrange(720)}"


def play(seconds):
    """The lines of a script in which somebody plays roughly for about so long."""
    while seconds > 0:
        kind = child.random()
        if kind < 0.6:
            yield f"tap {place()}"
        elif kind < 0.9:
            yield f"drag {place()} to {place()}"
        elif kind < 0.95:
            yield f"pause {child.uniform(0, 2):.2f}"
        rest = child.choice([0, 0.05, 0.3, 1])
        yield f"wait {rest}"
        seconds -= rest + 0.3


def visit(game):
    """The shelf may be anywhere, so it's dragged to its begin first, and springs back from beyond it. The last line is only
    reached if Back leads nowhere."""
    begin = ["see Garden/Cards", *3 * ["drag 100 300 to 1180 300"], "wait 1"]
    return "\n".join([*begin, *way_to(game), f"tap {game}", *play(child.uniform(1, 15)), *8 * ["key Escape", "wait 4"],
                      *3 * ["key Escape", "wait 1"], "quit"])


def scores(folder):
    """What games have saved that only grows. Every save has to be whole."""
    saves = {name: json.loads(read(f"{folder}/{name}")) for name in os.listdir(folder) if name.endswith(".kmsf")}
    return {(game, name): save[name] for game, save in saves.items() for name in ("popped", "caught", "laughs") if name in save}


with Playing(sys.argv[1]) as app:
    # The shelf's first look at the games, with a good network, packs and offers them.
    app.play(f"see {SHELF[0]}/Cover\nquit")
    server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), lambda *given: Network(*given, directory=f"{app.work}/offer"))
    threading.Thread(target=server.serve_forever, daemon=True).start()
    url = f"http://127.0.0.1:{server.server_port}"

    kept, starts, end = {}, 0, time.monotonic() + 60 * minutes
    while time.monotonic() < end:
        Network.is_cut = False
        script = app.script(visit(child.choice(SHELF)))
        with open(f"{app.work}/log", "w", encoding="utf-8") as log:
            running = subprocess.Popen(
                [f"{app.build}/bin/nimbra-app", "--package", f"{app.work}/samples/app.apk", "--data", app.data, *script],
                env=app.environment | {"NIMBRA_PACKAGE_SERVER": url}, stdout=log, stderr=log)
        is_killed = child.random() < 0.4
        patience = time.monotonic() + (child.uniform(3, 30) if is_killed else 400)
        while running.poll() is None and time.monotonic() < patience:
            time.sleep(0.2)
            if child.random() < 0.02:
                Network.is_cut = not Network.is_cut
        if running.poll() is None:
            running.send_signal(signal.SIGKILL if is_killed else signal.SIGABRT)
        running.wait()
        starts += 1

        what = f"Start {starts} of seed {seed}"
        log = f"{read(f'{app.work}/script')}\n{read(f'{app.work}/log')}"
        has_left = "The app has ended before this was done." in log and "Sanitizer" not in log
        assert has_left or running.returncode == -signal.SIGKILL, f"{what} ends with {running.returncode}:\n{log}"
        before, kept = kept, scores(f"{app.data}/appdata")
        assert all(kept.get(name, 0) >= score for name, score in before.items()), f"{what} makes {kept} of {before}:\n{log}"
    print(f"{starts} starts of the app, and nothing is lost.")
