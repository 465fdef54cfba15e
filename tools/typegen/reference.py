"""Writes the C# source that hot code compiles against: the public API, without anything behind it."""

import html
import re
from dataclasses import replace

KEYWORDS = set("""abstract as base bool break byte case catch char checked class const continue decimal default delegate
do double else enum event explicit extern false finally fixed float for foreach goto if implicit in int interface
internal is lock long namespace new null object operator out override params private protected public readonly ref
return sbyte sealed short sizeof stackalloc static string struct switch this throw true try typeof uint ulong unchecked
unsafe ushort using virtual void volatile while""".split())
# Members that C#'s own interfaces have and ours do without.
MISSING = {"global::System.Collections.IEnumerator": "extern void System.Collections.IEnumerator.Reset();"}


def source(assembly, library):
    lines = [f"// Written by tools/typegen: the public API of {assembly}.", "#pragma warning disable"]
    inner = {}
    for type_ in library.types:
        if type_.outer:
            inner.setdefault(type_.outer, []).append(type_)
    for type_ in library.types:
        # C# brings its own System.
        if type_.outer or "+" in type_.name or type_.name.startswith("System."):
            continue
        namespace, _, _ = type_.name.rpartition(".")
        body = declare(type_, inner)
        lines += ["", f"namespace {namespace} {{", *body, "}"] if namespace else ["", *body]
    return "\n".join(lines) + "\n"


def declare(type_, inner):
    return documented(type_, declare_open(type_, inner))


def documented(item, lines):
    if any(mark == "ExcludeFromDoc" for mark, _ in item.marks):
        return ["#if !DOCUMENTATION", *lines, "#endif"]
    return documentation(item) + lines


def documentation(item):
    """The header's comment in the form that editors show, without its examples in C++."""
    text = re.sub(r"[:.]?\n\s*\n {4}.*(\n( {4}.*)?)*", ".\n", getattr(item, "comment", item))
    text = re.sub(r"`([^`\n]+)`", r"<c>\1</c>", html.escape(text, quote=False))
    return [f"/// {line}" for line in f"<summary>{text.strip()}</summary>".split("\n") if line.strip()] if text else []


def declare_open(type_, inner):
    type_ = replace(type_, methods=present(type_.methods), constructors=present(type_.constructors))
    name = short(type_)
    access = type_.access if type_.outer else "public"
    if type_.kind == "enum":
        flags = ["[System.Flags]"] if any(mark == "Flags" for mark, _ in type_.marks) else []
        members = [line for member, value, comment in type_.members
                   for line in [*documentation(comment), f"  {escape(member)} = {value},"]]
        return [*flags, f"{access} enum {name} : {type_.underlying.cs} {{", *members, "}"]

    is_static = is_static_class(type_)
    modifier = "static " if is_static else "abstract " if type_.kind == "class" and not type_.can_be_made else ""
    bases = [cs for _, cs, _ in type_.bases]
    lines = [f"{access} {modifier}partial {type_.kind} {name}{' : ' + ', '.join(bases) if bases else ''} {{"]
    if type_.kind == "class" and not is_static:
        lines += constructors(type_, name)
    elif type_.kind == "struct":
        lines += [line for c in type_.constructors or [] if c.access == "public" and c.parameters
                  for line in [*documentation(c), f"  public extern {name}({parameters(c.parameters)});"]]
    is_interface = type_.kind == "interface"
    for field in type_.fields:
        if field.access != "private":
            lines += documentation(field)
            if field.constant:
                lines.append(f"  {field.access} const {field.use.cs} {escape(field.name)} = {field.constant};")
                continue
            words = [field.access] + ["static"] * field.is_static + ["readonly"] * (field.is_read_only or field.is_constant)
            lines.append(f"  {' '.join(words)} {field.use.cs} {escape(field.name)};")
    for property_ in type_.properties:
        if property_.access != "private":
            lines += [*documentation(property_), "  " + property_line(property_, is_interface)]
    for event in type_.events:
        if event.access != "private":
            lines += documentation(event)
            words = "" if is_interface else event.access + (" static extern " if event.is_static else " extern ")
            lines.append(f"  {words}event {event.use.cs} {escape(event.name)};")
    for method in type_.methods:
        if method.access != "private":
            for line in method_lines(method, type_, is_interface):
                lines += documented(method, ["  " + line])
    if not is_interface:
        lines += refusals(type_)
    lines += [f"  {MISSING[base]}" for base in bases if base in MISSING and not is_interface]
    for nested in inner.get(type_.name, []):
        if nested.access != "private":
            lines += ["  " + line for line in declare(nested, inner)]
    return [*lines, "}"]


def present(methods):
    return methods and [method for method in methods if not method.is_former]


def is_static_class(type_):
    members = type_.methods + type_.fields + type_.properties + type_.events
    return (type_.kind == "class" and not type_.bases and bool(members) and all(m.is_static for m in members)
            and not any(c.access == "public" for c in type_.constructors or []))


def constructors(type_, name):
    found = type_.constructors
    if found is None:
        return []
    visible = [c for c in found if c.access != "private"]
    lines = [line for c in visible
             for line in [*documentation(c), f"  {c.access} extern {name}({parameters(c.parameters)});"]]
    if not any(not c.parameters for c in visible):
        # Derived classes here and in other assemblies need one to call.
        lines.append(f"  protected internal extern {name}();")
    return lines


def refusals(type_):
    """Engine objects convert to `bool` by themselves, for `if (hero)`. No author means that by an argument, so a method that
    takes a `bool` has an overload for them that doesn't compile. Where another method takes something else in its place, it
    has none: it could hide that method, or make a call with `null` ambiguous."""
    methods = [m for m in type_.methods if m.access == "public" and not m.operator and "Operator" not in dict(m.marks)]
    signatures = [method.signature() for method in methods]
    lines = []
    for method, (name, types) in zip(methods, signatures):
        for index, parameter in enumerate(method.parameters):
            taken = {other[index] for called, other in signatures
                     if called == name and other[:index] == types[:index] and len(other) > index}
            if taken != {("bool", False)}:
                continue
            given = [replace(p, default=None) for p in method.parameters[:index + 1]] + method.parameters[index + 1:]
            given[index].use = replace(parameter.use, cs="global::Engine.Object")
            marks = [mark for mark in method.marks if mark[0] != "Obsolete"]
            refused = replace(method, parameters=given, is_virtual=False, is_abstract=False, marks=marks)
            error = f"{parameter.name} is a bool. To ask whether an object exists, compare it with null."
            lines += [f'  [System.Obsolete("{error}", true)] {line}' for line in method_lines(refused, type_, False)]
    return ["#if !DOCUMENTATION", *lines, "#endif"] if lines else []


def method_lines(method, type_, is_interface):
    result = method.result.cs if method.result else "void"
    given = method.parameters
    words = words_of(method, is_interface)
    if method.operator == "[]":
        if method.result:
            setter = " set;" if any(m.name == "set_Item" for m in type_.methods) else ""
            yield f"{words}{result} this[{parameters(given)}] {{ get;{setter} }}"
        return
    if method.operator in ("implicit", "explicit"):
        yield f"public static extern {method.operator} operator {result}({parameters(given)});"
        return
    symbol = dict(method.marks).get("Operator")
    if symbol:
        kind = f"implicit operator {result}" if symbol == "implicit" else f"{result} operator {symbol}"
        yield f"public static extern {kind}({parameters(given)});"
        return
    if method.operator:
        yield f"public static extern {result} operator {method.operator}({parameters(given)});"
        return
    if method.name == "ToString" and not given and not method.is_static and not is_interface:
        words = "public extern override "
    marks = dict(method.marks)
    if "Obsolete" in marks:
        words = "[System.Obsolete] " + words
    first = "this " if "Extension" in marks else ""
    yield f"{words}{result} {escape(method.name)}({first}{parameters(given)});"
    if method.generic and not method.generic[3]:
        index, name, generic_result, _ = method.generic
        yield f"{words}{generic_result} {name}<T>({parameters(given[:index] + given[index + 1:])});"


def property_line(property_, is_interface):
    accessors = []
    for word, method in (("get", property_.getter), ("set", property_.setter)):
        if method or property_.data:
            narrower = "" if not method or method.access == property_.access or is_interface else method.access + " "
            if narrower == "public ":
                narrower = ""
            if narrower == "private " and is_interface:
                continue
            accessors.append(f"{narrower}{word};")
    method = property_.getter or property_.setter
    if method:
        words = words_of(method, is_interface)
    else:
        words = property_.access + (" static extern " if property_.is_static else " extern ")
    return f"{words}{property_.use.cs} {escape(property_.name)} {{ {' '.join(accessors)} }}"


def is_abstract(method):
    """The heirs of a C++ class don't say that they override what only an interface declares. As abstract, C# would ask
    them to."""
    return method.is_abstract and not method.interface


def words_of(method, is_interface):
    if is_interface:
        return ""
    words = [method.access]
    if method.is_static:
        words.append("static")
    elif is_abstract(method):
        words += ["abstract"] + ["override"] * method.overrides
    elif method.is_virtual:
        words.append("override" if method.overrides else "virtual")
    if not is_abstract(method):
        words.append("extern")
    return " ".join(words) + " "


def parameters(found):
    return ", ".join(("out " if p.is_out else "ref " if p.use.by_reference else "params " if p.takes_rest else "")
                     + f"{p.use.cs} {escape(p.name)}"
                     + (f" = {p.default}" if p.default else "") for p in found)


def short(type_):
    return escape(type_.name.replace("+", ".").rpartition(".")[2])


def escape(name):
    return "@" + name if name in KEYWORDS else name
