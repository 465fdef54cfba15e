"""C#'s values and arithmetic.

A variable is a cell, a list of one value; a struct or an object is a dict of cells, an array a list of them.
"""
import math
import struct

BITS = {'sbyte': 8, 'byte': 8, 'short': 16, 'ushort': 16, 'int': 32, 'uint': 32, 'long': 64, 'ulong': 64}
REALS = ['float', 'double']
NUMBERS = [*BITS, *REALS]

fields = {}  # By the name of a struct or of the class `Node`: the types of its fields, by their names.
statics = {}


class Thrown(Exception): pass
class Jump(Exception): pass


def is_struct(t): return t in fields and t != 'Node'
def fail(error): raise Thrown(error)
def present(x): return fail('NullReference') if x is None else x
def copy(t, x): return {f: [copy(u, x[f][0])] for f, u in fields[t].items()} if is_struct(t) else x
def blank(t): return {f: [zero(u)] for f, u in fields[t].items()}
def zero(t): return blank(t) if is_struct(t) else fit(t, 0) if t in NUMBERS else None


def store(t, cell, x):
    if not is_struct(t):
        cell[0] = x
        return x
    for f, u in fields[t].items(): store(u, cell[0][f], x[f][0])
    return x


def fit(t, x, is_checked=False):
    if t == 'double': return float(x)
    if t == 'float':
        try: return struct.unpack('f', struct.pack('f', x))[0]
        except OverflowError: return math.copysign(math.inf, x)
    if not math.isfinite(x): fail('Overflow')
    lowest = 0 if t[0] in 'ub' else -1 << BITS[t] - 1
    wrapped = (int(x) - lowest) % (1 << BITS[t]) + lowest
    return fail('Overflow') if is_checked and wrapped != int(x) else wrapped


def calculate(t, op, a, b, is_checked=False):
    if op in '+-*': return fit(t, a + b if op == '+' else a - b if op == '-' else a * b, is_checked)
    if t in REALS:
        if op == '%': return math.fmod(a, b) if b and math.isfinite(a) else math.nan
        return fit(t, a / b if b else a * math.copysign(math.inf, b))
    if op in '/%':
        if not b: fail('DivideByZero')
        quotient = fit(t, abs(a) // abs(b) * (1 if (a < 0) == (b < 0) else -1), True)
        return quotient if op == '/' else a - quotient * b
    if op in ('<<', '>>'): return fit(t, a << b % BITS[t] if op == '<<' else a >> b % BITS[t])
    return a & b if op == '&' else a | b if op == '|' else a ^ b


def log(x):
    if isinstance(x, float): x = 1 if x != x else struct.unpack('q', struct.pack('d', x))[0]
    statics['hash'][0] = fit('ulong', statics['hash'][0] * 1000003 + x)
