#!/usr/bin/python3
"""author_test.py BUILD: plays two games from folders of an author, at the same time. BUILD is the folder of the programs'
build. Their scenes have no classes of their own."""

import os
import subprocess
import sys

from playing import Playing, write

CANVAS = '{"name": "Page", "components": [{"type": "Canvas"}], "children": ['
EVENTS = '{"name": "Events", "components": [{"type": "EventSystem"}]}'

# The boy's parts stand before a wall, and his own place is under the lawn. A second camera draws the balloon over the wall. A
# widget that no finger can hit lies over a panel.
YARD = '''{"objects": [
  {"name": "Camera", "transform": {"position": [0, 1, -8]}, "components": [{"type": "Camera"}, {"type": "WorldRaycaster"}]},
  ''' + EVENTS + ''',
  {"name": "Lawn", "transform": {"position": [0, -0.4, 0]}, "components": [{"type": "BoxCollider", "size": [20, 1, 20]}]},
  {"name": "Wall", "transform": {"position": [0, 0, 3]}, "components": [{"type": "BoxCollider", "size": [20, 20, 1]}]},
  {"name": "Boy", "children": [
    {"name": "Body", "transform": {"position": [0, 1, 0]}, "components": [{"type": "SpriteRenderer", "sprite": "boy.png"}]}]},
  {"name": "Sky", "components": [{"type": "Camera", "isMain": false, "depth": 1, "clear": "Depth", "layers": 32}]},
  {"name": "Balloon", "layer": 5, "transform": {"position": [0, 3, 20]}, "components": [{"type": "SpriteRenderer", "sprite": "boy.png"}]},
  ''' + CANVAS + '''
    {"name": "Panel", "transform": {"type": "UiTransform", "anchoredPosition": [-300, 0]}, "components": [{"type": "Image"}]},
    {"name": "Title", "transform": {"type": "UiTransform", "anchoredPosition": [-300, 0]},
     "components": [{"type": "Label", "raycastTarget": false}]},
    {"name": "Door", "transform": {"type": "UiTransform", "anchoredPosition": [300, 0]},
     "components": [{"type": "Image"}, {"type": "Door"}]}]}]}'''
DOOR = '''
using Engine;
using Pivra;
using Lumora.Nimbra.Product;
class Door : Component, IPointerDownReceiver {
  public void OnPointerDown(PointerEventData data) =>
    ParentVerification.Show(ParentVerification.Type.ParentVerify, Open, null);
  void Open() => Pivra.Scene.DirectSwitch("scenes/shop.scene", Pivra.Scene.LoadFrom.AssetBundle);
}'''
SHOP = '{"objects": [' + EVENTS + ", " + CANVAS + '{"name": "Counter", "transform": {"type": "UiTransform"}}]}]}'
STAGE = '{"objects": [' + EVENTS + ", " + CANVAS + '''
  {"name": "Actor", "transform": {"type": "UiTransform"}, "components": [{"type": "Image"}]},
  {"name": "Curtain", "transform": {"type": "UiTransform"}, "components": [{"type": "Image"}]}]}]}'''

GAMES = {
    "yard": {
        "scenes/a.scene": YARD, "scenes/shop.scene": SHOP, "Door.cs": DOOR,
        "boy.svg": '<svg xmlns="http://www.w3.org/2000/svg" width="100" height="200"><rect width="100" height="200"/></svg>',
        "script": """
            see Boy
            see Balloon
            see Title
            reply business/showVerify
            tap Door
            send VERIFY_CALLBACK 1
            see Counter
            quit""",
    },
    "act 1; scene 2": {"scenes/stage.scene": STAGE, "script": "drag Curtain to Actor\nsee Actor\nquit"},
}


with Playing(sys.argv[1]) as app:
    running = []
    for game, files in GAMES.items():
        for name, text in files.items():
            os.makedirs(os.path.dirname(f"{app.work}/{game}/{name}"), exist_ok=True)
            write(f"{app.work}/{game}/{name}", text)
        command = ["tools/play.sh", app.build, app.work, f"{app.work}/{game}", "--script", f"{app.work}/{game}/script"]
        running.append(subprocess.Popen(command, env=app.environment | {"XDG_DATA_HOME": app.data}, text=True,
                                        stdout=subprocess.PIPE, stderr=subprocess.STDOUT))
    (yard, _), (stage, _) = [player.communicate() for player in running]
    assert running[0].returncode == 0, yard
    assert "程序集中没有对应场景" not in yard, yard
    assert running[1].returncode == 1 and "script:2: 'Curtain' covers 'Actor'." in stage, stage
