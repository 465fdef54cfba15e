ROWS = [range(4 * line, 4 * line + 4) for line in range(4)]
COLUMNS = [range(line, 16, 4) for line in range(4)]
LINES = dict(Left=ROWS, Right=[r[::-1] for r in ROWS], Up=COLUMNS, Down=[c[::-1] for c in COLUMNS])


def options(grid):
    for name, lines in LINES.items():
        after, points = [0] * 16, 0
        for line in lines:
            tiles = [grid[cell] for cell in line if grid[cell]]
            for cell in line:
                after[cell] = tiles.pop(0) if tiles else 0
                if tiles and tiles[0] == after[cell]:
                    after[cell] += tiles.pop(0)
                    points += after[cell]
        if after != grid:
            yield name, after, points


def free(grid):
    return [cell for cell in range(16) if not grid[cell]]


def order(grid):
    return sum((16 - cell) * tile or 300 for cell, tile in enumerate(grid))


def farsighted(option):
    grids = [option[1][:cell] + [2] + option[1][cell + 1 :] for cell in free(option[1])[:2]]
    return sum(max((order(after) for _, after, _ in options(grid)), default=0) for grid in grids) / len(grids)


def roll(sides):
    global dice
    dice = (dice * 6364136223846793005 + 1442695040888963407) % 2**64
    return (dice >> 33) % sides


def spawn(grid):
    cell = free(grid)[roll(len(free(grid)))]
    grid[cell] = 2 if roll(10) else 4
    return grid


for title, rate in dict(Stubborn=lambda _: 0, Greedy=lambda option: option[2], Farsighted=farsighted).items():
    dice, score, moves = 2048, 0, []
    grid = spawn(spawn([0] * 16))
    while len(moves) < 250 and any(options(grid)):
        name, grid, points = max(options(grid), key=rate)
        moves.append(name)
        score += points
        spawn(grid)
    print(f"{title}: {score:,} in {len(moves)} moves ({', '.join(f'{name} {moves.count(name)}' for name in LINES)})")
    for row in ROWS:
        print("".join(f"{grid[cell] or '':>5}" for cell in row))
