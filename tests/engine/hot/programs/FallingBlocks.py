from collections import Counter

WIDTH, HEIGHT = 8, 14
PICTURES = dict(I="####", O="##/##", T="###/.#.", S="##./.##", Z=".##/##.", J="###/#..", L="###/..#")


def shapes(seed=2463534242):
    while True:
        keys = {}
        for shape in PICTURES:
            seed ^= seed << 13 & 0xFFFFFFFF
            seed ^= seed >> 17
            seed ^= seed << 5 & 0xFFFFFFFF
            keys[shape] = seed % 100
        yield from sorted(keys, key=keys.get)


def turns(shape):
    block = {(x, y) for y, row in enumerate(PICTURES[shape].split("/")) for x, c in enumerate(row) if c == "#"}
    for _ in range(4):
        yield block
        right = max(x for x, _ in block)
        block = {(y, right - x) for x, y in block}


def heights(well):
    return [max((y + 1 for y, row in enumerate(well) if row[x] != " "), default=0) for x in range(WIDTH)]


def drops(well, shape):
    tops = heights(well)
    for block in turns(shape):
        for left in range(WIDTH - max(x for x, _ in block)):
            bottom = max(tops[left + x] - y for x, y in block)
            if all(bottom + y < HEIGHT for _, y in block):
                after = [list(row) for row in well]
                for x, y in block:
                    after[bottom + y][left + x] = shape
                kept = ["".join(row) for row in after if " " in row]
                yield kept + [" " * WIDTH] * (HEIGHT - len(kept)), HEIGHT - len(kept)


def rate(drop):
    tops = heights(drop[0])
    holes = sum(tops) - sum(c != " " for row in drop[0] for c in row)
    return 0.76 * drop[1] - 0.51 * sum(tops) - 0.36 * holes - 0.18 * sum(abs(a - b) for a, b in zip(tops, tops[1:]))


well, score, rows, sweeps = [" " * WIDTH] * HEIGHT, 0, 0, Counter()
for piece, shape in zip(range(1, 91), shapes()):
    well, swept = max(drops(well, shape), key=rate)
    score += [0, 40, 100, 300, 1200][swept] * (1 + rows // 10)
    rows += swept
    sweeps[swept] += 1
    if piece % 30 == 0:
        print(f"piece {piece:03}, rows {rows}, score {score:,}")
        for row in reversed(well[: max(heights(well))]):
            print(f"|{row}|")
        print("+" + "-" * WIDTH + "+")
print(*(f"[{size}, {count}]" for size, count in sorted(sweeps.items()) if size))
