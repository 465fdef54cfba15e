#!/usr/bin/env python3
"""games_test.py BUILD: downloads, opens, plays and leaves every game of the shelf in one run of the app, which logs no error.
BUILD is the folder of the programs' build."""

import re
import sys

from playing import SHELF, Playing, check_color, way_to

# What a child does in each game, until the shelf is back.
GAMES = {
    "bubbles": """
        tap Bubble1
        tap Bubble2
        tap Water/Back""",
    "apples": """
        drag Basket to 300 600
        wait 3
        tap Apple
        tap Buttons/Back""",
    "boat": """
        tap Lamp
        wait 1
        screenshot boat.png
        tap Star1
        tap Star2
        tap Star3
        tap Star4""",
    "storybook": """
        tap Owl
        drag 900 500 to 700 500
        wait 4
        screenshot moon.png
        tap Desk/Back""",
    "hello": """
        tap Sky/Sun
        tap Sky/Back""",
    "stickers": """
        tap ClickArea
        see Places/Place1/Stars
        tap Stickers/ScrollItem2
        wait 1
        drag Sticker to 500 600
        drag Stickers/ScrollItem3 to 300 600
        tap Sun
        see Night
        screenshot night.png
        tap Buttons/Back""",
    "nursery": """
        drag Ball to Basket
        drag Wall/Picture to Buttons/Back
        wait 1
        drag Wall/Picture to Wall/Frame
        tap Buttons/Back""",
    "snail": """
        tap Cloud1
        tap Cloud2
        tap Cloud3
        tap Garden/Shell
        see Table/Arrow
        wait 1
        screenshot book.png
        tap Table/Arrow
        tap Table/Arrow
        see Garden/Flower""",
    "band": """
        tap Stage/Duck
        tap Buttons/Song
        wait 1
        tap Buttons/Back""",
    "bath": """
        tap 640 600
        tap Octopus
        drag Duck to Boat
        drag 400 150 to 700 150
        wait 1
        screenshot foam.png
        tap Star
        wait 2
        screenshot bath.png
        tap Screen/Back""",
    "birds": """
        tap Birds/Tit
        tap Birds/Owl
        tap Birds/Lark
        tap Meadow/Sun
        wait 2.5
        screenshot night-sky.png
        tap Buttons/Back""",
    "wardrobe": """
        tap Closet/Shirt
        drag 470 500 to 610 500
        drag 110 230 to 290 230
        tap Screen/Back
        tap wardrobe
        see Closet/Shirt
        wait 1
        screenshot shirt.png
        tap Screen/Stroll
        wait 2
        drag 120 430 to 340 430
        drag 950 185 to 950 475
        wait 1
        screenshot table.png
        tap Screen/Back""",
    "pond": """
        tap Screen/Star
        tap Water
        tap Things/Left
        tap Screen/Brush
        wait 1
        tap Screen/Brush
        wait 1
        screenshot pond.png
        tap Screen/Back""",
}

with Playing(sys.argv[1]) as app:
    assert list(GAMES) == SHELF, f"The shelf has {SHELF}, and this test plays {list(GAMES)}."
    script, last = [], SHELF[0]
    for game, steps in GAMES.items():
        steps = re.sub(r"(screenshot) ", rf"\1 {app.work}/", steps)
        script += [*way_to(game, last), f"tap {game}", steps, "see Garden/Cards"]
        last = game
    app.play("\n".join(script + ["quit"]), "--debug")

    check_color(f"{app.work}/boat.png", [580, 640, 700], 544, (201, 88, 75))
    check_color(f"{app.work}/moon.png", [330], 400, (39, 64, 139))  # the first page after the cover
    check_color(f"{app.work}/night.png", [640], 700, (47, 98, 87))
    check_color(f"{app.work}/book.png", [150], 600, (107, 74, 50))  # the table on which the book lies
    check_color(f"{app.work}/pond.png", [450], 300, (181, 154, 120))  # the wall of the house, whose lantern is out
    check_color(f"{app.work}/pond.png", [620, 640, 661], 285, (187, 167, 141))  # the fence, which is one mesh
    check_color(f"{app.work}/foam.png", [500, 550, 600], 150, (255, 255, 255))  # drawn on the wall
    check_color(f"{app.work}/foam.png", range(150, 1150, 50), 560, (171, 219, 245))  # the steam on the water
    check_color(f"{app.work}/bath.png", [500], 150, (124, 203, 192))  # and washed off by the shower
    check_color(f"{app.work}/night-sky.png", [1000], 700, (47, 74, 85))
    check_color(f"{app.work}/shirt.png", [500, 540, 580], 500, (240, 86, 106))  # the paint of the first visit
    check_color(f"{app.work}/table.png", [220, 230, 240], 430, (255, 177, 61))  # the orange without its skin
    check_color(f"{app.work}/table.png", [950], 400, (255, 122, 89))  # a stroke of the letter
    assert app.saved("boat") == {"progress": 3}
    snail = app.saved("snail")
    assert snail["snail故事完成"] and snail["snailscenes/rain.scene"] and snail["snailscenes/book.scene"], snail
    bath = app.saved("bath")
    assert "Duck.x" in bath and "drawing" not in bath, bath
    stickers = app.saved("stickers")["spots"]
    assert len(stickers) == 3, stickers
    app.check_errors()
