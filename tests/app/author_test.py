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
# widget that no finger can hit lies over a panel. The house has no size itself.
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
    {"name": "House", "transform": {"type": "UiTransform", "sizeDelta": [0, 0]}, "children": [
      {"name": "Door", "transform": {"type": "UiTransform", "anchoredPosition": [300, 0]},
       "components": [{"type": "Image"}, {"type": "Door"}]}]}]}]}'''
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
  {"name": "Curtain", "transform": {"type": "UiTransform"}, "components": [{"type": "Image"}]},
  {"name": "Speck", "transform": {"type": "UiTransform", "sizeDelta": [0, 0]}, "components": [{"type": "Image"}]},
  {"name": "Prompter", "active": false, "transform": {"type": "UiTransform"}}]}]}'''

GAMES = {
    "yard": {
        "scenes/a.scene": YARD, "scenes/shop.scene": SHOP, "Door.cs": DOOR,
        "boy.svg": '<svg xmlns="http://www.w3.org/2000/svg" width="100" height="200"><rect width="100" height="200"/></svg>',
        "script": """
            see Boy
            see Balloon
            see Title
            reply business/showVerify
            tap House
            send VERIFY_CALLBACK 1
            see Counter
            quit""",
    },
}
# What the last lines of some scripts wait for in vain, and what the app tells then.
PROBLEMS = {
    "drag Curtain to Speck\nsee Actor": "script:2: 'Curtain' covers 'Actor'.",
    "tap Speck": "script:1: 'Speck' has no size.",
    "tap Prompter": "script:1: 'Prompter' is inactive.",
    "tap Page/Prompter": "script:1: 'Page/Prompter' is inactive.",
    "tap Audience": "script:1: There is no 'Audience'.",
}
for number, script in enumerate(PROBLEMS):
    GAMES[f"act 1; scene {number}"] = {"scenes/stage.scene": STAGE, "script": f"{script}\nquit"}


with Playing(sys.argv[1]) as app:
    running = []
    for game, files in GAMES.items():
        for name, text in files.items():
            os.makedirs(os.path.dirname(f"{app.work}/{game}/{name}"), exist_ok=True)
            write(f"{app.work}/{game}/{name}", text)
        command = ["tools/play.sh", app.build, app.work, f"{app.work}/{game}", "--script", f"{app.work}/{game}/script"]
        running.append(subprocess.Popen(command, env=app.environment | {"XDG_DATA_HOME": app.data}, text=True,
                                        stdout=subprocess.PIPE, stderr=subprocess.STDOUT))
    yard, *stages = [player.communicate()[0] for player in running]
    assert running[0].returncode == 0, yard
    assert "程序集中没有对应场景" not in yard, yard
    for player, said, problem in zip(running[1:], stages, PROBLEMS.values()):
        assert player.returncode == 1 and problem in said, f"Not '{problem}', but {said}"
