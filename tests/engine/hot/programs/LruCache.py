def collatz(n):
    global hits, misses
    if n in cache:
        hits += 1
        cache[n] = cache.pop(n)
        return cache[n]
    misses += 1
    cache[n] = steps = 0 if n == 1 else 1 + collatz(3 * n + 1 if n % 2 else n // 2)
    if len(cache) > capacity:
        del cache[next(iter(cache))]
    return steps


for capacity in 4, 64, 1024:
    cache, hits, misses = {}, 0, 0
    longest = max(map(collatz, range(1, 301)))
    print(f"{capacity}: longest {longest}, {hits} hits, {misses} misses")
    print(*[f"[{key}, {value}]" for key, value in reversed(cache.items())][:4])
