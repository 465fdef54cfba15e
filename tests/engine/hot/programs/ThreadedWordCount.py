from collections import Counter

WORDS = ["ash", "birch", "cedar", "elm", "fir", "oak", "pine"]
counts = Counter(WORDS[(seed * line + i * i) % 7] for seed in (1, 2, 3) for line in range(100) for i in range(5))
print("all split")
for word in sorted(counts):
    print(word, counts[word])
