"""Writes the C# source that hot code compiles against: the public API, without anything behind it."""

KEYWORDS = set("""abstract as base bool break byte case catch char checked class const continue decimal default delegate
do double else enum event explicit extern false finally fixed float for foreach goto if implicit in int interface
internal is lock long namespace new null object operator out override params private protected public readonly ref
return sbyte sealed short sizeof stackalloc static string struct switch this throw true try typeof uint ulong unchecked
unsafe ushort using virtual void volatile while""".split())
BODY = "{ throw null; }"
# Members that C#'s own interfaces have and ours do without.
MISSING = {"global::System.Collections.IEnumerator": f"void System.Collections.IEnumerator.Reset() {BODY}"}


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
    name = short(type_)
    access = type_.access if type_.outer else "public"
    if type_.kind == "enum":
        flags = ["[System.Flags]"] if any(mark == "Flags" for mark, _ in type_.marks) else []
        members = ", ".join(f"{escape(member)} = {value}" for member, value in type_.members)
        return [*flags, f"{access} enum {name} : {type_.underlying.cs} {{ {members} }}"]

    is_static = is_static_class(type_)
    modifier = "static " if is_static else "abstract " if type_.kind == "class" and not type_.can_be_made else ""
    bases = [cs for _, cs, _ in type_.bases]
    lines = [f"{access} {modifier}{type_.kind} {name}{' : ' + ', '.join(bases) if bases else ''} {{"]
    if type_.kind == "class" and not is_static:
        lines += constructors(type_, name)
    elif type_.kind == "struct":
        lines += [f"  public {name}({parameters(c.parameters)}) {BODY}"
                  for c in type_.constructors or [] if c.access == "public" and c.parameters]
    is_interface = type_.kind == "interface"
    for field in type_.fields:
        if field.access != "private":
            words = [field.access] + ["static"] * field.is_static + ["readonly"] * (field.is_read_only or field.is_constant)
            lines.append(f"  {' '.join(words)} {field.use.cs} {escape(field.name)};")
    for property_ in type_.properties:
        if property_.access != "private":
            lines.append("  " + property_line(property_, is_interface))
    for event in type_.events:
        if event.access != "private":
            body = ";" if is_interface else f" {{ add {BODY} remove {BODY} }}"
            words = "" if is_interface else event.access + (" static " if event.is_static else " ")
            lines.append(f"  {words}event {event.use.cs} {escape(event.name)}{body}")
    for method in type_.methods:
        if method.access != "private":
            lines += ["  " + line for line in method_lines(method, type_, is_interface)]
    lines += [f"  {MISSING[base]}" for base in bases if base in MISSING and not is_interface]
    for nested in inner.get(type_.name, []):
        if nested.access != "private":
            lines += ["  " + line for line in declare(nested, inner)]
    return [*lines, "}"]


def is_static_class(type_):
    members = type_.methods + type_.fields + type_.properties + type_.events
    return (type_.kind == "class" and not type_.bases and bool(members) and all(m.is_static for m in members)
            and not any(c.access == "public" for c in type_.constructors or []))


def constructors(type_, name):
    found = type_.constructors
    if found is None:
        return []
    visible = [c for c in found if c.access != "private"]
    lines = [f"  {c.access} {name}({parameters(c.parameters)}) {BODY}" for c in visible]
    if not any(not c.parameters for c in visible):
        # Derived classes here and in other assemblies need one to call.
        lines.append(f"  protected internal {name}() {BODY}")
    return lines


def method_lines(method, type_, is_interface):
    result = method.result.cs if method.result else "void"
    given = method.parameters
    end = ";" if is_interface or method.is_abstract else " " + BODY
    words = words_of(method, is_interface)
    if method.operator == "[]":
        if method.result:
            setter = " set" + end if any(m.name == "set_Item" for m in type_.methods) else ""
            yield f"{words}{result} this[{parameters(given)}] {{ get{end}{setter} }}"
        return
    if method.operator == "implicit":
        yield f"public static implicit operator {result}({parameters(given)}){end}"
        return
    if method.operator:
        yield f"public static {result} operator {method.operator}({parameters(given)}){end}"
        return
    if method.name == "ToString" and not given and not method.is_static and not is_interface:
        words = "public override "
    first = "this " if any(mark == "Extension" for mark, _ in method.marks) else ""
    yield f"{words}{result} {escape(method.name)}({first}{parameters(given)}){end}"
    if method.generic:
        index, name, generic_result = method.generic
        yield f"{words}{generic_result} {name}<T>({parameters(given[:index] + given[index + 1:])}){end}"


def property_line(property_, is_interface):
    accessors = []
    for word, method in (("get", property_.getter), ("set", property_.setter)):
        if method or property_.data:
            narrower = "" if not method or method.access == property_.access or is_interface else method.access + " "
            if narrower == "public ":
                narrower = ""
            if narrower == "private " and is_interface:
                continue
            end = ";" if is_interface or (method and method.is_abstract) else " " + BODY
            accessors.append(f"{narrower}{word}{end}")
    method = property_.getter or property_.setter
    if method:
        words = words_of(method, is_interface)
    else:
        words = property_.access + (" static " if property_.is_static else " ")
    return f"{words}{property_.use.cs} {escape(property_.name)} {{ {' '.join(accessors)} }}"


def words_of(method, is_interface):
    if is_interface:
        return ""
    words = [method.access]
    if method.is_static:
        words.append("static")
    elif method.is_abstract:
        words += ["abstract"] + ["override"] * method.overrides
    elif method.is_virtual:
        words.append("override" if method.overrides else "virtual")
    return " ".join(words) + " "


def parameters(found):
    return ", ".join(("ref " if p.use.by_reference else "") + f"{p.use.cs} {escape(p.name)}"
                     + (f" = {p.default}" if p.default else "") for p in found)


def short(type_):
    return escape(type_.name.replace("+", ".").rpartition(".")[2])


def escape(name):
    return "@" + name if name in KEYWORDS else name
