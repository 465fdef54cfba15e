"""Prints a random C# program that checks itself: random_program.py SEED [TESTS]

Every piece of it is made as a `Code`, its text beside a Python function that does the same. Each test leaves a hash of
all that it did, and the program names those whose hash isn't the one found here.
"""
import operator
import random
import sys
from collections import namedtuple
from dataclasses import dataclass, field, replace
from itertools import count

from values import (BITS, NUMBERS, REALS, Jump, Thrown, blank, calculate, copy, fail, fields, fit, is_struct, log,
                    present, statics, store, zero)

Code = namedtuple('Code', 'text run')
Variable = namedtuple('Variable', 'name type is_writable is_capturable', defaults=(True, True))
Method = namedtuple('Method', 'name owner result parameters body')

ERRORS = ['Overflow', 'DivideByZero', 'IndexOutOfRange', 'NullReference', 'InvalidOperation']
RELATIONS = {'==': operator.eq, '!=': operator.ne, '<': operator.lt, '<=': operator.le,
             '>': operator.gt, '>=': operator.ge}
PRELUDE = '''using System; using System.Collections.Generic; using static Program;
interface IPoked { void Nudge(int by); }
static partial class Program {
  static ulong hash;
  public static void Log(long x) { hash = hash * 1000003 + (ulong)x; }
  public static void Log(double x) { Log(x != x ? 1 : BitConverter.DoubleToInt64Bits(x)); }
  public static T Same<T>(T x) => x;
  public static T Fail<T>() => throw new InvalidOperationException();
  public static void Set<T>(out T to, T x) { to = x; }
  public static void Swap<T>(ref T a, ref T b) { T t = a; a = b; b = t; }
  public static void Poke<T>(ref T x, int by) where T : IPoked { x.Nudge(by); }
  public static T Poked<T>(IPoked box, int by) { box.Nudge(by); return (T)box; }
  static void Check(Action test, ulong expected) {
    hash = 0;
    Reset();
    try { test(); } catch (Exception e) { Log(e.GetType().Name.Length); }
    LogStatics();
    if (hash != expected) Console.WriteLine(test.Method.Name + " differs");
  }
}'''

pick, serial = random.choice, count()
methods, members, favourites = [], {}, {}


def chance(p): return random.random() < p
def fresh(prefix): return f'{prefix}{next(serial)}'


@dataclass
class Scope:
    variables: list
    callable: list
    jumps: list = field(default_factory=list)  # The text of a statement, and the label that it jumps to.
    result: str = None  # What `return` takes; none where it is forbidden.
    may_yield: bool = False
    has_handlers: bool = False

    def adding(self, *variables): return replace(self, variables=self.variables + list(variables))


# Places. `run` evaluates their parts, and gives a function that checks them and finds the cell: an assignment works
# out its value in between.

def found(cell): return lambda: cell
def cell_of(place): return lambda env: place.run(env)()
def named(name): return Code(name, lambda env: found(env[name] if name in env else statics[name]))


def field_of(place, name):
    return Code(f'{place.text}.{name}', lambda env: found(place.run(env)()[0][name]))


def place(s, t, depth):
    own = [v.name for v in s.variables if v.type == t and v.is_writable]
    if own and chance(.5): return named(pick(own))
    if t in favourites and chance(.6): return pick(favourites[t])
    outer = [(u, f) for u in fields for f in fields[u] if fields[u][f] == t and is_struct(u)]
    if outer and chance(.4):
        u, f = pick(outer)
        return field_of(place(s, u, depth), f)
    if depth < 0 or chance(.25): return named('the' + t)
    if chance(.5):
        node = value(s, 'Node', depth - 1)
        return Code(f'{node.text}.my{t}', lambda env: (lambda o: lambda: present(o)['my' + t])(node.run(env)))
    return (element if chance(.8) else grid_element)(s, t, depth)


def element(s, t, depth):
    array = pick([v.name for v in s.variables if v.type == t + '[]'] + [f'all{t}', f'more{t}'])
    index, mask = value(s, 'int', depth - 1), 7 if chance(.01) else 3

    def run(env):
        cells, i = named(array).run(env)()[0], index.run(env) & mask
        def find(): return cells[i] if i < len(cells) else fail('IndexOutOfRange')
        return found(find()) if is_struct(t) else find  # The compiler stores structs through their address.
    return Code(f'{array}[{index.text} & {mask}]', run)


def grid_element(s, t, depth):
    row, column = value(s, 'int', depth - 1), value(s, 'int', depth - 1)
    return Code(f'grid{t}[{row.text} & 1, {column.text} & 1]',
                lambda env: found(statics['grid' + t][0][(row.run(env) & 1) * 2 + (column.run(env) & 1)]))


# Expressions. None is a constant to the compiler but `literal`, so what is folded is folded by the interpreter.

def literal(t):
    if t in REALS:
        x = fit(t, pick([1, 2, -1, .5, 4, .1, 1e10, random.randint(-400, 400) / 8 or 3]))
        return Code(f'({x!r}{t[0]})', lambda env: x)
    edge = 1 << random.randrange(BITS[t])
    x = fit(t, pick([1, 2, 3, -1, 7, 10, edge, edge - 1, -edge, random.getrandbits(64), random.randint(-99, 99)])) or 5
    return Code(f'(({t})({x}))', lambda env: x)


def operand(s, t, depth): return literal(t) if chance(.35) else value(s, t, depth)
def promoted(t): return 'int' if BITS.get(t, 32) < 32 else t
def read(t, p): return Code(p.text, lambda env: copy(t, p.run(env)()[0]))


def checking(is_checked, text):
    return f'checked({text})' if is_checked else f'unchecked({text})'


def constant(s, t, depth):
    if t not in NUMBERS or chance(.05): return Code(f'Same(default({t}))', lambda env: zero(t))
    x = literal(t)
    return Code(f'Same({x.text})', x.run)


def operation(s, t, depth):
    """An operator, its right operand, and whether it is checked."""
    op = pick([*'++--**/%'] + ([] if t in REALS else ['&', '|', '^', '<<', '>>']))
    is_divisor = op in '/%' and t in BITS and chance(.8)
    b = literal(t) if is_divisor else operand(s, 'int' if op in ('<<', '>>') else t, depth - 1)
    return op, b, chance(.04)


def binary(s, t, depth):
    (op, b, is_checked), a = operation(s, t, depth), value(s, t, depth - 1)
    if op in '+-*' and chance(.2): a, b = b, a
    return Code(checking(is_checked, f'({t})({a.text} {op} {b.text})'),
                lambda env: fit(t, calculate(promoted(t), op, a.run(env), b.run(env), is_checked), is_checked))


def unary(s, t, depth):
    a, op = value(s, t, depth - 1), '~' if t == 'ulong' or t in BITS and chance(.5) else '-'
    return Code(f'unchecked(({t})({op} {a.text}))', lambda env: fit(t, ~a.run(env) if op == '~' else -a.run(env)))


def conversion(s, t, depth):
    source = pick(kinds if chance(.7) else NUMBERS)
    if source not in NUMBERS or source in REALS and t in BITS and chance(.8): source = 'int'
    a, is_checked = value(s, source, depth - 1), source in REALS or chance(.03)
    by = 'double' if t == 'float' and BITS.get(source) == 64 else source
    return Code(checking(is_checked, f'({t})({by}){a.text}'), lambda env: fit(t, fit(by, a.run(env)), is_checked))


def assignment(s, t, depth):
    p, x = place(s, t, depth - 1), value(s, t, depth - 1)
    return Code(f'({p.text} = {x.text})', lambda env: (lambda find, v: store(t, find(), v))(p.run(env), x.run(env)))


def compound(s, t, depth):
    p, (op, b, _) = place(s, t, depth - 1), operation(s, t, depth)
    is_postfix = chance(.25)
    if is_postfix: op, b = pick('+-'), Code('', lambda env: 1)

    def run(env):
        cell = p.run(env)()
        old = cell[0]
        cell[0] = fit(t, calculate(promoted(t), op, old, b.run(env)))
        return old if is_postfix else cell[0]
    return Code(checking(False, f'{p.text}{op}{op}' if is_postfix else f'{p.text} {op}= {b.text}'), run)


def conditional(s, t, depth):
    test, a, b = condition(s, depth - 1), value(s, t, depth - 1), value(s, t, depth - 1)
    if chance(.04): b = Code(f'Fail<{t}>()', lambda env: fail('InvalidOperation'))
    return Code(f'({test.text} ? {a.text} : {b.text})', lambda env: a.run(env) if test.run(env) else b.run(env))


def wrapped(s, t, depth):
    a = value(s, t, depth - 1)
    return Code(pick(['Same({1})', '(({0})(object){1})', '(({0})Same<object>({1}))', 'Same<{0}?>({1}).Value',
                      'new List<{0}> {{ {1} }}[0]']).format(t, a.text), a.run)


def nullable(s, t, depth):
    test, a, b = condition(s, depth - 1), value(s, t, depth - 1), value(s, t, depth - 1)
    maybe = pick(['({1} ? ({0}?){2} : null)', '(({1} ? (object){2} : null) as {0}?)']).format(t, test.text, a.text)
    return Code(f'({maybe} ?? {b.text})', lambda env: a.run(env) if test.run(env) else b.run(env))


def construction(s, t, depth):
    parts = {f: value(s, u, depth - 2) for f, u in fields[t].items()}
    return Code(f'Same(new {t}({", ".join(p.text for p in parts.values())}))',
                lambda env: {f: [p.run(env)] for f, p in parts.items()})


def invocation(s, method, depth):
    """Its `run` gives the variables that the method starts with."""
    def passed(name, t, is_ref):
        if is_ref: return (lambda p: (name, 'ref ' + p.text, cell_of(p)))(place(s, t, depth - 1))
        return (lambda x: (name, x.text, lambda env: [x.run(env)]))(value(s, t, depth - 1))
    this = [passed('this', method.owner, is_struct(method.owner))] if method.owner != 'Program' else []
    arguments = [passed(*parameter) for parameter in method.parameters]

    def run(env):
        inner = {name: evaluate(env) for name, _, evaluate in this + arguments}
        if this: present(inner['this'][0])
        return inner
    target = this[0][1].removeprefix('ref ') if this else 'Program'
    return Code(f'{target}.{method.name}({", ".join(text for _, text, _ in arguments)})', run)


def call(s, t, depth):
    method = pick([m for m in s.callable if m.result == t] or [None])
    if not method: return value(s, t, depth - 1)
    start = invocation(s, method, depth)
    return Code(start.text, lambda env: method.body.run(start.run(env)))


def value(s, t, depth):
    fixed = [v.name for v in s.variables if v.type == t and not v.is_writable]
    if depth <= 0 or chance(.2):
        if fixed and chance(.4): return read(t, named(pick(fixed)))
        return constant(s, t, 0) if chance(.005 if t == 'Node' else .12) else read(t, place(s, t, depth))
    ways = [call, call, conditional, assignment]
    if t != 'Node': ways += [pick([wrapped, nullable, call])]
    if is_struct(t): ways += [construction]
    if t in NUMBERS: ways += [binary] * 7 + [unary, conversion, conversion, compound]
    return pick(ways)(s, t, depth)


def condition(s, depth):
    if depth > 0 and chance(.3):
        a, b = condition(s, depth - 1), condition(s, depth - 1)
        return pick([Code(f'({a.text} && {b.text})', lambda env: a.run(env) and b.run(env)),
                     Code(f'({a.text} || {b.text})', lambda env: a.run(env) or b.run(env)),
                     Code(f'({a.text} ^ {b.text})', lambda env: a.run(env) ^ b.run(env)),
                     Code(f'(!{a.text})', lambda env: not a.run(env)), Code(f'Same({a.text})', a.run)])
    if chance(.1):
        a, b = value(s, 'Node', depth), value(s, 'Node', depth) if chance(.5) else Code('null', lambda env: None)
        return Code(f'({a.text} != {b.text})', lambda env: a.run(env) is not b.run(env))
    t, relation = pick([t for t in kinds if t in NUMBERS]), pick([*RELATIONS])
    a, b = value(s, t, depth), operand(s, t, depth - 1)
    # Without the sign the compiler takes some comparisons for type arguments.
    return Code(f'({a.text} {relation} +{b.text})', lambda env: RELATIONS[relation](a.run(env), b.run(env)))


# Statements

def sequence(codes, form='{}'):
    def run(env):
        for code in codes: code.run(env)
    return Code(form.format('\n'.join(code.text for code in codes)), run)


def until(label, code, env):
    """Runs the code, and gives the jump to the label where that ended it."""
    try: code.run(env)
    except Jump as jump:
        if jump.args[0] != label: raise
        return jump


def logging(t, p):
    if t in NUMBERS:
        return Code(f'Log({"(long)" * (t in BITS)}{p.text});', lambda env: log(p.run(env)()[0]))
    return sequence([logging(u, field_of(p, f)) for f, u in fields[t].items()] if is_struct(t) else [])


def declaration(s, depth):
    t, name = pick(kinds), fresh('v')
    if chance(.1):
        array = named(pick(['all', 'more']) + t)
        return Variable(name, t + '[]'), Code(f'var {name} = {array.text};',
                                              lambda env: env.update({name: [array.run(env)()[0]]}))
    if chance(.3) and s.result:
        p = place(s, t, 1)
        return Variable(name, t, True, False), Code(f'ref {t} {name} = ref {p.text};',
                                                    lambda env: env.update({name: p.run(env)()}))
    x = value(s, t, depth)
    return Variable(name, t), Code(f'{t} {name} = {x.text};', lambda env: env.update({name: [x.run(env)]}))


def block(s, depth, length=None, last=None):
    codes, own = [], []
    for _ in range(random.randint(1, 3) if length is None else length):
        if chance(.25 if depth < 3 else .4):
            variable, code = declaration(s, random.randint(0, 2))
            s = s.adding(variable)
            own.append(variable)
        else: code = statement(s, depth)
        codes.append(code)
    codes += [logging(v.type, named(v.name)) for v in own if chance(.7)]
    return sequence(codes + ([last(s)] if last else []), '{{\n{}\n}}')


def effect(s, depth):
    t = pick(kinds)
    code = pick([assignment, compound] if t in NUMBERS else [assignment])(s, t, random.randint(1, 3))
    return Code(code.text.removeprefix('unchecked')[1:-1] + ';', code.run)


def generic(s, depth):
    t = pick(kinds)
    a, b, x, by = place(s, t, 1), place(s, t, 1), value(s, t, 1), value(s, 'int', 1)

    def swap(first, second):
        kept = copy(t, first[0])
        store(t, first, copy(t, second[0]))
        store(t, second, kept)

    def poke(whole, amount):
        whole['f0'][0] = fit(fields[t]['f0'], whole['f0'][0] + fit(fields[t]['f0'], amount))
        return whole
    ways = [Code(f'Swap(ref {a.text}, ref {b.text});', lambda env: swap(a.run(env)(), b.run(env)())),
            Code(f'Set(out {a.text}, {x.text});', lambda env: store(t, a.run(env)(), x.run(env))),
            Code(f'{{ var t = all{t}; all{t} = more{t}; more{t} = t; }}', lambda env: statics.update(
                {'all' + t: statics['more' + t], 'more' + t: statics['all' + t]}))]
    if is_struct(t): ways += [
        Code(f'Poke(ref {a.text}, {by.text});', lambda env: poke(a.run(env)()[0], by.run(env))),
        Code(f'Set(out {a.text}, Poked<{t}>({x.text}, {by.text}));',
             lambda env: store(t, a.run(env)(), poke(x.run(env), by.run(env))))]
    return pick(ways)


def returning(s):
    if s.result == 'void': return leaving('return;', 'return')
    x = value(s, s.result, 2)

    def run(env): raise Jump('return', x.run(env))
    return Code(f'return {x.text};', run)


def leaving(text, label):
    def run(env): raise Jump(label, None)
    return Code(text, run)


def departure(s, depth):
    ways = [leaving(*jump) for jump in s.jumps] + ([returning(s)] if s.result and chance(.3) else [])
    if s.has_handlers: ways += [Code('throw new InvalidOperationException();', lambda env: fail('InvalidOperation'))]
    if s.may_yield: ways += [(lambda x: Code(f'yield return {x.text};', lambda env: env['yield'](x.run(env))))(
        value(s, 'int', 1))] * 4
    if not ways: return effect(s, depth)
    test, way = condition(s, 1), pick(ways)
    return Code(f'if {test.text.join("()")} {way.text}', lambda env: test.run(env) and way.run(env))


def branch(s, depth):
    test, a, b = condition(s, 2), block(s, depth - 1), block(s, depth - 1, pick([0, None]))
    return Code(f'if ({test.text}) {a.text} else {b.text}', lambda env: (a if test.run(env) else b).run(env))


def breaking(s, **labels):
    return replace(s, jumps=[jump for jump in s.jumps if jump[0][:-1].title() not in labels] +
                   [(word.lower() + ';', label) for word, label in labels.items()])


def loop(s, depth):
    i, turns, end, turn = fresh('i'), random.randint(1, 4), fresh('end'), fresh('turn')
    body = block(breaking(s.adding(Variable(i, 'int', False)), Break=end, Continue=turn), depth - 1)
    iterator = pick([m for m in s.callable if m.result == 'IEnumerable<int>'] or [None])

    def once(env, x):
        env[i] = [x]
        until(turn, body, env)
    if iterator and chance(.2):  # The iterator calls the loop's body, which comes to the same.
        start = invocation(s, iterator, 1)
        whole = Code('', lambda env: iterator.body.run({**start.run(env), 'yield': lambda x: once(env, x)}))
        return Code(f'foreach (int {i} in {start.text}) {body.text}', lambda env: until(end, whole, env))
    whole = Code('', lambda env: [once(env, x) for x in range(turns)])
    form = pick(['for (int {0} = 0; {0} < {1}; {0}++) {2}', '{{ int {0} = -1; while (++{0} != {1}) {2} }}',
                 '{{ int {0} = 0; do {2} while (++{0} < {1}); }}'])
    return Code(form.format(i, pick([turns, f'(allint.Length - {4 - turns})']), body.text),
                lambda env: until(end, whole, env))


def switch(s, depth):
    x, end = value(s, 'int', 1), fresh('end')
    cases = {key: block(breaking(s, Break=end), depth - 1, 1) for key in random.sample(range(6), 4) + [None]}
    text = ''.join(f'{"default" if key is None else f"case {key}"}: {case.text} break;\n'
                   for key, case in cases.items())
    return Code(f'switch ({x.text} & 7) {{\n{text}}}',
                lambda env: until(end, cases.get(x.run(env) & 7, cases[None]), env))


def labelled(s, depth):
    label = fresh('label')
    body = block(replace(s, jumps=s.jumps + [(f'goto {label};', label)]), depth - 1, 3)
    return Code(f'{{ {body.text} {label}:; }}', lambda env: until(label, body, env))


def catching(s, depth):
    s = replace(s, may_yield=False)
    body, handler = block(replace(s, has_handlers=True), depth - 1, 3), block(s, depth - 1)
    error, e, rethrows = pick(ERRORS + [''] * 5), fresh('e'), chance(.1)

    def run(env):
        try: body.run(env)
        except Thrown as thrown:
            if error not in ('', thrown.args[0]): raise
            handler.run(env)
            if rethrows: raise
    clause = pick([f'({error}Exception)', f'(Exception {e}) when ({e} is {error}Exception)'])
    return Code(f'try {body.text} catch {clause} {{ {handler.text} {"throw;" * rethrows} }}', run)


def finalizing(s, depth):
    body, handler = block(s, depth - 1), block(replace(s, jumps=[], result=None, may_yield=False), depth - 1)

    def run(env):
        try: body.run(env)
        finally: handler.run(env)
    return Code(f'try {body.text} finally {handler.text}', run)


def closure(s, depth):
    name = fresh('action')
    body = block(Scope([v for v in s.variables if v.is_capturable and chance(.4)], s.callable), depth - 1)
    return sequence([Code(f'Action {name} = () => {body.text};', lambda env: None), effect(s, 0),
                     Code(f'{name}();', body.run)], '{{ {} }}')


def statement(s, depth):
    if depth > 0 and chance(.45): return pick(structures)(s, depth)
    return pick([effect] * 5 + [generic, departure, departure])(s, depth)


# Declarations

def declare_method(depth, is_iterator=False):
    owner = 'Program' if is_iterator else pick(['Program', 'Program', *fields])
    name, result = fresh('M'), 'IEnumerable<int>' if is_iterator else pick(kinds)
    parameters = [(fresh('p'), pick(kinds), not is_iterator and chance(.4)) for _ in range(random.randint(0, 4))]
    variables = [Variable(p, t, True, not is_ref) for p, t, is_ref in parameters]
    if owner != 'Program': variables += [Variable('this', owner, owner != 'Node', False)]
    s = Scope(variables, list(methods), result=None if is_iterator else result, may_yield=is_iterator)
    last = (lambda s: Code('yield return 9;', lambda env: env['yield'](9))) if is_iterator else returning
    body = block(s, depth, 3 if depth else random.randint(0, 1), last)
    modifier = 'static' if owner == 'Program' else 'virtual' if owner == 'Node' and chance(.5) else ''
    signature = ', '.join(f'{"ref " * is_ref}{t} {p}' for p, t, is_ref in parameters)
    members[owner].append(f'public {modifier} {result} {name}({signature}) {body.text}')
    return Method(name, owner, result, parameters,
                  body if is_iterator else Code('', lambda env: until('return', body, env).args[1]))


def declare_types():
    for name in ['A', 'B', 'C']:
        inner = [t for t in kinds if t in NUMBERS or t in fields] + ['Node'] * chance(.3)
        types = [pick([*BITS] if chance(.5) else inner[:3])] + random.choices(inner, k=random.randint(0, 3))
        fields[name] = {f'f{i}': t for i, t in enumerate(types)}
        members[name] = [
            f'public {name}({", ".join(f"{t} {f}" for f, t in fields[name].items())}) {{',
            *[f'this.{f} = {f};' for f in fields[name]], f'}} public void Nudge(int by) {{ f0 += ({types[0]})by; }}']
    fields['Node'] = {'my' + t: t for t in [*NUMBERS, *fields, 'Node']}
    members['Node'] = []
    members['Program'] = [f'public static {declaration};' for t in types_of_statics()
                          for declaration in (f'{t} the{t}', f'{t}[] all{t}, more{t}', f'{t}[,] grid{t}')]


def types_of_statics(): return fields['Node'].values()


def declare_statics():
    """Gives the bodies of `Reset` and `LogStatics`."""
    def item(array, i):
        indices = f'{i // 2}, {i % 2}' if array.startswith('grid') else i
        return Code(f'{array}[{indices}]', lambda env: found(statics[array][0][i]))

    def setting(p, x): return Code(f'{p.text} = {x.text};', lambda env: store(None, p.run(env)(), x.run(env)))

    def filling(t, p):
        if is_struct(t): return [code for f, u in fields[t].items() for code in filling(u, field_of(p, f))]
        return [setting(p, literal(t) if t in NUMBERS else read(t, pick(nodes)))]

    def clear(env):
        for t in types_of_statics():
            statics['the' + t] = [zero(t)]
            for array in ('all', 'more', 'grid'): statics[array + t] = [[[zero(t)] for _ in range(4)]]
    nodes = [named('firstNode'), named('secondNode')]
    statics.update(firstNode=[None], secondNode=[None])
    members['Program'].append('static Node firstNode, secondNode;')
    used = [t for t in types_of_statics() if t in kinds or t in fields]
    places = [(t, p) for t in used for p in [named('the' + t), *[field_of(n, 'my' + t) for n in nodes]] +
              [item(array + t, i) for array in ('all', 'more', 'grid') for i in range(4)]]
    cleared = ''.join(f'the{t} = default({t}); all{t} = new {t}[4]; more{t} = new {t}[4]; grid{t} = new {t}[2, 2];'
                      for t in types_of_statics())
    made = [setting(node, Code('new Node()', lambda env: blank('Node'))) for node in nodes]
    return (sequence([Code(cleared, clear), *made, *[code for t, p in places for code in filling(t, p)]]),
            sequence([logging(t, p) for t, p in places]))


def declare_test(reset, log_statics):
    """Gives the statement that checks it."""
    name, body = fresh('Test'), block(Scope([], methods, result='void'), 3, random.randint(4, 12))
    members['Program'].append(f'static void {name}() {body.text}')
    statics['hash'] = [0]
    reset.run({})
    try: until('return', body, {})
    except Thrown as thrown: log(len(thrown.args[0] + 'Exception'))
    log_statics.run({})
    return f'Check({name}, {statics["hash"][0]});'


random.seed(int(sys.argv[1]))
# With few types and few sorts of statement in a program, they meet more often.
kinds = ['int', *random.choices(NUMBERS, k=random.randint(1, 3)) * 2, 'Node',
         *random.sample('ABC', random.randint(1, 2))]
structures = [branch, loop,
              *random.choices([branch, loop, switch, labelled, catching, catching, finalizing, closure], k=4)]
declare_types()
reset, log_statics = declare_statics()
favourites = {t: [place(Scope([], []), t, pick([-1, 0])) for _ in range(2)] for t in kinds}  # So places meet, too.
for depth, number, is_iterator in [(0, 20, False), (0, 10, False), (2, 2, True), (1, 6, False)]:
    methods += [declare_method(depth, is_iterator) for _ in range(number)]
checks = [declare_test(reset, log_statics) for _ in range(int(sys.argv[2]) if sys.argv[2:] else 30)]
members['Program'] += [f'static void Reset() {{ {reset.text} }}', f'static void LogStatics() {{ {log_statics.text} }}',
                       'static void Main() {', *checks, 'Console.Write("done"); }']
print(PRELUDE)
for name, lines in members.items():
    head = {'Program': 'static partial class Program', 'Node': 'class Node'}.get(name, f'struct {name} : IPoked')
    print(head, '{', *[f'public {t} {f};' for f, t in fields.get(name, {}).items()], *lines, '}', sep='\n')
