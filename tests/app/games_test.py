#!/usr/bin/python3
"""games_test.py BUILD [PART PARTS]: downloads, opens, plays and leaves every game of the shelf in one run of the app, which
logs no error. BUILD is the folder of the programs' build. Where the shelf is dealt out to so many PARTS, the games are those of
one PART, beginning with 1."""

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

PICTURES = [  # the color that each has in one of some places at a height
    ("boat.png", [580, 640, 700], 556, (201, 88, 75)),
    ("moon.png", [330], 400, (39, 64, 139)),  # the first page after the cover
    ("night.png", [640], 700, (47, 98, 87)),
    ("book.png", [150], 600, (107, 74, 50)),  # the table on which the book lies
    ("pond.png", [450], 300, (181, 154, 120)),  # the wall of the house, whose lantern is out
    ("pond.png", [620, 640, 661], 285, (187, 167, 141)),  # the fence, which is one mesh
    ("foam.png", [500, 550, 600], 150, (255, 255, 255)),  # drawn on the wall
    ("foam.png", range(150, 1150, 50), 560, (171, 219, 245)),  # the steam on the water
    ("bath.png", [500], 150, (124, 203, 192)),  # and washed off by the shower
    ("night-sky.png", [1000], 700, (47, 74, 85)),
    ("shirt.png", [500, 540, 580], 500, (240, 86, 106)),  # the paint of the first visit
    ("table.png", [220, 230, 240], 430, (255, 177, 61)),  # the orange without its skin
    ("table.png", [950], 400, (255, 122, 89)),  # a stroke of the letter
]

SAVES = {
    "boat": lambda saved: saved == {"progress": 3},
    "snail": lambda saved: saved["snail故事完成"] and saved["snailscenes/rain.scene"] and saved["snailscenes/book.scene"],
    "bath": lambda saved: "Duck.x" in saved and "drawing" not in saved,
    "stickers": lambda saved: len(saved["spots"]) == 3,
}

assert list(GAMES) == SHELF, f"The shelf has {SHELF}, and this test plays {list(GAMES)}."
part, parts = map(int, sys.argv[2:] or (1, 1))
games = SHELF[(part - 1) * len(SHELF) // parts : part * len(SHELF) // parts]

with Playing(sys.argv[1]) as app:
    script = []
    for last, game in zip([SHELF[0], *games], games):
        script += [*way_to(game, last), f"tap {game}", GAMES[game], "see Garden/Cards"]
    script = "\n".join([*script, "quit"])
    app.play(script.replace("screenshot ", f"screenshot {app.work}/"), "--debug")

    for picture, places, height, color in PICTURES:
        if f"screenshot {picture}\n" in script:
            check_color(f"{app.work}/{picture}", places, height, color)
    for game, is_right in SAVES.items():
        if game in games:
            assert is_right(app.saved(game)), f"{game} has saved {app.saved(game)}"
    app.check_errors()
