#!/usr/bin/python3
"""automation_test.py BUILD: sees the shelf and presses a button as a tool on the network does. BUILD is the folder of the
programs' build."""

import base64
import ctypes
import io
import json
import os
import shutil
import signal
import socket
import struct
import subprocess
import sys
import time
import zipfile

from PIL import Image

from playing import packed_samples

PORTS = range(5001, 5006)
CLONE_NEWNET = 0x40000000
build = os.path.abspath(sys.argv[1])
work = packed_samples(build)
environment = {name: value for name, value in os.environ.items() if name not in ("DISPLAY", "WAYLAND_DISPLAY")}
environment["LSAN_OPTIONS"] = "detect_leaks=0"  # the tour looks for them


class Tool:
    """A connection to the app, which answers one question after another."""

    def __init__(self, port):
        self.connection = socket.create_connection(("127.0.0.1", port), timeout=60)
        self.count = 0

    def ask(self, method, *params):
        self.count += 1
        request = json.dumps({"method": method, "params": params, "id": self.count}).encode()
        self.connection.sendall(struct.pack("<i", len(request)) + request)
        reply = json.loads(self.receive(*struct.unpack("<i", self.receive(4))))
        assert reply["id"] == self.count and "error" not in reply, reply
        return reply["result"]

    def receive(self, count):
        received = b""
        while len(received) < count:
            piece = self.connection.recv(count - len(received))
            assert piece, "The app has hung up."
            received += piece
        return received


def find(node, *path):
    """The node at the end of a path of names, which begins at any depth."""
    if node["name"] == path[0]:
        path = path[1:]
        if not path:
            return node
    return next(filter(None, (find(child, *path) for child in node.get("children", []))), None)


def picture_with_arrow(tool):
    """What the screen shows, once the arrow on a game that isn't there yet is green where the dump says that it is."""
    arrow = find(tool.ask("Dump", True), "Shelf", "bubbles", "Arrow")
    if not arrow:
        return None
    (x, y), (width, _) = arrow["payload"]["pos"], arrow["payload"]["size"]
    encoded, kind = tool.ask("Screenshot")
    picture = Image.open(io.BytesIO(base64.b64decode(encoded)))
    assert (picture.format, kind) == ("JPEG", "jpg")
    color = picture.getpixel((int((x - width / 3) * picture.width), int(y * picture.height)))
    return picture if all(abs(a - b) < 20 for a, b in zip(color, (67, 184, 92))) else None


def start():
    command = ["tools/play.sh", build, work, "--data", f"{work}/data", "--frames", "1000000", "--shell-log", f"{work}/calls"]
    return subprocess.Popen(command, env=environment, stdout=subprocess.DEVNULL, stderr=subprocess.DEVNULL,
                            start_new_session=True)


def wait_for(condition):
    """Gives what the condition gives once that is something."""
    for _ in range(6000):
        if found := condition():
            return found
        time.sleep(0.05)
    raise AssertionError("The app doesn't get there.")


def has_told_shell(words):
    with open(f"{work}/calls", "a+", encoding="utf-8") as calls:
        calls.seek(0)
        return words in calls.read()


def is_running(group):
    try:
        os.killpg(group, 0)
        return True
    except ProcessLookupError:
        return False


def end(app):
    """With the server that it plays beside."""
    os.killpg(app.pid, signal.SIGTERM)
    app.wait()
    wait_for(lambda: not is_running(app.pid))
    os.remove(f"{work}/calls")


def open_ports():
    opened = []
    for port in PORTS:
        with socket.socket() as attempt:
            if attempt.connect_ex(("127.0.0.1", port)) == 0:
                opened.append(port)
    return opened


# In a network of one's own nobody else uses the ports. With a pair of cables it looks like a connected one.
if shutil.which("ip") and ctypes.CDLL(None).unshare(CLONE_NEWNET) == 0:
    for change in ("set lo up", "add one type veth peer name other", "set one up", "set other up"):
        subprocess.run(["ip", "link", *change.split()], check=True)
before = open_ports()

app = None
try:
    app = start()
    wait_for(lambda: has_told_shell('"NIMBRA_STARTUP","85"'))
    assert open_ports() == before, "The app listens, though nobody has asked for that."
    end(app)

    with zipfile.ZipFile(f"{work}/samples/app.apk", "a") as package:
        package.writestr("assets/airtest.json", "{}")
    app = start()
    tool = Tool(wait_for(lambda: [port for port in open_ports() if port not in before])[0])
    picture = wait_for(lambda: picture_with_arrow(tool))
    assert list(picture.size) == tool.ask("GetScreenSize")

    assert tool.ask("SendCommand", ["NIMBRA", "模拟设备返回键"])
    wait_for(lambda: has_told_shell("showExitGameDialog"))
finally:
    if app and app.poll() is None:
        end(app)
    shutil.rmtree(work)
