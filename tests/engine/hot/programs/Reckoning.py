import ctypes
import itertools
import math
import struct

OVERFLOW, BY_ZERO = -77, -88


def u(value, bits=32):
    return value % 2**bits


def s(value, bits=32):
    return u(value + 2**(bits - 1), bits) - 2**(bits - 1)


def checked(value, kind=s, bits=32):
    return value if kind(value, bits) == value else OVERFLOW


def divide(a, b, bits=65):
    """Quotient and remainder, rounded towards zero."""
    if b == 0:
        return BY_ZERO, BY_ZERO
    quotient = abs(a) // abs(b) * (1 if (a < 0) == (b < 0) else -1)
    return (quotient, a - quotient * b) if s(quotient, bits) == quotient else (OVERFLOW, OVERFLOW)


def integers(a, b):
    a, b = s(a), s(b)
    items = [a, b]
    yield from map(s, (a + b, a - b, 5 - a, a * b + 3, b - a * 9, a * b - a, a ^ a << 13, a >> b % 32, a << b % 32))
    yield from (u(a) >> b % 32, a >> 8 & 255, s(-a | ~b))
    yield from (a < b, u(a) <= u(b), 3 if items[a & 1] >= 7 else 4, 5 if s(a - b) > 0 else 6)
    items[b & 1] *= a
    yield s(a - b * 3 - items[0] + items[1])
    yield from (*divide(a, b, 32), *divide(u(a), u(b)), checked(a + b), checked(a * b), checked(u(a) - u(b), u))


def longs(a, b):
    c, d = u(a, 64), u(b, 64)
    yield from (a + b, a * b, a >> b % 64, a << b % 64, c >> b % 64, b + s(a), a > b, c < d)
    yield from (*divide(a, b, 64), divide(c, d)[0], checked(a - b, s, 64), checked(a * b, s, 64), checked(c + d, u, 64))


def by_constants(wide):
    a, b = s(wide), u(wide)
    yield from (*divide(a, 2), *divide(a, 7), divide(a, 1024)[0], divide(a, 2**31 - 1)[0], divide(a, -7)[1])
    yield from (b // 2, b // 7, b % 10, b // (2**32 - 1))
    yield from (divide(wide, 2)[0], divide(wide, 7)[0], divide(wide, 1000000007)[1], divide(wide, 2**32)[0])
    yield divide(wide, 2**63 - 1)[0]


def conversions(a):
    yield from (s(a, 8), u(a, 8), s(a, 16), u(a, 16), float(a), float(u(a)), float(u(a, 64)))
    yield from (checked(a, s, 8), checked(a, u), checked(a, u, 64))


def single(value):
    return ctypes.c_float(value).value


def reals(a, b):
    yield from (a * b - a, a * a + b * b, (a - b) * 3, b + a * 0.25, single(single(a) * single(b)))
    yield from (a < b, a >= b, a == b, a != b, 4 if a <= b else 3, 5 if a > b else 6)


def truncations(a):
    whole = int(a) if math.isfinite(a) else 2**99
    narrow, wide = (whole if s(whole, bits) == whole else -2**(bits - 1) for bits in (32, 64))
    yield from (narrow, wide, u(wide), checked(whole, u, 8), checked(whole, s, 8), checked(whole), checked(whole, s, 64))


def show(title, calculate, *operands):
    total = 0
    for arguments in itertools.product(*operands):
        for value in calculate(*arguments):
            if isinstance(value, float):
                value = -1 if math.isnan(value) else struct.unpack("q", struct.pack("d", value))[0]
            total = u((total ^ u(value, 64)) * 1099511628211 + 1, 64)
    print(title, total)


WHOLES = [0, 1, -1, 2, 7, -7, 33, 127, -129, 255, 65536, 1000000006, 2**31 - 1, -2**31, 2**32 - 1,
          123456789012345, -123456789012345, 2**63 - 1, -2**63]
REALS = [0.0, -0.5, 0.1, 2.5, -128.9, 255.9, 256.0, 2147483647.5, -2147483648.5, 2.0**32, 2.0**63, -1e30,
         math.inf, math.nan]

show("int", integers, WHOLES, WHOLES)
show("long", longs, WHOLES, WHOLES)
show("constants", by_constants, WHOLES)
show("conversions", conversions, WHOLES)
show("reals", reals, REALS, REALS)
show("truncations", truncations, REALS)
