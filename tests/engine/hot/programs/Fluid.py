WIDTH, HEIGHT = 5, 7
SIDEWAYS = [(1, 0), (-1, 0), (0, 1), (0, -1)]
taken, highest = set(), {}

for i in range(60):
    x, y, z, age = i * i % WIDTH, HEIGHT - 1, i // 3 % 2 + 1, i
    while y > 0:
        ways = [(0, 0)] + [SIDEWAYS[(turn + age) % 4] for turn in range(1, 5)]
        places = [(x + dx, y - 1, z + dz) for dx, dz in ways if 0 <= x + dx < WIDTH and 0 <= z + dz < WIDTH]
        free = [place for place in places if place not in taken]
        if not free:
            break
        (x, y, z), age = free[0], age + 1
    taken.add((x, y, z))
    if y >= highest.get((x, z), (0, ""))[0]:
        highest[x, z] = y, f"d{i} {y} {age}"

for x in range(WIDTH):
    print("".join("[" + highest.get((x, z), (0, ""))[1] + "]" for z in range(WIDTH)))
