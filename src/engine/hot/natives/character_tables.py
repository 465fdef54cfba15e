"""Writes what characters.cpp needs of the Unicode database, for the 16-bit characters: character_tables.py OUTPUT"""

import sys
import unicodedata
from pathlib import Path

# In the order of `UnicodeCategory`.
CATEGORIES = "Lu Ll Lt Lm Lo Mn Mc Me Nd Nl No Zs Zl Zp Cc Cf Cs Co Pc Pd Ps Pe Pi Pf Po Sm Sc Sk So Cn".split()

categories, classes, numbers, pool, pairs = [], [], [], [], []
decompositions = {"NFD": [], "NFKD": []}
for code in range(0x10000):
    character = chr(code)
    category = unicodedata.category(character)
    categories.append(str(CATEGORIES.index(category)))
    if category[0] == "N":
        numbers.append(f"{{{code}, {unicodedata.numeric(character, -1.0)}}}")
    classes.append(str(unicodedata.combining(character)))
    for form, rows in decompositions.items():
        if (parts := unicodedata.normalize(form, character)) != character:
            units = memoryview(parts.encode("utf-16-le")).cast("H")
            rows.append(f"{{{code}, {len(units)}, {len(pool)}}}")
            pool += map(str, units)
    canonical = unicodedata.decomposition(character).split()
    if 0xAC00 <= code <= 0xD7A3:  # Korean syllables are composed by rule
        letters = unicodedata.normalize("NFD", character)
        pairs.append((ord(unicodedata.normalize("NFC", letters[:-1])) << 16 | ord(letters[-1]), code))
    elif len(canonical) == 2 and canonical[0][0] != "<" and unicodedata.is_normalized("NFC", character):
        pairs.append((int(canonical[0], 16) << 16 | int(canonical[1], 16), code))

TABLES = [
    ("uint8_t kCategories", categories),
    ("uint8_t kCombiningClasses", classes),
    ("Numeric kNumerics", numbers),
    ("char16_t kParts", pool),
    ("Decomposition kCanonical", decompositions["NFD"]),
    ("Decomposition kCompatible", decompositions["NFKD"]),
    ("Composition kCompositions", [f"{{{pair}u, {code}}}" for pair, code in sorted(pairs)]),
]
Path(sys.argv[1]).write_text("".join(f"constexpr {name}[] = {{{','.join(rows)}}};\n" for name, rows in TABLES))
