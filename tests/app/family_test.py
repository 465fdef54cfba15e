#!/usr/bin/python3
"""family_test.py BUILD: three years of a family with one game. It gets new versions, whose classes change, and the device
speaks two languages, has no network, a hotel's, a full disk, and once a catalog with a mistake. BUILD is the folder of the
programs' build. Whatever day it is, the game opens in the language of the day, with its segment and all progress."""

import http.server
import json
import os
import shutil
import subprocess
import sys
import threading

from playing import Playing, read, write

CATALOG = "/QuarvelPackage/GetQuarvelSubPackageData"
SCENE = '''{"objects": [{"name": "Camera", "components": [{"type": "Camera"}]},
  {"name": "Island", "components": [{"type": "Canvas"}, {"type": "Treasure", "done": "#Island/Done"}], "children": [
    {"name": "Done", "active": false, "transform": {"type": "UiTransform"}, "components": [{"type": "Image"}]}]}]}'''
CODE = '''
using System; using System.Collections.Generic; using App.Main; using Engine; using Pivra;
%s
class Treasure : Component {
  public SceneObject done;
  protected override async void OnStart() {
    Save.IRegion region = Save.Regions["treasure"];
    Progress progress = region.TValue<Progress>()["progress"] ?? new Progress();
    progress.coins += 10;
    progress.hats.TryGetValue(Hat.Crown, out int crowns);
    progress.hats[Hat.Crown] = crowns + 1;
    region.TValue<Progress>()["progress"] = progress;
    if (!SubAppSystem.Manager.IsInstalled("treasure", "bonus")) await SubAppSystem.Manager.DownloadSegment("treasure", "bonus");
    var assets = Res.GetManager("App");
    region.StringValue["word"] = (await assets.LoadAsync<TextAsset>("$word.txt")).Result?.Text;
    region.StringValue["map"] = (await assets.LoadAsync<TextAsset>("segments/bonus/map.txt")).Result?.Text;
    done.SetActive(true);
  }
}'''
CLASSES = {  # a year's version of what the game keeps
    1: '''enum Hat { Cap, Crown }
class Progress {
  public int coins;
  public string level = "three";
  public List<int> stars = new List<int> { 1, 2 };
  public Dictionary<Hat, int> hats = new Dictionary<Hat, int> { { Hat.Cap, 1 } };
}''',
    2: '''enum Hat { Crown, Scarf }
class Progress {
  public int coins, level, stars;
  public int[,] beds = new int[2, 3];
  public Dictionary<Hat, int> hats = new Dictionary<Hat, int>();
}''',
    3: '''enum Hat { Crown, Scarf }
class Progress {
  public int coins;
  public DateTime lastGift;
  public HashSet<string> found = new HashSet<string>();
  public Dictionary<Hat, int> hats = new Dictionary<Hat, int>();
}'''}


class Network(http.server.SimpleHTTPRequestHandler):
    """The way to the server. A hotel answers everything with its login page."""

    kind = "home"
    asked = []

    def do_GET(self):
        Network.asked.append(self.path.split("?")[0])
        if Network.kind == "home":
            super().do_GET()
        elif Network.kind == "hotel":
            self.send_response(200)
            self.send_header("Content-Type", "text/html")
            self.end_headers()
            self.wfile.write(b"<html>Please enter the number of your room.</html>")

    do_HEAD = do_GET

    def log_message(self, *_):
        pass


class Family:
    def __init__(self, app):
        self.app, self.visits, self.offer = app, 0, f"{app.work}/family"
        app.run("tools/play.sh", app.build, app.work, "--pack")
        os.makedirs(self.offer)
        server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), lambda *given: Network(*given, directory=self.offer))
        threading.Thread(target=server.serve_forever, daemon=True).start()
        self.url = f"http://127.0.0.1:{server.server_port}"

    def publish(self, year, ballast=0):
        """Offers the game of a year. Its archive holds so many bytes more."""
        game = f"{self.app.work}/treasure"
        files = {"game.json": json.dumps({"version": f"{year}.0.0", "cover": "cover.png"}), "scenes/island.scene": SCENE,
                 "Treasure.cs": CODE % CLASSES[year], "languages/zh/word.txt": f"宝藏 {year}",
                 "languages/en/word.txt": f"treasure {year}", "segments/bonus/map.txt": f"map {year}",
                 "cover.svg": f'<svg xmlns="http://www.w3.org/2000/svg" width="{90 + year}" height="90"><rect width="90" height="90"/></svg>'}
        for name, text in files.items():
            os.makedirs(os.path.dirname(f"{game}/{name}"), exist_ok=True)
            write(f"{game}/{name}", text)
        with open(f"{game}/ballast.txt", "wb") as file:
            file.write(bytes(ballast))
        self.app.run(f"{self.app.build}/bin/nimbra-packer", game, self.offer, "--reference", f"{self.app.build}/Nimbra.Reference.dll",
                     "--package", f"{self.app.work}/plain/app.apk", "--with", "content/hotfix", "--project", "sample")

    def start(self, script, language="zh"):
        self.app.run(f"{self.app.build}/bin/nimbra-app", "--package", f"{self.app.work}/samples/app.apk", "--data", self.app.data,
                     *self.app.script(script), NIMBRA_PACKAGE_SERVER=self.url, LANG=f"{language}_XX.UTF-8", LC_ALL="")

    def visit(self, language, word, seen):
        """Somebody opens the game, once the shelf has had time to ask for the catalog."""
        self.start("see treasure\nwait 3\ntap treasure\nsee Island/Done\nquit", language)
        self.visits += 1
        saved = self.app.saved("treasure")
        assert saved["progress"]["coins"] == 10 * self.visits, f"{seen}: {saved}"
        assert saved["progress"]["hats"]["Crown"] == self.visits, f"{seen}: {saved}"
        assert saved["word"] == word and saved["map"], f"{seen}: {saved}"


def live(family):
    family.publish(1)
    family.visit("zh", "宝藏 1", "the first day")
    family.visit("en", "treasure 1", "the second language")

    family.publish(2)
    family.visit("zh", "宝藏 2", "the first update")
    Network.kind = "none"
    family.visit("en", "treasure 1", "a language without its update, on a journey")
    Network.kind = "home"
    family.visit("en", "treasure 2", "at home again")

    Network.kind = "hotel"
    family.visit("zh", "宝藏 2", "a hotel")

    Network.kind = "home"
    catalog = f"{family.offer}{CATALOG}"
    good = read(catalog)
    write(catalog, good.replace('"2.0.0"', '"2.0.0-beta"'))
    family.visit("zh", "宝藏 2", "a maker's mistake")
    write(catalog, good)

    if can_mount:
        family.publish(3, 30_000_000)
        free = shutil.disk_usage(family.app.data).free
        with open(f"{family.app.data}/photos", "wb") as file:
            file.write(bytes(free - 10_000_000))
        family.visit("zh", "宝藏 2", "a full disk")
        os.remove(f"{family.app.data}/photos")
    family.publish(3)
    Network.asked.clear()
    family.visit("en", "treasure 3", "the third year")
    assert CATALOG in Network.asked, Network.asked
    family.visit("zh", "宝藏 3", "the last day")


# A small disk needs a place of its own to be mounted.
can_mount = "FAMILY" in os.environ
if not can_mount and subprocess.run(["unshare", "-rm", "true"], check=False).returncode == 0:
    os.execvpe("unshare", ["unshare", "-rm", *sys.argv], os.environ | {"FAMILY": "1"})
with Playing(sys.argv[1]) as app:
    os.makedirs(app.data)
    if can_mount:
        subprocess.run(["mount", "-t", "tmpfs", "-o", "size=100m", "disk", app.data], check=True)
    try:
        live(Family(app))
    finally:
        if can_mount:
            subprocess.run(["umount", app.data], check=True)
