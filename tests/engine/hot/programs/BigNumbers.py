import math


def arctangent(inverse, unit):
    return sum((-1)**k * (unit // inverse**(2 * k + 1) // (2 * k + 1)) for k in range(250))


def quotient(a, b):
    return abs(a) // abs(b) * (1 if (a < 0) == (b < 0) else -1)


def remainder(a, b):
    return a - quotient(a, b) * b


print(str(16 * arctangent(5, 10**320) - 4 * arctangent(239, 10**320))[:300])
print(math.factorial(1000))
sizes = [0, 1, 3037000500, 2**63 - 1, 2**63, 2**64 - 1, 2**64, 2**128 - 1, 2**191 + 1, 10**38, 2**2240 - 1, 7**2500]
numbers = sizes + [-size for size in sizes[1:]]
for a in numbers:
    data = a.to_bytes(max(a, ~a).bit_length() // 8 + 1, "little", signed=True)
    print(f"{a:,}", a << 67, a >> 1, a >> 64, ~a, data.hex("-").upper())
    for b in filter(None, numbers):
        results = [a + b, a - b, a * b, quotient(a, b), remainder(a, b), a & b, a | b, a ^ b, (a > b) - (a < b),
                   pow(abs(a), 11, abs(b))]
        print(*(remainder(result, 10**18 + 3) for result in results))
print(math.gcd(6**200, 10**90))
