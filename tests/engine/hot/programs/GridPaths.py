WIDTH, HEIGHT = 40, 14
costs, seed = {}, 11
for y in range(HEIGHT):
    for x in range(WIDTH):
        seed = seed * 48271 % 2147483647
        costs[x, y] = seed % 5


def neighbours(x, y):
    return [cell for cell in [(x + 1, y), (x, y + 1), (x - 1, y), (x, y - 1)] if costs.get(cell)]


def search(estimate):
    best, came_from, due, visited = {start: 0}, {}, {start}, 1
    while (cell := min(due, key=lambda c: (best[c] + estimate(*c), c))) != goal:
        due.remove(cell)
        visited += 1
        for other in neighbours(*cell):
            if best[cell] + costs[other] < best.get(other, 9999):
                best[other], came_from[other] = best[cell] + costs[other], cell
                due.add(other)
    path = [goal]
    while path[-1] in came_from:
        path.append(came_from[path[-1]])
    print(f"cost {best[goal]} in {len(path) - 1} steps, {visited} visited")
    return path


start = WIDTH // 2, HEIGHT // 2
seen = [start]
for goal in seen:
    seen += [cell for cell in neighbours(*goal) if cell not in seen]
print(f"{len(seen)} cells in reach, the farthest at {goal[0]},{goal[1]}")
search(lambda x, y: 0)
path = search(lambda x, y: abs(x - goal[0]) + abs(y - goal[1]))
for y in range(HEIGHT):
    print("".join("*" if (x, y) in path else "." if costs[x, y] else "#" for x in range(WIDTH)))
