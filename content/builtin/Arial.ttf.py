"""Brings the font along that the app asks for by this name: a free one with Latin, Greek, Cyrillic and Arabic letters."""
import shutil
import sys

shutil.copyfile("/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf", sys.argv[1])
