#!/usr/bin/python3
"""interrupted_test.py BUILD: a game that has everything under way at once, a film and a download included, is put away,
turned, enlarged and left in the middle. BUILD is the folder of the programs' build.

Afterwards its state, its picture and its sounds are those of a visit that nobody has disturbed, and so is the shelf."""

import array
import functools
import http.server
import os
import shutil
import sys
import threading
import time

from playing import Playing, read, write

CODE = r'''
using System.Collections.Generic; using System.Threading.Tasks;
using App.Main; using Brannock; using Engine; using Lumora.Nimbra.Interaction; using Lumora.Nimbra.Story; using Pivra;

namespace Busy {
  public class Rows : ScrollDataSourceBase {
    public override int DataLength => 100;
    public override void SetData(SceneObject row, int index) => row.GetComponent<Image>().Color = new Color(0, index / 99f, 1, 1);
  }

  public class Everything : Component {
    public UiTransform page, star;
    public ScrollPanel list;
    public VideoPlayer film;
    public SceneObject done;

    readonly Save.IRegion _saved = Save.Regions["busy"];
    readonly SortedSet<string> _ended = new SortedSet<string>();
    int _frames, _rounds, _ticks;
    string _stateBefore;

    string State => $"{string.Join(" ", _ended)}; star {star.AnchoredPosition}, list {list.GetScrollValue()}, film {film.Frame}";

    protected override void OnStart() {
      float seconds = _saved.IntValue["whole visits"] < 2 ? 3 : 1000;  // the later ones are always left in the middle
      EscapeHandler.RegisterHandler(() => {
        HalvTunnel.Bridge.Caster.Send(MessageNames.Quit);
        return true;
      });
      Aud.GetChannel("busy").Play("sounds/song.wav", new Aud.PlayOptions { Loop = true, CrossScene = true });
      film.Source = StoryModel.GetVideoPath("film.mp4", "default");
      film.LoopPointReached += _ => End("film");
      film.Play();
      list.Owner.GetComponent<ScrollPanelGlideController>().GlideTo(ScrollPanel.CoordType.UI, 2000, seconds);
      GuideMask.Ins.SetFocusDuration(1).OnSpreadComplete(() => End("guide")).Focus(new Vector2(Screen.Width - 30, Screen.Height - 30));
      Rounds();
      Ticks();
      Await("delay", Task.Delay((int)(1000 * seconds)));
      Await("tween", Tweens.MoveLocal(star, new Vector3(300, 0, 0), seconds).WhenComplete());
      Await("download", DL.GetUrlAsync("URL/slow"));
    }

    async void Rounds() {
      for (;; await Task.Yield()) _rounds++;
    }
    async void Ticks() {
      for (;; await Task.Delay(50)) {
        _ticks++;
        Aud.GetChannel("busy").Play("sounds/tick.wav", Aud.PlayPolicy.Multiple);
      }
    }
    async void Await(string name, Task task) {
      await task;
      End(name);
    }

    void End(string name) {
      _ended.Add(name);
      _saved.IntValue[name] += 1;
      if (_ended.Count < 5) return;
      _saved.IntValue["whole visits"] += 1;
      _saved.StringValue["ends"] += State + "\n";
      done.SetActive(true);
    }

    protected override void OnPause(bool paused) {
      if (paused) _stateBefore = State;
      else Expect(State == _stateBefore, $"In the background, {_stateBefore} became {State}");
    }
    protected override void OnUpdate() {
      Expect(_rounds <= ++_frames + 1 && _ticks <= _frames + 1, $"{_rounds} rounds and {_ticks} ticks in {_frames} frames");
      float shape = page.Rect.width / page.Rect.height * Screen.Height / Screen.Width;
      Expect(shape > 0.99f && shape < 1.01f, $"The page is {page.Rect} on {Screen.Width} x {Screen.Height}");
    }
    void Expect(bool isTrue, string otherwise) {
      if (!isTrue) _saved.StringValue["mistake"] = otherwise;
    }
  }
}'''

SCENE = '''{"objects": [
  {"name": "Camera", "components": [{"type": "Camera", "clear": "Color"}, {"type": "AudioListener"}]},
  {"name": "Events", "components": [{"type": "EventSystem"}]},
  {"name": "Film", "components": [{"type": "VideoPlayer", "camera": "#Camera", "playOnCreate": false}]},
  {"name": "Sky",
   "components": [
     {"type": "Canvas"},
     {"type": "CanvasScaler", "scaleMode": "ScaleWithScreen", "referenceResolution": [1280, 720]},
     {"type": "Lumora.Nimbra.Interaction.CanvasScreenAdapter"}],
   "children": [
     {"name": "Star", "transform": {"type": "UiTransform"}, "components": [{"type": "Image"}]},
     {"name": "List",
      "transform": {"type": "UiTransform", "sizeDelta": [200, 300]},
      "components": [
        {"type": "Lumora.Nimbra.Interaction.ScrollPanel", "container": "#Sky/List/Rows", "scrollMode": "Vertical",
         "scrollDataSourceObject": "templates/rows"},
        {"type": "Lumora.Nimbra.Interaction.ScrollPanelGlideController"}],
      "children": [{"name": "Rows", "transform": {"type": "UiTransform"}}]},
     {"name": "Page",
      "transform": {"type": "UiTransform", "anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
      "components": [{"type": "Busy.Everything", "page": "#Sky/Page", "star": "#Sky/Star", "list": "#Sky/List", "film": "#Film",
                      "done": "#Sky/Done"}]},
     {"name": "Done", "active": false, "transform": {"type": "UiTransform"}, "components": [{"type": "Image"}]},
     {"name": "Back",
      "transform": {"type": "UiTransform", "anchorMin": [0, 1], "anchorMax": [0, 1], "anchoredPosition": [70, -70]},
      "components": [{"type": "Image"}, {"type": "Brannock.BackButton"}]}]}]}'''

HEADER = 68  # bytes, before the samples of a recording

# A song that keeps the loudspeaker out, and a tick that moves it a little further.
SOUND = '''import sys, wave
with wave.open(sys.argv[1], "wb") as file:
    file.setparams((1, 2, 8000, 0, "NONE", ""))
    file.writeframes((4000).to_bytes(2, "little") * int(8000 * SECONDS))'''
FILM = '''import subprocess, sys
subprocess.run(["ffmpeg", "-y", "-loglevel", "error", "-f", "lavfi", "-i", "testsrc=duration=3:size=64x36:rate=10",
                "-pix_fmt", "yuv420p", sys.argv[1]], check=True)'''

FILES = {
    "game.json": '{"name": "Busy", "entries": [{"label": "Busy", "resKey": "scenes/busy.scene"}]}',
    "scenes/busy.scene": SCENE,
    "templates/rows.asset": '{"type": "Busy.Rows", "itemSize": 50, "templatePrefab": "templates/row"}',
    "templates/row.template": '{"objects": [{"name": "Row", "transform": {"type": "UiTransform"}, "components": [{"type": "Image"}]}]}',
    "sounds/song.wav.py": SOUND.replace("SECONDS", "2"),
    "sounds/tick.wav.py": SOUND.replace("SECONDS", "0.01"),
    "files/video/default/film.mp4.py": FILM,
}

VISITS = """
    tap busy
    tap ClickArea
    see Done
    wait 0.5
    screenshot calm.png
    tap Sky/Back
    see busy/Cover
    wait 1
    screenshot shelf.png

    tap busy
    pause 1
    see ClickArea
    pause 2
    size 360x640
    tap ClickArea
    size 1280x720
    pause 1
    size 640x360
    see Done
    wait 0.5
    screenshot disturbed.png
    tap Sky/Back
    see busy/Cover

    tap busy
    see ClickArea
    size 360x640
    key Escape
    pause 1
    see busy/Cover
    size 640x360

    tap busy
    tap ClickArea
    pause 1
    tap Sky/Back
    size 360x640
    see busy/Cover
    size 640x360
    see busy/Cover
    wait 1
    screenshot left.png
    quit"""


class Server(http.server.SimpleHTTPRequestHandler):
    """Offers the game, and something to load that takes two seconds."""

    def do_GET(self):
        if not self.path.endswith("slow"):
            return super().do_GET()
        self.send_response(200)
        self.send_header("Content-Length", "20")
        self.end_headers()
        for _ in range(20):
            time.sleep(0.1)
            self.wfile.write(b".")

    def log_message(self, *_):
        pass


def offer(app, url):
    """Packs the game. It's the only one on the shelf."""
    shutil.rmtree(f"{app.work}/offer", ignore_errors=True)
    for name, text in (FILES | {"Everything.cs": CODE.replace("URL", url)}).items():
        os.makedirs(os.path.dirname(f"{app.work}/busy/{name}"), exist_ok=True)
        write(f"{app.work}/busy/{name}", text)
    app.run("tools/package.sh", app.build, f"{app.work}/plain/app.apk")
    app.pack(f"{app.work}/busy")


def is_same(app, one, other):
    with open(f"{app.work}/{one}", "rb") as first, open(f"{app.work}/{other}", "rb") as second:
        return first.read() == second.read()


def heard(app):
    """What has reached the sound card, as samples from -1 to 1."""
    with open(f"{app.work}/heard", "rb") as file:
        file.seek(HEADER)
        sound = file.read()
    return array.array("f", sound[: len(sound) // 4 * 4])


with Playing(sys.argv[1]) as app:
    serve = functools.partial(Server, directory=f"{app.work}/offer")
    server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), serve)
    threading.Thread(target=server.serve_forever, daemon=True).start()
    url = f"http://127.0.0.1:{server.server_port}"
    offer(app, url)
    card = f"[general]\ndrivers = wave\nsample-type = float32\n[wave]\nfile = {app.work}/heard\n"
    app.play(VISITS.replace("screenshot ", f"screenshot {app.work}/"), NIMBRA_PACKAGE_SERVER=url, PULSE_SERVER="none",
             ALSOFT_CONF=write(f"{app.work}/card", card))
    app.check_errors()

    saved = app.saved("busy")
    calm, disturbed = saved["ends"].splitlines()
    assert calm == disturbed and saved["tween"] == 2 and "mistake" not in saved, saved
    assert is_same(app, "calm.png", "disturbed.png"), "The game looks different."
    assert is_same(app, "shelf.png", "left.png"), "The shelf looks different."
    sound = heard(app)
    assert 0.1 < max(sound) < 1, f"Many sounds came at once: {max(sound)}"
    assert not any(sound[-1000:]), "Something is still heard on the shelf."
