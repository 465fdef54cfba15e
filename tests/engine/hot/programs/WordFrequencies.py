import re
from collections import Counter
from pathlib import Path
from string import ascii_lowercase

text = re.search(r'@"(.*?)"', Path(__file__).with_suffix(".cs").read_text(), re.S)[1]
words = re.findall("[a-z]+", text.lower())
counts = Counter(words)
print(f"{len(words)} words, {len(counts)} different, {sum(map(len, words)) / len(words):.2f} letters each")
for rank, (word, count) in enumerate(sorted(counts.items(), key=lambda p: (-p[1], p[0]))[:6], 1):
    print(f"{rank}. {word:<5} {'#' * count}")
groups = {}
for word in counts:
    groups.setdefault("".join(sorted(word)), []).append(word)
print(*("/".join(groups[key]) for key in sorted(groups, key=lambda k: (-len(k), k)) if len(groups[key]) > 1))
for length in sorted(set(map(len, words))):
    alike = {word for word in words if len(word) == length}
    print(f"{length}: {len(alike)} from {min(alike)} to {max(alike)}")
print("after 'the':", ", ".join(dict.fromkeys(b for a, b in zip(words, words[1:]) if a == "the")))
print("unused:", "".join(c for c in ascii_lowercase if c not in "".join(words)))
