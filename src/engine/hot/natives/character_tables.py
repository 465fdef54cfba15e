"""Writes what characters.cpp needs of the Unicode database, for the 16-bit characters: character_tables.py OUTPUT"""

import sys
import unicodedata
from pathlib import Path

# In the order of `UnicodeCategory`.
CATEGORIES = "Lu Ll Lt Lm Lo Mn Mc Me Nd Nl No Zs Zl Zp Cc Cf Cs Co Pc Pd Ps Pe Pi Pf Po Sm Sc Sk So Cn".split()

categories, numbers, accented = [], [], []
for code in range(0x10000):
    character = chr(code)
    category = unicodedata.category(character)
    categories.append(str(CATEGORIES.index(category)))
    if category[0] == "N":
        numbers.append(f"{{{code}, {unicodedata.numeric(character, -1.0)}}}")
    parts = unicodedata.normalize("NFD", character)
    if category in ("Lu", "Ll") and len(parts) > 1:
        accented.append(f"{{{code}, {ord(parts[0])}, {ord(parts[1])}}}")

Path(sys.argv[1]).write_text(
    f"constexpr uint8_t kCategories[] = {{{','.join(categories)}}};\n"
    f"constexpr Numeric kNumerics[] = {{{','.join(numbers)}}};\n"
    f"constexpr Accented kAccented[] = {{{','.join(accented)}}};\n"
)
