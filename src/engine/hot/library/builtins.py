"""Writes the `.cs.in` files of the class library out as one C# file: builtins.py OUTPUT INPUT...

C# can't say "for every number type", so a template is repeated for each row of its table, with `@Column@` replaced. Where
a row has axes, `[[a.# + b.#|, ]]` stands for the text with each of them, here "a.X + b.X, a.Y + b.Y"; `~` is the small
letter. Most templates hold the types that have keywords. The compiler takes those only in one piece, so the `partial`
declarations of `System` are joined.
"""

import re
import sys
from pathlib import Path


def integer(name, keyword, bits):
    lowest = 0 if keyword[0] in "ub" else -(2 ** (bits - 1))
    return dict(Name=name, T=keyword, Bits=bits, Min=lowest, Max=lowest + 2**bits - 1, Styles="Integer")


INTEGERS = [
    integer("SByte", "sbyte", 8), integer("Byte", "byte", 8),
    integer("Int16", "short", 16), integer("UInt16", "ushort", 16),
    integer("Int32", "int", 32), integer("UInt32", "uint", 32),
    integer("Int64", "long", 64), integer("UInt64", "ulong", 64),
]
REALS = [
    dict(Name=name, T=keyword, Math=math, Styles="Float | NumberStyles.AllowThousands")
    for name, keyword, math in [("Single", "float", "MathF"), ("Double", "double", "Math")]
]
NUMBERS = INTEGERS + REALS + [dict(Name="Decimal", T="decimal", Styles="Number")]
VALUES = NUMBERS + [dict(Name="Boolean", T="bool"), dict(Name="Char", T="char")]
TABLES = {
    "Integer": INTEGERS,
    "Real": REALS,
    "Number": NUMBERS,
    "Value": VALUES,
    "Convertible": [dict(row, Partial="partial struct", AndProvider="") for row in VALUES]
    + [dict(Name="String", T="string", Partial="sealed partial class", AndProvider=", provider")],
    "Summable": [
        dict(T="int", Total="long", Quotient="double", Mean="double"),
        dict(T="long", Total="long", Quotient="double", Mean="double"),
        dict(T="float", Total="double", Quotient="double", Mean="float"),
        dict(T="double", Total="double", Quotient="double", Mean="double"),
        dict(T="decimal", Total="decimal", Quotient="decimal", Mean="decimal"),
    ],
    "Bytes": [row for row in INTEGERS if row["Bits"] > 8],
    "Span": [dict(Span=f"{prefix}Span", Memory=f"{prefix}Memory") for prefix in ["", "ReadOnly"]],
    "DictionaryViews": [
        dict(Name="Dictionary", Current="_current"),
        dict(Name="SortedDictionary", Current="Current"),
    ],
    "Vector": [dict(Vector=f"Vector{count}", Axes="XYZW"[:count]) for count in (2, 3, 4)],
    "Pointer": [
        dict(Name="IntPtr", T="int", Long="long", Int="Int"),
        dict(Name="UIntPtr", T="uint", Long="ulong", Int="UInt"),
    ],
}
PART = re.compile(r"^  public ((?:sealed )?)partial (struct|class) (\w+)(?: : (.*))? \{\n((?:.*\n)*?)  \}\n", re.M)
AXES = re.compile(r"\[\[(.*?)\|(.*?)\]\]")
USING = re.compile(r"^using .*;$", re.M)


def with_axes(text, axes):
    return AXES.sub(lambda of: of[2].join(of[1].replace("#", axis).replace("~", axis.lower()) for axis in axes), text)


def main(output, *inputs):
    usings, others, types = set(), [], {}
    for path in map(Path, inputs):
        source = path.read_text()
        usings.update(USING.findall(source))
        for row in TABLES.get(path.name.removesuffix(".cs.in"), [{}]):
            text = re.sub(r"@(\w+)@", lambda column: str(row[column[1]]), USING.sub("", source))
            if "Axes" in row:
                others.append(f'#line 1 "{path}"\n{with_axes(text, row["Axes"])}')
                continue

            def take(part):
                bases, bodies = types.setdefault(f"public {part[1]}{part[2]} {part[3]}", ([], []))
                bases += filter(None, [part[4]])
                line = text.count("\n", 0, part.start(5)) + 1
                bodies.append(f'#line {line} "{path}"\n{part[5]}')
                return "\n" * part[0].count("\n")

            others.append(f'#line 1 "{path}"\n{PART.sub(take, text)}')
    joined = [
        f"namespace System {{\n{head} : {', '.join(bases)} {{\n{''.join(bodies)}}}\n}}"
        for head, (bases, bodies) in types.items()
    ]
    Path(output).write_text("\n".join([*sorted(usings), *others, *joined, ""]))


main(*sys.argv[1:])
