import pathlib
import re

source = pathlib.Path(__file__).with_suffix(".cs").read_text(encoding="utf-8")
written, texts = (table.split("\n") for table in re.findall(r'@"\n(.*?)\n";', source, re.S))
seed = 1


def draw(count):
    global seed
    seed = (seed * 1664525 + 1013904223) % 2**32
    return (seed >> 16) % count


def pick(*choices):
    return choices[draw(len(choices))]


def invent(depth):
    if depth == 0 or draw(3) == 0:
        atom = pick("a", "b", "c", ".", "[ab]", "[^a]")
    else:
        atom = pick("(", "(?:", "(?>") + invent(depth - 1) + pick("", "|") + invent(depth - 1) + ")"
    return (atom + pick("", "", "+", "+?", "{2}", "{1,2}", "{1,3}?") +
            pick("", "", "", "a*", "b?", ".*?c", "(?:ab)*", "(?:bc)??", "(?=a)", "(?!b)", "(?<=b)", "(?<!ca)", "$"))


def show(pattern, texts):
    print(pattern)
    for text in texts:
        print(" ".join(",".join(f"{start}+{end - start}" if start >= 0 else "-" for start, end in match.regs)
                       for match in re.finditer(pattern, text)))


for pattern in written:
    show(pattern, [text.replace("~", "\n") for text in texts])
for _ in range(200):
    show(invent(2), ["abcabbcaacb", "aabbccabab", "cbacbbbaac"])
