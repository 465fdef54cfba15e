from math import floor, log, pi, sin, sqrt

for line, answer in [
    ("1 + 2 * 3", 1 + 2 * 3),
    ("2^3^2", 2**3**2),
    ("-2^2", -(2**2)),
    ("r = 2.5", 2.5),
    ("PI * R^2", pi * 2.5**2),
    ("ans / 1e9", pi * 2.5**2 / 1e9),
    ("0.1 + 0.2", 0.1 + 0.2),
    ("0xFF % 16", 0xFF % 16),
    ("2^64", 2**64),
    ("SQRT(2)", sqrt(2)),
    ("round 2.5 + floor(-0.5)", round(2.5) + floor(-0.5)),
    ("ln(10) * sin(1)", log(10) * sin(1)),
    ("(1 + 2", "expected ) at column 7"),
    ("1.2.3", "bad number at column 1"),
    ("4 * oops", "unexpected 'oops' at column 5"),
    ("1 2", "expected end at column 3"),
]:
    print(line.ljust(26, ".") + (answer if isinstance(answer, str) else f"{answer:.15G}"))
