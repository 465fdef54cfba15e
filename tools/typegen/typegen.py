#!/usr/bin/python3
"""Writes the type table of one library from its headers, and the C# source that hot code compiles against.

    typegen.py --assembly NAME --out FILE.cpp... --csharp NAME.cs --headers A.h B.h -- COMPILER FLAGS

How to mark a header stands in src/engine/core/reflect.h. `--report` lists the members that the table can't hold.
"""

import argparse
import os
import sys

import descriptors
import headers
import reference


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("--assembly", required=True)
    parser.add_argument("--out", nargs="+", required=True, help="the table is shared out among these")
    parser.add_argument("--csharp", required=True)
    parser.add_argument("--depfile")
    parser.add_argument("--companions", default="", help="the name under which compiled C# is linked in")
    parser.add_argument("--report", action="store_true", help="list what was left out, and why")
    parser.add_argument("--headers", nargs="+", required=True)
    arguments = sys.argv[1:]
    split = arguments.index("--") if "--" in arguments else len(arguments)
    options = parser.parse_args(arguments[:split])

    try:
        library = headers.read(options.headers, arguments[split + 1:])
    except headers.Errors as errors:
        sys.exit("\n".join(errors.args[0]))

    for part, path in enumerate(options.out):
        write(path, descriptors.source(options.assembly, library, options.companions, part, len(options.out)))
    write(options.csharp, reference.source(options.assembly, library))
    if options.depfile:
        names = " ".join(name.replace(" ", "\\ ") for name in library.dependencies)
        write(options.depfile, f"{options.out[0]} {options.csharp}: {names}\n")
    if options.report:
        print("\n".join(library.left_out))


def write(path, text):
    """What hasn't changed keeps its date, so nothing is compiled again."""
    if os.path.exists(path):
        with open(path, encoding="utf-8") as file:
            if file.read() == text:
                return
    os.makedirs(os.path.dirname(os.path.abspath(path)), exist_ok=True)
    with open(path, "w", encoding="utf-8") as file:
        file.write(text)


if __name__ == "__main__":
    main()
