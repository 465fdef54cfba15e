"""Makes fonts for tests, which are smaller and plainer than real ones: fonts.py FOLDER.

bitmaps.ttf  "a" is a full square. For a size of 14 pixels it has one bit a pixel, and all of them are clear.
emoji.ttf    has no outlines: a smiling face and a flash are red squares.
chinese.ttc  holds two fonts in which Chinese letters look different: the left half of a square in the first, which is
             for Japanese, and the right half in the second, which is for Chinese.
"""

import struct
import sys
import zlib

from fontTools.fontBuilder import FontBuilder
from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib.tables.DefaultTable import DefaultTable
from fontTools.ttLib.ttCollection import TTCollection

EM = 1000
# Fontconfig takes a font for a Chinese or Japanese one when it has all usual letters, and this code page.
MANY = [*range(0xA0, 0x2600), *range(0x3000, 0x3400), *range(0x4E00, 0x9FB0)]
JAPANESE, CHINESE = 1 << 17, 1 << 18


def box(left, right):
    pen = TTGlyphPen(None)
    pen.moveTo((left, 0))
    for corner in (left, EM), (right, EM), (right, 0):
        pen.lineTo(corner)
    pen.closePath()
    return pen.glyph()


def make(name, letters, left=0, right=EM, code_pages=0):
    """A font whose letters all have the same picture."""
    builder = FontBuilder(EM)
    builder.setupGlyphOrder([".notdef", "box"])
    builder.setupCharacterMap({letter: "box" for letter in letters})
    builder.setupGlyf({".notdef": box(0, 0), "box": box(left, right)})
    builder.setupHorizontalMetrics({".notdef": (EM, 0), "box": (EM, left)})
    builder.setupHorizontalHeader(ascent=EM, descent=0)
    builder.setupNameTable({"familyName": name, "styleName": "Regular"})
    builder.setupOS2(sTypoAscender=EM, usWinAscent=EM, ulCodePageRange1=code_pages)
    builder.setupPost()
    return builder.font


def add_picture(font, tags, version, pixels, depth, form, content):
    """Adds the table that says where the picture of the box lies, and the one that holds it."""
    measures = struct.pack(">bbBbbbbbbbbb", pixels, 0, pixels, *[0] * 9)
    places = struct.pack(">HHIHHIII", 1, 1, 8, 1, form, 4, 0, 5 + len(content))
    size = struct.pack(">IIII", 56, len(places), 1, 0) + 2 * measures
    size += struct.pack(">HHBBBb", 1, 1, pixels, pixels, depth, 1)
    picture = struct.pack(">BBbbB", pixels, pixels, 0, pixels, pixels) + content
    for tag, data in zip(tags, (struct.pack(">HHI", version, 0, 1) + size + places,
                                struct.pack(">HH", version, 0) + picture)):
        font[tag] = DefaultTable(tag)
        font[tag].data = data


def png(pixels, color):
    def chunk(kind, content):
        return struct.pack(">I", len(content)) + kind + content + struct.pack(">I", zlib.crc32(kind + content))
    header = struct.pack(">IIBBBBB", pixels, pixels, 8, 6, 0, 0, 0)
    rows = (b"\0" + bytes(color) * pixels) * pixels
    return b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", header) + chunk(b"IDAT", zlib.compress(rows)) + chunk(b"IEND", b"")


folder = sys.argv[1]

bitmaps = make("Test Bitmaps", b"a")
add_picture(bitmaps, ("EBLC", "EBDT"), 2, 14, 1, 1, bytes(2 * 14))
bitmaps.save(f"{folder}/bitmaps.ttf")

emoji = make("Test Emoji", [0x1F600, 0x26A1])
picture = png(32, (255, 0, 0, 255))
add_picture(emoji, ("CBLC", "CBDT"), 3, 32, 32, 17, struct.pack(">I", len(picture)) + picture)
del emoji["glyf"], emoji["loca"]
emoji.save(f"{folder}/emoji.ttf")

chinese = TTCollection()
chinese.fonts = [make("Test Japanese", MANY, 0, EM // 2, JAPANESE), make("Test Chinese", MANY, EM // 2, EM, CHINESE)]
chinese.save(f"{folder}/chinese.ttc")
