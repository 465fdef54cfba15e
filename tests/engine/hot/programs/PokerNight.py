from collections import Counter

NAMES = "HighCard Pair TwoPair Trips Straight Flush FullHouse Quads StraightFlush".split()
SHAPES = {(4, 1): 7, (3, 2): 6, (3, 1, 1): 3, (2, 2, 1): 2, (2, 1, 1, 1): 1}


def worth(hand):
    groups = Counter(rank for rank, _ in hand[1])
    counts, ranks = zip(*sorted(((count, rank) for rank, count in groups.items()), reverse=True))
    flush, straight = len({suit for _, suit in hand[1]}) == 1, ranks[0] - ranks[-1] == 4
    return SHAPES.get(counts, 8 if flush and straight else 5 if flush else 4 if straight else 0), ranks


players = ["Ann", "Bob", "Cy", "Dee"]
deck = [(rank, suit) for suit in "cdhs" for rank in range(13)]
wins, seen, winners, seed = dict.fromkeys(players, 0), Counter(), [], 2024
for _ in range(200):
    for i in range(51, 0, -1):
        seed = seed * 48271 % 2147483647
        j = seed % (i + 1)
        deck[i], deck[j] = deck[j], deck[i]
    hands = [(player, deck[i * 5 : i * 5 + 5]) for i, player in enumerate(players)]
    seen.update(worth(hand)[0] for hand in hands)
    winners.append(max(hands, key=worth))
    wins[winners[-1][0]] += 1
for category in sorted(seen):
    print(f"{NAMES[category]:<10}{seen[category]:4}")
print(", ".join(f"{player} {count}" for player, count in sorted(wins.items(), key=lambda p: -p[1])))
player, cards = max(winners, key=worth)
print(f"best: {player} with", *("23456789TJQKA"[rank] + suit for rank, suit in cards))
