#!/usr/bin/env python3
"""interrupted_test.py BUILD: a game that has everything under way at once is put away, turned, enlarged and left in the middle.
BUILD is the folder of the programs' build. The game itself sees whether it finds all as it was."""

import functools
import http.server
import os
import shutil
import sys
import threading
import time

from playing import Playing, write

CODE = '''
using System.Threading.Tasks;
using Engine;
using Lumora.Nimbra.Interaction;
using Lumora.Nimbra.Story;
using Pivra;

namespace Busy {
  public class Row : ScrollDataSourceBase {
    public override int DataLength => 100;
    public override void SetData(SceneObject row, int index) {}
  }

  public class Everything : Component {
    public UiTransform page;
    public Transform star;
    public ScrollPanel list;
    public VideoPlayer film;
    public SceneObject well;

    int _rounds, _ticks, _roundsBefore, _ticksBefore;
    bool _isSwept, _isGuided, _isLoaded;
    double _filmBefore;

    protected override void OnStart() {
      film.Source = StoryModel.GetVideoPath("film.mp4", "default");
      film.Play();
      Aud.GetChannel("busy").Play("sounds/song.wav", new Aud.PlayOptions { CrossScene = true });
      list.GetComponent<ScrollPanelGlideController>().GlideTo(ScrollPanel.CoordType.UI, 2000, 4);
      GuideMask.Ins.Focus(new Vector2(Screen.Width - 60, Screen.Height - 60), () => _isGuided = true);
      Rounds();
      Ticks();
      Sweep();
      Load();
    }

    async void Rounds() {
      for (;; await Task.Yield()) _rounds++;
    }
    async void Ticks() {
      for (;; await Task.Delay(20)) {
        _ticks++;
        Aud.GetChannel("busy").Play("sounds/tick.wav", Aud.PlayPolicy.Multiple);
      }
    }
    async void Sweep() {
      await Tweens.Move(star, new Vector3(5, 0, 0), 3).WhenComplete();
      _isSwept = true;
    }
    async void Load() {
      _isLoaded = (await DL.GetUrlAsync("URL")).IsSuccess;
    }

    protected override void OnPause(bool paused) {
      if (paused) _filmBefore = film.Time;
      else if (film.Time > _filmBefore + 0.5) Log.Error($"The film went on from {_filmBefore} to {film.Time}.");
    }

    protected override void OnUpdate() {
      int rounds = _rounds - _roundsBefore, ticks = _ticks - _ticksBefore;
      if (_roundsBefore > 0 && (rounds > 1 || ticks > 1)) Log.Error($"{rounds} rounds and {ticks} ticks came at once.");
      _roundsBefore = _rounds;
      _ticksBefore = _ticks;
      float shape = page.Rect.width / page.Rect.height * Screen.Height / Screen.Width;
      if (shape < 0.99f || shape > 1.01f) Log.Error($"The page is {page.Rect} on {Screen.Width} x {Screen.Height}.");
      if (_isSwept && _isGuided && _isLoaded && list.GetScrollValue() > 1900) well.SetActive(true);
    }
  }
}'''

SCENE = '''{"objects": [
  {"name": "Camera", "components": [{"type": "Camera", "clear": "Color"}, {"type": "AudioListener"}]},
  {"name": "Events", "components": [{"type": "EventSystem"}]},
  {"name": "Star"},
  {"name": "Film", "components": [{"type": "VideoPlayer", "camera": "#Camera", "playOnCreate": false}]},
  {"name": "Sky",
   "components": [
     {"type": "Canvas"},
     {"type": "CanvasScaler", "scaleMode": "ScaleWithScreen", "referenceResolution": [1280, 720]},
     {"type": "Lumora.Nimbra.Interaction.CanvasScreenAdapter"}],
   "children": [
     {"name": "Page",
      "transform": {"type": "UiTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
      "components": [{"type": "Busy.Everything", "page": "#Sky/Page", "star": "#Star", "list": "#Sky/List", "film": "#Film",
                      "well": "#Sky/Well"}]},
     {"name": "List",
      "transform": {"type": "UiTransform", "sizeDelta": [200, 300]},
      "components": [
        {"type": "Image", "color": "#FFFFFF40"},
        {"type": "Lumora.Nimbra.Interaction.ScrollPanel", "container": "#Sky/List/Rows", "scrollMode": "Vertical",
         "scrollDataSourceObject": "templates/rows"},
        {"type": "Lumora.Nimbra.Interaction.ScrollPanelGlideController"}],
      "children": [{"name": "Rows", "transform": {"type": "UiTransform"}}]},
     {"name": "Well", "isActive": false, "transform": {"type": "UiTransform"}, "components": [{"type": "Image"}]}]}]}'''

SOUND = '''import sys, wave
with wave.open(sys.argv[1], "wb") as file:
    file.setparams((1, 2, 8000, 0, "NONE", ""))
    file.writeframes(bytes(2 * 8000 * SECONDS))'''
FILM = '''import subprocess, sys
subprocess.run(["ffmpeg", "-y", "-loglevel", "error", "-f", "lavfi", "-i", "testsrc=duration=20:size=64x36:rate=10",
                "-pix_fmt", "yuv420p", sys.argv[1]], check=True)'''

FILES = {
    "game.json": '{"name": "Busy", "entries": [{"label": "Busy", "resKey": "scenes/busy.scene"}]}',
    "scenes/busy.scene": SCENE,
    "templates/rows.asset": '{"type": "Busy.Row", "itemSize": 50, "templatePrefab": "templates/row"}',
    "templates/row.template": '{"objects": [{"name": "Row", "transform": {"type": "UiTransform"}, "components": [{"type": "Image"}]}]}',
    "sounds/song.wav.py": SOUND.replace("SECONDS", "20"),
    "sounds/tick.wav.py": SOUND.replace("SECONDS", "1"),
    "files/video/default/film.mp4.py": FILM,
}

# What happens in the middle of the game, and how it's left.
VISITS = """
    wait 0.5
    pause 3
    size 720x1280
    wait 0.5
    size 1920x1080
    pause 1
    size 720x1280
    tap ClickArea
    see Well
    key Escape
    see Garden/Cards

    size 1280x720
    tap busy
    see List
    size 720x1280
    key Escape
    pause 7
    size 1280x720
    see Garden/Cards

    tap busy
    size 720x1280
    pause 1
    see List
    tap ClickArea
    see Well
    key Escape
    pause 1
    size 1280x720
    see Garden/Cards
    quit"""


class Server(http.server.SimpleHTTPRequestHandler):
    """Offers the game, and something to load that takes three seconds."""

    def do_GET(self):
        if not self.path.endswith("slow"):
            return super().do_GET()
        self.send_response(200)
        self.send_header("Content-Length", "30")
        self.end_headers()
        for _ in range(30):
            time.sleep(0.1)
            self.wfile.write(b".")

    def log_message(self, *_):
        pass


with Playing(sys.argv[1]) as app:
    shutil.rmtree(f"{app.work}/offer", ignore_errors=True)  # there is no other game
    serve = functools.partial(Server, directory=f"{app.work}/offer")
    server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), serve)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    url = f"http://127.0.0.1:{server.server_port}"
    for name, text in (FILES | {"Everything.cs": CODE.replace("URL", f"{url}/slow")}).items():
        os.makedirs(os.path.dirname(f"{app.work}/busy/{name}"), exist_ok=True)
        write(f"{app.work}/busy/{name}", text)
    app.run("tools/package.sh", app.build, f"{app.work}/plain/app.apk")
    app.pack(f"{app.work}/busy")
    said = app.play("tap busy\n" + VISITS, NIMBRA_PACKAGE_SERVER=url) + app.errors
    assert "Error" not in said and "Exception" not in said, said
